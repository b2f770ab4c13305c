import type { AppLanguage } from '../../../../localisation/languages';
import { fulfillmentIssue } from '../../../protocol/fulfillment_copy';
import {
  currentSellerFreshness,
  type PortionProjection,
  type SellerPortionScope,
  withoutPickupFreshness,
} from '../../../protocol/seller_pickup/pickup_freshness';
import { readOf, type SellerState, sellerView } from '../store/seller_state';

export const portionOf = (state: SellerState) => readOf(state).open?.portion;

export const isBusy = ({ loading, writing }: SellerState): boolean => loading || writing;

/** What was read may be out of date, or about to be. */
export const isUnsettled = (state: SellerState): boolean => isBusy(state) || state.pending || state.stale;

export const isBlocked = (state: SellerState): boolean => isUnsettled(state) || !state.session.active;

export const showsRecovery = (state: SellerState): boolean => state.recovery?.view === sellerView(state);

/** What a decision about the open portion rests on. A read that finds nothing new leaves it as it is. */
export function portionIdentity(state: SellerState): string {
  const portion = portionOf(state);
  const revisions = [portion?.current_revision, portion?.fulfillment?.current_revision, portion?.order_revision];
  return JSON.stringify([sellerView(state), ...revisions]);
}

export const portionScope = (state: SellerState): SellerPortionScope => ({
  actor: state.session.actor,
  generation: state.session.generation,
  business: state.business?.id ?? '',
  portion: state.portionID ?? '',
  view: sellerView(state),
  active: state.session.active,
  stale: state.stale,
  busy: isBusy(state),
  pending: state.pending,
});

/** A read shows only under its own view, and the view names the person. */
export const portionProjection = (state: SellerState): PortionProjection => ({
  context: 'SELLER',
  actor: state.session.actor,
  authGeneration: state.session.generation,
  viewSignature: state.projection?.view,
  portion: portionOf(state),
});

/** The business look says each thing once, and nothing that rests on a read which has since failed. */
export function portionTrouble(state: SellerState, hasBusinessLook: boolean, language: AppLanguage) {
  const portion = portionOf(state);
  const isShown = portion !== undefined && !(hasBusinessLook && (state.stale || showsRecovery(state)));
  if (!isShown) return { issue: null, blockers: [], explainsFailure: false };
  const issue = fulfillmentIssue(language, state.failure, portion.ready_blockers);
  const isSaid = (text: string | null) => hasBusinessLook && issue !== null && text === issue;
  const hasFreshnessCard =
    hasBusinessLook && currentSellerFreshness(portionScope(state), portionProjection(state)).length > 0;
  const blockers = hasFreshnessCard ? withoutPickupFreshness(portion.ready_blockers) : portion.ready_blockers;
  return {
    issue,
    blockers: blockers.filter((code) => !isSaid(fulfillmentIssue(language, null, [code]))),
    explainsFailure: !state.pending && isSaid(fulfillmentIssue(language, state.failure)),
  };
}
