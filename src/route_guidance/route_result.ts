import type { MapPoint } from '../platform/map.types';
import type { GeoPoint } from '../toolkit/points';

/**
 * The one route shape of the program. The active ride keeps it on file as JSON, so names and units are a stored
 * format: metres, seconds, positions longitude first. A route is a value: nobody changes one that was handed over.
 */
export type RouteResult = {
  distanceMeters: number;
  durationSeconds: number;
  geometry: RouteGeometry;
  narrationLanguage?: string | null;
  legs: RouteLeg[];
  maneuvers: RouteManeuver[];
  navigationEvents?: RouteNavigationEvent[];
  navigationEventsMeta?: RouteNavigationEventsMeta;
  speedProfile?: RouteSpeedProfile;
  alternatives?: RouteAlternative[];
  isFallback: boolean;
  source: RouteSource;
  /** Only on the route of an active ride: which edition of it, and what it leads to, in the server's words. */
  activeNavigationRevision?: number;
  activeNavigationTargetKind?: string;
};

/** As an adapter leaves it: only the caller knows where the route came from. */
export type UnsourcedRoute = Omit<RouteResult, 'isFallback' | 'source'>;

/** Computed on the phone, by the server, or a straight line in place of a route. */
export type RouteSource = 'offline' | 'online' | 'fallback';

export type RouteWaypoint = GeoPoint;

export type RouteGeometry = { type: 'LineString'; coordinates: MapPoint[] };

export type RouteSummary = { distanceMeters: number; durationSeconds: number };

export type RouteLeg = { summary: RouteSummary; geometry: RouteGeometry; maneuvers: RouteManeuver[] };

export type RouteAlternative = RouteSummary & { geometry: RouteGeometry };

/** An instruction point and the stretch up to the next one. Shape indexes count along the whole route's line. */
export type RouteManeuver = RouteManeuverGuidance &
  RouteSummary & {
    instruction: string;
    location: RouteWaypoint;
  };

export type RouteManeuverGuidance = {
  beginShapeIndex?: number;
  endShapeIndex?: number;
  maneuverType: number | string | null;
  modifier: string;
  direction: string;
  streetName: string | null;
  roadName: string | null;
  beginStreetName: string | null;
  sign: RouteSign | null;
  roundaboutExitCount: number | null;
  lanes: RouteLane[] | null;
  verbalInstructions: RouteVerbalInstructions | null;
};

export type RouteSign = { exits: string[]; branches: string[]; toward: string[] };

/** Bit masks of Valhalla's lane directions. */
export type RouteLane = { directions: number; valid?: number; active?: number };

export type RouteVerbalInstructions = {
  alert: string | null;
  before: string | null;
  after: string | null;
  depart: string | null;
  arrive: string | null;
  multiCue: boolean | null;
};

export type RouteNavigationEvent = {
  id: string;
  type: string;
  coordinate: MapPoint;
  distanceAlongRouteM: number;
  source: string;
  confidence: number | null;
  mapVersion: string | null;
  graphVersion: string | null;
  navigationEventIndexVersion: string | null;
  metadata?: Record<string, unknown>;
};

export type RouteNavigationEventsMeta = {
  available: boolean;
  navigationEventIndexVersion: string | null;
  count: number;
  degradedReason: string | null;
};

export type RouteSpeedUnit = 'km/h' | 'mph';

export type RouteSpeedProfile = {
  available: boolean;
  speedProfileIndexVersion: string | null;
  count: number;
  degradedReason: string | null;
  unit: RouteSpeedUnit | null;
  countryCode: string | null;
  segments: RouteSpeedSegment[];
  currentSpeedLimit: number | null;
  policy: Record<string, unknown> | null;
};

export type RouteSpeedSegment = {
  id: string;
  speedLimitValue: number;
  speedUnit: RouteSpeedUnit;
  countryCode: string | null;
  distanceAlongRouteM: number;
  snapDistanceM: number;
  coordinate: MapPoint;
  source: string;
  osmType: string | null;
  osmId: number | null;
  lengthM: number | null;
  mapVersion: string | null;
  graphVersion: string | null;
  speedProfileIndexVersion: string | null;
  coverageStartM: number | null;
  coverageEndM: number | null;
  metadata?: Record<string, unknown>;
};

export const lineString = (coordinates: MapPoint[]): RouteGeometry => ({ type: 'LineString', coordinates });

/** A route whose builder knows no legs has one that covers it whole. */
export function singleLegRoute<Rest extends object>(
  { distanceMeters, durationSeconds }: RouteSummary,
  coordinates: MapPoint[],
  maneuvers: RouteManeuver[],
  rest: Rest,
) {
  const geometry = lineString(coordinates);
  const legs: RouteLeg[] = [{ summary: { distanceMeters, durationSeconds }, geometry, maneuvers }];
  return { distanceMeters, durationSeconds, geometry, legs, maneuvers, ...rest };
}

export function isFallbackRouteResult(route: { isFallback?: unknown; source?: unknown } | null | undefined): boolean {
  return route?.isFallback === true || route?.source === 'fallback';
}

export function routeResultHasUsableGeometry(
  route: { geometry?: { coordinates?: readonly unknown[] } | null } | null | undefined,
): boolean {
  const coordinates = route?.geometry?.coordinates;
  return Array.isArray(coordinates) && coordinates.length >= 2;
}
