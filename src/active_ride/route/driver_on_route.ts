import { advanceConfirmedMotionTiming } from '../../map_motion/motion_timing';
import type { MapPoint } from '../../platform/map.types';
import { INITIAL_CAMERA } from '../../ride_request/overlays/initial_camera';
import { locateOnRoute } from '../../route_guidance/geometry/line_ahead';
import { selectPassengerUpcomingManeuver } from '../../route_guidance/geometry/upcoming_maneuver';
import { notePassengerVisualDriverCommit } from '../../route_guidance/navigation_timing';
import type { RouteResult } from '../../route_guidance/route_result';
import { fromMapPoint, type GeoPoint, toMapPoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import {
  buildPassengerRemoteDriverMotionIdentity,
  DRIVER_SNAP_CORRIDOR_M,
  PASSENGER_REMOTE_DRIVER_CONFIRMED_ENDPOINT_INTERVAL_MS,
  resolvePassengerConfirmedPresentationDuration,
  resolvePassengerDriverVisualRouteFrame,
} from '../map/rules/driver_motion';
import { pickupPoint } from '../places';
import { derived, type RideState } from '../ride_state';
import { acceptedDriverId, navigationPhaseActive } from '../selectors';
import type { DriverOnRoute, DriverPlacement } from './route_state';
import { resolveDriverRoadLabel } from './rules/street_labels';
import {
  selectRideRouteRevision,
  selectRouteIdentity,
  selectRouteSourceRevision,
  selectRouteToTarget,
  selectShownRoute,
  selectShownRouteLineFeature,
} from './shown_route';

export function selectReportedSpeedMps(s: RideState): number {
  const speed = s.remoteDriverPresentation.location?.speed_mps ?? 0;
  return Number.isFinite(speed) && speed > 0 ? speed : 0;
}

/** Where the driver really is, for measuring what remains of the route. */
export const selectRouteMetricsDriverPoint = (s: RideState): GeoPoint | null =>
  navigationPhaseActive(s) && selectShownRoute(s)
    ? (s.remoteDriverPresentation.location ?? s.latestDriverPosition)
    : null;

const motionKeys = derived(
  (s) => [
    s.rideRecord?.id,
    acceptedDriverId(s),
    s.phase,
    selectRideRouteRevision(s),
    selectRouteSourceRevision(s),
    selectRouteIdentity(s),
    s.mapViewEpoch,
    s.mapStyleEpoch,
  ],
  (rideId, driverActorId, phase, routeRevision, routeSourceRevision, routeSourceIdentity, ...epochs) => {
    const [mapViewEpoch, mapStyleEpoch] = epochs;
    const route = { routeRevision, routeSourceRevision, routeSourceIdentity };
    const motion = { driverActorId, rideId, phase, mapViewEpoch, mapStyleEpoch };
    const motionIdentityKey = buildPassengerRemoteDriverMotionIdentity({ ...motion, ...route });
    const parts = [
      rideId || 'ride-unbound',
      driverActorId || 'driver-unbound',
      phase,
      routeRevision || 'route-revision-unbound',
      routeSourceRevision || 'route-source-revision-unbound',
      motionIdentityKey || 'motion-unbound',
      routeSourceIdentity,
    ];
    return { motionIdentityKey, visualRouteIdentityKey: routeSourceIdentity ? parts.join('|') : '' };
  },
);

const basePoint = (s: RideState) => s.remoteDriverPresentation.location ?? s.lastDriverFrame ?? pickupPoint(s);

/** A fix is placed once: placing it again would let the car leap past the limits that held it the first time. */
function placeDriver(s: RideState, last: DriverPlacement | null): DriverPlacement {
  const { location } = s.remoteDriverPresentation;
  const { motionIdentityKey, visualRouteIdentityKey } = motionKeys(s);
  const base = basePoint(s);
  const driverCoordinate: MapPoint = base ? toMapPoint(base) : INITIAL_CAMERA.center;
  const capturedAtMs = location && location.ts * 1000;
  const isGuided = selectRouteToTarget(s) !== null;
  const key = [driverCoordinate, capturedAtMs, motionIdentityKey, visualRouteIdentityKey, isGuided].join('|');
  if (key === last?.key) return last;

  const { coordinate, lock, forceImmediatePresentation } = resolvePassengerDriverVisualRouteFrame({
    driverCoordinate,
    driverSourceTimestampMs: capturedAtMs,
    // A waiting car stands where it is: held back on a line by the limit of a leap, it would never come to its place.
    routeCoordinates:
      navigationPhaseActive(s) && selectShownRouteLineFeature(s) ? selectRouteToTarget(s)?.geometry.coordinates : null,
    routeIdentityKey: visualRouteIdentityKey,
    previous: location && last?.lock?.sourceTimestampMs ? last.lock : null,
  });
  const timing = advanceConfirmedMotionTiming({
    current: last?.timing,
    identityKey: motionIdentityKey,
    endpointTimestampMs: capturedAtMs,
    canonicalIntervalMs: PASSENGER_REMOTE_DRIVER_CONFIRMED_ENDPOINT_INTERVAL_MS,
    source: 'remote_driver',
  });
  const presentation = resolvePassengerConfirmedPresentationDuration({
    baseDurationMs: timing.durationMs,
    forceImmediatePresentation,
    motionIdentityKey,
    previous: last?.presentation.state ?? null,
  });
  return { key, coordinate, lock, timing, presentation };
}

function progressOf(route: RouteResult | null, { coordinate, lock }: DriverPlacement): DriverOnRoute['routeProgress'] {
  const found = locateOnRoute({ coordinates: route?.geometry.coordinates, driverLocation: fromMapPoint(coordinate) });
  if (!found || found.geometry.totalRouteMeters <= 0) return null;
  const projected = found.snapDistanceMeters <= DRIVER_SNAP_CORRIDOR_M ? found.progressMeters : 0;
  return { progressMeters: lock?.progressMeters ?? projected, totalRouteMeters: found.geometry.totalRouteMeters };
}

function putDriverOnRoute(ride: ActiveRide): void {
  const s = ride.get();
  const placement = placeDriver(s, ride.work.driverPlacement);
  ride.work.driverPlacement = placement;
  const hasMoved = placement.coordinate.some((degrees, axis) => degrees !== s.driverOnRoute.coordinate[axis]);
  if (hasMoved) notePassengerVisualDriverCommit();
  const { coordinate, point } = hasMoved
    ? { coordinate: placement.coordinate, point: fromMapPoint(placement.coordinate) }
    : s.driverOnRoute;
  const route = selectShownRoute(s);
  const guide = selectRouteToTarget(s);
  ride.set({
    driverOnRoute: {
      route,
      guide,
      routeShape: selectShownRouteLineFeature(s),
      coordinate,
      point,
      // The trip's own line is not what the car has driven so far.
      routeProgress: progressOf(s.phase === 'driver_arriving' ? guide : route, placement),
      upcoming: selectPassengerUpcomingManeuver({
        coordinates: guide?.geometry.coordinates,
        maneuvers: guide?.maneuvers,
        driverLocation: point,
      }),
      roadLabel: s.locationLive ? resolveDriverRoadLabel(guide, point) : null,
      motionIdentityKey: motionKeys(s).motionIdentityKey,
      presentationDurationMs: placement.presentation.durationMs,
    },
  });
}

export const driverOnRouteReaction = whenever(
  (s) => [
    basePoint(s),
    motionKeys(s),
    selectShownRoute(s),
    selectRouteToTarget(s),
    selectShownRouteLineFeature(s),
    s.locationLive,
  ],
  putDriverOnRoute,
);
