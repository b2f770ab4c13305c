/*
 * Keeps the server's split between bonus and fare in step with the option, route and account on
 * screen. Reactions start a load when one of their watched values changes; it passes through
 * sign-in, summary and capability before asking the server, and ends in takePreview or
 * takeFailure. Raising bonusPreviewRetryCount forces another load with nothing else changed.
 * bonusSelectionTouched records that the passenger chose, which keeps a later answer from
 * switching the bonus on by itself. The ride order uses askBonusSplit too, to compare the split
 * once more.
 */
import { failureStatus } from '../../../../core_api/api_failure';
import { initializeAuth } from '../../../../core_api/core_client';
import { passengerBonusAPI } from '../../../../core_api/endpoints/passenger_bonus_api';
import { isPassengerBonusPreviewOutage, isPassengerBonusPreviewRefused } from '../../../payment/bonus_decision';
import { readBonusSplitPreview } from '../../../payment/bonus_preview';
import { corePreRideResponseMatchesRouteIdentity } from '../../../quote/route_identity';
import type { BonusSplitPreview, CorePreRideRouteIdentity } from '../../../records';
import { type Home, raise, whenever } from '../../home';
import { type HomeState, noBonus, noBonusPreview, undecidedBonus } from '../../home_state';
import { bonusPreviewFailureKey, createRideRequestError } from '../../rules/failures';
import {
  allows,
  bonusPreviewReadyForCreate,
  bonusScopeKey,
  hasPaymentMethod,
  isPreview,
  isTrustedDriverChosen,
  type PricedOption,
  routeIdentity,
  selectedPricedOption,
  shownPricing,
  summaryFailed,
  summaryOf,
  summaryReady,
  summaryScopeKey,
} from '../../selectors';
import { requireCapability } from '../notices';
import { loadPassengerSummary } from './summary';

const NEEDS_VERIFICATION = 'reservations.verificationRequiredTitle';

/** How the server would split this fare. Rejects also when the answer speaks of another route. */
export async function askBonusSplit(
  choices: HomeState,
  { rideType, passengerTotal, ...minimumFare }: PricedOption,
  identity: CorePreRideRouteIdentity,
): Promise<BonusSplitPreview> {
  // The requested portion is the whole fare, so a total of 18.5 is sent as "18.5" in both fields
  // and the server decides how much bonus it allows. The option's remaining fields go into the
  // metadata.
  const reply = await passengerBonusAPI.previewSplit({
    total_ride_fare: String(passengerTotal),
    requested_bonus_portion: String(passengerTotal),
    country: choices.screenCountryCode,
    ride_type: rideType,
    pre_ride_session_id: identity.sessionId,
    pre_ride_route_revision: identity.routeRevision,
    pre_ride_route_hash: identity.routeHash,
    metadata: {
      city_id: choices.context?.city_id ?? null,
      payment_method: choices.paymentMethod,
      trusted_driver_selected: isTrustedDriverChosen(choices),
      pricing_rule: minimumFare.minimum_fare_applied ? 'minimum_fare' : 'standard_fare',
      ...minimumFare,
    },
  });
  const preview = readBonusSplitPreview(reply);
  if (preview && corePreRideResponseMatchesRouteIdentity(preview, identity)) return preview;
  throw createRideRequestError('bonus_valuation_reconsent_required');
}

/**
 * Three outcomes: an unusable bonus resets the decision, a usable one is switched on if the
 * passenger hasn't chosen yet, and otherwise their choice stands.
 */
function takePreview(home: Home, bonusPreview: BonusSplitPreview): void {
  home.set({ bonusPreview, bonusPreviewLoading: false });
  // Who had chosen Bonus is asked before going on without it.
  if (bonusPreview.can_use_bonus !== true) home.set(undecidedBonus(home.get()));
  else if (!home.get().bonusSelectionTouched) home.set({ bonusSplitSelected: true });
}

function takeFailure(home: Home, failure: unknown): void {
  const s = home.get();
  const status = failureStatus(failure);
  const isRefused = isPassengerBonusPreviewRefused({ status });
  const isUnauthorized = status === 401 || status === 403;
  // A 403 asks for verification and marks the passenger as not authenticated. A choice that the
  // passenger made survives a passing failure, but not a refusal; an untouched one is reset in
  // both cases.
  home.set({
    bonusPreviewLoading: false,
    bonusPreviewError: isUnauthorized ? NEEDS_VERIFICATION : bonusPreviewFailureKey(failure),
    bonusAuthenticated: !isUnauthorized,
    previewUnavailable: isPassengerBonusPreviewOutage({ status }),
    ...((isRefused || !s.bonusSelectionTouched) && undecidedBonus(s)),
  });
}

async function loadBonusSplitPreview(home: Home, isCurrent: () => boolean): Promise<void> {
  const s = home.get();
  const option = selectedPricedOption(shownPricing(s), s.rideType);
  const identity = routeIdentity(s);
  const scopeKey = bonusScopeKey(s);
  // Cleared before the first return, so that a split for an earlier fare or route doesn't stay on
  // screen when no new one can be asked for.
  home.set(noBonusPreview);
  if (!isPreview(s)) return;
  if (!hasPaymentMethod(s)) return home.set(undecidedBonus(s));
  // A fare of 0 has nothing to split, so no request is made.
  if (!option || option.passengerTotal <= 0 || !identity || !scopeKey) return;
  home.set({ bonusPreviewScopeKey: scopeKey, bonusPreviewLoading: true });

  const token = await initializeAuth().catch(() => null);
  // A newer run may have begun during the wait. From here on an outdated one must write nothing,
  // or it would overwrite the newer result.
  if (!isCurrent()) return;
  home.set({ bonusAuthReady: true, bonusAuthenticated: token !== null });
  // While the summary is still on its way the loading flag stays on. The reaction watches
  // summaryReady and summaryFailed and runs this again once either changes.
  if (token && !summaryReady(s)) {
    if (summaryFailed(s)) home.set({ bonusPreviewError: 'home.bonusUnavailableNow', bonusPreviewLoading: false });
    return;
  }
  if (!token || !allows(s, 'personal_bonus')) {
    return home.set({ ...undecidedBonus(s), bonusPreviewError: NEEDS_VERIFICATION, bonusPreviewLoading: false });
  }
  try {
    const preview = await askBonusSplit(s, option, identity);
    if (isCurrent()) takePreview(home, preview);
  } catch (failure) {
    if (isCurrent()) takeFailure(home, failure);
  }
}

/**
 * Switching on asks for a fresh split by raising the count; switching off needs none. The raise
 * tests the state read before the change, where false means that the bonus has just been turned
 * on.
 */
export function toggleBonusSplit(home: Home): void {
  if (!requireCapability(home, 'personal_bonus')) return;
  const s = home.get();
  if (!bonusPreviewReadyForCreate(s) || s.bonusPreview?.can_use_bonus !== true) return;
  home.set({ bonusSelectionTouched: true, bonusSplitSelected: !s.bonusSplitSelected });
  if (!s.bonusSplitSelected) raise(home, 'bonusPreviewRetryCount');
}

/**
 * Counts as a choice, so takePreview won't select the bonus again when a usable split arrives.
 */
export const continueWithoutBonus = (home: Home): void =>
  home.set({ bonusSplitSelected: false, bonusSelectionTouched: true });

/**
 * The count is raised as well because a summary that comes back unchanged might not start a load.
 */
export function retryBonusPreview(home: Home): void {
  void loadPassengerSummary(home);
  raise(home, 'bonusPreviewRetryCount');
}

/**
 * The list of the second reaction must hold what loadBonusSplitPreview returns early on. A value
 * missing here would leave the preview waiting after it changed.
 */
export const bonusReactions = [
  whenever(
    (s) => [summaryScopeKey(s)],
    (home) => home.set(noBonus),
  ),
  whenever(
    (s) => [
      isPreview(s),
      hasPaymentMethod(s),
      bonusScopeKey(s),
      s.bonusPreviewRetryCount,
      summaryScopeKey(s),
      summaryOf(s),
      summaryReady(s),
      summaryFailed(s),
      allows(s, 'personal_bonus'),
    ],
    loadBonusSplitPreview,
  ),
];
