/*
 * Logs three JSON lines to the console every two seconds: the driver's reported position, the
 * drawn position of the car and the state of the map. The three are built from one state and share
 * the same ride, leg and revision fields, so they can be matched with each other. Nothing is
 * written unless the channel is "production".
 */
import { clock } from '../../platform/clock';
import { fieldsOf, numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { toMapPoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import { activePassengerStop, runtimeRouteTarget } from '../places';
import type { RideState } from '../ride_state';
import { driverMarkerVisible } from '../room/presence';
import { navigationPhaseActive } from '../selectors';
import { selectActiveRouteSource } from './shown_route';

/** The lanes hold exact positions. Only a build made for measuring sets this to "production". */
const PERF_BUILD_CHANNEL: string = 'local_perf';
const LANES_MS = 2000;

/**
 * Kept for the module, not for a ride: the numbers begin at 1 and run on when the lanes are
 * started again.
 */
const sequences = { STABLE_ACCEPTED_LOCATION: 0, VISUAL_MARKER_COORDINATE: 0, RENDER_FRAME_CAMERA_STATE: 0 };

/**
 * Both clocks are written: the monotonic one, rounded to three decimals (1234.56789 becomes
 * 1234.568), and the wall time as an ISO string.
 */
function emitPerfSynchronousNavigationLane(lane: keyof typeof sequences, payload: object): void {
  const line = {
    schemaVersion: 1,
    lane,
    sequence: ++sequences[lane],
    monotonicMs: Math.round(clock.monotonic() * 1000) / 1000,
    wallTimestamp: new Date(clock.now()).toISOString(),
    payload,
  };
  console.info(`[VESK_SYNC_LANE]${JSON.stringify(line)}`);
}

function activeLegId(s: RideState): string | null {
  const record = fieldsOf(s.rideRecord);
  const holders = [record, fieldsOf(record.active_route), fieldsOf(record.navigation)];
  // The first holder whose id isn't null or undefined decides; the later ones are then not looked
  // at, even if its text is blank.
  const stated = trimmed(holders.find((holder) => holder.active_leg_id != null)?.active_leg_id);
  const kind = runtimeRouteTarget(s)?.kind;
  if (stated || !kind || !s.screenRideId) return stated || null;
  // Builds an id when none is stated: ride r1 with stop s2 gives "r1:stop:s2", a pickup gives
  // "r1:pickup", and a stop without an id gives "r1:stop".
  const stopId = kind === 'stop' && activePassengerStop(s)?.id;
  return `${s.screenRideId}:${stopId ? `stop:${stopId}` : kind}`;
}

function routeRevision(s: RideState): string | null {
  const record = fieldsOf(s.rideRecord);
  const stated =
    record.route_revision ??
    record.active_route_revision ??
    fieldsOf(record.active_route).route_revision ??
    fieldsOf(record.active_route_continuity).route_revision;
  // Without a ride id the result is null, even if a revision is stated. Otherwise a missing
  // revision falls back on the record's version: 3 gives "ride-route:3", none gives
  // "ride-route:0".
  return s.screenRideId ? trimmed(stated) || `ride-route:${numberOrNull(record.version) ?? 0}` : null;
}

/** Where the driver is, where the car is drawn and what the map shows, at one moment, for a tool to line up. */
function writeLanes(s: RideState): void {
  const { location } = s.remoteDriverPresentation;
  const { route, routeShape, coordinate } = s.driverOnRoute;
  const routeCoordinateCount = routeShape?.geometry.coordinates.length ?? 0;
  const common = {
    role: 'passenger',
    rideId: s.screenRideId || null,
    activeLegId: activeLegId(s),
    routeRevision: routeRevision(s),
    activeRide: s.screenRideId !== '' && navigationPhaseActive(s),
  };
  // The location's ts is multiplied by 1000 for milliseconds, so 12.5 is written as 12500. Without
  // a location both fields are null.
  emitPerfSynchronousNavigationLane('STABLE_ACCEPTED_LOCATION', {
    ...common,
    coordinate: location && toMapPoint(location),
    locationTimestampMs: location && Math.round(location.ts * 1000),
    source: 'core_remote_driver_location',
  });
  emitPerfSynchronousNavigationLane('VISUAL_MARKER_COORDINATE', {
    ...common,
    coordinate,
    source: route ? 'route_projection' : 'core_remote_location',
  });
  // One point makes no line, so a route counts as present from two coordinates on.
  emitPerfSynchronousNavigationLane('RENDER_FRAME_CAMERA_STATE', {
    ...common,
    routePresent: routeCoordinateCount > 1,
    routeCoordinateCount,
    routeSource: selectActiveRouteSource(s),
    markerVisible: driverMarkerVisible(s),
    cameraMode: s.cameraMode,
    zoomLevel: s.zoomLevel,
    phase: s.phase,
  });
}

/** Returns the function that stops them. */
export function startNavigationLanes(ride: ActiveRide, channel = PERF_BUILD_CHANNEL): (() => void) | undefined {
  // On another channel there is no timer and nothing to stop, hence undefined.
  if (channel !== 'production') return;
  writeLanes(ride.get());
  const timer = setInterval(() => writeLanes(ride.get()), LANES_MS);
  return () => clearInterval(timer);
}

/**
 * With an empty list of inputs, no change of state can restart the timer.
 */
export const navigationLanesReaction = whenever(
  () => [],
  (ride) => startNavigationLanes(ride),
);
