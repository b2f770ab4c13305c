/*
 * Moves a ride through its stages, from reservation or search over the approach, the pickup and
 * the stops to its end. goOn makes one change of stage: timers set by later call it until a driver
 * is assigned, and from then on a one-second tick moves the car and calls goOn at the pickup and
 * at the end. The ride's cancelNext holds its pending timer, so code that starts another has to
 * cancel the old one first. With rides.automatic off the timers still fire, but they bring no new
 * stage.
 */
import { Refusal } from '../refusal';
import { approachTo, carSpeedMps, nextHaltM } from './driver/car';
import { anyDriver } from './driver/drivers';
import { waitCharge } from './driver/waits';
import {
  asksToEndEarly,
  hasDriver,
  isOver,
  isWaitedAt,
  type Ride,
  type RideStatus,
  type RideStop,
  WITHOUT_DRIVER,
} from './ride';
import { legOver, type Rides } from './rides';

// Unhurried time; the world's speed shortens all of it. A ride across the town takes about two minutes.
const DRIVER_ACCEPTS_MS = 8000;
const PASSENGER_BOARDS_MS = 20_000;
const PASSENGER_LEAVES_MS = 6000;
const TICK_MS = 1000;
const SEARCH_WINDOW_S = 180;
/** A reservation looks for its driver this long before its time. */
const RESERVATION_LEAD_MS = 15 * 60_000;

/** Starts a new ride on its way. */
export function beginRide(rides: Rides, ride: Ride): void {
  if (ride.status === 'scheduled') {
    // A ride due in 40 minutes starts its search in 25; one due in 10 would give a negative delay
    // and starts at once.
    const lead = Date.parse(ride.scheduledAt ?? '') - RESERVATION_LEAD_MS - rides.world.clock.now();
    later(rides, ride, Math.max(0, lead), () => goOn(rides, ride));
  } else search(rides, ride);
}

/** Takes the ride to its next stage, now. */
export function goOn(rides: Rides, ride: Ride): void {
  const { clock } = rides.world;
  // A ride that is completed or cancelled matches no case and stays as it is.
  switch (ride.status) {
    case 'scheduled':
      // Whoever took the reservation needs no search.
      if (ride.driver) {
        assignDriver(rides, ride);
        break;
      }
      // search writes to the ride directly, so the change that follows already finds the new
      // window in place.
      search(rides, ride);
      rides.change(ride, 'status', { status: 'matching' });
      break;
    case 'matching':
      assignDriver(rides, ride);
      break;
    case 'accepted':
      // The car is put at the end of its approach, because goOn may be called while it is still on
      // the way.
      rides.change(ride, 'status', {
        status: 'driver_arrived',
        leg: ride.leg && { ...ride.leg, drivenM: ride.leg.route.distanceM },
        restMs: PASSENGER_BOARDS_MS,
        pickupWait: { startedAt: clock.now(), endedAt: null },
      });
      break;
    case 'driver_arrived': {
      // Stops that are no longer pending, such as cancelled ones, are left out of the way to
      // drive.
      const stops = ride.stops.filter(({ status }) => status === 'pending');
      const pickupWait = ride.pickupWait && { ...ride.pickupWait, endedAt: clock.now() };
      // The wait is closed at this moment, and its fee joins the total just once, here.
      rides.change(ride, 'status', {
        status: 'in_progress',
        leg: legOver(ride.town, ride.pickup, stops, ride.destination),
        restMs: null,
        pickupWait,
        total: ride.total + waitCharge(ride.town, pickupWait, clock.now()).fee,
      });
      break;
    }
    case 'in_progress':
      // A car still standing at a stop leaves it first, so that the fee for that wait is in the
      // total before the ride completes.
      if (ride.stops.some(isWaitedAt)) leaveStop(rides, ride);
      ride.cancelNext();
      rides.change(ride, 'status', { status: 'completed', earlyEnd: null });
  }
}

function assignDriver(rides: Rides, ride: Ride): void {
  // Drops the timer of the search or reservation, which could otherwise assign a driver a second
  // time.
  ride.cancelNext();
  rides.change(ride, 'status', {
    status: 'accepted',
    driver: ride.driver ?? anyDriver(rides.world),
    acceptedAt: rides.world.clock.iso(),
    search: null,
    leg: approachTo(ride),
  });
  keepDriving(rides, ride);
}

/** Brings a ride to a stage through all those before it. */
export function goOnUntil(rides: Rides, ride: Ride, status: RideStatus): void {
  // The stage has to lie ahead. One already passed is never met again, and the ride would run on
  // to its completion.
  while (ride.status !== status && !isOver(ride)) goOn(rides, ride);
}

/** Opens a search, again when the passenger has agreed to other terms. */
export function search(rides: Rides, ride: Ride): void {
  const { clock, random } = rides.world;
  // Without this, the acceptance timer of the earlier window would still fire during the new one.
  ride.cancelNext();
  ride.searchReason = null;
  // A search that replaces an open one counts up, from 1 to 2. assignDriver clears the search, so
  // the next one after it starts at 1 again.
  ride.search = {
    windowId: random.uuid(),
    sequence: (ride.search?.sequence ?? 0) + 1,
    openedAt: clock.now(),
    seconds: SEARCH_WINDOW_S,
  };
  later(rides, ride, DRIVER_ACCEPTS_MS, () => {
    // With driversAccept off, no new timer is set, and the ride stays in its search until
    // something else moves it.
    if (rides.driversAccept) goOn(rides, ride);
  });
}

export function cancelRide(rides: Rides, ride: Ride, by: 'passenger' | 'driver' | 'system', reason: string): void {
  ride.cancelNext();
  // Read before the driver is taken off the ride below; afterwards his id would be gone.
  const actorId = { driver: ride.driver?.id ?? '', passenger: ride.personId, system: 'operations' }[by];
  const lastCancellation = { by, actorId, at: rides.world.clock.iso(), reason };
  if (by !== 'driver') rides.change(ride, 'status', { status: 'cancelled', leg: null, lastCancellation });
  else {
    // A driver who gives up sends the ride back into its search.
    search(rides, ride);
    rides.change(ride, 'status', { status: 'matching', ...WITHOUT_DRIVER, lastCancellation });
  }
}

/** A car that has halted goes on; one that drives goes `metres` further, but not past its next halt. */
export function step(rides: Rides, ride: Ride, metres: number): void {
  // Arrival is allowed here even with automatic off, so a ride can be walked through by hand.
  if (ride.restMs === null) move(rides, ride, metres, true);
  else endRest(rides, ride);
  rides.tell(ride, 'driver_moved');
}

export function askToEndEarly(rides: Rides, ride: Ride, answerS: number): void {
  if (ride.status !== 'in_progress' || !ride.leg) throw new Refusal(409, 'The passenger is not aboard.');
  const { clock, random } = rides.world;
  // What is left of the present way: 5200 metres with 3100 driven gives 2100. It is fixed now and
  // doesn't shrink later.
  const distanceM = ride.leg.route.distanceM - ride.leg.drivenM;
  rides.change(ride, 'halt', {
    earlyEnd: { id: random.uuid(), expiresAt: clock.now() + answerS * 1000, distanceM, timedOutAt: null },
  });
}

export function lengthenWait(rides: Rides, ride: Ride, seconds: number): void {
  const wait = ride.status === 'driver_arrived' ? ride.pickupWait : ride.stops.find(isWaitedAt)?.wait;
  if (!wait) throw new Refusal(409, 'The driver is not waiting.');
  // Moving the start back makes the wait longer: with 60 seconds, a wait of 30 becomes one of 90.
  // The deadlines are then looked at right away and not at the next tick.
  wait.startedAt -= seconds * 1000;
  rides.change(ride, 'halt', {});
  noticeDeadlines(rides, ride);
}

/** Records what has run out by now: the free wait at a stop, the time to answer an early end. */
export function noticeDeadlines(rides: Rides, ride: Ride): void {
  const { clock } = rides.world;
  const { earlyEnd } = ride;
  // Once timedOutAt is set, asksToEndEarly is false, so this happens once per request and the car
  // drives on.
  if (earlyEnd && asksToEndEarly(ride) && clock.now() >= earlyEnd.expiresAt) {
    rides.change(ride, 'halt', { earlyEnd: { ...earlyEnd, timedOutAt: clock.iso() } });
  }
  const stop = ride.stops.find(({ status }) => status === 'waiting_free');
  if (stop && waitCharge(ride.town, stop.wait, clock.now()).seconds > 0) {
    rides.change(ride, 'halt', { stops: withStop(ride, stop.id, { status: 'waiting_paid' }) });
  }
}

function later(rides: Rides, ride: Ride, delayMs: number, run: () => void): void {
  ride.cancelNext = rides.world.clock.after(delayMs, () => {
    // Asked when the timer fires, not when it is set. A timer that fires with automatic off is
    // spent and isn't set again.
    if (rides.automatic) run();
  });
}

/** The driver's seconds, from the acceptance to the end. */
function keepDriving(rides: Rides, ride: Ride): void {
  ride.cancelNext = rides.world.clock.after(TICK_MS, () => {
    // Comes before the driving, so a request that has just run out no longer holds the car in this
    // same second.
    noticeDeadlines(rides, ride);
    if (!ride.paused && !asksToEndEarly(ride)) passSecond(rides, ride);
    // The second just passed may have completed the ride. This tick has already fired, so
    // cancelNext can't stop it, and only this check ends the chain.
    if (!hasDriver(ride)) return;
    rides.tell(ride, 'driver_moved');
    keepDriving(rides, ride);
  });
}

function passSecond(rides: Rides, ride: Ride): void {
  if (ride.restMs === null) {
    // With automatic off the car still drives up to its next halt, but doesn't arrive there.
    move(rides, ride, carSpeedMps(ride) * (TICK_MS / 1000), rides.automatic);
    return;
  }
  ride.restMs -= TICK_MS;
  // A rest of 20,000 ms ends on its twentieth tick. With automatic off it sinks below zero, and
  // the car leaves on the first tick after automatic is on again.
  if (ride.restMs <= 0 && rides.automatic) endRest(rides, ride);
}

function endRest(rides: Rides, ride: Ride): void {
  // Rests happen at a stop, at the pickup or at the destination; the last two end in a new stage.
  if (ride.stops.some(isWaitedAt)) leaveStop(rides, ride);
  else goOn(rides, ride);
}

function move(rides: Rides, ride: Ride, metres: number, mayArrive: boolean): void {
  const { leg } = ride;
  if (!leg) return;
  const haltM = nextHaltM(leg);
  // Never past the halt: with 980 metres driven, a halt at 1000 and a step of 25, the car stands
  // at 1000.
  leg.drivenM = Math.min(haltM, leg.drivenM + metres);
  if (leg.drivenM < haltM || !mayArrive) return;

  const { clock, random } = rides.world;
  // The first entry is taken as the one just reached, so stopsAhead has to be in driving order.
  // Removing it lets the car head for the next.
  const stop = leg.stopsAhead.shift();
  if (stop) {
    const wait = { startedAt: clock.now(), endedAt: null };
    const stops = withStop(ride, stop.id, { status: 'waiting_free', wait });
    rides.change(ride, 'halt', { stops, restMs: PASSENGER_BOARDS_MS });
  } else if (ride.status === 'accepted') goOn(rides, ride);
  else {
    // The ride isn't complete yet: the passenger gets time to leave, and the end of that rest
    // calls goOn.
    const dropoffArrival = { id: random.uuid(), at: clock.iso() };
    rides.change(ride, 'halt', { dropoffArrival, restMs: PASSENGER_LEAVES_MS });
  }
}

function leaveStop(rides: Rides, ride: Ride): void {
  const stop = ride.stops.find(isWaitedAt);
  if (!stop?.wait) return;
  const now = rides.world.clock.now();
  const wait = { ...stop.wait, endedAt: now };
  // Clearing restMs lets the car drive again. The fee is reckoned up to the same moment that
  // closes the wait.
  rides.change(ride, 'stop_completed', {
    stops: withStop(ride, stop.id, { status: 'completed', wait }),
    restMs: null,
    total: ride.total + waitCharge(ride.town, wait, now).fee,
  });
}

const withStop = (ride: Ride, id: string, fields: Partial<RideStop>) =>
  ride.stops.map((stop) => (stop.id === id ? { ...stop, ...fields } : stop));
