/*
 * Holds the state behind a passenger's reservation list: reads it at once on gaining focus and
 * again on a timer, and cancels a single reservation after a question. What the page shows goes
 * through one screen store, while focus, epoch and inFlight stay private and decide whether an
 * answer may still be written. Each read takes a new epoch and remembers its scope key; leaving, a
 * successful cancel or a newer read raises the epoch, so an older answer is dropped. Reading needs
 * gainFocus first, since load does nothing without a focus, whereas a cancel works without one.
 */
import { toSafeApiFailureDiagnostic } from '../../core_api/api_failure';
import { getSignInGeneration } from '../../core_api/core_client';
import type { Ride } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { failureText } from '../../localisation/failure_text';
import type { AppLanguage } from '../../localisation/languages';
import type { TranslateText } from '../../localisation/text_keys';
import { isPassengerActiveRideAlreadyFocused } from '../../navigation/navigation_state';
import { shownPassengerRoute } from '../../navigation/passenger_navigation';
import { showAlert } from '../../platform/dialogs';
import { trimmed } from '../../toolkit/lenient_values';
import { createScreenStore } from '../../toolkit/screen/screen_store';
import { cancelRideOnce } from '../cancel_ride';
import {
  buildPassengerReservationListScopeKey,
  canCommitPassengerReservationListResponse,
  isReservationRide,
  sortReservationsForList,
} from './reservation_rules';

const REFRESH_MS = 5000;

type Wording = { t: TranslateText; language: AppLanguage };
type Focus = { passengerId: string; countryCode: string; t: TranslateText };

const note = (event: string, failure: unknown) =>
  console.warn(`[MyReservationsScreen] ${event}`, toSafeApiFailureDiagnostic(failure));

/** A passenger's reservations, kept fresh while the screen is looked at. */
export function createReservationList() {
  const screen = createScreenStore({
    /** Null until they have been read. */
    reservations: null as Ride[] | null,
    failure: null as { error: unknown } | null,
    loading: true,
    cancellingId: null as string | null,
  });
  const { get, set } = screen;
  let focus: Focus | null = null;
  // Number of the latest read. A read may write only while its own number is still this one.
  let epoch = 0;
  // The read now on its way, with its scope, so that the same scope is not asked for twice at a
  // time.
  let inFlight: { epoch: number; key: string } | null = null;

  // Worked out anew at each call, so comparing it before and after a read reveals a changed
  // sign-in.
  const scopeKey = () => focus && buildPassengerReservationListScopeKey({ ...focus, signIn: getSignInGeneration() });

  async function load(mode: 'load' | 'silent'): Promise<void> {
    if (!focus) return;
    const { passengerId, t } = focus;
    // Without a passenger the loading flag must still fall, or the screen would never get past its
    // loading page.
    if (!passengerId) return set({ reservations: null, failure: null, loading: false });
    const key = scopeKey();
    if (!key) return;
    // The answer of a silent read that is on its way serves whoever asks meanwhile.
    if (mode === 'load') set({ loading: true });
    if (inFlight?.key === key) return;
    const own = ++epoch;
    inFlight = { epoch: own, key };
    // Both endings become a value, so a failed read passes the same staleness checks as a good one
    // before anyone is told.
    const outcome = await ridesAPI.getPassengerRides(passengerId).then(
      (rides) => ({ rides }),
      (failure: unknown) => ({ failure }),
    );
    // A later read may have taken the slot, and it must not be emptied under it.
    if (inFlight?.epoch === own) inFlight = null;
    const isWanted = canCommitPassengerReservationListResponse({
      focused: focus !== null,
      requestEpoch: own,
      currentRequestEpoch: epoch,
      expectedScopeKey: key,
      currentScopeKey: scopeKey(),
    });
    // A raised epoch means another read, a leave or a cancel has taken over; even the loading flag
    // is no longer this read's to change.
    if (own !== epoch) return;
    // Still the latest read, but the scope differs, as after a new sign-in: the rides are
    // discarded and only the wait ends.
    if (!isWanted) return set({ loading: false });
    if ('rides' in outcome) {
      const reservations = sortReservationsForList(outcome.rides.filter(isReservationRide));
      return set({ reservations, failure: null, loading: false });
    }
    note('load_failed', outcome.failure);
    // The page shows a failure in place only while it has no list, so a list on display needs an
    // alert. Silent reads fail without one, or an outage would raise it every 5 seconds.
    if (mode === 'load' && get().reservations) {
      showAlert(t('reservations.unavailableTitle'), t('reservations.loadFailedMessage'));
    }
    set({ failure: { error: outcome.failure }, loading: false });
  }

  /** At once, for the next read may fail; and a list that was asked for before must not bring the old state back. */
  function showCancelled(rideId: string): void {
    epoch += 1;
    inFlight = null;
    const reservations = get().reservations?.map((ride) =>
      trimmed(ride.id) === rideId ? { ...ride, status: 'cancelled' } : ride,
    );
    if (reservations) set({ reservations: sortReservationsForList(reservations) });
  }

  async function cancel(rideId: string, { t, language }: Wording): Promise<void> {
    set({ cancellingId: rideId });
    const outcome = await cancelRideOnce(rideId);
    if (outcome.isDone) {
      showCancelled(rideId);
      showAlert(t('reservations.cancelledTitle'), t('reservations.cancelledMessage'));
      // Awaited, so that cancellingId keeps the button disabled until the reread has ended.
      await load('silent');
    } else {
      note('cancel_failed', outcome.failure);
      // Only a known outcome may say that cancelling failed; otherwise the ride may already be
      // cancelled on the server.
      if (outcome.isKnown) {
        const message = failureText(outcome.failure, t('reservations.unableToCancelMessage'), language);
        showAlert(t('reservations.unableToCancelTitle'), message);
      } else showAlert(t('activeRide.cancelRecoveryTitle'), t('reservations.cancelUnknownMessage'));
    }
    set({ cancellingId: null });
  }

  return {
    ...screen,
    reload: () => void load('load'),
    /** Returns the function that ends this time in focus. */
    gainFocus(gained: Focus): () => void {
      focus = gained;
      void load('load');
      const timer = setInterval(() => load('silent'), REFRESH_MS);
      return () => {
        // Raising the epoch drops the answer on its way, and emptying inFlight lets the next focus
        // start its own read instead of waiting for that one.
        focus = null;
        epoch += 1;
        inFlight = null;
        clearInterval(timer);
      };
    },
    askToCancel: (rideId: string, { t, language }: Wording) =>
      showAlert(t('reservations.cancelTitle'), t('reservations.cancelMessage'), [
        { text: t('reservations.no'), style: 'cancel' },
        {
          text: t('reservations.cancelAction'),
          style: 'destructive',
          onPress: () => {
            // It has become due meanwhile: this would cancel the ride whose driver is at the door, for a fee.
            const hasBecomeRide = isPassengerActiveRideAlreadyFocused(shownPassengerRoute(), rideId);
            if (!hasBecomeRide) void cancel(rideId, { t, language });
          },
        },
      ]),
  };
}
