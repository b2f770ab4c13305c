/*
 * Keeps the choices made beside the route in step with what the server offers: ride class, time of
 * the ride and trusted driver. Presses go through the exported functions, which check capabilities
 * before they change home, while the reactions at the end reload or correct a choice when its
 * grounds change. Reservation and trusted driver exclude each other, and setReservationMode is
 * where the two meet. Server replies are stored only while the reaction that asked is still
 * current.
 */
import { rideClassesAPI } from '../../../../core_api/endpoints/ride_classes_api';
import { trustedDriverAPI } from '../../../../core_api/endpoints/trusted_driver_api';
import { readUntilAnswered } from '../../../../core_api/read_until_answered';
import type { RideClass } from '../../../../core_api/ride_create_result';
import { serverNow } from '../../../../core_api/server_clock';
import { showAlert } from '../../../../platform/dialogs';
import type { ReservationMode, ReservationPickerColumn, TrustedDriverRouteEligibility } from '../../../records';
import { trustedDriverRelationshipCount } from '../../../trusted_drivers/trusted_driver_rules';
import type { Home } from '../../home';
import { whenever } from '../../home';
import type { HomeState } from '../../home_state';
import { applyReservationPickerValue, stillBookableTime } from '../../rules/reservation_time';
import {
  allows,
  availabilityScopeKey,
  isCreateInteractionLocked,
  isPreview,
  pricedClass,
  quoteReady,
  rideTypeState,
  shownPricing,
  summaryOf,
  summaryReady,
} from '../../selectors';
import { reservationTimeText, translator, trustedDriverObstacles } from '../../texts';
import { notify, openVerification, requireCapability, showNotice } from '../notices';
import { reopenLeftPickup } from '../pickup';

/** Whether the class may be ridden; when it is for want of verification, the passenger is told. */
export const mayRide = (home: Home, rideType: RideClass): boolean =>
  rideType === 'ECONOMY' ||
  (requireCapability(home, 'xl_premium') && rideTypeState(home.get(), rideType) === 'AVAILABLE');

/**
 * False means that the class held before stays as it was.
 */
export function selectRideType(home: Home, rideType: RideClass): boolean {
  const isTaken = mayRide(home, rideType);
  if (isTaken) home.set({ rideType });
  return isTaken;
}

/**
 * Acts only when the chosen class has no price: with ECONOMY and XL offered and PREMIUM chosen,
 * the choice falls to ECONOMY, the first in the list. Without any offer the choice is left alone.
 */
function keepAPricedClass(home: Home): void {
  const offered = shownPricing(home.get())?.options.map(pricedClass) ?? [];
  if (offered[0] && !offered.includes(home.get().rideType)) home.set({ rideType: offered[0] });
}

/**
 * Null while there is nothing to ask about. As the reaction watches this value, a new scope starts
 * a new reading.
 */
const wantedAvailability = (s: HomeState) =>
  isPreview(s) && quoteReady(s) && summaryOf(s) ? availabilityScopeKey(s) : null;

/** XL and Premium can't be chosen before it is known. */
function loadRideTypeAvailability(home: Home, isCurrent: () => boolean) {
  // The scope key is taken before the request and stored with the options, so they stay tied to
  // the trip they were asked for.
  const s = home.get();
  const scopeKey = wantedAvailability(s);
  const { screenCountryCode: countryCode, confirmedPickup: pickup, destination } = s;
  const cityId = s.context?.city_id;
  if (!scopeKey || !pickup || !cityId) return;
  return readUntilAnswered(async () => {
    const reply = await rideClassesAPI.getAvailability({ countryCode, cityId, pickup, destination });
    // A reply that names another country or city is dropped, not shown under this scope.
    if (isCurrent() && reply.country_code === countryCode && reply.city_id === cityId) {
      home.set({ rideTypeAvailabilityState: { scopeKey, options: reply.options } });
    }
    return true;
  });
}

/**
 * Also reached without a press, from the route's parameters, so the capability check lies with the
 * callers that need it.
 */
function setReservationMode(home: Home, reservationMode: ReservationMode): void {
  const { reservationMode: before, params } = home.get();
  home.set({ reservationMode });
  if (reservationMode === 'reservation') {
    // Works only after the mode has been set, because it leaves other modes alone. The agreed time
    // is copied afterwards, so that the correction made here isn't announced at the next press as
    // a change.
    keepReservationAhead(home);
    home.set({ trustedDriverSelected: false, agreedReservationAt: home.get().reservationScheduledAt });
    return;
  }
  // Left in the route, it would undo this choice whenever the screen is built anew.
  if (params.startReservation) home.navigation.setParams({ startReservation: undefined });
  // Only a real change away from a reservation reopens the pickup; going from now to now, as a
  // trusted driver press can do, leaves it closed.
  if (before === 'reservation') reopenLeftPickup(home);
}

export function selectReservationMode(home: Home, mode: ReservationMode): boolean {
  // Riding now needs no capability, so the way back from a reservation is open to everyone.
  const isTaken = mode === 'now' || requireCapability(home, 'reservation');
  if (isTaken) setReservationMode(home, mode);
  return isTaken;
}

export function applyReservationPickerChoice(home: Home, column: ReservationPickerColumn, value: number): void {
  if (!requireCapability(home, 'reservation')) return;
  const { reservationScheduledAt: held } = home.get();
  const chosen = applyReservationPickerValue(held, column, value, serverNow());
  // Both times move together: a time the passenger picked counts as agreed at once.
  home.set({ reservationScheduledAt: chosen, agreedReservationAt: chosen });
}

/** Asked at the press: a time that has come too close gives way to the next one, which the passenger is told first. */
export function isReservationAhead(home: Home): boolean {
  // If 14:00 was agreed and the next bookable time is now 14:15, the first press shows 14:15,
  // records it as agreed and returns false. A second press returns true as long as 14:15 can still
  // be booked.
  keepReservationAhead(home);
  const s = home.get();
  if (s.reservationScheduledAt === s.agreedReservationAt) return true;
  home.set({ agreedReservationAt: s.reservationScheduledAt });
  reopenLeftPickup(home);
  showNotice(home, `${translator(s)('home.reservationTime')}: ${reservationTimeText(s, s.reservationScheduledAt)}`);
  return false;
}

/** The screen may have been open for hours since the time was set. A request on its way keeps its own. */
function keepReservationAhead(home: Home): void {
  const { reservationMode, reservationScheduledAt: held } = home.get();
  // Moving the time of a request already under way would make the screen differ from what was
  // ordered.
  if (reservationMode !== 'reservation' || isCreateInteractionLocked(home.get())) return;
  home.set({ reservationScheduledAt: stillBookableTime(held, serverNow()) });
}

export function pressTrustedDriver(home: Home): void {
  const s = home.get();
  const obstacle = trustedDriverObstacles[s.trustedDriverEligibility];
  // The order decides what the passenger hears: missing verification comes first, then a known
  // obstacle, and any other state short of eligible counts as still loading.
  if (summaryOf(s) && !allows(s, 'trusted_driver')) openVerification(home);
  else if (obstacle) showAlert(translator(s)(obstacle.title), translator(s)(obstacle.note));
  else if (s.trustedDriverEligibility !== 'eligible') notify(home, 'trusted_driver.loading');
  else {
    // The mode goes first because a driver can't be held together with a reservation. The toggle
    // uses the value read at the start of the press.
    setReservationMode(home, 'now');
    home.set({ trustedDriverSelected: !s.trustedDriverSelected });
  }
}

/** Null when only the server's list can tell. */
function knownEligibility(s: HomeState): TrustedDriverRouteEligibility | null {
  // The checks run from the most general to the most particular, and the first that fails names
  // the state. Only a passenger in their own country, with a known city, gets as far as null.
  if (!isPreview(s)) return 'idle';
  if (!summaryReady(s)) return 'loading';
  if (!allows(s, 'trusted_driver')) return 'locked';
  const isAtHome = summaryOf(s)?.country_code?.toUpperCase() === s.screenCountryCode;
  return isAtHome && s.context?.city_id ? null : 'context_required';
}

function refreshTrustedDriverEligibility(home: Home, isCurrent: () => boolean) {
  const s = home.get();
  const known = knownEligibility(s);
  const cityId = s.context?.city_id;
  // Each refresh drops the selection, also the one on regained focus, so a driver choice never
  // outlives the eligibility it was based on.
  home.set({ trustedDriverSelected: false, trustedDriverEligibility: known ?? 'loading' });
  if (known || !cityId) return;
  const hasFailed = () => home.set({ trustedDriverEligibility: 'load_failed' });
  return readUntilAnswered(async () => {
    const list = await trustedDriverAPI.listRelationships(s.screenCountryCode, cityId);
    const count = trustedDriverRelationshipCount(list);
    if (!isCurrent()) return true;
    // Null means the count couldn't be read: it shows as a failure, and the false returned below
    // keeps the question open. A count of 0 is a proper answer and gives empty.
    if (count === null) hasFailed();
    else if (list.country_code === s.screenCountryCode && list.city_id === cityId) {
      home.set({ trustedDriverEligibility: count > 0 ? 'eligible' : 'empty' });
    }
    return count !== null;
  }, hasFailed);
}

/**
 * Each entry names the values to watch and what runs when they change. The launch nonce is among
 * them so that a second launch with the same startReservation still counts as a change.
 */
export const optionReactions = [
  whenever((s) => [shownPricing(s), s.rideType], keepAPricedClass),
  whenever((s) => [wantedAvailability(s), shownPricing(s), s.returnCount], loadRideTypeAvailability),
  whenever((s) => [knownEligibility(s), s.context?.city_id, s.focusCount], refreshTrustedDriverEligibility),
  whenever(
    (s) => [s.params.startReservation, s.params.reservationLaunchNonce],
    (home) => home.get().params.startReservation && setReservationMode(home, 'reservation'),
  ),
  whenever((s) => [s.returnCount], keepReservationAhead),
];
