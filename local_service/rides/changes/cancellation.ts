/*
 * Cancels a ride for its passenger, settles the paid wait, and lets the app ask afterwards whether
 * a cancel went through. The PATCH charges the wait, cancels the ride and stores a receipt under
 * ride and request key; the GET looks up that same pair, so the app must ask with the key it
 * cancelled with.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import { addBonus, walletOf } from '../../payments/bonus';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { waitCharge } from '../driver/waits';
import { requiredKey, rideOfRequest } from '../ordering/ride_requests';
import { canBeCancelled, type Ride } from '../ride';
import { cancelRide } from '../ride_life';
import { rideRecord } from '../ride_record';
import { rides } from '../rides';

type OfRide = { Params: { id: string } };

/** By ride and key. A request that was refused or never arrived leaves nothing, and its key stays free. */
const receipts = () => new Map<string, { eventId: string; version: number }>();

/** The paid wait so far goes to the driver, out of the passenger's Bonus when there is enough of it. */
function chargeWait(world: World, request: FastifyRequest, ride: Ride): Ride['cancellationFee'] {
  // All or nothing: with a fee of 300 and 250 in the wallet, nothing is taken and the fee is
  // recorded with `collected` false. No fee gives null instead of a zero record.
  const { fee } = waitCharge(ride.town, ride.pickupWait, world.clock.now());
  if (fee === 0) return null;
  const person = passengerOf(world, request);
  const collected = walletOf(world, person).hundredths >= fee;
  if (collected) addBonus(world, person, 'paid_wait_cancellation', -fee, ride.id);
  return { hundredths: fee, collected };
}

export function registerCancellation(app: FastifyInstance, world: World): void {
  const committed = world.part(receipts);

  app.patch<OfRide>('/api/rides/:id/cancel', async (request) => {
    const ride = rideOfRequest(world, request);
    const name = `${ride.id} ${requiredKey(request)}`;
    // Comes before the charge, so a refused cancel takes no Bonus and writes no receipt.
    if (!canBeCancelled(ride)) {
      throw new Refusal(409, { code: 'ride_cancel_not_permitted', ride_id: ride.id, current_version: ride.version });
    }
    ride.cancellationFee = chargeWait(world, request, ride);
    cancelRide(rides(world), ride, 'passenger', 'passenger_cancelled');
    // Stored after `cancelRide`, so the receipt holds the version that the ride has once
    // cancelled.
    committed.set(name, { eventId: world.random.uuid(), version: ride.version });
    return rideRecord(world, ride);
  });

  app.get<OfRide>('/api/rides/:id/cancel-result', async (request) => {
    const ride = rideOfRequest(world, request);
    // No receipt for this key reads as REJECTED, even when the ride was cancelled under another
    // key.
    const receipt = committed.get(`${ride.id} ${requiredKey(request)}`);
    return {
      ride_id: ride.id,
      passenger_id: ride.personId,
      country_code: ride.town.countryCode,
      mutation_replayed: false,
      reconciliation_status: 'COMPLETED',
      receipt_status: receipt ? 'COMMITTED' : 'NOT_FOUND',
      result: receipt ? 'CANCELLED' : 'REJECTED',
      event_id: receipt?.eventId ?? null,
      event_version: receipt?.version ?? null,
    };
  });
}
