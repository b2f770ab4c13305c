/*
 * Chooses which of two routes gives the passenger's time and distance, and turns the numbers into
 * texts. The server's route is tried first and the phone's after it; the chosen one alone supplies
 * both texts. What kind of route it is, together with the offline flag, then decides the note that
 * goes with them.
 */
import type { PassengerTextKey } from '../../../localisation/text_keys';
import { formatPassengerDistanceMeters, type PassengerDistanceUnit } from '../../../ride_request/distance_units';
import { isMeasure } from '../../../route_guidance/geometry/line_ahead';
import { isFallbackRouteResult } from '../../../route_guidance/route_result';
import { formatEtaMinutes } from '../../record/formatters';

type Size = number | null | undefined;
type Format = (value: number) => string | null | undefined;
type RouteSummary = { distanceMeters?: Size; durationSeconds?: Size; source?: string; isFallback?: boolean };

export type PassengerRouteProgressSummary = {
  etaText: string | null;
  distanceText: string | null;
  source: 'backend' | 'client' | 'fallback' | 'none';
  degraded: boolean;
  degradedTextKey: PassengerTextKey | null;
  shouldShowDriverOnlyEvents: false;
};

/**
 * The sources without an entry, 'backend' and 'client', count as degraded only when offline.
 */
const DEGRADED: Partial<Record<PassengerRouteProgressSummary['source'], PassengerTextKey>> = {
  none: 'activeRide.route.unavailable',
  fallback: 'activeRide.route.approximate',
};

/**
 * The fraction of a minute is passed on and rounded by formatEtaMinutes: 90 s go in as 1.5 and
 * come out as "2 min".
 */
export const formatPassengerEta = (seconds: Size): string | null =>
  isMeasure(seconds) ? formatEtaMinutes(seconds / 60) : null;

export const formatPassengerDistance = (meters: Size, unit: PassengerDistanceUnit = 'km'): string | null =>
  formatPassengerDistanceMeters(meters, unit);

/** Time and distance of the server's route, else of the phone's, and what to say when they can't be trusted. */
export function selectPassengerRouteProgressSummary({
  backendRoute,
  clientRoute,
  offline,
  formatEta = formatPassengerEta,
  formatDistance = formatPassengerDistance,
}: {
  backendRoute: RouteSummary | null | undefined;
  clientRoute: RouteSummary | null | undefined;
  offline: boolean;
  formatEta?: Format;
  formatDistance?: Format;
}): PassengerRouteProgressSummary {
  // One number is enough to be chosen. A server route with a duration but no distance gives no
  // distance text, even if the phone's route has one.
  const chosen = [backendRoute, clientRoute].find(
    (route) => isMeasure(route?.distanceMeters) || isMeasure(route?.durationSeconds),
  );
  // With nothing chosen and no backendRoute this can say 'backend', so the next line must test
  // chosen first.
  const owner = chosen === backendRoute ? 'backend' : 'client';
  const source = !chosen ? 'none' : isFallbackRouteResult(chosen) ? 'fallback' : owner;
  // The source's own note goes before the offline one: a fallback route is called approximate even
  // when offline.
  const degradedTextKey = DEGRADED[source] ?? (offline ? 'activeRide.route.offline' : null);
  const text = (size: Size, format: Format) => (isMeasure(size) ? (format(size) ?? null) : null);
  return {
    etaText: text(chosen?.durationSeconds, formatEta),
    distanceText: text(chosen?.distanceMeters, formatDistance),
    source,
    degraded: degradedTextKey !== null,
    degradedTextKey,
    shouldShowDriverOnlyEvents: false,
  };
}
