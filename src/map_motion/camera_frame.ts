/*
 * Works out the zoom, pitch and padding of the navigation camera from the route, the vehicle and
 * the coming maneuvers. `resolveNavigationCameraFrame` fixes the vehicle's place on the screen,
 * lets `resolveReach` decide how much road matters, cuts that stretch out of the route and
 * searches for the largest zoom at which its points stay clear of the overlays. The route must
 * have gone through `prepareNavigationCameraRoute` beforehand, since the later steps rely on its
 * checks. The viewport profile at the end is a separate calculation that uses only distances to a
 * maneuver.
 */
import type { MapPoint } from '../platform/map.types';
import { firstBeyond } from '../route_guidance/route_line';
import type { RouteManeuver } from '../route_guidance/route_result';
import { clamp } from '../toolkit/numbers';
import { focalPoint, type NavigationCameraInsets, planeOffset, projectionOf } from './camera_projection';

/**
 * Both lists run in parallel: entry i of the distances belongs to point i, starts at 0 and never
 * falls.
 */
export type NavigationCameraRoute = { coordinates: readonly MapPoint[]; cumulativeDistancesMeters: readonly number[] };

/** The map's size, and what overlays take of it at each edge. */
export type NavigationCameraViewport = {
  width: number;
  height: number;
  top: number;
  bottom: number;
  left?: number;
  right?: number;
};

type Maneuver = Pick<RouteManeuver, 'beginShapeIndex' | 'endShapeIndex' | 'maneuverType'>;

export type NavigationCameraFrameInput = {
  route: NavigationCameraRoute | null | undefined;
  viewport: NavigationCameraViewport;
  /**
   * Measured from the start of the route, on the same scale as its cumulative distances.
   */
  progressMeters: number | null | undefined;
  vehicle: MapPoint;
  /**
   * Must be finite even with `northUp`, which otherwise ignores it.
   */
  bearing: number;
  northUp?: boolean;
  speedMps?: number | null;
  nextManeuver?: Maneuver | null;
  followingManeuver?: Maneuver | null;
  padding: NavigationCameraInsets;
  paddingScale?: number;
};

export type NavigationCameraFrame = {
  zoomLevel: number;
  pitchDeg: number;
  /** Puts the vehicle at the focal point, once it is multiplied by `paddingScale`. */
  padding: NavigationCameraInsets;
  /**
   * Measured from the start of the route, not from the vehicle.
   */
  framedThroughMeters: number;
  points: MapPoint[];
};

export type NavigationManeuverViewportProfile = { topMinimum: number; topExtra: number; bottom: number; side: number };

/**
 * The latitude at which the square Web Mercator map ends.
 */
const MERCATOR_LATITUDE_LIMIT = 85.05112878;
const SAFE_MARGIN_PX = 24;
const SMALLEST_SAFE = { width: 120, height: 96 };
const FOCUS_MARGIN_PX = 32;
const LOOK_AHEAD = { seconds: 8, usualSpeedMps: 15, leastM: 120, mostM: 450 };
/**
 * A maneuver still counts as the next one until the vehicle is more than this far past its
 * beginning.
 */
const PASSED_TOLERANCE_M = 10;
const CHAINED_WITHIN_M = 75;
const REACH_PAST_M = 70;
const REACH_PAST_NEAR_TURN_M = 25;
const NEAR_TURN_M = 80;
const FLATTENS_WITHIN_M = 180;
const FOCUS_BLEND_M = 70;
const STEEPEST_PITCH_DEG = 45;
const ZOOM_SEARCH = { highest: 20, halvings: 24, stepsPerLevel: 20 };

/** Valhalla's numbers for turns, ramps, exits, forks and merges to one side. */
const TURN_TYPES = [9, 10, 11, 14, 15, 16, 18, 19, 20, 21, 23, 24, 25, 37, 38];
const ENTER_ROUNDABOUT = 26;
const EXIT_ROUNDABOUT = 27;

/**
 * Goes from 0 to 1 with a slope of zero at both ends, so blends start and stop without a jerk; 0.5
 * stays 0.5.
 */
function smoothStep(value: number): number {
  const share = clamp(value, 0, 1);
  return share * share * (3 - 2 * share);
}

const isOnMap = ([lon, lat]: MapPoint) => Math.abs(lon) <= 180 && Math.abs(lat) <= MERCATOR_LATITUDE_LIMIT;
/**
 * Also turns away NaN and infinity, not just negative numbers.
 */
const isSize = (value: number) => Number.isFinite(value) && value >= 0;

/** Reads the whole line: prepare it once for a route, not for each position. */
export function prepareNavigationCameraRoute(
  coordinates: readonly MapPoint[] | null | undefined,
  distances: readonly number[] | null | undefined,
): NavigationCameraRoute | null {
  // Empty lists, single points and routes without length end here, as the last distance must be
  // above 0.
  if (!coordinates || distances?.length !== coordinates.length || distances[0] !== 0 || !distances.at(-1)) return null;
  // Equal neighbours are allowed, so repeated points pass.
  const rises = distances.every((distance, index) => isSize(distance) && distance >= (distances[index - 1] ?? 0));
  return rises && coordinates.every(isOnMap) ? { coordinates, cumulativeDistancesMeters: distances } : null;
}

/** The route between two distances along it; each end goes the short way round the globe. */
function stretchOf({ coordinates, cumulativeDistancesMeters: along }: NavigationCameraRoute, from: number, to: number) {
  // Brings a longitude into -180 up to, but not including, 180: 190 becomes -170. Applied to a
  // difference, it gives the short way round.
  const wrap = (degrees: number) => ((degrees + 540) % 360) - 180;
  const pointAt = (meters: number): MapPoint[] => {
    const next = Math.min(firstBeyond(along, meters), along.length - 1);
    const [a, b, start = 0, end = 0] = [coordinates[next - 1], coordinates[next], along[next - 1], along[next]];
    if (!a || !b) return [];
    // Two points at the same distance would otherwise divide by zero.
    const share = end > start ? clamp((meters - start) / (end - start), 0, 1) : 0;
    return [[wrap(a[0] + wrap(b[0] - a[0]) * share), a[1] + (b[1] - a[1]) * share]];
  };
  return [...pointAt(from), ...coordinates.slice(firstBeyond(along, from), firstBeyond(along, to)), ...pointAt(to)];
}

function placeManeuver(along: readonly number[], maneuver: Maneuver | null | undefined) {
  // A missing index reads position -1, which is undefined, so it ends like an index beyond the
  // line: no maneuver.
  const begin = along[maneuver?.beginShapeIndex ?? -1];
  if (!maneuver || begin === undefined) return null;
  const type = Number(maneuver.maneuverType);
  const end = along[maneuver.endShapeIndex ?? -1];
  // A roundabout is over only where it is left.
  return { type, begin, anchor: type === ENTER_ROUNDABOUT ? (end ?? begin) : begin };
}

/** How far along the route the frame reaches, and how steeply the camera looks at it. */
function resolveReach(along: readonly number[], progress: number, input: NavigationCameraFrameInput) {
  const total = along.at(-1) ?? 0;
  const speed = input.speedMps != null && Number.isFinite(input.speedMps) ? input.speedMps : LOOK_AHEAD.usualSpeedMps;
  // 10 m/s gives 80 m, raised to 120; 30 m/s gives 240 m; 100 m/s gives 800 m, cut to 450.
  const lookAhead = clamp(speed * LOOK_AHEAD.seconds, LOOK_AHEAD.leastM, LOOK_AHEAD.mostM);
  const placed = placeManeuver(along, input.nextManeuver);
  const next = placed && placed.begin >= progress - PASSED_TOLERANCE_M ? placed : null;
  // Without a next maneuver the end of the route takes its place, so the camera flattens towards
  // the destination as well.
  const distance = Math.max(0, (next?.begin ?? total) - progress);
  const following = placeManeuver(along, input.followingManeuver);
  // Measured from the anchor, so after a roundabout the 75 m count from its exit.
  const isChained =
    next && following && following.begin > next.begin && following.begin - next.anchor <= CHAINED_WITHIN_M;

  // 0 up to 80 m before the maneuver, 1 from 180 m on; at 150 m it is 0.784, which makes `past`
  // 60.28 m for a single turn.
  const awayFromTurn = smoothStep((distance - NEAR_TURN_M) / (FLATTENS_WITHIN_M - NEAR_TURN_M));
  const past =
    next && !isChained && TURN_TYPES.includes(next.type)
      ? REACH_PAST_NEAR_TURN_M + (REACH_PAST_M - REACH_PAST_NEAR_TURN_M) * awayFromTurn
      : REACH_PAST_M;
  const base = Math.min(total, progress + Math.min(lookAhead, distance + past));
  // The maneuver with some road after it, and for a chained pair also 70 m past the second one.
  // Turns at 40 and 110 m therefore give 180 m.
  const target = Math.min(
    total,
    Math.max(next ? Math.max(next.begin, next.anchor) + past : base, isChained ? following.anchor + REACH_PAST_M : 0),
  );
  // Blends the reach from `base` to `target` over the last 70 m before the maneuver comes within
  // the look-ahead, so the zoom doesn't jump. A roundabout exit has full focus from any distance.
  const focus = next?.type === EXIT_ROUNDABOUT ? 1 : smoothStep((lookAhead + FOCUS_BLEND_M - distance) / FOCUS_BLEND_M);
  const flattened = next?.type === ENTER_ROUNDABOUT || next?.type === EXIT_ROUNDABOUT ? focus : 0;
  // Up to 10 m past a maneuver the target can lie short of `base`; the inner maximum keeps the
  // reach from shrinking then.
  return {
    framedThroughMeters: base + Math.max(0, target - base) * focus,
    pitchDeg: input.northUp ? 0 : STEEPEST_PITCH_DEG * smoothStep(distance / FLATTENS_WITHIN_M) * (1 - flattened),
  };
}

/**
 * The halving needs a test that, once it fails at some zoom, fails at all higher ones. Null means
 * that not even zoom 0 fits.
 */
function largestZoom(fits: (zoomLevel: number) => boolean): number | null {
  if (!fits(0)) return null;
  let [low, high] = [0, ZOOM_SEARCH.highest];
  for (let round = 0; round < ZOOM_SEARCH.halvings; round++) {
    const middle = (low + high) / 2;
    if (fits(middle)) low = middle;
    else high = middle;
  }
  // Rounds down, because `low` is known to fit and rounding up could push a point under an
  // overlay. The upper bound itself isn't tried, so the result is at most 19.95.
  return Math.floor(low * ZOOM_SEARCH.stepsPerLevel) / ZOOM_SEARCH.stepsPerLevel;
}

/** The closest view that shows the vehicle and the stretch ahead that matters between the overlays; null without room. */
export function resolveNavigationCameraFrame(input: NavigationCameraFrameInput): NavigationCameraFrame | null {
  const { route, progressMeters: progress, vehicle, paddingScale = 1 } = input;
  const { width, height, top, bottom, left = 0, right = 0 } = input.viewport;
  if (!route || progress == null || progress > (route.cumulativeDistancesMeters.at(-1) ?? 0)) return null;
  const sizes = [progress, width, height, top, bottom, left, right, paddingScale, ...Object.values(input.padding)];
  // A scale of 0 must stop here, as the padding is divided by it below.
  if (!sizes.every(isSize) || paddingScale === 0 || !isOnMap(vehicle) || !Number.isFinite(input.bearing)) return null;

  const safe = {
    left: left + SAFE_MARGIN_PX,
    right: width - right - SAFE_MARGIN_PX,
    top: top + SAFE_MARGIN_PX,
    bottom: height - bottom - SAFE_MARGIN_PX,
  };
  // The minimum size also leaves room for the focus margins, so the lower limit of each clamp
  // below stays under its upper one.
  if (safe.right - safe.left < SMALLEST_SAFE.width || safe.bottom - safe.top < SMALLEST_SAFE.height) return null;
  const asked = focalPoint({ width, height, padding: input.padding, paddingScale });
  const toRight = 2 * clamp(asked.x, safe.left + FOCUS_MARGIN_PX, safe.right - FOCUS_MARGIN_PX) - width;
  // A padding moves the focal point by half its size, hence the doubling. With a height of 800 and
  // a lowest focus of 544 this gives 288, a top padding of 288 at scale 1 or 144 at scale 2.
  const toBottom = 2 * clamp(asked.y, safe.top + FOCUS_MARGIN_PX, safe.bottom - FOCUS_MARGIN_PX) - height;
  // Of two opposite sides at most one gets a padding; the other has a negative shift and becomes
  // 0.
  const inset = (shift: number) => Math.max(0, shift) / paddingScale;
  const padding = {
    paddingTop: inset(toBottom),
    paddingRight: inset(-toRight),
    paddingBottom: inset(-toBottom),
    paddingLeft: inset(toRight),
  };

  const { framedThroughMeters, pitchDeg } = resolveReach(route.cumulativeDistancesMeters, progress, input);
  // The vehicle is added on its own, since its position may lie beside the route.
  const points = [vehicle, ...stretchOf(route, progress, framedThroughMeters)];
  const offsets = points.map((point) => planeOffset(point, vehicle, input.northUp ? 0 : input.bearing));
  // Uses the corrected padding, not the one asked for, so the zoom is searched for the view that
  // is returned.
  const project = projectionOf({ pitchDeg, width, height, padding, paddingScale });
  const zoomLevel = largestZoom((zoom) =>
    offsets.every((offset) => {
      const at = project(offset, zoom);
      // A point that can't be projected counts as not fitting.
      return at !== null && at[0] >= safe.left && at[0] <= safe.right && at[1] >= safe.top && at[1] <= safe.bottom;
    }),
  );
  return zoomLevel === null ? null : { zoomLevel, pitchDeg, padding, framedThroughMeters, points };
}

/** Far from a maneuver the vehicle sits low, with much road ahead; near one it rises so that the turn shows around it. */
export function resolveNavigationManeuverViewportProfile({
  closestAheadMeters: distance,
  closeTurnMeters,
  mediumTurnMeters,
}: {
  closestAheadMeters: number | null | undefined;
  closeTurnMeters: number;
  mediumTurnMeters: number;
}): NavigationManeuverViewportProfile {
  // Serves as the length of both blends: with 80 and 180 m the margins change between 80 and 280 m
  // and are constant outside.
  const span = mediumTurnMeters - closeTurnMeters;
  const blend = (far: number, medium: number, close: number) => {
    // An unknown or negative distance, or limits in the wrong order, gives the far margins.
    if (distance == null || !isSize(distance) || !(span > 0)) return far;
    // At 130 m the share is 0.5, so `topMinimum` is 315 + 45 * 0.5 = 337.5.
    return distance > mediumTurnMeters
      ? medium + (far - medium) * smoothStep((distance - mediumTurnMeters) / span)
      : close + (medium - close) * smoothStep((distance - closeTurnMeters) / span);
  };
  return {
    topMinimum: blend(520, 360, 315),
    topExtra: blend(255, 140, 100),
    bottom: blend(82, 180, 215),
    side: blend(42, 52, 64),
  };
}
