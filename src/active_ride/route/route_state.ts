import type { ConfirmedMotionTiming } from '../../map_motion/motion_timing';
import type { MapPoint } from '../../platform/map.types';
import type { ActiveRouteContinuityPackage } from '../../route_guidance/continuity_package';
import type { PassengerUpcomingManeuver } from '../../route_guidance/geometry/upcoming_maneuver';
import type { RouteResult } from '../../route_guidance/route_result';
import type { GeoPoint } from '../../toolkit/points';
import type { DriverPresentationDurationState, DriverVisualRouteLock } from '../map/rules/driver_motion';
import type { PassengerOffRouteCandidate } from './rules/off_route';
import type { RouteLineFeature } from './rules/route_line_feature';
import type { ActiveRouteTarget } from './rules/route_recompute';

/** The car as it is drawn, with the route that it was placed on: one record, so that nobody sees the two apart. */
export type DriverOnRoute = {
  route: RouteResult | null;
  /** The same while it leads where the car goes; else the car stands at its own position. */
  guide: RouteResult | null;
  /** Absent while the car waits at its target. */
  routeShape: RouteLineFeature | null;
  /** The pickup stands in until the driver's position is known. */
  coordinate: MapPoint;
  point: GeoPoint;
  routeProgress: { progressMeters: number; totalRouteMeters: number } | null;
  upcoming: PassengerUpcomingManeuver | null;
  roadLabel: string | null;
  motionIdentityKey: string;
  presentationDurationMs: number;
};

export type RouteState = {
  storedContinuityPackage: ActiveRouteContinuityPackage | null;
  continuityRoute: RouteResult | null;
  /** Over all waypoints at once, while the record has no route of its own. */
  overviewRoute: RouteResult | null;
  /** Joined from one route for each leg, until a driver is on the way. */
  searchingRoute: RouteResult | null;
  airportWalkRoute: RouteResult | null;
  rendezvousWalkRoute: RouteResult | null;
  driverOnRoute: DriverOnRoute;
};

export const initialRouteState = (): RouteState => ({
  storedContinuityPackage: null,
  continuityRoute: null,
  overviewRoute: null,
  searchingRoute: null,
  airportWalkRoute: null,
  rendezvousWalkRoute: null,
  driverOnRoute: {
    route: null,
    guide: null,
    routeShape: null,
    coordinate: [0, 0],
    point: { lat: 0, lon: 0 },
    routeProgress: null,
    upcoming: null,
    roadLabel: null,
    motionIdentityKey: '',
    presentationDurationMs: 0,
  },
});

/** What the live route remembers from one loop to the next, for as long as there is a target. */
export type LiveRouteMemory = {
  lastRequestedTarget: ActiveRouteTarget | null;
  routeBackoff: { retryCount: number; nextAllowedAtMs: number };
  missingLegBypassUsed: boolean;
  offRouteCandidate: PassengerOffRouteCandidate | null;
};

export const freshLiveRouteMemory = (lastRequestedTarget: ActiveRouteTarget | null = null): LiveRouteMemory => ({
  lastRequestedTarget,
  routeBackoff: { retryCount: 0, nextAllowedAtMs: 0 },
  missingLegBypassUsed: false,
  offRouteCandidate: null,
});

/** The last placing of the car, from which the next goes on. */
export type DriverPlacement = {
  key: string;
  coordinate: MapPoint;
  lock: DriverVisualRouteLock | null;
  timing: ConfirmedMotionTiming;
  presentation: { durationMs: number; state: DriverPresentationDurationState };
};

export type RouteWork = {
  liveRoute: LiveRouteMemory;
  routeRequestCount: number;
  /** The running loop's way in for the driver's moves. */
  onDriverMoved: (() => void) | null;
  driverPlacement: DriverPlacement | null;
  airportNoticeShown: boolean;
};

export const initialRouteWork = (): RouteWork => ({
  liveRoute: freshLiveRouteMemory(),
  routeRequestCount: 0,
  onDriverMoved: null,
  driverPlacement: null,
  airportNoticeShown: false,
});

export type RouteTimer = 'searchingRoute' | 'rendezvousWalk';
