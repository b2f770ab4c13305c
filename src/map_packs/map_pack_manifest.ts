import { z } from 'zod';

const text = z
  .union([z.string(), z.number()])
  .transform((value) => String(value).trim())
  .optional()
  .catch(undefined);
const flag = z.boolean().optional().catch(undefined);
const number = z.number().optional().catch(undefined);
const ids = z.unknown().optional().transform(normalizeChunkIdList);

/** Entries that aren't what they should be are left out; they don't spoil the catalogue. */
function listOf<Item>(item: z.ZodType<Item>) {
  return z
    .unknown()
    .optional()
    .transform((value): Item[] =>
      (Array.isArray(value) ? value : []).flatMap((entry) => {
        const read = item.safeParse(entry);
        return read.success ? [read.data] : [];
      }),
    );
}

/** What is fetched and proved as one file. */
const artifact = { available: flag, download_url: text, size_bytes: number, sha256: text };

const routingGraph = z.looseObject({
  ...artifact,
  id: text,
  region: text,
  version: text,
  order: number,
  chunk_ids: ids,
  required_for_bootstrap: flag,
});

const chunk = z.looseObject({
  ...artifact,
  id: text,
  order: number,
  required: flag,
  included_in_bootstrap: flag,
  pack_type: text,
  version: text,
  coverage_bbox: z.unknown().optional(),
});

const regionalPack = z.looseObject({
  id: text,
  title: text,
  description: text,
  chunk_ids: ids,
  order: number,
  available: flag,
  included_in_bootstrap: flag,
  coverage_bbox: z.unknown().optional(),
  routing_graph: routingGraph.optional().catch(undefined),
});

/** The catalogue of one country's maps, as the server words it. */
export const mapPackManifestSchema = z.looseObject({
  ...artifact,
  country_code: text,
  version: text,
  active_map_version: text,
  catalog_version: text,
  source_status: text,
  source_provenance: z.unknown().optional(),
  chunks: listOf(chunk),
  bootstrap_chunk_ids: ids,
  regional_packs: listOf(regionalPack),
  routing_graph: routingGraph
    .extend({ regions: listOf(routingGraph) })
    .optional()
    .catch(undefined),
  whole_country_pack: z.looseObject({ id: text, chunk_ids: ids }).optional().catch(undefined),
});

type Catalogue = z.output<typeof mapPackManifestSchema>;
export type MapPackChunk = z.output<typeof chunk>;
export type MapPackRegionalPack = z.output<typeof regionalPack>;
export type RoutingGraphArtifact = z.output<typeof routingGraph>;
export type MapArtifact = Pick<Catalogue, 'download_url' | 'size_bytes' | 'sha256'>;

/** `error` says why there is no catalogue; such a record holds nothing else but the country. */
export type MapPackManifest = Partial<Catalogue> & { error?: string };

/** Trimmed, without empty ids and repeats. */
export function normalizeChunkIdList(value: unknown): string[] {
  const list = Array.isArray(value) ? value : [];
  return [...new Set(list.map((id) => String(id ?? '').trim()))].filter(Boolean);
}

export function getBootstrapMapPackChunkIds(manifest: MapPackManifest | null | undefined): string[] {
  const named = normalizeChunkIdList(manifest?.bootstrap_chunk_ids);
  if (named.length > 0) return named;
  const flagged = (manifest?.chunks ?? []).filter(
    (part) => part.included_in_bootstrap || part.pack_type === 'bootstrap',
  );
  return normalizeChunkIdList(flagged.map((part) => part.id));
}

export function getWholeCountryMapPackChunkIds(manifest: MapPackManifest | null | undefined): string[] {
  const named = normalizeChunkIdList(manifest?.whole_country_pack?.chunk_ids);
  if (named.length > 0) return named;
  return normalizeChunkIdList(manifest?.regional_packs?.flatMap((pack) => pack.chunk_ids));
}
