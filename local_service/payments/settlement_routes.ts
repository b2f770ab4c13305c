/*
 * Carries a ride's payment from its end to the driver's confirmation, and takes the rating. A
 * listener settles each ride that completes; after that the passenger reports cash or a transfer,
 * and a timer or an operation gives the driver's answer. Routes and operations work on the same
 * settlement object, which the payment records are written from. The operations stand in for the
 * driver and for support, who have no routes here.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { requiredPerson } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { runningRideOf } from '../rides/driver/ride_operations';
import { requiredKey, rideOfRequest } from '../rides/ordering/ride_requests';
import type { Ride } from '../rides/ride';
import { rideRecord } from '../rides/ride_record';
import { rides } from '../rides/rides';
import { type TrustDecision, trustDriver } from '../trusted_drivers/relationships';
import type { World } from '../world';
import { paymentState, receiptRecord, transferRecord } from './payment_records';
import { driverChecksPayment, moveTransfer, settle, settlementOf, usableBonus } from './settlement';

const DRIVER_CHECKS_MS = 15_000;
const PROBLEMS = ['NOT_RECEIVED', 'LESS_THAN_EXPECTED', 'AMOUNT_MISMATCH', 'OTHER'];

/** What follows a ride: its payment, its rating and its receipt. */
export function registerSettlement(app: FastifyInstance, world: World): void {
  const held = rides(world);
  // A ride may be announced as completed more than once; settle returns early when completedAt is
  // set, so the Bonus is taken once.
  held.listen((ride) => ride.status === 'completed' && settle(world, ride));

  // Shared entry of the routes that change something after a ride: it demands the request's key
  // and refuses with 409 until the ride is completed.
  function completedRide(request: FastifyRequest) {
    requiredKey(request);
    const ride = rideOfRequest(world, request);
    if (ride.status !== 'completed') throw new Refusal(409, { code: 'ride_not_completed' });
    return { ride, settlement: settlementOf(world, ride) };
  }

  // The conditions are read when the timer fires, not when it is set. A problem reported within
  // the 15 seconds therefore keeps the transfer from being confirmed, and a payment already
  // confirmed is left as it is.
  const letDriverCheck = (ride: Ride) =>
    world.clock.after(DRIVER_CHECKS_MS, () => {
      if (held.automatic && !settlementOf(world, ride).transfer?.problem) driverChecksPayment(world, ride);
    });

  app.get('/api/passenger/rides/:id/payment-state', async (request) =>
    paymentState(world, rideOfRequest(world, request), true),
  );

  app.get('/api/passenger/rides/:id/receipt', async (request) => receiptRecord(world, rideOfRequest(world, request)));

  app.post('/api/rides/:id/cash/passenger-confirm', async (request) => {
    const { ride, settlement } = completedRide(request);
    if (ride.paymentMethod !== 'cash' || settlement.isPilot) throw new Refusal(409, { code: 'cash_not_due' });
    // A repeated confirmation changes nothing and starts no second timer, but still gets the
    // ride's record.
    if (settlement.cash === 'due') {
      settlement.cash = 'handed_over';
      letDriverCheck(ride);
    }
    return { ...rideRecord(world, ride), ride_id: ride.id };
  });

  app.post<{ Body: { expected_revision?: unknown } }>(
    '/api/passenger/rides/:id/phone-transfer/report-sent',
    async (request) => {
      const { ride, settlement } = completedRide(request);
      const { transfer } = settlement;
      // The passenger must name the revision last seen. A transfer opens at 1, is 2 when reported,
      // 3 when disputed and 4 when reopened; a late report that still names 1 is refused even
      // though the state fits again.
      if (transfer?.state !== 'AWAITING_TRANSFER' || request.body?.expected_revision !== transfer.revision) {
        throw new Refusal(409, { error_code: 'PHONE_TRANSFER_REVISION_STALE' });
      }
      moveTransfer(transfer, { state: 'PASSENGER_REPORTED_SENT', reportedAt: world.clock.iso() });
      letDriverCheck(ride);
      return transferRecord(world, ride, true);
    },
  );

  app.post<{ Body: { stars?: unknown } & TrustDecision }>('/api/rides/:id/rate', async (request) => {
    const { ride, settlement } = completedRide(request);
    const { stars, ...decision } = request.body ?? {};
    if (typeof stars !== 'number' || ![1, 2, 3, 4, 5].includes(stars)) throw new Refusal(422, 'stars_invalid');
    // A ride is rated once; null is what marks it as unrated.
    if (settlement.stars !== null) throw new Refusal(409, { code: 'ride_already_rated' });
    settlement.stars = stars;
    // The driver is added to the trusted ones only when five stars come with the decision to add.
    // Any other rating answers no_change.
    const adds = stars === 5 && decision.trusted_decision === 'add';
    const status = adds ? trustDriver(world, passengerOf(world, request), ride, decision) : 'no_change';
    return { ride_id: ride.id, stars, trusted_relationship_result: { status } };
  });

  addOperations(world);
}

function addOperations(world: World): void {
  const ridesOf = (phone: string) => rides(world).of(requiredPerson(world, phone));

  world.operations.add(
    'ride_is_paid_by',
    "The ride under way is paid by 'cash' or 'phone_transfer', and this much of it with Bonus",
    { phone: '+12695550100', method: 'phone_transfer', bonus: 0 },
    ({ phone, method, bonus = 0 }) => {
      const ride = runningRideOf(world, phone);
      const settlement = settlementOf(world, ride);
      // usableBonus has already taken off what this ride holds, so that is added back. With 1000
      // in the wallet and 300 held here it gives 700, and the ride may hold up to 1000; without
      // this step a raise to 800 would be cut to 700.
      const usable = usableBonus(world, requiredPerson(world, phone)) + settlement.authorizedBonus;
      settlement.authorizedBonus = Math.min(usable, Math.round(Number(bonus) * 100));
      rides(world).change(ride, 'offer', { paymentMethod: method === 'phone_transfer' ? method : 'cash' });
    },
  );
  world.operations.add(
    'driver_confirms_payment',
    'The driver has received the cash or the transfer that the passenger reported',
    { phone: '+12695550100' },
    ({ phone }) => {
      // some stops at the first ride that had something to confirm, so one call settles one
      // payment.
      if (!ridesOf(phone).some((ride) => driverChecksPayment(world, ride))) {
        throw new Refusal(409, 'The passenger has reported no payment.');
      }
    },
  );
  world.operations.add(
    'driver_disputes_transfer',
    `The driver disputes a reported transfer: ${PROBLEMS.join(', ')}`,
    { phone: '+12695550100', problem: 'NOT_RECEIVED' },
    ({ phone, problem = 'NOT_RECEIVED' }) => {
      if (!PROBLEMS.includes(problem)) throw new Refusal(422, 'There is no such problem.');
      // With a problem given, cash is passed over and only a reported or already disputed transfer
      // matches.
      if (!ridesOf(phone).some((ride) => driverChecksPayment(world, ride, problem))) {
        throw new Refusal(409, 'The passenger has reported no transfer.');
      }
    },
  );
  world.operations.add(
    'transfer_reopened',
    'Support asks for the newest transfer anew, under a higher revision',
    { phone: '+12695550100' },
    ({ phone }) => {
      // Rides without a transfer drop out, and the first one left is taken, so the order in which
      // the rides come decides which is reopened.
      const [transfer] = ridesOf(phone).flatMap((ride) => settlementOf(world, ride).transfer ?? []);
      if (!transfer) throw new Refusal(409, 'No ride of this passenger was paid by transfer.');
      // Clearing the problem also lets the timed check confirm the transfer after the passenger's
      // next report.
      moveTransfer(transfer, { state: 'AWAITING_TRANSFER', reportedAt: null, answeredAt: null, problem: null });
    },
  );
}
