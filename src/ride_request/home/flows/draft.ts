import { serverNow } from '../../../core_api/server_clock';
import { clock } from '../../../platform/clock';
import { readPassengerRequestRideDraft, writePassengerRequestRideDraft } from '../../create/request_ride_draft_file';
import { isSamePassengerPaymentCatalogScope } from '../../payment/payment_catalog';
import { createExplicitPickupConfirmation, REQUEST_RIDE_DRAFT_SCHEMA } from '../../places/pickup_authority';
import { type Home, setHomeState, whenever } from '../home';
import { type HomeState, undecidedBonus } from '../home_state';
import {
  normalizeDraftPricingSnapshot,
  normalizeDraftRouteResult,
  type PassengerRequestRideDraft,
  type RestoredRequest,
  readRequestRideDraft,
} from '../rules/request_draft';
import { clampReservationDate } from '../rules/reservation_time';
import { isDestinationChosen, isPreview } from '../selectors';
import { centerMapOn } from './camera';
import { discardPreRideSession } from './held_quote';
import { clearDraft } from './order/create_send';
import { applyRestoredPaymentSelection } from './order/payment';
import { movePickup, takeConfirmedPickup } from './pickup';
import { openRoutePreview } from './route_preview';

const REQUEST_RIDE_DRAFT_SAVE_DELAY_MS = 75;

/** What the draft holds of the screen. A restored payment choice counts while it waits for the catalogue. */
function keptValues(s: HomeState) {
  const restored = s.restoredPaymentSelection;
  const waiting = isSamePassengerPaymentCatalogScope(restored, s.screenCountryCode, s.signIn) ? restored : null;
  return {
    homeState: s.homeState,
    stage: s.stage,
    adjustMode: s.adjustMode,
    pickup: s.pickup,
    confirmedPickup: s.confirmedPickup,
    confirmedFromM: s.confirmedFromM,
    destination: s.destination,
    stop: s.stop,
    stopLabel: s.stopLabel,
    stopAddressLabel: s.stopAddressLabel,
    stopBefore: s.stopBefore,
    dropoffFromStop: s.dropoffFromStop,
    // Back from the file it counts as the name of the chosen place.
    destinationQuery: s.searchQueryFromChoice ? s.destinationQuery : '',
    pickupAddressLabel: s.pickupAddressLabel,
    dropoffAddressLabel: s.dropoffAddressLabel,
    selectedRideType: s.rideType,
    pilotChoice: s.pilotChoice,
    paymentMethod: waiting?.method ?? s.paymentMethod,
    bonusSplitSelected: waiting?.bonusSplitSelected ?? s.bonusSplitSelected,
    bonusSplitUserTouched: waiting?.bonusSplitUserTouched ?? s.bonusSelectionTouched,
    reservationMode: s.reservationMode,
    reservationScheduledAt: s.agreedReservationAt,
    precisionMode: s.precisionMode,
    appliedPrefillNonce: s.appliedPrefillNonce,
  };
}

const isWorthKeeping = (s: HomeState) =>
  !s.ownershipTransferred && (s.confirmedPickup !== null || s.stop !== null || isDestinationChosen(s));

function buildRequestRideDraftSnapshot(s: HomeState): PassengerRequestRideDraft | null {
  if (!isWorthKeeping(s)) return null;
  const { confirmedPickup, explicitConfirmationAtMs: confirmedAtMs } = s;
  const pricingSnapshot = isPreview(s) ? normalizeDraftPricingSnapshot(s.pricingSnapshot) : null;
  return {
    schema: REQUEST_RIDE_DRAFT_SCHEMA,
    passengerId: s.passengerId,
    countryCode: s.screenCountryCode,
    savedAt: clock.now(),
    ...keptValues(s),
    pickupConfirmation:
      confirmedPickup && confirmedAtMs ? createExplicitPickupConfirmation(confirmedPickup, confirmedAtMs) : null,
    previewRoute: isPreview(s) ? normalizeDraftRouteResult(s.previewRoute) : null,
    pricingSnapshot,
    pricingSnapshotKey: pricingSnapshot && s.pricingSnapshotKey,
  };
}

export function saveRequestRideDraft(home: Home): void {
  const s = home.get();
  home.timers.cancel('draftSave');
  if (!s.draftRestoreFinished) return;
  if (isWorthKeeping(s))
    void writePassengerRequestRideDraft(s.passengerId, () => buildRequestRideDraftSnapshot(home.get()));
  else void clearDraft(home);
}

function applyDraft(home: Home, request: RestoredRequest): void {
  const { homeState, selectedRideType, paymentMethod, bonusSplitSelected, bonusSplitUserTouched, ...kept } = request;
  const { screenCountryCode: countryCode, signIn, params, agreedReservationAt: initialTime } = home.get();
  const { pickup: here, pickupAddressPoint, pickupAddressLabel } = home.get();
  const isTime = !Number.isNaN(Date.parse(kept.reservationScheduledAt));
  const agreedReservationAt = isTime ? kept.reservationScheduledAt : initialTime;
  discardPreRideSession(home);
  home.set({
    ...kept,
    ...undecidedBonus({ bonusSplitSelected, bonusSelectionTouched: bonusSplitUserTouched }),
    searchQueryFromChoice: true,
    rideType: selectedRideType,
    restoredPaymentSelection: paymentMethod && {
      countryCode,
      signIn,
      method: paymentMethod,
      bonusSplitSelected,
      bonusSplitUserTouched,
    },
    reservationMode: params.startReservation ? 'reservation' : kept.reservationMode,
    agreedReservationAt,
    reservationScheduledAt: clampReservationDate(new Date(agreedReservationAt), serverNow()).toISOString(),
    quoteRefreshRequired: kept.pricingSnapshot !== null,
  });
  if (kept.confirmedPickup) {
    home.set({ pickupAddressPoint: kept.pickup, pickupFollowsLiveLocation: false, followSelf: false });
  } else {
    // One that has to be confirmed stays where this screen has it: at the phone. A drop-off that was none goes along.
    if (!isDestinationChosen(home.get())) home.set({ destination: kept.pickup });
    movePickup(home, here, { pickupAddressPoint, pickupAddressLabel });
  }
  const { pickup, destination, stop } = home.get();
  const mapCenter = { pickup, destination, stop: stop ?? destination }[kept.adjustMode];
  home.set({ mapCenter });
  applyRestoredPaymentSelection(home);
  setHomeState(home, homeState, kept.confirmedPickup ? 'restore_draft' : 'restore_draft_requires_pickup_confirmation');
  centerMapOn(home, mapCenter, 0);
  // A kept price has no session, so the preview asks for a new one by itself.
  if (homeState === 'ROUTE_PREVIEW' && !kept.pricingSnapshot) {
    void openRoutePreview(home, 'restore_draft', { restoreExact: true });
  }
}

/** Over a request that may be open, the draft would offer the same trip a second time. */
const awaitsRestore = (s: HomeState) =>
  !s.draftRestoreFinished && s.provedLocation !== null && s.intentState === 'NONE';

/** A pickup alone is no trip yet: who comes back confirms it at once, while the draft is still waited for. */
const hasBegunTrip = (s: HomeState) =>
  s.confirmedPickup !== null &&
  (isDestinationChosen(s) || s.stop !== null || s.gestureInProgress || s.searchFocused || s.destinationQuery !== '');

/**
 * Neither a place handed in by another screen nor a trip that the passenger has begun meanwhile is written over. Only
 * the draft of the trip to that very place comes back: the route still names the place whenever the screen is built anew.
 */
function hasOtherTrip(s: HomeState, request: ReturnType<typeof readRequestRideDraft>) {
  if (hasBegunTrip(s)) return true;
  const { params } = s;
  if (!params.prefillNonce && !params.prefillDestination) return false;
  return typeof request === 'string' || request.appliedPrefillNonce !== params.prefillNonce;
}

async function restoreRequestRideDraft(home: Home, isCurrent: () => boolean): Promise<void> {
  const { passengerId, screenCountryCode: countryCode } = home.get();
  if (!awaitsRestore(home.get())) return;
  const text = await readPassengerRequestRideDraft(passengerId);
  if (!isCurrent()) return;
  const { provedLocation: phone, confirmedPickup, confirmedFromM } = home.get();
  const times = { nowMs: clock.now(), serverNowMs: serverNow() };
  const screen = { passengerId, countryCode, phone, hasPickup: confirmedPickup !== null, ...times };
  const request = text ? readRequestRideDraft(text, screen) : 'keep';
  if (!hasOtherTrip(home.get(), request)) {
    if (request === 'delete') void clearDraft(home);
    else if (request !== 'keep') {
      applyDraft(home, request);
      if (confirmedPickup && !request.confirmedPickup) {
        // As if the press had come after the draft.
        home.react();
        takeConfirmedPickup(home, confirmedPickup, confirmedFromM);
      }
    }
  }
  home.set({ draftRestoreFinished: true });
}

export const draftReactions = [
  whenever((s) => [awaitsRestore(s)], restoreRequestRideDraft),
  whenever(
    // Until it is confirmed, the pickup may follow the phone without a write or a deletion at every fix.
    (s) =>
      isWorthKeeping(s)
        ? [
            ...Object.values({ ...keptValues(s), pickup: s.confirmedPickup }),
            s.previewRoute,
            s.pricingSnapshot,
            s.pricingSnapshotKey,
            s.draftRestoreFinished,
          ]
        : [s.draftRestoreFinished],
    (home) => home.timers.start('draftSave', REQUEST_RIDE_DRAFT_SAVE_DELAY_MS, () => saveRequestRideDraft(home)),
  ),
];
