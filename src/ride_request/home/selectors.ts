/*
 * Derives from one HomeState what the ride request screen may show and whether a ride can be
 * ordered. Answers that were fetched earlier lie in the state beside the key of what they were
 * asked for, and count while that key equals one built from the present state; a stale answer is
 * thus ignored without being cleared. Control narrows step by step: route points give the pricing
 * key, that admits the quote, the quote gives a priced option, and the option gives the key that
 * admits the Bonus preview. requestBlocker walks these results in a fixed order and names the
 * first obstacle.
 */
import { isPassengerCapabilityAllowed, type PassengerCapabilityKey } from '../../core_api/capability_policy';
import type { PassengerProfileSummary } from '../../core_api/passenger_summary';
import type { RideClass } from '../../core_api/ride_create_result';
import { numberOrNull } from '../../toolkit/lenient_values';
import { isSamePoint } from '../../toolkit/points';
import {
  passengerRideCreateInteractionLocked,
  passengerRideCreatePrimaryAction,
  passengerRideCreateSearchHandoffVisible,
} from '../create/ride_create_controls';
import { buildPassengerSummaryScopeKey, resolvePassengerCapability } from '../passenger_summary_scope';
import {
  buildPassengerBonusPreviewScopeKey,
  isPassengerBonusPreviewReadyForCreate,
  passengerBonusCreateDecisionReady,
  passengerBonusPreviewResolutionRequired,
} from '../payment/bonus_decision';
import { isCatalogPaymentMethodSelectable } from '../payment/payment_catalog';
import {
  buildPassengerRideTypeAvailabilityScopeKey,
  passengerProtectedRideTypeAvailabilityState,
  selectPassengerRideTypeAvailability,
} from '../quote/ride_type_availability';
import { corePreRideRouteIdentityKey, resolveCorePreRideRouteIdentity } from '../quote/route_identity';
import type { CorePreRideRouteIdentity, PreRidePricingQuote } from '../records';
import { normalizeRideType } from '../sheets/price_table';
import { type HomeState, noBonusPreview } from './home_state';
import {
  buildPricingSnapshotKey,
  buildRoutePointsKey,
  isUnchosenDestinationPoint,
  type RoutePoints,
} from './rules/points';

/** Worked out once for a state, however many components and reactions ask. */
function perState<T>(derive: (state: HomeState) => T): (state: HomeState) => T {
  // Results are keyed by the state object itself and can be collected together with it. A state
  // changed in place would go on giving the old result, so every change has to arrive as a new
  // object.
  const known = new WeakMap<HomeState, T>();
  return (state) => {
    // Asks has() instead of testing the value, because null and an empty string are proper results
    // here and would otherwise be derived again on every call.
    if (!known.has(state)) known.set(state, derive(state));
    return known.get(state) as T;
  };
}

export const isPreview = (s: HomeState): boolean => s.homeState === 'ROUTE_PREVIEW';

export const searchPanelVisible = (s: HomeState): boolean =>
  s.stage === 'destination' && s.confirmedPickup !== null && !isPreview(s);

/**
 * Two things leave the destination unchosen: it counts as unchosen against the pickup (the
 * confirmed one if there is one), or it is still the same point as dropoffFromStop.
 */
export const isDestinationChosen = (s: HomeState): boolean =>
  !isUnchosenDestinationPoint(s.confirmedPickup ?? s.pickup, s.destination) &&
  !isSamePoint(s.destination, s.dropoffFromStop, 0);

/** Null until the pickup is confirmed. */
export const routePoints = ({ confirmedPickup, stop, destination }: HomeState): RoutePoints | null =>
  confirmedPickup && { pickup: confirmedPickup, stop, destination };

/**
 * Without a confirmed pickup the key is an empty string, so it can be compared without a null
 * check. currentPricingSnapshotKey gives null in the same case.
 */
export const routePointsKey = perState((s) => {
  const points = routePoints(s);
  return points ? buildRoutePointsKey(points) : '';
});

/**
 * During the pickup stage the movable pin wins even over a pickup confirmed before; in other
 * stages the confirmed one does.
 */
export const shownPickup = (s: HomeState) => (s.stage === 'pickup' ? s.pickup : (s.confirmedPickup ?? s.pickup));

/** The pin that the passenger's finger is moving right now. */
export const heldPin = (s: HomeState): HomeState['adjustMode'] | null =>
  s.gestureInProgress && s.initialPickupAdopted && !isPreview(s) ? s.adjustMode : null;

/**
 * heldPin gives null in the preview, which is why the preview has to be asked about separately.
 */
export const isDestinationPinPlaced = (s: HomeState): boolean =>
  s.destinationPinRevealed || isPreview(s) || heldPin(s) === 'destination';

/**
 * Having a route isn't enough to draw it. In the preview it is drawn at once; before that the
 * pickup must be confirmed and at least one leg must lead somewhere.
 */
export function previewRouteVisible(s: HomeState): boolean {
  if (!s.previewRoute) return false;
  if (isPreview(s)) return true;
  if (s.stage !== 'destination' || !s.confirmedPickup) return false;
  if (!s.stop) return isDestinationChosen(s);
  // With a stop, one real leg will do: pickup to stop, or stop to destination. So the line can
  // show while the destination still lies on the stop.
  return !isUnchosenDestinationPoint(s.confirmedPickup, s.stop) || !isUnchosenDestinationPoint(s.stop, s.destination);
}

export const summaryScopeKey = perState(({ passengerId, signIn }) =>
  buildPassengerSummaryScopeKey({ passengerId, signIn }),
);

/**
 * A missing summary key becomes an empty part instead of dropping out, so the positions stay
 * fixed: null, 'p1' and 'DE' give '|p1|DE'.
 */
export const fareScopeKey = (s: HomeState): string =>
  [summaryScopeKey(s) ?? '', s.passengerId, s.screenCountryCode].join('|');

/** Only a summary of this passenger under this sign-in counts. */
export function summaryOf(s: HomeState): PassengerProfileSummary | null {
  const { scopeKey, summary } = s.summaryState;
  // The key tells for whom the summary was asked, the id whom the answer is about, and both must
  // fit. If both keys are null they are equal, and the id decides alone.
  return scopeKey === summaryScopeKey(s) && summary?.passenger_id?.trim() === s.passengerId ? summary : null;
}

/**
 * The status is checked as well, because summaryOf also returns a fitting summary whose status is
 * something else.
 */
export const summaryReady = (s: HomeState): boolean => summaryOf(s) !== null && s.summaryState.status === 'READY';

export const summaryFailed = (s: HomeState): boolean =>
  s.summaryState.scopeKey === summaryScopeKey(s) && s.summaryState.status === 'FAILED';

/**
 * A summary from another scope reaches the policy as null, not with the capabilities of whoever it
 * belonged to.
 */
export const allows = (s: HomeState, capability: PassengerCapabilityKey): boolean =>
  isPassengerCapabilityAllowed(summaryOf(s), capability);

export const currentPricingSnapshotKey = perState((s) => {
  const points = routePoints(s);
  return points && buildPricingSnapshotKey({ sessionId: s.sessionId, ...points });
});

/** The route of the held quote, as long as that is the price of the points on screen. */
export const routeIdentity = perState((s): CorePreRideRouteIdentity | null => {
  const points = routePoints(s);
  // A snapshot with an empty list of options counts as no quote at all.
  if (!points || !s.sessionId || !s.pricingSnapshot?.options.length) return null;
  // The key was stored with the quote. Once the session or a point gives another key, the quote
  // stops counting, though it stays in the state.
  if (s.pricingSnapshotKey !== currentPricingSnapshotKey(s)) return null;
  const expected = { sessionId: s.sessionId, ...points };
  // The identity is worked out afresh from session, snapshot and points, then compared by key with
  // the one held since the quote. A session that has moved on to another route therefore fails
  // here even if the points still match.
  const agreed = resolveCorePreRideRouteIdentity(s.preRideSession, s.pricingSnapshot, expected);
  const isHeld = corePreRideRouteIdentityKey(agreed) === corePreRideRouteIdentityKey(s.quoteRouteIdentity);
  // Returns the held object and not the fresh one, so the reference stays the same from state to
  // state. If neither exists the result is null whatever their keys say.
  return isHeld ? s.quoteRouteIdentity : null;
});

export const quoteReady = (s: HomeState): boolean => routeIdentity(s) !== null;

export const isQuoteLoading = (s: HomeState): boolean => s.routeLoading || s.pricingLoading;

export const shownPricing = (s: HomeState): PreRidePricingQuote | null => (quoteReady(s) ? s.pricingSnapshot : null);

/** An option may also spell its names the other way, as the price table knows. */
export const pricedClass = ({ ride_type, rideType }: PreRidePricingQuote['options'][number]): RideClass | null =>
  normalizeRideType(ride_type ?? rideType);

/**
 * Takes the first option of the class that has a usable total. One without a total is passed over
 * and the search goes on, so a later option of the same class can still win; null means that the
 * class has no price.
 */
export function selectedPricedOption(pricing: PreRidePricingQuote | null, rideType: RideClass) {
  for (const option of pricing?.options ?? []) {
    // The second spelling is read when the first is null or undefined, so a total of 0 isn't
    // replaced by it.
    const passengerTotal = numberOrNull(option.passenger_total ?? option.passengerTotal);
    if (pricedClass(option) !== rideType || passengerTotal === null) continue;
    return {
      rideType,
      passengerTotal,
      minimum_fare_applied: option.minimum_fare_applied === true,
      minimum_fare_amount: option.minimum_fare_amount ?? null,
      minimum_fare_distance_km: option.minimum_fare_distance_km ?? null,
    };
  }
  return null;
}

export type PricedOption = NonNullable<ReturnType<typeof selectedPricedOption>>;

export const availabilityScopeKey = (s: HomeState): string | null =>
  buildPassengerRideTypeAvailabilityScopeKey({
    passengerScopeKey: summaryScopeKey(s),
    countryCode: s.screenCountryCode,
    cityId: s.context?.city_id,
    pricingSnapshotKey: s.pricingSnapshotKey,
    currentPricingSnapshotKey: currentPricingSnapshotKey(s),
  });

export const rideTypeAvailability = (s: HomeState) =>
  selectPassengerRideTypeAvailability(s.rideTypeAvailabilityState, availabilityScopeKey(s));

export const rideTypeState = (s: HomeState, rideType: RideClass) =>
  passengerProtectedRideTypeAvailabilityState(rideType, rideTypeAvailability(s));

export const hasPaymentMethod = (s: HomeState): boolean =>
  isCatalogPaymentMethodSelectable(s.paymentMethodCatalog, s.paymentMethod);

/**
 * The choice may stay set while eligibility changes. It counts here only while the driver is
 * eligible, and this combined value goes into the Bonus key.
 */
export const isTrustedDriverChosen = (s: HomeState): boolean =>
  s.trustedDriverSelected && s.trustedDriverEligibility === 'eligible';

/**
 * No pilot state and no selection both become null. Any other value counts as selected.
 */
export const isPilotSelected = (s: HomeState): boolean => (s.pilot?.selected ?? null) !== null;

/**
 * Holds what the Bonus answer depends on, from fare and route to payment method and trusted
 * driver, so a change in one of them retires the held preview. It is null without a priced option,
 * which is why shownBonus rejects a null key before comparing: two nulls would match.
 */
export const bonusScopeKey = perState((s) => {
  const option = selectedPricedOption(shownPricing(s), s.rideType);
  return (
    option &&
    buildPassengerBonusPreviewScopeKey({
      countryCode: s.context?.country_code,
      cityId: s.context?.city_id,
      rideType: s.rideType,
      paymentMethod: s.paymentMethod,
      fareExact: String(option.passengerTotal),
      pricingSnapshotKey: s.pricingSnapshotKey,
      routeIdentityKey: corePreRideRouteIdentityKey(routeIdentity(s)),
      minimumFareApplied: option.minimum_fare_applied,
      minimumFareAmount: option.minimum_fare_amount,
      minimumFareDistanceKm: option.minimum_fare_distance_km,
      trustedDriverSelected: isTrustedDriverChosen(s),
    })
  );
});

/** What is known about Bonus counts only for the fare and the choices that it was asked for. */
export const shownBonus = (s: HomeState): typeof noBonusPreview =>
  s.bonusPreviewScopeKey !== null && s.bonusPreviewScopeKey === bonusScopeKey(s) ? s : noBonusPreview;

export const bonusPreviewReadyForCreate = (s: HomeState): boolean =>
  isPassengerBonusPreviewReadyForCreate({
    requestedScopeKey: bonusScopeKey(s),
    stateScopeKey: s.bonusPreviewScopeKey,
    hasPreview: s.bonusPreview !== null,
    loading: s.bonusPreviewLoading,
    error: s.bonusPreviewError !== null,
  });

/**
 * First settles whether this passenger needs a Bonus answer at all, then whether there is one. The
 * answer is read through shownBonus, so one for another fare counts as none, while the selection
 * itself comes straight from the state.
 */
export const bonusDecisionReady = (s: HomeState): boolean =>
  passengerBonusCreateDecisionReady({
    previewResolutionRequired: passengerBonusPreviewResolutionRequired({
      paymentMethodSelected: s.paymentMethod !== null,
      bonusSelected: s.bonusSplitSelected,
      bonusSelectionTouched: s.bonusSelectionTouched,
      passengerCapability: resolvePassengerCapability({
        summaryReady: summaryReady(s),
        expectedPassengerId: s.passengerId,
        summaryPassengerId: summaryOf(s)?.passenger_id,
        allowed: allows(s, 'personal_bonus'),
      }),
    }),
    previewReady: bonusPreviewReadyForCreate(s),
    previewUnavailable: shownBonus(s).previewUnavailable,
    previewCanUseBonus: shownBonus(s).bonusPreview?.can_use_bonus === true,
    bonusSelected: s.bonusSplitSelected,
  });

/** The ride would wait for ever: Bonus can't pay, or it was chosen and can't be checked. */
export function offersToContinueWithoutBonus(s: HomeState): boolean {
  const { bonusPreview, bonusPreviewError } = shownBonus(s);
  // A failed check matters here only if Bonus was chosen.
  if (bonusPreviewError !== null) return s.bonusSplitSelected;
  // Only an explicit false is a refusal. Once the passenger has touched the Bonus choice, the
  // offer isn't made on this path.
  return bonusPreviewReadyForCreate(s) && bonusPreview?.can_use_bonus === false && !s.bonusSelectionTouched;
}

export const isCreateInteractionLocked = (s: HomeState): boolean => passengerRideCreateInteractionLocked(s);

/** An earlier request is still looked for, as long as that takes: nothing can be ordered, but nothing is held either. */
export const isLookingForRequest = (s: HomeState): boolean => s.intentState === 'HYDRATING' && !s.persistedIntent;

/**
 * Shared by the primary action and the search handoff, so both judge the same facts about the
 * request.
 */
const createRuntime = (s: HomeState) => ({
  creatingRide: s.creatingRide,
  inFlight: s.inFlight,
  intentState: s.intentState,
  createdRideId: s.createdRideId,
  ownershipTransferred: s.ownershipTransferred,
  hasPersistedIntent: s.persistedIntent !== null,
});

export const ridePrimaryAction = (s: HomeState) => passengerRideCreatePrimaryAction(createRuntime(s));

export const searchHandoffVisible = (s: HomeState): boolean =>
  passengerRideCreateSearchHandoffVisible({
    ...createRuntime(s),
    hasServerSearchWindow: s.searchWindowRide !== null,
    presentationAuthorized: s.presentationAuthorized,
  });

/**
 * requestHint in texts.ts uses the members without a case of their own as keys of requestHintCopy.
 * A new member needs a case there or an entry of the same name.
 */
export type RequestBlocker =
  | 'sending'
  | 'starting'
  | 'recovery'
  | 'route_error'
  | 'price'
  | 'payment_loading'
  | 'payment_error'
  | 'payment'
  | 'class_checking'
  | 'class_unavailable'
  | 'pilot_checking'
  | 'pilot'
  | 'bonus_checking'
  | 'bonus'
  /** Bonus can't pay for this ride: there is nothing to decide, only to agree. */
  | 'no_bonus';

/** The first thing that keeps the request button off; null when it can be pressed. */
export function requestBlocker(s: HomeState): RequestBlocker | null {
  const action = ridePrimaryAction(s);
  // Comes before the price and payment checks because the button then sends the held request
  // again, and what is now on screen has no say in it.
  if (action === 'RETRY_PENDING') return null;
  if (action === 'BLOCKED') {
    if (s.intentState === 'HYDRATING') return 'starting';
    // A request that was found again is only asked about: nothing is sent.
    const isFound = s.intentState === 'UNKNOWN' || s.intentState === 'RECONCILING';
    // While creatingRide is set, even an UNKNOWN request reads as 'sending'; without it, UNKNOWN
    // and RECONCILING read as 'recovery'.
    return isFound && !s.creatingRide ? 'recovery' : 'sending';
  }
  // Has to precede the price check: a failed route leaves no valid quote, and 'price' would tell
  // the passenger that it is still being updated.
  if (s.routeErrorCode !== null) return 'route_error';
  // Loading is checked too, since an earlier quote may still fit the points while a new one is on
  // its way.
  if (isQuoteLoading(s) || !quoteReady(s)) return 'price';
  if (s.paymentMethodCatalogLoading) return 'payment_loading';
  if (s.paymentMethodCatalogError) return 'payment_error';
  if (!hasPaymentMethod(s)) return 'payment';
  const availability = rideTypeState(s, s.rideType);
  // Whatever is neither AVAILABLE nor CHECKING counts as unavailable.
  if (availability !== 'AVAILABLE') return availability === 'CHECKING' ? 'class_checking' : 'class_unavailable';
  if (!s.pilot?.ready) {
    const { error, preview, members, selected } = s.pilot ?? {};
    // 'pilot' means that there is something for the passenger to settle: an error, a preview, or
    // members with none selected. Two members and a null selection give 'pilot'; no pilot state at
    // all leaves every field undefined and gives 'pilot_checking'.
    return error || preview || (members?.length && selected === null) ? 'pilot' : 'pilot_checking';
  }
  // A selected pilot makes the Bonus decision unnecessary, so a pending or failed preview can't
  // hold such a ride back.
  if (isPilotSelected(s) || bonusDecisionReady(s)) return null;
  const { bonusPreview, bonusPreviewError } = shownBonus(s);
  // The error is excluded because the offer is also made when a chosen Bonus couldn't be checked.
  // That case is 'bonus', where there is still something to decide.
  if (!bonusPreviewError && offersToContinueWithoutBonus(s)) return 'no_bonus';
  return bonusPreview || bonusPreviewError ? 'bonus' : 'bonus_checking';
}

/** An update is offered only to a passenger who hasn't begun anything. */
export const updatePromptAllowed = (s: HomeState): boolean =>
  s.screenVisible &&
  s.draftRestoreFinished &&
  s.homeState === 'ADJUST_LOCATION' &&
  s.stage === 'pickup' &&
  !isCreateInteractionLocked(s) &&
  !s.rideCreateRecoveryBusy &&
  !s.previewRoute &&
  !s.searchFocused &&
  !s.destinationQuery &&
  !s.mapEditing &&
  !s.verificationPromptVisible;
