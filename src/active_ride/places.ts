import { translate } from '../localisation/translate';
import { toUsableLatLon } from '../ride_request/home/rules/points';
import {
  type ActiveRouteContinuityPackage,
  isActiveRouteContinuityPackage,
} from '../route_guidance/continuity_package';
import { normalizeStoredRouteResult } from '../route_guidance/stored_route';
import { fieldsOf, numberOrNull, trimmed } from '../toolkit/lenient_values';
import { type GeoPoint, toLatLon } from '../toolkit/points';
import type { RouteTargetKind } from './files/runtime_route_state';
import type { PassengerRideStop } from './record/ride_record';
import { derived, type RideState } from './ride_state';

/** A point that stays the same object while it stays in place, however often the record is replaced. */
const steadyPoint = (select: (s: RideState) => GeoPoint | null) =>
  derived(
    (s) => {
      const point = select(s);
      return [point?.lat, point?.lon];
    },
    (lat, lon): GeoPoint | null => (lat === undefined || lon === undefined ? null : { lat, lon }),
  );

/** The package that the record carries, when it is a valid one. */
export const recordRouteContinuity = derived(
  (s) => [s.rideRecord?.active_route_continuity],
  (stated) => (isActiveRouteContinuityPackage(stated) ? stated : null),
);

export const activeRouteContinuity = (s: RideState): ActiveRouteContinuityPackage | null =>
  recordRouteContinuity(s) ?? s.storedContinuityPackage;

export function activeRouteContinuityEndpointLatLons(continuity: ActiveRouteContinuityPackage | null) {
  const [first, last] = [continuity?.waypoints[0], continuity?.waypoints.at(-1)];
  const pickup = toUsableLatLon(first?.lat, first?.lon);
  const dropoff = toUsableLatLon(last?.lat, last?.lon);
  return pickup && dropoff && { pickup, dropoff };
}

const continuityEnds = derived((s) => [activeRouteContinuity(s)], activeRouteContinuityEndpointLatLons);

export const pickupPoint = steadyPoint(
  (s) => continuityEnds(s)?.pickup ?? toLatLon(s.rideRecord?.from_lat, s.rideRecord?.from_lon),
);

export const dropoffPoint = steadyPoint(
  (s) => continuityEnds(s)?.dropoff ?? toLatLon(s.rideRecord?.to_lat, s.rideRecord?.to_lon),
);

export const airportPassengerOrigin = steadyPoint(({ rideRecord }) => {
  const airport = fieldsOf(rideRecord?.airport_order_context ?? rideRecord?.airport_context);
  const origin = fieldsOf(airport.passenger_origin);
  return (
    toUsableLatLon(rideRecord?.airport_passenger_origin_lat, rideRecord?.airport_passenger_origin_lon) ??
    toUsableLatLon(origin.lat ?? airport.passenger_origin_lat, origin.lon ?? airport.passenger_origin_lon)
  );
});

export const storedRideRoute = derived(
  (s) => [s.rideRecord],
  (record) => normalizeStoredRouteResult(record?.route ?? record),
);

const isPassengerCreatedStop = (stop: PassengerRideStop): boolean =>
  trimmed(stop.created_by_actor_type).toLowerCase() === 'passenger' || Boolean(stop.passenger_add_stop_truth);

export const stopStatusOf = (stop: PassengerRideStop): string => trimmed(stop.status).toLowerCase() || 'pending';

export const isPassengerStopWaitingForRendezvous = (status: string): boolean =>
  ['arrived', 'waiting_free', 'waiting_paid'].includes(status);

const isOpen = (status: string) =>
  status === 'pending' || status === 'en_route' || isPassengerStopWaitingForRendezvous(status);

const indexOf = (stop: PassengerRideStop) => numberOrNull(stop.stop_index) ?? 0;

/** The passenger's own stops along the route, those behind included. */
export const passengerStops = derived(
  (s) => [s.rideStops],
  (stops) =>
    stops
      .filter((stop) => isPassengerCreatedStop(stop) && stopStatusOf(stop) !== 'cancelled')
      .sort((a, b) => indexOf(a) - indexOf(b)),
);

/** The passenger's next stop, which is also the one that can be removed. */
export const activePassengerStop = (s: RideState): PassengerRideStop | null =>
  passengerStops(s).find((stop) => isOpen(stopStatusOf(stop))) ?? null;

export function activePassengerStopStatus(s: RideState): string {
  const stop = activePassengerStop(s);
  return stop ? stopStatusOf(stop) : '';
}

export const activeStopPoint = steadyPoint((s) =>
  toUsableLatLon(activePassengerStop(s)?.lat, activePassengerStop(s)?.lon),
);

/** Empty for a stop that was only pinned on the map: the label that the app sends with it is no name. */
export function stopNameOf(stop: PassengerRideStop | null): string {
  const label = trimmed(stop?.label);
  return trimmed(stop?.address) || (label.toLowerCase() === 'passenger stop' ? '' : label);
}

export const activeStopLabel = (s: RideState): string =>
  stopNameOf(activePassengerStop(s)) || translate(s.language, 'home.pinnedStop');

/** A stop that lies behind counts too: a ride has one. */
export const hasPassengerStop = (s: RideState): boolean => passengerStops(s).length > 0;

export type NavigationTarget = { kind: 'stop' | 'dropoff'; point: GeoPoint; label: string | null };

/** Where the car goes once the passenger is aboard. */
export const navigationTarget = derived(
  (s) => [activeStopPoint(s), stopNameOf(activePassengerStop(s)), dropoffPoint(s)],
  (stop, label, dropoff): NavigationTarget | null =>
    stop ? { kind: 'stop', point: stop, label } : dropoff && { kind: 'dropoff', point: dropoff, label: null },
);

export type RuntimeRouteTarget = { kind: RouteTargetKind; point: GeoPoint };

/** Where the car goes now. */
export const runtimeRouteTarget = derived(
  (s): [RouteTargetKind | undefined, GeoPoint | null | undefined] => {
    if (s.phase === 'driver_arriving' || s.phase === 'waiting') return ['pickup', pickupPoint(s)];
    const target = s.phase === 'in_progress' ? navigationTarget(s) : null;
    return [target?.kind, target?.point];
  },
  (kind, point): RuntimeRouteTarget | null => (kind && point ? { kind, point } : null),
);

export const runtimeRouteTargetKey = derived(
  (s) => [s.screenRideId, runtimeRouteTarget(s)],
  (rideId, target) => (rideId && target ? [rideId, target.kind, target.point.lat, target.point.lon].join(':') : null),
);

/** The driver waits at the stop for a passenger who has left the car. */
export const stopRendezvousActive = (s: RideState): boolean =>
  s.phase === 'in_progress' &&
  navigationTarget(s)?.kind === 'stop' &&
  isPassengerStopWaitingForRendezvous(activePassengerStopStatus(s));
