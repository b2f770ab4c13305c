/*
 * Asks the server how the wait at the pickup stands for as long as the ride is in the waiting
 * phase. Each reply is stored with the server's time and the moment it was received, and the next
 * request is armed only after the last has ended. The stored wait is emptied at every change, so
 * no figures of an earlier wait stay behind.
 */
import { type RideWaitPassenger, ridesAPI } from '../../core_api/endpoints/rides_api';
import { serverNow } from '../../core_api/server_clock';
import { instantOf } from '../../localisation/dates';
import { isRecord, numberOrNull } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { NO_WAIT, type WaitState } from './truth_state';

const ACTIVE_RIDE_WAIT_REFRESH_MS = 5000;
const ACTIVE_RIDE_WAIT_STARTED_REFRESH_MS = 10_000;

const timeOf = (value: unknown) => numberOrNull(instantOf(value));

function readWait(reply: RideWaitPassenger, receivedAtMs: number): WaitState {
  const waitServerNowMs = timeOf(reply.now);
  return {
    waitState: isRecord(reply.wait_state) ? reply.wait_state : null,
    waitServerNowMs,
    waitServerNowReceivedAtMs: waitServerNowMs === null ? null : receivedAtMs,
    paidWaitSeconds: reply.paid_wait_seconds,
    paidWaitFee: reply.paid_wait_fee,
    paidWaitCurrency: reply.currency,
  };
}

/** Once the wait's start is known the screen's own clock carries it on, so the server is asked less often. */
function refreshWait(ride: ActiveRide, isCurrent: () => boolean) {
  ride.set(NO_WAIT);
  const { screenRideId, phase } = ride.get();
  if (phase !== 'waiting') return;
  let intervalMs = ACTIVE_RIDE_WAIT_REFRESH_MS;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function refresh(): Promise<void> {
    const reply = await ridesAPI.getRideWaitPassenger(screenRideId).catch(() => null);
    // A reply that comes after the phase has changed is dropped, and as no timer is set the loop
    // ends here too.
    if (!isCurrent()) return;
    if (reply) ride.set(readWait(reply, serverNow()));
    const wait = ride.get().waitState;
    // Within one wait the interval never goes back to 5 s, even if a later request fails.
    if (timeOf(wait?.arrived_at ?? wait?.wait_started_at) !== null) intervalMs = ACTIVE_RIDE_WAIT_STARTED_REFRESH_MS;
    timer = setTimeout(refresh, intervalMs);
  }

  void refresh();
  return () => clearTimeout(timer);
}

export const pickupWaitReaction = whenever((s) => [s.phase === 'waiting'], refreshWait);
