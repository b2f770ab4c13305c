/*
 * Picks the known freshness codes out of loosely shaped blocker lists and turns them, or a refusal
 * code from a failed read, into the texts of a recovery notice. A failed read and a stored
 * projection both end in the same filter, so callers get a fixed set of codes in a fixed order.
 * The projection is first matched against the actor, generation and view now on the page. No state
 * is held here.
 */
import { failureDetail, failureStatus } from '../../../core_api/api_failure';
import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { pickupRecoveryText } from './pickup_recovery_text';

const FRESHNESS_CODES = ['FRESHNESS_PHOTO_STALE', 'FRESHNESS_BATCH_STALE', 'FRESHNESS_EXPIRY_SAFETY_STALE'] as const;

export type FreshnessCode = (typeof FRESHNESS_CODES)[number];
export type PickupRecovery = { title: string; help: string; action: string };

export function pickupFreshnessCodes(blockers: unknown): FreshnessCode[] {
  const codes = listOf(blockers).map((entry) => (typeof entry === 'string' ? entry : fieldsOf(entry).code));
  // Filtering the constant list instead of the input drops unknown codes and repeats and fixes the
  // order: batch, other, photo, photo comes out as photo, batch.
  return FRESHNESS_CODES.filter((code) => codes.includes(code));
}

export function pickupFreshnessReadFailure(error: unknown): FreshnessCode[] {
  // The status is tested before the detail, so a 422 with a freshness code in it still gives an
  // empty list.
  if (failureStatus(error) !== 409) return [];
  const detail = failureDetail(error);
  if (typeof detail === 'string') return pickupFreshnessCodes([detail]);
  const { code, blockers } = fieldsOf(detail);
  // A structured detail counts under this one code; the same blockers under another code give
  // nothing.
  return code === 'CURRENT_REGISTERED_READY_REQUIRED' ? pickupFreshnessCodes(blockers) : [];
}

/**
 * Surviving entries keep their own shape and order, and null gives an empty list. Testing them one
 * by one through the same filter means both functions agree on what a freshness blocker is.
 */
export const withoutPickupFreshness = <Blocker>(blockers: readonly Blocker[] | null | undefined): Blocker[] =>
  Array.isArray(blockers) ? blockers.filter((entry) => pickupFreshnessCodes([entry]).length === 0) : [];

export function pickupFreshnessRecovery(
  language: AppLanguage,
  blockers: unknown,
): (PickupRecovery & { note: string }) | null {
  const codes = pickupFreshnessCodes(blockers);
  if (codes.length === 0) return null;
  return {
    title: pickupRecoveryText(language, 'outdated'),
    help: codes.map((code) => pickupRecoveryText(language, code)).join(' '),
    note: pickupRecoveryText(language, 'onlyReads'),
    action: pickupRecoveryText(language, 'action'),
  };
}

const REFUSAL_HELP = new Map<string, Parameters<typeof pickupRecoveryText>[1]>([
  ['EXACT_REGISTERED_MANIFEST_REQUIRED', 'checkList'],
  ['ZEMRA_EXACT_VENUE_AUTHORIZATION_REQUIRED', 'marketAdmission'],
  ['EXACT_PICKUP_WORK_APPLICATION_REQUIRED', 'workAssignment'],
  ['PICKUP_MANIFEST_MATERIAL_CHANGED', 'savedItems'],
  ['PICKUP_MANIFEST_RECONCILIATION_REQUIRED', 'savedItems'],
  ['PICKUP_PACKAGE_BINDING_STALE', 'savedItems'],
  ['PAYMENT_CURRENT_PICKUP_STOP_REQUIRED', 'pickupStop'],
  ['PICKUP_NAVIGATION_GENERATION_STALE', 'pickupStop'],
  ['PICKUP_MISSION_REQUIRED', 'pickupStop'],
  ['PICKUP_VIEW_PENDING', 'accessCheck'],
]);

export function pickupReadRecovery(language: AppLanguage, code: string | null | undefined): PickupRecovery | null {
  const help = REFUSAL_HELP.get(code ?? '');
  if (!help) return null;
  // The missing list has its own title; the other refusals share one and differ in their help.
  return {
    title: pickupRecoveryText(language, help === 'checkList' ? 'listNeeded' : 'unavailable'),
    help: pickupRecoveryText(language, help),
    action: pickupRecoveryText(language, 'action'),
  };
}

/** What the seller's page shows now. */
export type SellerPortionScope = {
  actor: string | null;
  generation: number | null;
  business: string;
  portion: string;
  view: string;
  active: boolean;
  stale: boolean;
  busy: boolean;
  pending: boolean;
};

/** What the seller's page has read last, and for whom. */
export type PortionProjection = {
  context?: string | null;
  actor?: string | null;
  authGeneration?: number | null;
  viewSignature?: string | null;
  portion?: { id: string; business_id?: string | null; status?: string | null; ready_blockers?: unknown } | null;
};

export function currentSellerFreshness(
  scope: SellerPortionScope,
  projection: PortionProjection | null | undefined,
): FreshnessCode[] {
  const { actor, generation, business, view } = scope;
  const portion = projection?.portion;
  // An empty string or a null actor closes the scope, but generation is compared with null so that
  // 0 still counts. busy and pending play no part here: they disable the button and leave the
  // notice up.
  const isOpen =
    scope.active && !scope.stale && generation !== null && [actor, business, scope.portion, view].every(Boolean);
  const isOwnRead =
    projection?.context === 'SELLER' &&
    projection.actor === actor &&
    projection.authGeneration === generation &&
    projection.viewSignature === view;
  // Without a portion the id is undefined and can't equal the string in scope, so the later reads
  // are not reached.
  const isReady = portion?.id === scope.portion && portion.business_id === business && portion.status === 'READY';
  return isOpen && isOwnRead && isReady ? pickupFreshnessCodes(portion.ready_blockers) : [];
}
