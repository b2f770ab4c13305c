/*
 * Defines what the collection pages take from the service's answers and the questions they ask of
 * it: who collects a venue's goods, whether a shopper is needed and whether the goods are already
 * with the courier. Answers are parsed by the schemas first, and the helpers then join order,
 * group and task by their ids. A group may be split into branches, and `partKey` is the name under
 * which a part finds its task.
 */
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { venueName } from '../../discovery/places/commerce_search';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { orderStage } from '../../ui_kit/format/order_presentation';
import { rows } from '../../ui_kit/format/reads';
import { blockerCodes, localNames, manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

/**
 * Shared by tasks and service terms. When the object is there it must have a maximum fee; the
 * whole object may be missing.
 */
const compensation = z
  .object({ maximum_fee: z.string(), currency: maybeText, fee_policy_revision: maybeFigure })
  .nullish();

const candidateSchema = z.object({
  id: z.string(),
  revision: z.number(),
  data: z.object({
    state: maybeText,
    assignment_generation: z.number().nullish(),
    actual_quantity: maybeFigure,
    unit: maybeText,
    unit_price: maybeText,
    actual_amount: maybeText,
    currency_code: maybeText,
    attributes: z.record(z.string(), z.unknown()).nullish(),
    buyer_deadline: maybeText,
    qualified: maybeFlag,
  }),
});
export type PurchaseCandidate = z.infer<typeof candidateSchema>;

/**
 * Almost every field may be absent, so a task can parse without an id; `taskOf` sorts such tasks
 * out. The lines are loose and keep fields that aren't listed here.
 */
const taskSchema = z.object({
  id: maybeText,
  order_id: maybeText,
  venue_group_id: maybeText,
  work_scope_id: maybeText,
  state: maybeText,
  revision: z.number().nullish(),
  assignment_generation: z.number().nullish(),
  operating_timezone: maybeText,
  primary_driver_id: maybeText,
  compensation_terms: compensation,
  lines: manyOf(
    z.looseObject({
      id: z.string(),
      source_type: maybeText,
      budget: maybeText,
      purchase_blockers: blockerCodes,
      candidate: candidateSchema.nullish(),
      rewards: manyOf(z.object({ family: z.string(), amount: maybeText, currency: maybeText })),
    }),
  ),
});
export type ZemraTask = z.infer<typeof taskSchema>;

/**
 * The revision may be missing here although the service terms require one; such a group can be
 * shown, but no terms will match it in the bindings.
 */
const groupSchema = z.object({
  id: z.string(),
  revision: z.number().nullish(),
  venue_id: z.string(),
  venue: z
    .object({ name: maybeText, names: localNames, venue_facts: z.looseObject({ kind: maybeText }).nullish() })
    .nullish(),
  work_branches: manyOf(z.object({ id: z.string(), driver_id: z.string(), public_name: maybeText })),
});
export type VenueGroup = z.infer<typeof groupSchema>;

/** A venue's goods, or with `branch` the part of them that is already bound to one market shopper. */
export type CollectionGroup = VenueGroup & { branch?: VenueGroup['work_branches'][number] };

/** A venue's goods by who collects them: each part has a card, a search and a shopper of its own. */
export const partsOf = (group: VenueGroup): CollectionGroup[] =>
  group.work_branches.length > 0 ? group.work_branches.map((branch) => ({ ...group, branch })) : [group];

/** Names such a part. */
export const partKey = ({ id, branch }: CollectionGroup): string => branch?.id ?? id;

/** What the collection reads of a buyer's order. */
export const collectedOrderSchema = z.object({
  id: z.string(),
  current_revision: z.number(),
  context_generation: z.number(),
  zemra_groups: manyOf(taskSchema),
  data: z.object({
    receipt_method: maybeText,
    venue_groups: manyOf(groupSchema),
    lines: manyOf(
      z.object({ snapshot: z.object({ market_id: maybeText, market_name: maybeText, source_type: maybeText }) }),
    ),
    totals: z.object({ currency_code: maybeText }).nullish(),
  }),
});
export type CollectedOrder = z.infer<typeof collectedOrderSchema>;

/**
 * Lines carry no group id, so the venue joins them: a line's `market_id` is compared with the
 * group's `venue_id`.
 */
export const linesAt = (order: CollectedOrder, group: VenueGroup) =>
  order.data.lines.filter(({ snapshot }) => snapshot.market_id === group.venue_id);

/**
 * Falls back with `||`, so an empty venue name also gives way to the market name of the first line
 * there. With no such line the result is undefined.
 */
export const placeOf = (order: CollectedOrder, group: VenueGroup, language: AppLanguage) =>
  venueName(group.venue, language) || linesAt(order, group)[0]?.snapshot.market_name;

/**
 * True for a group without lines as well, because `every` holds on an empty list.
 */
const isRegistered = (order: CollectedOrder, group: VenueGroup) =>
  linesAt(order, group).every(({ snapshot }) => snapshot.source_type === 'REGISTERED_SELLER');

/**
 * Goods that are all from registered sellers need no shopper, unless the buyer picks the order up
 * or a task for the group exists already.
 */
export const needsShopper = (order: CollectedOrder, group: VenueGroup): boolean =>
  order.data.receipt_method === 'BUYER_PICKUP' ||
  !isRegistered(order, group) ||
  order.zemra_groups.some((task) => task.venue_group_id === group.id);

/**
 * A task without a work scope belongs to the whole group. For group g1 with branch b1 the key is
 * b1, so a task with scope b1 matches and one without a scope doesn't; for g1 without branches the
 * key is g1 and the latter matches.
 */
export function taskOf(order: CollectedOrder, group: CollectionGroup): ZemraTask | null {
  const task = order.zemra_groups.find(
    ({ venue_group_id, work_scope_id }) =>
      venue_group_id === group.id && (work_scope_id ?? venue_group_id) === partKey(group),
  );
  // A task without an id can't be acted on and counts as no task, which leaves the part unstaffed.
  return task?.id ? task : null;
}

/**
 * The courier has the goods of that place already. `record` is the order as it was read: its portions don't say where
 * they lie, so the groups that were `collected` before the others come from the order's map.
 */
export function isCollected(
  record: unknown,
  order: CollectedOrder,
  group: VenueGroup,
  collected: readonly string[] = [],
): boolean {
  // Comes first, because with a pickup no courier takes the goods, whatever the stage or the
  // portions say.
  if (order.data.receipt_method === 'BUYER_PICKUP') return false;
  if (collected.includes(group.id)) return true;
  const portions = listOf(fieldsOf(fieldsOf(record).fulfillment).portions);
  // The length check is needed since `every` is true for an empty list: an order without portions
  // would otherwise count as handed over.
  const areHandedOver = portions.length > 0 && portions.every((one) => fieldsOf(one).status === 'HANDED_OVER');
  // Handed-over portions speak only for registered sellers' goods. For a group with other goods,
  // the order's stage must have reached 2.
  return orderStage(record) >= 2 || (areHandedOver && isRegistered(order, group));
}

const SEARCHING = ['OFFERED', 'SEARCHING', 'PERSONAL_WAITING'];
/**
 * An undefined phase becomes an empty string, which isn't in the list, so an unread dispatch
 * doesn't count as searching.
 */
export const isSearching = (phase: string | undefined): boolean => SEARCHING.includes(phase ?? '');

/** Somebody has still to be chosen for the goods. */
export const isUnstaffed = (task: ZemraTask | null): boolean =>
  !task || task.state === 'DECLINED' || task.state === 'EXPIRED';

/** Terms that were read for another version of the order or the group count for nothing. */
export const groupVersion = (order: CollectedOrder, group: VenueGroup): string =>
  JSON.stringify([order.id, order.current_revision, order.context_generation, group.id, group.revision]);

const profileSchema = z.object({
  id: z.string(),
  venue_id: z.string(),
  public_name: z.string(),
  available: maybeFlag,
  specialization: maybeText,
  completed_collection_count: z.number().nullish(),
});
export type ZemraProfile = z.infer<typeof profileSchema>;

/**
 * Also the step for `offset`: the second page starts at 20, the third at 40.
 */
export const PROFILE_PAGE = 20;

/**
 * Profiles of another venue are dropped after parsing, so the result may be shorter than the page
 * that was answered. A single malformed profile makes the whole read fail.
 */
export async function readProfiles(api: KelvoAPI, venue: string, offset: number): Promise<ZemraProfile[]> {
  const answer = await api.zemraProfiles(venue, { limit: PROFILE_PAGE, offset });
  return z
    .array(profileSchema)
    .parse(rows(answer))
    .filter((profile) => profile.venue_id === venue);
}

/** Loose, because a change in any field of the terms takes the buyer's consent back. */
const serviceTermsSchema = z.looseObject({
  order_id: z.string(),
  order_revision: z.number(),
  context_generation: z.number(),
  goods_revision: z.number(),
  group_id: z.string(),
  group_revision: z.number(),
  venue_id: z.string(),
  compensation_terms: compensation,
  legacy_fee: z.object({ minimum_amount: maybeText, currency: maybeText, formula: maybeText }).nullish(),
  maximum_find_reward_exposure: maybeFigure,
});
export type ServiceTerms = z.infer<typeof serviceTermsSchema>;

/**
 * Adds the driver's side to the terms. Being an extension of the loose schema, it also keeps
 * unlisted fields, so a change in one of them can still be noticed.
 */
export const selectionPreviewSchema = serviceTermsSchema.extend({
  driver_id: z.string(),
  expected_generation: z.number().nullish(),
  can_select: maybeFlag,
  estimated_operation_seconds: maybeFigure,
  blockers: blockerCodes,
  coverage: manyOf(
    z.looseObject({
      line_id: z.string(),
      quantity: maybeFigure,
      unit: maybeText,
      coverage: maybeText,
      maximum_goods_exposure: maybeText,
      blockers: blockerCodes,
    }),
  ),
});
export type ZemraSelectionPreview = z.infer<typeof selectionPreviewSchema>;

/**
 * The token is required, because `dispatchBinding` sends it back with the start of the dispatch.
 */
export const dispatchPreviewSchema = serviceTermsSchema.extend({ request_token: z.string() });
export type ZemraDispatchPreview = z.infer<typeof dispatchPreviewSchema>;

const trustedSchema = z.object({
  venue_id: z.string(),
  relations: z.array(
    z.object({
      relation_id: z.string(),
      driver_id: z.string(),
      public_name: maybeText,
      availability: maybeText,
      statistics: z.object({ rating: maybeFigure }).nullish(),
      can_select: maybeFlag,
      revision: z.number(),
    }),
  ),
});

export type TrustedZemraRelation = z.output<typeof trustedSchema>['relations'][number];

export async function readTrusted(api: KelvoAPI, venue: string): Promise<TrustedZemraRelation[]> {
  // An answer that doesn't parse has no data, so its venue is undefined and it ends in the same
  // error as a list for another venue. A failed request keeps its own error.
  const list = trustedSchema.safeParse(await api.trustedZemra(venue)).data;
  if (list?.venue_id !== venue) throw new Error('EXACT_TRUSTED_ZEMRA_MARKET_REQUIRED');
  return list.relations;
}

/**
 * All fields may be missing, so an answer without a review or trust still parses.
 */
export const feedbackSchema = z.object({
  qualified: maybeFlag,
  driver_id: maybeText,
  review_revision: z.number().nullish(),
  trust_active: maybeFlag,
  trust_revision: z.number().nullish(),
});
/** What `api.zemraFeedback` answers. @public */
export type ZemraCollectionFeedback = z.output<typeof feedbackSchema>;
