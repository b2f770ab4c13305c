/*
 * Condenses a ride record and its stops into a snapshot that can be compared, and names the
 * difference between two of them. Places become text keys, so a change of coordinates, address or
 * stop shows as unequal strings. The snapshot also says whether the fare belongs to the present
 * route.
 */
import { ridePlaces } from '../../core_api/endpoints/ride';
import { firstPresent, numberOrNull, trimmed } from '../../toolkit/lenient_values';
import {
  getRideCurrencyCode,
  getRideFareValue,
  type PassengerRideRecord,
  type PassengerRideStop,
} from '../record/ride_record';

/** What the passenger is told about the ride's route. */
export type PassengerRouteMutationSnapshot = {
  rideId: string;
  dropoffKey: string;
  stopsKey: string;
  stopCount: number;
  fare: string | null;
  currency: string | null;
  routeEventVersion: number | null;
  requiredRouteEventVersion: number | null;
  routeRecalculationPending: boolean;
  /** The server has routed and priced the last change. */
  routeReady: boolean;
};

export type RouteMutationKind = 'dropoff' | 'stop_added' | 'stop_removed';
export type RouteMutationTitle = `activeRide.route.${'dropoffChanged' | 'stopAdded' | 'stopRemoved' | 'updated'}`;

/**
 * Six decimals are about 0.1 m, so smaller differences in the numbers don't count as a change.
 */
const degrees = (value: unknown) => numberOrNull(value)?.toFixed(6) ?? 'missing';

function wholeOrNull(value: unknown): number | null {
  const number = numberOrNull(value);
  return number === null ? null : Math.floor(number);
}

/**
 * A stop without an id is told apart by its index.
 */
const stopKey = (stop: PassengerRideStop) =>
  [stop.id ?? stop.stop_index, degrees(stop.lat), degrees(stop.lon), firstPresent(stop, 'address', 'label')]
    .map(trimmed)
    .join(':');

/** `stops` are the passenger's own that aren't cancelled. */
export function buildPassengerRouteMutationSnapshot(
  ride: PassengerRideRecord | null,
  stops: readonly PassengerRideStop[],
): PassengerRouteMutationSnapshot | null {
  if (!ride?.id) return null;
  // If either coordinate is missing, the whole point becomes `missing`, and the label alone tells
  // drop-offs apart.
  const point = [degrees(ride.to_lat), degrees(ride.to_lon)];
  const label = ridePlaces(ride).dropoff ?? '';
  const routeEventVersion = wholeOrNull(ride.route_event_version ?? ride.route?.event_version);
  const requiredRouteEventVersion = wholeOrNull(ride.route_required_event_version);
  // Only a literal true counts as pending; an absent field doesn't hold the fare back.
  const routeRecalculationPending = ride.route_recalculation_pending === true;
  // The stop keys are sorted, so the same stops in another order are no change. For readiness a
  // missing version counts as -1: with neither version known the route is ready, with 3 required
  // and none reached it isn't, and with 3 reached it is.
  return {
    rideId: ride.id,
    dropoffKey: `${point.includes('missing') ? 'missing' : point.join(',')},${label}`,
    stopsKey: stops.map(stopKey).sort().join('|'),
    stopCount: stops.length,
    fare: getRideFareValue(ride),
    currency: getRideCurrencyCode(ride),
    routeEventVersion,
    requiredRouteEventVersion,
    routeRecalculationPending,
    routeReady: !routeRecalculationPending && (routeEventVersion ?? -1) >= (requiredRouteEventVersion ?? -1),
  };
}

/** The name of the change since `told`; null when the route is as it was. */
export function routeMutationTitle(
  now: PassengerRouteMutationSnapshot,
  told: PassengerRouteMutationSnapshot,
  forced?: RouteMutationKind,
): RouteMutationTitle | null {
  // The order ranks the changes: when the drop-off and the stops changed together, the drop-off
  // gives the title.
  if (forced === 'dropoff' || now.dropoffKey !== told.dropoffKey) return 'activeRide.route.dropoffChanged';
  if (forced === 'stop_added' || now.stopCount > told.stopCount) return 'activeRide.route.stopAdded';
  if (forced === 'stop_removed' || now.stopCount < told.stopCount) return 'activeRide.route.stopRemoved';
  // The count is equal here, so a differing key means a stop that was replaced, moved or renamed.
  return now.stopsKey === told.stopsKey ? null : 'activeRide.route.updated';
}
