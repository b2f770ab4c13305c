import { ACTIVE_NAVIGATION_FOLLOW_ZOOM_LEVEL } from '../../map_motion/motion_timing';
import { INITIAL_CAMERA } from '../../ride_request/overlays/initial_camera';
import { preparePassengerRouteGeometry } from '../../route_guidance/geometry/prepared_route';
import { positionBetween } from '../../route_guidance/route_line';
import { toMapPoint } from '../../toolkit/points';
import { dropoffPoint, navigationTarget, pickupPoint } from '../places';
import { derived, type RideState } from '../ride_state';
import { driverMarkerVisible } from '../room/presence';
import { selectMarkerRotation } from '../route/follow_camera';
import { cameraPhaseGroup, navigationPhaseActive } from '../selectors';
import type { DriverTarget } from './driver_glide';
import { driverMarkerMetrics, passengerMarkerMetrics } from './rules/marker_sizes';

const WHOLE_RIDE_ZOOM = 13.8;
const APPROACH_ZOOM = 16;

export function defaultCamera(s: RideState): typeof INITIAL_CAMERA {
  const [pickup, dropoff] = [pickupPoint(s), dropoffPoint(s)];
  if (!pickup || !dropoff) return INITIAL_CAMERA;
  return { center: positionBetween(toMapPoint(pickup), toMapPoint(dropoff), 0.5), zoom: WHOLE_RIDE_ZOOM };
}

export const inProgressTargetKey = derived(
  (s) => [navigationTarget(s)],
  (target) => (target ? `${target.kind}:${target.point.lat},${target.point.lon}` : 'none'),
);

/** Until the map has reported a zoom, the one that it is likely to have. */
const zoomOf = (s: RideState, follows: boolean, followZoom: number) =>
  s.zoomLevel ?? (follows && s.cameraMode === 'follow' ? followZoom : WHOLE_RIDE_ZOOM);

export const driverMarkerSizes = derived(
  (s) => [zoomOf(s, navigationPhaseActive(s), ACTIVE_NAVIGATION_FOLLOW_ZOOM_LEVEL)],
  driverMarkerMetrics,
);

export const passengerMarkerSizes = derived(
  (s) => [zoomOf(s, cameraPhaseGroup(s) === 'to_pickup', APPROACH_ZOOM)],
  passengerMarkerMetrics,
);

export const driverTarget = derived(
  (s) => [
    s.driverOnRoute,
    s.remoteDriverPresentation.location !== null,
    driverMarkerVisible(s),
    selectMarkerRotation(s),
  ],
  (driver, isLocated, visible, bearing): DriverTarget => ({
    coordinate: driver.coordinate,
    bearing,
    visible,
    motionIdentityKey: driver.motionIdentityKey,
    durationMs: driver.presentationDurationMs,
    route: driver.routeShape && preparePassengerRouteGeometry(driver.route?.geometry.coordinates),
    // Without a position the pickup stands in for the car, and would eat the whole way to it.
    isOffRoute: driver.guide === null,
    progressMeters: isLocated ? (driver.routeProgress?.progressMeters ?? 0) : 0,
  }),
);

export function shownAlternatives(s: RideState) {
  const { route, routeShape, routeProgress } = s.driverOnRoute;
  if (!route?.alternatives?.length || !routeShape || !driverMarkerVisible(s)) return null;
  return { route, progressMeters: routeProgress?.progressMeters };
}

/** Not above a walk card, where it would lie on the passenger's own marker. */
export const roadBadgeText = (s: RideState): string | null =>
  driverMarkerVisible(s) && navigationPhaseActive(s) && !s.routeEditMode && !s.walkCardHeightPx
    ? s.driverOnRoute.roadLabel
    : null;
