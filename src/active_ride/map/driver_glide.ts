import type { Feature } from 'geojson';
import { PERF_ACTIVE_RIDE_TARGET_FPS } from '../../core_api/build_guards';
import { startGlide } from '../../map_motion/glide';
import { isSameMotionCoordinate } from '../../map_motion/motion_timing';
import type { MapPoint, MapShape } from '../../platform/map.types';
import {
  interpolatePreparedPassengerRouteCoordinateAtProgress,
  type PreparedPassengerRouteGeometry,
} from '../../route_guidance/geometry/prepared_route';
import { firstBeyond, positionBetween } from '../../route_guidance/route_line';
import { lineString } from '../../route_guidance/route_result';
import { lerp } from '../../toolkit/numbers';
import { positionDistanceMeters } from '../../toolkit/points';
import { DRIVER_SNAP_CORRIDOR_M } from './rules/driver_motion';

export const ACTIVE_RIDE_FRAMES_PER_SECOND = PERF_ACTIVE_RIDE_TARGET_FPS ?? 30;
const PASSENGER_REMOTE_DRIVER_FRAME_INTERVAL_MS = Math.round(1000 / ACTIVE_RIDE_FRAMES_PER_SECOND);

/**
 * The map takes a line only whole. So each frame sends just the next one or two blocks of points with the car, and the
 * far rest is sent when the car enters a new block.
 */
const BLOCK_POINTS = 128;
const MOST_FAR_POINTS = 2000;

export const NO_SHAPE: MapShape = { type: 'FeatureCollection', features: [] };

/** Where the car is to be, and the line that it eats. */
export type DriverTarget = {
  coordinate: MapPoint;
  bearing: number;
  visible: boolean;
  motionIdentityKey: string;
  durationMs: number;
  route: PreparedPassengerRouteGeometry | null;
  progressMeters: number;
  /** The line isn't the car's way, however near it is. */
  isOffRoute?: boolean;
};

function buildPassengerPresentationShape(car: MapPoint | null, bearing: number, line: MapPoint[]): MapShape {
  const features: Feature[] = [];
  if (line.length >= 2) features.push({ type: 'Feature', properties: { kind: 'route' }, geometry: lineString(line) });
  if (car) {
    const geometry = { type: 'Point' as const, coordinates: car };
    features.push({ type: 'Feature', properties: { kind: 'marker', bearing }, geometry });
  }
  return { type: 'FeatureCollection', features };
}

/** Thinned, but with both its ends. */
function farShape(line: readonly MapPoint[], from: number): MapShape {
  const rest = line.slice(from);
  const step = Math.ceil(rest.length / MOST_FAR_POINTS);
  const kept = rest.filter((_, index) => index % step === 0 || index === rest.length - 1);
  return kept.length < 2 ? NO_SHAPE : { type: 'Feature', properties: {}, geometry: lineString(kept) };
}

const pointAt = (route: PreparedPassengerRouteGeometry | null, targetProgressMeters: number) =>
  interpolatePreparedPassengerRouteCoordinateAtProgress({ coordinates: route?.coordinates, targetProgressMeters });

/** Moves the car along its line, frame by frame, by handing shapes to the map. */
export function createDriverGlide(draw: { near(shape: MapShape): void; far(shape: MapShape): void }) {
  let last: DriverTarget | undefined;
  let shown: { coordinate: MapPoint; progressMeters: number } | undefined;
  let far: { route: DriverTarget['route']; from: number } | undefined;
  let stop = () => {};
  let rests = false;

  /** Without `beside` the car stands at the head of its line. */
  function present(
    { route, bearing, coordinate, visible }: DriverTarget,
    progressMeters: number,
    beside: MapPoint | null,
  ) {
    const head = pointAt(route, progressMeters);
    const line = route?.coordinates ?? [];
    const next = firstBeyond(route?.cumulativeDistancesMeters ?? [], progressMeters);
    const from = (Math.floor(next / BLOCK_POINTS) + 2) * BLOCK_POINTS;
    if (far?.route !== route || far.from !== from) {
      far = { route, from };
      draw.far(farShape(line, from));
    }
    shown = { coordinate: beside ?? head ?? coordinate, progressMeters };
    draw.near(
      buildPassengerPresentationShape(
        visible ? shown.coordinate : null,
        bearing,
        head ? [head, ...line.slice(next, from + 1)] : [],
      ),
    );
  }

  /** While nobody sees the map, nothing moves on it; then the car stands at once where it has come to. */
  function moveTo(target: DriverTarget, isSeen: boolean): void {
    stop();
    const isBack = rests && isSeen;
    rests = !isSeen;
    if (rests && last) return;
    const { coordinate, route, durationMs } = target;
    // A hidden car has only a stand-in for a position, which must not hold the real one back.
    const goesOn = last?.visible && last.motionIdentityKey === target.motionIdentityKey && last.route === route;
    const from = goesOn ? shown : undefined;
    last = target;
    const progress = Math.max(from?.progressMeters ?? 0, target.progressMeters);
    const onLine = pointAt(route, target.progressMeters);
    const isBeside =
      target.isOffRoute || !onLine || positionDistanceMeters(onLine, coordinate) > DRIVER_SNAP_CORRIDOR_M;
    if (!from || !target.visible || isBack || durationMs === 0 || isSameMotionCoordinate(from.coordinate, coordinate)) {
      present(target, progress, isBeside ? coordinate : null);
      return;
    }
    stop = startGlide(durationMs, PASSENGER_REMOTE_DRIVER_FRAME_INTERVAL_MS, (share) =>
      present(
        target,
        lerp(from.progressMeters, progress, share),
        isBeside ? positionBetween(from.coordinate, coordinate, share) : null,
      ),
    );
  }

  return { moveTo, stop: () => stop() };
}

export type DriverGlide = ReturnType<typeof createDriverGlide>;
