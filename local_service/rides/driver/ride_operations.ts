/*
 * Adds the named operations that play the driver and the service in a passenger's ride. Apart from
 * `add_ride` and `rides`, they find the ride by phone number through `runningRideOf`, so a
 * passenger without one is refused with 404. The stages themselves belong to the functions of
 * `ride_life`; what is set here directly are flags and settings that the rest of the service reads
 * from the ride or from the shared `rides` state.
 */
import type { FastifyInstance } from 'fastify';
import { requiredPerson } from '../../accounts/people';
import { Refusal } from '../../refusal';
import { townIn } from '../../town/countries';
import type { World } from '../../world';
import { isRideClass } from '../changes/dispatch_choices';
import { hasDriver, type Ride, type RideStatus } from '../ride';
import { askToEndEarly, beginRide, cancelRide, goOn, goOnUntil, lengthenWait, step } from '../ride_life';
import { rideRecord } from '../ride_record';
import { anyTrip, rides } from '../rides';

/** The ride that an operation means by a phone number: the one under way, else a reservation. */
export function runningRideOf(world: World, phone: string): Ride {
  const person = requiredPerson(world, phone);
  const held = rides(world);
  // With several reservations, the first in the order of `of` is taken.
  const ride = held.runningOf(person) ?? held.of(person).find(({ status }) => status === 'scheduled');
  if (!ride) throw new Refusal(404, 'This passenger has no ride.');
  return ride;
}

/** The driver's side of a ride, for a person at the console and for tests. */
export function registerRideOperations(_app: FastifyInstance, world: World): void {
  const { operations } = world;
  const held = rides(world);
  const running = (phone: string) => runningRideOf(world, phone);
  // The ride that `running` finds may be a reservation or still in its search, so operations that
  // need a car go through this check.
  const driven = (phone: string): Ride => {
    const ride = running(phone);
    if (!hasDriver(ride)) throw new Refusal(409, 'No driver has taken this ride yet.');
    return ride;
  };

  // The object after the description is an example, not a set of defaults: without a `status` the
  // ride stays at 'matching'.
  operations.add(
    'add_ride',
    "Gives a passenger a ride through the town, brought up to a stage of its life: 'matching', 'accepted', 'driver_arrived', 'in_progress', 'completed'",
    { phone: '+12695550100', status: 'accepted' },
    ({ phone, status = 'matching' }: { phone: string; status?: RideStatus }) => {
      const owner = requiredPerson(world, phone);
      const town = townIn(owner.countryCode);
      if (!town) throw new Refusal(422, 'This passenger is in no country of the service.');
      const ride = held.add(owner, {
        ...anyTrip(town),
        town,
        rideClass: 'ECONOMY',
        paymentMethod: 'cash',
        dispatchType: 'single_offer',
        scheduledAt: null,
      });
      beginRide(held, ride);
      goOnUntil(held, ride, status);
      return rideRecord(world, ride);
    },
  );
  operations.add(
    'ride_next',
    "Takes a passenger's ride to its next stage",
    { phone: '+12695550100' },
    ({ phone }: { phone: string }) => {
      const ride = running(phone);
      goOn(held, ride);
      return rideRecord(world, ride);
    },
  );
  operations.add(
    'driver_step',
    'The car goes these metres further; with none, to its next halt (pickup, stop, drop-off) or on from there',
    { phone: '+12695550100', metres: null },
    ({ phone, metres }: { phone: string; metres?: number | null }) => {
      const ride = driven(phone);
      // Null and a missing value both become infinity, which leaves the next halt as the only
      // limit. A 0 stays 0, as `??` lets it through.
      step(held, ride, metres ?? Number.POSITIVE_INFINITY);
      return rideRecord(world, ride);
    },
  );
  operations.add(
    'driver_is_late',
    'The driver is held up: the car stands, and the ride with it, until `late` is false',
    { phone: '+12695550100', late: true },
    ({ phone, late = true }: { phone: string; late?: boolean }) => {
      // While this is true, `carSpeedMps` gives 0. It asks for no driver, so a ride still in its
      // search can be held up as well.
      running(phone).paused = late;
    },
  );
  // The 130 seconds taken when none are given cover the 10 free ones and exactly 2 paid minutes.
  operations.add(
    'driver_has_waited',
    'The wait at the pickup or at a stop began this many seconds earlier',
    { phone: '+12695550100', seconds: 130 },
    ({ phone, seconds = 130 }: { phone: string; seconds?: number }) => lengthenWait(held, driven(phone), seconds),
  );
  // The passenger answers through the `early_complete/respond` route, which takes a yes only
  // within these seconds.
  operations.add(
    'driver_ends_early',
    'The driver stops before the destination and asks to end the ride; the passenger has these seconds to answer',
    { phone: '+12695550100', seconds: 60 },
    ({ phone, seconds = 60 }: { phone: string; seconds?: number }) => askToEndEarly(held, driven(phone), seconds),
  );
  operations.add(
    'driver_cancels',
    'The driver gives a ride up, which goes back into its search',
    { phone: '+12695550100' },
    ({ phone }: { phone: string }) => cancelRide(held, driven(phone), 'driver', 'driver_cancelled'),
  );
  // Unlike `driver_cancels` this needs no driver, so it also ends a search or a reservation.
  operations.add(
    'service_cancels',
    'Operations cancel the ride of a passenger who has not asked for it',
    { phone: '+12695550100' },
    ({ phone }: { phone: string }) => cancelRide(held, running(phone), 'system', 'operations_cancelled'),
  );
  // The default stands in only for a missing `reason`. An explicit null passes through and clears
  // the stored one, which brings the time back.
  operations.add(
    'search_says',
    'What a search gives in place of its time: DRIVER_OFFER_ACTIVE while a driver considers the ride, NOT_AVAILABLE, UNSUPPORTED_RIDE; null gives the time again',
    { phone: '+12695550100', reason: 'DRIVER_OFFER_ACTIVE' },
    ({ phone, reason = 'DRIVER_OFFER_ACTIVE' }: { phone: string; reason?: string | null }) =>
      held.change(running(phone), 'offer', { searchReason: reason }),
  );
  operations.add(
    'rides',
    'Whether rides go on by themselves, whether drivers accept, and which classes are closed and why',
    { automatic: true, driversAccept: true, closed: { PREMIUM: 'no_eligible_premium_supply_in_current_city' } },
    ({ automatic, driversAccept, closed }) => {
      // A setting that is left out keeps its value, and `??` lets an explicit false through.
      held.automatic = automatic ?? held.automatic;
      held.driversAccept = driversAccept ?? held.driversAccept;
      if (!closed) return;
      // The given classes replace the earlier ones as a whole: an empty object opens all of them,
      // while leaving `closed` out returns above and changes nothing.
      held.closedClasses.clear();
      for (const [rideClass, reason] of Object.entries(closed)) {
        // A name that is no ride class is skipped without an error.
        if (isRideClass(rideClass)) held.closedClasses.set(rideClass, String(reason));
      }
    },
  );
}
