import type { Geometry } from 'geojson';
import { z } from 'zod';
import { readMoment } from '../../../../localisation/dates';
import { fieldsOf, isRecord, listOf, textOf } from '../../../../toolkit/lenient_values';
import { idInAnyCase } from '../../../runtime/core/path_forms';
import { hasMember } from './map_answers';

/** `business` is absent, not null, for the public map. */
export type MarketMapPackScope = { app: string; actor: string; generation: number; market: string; business?: string };

const LARGEST_CONTENT_BYTES = 2_097_152;
const PRIVATE_NAMES =
  /^(anchor|vehicle_anchor|car_hint|stock|private_cost|package_photo|assignment_id|task_id|user_position|bin_id|facility_id)$/;
const SECRET_NAMES = /^(token|password|authorization|cookie)$/i;

export const utf8Size = (text: string): number => new TextEncoder().encode(text).length;

const id = z.string().regex(idInAnyCase);
const digest = z.string().regex(/^[0-9a-f]{64}$/);
const revision = z.int().min(1).max(2_147_483_647);
const shownText = z.unknown().optional().transform(textOf);
const unset = z
  .unknown()
  .refine((value) => !value)
  .optional();
const source = z.object({ reference: unset, field_verified: z.unknown().optional(), attribution: shownText }).nullish();

const headerSchema = z.object({
  market_id: z.string(),
  directory_revision: revision,
  topology_revision: revision,
  content_json: z.string(),
  content_sha256: digest,
  byte_size: z.int().max(LARGEST_CONTENT_BYTES),
  server_as_of: z.string().refine(readMoment),
  generation: digest,
  next_validity_boundary: z.unknown().optional(),
  state: z.literal('CURRENT_DIRECTORY_SNAPSHOT'),
  authorizes_handoff: z.literal(false),
  authorizes_arrival: z.literal(false),
  market: z.unknown().optional(),
  feature_states: z.unknown().optional(),
  attribution: z.unknown().optional(),
  limits: z.unknown().optional(),
});

const marketSchema = z
  .strictObject({
    name: z.string().max(200),
    display_names: z.unknown().optional(),
    country_code: z.string().regex(/^[A-Z]{2}$/),
  })
  .nullish();

const featureSchema = z.object({
  id,
  label: z.string().max(200),
  kind: shownText,
  display_names: z.unknown().optional().transform(fieldsOf),
  address_text: shownText,
  public_direction: shownText,
  geometry: z
    .custom<Geometry>((shape) => typeof fieldsOf(shape).type === 'string')
    .nullish()
    .catch(null),
  source,
  archived: unset,
  trading_point_id: z.unknown().optional(),
});

const statesSchema = z
  .record(z.string(), z.object({ state: z.enum(['OPEN_VERIFIED', 'CLOSED', 'UNKNOWN']) }))
  .nullish();

/** What a validated pack says beside its content, whose text is no longer needed. */
export const mapPackSchema = headerSchema.omit({ content_json: true }).extend({
  market: marketSchema,
  feature_states: statesSchema,
  attribution: z
    .unknown()
    .optional()
    .transform((lines) => listOf(lines).map(textOf)),
});

export type MarketMapPack = z.output<typeof mapPackSchema>;
export type MarketMapContent = Awaited<ReturnType<typeof validateMapPack>>;
export type MarketMapFeature = MarketMapContent['features'][number];
/** A place on a market's ways. @public */
export type MarketMapNode = MarketMapContent['nodes'][number];
/** A way between two of them. @public */
export type MarketMapEdge = MarketMapContent['edges'][number];
/** A way that is shut for a time. @public */
export type MarketMapClosure = MarketMapContent['closures'][number];

function read<Value>(
  value: unknown,
  schema: z.ZodType<Value>,
  code: string,
  holds = (_: Value): unknown => true,
): Value {
  const { success, data } = schema.safeParse(value);
  if (!success || !holds(data)) throw new Error(code);
  return data;
}

const idsOf = (records: readonly { id: string }[]) => new Set(records.map((record) => record.id));
const areDistinct = (records: readonly { id: string }[]) => idsOf(records).size === records.length;
const oneOf = (...sets: Set<string>[]) => z.string().refine((value) => sets.some((ids) => ids.has(value)));
const atMost = (count: number) => z.array(z.unknown()).max(count);

/** Refuses the whole pack, with the code of the first check that fails. */
export async function validateMapPack(
  wire: unknown,
  scope: MarketMapPackScope,
  hash: (text: string) => Promise<string>,
) {
  if (!isRecord(wire) || !Object.keys(wire).every((name) => Object.hasOwn(headerSchema.shape, name))) {
    throw new Error('MAP_PACK_UNKNOWN_OR_PRIVATE_HEADER');
  }
  const { content_json, ...header } = read(
    wire,
    headerSchema,
    'MAP_PACK_BINDING_OR_SIZE_INVALID',
    (pack) => pack.market_id === scope.market && utf8Size(pack.content_json) === pack.byte_size,
  );
  if ((await hash(content_json)) !== header.content_sha256) throw new Error('MAP_PACK_CORRUPTED');
  read(header.market, marketSchema, 'MAP_PACK_MARKET_METADATA_INVALID');

  const parsed: unknown = JSON.parse(content_json);
  const projection = z.object({
    format_version: z.literal(1),
    market_id: z.literal(scope.market),
    directory_revision: z.literal(header.directory_revision),
    topology_revision: z.literal(header.topology_revision),
    private_work_data: z.literal(false),
    catalogue_included: z.literal(false),
    projection: z.literal(scope.business ? 'SELLER_OWN_ONLY' : 'PUBLIC_INFRASTRUCTURE'),
    business_id: z.literal(scope.business ?? null),
    features: atMost(500),
    nodes: atMost(512),
    edges: atMost(2048),
    closures: atMost(200),
  });
  const content = read(parsed, projection, 'MAP_PACK_PROJECTION_INVALID');
  if (hasMember([parsed, wire], (name) => PRIVATE_NAMES.test(name) || SECRET_NAMES.test(name))) {
    throw new Error('MAP_PACK_PRIVATE_CONTENT');
  }

  const features = read(
    content.features,
    z.array(featureSchema.refine((feature) => scope.business || !feature.trading_point_id)),
    'MAP_PACK_FEATURE_SCOPE_INVALID',
    areDistinct,
  );
  const featureIds = idsOf(features);
  const node = z.object({ id, label: shownText, feature_id: oneOf(featureIds), level_id: oneOf(featureIds).nullish() });
  const nodes = read(content.nodes, z.array(node), 'MAP_PACK_NODE_SCOPE_INVALID', areDistinct);
  const end = oneOf(idsOf(nodes));
  const edge = z.object({ id, from_node: end, to_node: end, service_only: unset, source_reference: unset });
  const edges = read(content.edges, z.array(edge), 'MAP_PACK_EDGE_SCOPE_INVALID', areDistinct);
  const closure = z.object({ feature_id: oneOf(featureIds, idsOf(edges)), source });
  const closures = read(content.closures, z.array(closure), 'MAP_PACK_CLOSURE_SCOPE_INVALID');
  read(header.feature_states, statesSchema, 'MAP_PACK_FEATURE_STATE_SCOPE_INVALID', (given) =>
    Object.keys(given ?? {}).every((feature) => featureIds.has(feature)),
  );
  return { ...content, features, nodes, edges, closures };
}
