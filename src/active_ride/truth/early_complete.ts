import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { serverNow } from '../../core_api/server_clock';
import { instantOf } from '../../localisation/dates';
import { showAlert } from '../../platform/dialogs';
import { fieldsOf, numberOrNull, textOf } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { rideStatusOf } from '../record/ride_record';
import { derived, type RideState } from '../ride_state';
import { translator } from '../texts';
import { applyPassengerRideSnapshot, nextTruthRequest, readRideAgain } from './snapshot';
import type { EarlyCompleteAnswer } from './truth_state';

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
  if (!prompt || s.earlyCompleteResponding) return;
  const t = translator(s);
  const tellCompleted = () => showAlert(t('activeRide.rideCompleted'), t('activeRide.thanksConfirmDropoff'));
  const request = nextTruthRequest(ride);
  ride.set({ earlyCompleteResponding: response });
  try {
    const answered = await ridesAPI.respondEarlyComplete({
      rideId: s.screenRideId,
      requestId: prompt.requestId,
      response,
    });
    applyPassengerRideSnapshot(ride, answered, request);
    if (response === 'yes' && fieldsOf(answered).status === 'completed') tellCompleted();
  } catch (error) {
    const carried = fieldsOf(fieldsOf(fieldsOf(error).response).data).ride;
    if (carried) applyPassengerRideSnapshot(ride, carried, request);
    else await readRideAgain(ride);
    // The answer may have arrived, and only the word of it be lost.
    if (!isAnswered(ride.get(), prompt, response)) {
      showAlert(t('activeRide.couldNotSendResponse'), t('settings.tryAgain'));
    } else if (response === 'yes') tellCompleted();
  } finally {
    ride.set({ earlyCompleteResponding: null });
  }
}

function withdrawAtExpiry(ride: ActiveRide) {
  const prompt = earlyCompletePrompt(ride.get());
  const leftMs = instantOf(prompt?.expiresAt) - serverNow();
  if (!prompt?.requestId || Number.isNaN(leftMs)) return;
  const withdraw = () => ride.set({ expiredEarlyCompleteRequestId: prompt.requestId });
  if (leftMs <= 0) return withdraw();
  const timer = setTimeout(withdraw, leftMs);
  return () => clearTimeout(timer);
}

export const earlyCompleteReaction = whenever((s) => [earlyCompletePrompt(s)], withdrawAtExpiry);
