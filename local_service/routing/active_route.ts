import { DRIVING_SPEED_MPS } from '../../src/platform/offline_routing/trip';
import type { Way } from '../../src/platform/offline_routing/way_search';
import { computePassengerRouteProgressMeters } from '../../src/route_guidance/geometry/prepared_route';
import { Refusal } from '../refusal';
import { nextHaltM } from '../rides/driver/car';
import { hasDriver, isWaitedAt, type Leg, type Ride } from '../rides/ride';
import { detours, distancesAlong, joined, partOf, turnsBack } from './ways';

/** One edition of the way from the car to its next halt. The car's progress along it doesn't make another. */
export type ActiveRoute = {
  revision: number;
  targetKind: 'pickup' | 'stop' | 'dropoff';
  stopId: string | undefined;
  /** The line of the leg that it was cut from. */
  cutFrom: Way['line'];
  way: Way;
  alternates: Way[];
};

/** So far ahead of the car that the fork is seen coming. */
const FORK_AHEAD_M = { alternatives: 150, wrongTurn: 10 };
const ANOTHER_STREET_M = 50;

const editions = new WeakMap<Ride, ActiveRoute>();

function legOf(ride: Ride): Leg {
  if (!ride.leg || !hasDriver(ride)) throw new Refusal(409, 'active_route_unavailable');
  return ride.leg;
}

/** The points of the leg's line that the car has just passed and at which it halts next. */
function spanOf(leg: Leg) {
  const along = distancesAlong(leg.route);
  const offHalt = along.map((metres) => Math.abs(metres - nextHaltM(leg)));
  const halt = Math.max(1, offHalt.indexOf(Math.min(...offHalt)));
  const passed = along.filter((metres) => metres <= leg.drivenM + 1).length - 1;
  return { along, car: Math.min(passed, halt - 1), halt };
}

function publish(ride: Ride, alternates: Way[] = []): ActiveRoute {
  const leg = legOf(ride);
  const { car, halt } = spanOf(leg);
  const edition = {
    ...targetOf(ride),
    revision: (editions.get(ride)?.revision ?? 0) + 1,
    cutFrom: leg.route.line,
    way: partOf(leg.route, car, halt),
    alternates,
  };
  editions.set(ride, edition);
  return edition;
}

function targetOf(ride: Ride): Pick<ActiveRoute, 'targetKind' | 'stopId'> {
  if (ride.status !== 'in_progress') return { targetKind: 'pickup', stopId: undefined };
  const stopId = (ride.stops.find(isWaitedAt) ?? ride.leg?.stopsAhead[0])?.id;
  return { targetKind: stopId ? 'stop' : 'dropoff', stopId };
}

/** The ride's present edition; a new one when the target or the line has changed. */
export function activeRouteOf(ride: Ride): ActiveRoute {
  const leg = legOf(ride);
  const held = editions.get(ride);
  const { targetKind, stopId } = targetOf(ride);
  if (held?.targetKind !== targetKind || held.stopId !== stopId) return publish(ride);
  const isUnnoticed = leg.drivenM < (leg.unnoticedUntilM ?? 0);
  return held.cutFrom === leg.route.line || isUnnoticed || ride.stops.some(isWaitedAt) ? held : publish(ride);
}

const firstPointAside = (way: Way, from: Way, metres: number): number =>
  way.line.findIndex(([lon, lat]) => {
    const nearest = computePassengerRouteProgressMeters({ coordinates: from.line, driverLocation: { lat, lon } });
    return (nearest?.snapDistanceMeters ?? 0) > metres;
  });

/** Other ways from the car to its next halt, which part from its own at the first crossing ahead that has any. */
function otherWays(ride: Ride, forkAheadM: number): Way[] {
  const leg = legOf(ride);
  const { along, car, halt } = spanOf(leg);
  for (let fork = car + 1; fork < halt && ride.restMs === null; fork++) {
    if ((along[fork] ?? 0) < leg.drivenM + forkAheadM) continue;
    const found = detours(ride.town, partOf(leg.route, fork, halt), 'auto', 2)
      .map((detour) => joined([partOf(leg.route, car, fork), detour]))
      .filter((way) => !turnsBack(way) && firstPointAside(way, leg.route, ANOTHER_STREET_M) > 0);
    if (found.length > 0) return found;
  }
  throw new Refusal(409, 'There is no other way from where the car is to its next halt.');
}

export function offerAlternatives(ride: Ride): ActiveRoute {
  return publish(ride, otherWays(ride, FORK_AHEAD_M.alternatives));
}

/** The driver takes another street. The active route follows only `unnoticedM` after the wrong turn. */
export function leaveRoute(ride: Ride, unnoticedM: number): { turnsOffInM: number } {
  const leg = legOf(ride);
  activeRouteOf(ride);
  const { car, halt } = spanOf(leg);
  const detour = otherWays(ride, FORK_AHEAD_M.wrongTurn).slice(0, 1);
  const way = joined([partOf(leg.route, 0, car), ...detour, partOf(leg.route, halt)]);
  const longerM = way.distanceM - leg.route.distanceM;
  const parted = firstPointAside(way, leg.route, 1);
  const forkM = distancesAlong(way)[parted - 1] ?? leg.drivenM;
  ride.leg = {
    ...leg,
    route: { ...way, durationS: Math.round(way.distanceM / DRIVING_SPEED_MPS) },
    stopsAhead: leg.stopsAhead.map((stop) => ({ ...stop, atM: stop.atM + longerM })),
    unnoticedUntilM: Math.min(forkM + unnoticedM, nextHaltM(leg) + longerM),
  };
  return { turnsOffInM: Math.round(forkM - leg.drivenM) };
}
