/*
 * Works out where things sit around the map of an active ride: the stacking order of its layers,
 * the heights of the floating controls and the camera stop that shows the whole route. Both
 * functions only compute values from their arguments. Missing or unusable numbers fall back to
 * defaults, so a caller may pass what it has before everything is measured.
 */
import type { MapPoint } from '../../platform/map.types';
import { numberOrNull } from '../../toolkit/lenient_values';
import { readPositions } from '../route_line';

export const ACTIVE_RIDE_MAP_OVERLAY_Z_INDEX = 60;
/** Above the overlay. */
export const ACTIVE_RIDE_BOTTOM_SHEET_Z_INDEX = 100;
export const ACTIVE_RIDE_BOTTOM_SHEET_POINTER_EVENTS = 'auto';

const CONTROLS_ABOVE_INSET_PX = 148;
const SMALLEST_INSET_PX = 12;
const OVERVIEW_MS = 650;

/** Where the controls over the map float, measured up from the bottom edge of the screen. */
export function resolveActiveRideFixedOverlayLayout(bottomInset: number | null | undefined) {
  // The inset is rounded before the minimum applies: 34.4 gives 34 and controls at 148 + 34 = 182,
  // while 0 or a missing inset gives 12 and controls at 160.
  const inset = Math.max(SMALLEST_INSET_PX, Math.round(numberOrNull(bottomInset) ?? 0));
  const controlsBottomPx = CONTROLS_ABOVE_INSET_PX + inset;
  return Object.freeze({
    controlsBottomPx,
    compassBottomPx: controlsBottomPx + 52,
    roadBadgeBottomPx: controlsBottomPx + 2,
  });
}

export type OverviewPadding = {
  paddingTop: number;
  paddingRight: number;
  paddingBottom: number;
  paddingLeft: number;
};

export type OverviewCameraStop = {
  bounds: { ne: MapPoint; sw: MapPoint };
  padding: OverviewPadding;
  heading: number;
  pitch: 0;
  animationMode: 'easeTo';
  animationDuration: number;
};

/** Frames the whole route and whatever else has to stay in view; null without a line. */
export function buildActiveRideRouteOverviewCameraStop({
  routeCoordinates,
  includeCoordinates,
  padding,
  compassMode,
  directionHeadingDegrees,
  animationDurationMs,
}: {
  routeCoordinates: readonly MapPoint[] | null | undefined;
  includeCoordinates?: readonly MapPoint[] | null;
  padding: OverviewPadding;
  compassMode: string;
  directionHeadingDegrees?: number | null;
  animationDurationMs?: number;
}): OverviewCameraStop | null {
  // The included points can widen the frame but can't stand in for a route of fewer than two
  // points.
  const line = readPositions(routeCoordinates);
  if (line.length < 2) return null;
  // Each corner starts at the opposite extreme, so the first point replaces both.
  const ne: MapPoint = [-180, -90];
  const sw: MapPoint = [180, 90];
  for (const [lon, lat] of [...line, ...readPositions(includeCoordinates)]) {
    ne[0] = Math.max(ne[0], lon);
    ne[1] = Math.max(ne[1], lat);
    sw[0] = Math.min(sw[0], lon);
    sw[1] = Math.min(sw[1], lat);
  }
  // The map turns with the direction only in this mode; otherwise north stays up.
  const heading = compassMode === 'follow_heading' ? (numberOrNull(directionHeadingDegrees) ?? 0) : 0;
  // The remainder is taken twice because it keeps the sign in JavaScript: -90 stays -90, then
  // becomes 270 once 360 is added.
  return {
    bounds: { ne, sw },
    padding: {
      paddingTop: wholeOrZero(padding.paddingTop),
      paddingRight: wholeOrZero(padding.paddingRight),
      paddingBottom: wholeOrZero(padding.paddingBottom),
      paddingLeft: wholeOrZero(padding.paddingLeft),
    },
    heading: ((heading % 360) + 360) % 360,
    pitch: 0,
    animationMode: 'easeTo',
    animationDuration: wholeOrZero(numberOrNull(animationDurationMs) ?? OVERVIEW_MS),
  };
}

/**
 * Padding and duration end up as whole numbers from zero up: 80.6 becomes 81, and -4 and NaN
 * become 0.
 */
const wholeOrZero = (value: number) => Math.max(0, Math.round(numberOrNull(value) ?? 0));
