/*
 * Decides whether a newly received route replaces the one held. A reply enters at
 * shouldAdoptRouteReply, which settles it by revision if it carries one. Otherwise it gathers
 * doubts about the present route from the driver's position and the stored record, and leaves the
 * last word to shouldAcceptLiveRouteUpdate, which turns away straight lines in place of streets
 * and routes too alike to matter. Nothing is stored here.
 */
import type { MapPoint } from '../../../platform/map.types';
import { computePassengerRouteProgressMeters } from '../../../route_guidance/geometry/prepared_route';
import {
  isFallbackRouteResult,
  type RouteResult,
  routeResultHasUsableGeometry,
} from '../../../route_guidance/route_result';
import { fromMapPoint, type GeoPoint, getDistanceMeters } from '../../../toolkit/points';
import type { RuntimeRouteMeta } from '../../files/runtime_route_state';
import { OFF_ROUTE_THRESHOLD_M } from './off_route';
import type { RecomputeReason } from './route_recompute';

/**
 * Differences up to and including these count as alike. Against 100 points, 1000 m and 300 s, a
 * route with 103, 1025 and 310 is the same, and one with 104 points is not.
 */
const ALIKE = { endsM: 8, points: 3, distanceM: 25, durationS: 10 };
const STALE_ORIGIN_M = 8;
const BETTER_ORIGIN_M = 1;

type MaybeRoute = RouteResult | null | undefined;

export const snapDistanceOn = (route: MaybeRoute, driverLocation: GeoPoint): number | null =>
  computePassengerRouteProgressMeters({ coordinates: route?.geometry.coordinates, driverLocation })
    ?.snapDistanceMeters ?? null;

/**
 * NaN fails every comparison, so lines with a missing end are never taken for alike.
 */
const routeEndpointMeters = (a: MapPoint | undefined, b: MapPoint | undefined): number =>
  a && b ? getDistanceMeters(fromMapPoint(a), fromMapPoint(b)) : Number.NaN;

/** So alike that drawing the one in place of the other would only flicker. */
export function isEquivalentRouteResult(a: MaybeRoute, b: MaybeRoute): boolean {
  if (!a || !b || !routeResultHasUsableGeometry(a) || !routeResultHasUsableGeometry(b)) return false;
  const [one, other] = [a.geometry.coordinates, b.geometry.coordinates];
  const differ = (x: number, y: number, limit: number) => Math.abs(x - y) > limit;
  return (
    [0, -1].every((end) => routeEndpointMeters(one.at(end), other.at(end)) <= ALIKE.endsM) &&
    !differ(one.length, other.length, ALIKE.points) &&
    !differ(a.distanceMeters, b.distanceMeters, ALIKE.distanceM) &&
    !differ(a.durationSeconds, b.durationSeconds, ALIKE.durationS)
  );
}

/** A route along streets is never given up for a straight line. */
export function shouldAcceptLiveRouteUpdate(
  current: MaybeRoute,
  incoming: RouteResult,
  { bypassEquivalentSkip }: { bypassEquivalentSkip: boolean },
): boolean {
  if (!current) return true;
  // Two points or fewer are a straight line, whatever the route says of its source.
  const isStraight = isFallbackRouteResult(incoming) || incoming.geometry.coordinates.length <= 2;
  // Stands before the bypass, so that even a doubtful route along streets is kept rather than
  // swapped for a straight line.
  if (current.geometry.coordinates.length > 2 && isStraight) return false;
  return bypassEquivalentSkip || !isEquivalentRouteResult(current, incoming);
}

/** A new route that is like the present one is taken all the same once the present one has become doubtful. */
export const shouldBypassPassengerActiveLegEquivalentSkip = (of: {
  currentRouteMissing: boolean;
  offCurrentRoute: boolean;
  targetChanged: boolean;
  originStale: boolean;
  recomputeReason: RecomputeReason;
  sourcePriorityChanged: boolean;
}): boolean =>
  of.currentRouteMissing ||
  of.offCurrentRoute ||
  of.targetChanged ||
  of.originStale ||
  of.recomputeReason === 'off_route' ||
  of.recomputeReason === 'target_changed' ||
  of.sourcePriorityChanged;

export type RouteReply = {
  route: RouteResult;
  /** Where the driver was when it was asked for, and why it was. */
  origin: GeoPoint;
  reason: RecomputeReason;
};

/**
 * Whether a reply takes the place of the leg's route. Revisions decide where the server counts them; without them the
 * present route stays until it has become doubtful.
 */
export function shouldAdoptRouteReply(
  { route, origin, reason }: RouteReply,
  present: { route: RouteResult | null; record: RuntimeRouteMeta | null; driver: GeoPoint },
): boolean {
  // No revision is read as 0, which sends the reply on to the checks below. A counted reply skips
  // them all and must be strictly newer: 3 replaces 2 or none, but not another 3.
  const revision = route.activeNavigationRevision ?? 0;
  if (revision > 0) return revision > (present.route?.activeNavigationRevision ?? 0);

  const { record, driver } = present;
  const snap = snapDistanceOn(present.route, driver);
  const isOffRoute = snap !== null && snap > OFF_ROUTE_THRESHOLD_M;
  // A present route recorded with this reason keeps its place while the driver is within 25 m of
  // it, whatever the reply was asked for.
  if (record?.reason === 'hydrate_runtime' && snap !== null && !isOffRoute) return false;

  // Without a recorded origin the distance is infinite, which makes the present origin stale and
  // any measurable new one an improvement.
  const recordedOriginTo = (point: GeoPoint) =>
    record?.origin ? getDistanceMeters(record.origin, point) : Number.POSITIVE_INFINITY;
  const doubts = {
    currentRouteMissing: !routeResultHasUsableGeometry(present.route),
    offCurrentRoute: isOffRoute,
    targetChanged: reason === 'target_changed',
    originStale: recordedOriginTo(driver) > STALE_ORIGIN_M,
    recomputeReason: reason,
    sourcePriorityChanged: false,
  };
  const isDoubtful = shouldBypassPassengerActiveLegEquivalentSkip(doubts);
  // The reply's origin must be at least 1 m nearer to where the driver is now: with the recorded
  // origin 6 m away, 5 m is enough and 5.5 m is not.
  const originImproves = getDistanceMeters(origin, driver) <= recordedOriginTo(driver) - BETTER_ORIGIN_M;
  if (!isDoubtful && !originImproves && reason !== 'start') return false;

  // The doubts are used a second time, widened by how far the reply's origin lies from the
  // recorded one and by a record from another source than 'live_online'. The additions only let an
  // alike route through; they can't rescue a reply refused above.
  const bypassEquivalentSkip = shouldBypassPassengerActiveLegEquivalentSkip({
    ...doubts,
    originStale: doubts.originStale || recordedOriginTo(origin) > STALE_ORIGIN_M,
    sourcePriorityChanged: record?.source !== 'live_online',
  });
  return shouldAcceptLiveRouteUpdate(present.route, route, { bypassEquivalentSkip });
}
