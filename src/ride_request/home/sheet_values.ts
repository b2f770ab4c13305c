/*
 * Turns the state into the plain values that the bottom sheet draws. sheetValues picks one of two
 * shapes by whether the route preview is open, and the variant field tells them apart; the
 * conditions come from the selectors and the wording from the text functions. A request kept for
 * sending again may differ from what is on screen: heldRequest detects that, and pilotOf and
 * heldRequestValues turn its result into values that describe the kept request instead.
 */
import type { RideClass } from '../../core_api/ride_create_result';
import { fieldsOf, textOf } from '../../toolkit/lenient_values';
import type { PilotOrderState } from '../cards/pilot_order';
import type { PassengerRideCreateIntent } from '../create/ride_create_intent';
import type { HomeState } from './home_state';
import { routeErrorKey } from './rules/failures';
import { formatDistanceMeters, formatDurationSeconds, routeSummaryUntilPoint } from './rules/route_geometry';
import {
  allows,
  isCreateInteractionLocked,
  isLookingForRequest,
  isPilotSelected,
  isPreview,
  requestBlocker,
  rideTypeAvailability,
  shownBonus,
  shownPricing,
  summaryOf,
  summaryReady,
} from './selectors';
import {
  destinationText,
  distanceText,
  distanceUnit,
  etaText,
  pickupText,
  requestFailedText,
  requestHint,
  reservationTimeText,
  stopText,
  translator,
  trustedDriverHint,
} from './texts';

/**
 * In the pickup stage the button waits for a proved location and is busy while recovery runs
 * without one. In the destination stage it isn't disabled here, only busy while the preview being
 * opened belongs to the present edit: opened for generation 4, it stops being busy once an edit
 * makes it 5.
 */
const locationSelectValues = (s: HomeState) => ({
  variant: 'location_select' as const,
  snapTo: s.snapTo,
  stage: s.stage,
  selectingStop: s.adjustMode === 'stop',
  savedPlacesMessage: s.hintText,
  pickupText: s.stage === 'destination' ? pickupText(s) : null,
  locationRecoveryNeedsSettings: s.locationRecoveryNeedsSettings,
  confirmDisabled: s.stage === 'pickup' && !s.provedLocation,
  confirmBusy:
    s.stage === 'pickup' ? s.locationRecoveryBusy && !s.provedLocation : s.openingPreviewFor === s.routeEditGeneration,
});

function routePreviewValues(s: HomeState) {
  const t = translator(s);
  const { bonusPreview, bonusPreviewLoading, bonusPreviewError } = shownBonus(s);
  // Measures the route only as far as the stop, whereas distanceText and etaText cover all of it.
  // An unknown value becomes an empty text below.
  const toStop = routeSummaryUntilPoint(s.previewRoute, s.stop);
  const routeError = routeErrorKey(s.routeErrorCode);
  // The button and its hint both follow requestBlocker, so they can't disagree. The reset lock is
  // looser than the interaction lock: it opens for a request with an UNKNOWN outcome and while an
  // earlier one is still looked for. Bonus counts as signed in only if the passenger's capability
  // allows it too.
  return {
    variant: 'route_preview' as const,
    snapTo: s.snapTo,
    interactionLocked: isCreateInteractionLocked(s),
    resetLocked: isCreateInteractionLocked(s) && s.intentState !== 'UNKNOWN' && !isLookingForRequest(s),
    confirmDisabled: requestBlocker(s) !== null,
    requestHint: requestHint(s),
    pickupText: pickupText(s),
    destinationText: destinationText(s),
    stopText: stopText(s),
    distanceText: distanceText(s),
    etaText: etaText(s),
    stopDistanceText:
      toStop.distanceMeters === null ? '' : formatDistanceMeters(toStop.distanceMeters, distanceUnit(s)),
    stopEtaText: toStop.durationSeconds === null ? '' : formatDurationSeconds(toStop.durationSeconds),
    pricingOptions: shownPricing(s)?.options,
    rideTypeAvailability: rideTypeAvailability(s),
    selectedRideType: s.rideType,
    paymentMethod: s.paymentMethod,
    paymentMethodCatalog: s.paymentMethodCatalog,
    paymentMethodCatalogLoading: s.paymentMethodCatalogLoading,
    paymentMethodCatalogError: s.paymentMethodCatalogError,
    pilotSelected: isPilotSelected(s),
    passengerSummary: summaryOf(s),
    bonusSplitSelected: s.bonusSplitSelected,
    bonusPreview,
    bonusPreviewLoading,
    bonusPreviewError: bonusPreviewError && t(bonusPreviewError),
    bonusAuthenticated: s.bonusAuthenticated && allows(s, 'personal_bonus'),
    bonusAuthReady: s.bonusAuthReady && summaryReady(s),
    trustedDriverAvailable: s.trustedDriverEligibility === 'eligible',
    trustedDriverLoading: s.trustedDriverEligibility === 'loading',
    trustedDriverSelected: s.trustedDriverSelected,
    trustedDriverUnavailableHint: trustedDriverHint(s),
    reservationMode: s.reservationMode,
    reservationScheduledLabel: reservationTimeText(s, s.reservationScheduledAt),
    routeLoading: s.routeLoading,
    pricingLoading: s.pricingLoading,
    routeError: routeError && t(routeError),
    // Of a held request the line under the button tells: it may have got through.
    rideCreateFailure:
      requestBlocker(s) === 'recovery' && !s.persistedIntent && s.recoveryReason ? requestFailedText(s) : null,
    rideCreateRecoveryBusy: s.rideCreateRecoveryBusy,
  };
}

/** What the sheet draws; equal members for as long as nothing of it has changed. */
export const sheetValues = (s: HomeState) => (isPreview(s) ? routePreviewValues(s) : locationSelectValues(s));

/** The request that the button would send again, when it isn't the one on screen. */
export function heldRequest(s: HomeState): PassengerRideCreateIntent | null {
  // Outside the preview no request is reported, even if one is kept.
  const intent = isPreview(s) ? s.persistedIntent : null;
  if (!intent) return null;
  // An absent use_bonus is read as false, so that it equals a Bonus switch that is off.
  const { session_id, pilot_confirmation, use_bonus = false, ...request } = intent.request_payload;
  // Every choice must agree, and each is brought to the form that the request uses. With a pilot
  // selected, Bonus counts as off even if its switch is on; a time left over from reservation mode
  // counts as null when the ride is for now. A different payment method alone is enough to report
  // the kept request.
  const isOnScreen =
    session_id === s.sessionId &&
    intent.ride_type === s.rideType &&
    intent.payment_method === s.paymentMethod &&
    (fieldsOf(pilot_confirmation).membership_id ?? null) === (s.pilot?.selected ?? null) &&
    use_bonus === (s.bonusSplitSelected && !isPilotSelected(s)) &&
    request.trusted_driver_pre_dispatch === s.trustedDriverSelected &&
    request.scheduled_at === (s.reservationMode === 'reservation' ? s.reservationScheduledAt : null);
  // Null also means that the screen already shows the kept request and needs no other values.
  return isOnScreen ? null : intent;
}

/** The programmes as the sheet shows them: with the one that pays for the request that the button would send. */
export function pilotOf(held: PassengerRideCreateIntent | null, pilot: PilotOrderState | null): PilotOrderState | null {
  // With no differing request, the present programmes pass through unchanged.
  if (!held || !pilot) return pilot;
  const { membership_id } = fieldsOf(held.request_payload.pilot_confirmation);
  const payer = pilot.members.find(({ id }) => id === membership_id);
  // The request is paid by a membership that isn't in the list. Showing the list with nothing
  // selected would suggest that no programme pays, so nothing is shown.
  if (membership_id !== undefined && !payer) return null;
  // Works on a copy and leaves the state alone. Preview, choosing and error belong to the choice
  // now on screen, not to the kept request, so they are reset; a request without a membership gets
  // a null selection.
  return { ...pilot, selected: payer?.id ?? null, preview: null, choosing: false, error: false };
}

/** Nobody is to order a trip that they don't see. */
export function heldRequestValues(s: Pick<HomeState, 'language' | 'context'>, intent: PassengerRideCreateIntent) {
  const { request_payload: request, ride_type } = intent;
  const t = translator(s);
  // Only the requested class is marked available. For an XL request, ECONOMY and PREMIUM get
  // false, whatever the present availability says.
  const offer = (name: RideClass) => ({ ride_type: name, available: name === ride_type, reason: '' });
  // The one pricing option carries the price stored in the request, not that of the present quote.
  // Distance and time stay empty, because the route in the state may belong to another trip.
  return {
    pickupText: textOf(request.from_address) || t('home.pickupLocation'),
    destinationText: textOf(request.to_address) || t('home.pinnedDropoff'),
    stopText: intent.stop_text ?? null,
    distanceText: '',
    etaText: '',
    selectedRideType: ride_type,
    rideTypeAvailability: { ECONOMY: offer('ECONOMY'), XL: offer('XL'), PREMIUM: offer('PREMIUM') },
    pricingOptions: [{ ride_type, passenger_total: request.price, currency: s.context?.currency.currency_code }],
    paymentMethod: intent.payment_method,
    bonusSplitSelected: request.use_bonus === true,
    // How much of it Bonus pays isn't known any more, only that it does.
    bonusPreview: request.use_bonus === true ? { can_use_bonus: true } : null,
    bonusPreviewError: null,
    bonusAuthenticated: true,
    pilotSelected: request.pilot_confirmation !== undefined,
    trustedDriverSelected: request.trusted_driver_pre_dispatch === true,
    reservationMode: intent.dispatch_type === 'reservation' ? ('reservation' as const) : ('now' as const),
    reservationScheduledLabel: reservationTimeText(s, request.scheduled_at),
  };
}
