/*
 * Works out how the map camera follows the car during navigation: centre, zoom, pitch, heading and
 * padding. Small derived values come first (the prepared route, the heading under the car, the
 * free part of the screen) and meet in selectFollowCamera, which hands them to
 * resolveNavigationCameraFrame. While there is no frame, fixed zoom and pitch stand in. The car
 * and its guide route are read from driverOnRoute, one record, so the centre and the route
 * distances belong to the same placing of the car.
 */
import {
  prepareNavigationCameraRoute,
  resolveNavigationCameraFrame,
  resolveNavigationManeuverViewportProfile,
} from '../../map_motion/camera_frame';
import type { NavigationCameraInsets } from '../../map_motion/camera_projection';
import {
  ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_M,
  ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_M,
  ACTIVE_NAVIGATION_FOLLOW_ZOOM_LEVEL,
} from '../../map_motion/motion_timing';
import { computePassengerNavigationClosestAheadMeters } from '../../route_guidance/geometry/line_ahead';
import {
  computePassengerRouteProgressMeters,
  preparePassengerRouteGeometry,
} from '../../route_guidance/geometry/prepared_route';
import { computePassengerRouteFollowHeadingDegrees } from '../../route_guidance/geometry/route_bearing';
import { clamp } from '../../toolkit/numbers';
import { mapBottomInsetPx } from '../layout';
import { derived, type RideState } from '../ride_state';
import { navigationPhaseActive } from '../selectors';
import { selectReportedSpeedMps } from './driver_on_route';
import type { DriverOnRoute } from './route_state';

/**
 * Used only while no frame could be worked out and the map isn't north up.
 */
const FOLLOW_PITCH_DEG = 45;
const CAR_RAISED_PX = 126;
const BELOW_BANNER_PX = 12;
const NO_PADDING: NavigationCameraInsets = { paddingTop: 0, paddingRight: 0, paddingBottom: 0, paddingLeft: 0 };

const onLine = ({ guide, point }: DriverOnRoute) => ({
  coordinates: guide?.geometry.coordinates,
  driverLocation: point,
});

/**
 * Without a guide route the geometry is absent, and the optional chaining passes undefined on
 * instead of failing.
 */
const cameraRoute = derived(
  (s) => [preparePassengerRouteGeometry(s.driverOnRoute.guide?.geometry.coordinates)],
  (geometry) => prepareNavigationCameraRoute(geometry?.coordinates, geometry?.cumulativeDistancesMeters),
);

/** The direction of the route under the car. */
export const selectRouteHeading = derived(
  (s) => [navigationPhaseActive(s) ? s.driverOnRoute : null],
  (driver) => driver && computePassengerRouteFollowHeadingDegrees(onLine(driver)),
);

/** The arrow points up while the map itself turns with the car. */
export const selectMarkerRotation = (s: RideState): number =>
  navigationPhaseActive(s) && s.compassMode === 'follow_heading' && !s.routeOverviewActive
    ? 0
    : s.remoteDriverPresentation.bearing;

/**
 * The inputs and the parameters below match by position, so the order of both lists must change
 * together.
 */
const viewport = derived(
  (s) => [s.rootLayout, s.topInset + s.navigationBannerHeightPx, mapBottomInsetPx(s), s.windowHeight, s.fontScale],
  (size, bannerBottom, bottom, windowHeight, fontScale) => ({ size, bannerBottom, bottom, windowHeight, fontScale }),
);

type Viewport = ReturnType<typeof viewport>;

/**
 * Room kept free around the car, chosen by how near the next turn is. With a top of 200 the top
 * padding is 200 - 126 = 74; with a top of 100 it stops at 0. The upper limit is the window height
 * but at least 320, so a window height of 0 doesn't squeeze the padding away.
 */
function followPadding(driver: DriverOnRoute, { bannerBottom, bottom, windowHeight }: Viewport) {
  const profile = resolveNavigationManeuverViewportProfile({
    closestAheadMeters: computePassengerNavigationClosestAheadMeters({
      ...onLine(driver),
      nextManeuverDistanceMeters: driver.upcoming?.distanceAheadMeters,
    }),
    closeTurnMeters: ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_M,
    mediumTurnMeters: ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_M,
  });
  // The larger value wins: a tall banner pushes the top down, a short one leaves the profile's
  // minimum.
  const top = Math.max(profile.topMinimum, bannerBottom + profile.topExtra);
  return {
    paddingTop: Math.round(clamp(top - CAR_RAISED_PX, 0, Math.max(320, windowHeight))),
    paddingRight: profile.side,
    paddingBottom: Math.max(profile.bottom, bottom),
    paddingLeft: profile.side,
  };
}

const scaled = (padding: NavigationCameraInsets, scale: number): NavigationCameraInsets => ({
  paddingTop: padding.paddingTop * scale,
  paddingRight: padding.paddingRight * scale,
  paddingBottom: padding.paddingBottom * scale,
  paddingLeft: padding.paddingLeft * scale,
});

/** How the camera looks at the car while it follows it; null when it doesn't. The padding is in points. */
export const selectFollowCamera = derived(
  (s) => [
    navigationPhaseActive(s) && s.cameraMode === 'follow' ? s.driverOnRoute : null,
    s.compassMode === 'north_up',
    selectRouteHeading(s) ?? s.remoteDriverPresentation.bearing,
    selectReportedSpeedMps(s),
    cameraRoute(s),
    viewport(s),
  ],
  (driver, northUp, bearing, speedMps, route, view) => {
    if (!driver) return null;
    // North up drops the padding here and sets pitch and heading to 0 below, so the three must
    // stay in step.
    const padding = northUp ? NO_PADDING : followPadding(driver, view);
    const { upcoming } = driver;
    const maneuvers = driver.guide?.maneuvers ?? [];
    // No frame is asked for until the root layout has a size. The maneuver after next is found by
    // object identity, one place further in the guide's list; after the last one it is undefined.
    const frame =
      view.size &&
      resolveNavigationCameraFrame({
        route,
        progressMeters: computePassengerRouteProgressMeters(onLine(driver))?.progressMeters,
        vehicle: driver.coordinate,
        bearing,
        speedMps,
        northUp,
        nextManeuver: upcoming?.maneuver,
        followingManeuver: upcoming && maneuvers[maneuvers.indexOf(upcoming.maneuver) + 1],
        viewport: { ...view.size, top: view.bannerBottom + BELOW_BANNER_PX, bottom: view.bottom },
        padding,
        paddingScale: view.fontScale,
      });
    // The frame's padding is multiplied by the font scale: 40 at a scale of 1.5 becomes 60. The
    // fallback padding is used as it is.
    return {
      center: driver.coordinate,
      zoom: frame?.zoomLevel ?? ACTIVE_NAVIGATION_FOLLOW_ZOOM_LEVEL,
      pitch: northUp ? 0 : (frame?.pitchDeg ?? FOLLOW_PITCH_DEG),
      heading: northUp ? 0 : bearing,
      padding: frame ? scaled(frame.padding, view.fontScale) : padding,
    };
  },
);
