import { toMapInsets } from '../../../map_motion/camera_projection';
import { buildPassengerRemainingRouteCoordinates } from '../../../route_guidance/geometry/line_ahead';
import {
  buildActiveRideRouteOverviewCameraStop,
  resolveActiveRideFixedOverlayLayout,
} from '../../../route_guidance/presentation/active_map_layout';
import { toMapPoint } from '../../../toolkit/points';
import { type ActiveRide, whenever } from '../../active_ride';
import { mapBottomInsetPx, mapControlsInsetPx } from '../../layout';
import { runtimeRouteTarget } from '../../places';
import { derived, type RideState } from '../../ride_state';
import { selectRouteHeading } from '../../route/follow_camera';
import { selectLineIdentity, selectRouteControlsShown } from '../../route/shown_route';
import { NO_POINT_MOVE } from '../../route_edit/route_edit_state';
import {
  cameraMoveMs,
  centerCameraOnEditPoint,
  commandCamera,
  endRouteOverview,
  resumeCamera,
  setCameraMode,
} from './modes';

/** The road's name is 32 px high, and half the car stands out over the frame's edge. */
const ROAD_BADGE_AND_CAR_PX = 46;

function remainingRoute(s: RideState) {
  if (!selectRouteControlsShown(s)) return null;
  const { route, routeShape, point: driverLocation } = s.driverOnRoute;
  const ahead = buildPassengerRemainingRouteCoordinates({ coordinates: route?.geometry.coordinates, driverLocation });
  return ahead ?? routeShape?.geometry.coordinates ?? null;
}

export function openRouteOverview(ride: ActiveRide): void {
  const s = ride.get();
  const overviewRouteCoordinates = remainingRoute(s);
  if (!overviewRouteCoordinates || !s.cameraReady) return;
  setCameraMode(ride, 'free');
  ride.set({ ...NO_POINT_MOVE, overviewRouteCoordinates, routeOverviewActive: true, compassMode: 'north_up' });
}

export function leaveRouteOverview(ride: ActiveRide): void {
  const { routeEditPoint } = ride.get();
  endRouteOverview(ride);
  if (routeEditPoint) centerCameraOnEditPoint(ride, routeEditPoint);
  else resumeCamera(ride);
}

export function toggleOverviewCompass(ride: ActiveRide): void {
  const { routeOverviewActive, compassMode } = ride.get();
  if (!routeOverviewActive) return;
  ride.set({ ...NO_POINT_MOVE, compassMode: compassMode === 'north_up' ? 'follow_heading' : 'north_up' });
}

function takeNewRoute(ride: ActiveRide): void {
  if (!ride.get().routeOverviewActive) return;
  const overviewRouteCoordinates = remainingRoute(ride.get());
  if (overviewRouteCoordinates) ride.set({ overviewRouteCoordinates });
  else leaveRouteOverview(ride);
}

/** Whole degrees, so that a straight street doesn't frame the route again with each position. */
const overviewHeading = (s: RideState) =>
  s.routeOverviewActive && s.compassMode === 'follow_heading'
    ? Math.round(selectRouteHeading(s) ?? s.remoteDriverPresentation.bearing)
    : null;

/** The route mostly begins at the bottom, where the road's name would lie on the car. */
function overviewBottomPx(s: RideState): number {
  const { roadBadgeBottomPx } = resolveActiveRideFixedOverlayLayout(mapControlsInsetPx(s));
  return Math.max(mapBottomInsetPx(s), roadBadgeBottomPx + ROAD_BADGE_AND_CAR_PX);
}

const overviewStop = derived(
  (s) => [
    s.overviewRouteCoordinates,
    runtimeRouteTarget(s)?.point,
    s.compassMode,
    overviewHeading(s),
    s.topInset + 12 + s.navigationBannerHeightPx + 12,
    overviewBottomPx(s),
  ],
  (routeCoordinates, target, compassMode, directionHeadingDegrees, paddingTop, paddingBottom) =>
    buildActiveRideRouteOverviewCameraStop({
      routeCoordinates,
      includeCoordinates: target && [toMapPoint(target)],
      padding: { paddingTop, paddingRight: 56, paddingBottom, paddingLeft: 20 },
      compassMode,
      directionHeadingDegrees,
    }),
);

function frameOverview(ride: ActiveRide): void {
  const stop = overviewStop(ride.get());
  // A finger that chooses a place would lose the map to the next turn of the car.
  if (!stop || ride.get().routeEditPointMoves) return;
  const { bounds, padding, animationDuration, heading, pitch } = stop;
  commandCamera(ride, (camera) =>
    camera.fitBounds(bounds.ne, bounds.sw, toMapInsets(padding), cameraMoveMs(ride, animationDuration), {
      heading,
      pitch,
    }),
  );
}

export const overviewReactions = [
  whenever((s) => [selectLineIdentity(s), selectRouteControlsShown(s)], takeNewRoute),
  whenever((s) => [overviewStop(s)], frameOverview),
];
