/*
 * Puts the driver's wish for an early end before the passenger, sends the answer, and withdraws
 * the question when its time is up. The prompt is derived from the ride record and never stored,
 * so it goes as soon as the record stops showing a pending request or the request's id is marked
 * as expired. An answer goes out for the prompt on show, and the ride that comes back is applied
 * as a snapshot. A reaction to the prompt sets the timer for its deadline.
 */
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { serverNow } from '../../core_api/server_clock';
import { settleWrite } from '../../core_api/settle_write';
import { instantOf } from '../../localisation/dates';
import { showAlert } from '../../platform/dialogs';
import { fieldsOf, numberOrNull, textOf } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { rideStatusOf } from '../record/ride_record';
import { derived, type RideState } from '../ride_state';
import { translator } from '../texts';
import { applyPassengerRideSnapshot, nextTruthRequest, readRideAgain } from './snapshot';
import type { EarlyCompleteAnswer } from './truth_state';

/**
 * Expiry is either stated by the record or marked on the phone under the request's id. The phone's
 * mark for one request leaves a later one with another id free to be shown.
 */
export const earlyCompleteTimedOut = ({ rideRecord, expiredEarlyCompleteRequestId: expiredId }: RideState): boolean =>
  Boolean(rideRecord?.early_complete_timed_out_at) ||
  (expiredId !== '' && expiredId === rideRecord?.early_complete_request_id);

export type EarlyCompletePrompt = { requestId: string; expiresAt: string; distanceM: number | null };

/** The driver wants to end the ride short of the drop-off, and the passenger is asked. */
export const earlyCompletePrompt = derived(
  (s) => [s.rideRecord, earlyCompleteTimedOut(s)],
  (record, timedOut): EarlyCompletePrompt | null => {
    if (timedOut || record?.early_complete_pending !== true) return null;
    if (!['in_progress', 'ongoing'].includes(rideStatusOf(record))) return null;
    const meters = numberOrNull(record.early_complete_distance_to_dropoff_m ?? record.distance_to_dropoff_m);
    return {
      requestId: textOf(record.early_complete_request_id),
      expiresAt: textOf(record.early_complete_expires_at),
      distanceM: meters && meters > 0 ? meters : null,
    };
  },
);

/** Whether the ride is as the passenger's answer wanted it. */
const isAnswered = (s: RideState, { requestId }: EarlyCompletePrompt, response: EarlyCompleteAnswer): boolean =>
  response === 'yes' ? rideStatusOf(s.rideRecord) === 'completed' : earlyCompletePrompt(s)?.requestId !== requestId;

export async function respondToEarlyComplete(ride: ActiveRide, response: EarlyCompleteAnswer): Promise<void> {
  const s = ride.get();
  const prompt = earlyCompletePrompt(s);
  // earlyCompleteResponding is the lock. It is set below before anything is awaited, so of two
  // answers given at once the second returns here unsent.
  if (!prompt || s.earlyCompleteResponding) return;
  const t = translator(s);
  const request = nextTruthRequest(ride);
  ride.set({ earlyCompleteResponding: response });
  const outcome = await settleWrite(
    async () => {
      const answer = { rideId: s.screenRideId, requestId: prompt.requestId, response };
      const answered = await ridesAPI.respondEarlyComplete(answer);
      applyPassengerRideSnapshot(ride, answered, request);
      return fieldsOf(answered).status;
    },
    async (failure) => {
      // A refusal may carry the ride itself under response.data.ride, which spares a second read.
      // Without it the ride is read again before the outcome is judged.
      const carried = fieldsOf(fieldsOf(fieldsOf(failure).response).data).ride;
      if (carried) applyPassengerRideSnapshot(ride, carried, request);
      else await readRideAgain(ride);
      // A "yes" needs a completed ride here. For the other answer it is enough that this request
      // is no longer the one on show.
      return isAnswered(ride.get(), prompt, response) ? rideStatusOf(ride.get().rideRecord) : null;
    },
  );
  ride.set({ earlyCompleteResponding: null });
  if (!outcome.isDone) showAlert(t('activeRide.couldNotSendResponse'), t('settings.tryAgain'));
  else if (response === 'yes' && outcome.result === 'completed') {
    showAlert(t('activeRide.rideCompleted'), t('activeRide.thanksConfirmDropoff'));
  }
}

function withdrawAtExpiry(ride: ActiveRide) {
  const prompt = earlyCompletePrompt(ride.get());
  // Counted from the server's clock, so an expiry 2 s away leaves about 2000 ms even on a phone
  // that is an hour ahead. An expiry that gives NaN sets no timer.
  const leftMs = instantOf(prompt?.expiresAt) - serverNow();
  if (!prompt?.requestId || Number.isNaN(leftMs)) return;
  const withdraw = () => ride.set({ expiredEarlyCompleteRequestId: prompt.requestId });
  if (leftMs <= 0) return withdraw();
  const timer = setTimeout(withdraw, leftMs);
  return () => clearTimeout(timer);
}

export const earlyCompleteReaction = whenever((s) => [earlyCompletePrompt(s)], withdrawAtExpiry);
