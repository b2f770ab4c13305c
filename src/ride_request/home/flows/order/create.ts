/*
 * Carries the sheet's big button from the press to the sent ride request. A press during a map
 * move waits until the pin rests; otherwise it confirms a point or orders a ride. An order first
 * checks the choices, then binds itself to the current operation, and after that obtains the
 * price, the server's route identity and the proof of payment, in that order. The state at the
 * press supplies the choices, while price and identity come from the latest answers. Each wait is
 * followed by a check that the press still owns the screen.
 */
import { haptics } from '../../../../platform/haptics';
import { isPilotAdmissionFor, PILOT_CAPABILITY, pilotAdmissionRequest, pilotAPI } from '../../../cards/pilot_admission';
import { type PassengerRideCreateOperationBinding, PRE_INTENT_PREPARATION } from '../../../create/ride_create_controls';
import { type BonusRideCreateFields, resolveBonusRideCreateConsent } from '../../../payment/bonus_preview';
import type { CorePreRideRouteIdentity, PilotAdmissionPreview } from '../../../records';
import { type Home, whenever } from '../../home';
import type { HomeState } from '../../home_state';
import { createRideRequestError } from '../../rules/failures';
import {
  allows,
  bonusDecisionReady,
  hasPaymentMethod,
  heldPin,
  isPilotSelected,
  isPreview,
  isTrustedDriverChosen,
  type PricedOption,
  ridePrimaryAction,
  selectedPricedOption,
  shownBonus,
} from '../../selectors';
import { forgetPressInMove } from '../camera';
import { confirmDropoff } from '../destination';
import { notify, requireCapability, requireConfirmedPickup } from '../notices';
import { confirmPickup } from '../pickup';
import { requirePickupProof } from '../quote';
import { confirmStop } from '../stop';
import { askBonusSplit } from './bonus';
import { bindRideCreateOperation, canCommitPress, markUnknown } from './create_binding';
import { handleRideCreateFailure } from './create_failure';
import { ensureRideQuote, syncPreRideSessionBeforeCreate } from './create_quote';
import { persistAndSendRideCreateIntent, resendRideCreateIntent } from './create_send';
import { isReservationAhead, mayRide } from './options';

/** The phone reports every end of a move within this time. Earlier, the place before would be confirmed after all. */
const LONGEST_FLING_MS = 1600;

/**
 * The amounts that must be strictly equal between the admission that was seen and a new one. A
 * held_bonus of 5 that comes back as 6 stops the order.
 */
const PILOT_TERMS = [
  'currency',
  'quote_fiat',
  'expected_bonus',
  'expected_bonus_fiat',
  'held_bonus',
  'orva_remainder',
  'passenger_fiat',
] as const satisfies (keyof PilotAdmissionPreview)[];

/** What only a ride that Bonus or a programme helps to pay for sends. */
type PaidBy = Partial<BonusRideCreateFields> & {
  pilot_confirmation?: {
    membership_id: string | number;
    confirmation_hash: string;
    capability: typeof PILOT_CAPABILITY;
  };
};

export type PassengerRideCreateRequest = ReturnType<typeof buildRequestPayload> & PaidBy;

/** The sheet's big button, in every mode. */
export function confirmHomePrimaryAction(home: Home): void {
  // The held pin is tested first, because each other branch would act on the point that the map is
  // leaving.
  const s = home.get();
  if (heldPin(s)) confirmOnceRested(home);
  else if (isPreview(s)) requestRide(home);
  else if (s.stage === 'pickup') confirmPickup(home);
  else if (s.adjustMode === 'stop') confirmStop(home);
  else confirmDropoff(home);
}

/** A press while the map moves means the place where the pin comes to rest, not the one that it has left. */
function confirmOnceRested(home: Home): void {
  // The first press keeps its screen; further presses during the same move change nothing.
  if (home.work.pressedInMove) return;
  home.work.pressedInMove = home.get();
  // If no end of the move is reported, the timer clears the gesture itself. That changes heldPin
  // and so wakes the reaction that confirms.
  home.timers.start('restedPin', LONGEST_FLING_MS, () => home.set({ gestureInProgress: false }));
}

function confirmRestedPin(home: Home): void {
  const s = home.get();
  const { pressedInMove: pressed } = home.work;
  if (!pressed || heldPin(s)) return;
  // Forgotten before confirming, so that one press confirms once even if the reaction runs again.
  forgetPressInMove(home);
  // The press counts only for the mode it was made in: one made while placing a stop must not
  // confirm a drop-off after the mode has changed.
  if (s.homeState === pressed.homeState && s.adjustMode === pressed.adjustMode) confirmHomePrimaryAction(home);
}

/**
 * The centre is watched besides the pin, since the resting point may arrive apart from the end of
 * the gesture.
 */
export const restedPinReaction = whenever((s) => [heldPin(s), s.mapCenter], confirmRestedPin);

function requestRide(home: Home): void {
  const pressed = home.get();
  const action = ridePrimaryAction(pressed);
  // A pending order is sent again from its stored intent. The next line then returns, so no second
  // request is built beside it.
  if (action === 'RETRY_PENDING' && pressed.persistedIntent) void resendRideCreateIntent(home, pressed.persistedIntent);
  if (action !== 'SUBMIT_NEW' || !areChoicesComplete(home)) return;
  // Bound before the screen is marked as busy, so that a missing context leaves inFlight and
  // creatingRide as they were.
  const binding = bindRideCreateOperation(home, PRE_INTENT_PREPARATION);
  if (!binding) {
    markUnknown(home, 'CONTEXT_NOT_READY');
    return;
  }
  haptics.impact('medium');
  // Before the first wait, so that a second press finds the screen taken.
  home.set({ inFlight: true, creatingRide: true, recoveryReason: null });
  // Not awaited: createRideFromRoutePreview handles its own failures and clears the busy flags.
  void createRideFromRoutePreview(home, pressed, binding);
}

/**
 * The checks run one after another and stop at the first that fails, so the passenger hears of one
 * thing at a time.
 */
function areChoicesComplete(home: Home): boolean {
  const s = home.get();
  if (!requireConfirmedPickup(home)) return false;
  // The pilot state has to be ready even for a ride without a programme. After that, either a
  // selected programme or a settled bonus decision will do.
  if (!s.pilot?.ready || !(isPilotSelected(s) || bonusDecisionReady(s))) {
    notify(home, shownBonus(s).bonusPreviewError ?? 'home.bonusReconsentRequired');
    return false;
  }
  if (!hasPaymentMethod(s)) {
    notify(home, 'payments.chooseMethodRequired');
    return false;
  }
  if (!mayRide(home, s.rideType)) return false;
  return s.reservationMode === 'now' || (requireCapability(home, 'reservation') && isReservationAhead(home));
}

/** `pressed` is the screen as the passenger saw it: the request is made of that and of nothing that came later. */
async function createRideFromRoutePreview(
  home: Home,
  pressed: HomeState,
  binding: PassengerRideCreateOperationBinding,
): Promise<void> {
  // Wraps each step that waits. If the sign-in, country or screen changed meanwhile, the result is
  // thrown away and the order ends with a stale operation code; a failure of the step itself
  // passes through unchanged.
  async function stillOwn<T>(step: Promise<T>): Promise<T> {
    const result = await step;
    if (!canCommitPress(home, binding)) throw createRideRequestError('ride_create_stale_operation');
    return result;
  }
  try {
    // A reservation forces a new session here, which is why identity and price are taken after
    // this step and not from the press.
    const sessionId = await stillOwn(
      ensureRideQuote(home, pressed.rideType, pressed.reservationMode === 'reservation'),
    );
    // ensureRideQuote has already told the passenger why, so this ends without an error; the
    // finally block still releases the button.
    if (!sessionId) return;
    const identity = await stillOwn(syncPreRideSessionBeforeCreate(home, sessionId));
    // Read from the current state, since the two steps above may have replaced the pricing that
    // was there at the press.
    const option = selectedPricedOption(home.get().pricingSnapshot, pressed.rideType);
    if (!option) throw createRideRequestError('pricing_missing');
    const paidBy = await stillOwn<PaidBy>(
      isPilotSelected(pressed) ? provePilot(home, pressed, identity) : proveBonus(pressed, option, identity),
    );
    const request: PassengerRideCreateRequest = { ...buildRequestPayload(pressed, option, identity), ...paidBy };
    const { session_id, ride_type, payment_method } = request;
    console.log(
      '[ride_create] request',
      JSON.stringify({ session_id, ride_type, payment_method, has_location_proof: true }),
    );
    // Awaited so that a failed send reaches the catch below and the button stays busy until the
    // send is over.
    await persistAndSendRideCreateIntent(home, request);
  } catch (failure) {
    // A press that lost its operation shows no message, and below it leaves the flags alone, which
    // may by then belong to another order.
    if (canCommitPress(home, binding)) handleRideCreateFailure(home, failure, pressed.paymentMethod);
  } finally {
    if (canCommitPress(home, binding)) home.set({ creatingRide: false, inFlight: false });
  }
}

/** The split that the server would apply now has to be the one that was on screen. */
async function proveBonus(pressed: HomeState, option: PricedOption, identity: CorePreRideRouteIdentity) {
  // Without the bonus no extra fields are sent and the server isn't asked again.
  if (!pressed.bonusSplitSelected) return {};
  // Compares the split shown at the press with one fetched now for the same total. With a total of
  // 0 there is no current split to compare.
  const { status, fields } = resolveBonusRideCreateConsent({
    bonusRequested: true,
    consentedPreview: shownBonus(pressed).bonusPreview,
    currentPreview: option.passengerTotal > 0 ? await askBonusSplit(pressed, option, identity) : null,
    requestedBonusPortion: option.passengerTotal,
  });
  if (status !== 'ready') throw createRideRequestError('bonus_valuation_reconsent_required');
  return fields;
}

/** A reservation has a new session, so its admission is asked for again and must come to the same amounts. */
async function provePilot(home: Home, pressed: HomeState, identity: CorePreRideRouteIdentity) {
  const seen = pressed.pilot?.preview;
  if (seen && pressed.paymentMethod) {
    const asked = pilotAdmissionRequest(seen.membership_id, identity, pressed.rideType, pressed.paymentMethod);
    const isReservation = pressed.reservationMode === 'reservation';
    // An immediate ride reuses the admission on screen. A failed request for a reservation becomes
    // null, which fails the test below and ends as a stale confirmation.
    const admission = isReservation ? await pilotAPI.previewAdmission(asked).catch(() => null) : seen;
    const isAsSeen = PILOT_TERMS.every((term) => admission?.[term] === seen[term]);
    // All three must hold: the server admits the ride, the admission belongs to this route, class
    // and payment method, and the amounts are those that were seen.
    if (admission?.admission_ready && isPilotAdmissionFor(admission, asked) && isAsSeen) {
      const { membership_id, confirmation_hash } = admission;
      return { pilot_confirmation: { membership_id, confirmation_hash, capability: PILOT_CAPABILITY } };
    }
  }
  // Also reached when there is no preview or payment method. The refresh is asked for before the
  // throw, so that the next press can work with new terms.
  home.get().pilot?.refresh();
  throw createRideRequestError('pilot_confirmation_stale');
}

function buildRequestPayload(pressed: HomeState, option: PricedOption, identity: CorePreRideRouteIdentity) {
  const isReservation = pressed.reservationMode === 'reservation';
  // Stays undefined for an immediate ride even if the screen was opened with these parameters, so
  // the four fields taken from it are sent as null.
  const trusted = isReservation ? pressed.params.trustedReservation : undefined;
  // Choices come from the press, price and class from the option, and the route from the identity.
  // Addresses of nothing but spaces become null.
  return {
    session_id: identity.sessionId,
    route_revision: identity.routeRevision,
    route_hash: identity.routeHash,
    ride_type: option.rideType,
    payment_method: pressed.paymentMethod,
    from_address: pressed.pickupAddressLabel.trim() || null,
    to_address: pressed.dropoffAddressLabel.trim() || null,
    location_proof: requirePickupProof(),
    price: option.passengerTotal,
    dispatch_type: isReservation ? 'reservation' : 'single_offer',
    scheduled_at: isReservation ? pressed.reservationScheduledAt : null,
    trusted_driver_pre_dispatch: !isReservation && isTrustedDriverChosen(pressed) && allows(pressed, 'trusted_driver'),
    reservation_source: trusted?.reservationSource ?? null,
    requested_driver_id: trusted?.requestedDriverId ?? null,
    trusted_relationship_id: trusted?.trustedRelationshipId ?? null,
    trusted_reservation_request_epoch: trusted?.requestEpoch ?? null,
  };
}
