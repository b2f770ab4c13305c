/*
 * Finds drivers for reservations that have none. After an order, a timer commits a driver if the
 * ride still waits; an operation can do the same at once for the passenger's reservation. Both go
 * through commit, which prefers the trusted driver remembered at the order.
 */
import type { FastifyInstance } from 'fastify';
import { requiredPerson } from '../accounts/people';
import { Refusal } from '../refusal';
import { relationshipsOf } from '../trusted_drivers/relationships';
import type { World } from '../world';
import { anyDriver } from './driver/drivers';
import type { Driver, Ride } from './ride';
import { rides } from './rides';

const DRIVER_COMMITS_MS = 20_000;

/** A driver promises a reservation long before its time: the trusted one who was asked for, else anybody. */
export function registerReservations(_app: FastifyInstance, world: World): void {
  const held = rides(world);
  // Keyed by the ride object itself, so an entry can go when the ride is dropped.
  const askedFor = new WeakMap<Ride, Driver>();
  const isWaiting = (ride: Ride) => ride.status === 'scheduled' && !ride.driver;
  const commit = (ride: Ride) => held.change(ride, 'offer', { driver: askedFor.get(ride) ?? anyDriver(world) });

  held.afterOrder.push((person, ride, body) => {
    if (!isWaiting(ride)) return;
    const trusted = relationshipsOf(world, person).find(({ id }) => id === body.trusted_relationship_id);
    if (trusted) askedFor.set(ride, trusted.driver);
    // All conditions are tested when the timer fires, because by then the ride may be cancelled or
    // already have a driver.
    world.clock.after(DRIVER_COMMITS_MS, () => held.automatic && held.driversAccept && isWaiting(ride) && commit(ride));
  });

  world.operations.add(
    'driver_takes_reservation',
    "A driver commits to a passenger's newest reservation that has none",
    { phone: '+12695550100' },
    ({ phone }) => {
      const ride = held.of(requiredPerson(world, phone)).find(isWaiting);
      if (!ride) throw new Refusal(404, 'No reservation of this passenger waits for a driver.');
      commit(ride);
    },
  );
}
