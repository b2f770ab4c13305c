/*
 * Works out where the passenger's map draws the driver's car and whether it may glide there. The
 * identity builder names one continuous motion by driver, ride, map and route, and the frame
 * resolver puts each fix on the route line and returns a lock that the caller passes back with the
 * next fix. The duration resolver then gives the glide its time, or zero when the motion's name is
 * new or the frame asks for a jump. Nothing is kept here between calls, so both memories belong to
 * the caller.
 */
import { resolveConfirmedVehicleRouteProgress } from '../../../map_motion/confirmed_progress';
import { buildActiveNavigationMotionIdentity } from '../../../map_motion/motion_timing';
import type { MapPoint } from '../../../platform/map.types';
import {
  computePassengerRouteProgressMeters,
  interpolatePreparedPassengerRouteCoordinateAtProgress,
  type RouteCoordinates,
} from '../../../route_guidance/geometry/prepared_route';
import { trimmed } from '../../../toolkit/lenient_values';
import { fromMapPoint } from '../../../toolkit/points';

export const PASSENGER_REMOTE_DRIVER_CONFIRMED_ENDPOINT_INTERVAL_MS = 2000;
/** A car this near to its route is drawn on it. */
export const DRIVER_SNAP_CORRIDOR_M = 65;
const DRIVER_VISUAL_MAX_STEP_M = 70;

type MaybeText = string | null | undefined;

type RouteNames = { routeRevision: MaybeText; routeSourceRevision: MaybeText; routeSourceIdentity: MaybeText };

/**
 * Before the car sets out and while it waits, the phase itself stands in for a route, so a motion
 * can be named without one. Phases outside these four yield an empty part, which empties the whole
 * identity.
 */
function routePart(phase: string, route: RouteNames): string {
  if (phase === 'driver_assigned' || phase === 'waiting') return `route-not-required:${phase}`;
  if (phase !== 'driver_arriving' && phase !== 'in_progress') return '';
  const [revision, identity] = [trimmed(route.routeRevision), trimmed(route.routeSourceIdentity)];
  // Both revisions must agree, so a shown route of revision 2 under a ride of revision 3 gives no
  // name.
  return revision && identity && revision === trimmed(route.routeSourceRevision) ? `${revision}:${identity}` : '';
}

/** Empty while the map has no style, or shows a route that lags behind the ride's. */
export function buildPassengerRemoteDriverMotionIdentity(
  motion: RouteNames & {
    driverActorId: MaybeText;
    rideId: MaybeText;
    phase: string;
    mapViewEpoch: number;
    mapStyleEpoch: number;
  },
): string {
  const { mapViewEpoch, mapStyleEpoch } = motion;
  const [actorId, rideId] = [trimmed(motion.driverActorId), trimmed(motion.rideId)];
  const routeRevision = routePart(motion.phase, motion);
  if (!actorId || !rideId || !routeRevision || mapViewEpoch <= 0 || mapStyleEpoch <= 0) return '';
  const mapEpoch = `${mapViewEpoch}:${mapStyleEpoch}`;
  return buildActiveNavigationMotionIdentity({ role: 'passenger', actorId, rideId, mapEpoch, routeRevision });
}

export type DriverVisualRouteLock = {
  coordinate: MapPoint;
  progressMeters: number;
  routeIdentityKey: string;
  sourceTimestampMs: number | null;
};

export type DriverVisualRouteFrame = {
  coordinate: MapPoint;
  /** Hand it back as `previous` with the next fix. */
  lock: DriverVisualRouteLock | null;
  forceImmediatePresentation: boolean;
};

/** Where the car is drawn: on its line while it is near it, and from one fix to the next only forwards. */
export function resolvePassengerDriverVisualRouteFrame(fix: {
  driverCoordinate: MapPoint;
  driverSourceTimestampMs: number | null | undefined;
  routeCoordinates: RouteCoordinates;
  routeIdentityKey: string;
  previous: DriverVisualRouteLock | null;
}): DriverVisualRouteFrame {
  const { driverCoordinate, routeCoordinates: coordinates, routeIdentityKey } = fix;
  const onLine = computePassengerRouteProgressMeters({ coordinates, driverLocation: fromMapPoint(driverCoordinate) });
  // Without a key, a usable line or a near enough fix, the raw position is shown and the lock
  // dropped, so the next fix on the line starts afresh.
  if (!routeIdentityKey || !onLine || onLine.snapDistanceMeters > DRIVER_SNAP_CORRIDOR_M) {
    return { coordinate: driverCoordinate, lock: null, forceImmediatePresentation: true };
  }
  // A timestamp of 0 counts as unknown, like a missing one.
  const sourceTimestampMs = fix.driverSourceTimestampMs || null;
  // Progress is measured along one particular line, so a lock from another route can't be compared
  // with this fix.
  const previous = fix.previous?.routeIdentityKey === routeIdentityKey ? fix.previous : null;
  const elapsedMs =
    sourceTimestampMs && previous?.sourceTimestampMs ? sourceTimestampMs - previous.sourceTimestampMs : 0;
  // Only a newer fix is held to the step limit. From 100 m, a fix at 400 m one second later is
  // drawn at 170 m, and three seconds later at 310 m. Without a later timestamp the observed
  // progress is taken as it is.
  const progressMeters =
    previous && elapsedMs > 0
      ? resolveConfirmedVehicleRouteProgress({
          previousProgressMeters: previous.progressMeters,
          observedProgressMeters: onLine.progressMeters,
          elapsedSeconds: elapsedMs / 1000,
          visualMaxStepMeters: DRIVER_VISUAL_MAX_STEP_M,
        })
      : onLine.progressMeters;
  // The drawn point comes from the limited progress; the snapped fix serves only when the line
  // yields no point there.
  const coordinate =
    interpolatePreparedPassengerRouteCoordinateAtProgress({ coordinates, targetProgressMeters: progressMeters }) ??
    onLine.snappedCoordinate;
  return {
    coordinate,
    lock: { coordinate, progressMeters, routeIdentityKey, sourceTimestampMs },
    forceImmediatePresentation: !previous,
  };
}

export type DriverPresentationDurationState = { motionIdentityKey: string };

/** The first position of a motion has nothing to glide from. */
export function resolvePassengerConfirmedPresentationDuration(move: {
  baseDurationMs: number;
  forceImmediatePresentation: boolean;
  motionIdentityKey: string;
  previous: DriverPresentationDurationState | null;
}): { durationMs: number; state: DriverPresentationDurationState } {
  const { motionIdentityKey } = move;
  const glides = !move.forceImmediatePresentation && move.previous?.motionIdentityKey === motionIdentityKey;
  return { durationMs: glides ? move.baseDurationMs : 0, state: { motionIdentityKey } };
}
