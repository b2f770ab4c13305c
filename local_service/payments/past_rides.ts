/*
 * Fills passengers' histories with finished rides. At registration a verified person gets six and
 * anyone else two; the past_rides operation adds more to the passenger with a given phone. Each
 * ride is added, backdated, given its final status and archived. Those not cancelled then go
 * through settle, so their payment records are built from the same settlement state as those of
 * other rides.
 */
import type { FastifyInstance } from 'fastify';
import { isVerified } from '../accounts/capabilities';
import { type Person, people, requiredPerson } from '../accounts/people';
import { anyDriver } from '../rides/driver/drivers';
import { anyTrip, rides } from '../rides/rides';
import { type TownCountry, townIn } from '../town/countries';
import type { World } from '../world';
import { moveTransfer, settle, settlementOf } from './settlement';

const DAY_MS = 86_400_000;
const KINDS = ['cash', 'phone_transfer', 'cash', 'cancelled', 'phone_transfer', 'cash'] as const;

/** Rides that are over, paid and rated, each some days before the last. None of them touches the wallet. */
function addPastRides(world: World, person: Person, count: number): void {
  const held = rides(world);
  const town = townIn(person.countryCode) as TownCountry;
  // Numbering starts at what the history holds beyond the rides of(person) returns, so a further
  // call can go on to older dates and later kinds.
  const first = held.historyOf(person).length - held.of(person).length;
  for (let number = first; number < first + count; number++) {
    const kind = KINDS[number % KINDS.length];
    const trip = anyTrip(town);
    const ride = held.add(person, {
      ...(number % 2 ? { ...trip, pickup: trip.destination, destination: trip.pickup } : trip),
      town,
      rideClass: number % 3 === 2 && isVerified(person) ? 'XL' : 'ECONOMY',
      paymentMethod: kind === 'phone_transfer' ? kind : 'cash',
      dispatchType: 'single_offer',
      scheduledAt: null,
    });
    // Number 0 lies 1 day back, number 1 lies 3.3 days back and number 5 lies 12.5.
    const agoMs = (1 + number * 2.3) * DAY_MS;
    ride.createdAt = world.clock.iso(-agoMs);
    ride.updatedAt = world.clock.iso(-agoMs + (300 + ride.route.durationS) * 1000);
    ride.status = kind === 'cancelled' ? kind : 'completed';
    held.archive(ride);
    if (kind === 'cancelled') continue;

    ride.driver = anyDriver(world);
    // updatedAt must be set by now, as settle copies it to completedAt. A phone transfer opens
    // here at revision 1, and moveTransfer below closes it at revision 2.
    settle(world, ride);
    const settlement = settlementOf(world, ride);
    const at = ride.updatedAt;
    settlement.stars = 5;
    if (!settlement.transfer) settlement.cash = 'received';
    else moveTransfer(settlement.transfer, { state: 'DRIVER_CONFIRMED_RECEIVED', reportedAt: at, answeredAt: at });
  }
}

export function registerPastRides(_app: FastifyInstance, world: World): void {
  for (const person of people(world).all()) addPastRides(world, person, isVerified(person) ? KINDS.length : 2);

  world.operations.add(
    'past_rides',
    "Adds older rides to a passenger's history",
    { phone: '+12695550100', count: 500 },
    ({ phone, count = 10 }) => addPastRides(world, requiredPerson(world, phone), Number(count)),
  );
}
