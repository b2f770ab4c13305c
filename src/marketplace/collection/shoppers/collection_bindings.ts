/*
 * Builds the request bodies for a buyer's decisions about shoppers, and throws instead of building
 * one from outdated terms. Selection and dispatch first compare the preview with the present order
 * and group, then send back the limits the buyer saw; the body's `order_revision` is taken from
 * the preview's `goods_revision`. Fee fields are present only when the preview has compensation
 * terms.
 */
import type {
  CollectedOrder,
  PurchaseCandidate,
  ServiceTerms,
  VenueGroup,
  ZemraDispatchPreview,
  ZemraSelectionPreview,
  ZemraTask,
} from './collection_records';

export const SELECTION_STALE = 'KELVO_ZEMRA_SELECTION_PREVIEW_STALE';

/**
 * A group without a revision never matches, because the terms always carry a number.
 */
const isOfThisVersion = (order: CollectedOrder, group: VenueGroup, terms: ServiceTerms) =>
  terms.order_id === order.id &&
  terms.order_revision === order.current_revision &&
  terms.context_generation === order.context_generation &&
  terms.group_id === group.id &&
  terms.group_revision === group.revision &&
  terms.venue_id === group.venue_id;

/** The limits that the buyer saw go back with the consent. */
const agreedLimits = ({ compensation_terms: fee, ...terms }: ServiceTerms) => ({
  context_generation: terms.context_generation,
  order_revision: terms.goods_revision,
  group_revision: terms.group_revision,
  maximum_find_reward_exposure: terms.maximum_find_reward_exposure,
  acknowledge_find_reward_exposure: true,
  ...(fee && {
    compensation_policy_revision: fee.fee_policy_revision,
    maximum_zemra_fee: fee.maximum_fee,
    acknowledge_zemra_fee: true,
  }),
});

export function zemraSelectionBinding(
  order: CollectedOrder,
  group: VenueGroup,
  preview: ZemraSelectionPreview,
  consent: boolean,
) {
  // Only an explicit true permits the selection; a missing or null flag counts as no.
  if (!consent || preview.can_select !== true || !isOfThisVersion(order, group, preview))
    throw new Error(SELECTION_STALE);
  const { driver_id, expected_generation } = preview;
  return { reason: 'BUYER_EXACT_GROUP_ZEMRA_CHOICE', ...agreedLimits(preview), driver_id, expected_generation };
}

/** What `api.selectZemra` sends. @public */
export type ZemraSelectionBody = ReturnType<typeof zemraSelectionBinding>;

export function dispatchBinding(
  order: CollectedOrder,
  group: VenueGroup,
  preview: ZemraDispatchPreview,
  consent: boolean,
  driver_id: string | null,
  allow_general_fallback: boolean,
  competitive = false,
) {
  if (!consent || !isOfThisVersion(order, group, preview)) throw new Error('EXACT_DISPATCH_PREVIEW_REQUIRED');
  // A named driver outweighs `competitive`: a driver id gives TRUSTED either way, while null gives
  // COMPETITIVE with the flag and GENERAL without it.
  const search = competitive ? 'COMPETITIVE' : 'GENERAL';
  return {
    reason: 'BUYER_EXACT_DISPATCH_AND_FALLBACK_CONSENT',
    ...agreedLimits(preview),
    driver_id,
    mode: driver_id ? 'TRUSTED' : search,
    request_token: preview.request_token,
    allow_general_fallback,
  };
}

/** What `api.startZemraDispatch` sends. @public */
export type ZemraDispatchBody = ReturnType<typeof dispatchBinding>;

export function zemraCandidateBinding(
  order: CollectedOrder,
  task: ZemraTask,
  candidate: PurchaseCandidate,
  approve: boolean,
  consent: boolean,
) {
  // The candidate must belong to the task's present assignment. If the task has moved from
  // generation 2 to 3, a candidate of generation 2 can't be decided any more.
  const isOpen =
    task.order_id === order.id &&
    task.state === 'ACCEPTED' &&
    candidate.data.assignment_generation === task.assignment_generation &&
    candidate.data.state === 'AWAITING_BUYER_DECISION';
  // Declining needs no consent, since it commits the buyer to nothing; approving does.
  if (!isOpen || (approve && !consent)) throw new Error('KELVO_ZEMRA_CANDIDATE_DECISION_STALE');
  return {
    reason: approve ? 'BUYER_EXPLICIT_EXACT_PURCHASE_TERMS' : 'BUYER_EXPLICIT_PURCHASE_DECLINE',
    context_generation: order.context_generation,
    candidate_revision: candidate.revision,
    assignment_generation: task.assignment_generation,
    approve_exact_successor_terms: approve,
  };
}
