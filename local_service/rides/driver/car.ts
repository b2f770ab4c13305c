import { DRIVING_SPEED_MPS } from '../../../src/platform/offline_routing/trip';
import { asksToEndEarly, type Leg, type Ride } from '../ride';
import { driverPosition, legOver } from '../rides';

/** The driver hurries so that a leg takes about this long, within what a car can do in a town. */
const LEG_S = { toPickup: 25, toDestination: 60 };
const TOP_SPEED_MPS = 25;
/** The longest way that a driver has to the pickup. */
const APPROACH_M = 400;

export const nextHaltM = (leg: Leg) => leg.stopsAhead[0]?.atM ?? leg.route.distanceM;

/** The way of a driver who takes the ride a few streets from its pickup. */
export function approachTo({ town, pickup }: Ride): Leg {
  const leg = legOver(town, { lat: pickup.lat - 0.002, lon: pickup.lon - 0.0025 }, [], pickup);
  return { ...leg, drivenM: Math.max(0, leg.route.distanceM - APPROACH_M) };
}

export function carSpeedMps(ride: Ride): number {
  const { leg } = ride;
  if (!leg || ride.paused || ride.restMs !== null || asksToEndEarly(ride) || leg.drivenM >= nextHaltM(leg)) return 0;
  const wanted =
    ride.status === 'accepted'
      ? Math.min(leg.route.distanceM, APPROACH_M) / LEG_S.toPickup
      : leg.route.distanceM / LEG_S.toDestination;
  return Math.min(TOP_SPEED_MPS, Math.max(DRIVING_SPEED_MPS, Math.round(wanted)));
}

/** What the driver's phone reports, in the ride record and in the ride room alike. */
export function driverFix(ride: Ride, nowMs: number) {
  const position = nowMs < (ride.leg?.silentUntil ?? 0) ? null : driverPosition(ride);
  return position && { ...position, ts: nowMs / 1000, speed_mps: carSpeedMps(ride), accuracy_m: 8 };
}
