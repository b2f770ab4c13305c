/*
 * Reads time, distance and route edition from a ride record whose fields may be missing, misnamed
 * or unreadable. Before the trip the server's plan goes first; otherwise, or when the plan has no
 * value, the record's own fields are searched in a fixed order.
 */
import type { TranslateText } from '../../../localisation/text_keys';
import { type Fields, fieldsOf, numberOrNull, trimmed } from '../../../toolkit/lenient_values';
import { formatEtaMinutes, localizeEtaText } from '../../record/formatters';

/** The first of the fields that is there at all; one that holds nonsense hides those after it. */
const stated = (fields: Fields, ...names: string[]) => names.map((name) => fields[name]).find((value) => value != null);

/**
 * Zero, negative and unreadable values become null, so that a chain of ?? moves on to its next
 * source. A factor of 1/60 turns 600 seconds into 10 minutes.
 */
function positive(value: unknown, factor = 1): number | null {
  const number = numberOrNull(value) ?? 0;
  return number > 0 ? number * factor : null;
}

const METERS = ['distance_meters', 'distanceMeters'];
const KILOMETERS = ['distance_km', 'distanceKm'];
const MINUTES = ['duration_min', 'durationMin'];
const SECONDS = ['duration_sec', 'duration_seconds', 'durationSec', 'durationSeconds'];

/** The whole trip as the server planned it; nothing while it plans anew. */
export function readTripPlan(ride: Fields): { meters: number | null; minutes: number | null } {
  const route = fieldsOf(ride.route_recalculation_pending === true ? null : ride.route);
  // The plan prefers kilometres, unlike the reader of the ride's distance below, which tries
  // metres first.
  return {
    meters: positive(stated(route, ...KILOMETERS), 1000) ?? positive(stated(route, ...METERS)),
    minutes:
      positive(stated(route, ...MINUTES, 'eta_min', 'eta_minutes')) ??
      positive(stated(route, 'duration_seconds', 'durationSeconds', 'duration_sec'), 1 / 60),
  };
}

/**
 * Null during the trip, when the plan for the whole way would no longer tell what is left.
 */
const planBeforeTrip = (ride: Fields, phase: string) =>
  ['driver_assigned', 'driver_arriving', 'waiting'].includes(phase) ? readTripPlan(ride) : null;

export function resolveActiveRideEtaText(ride: Fields, phase: string, t: TranslateText): string | null {
  const route = fieldsOf(ride.route);
  const text =
    stated(ride, 'eta_text', 'etaText', 'eta_display', 'etaDisplay', 'eta') ?? stated(route, 'eta_text', 'etaText');
  const minutes =
    stated(ride, 'eta_min', 'eta_minutes', 'etaMin', 'etaMinutes') ??
    stated(route, ...MINUTES) ??
    stated(ride, ...MINUTES, 'duration_minutes', 'durationMinutes');
  const seconds =
    stated(ride, 'eta_sec', 'eta_seconds', 'etaSec', 'etaSeconds') ??
    stated(route, ...SECONDS) ??
    stated(ride, ...SECONDS);
  // A ready text beats the numeric fields. Minutes are tested before seconds, so seconds count
  // only where the minutes are absent or not above zero.
  return (
    formatEtaMinutes(planBeforeTrip(ride, phase)?.minutes, t) ??
    localizeEtaText(text, t) ??
    formatEtaMinutes(positive(minutes) ?? positive(seconds, 1 / 60), t)
  );
}

export function readActiveRideDistanceMeters(ride: Fields, phase: string): number | null {
  // The ride's own fields hide the route's: a distance_meters of 0 on the ride gives null even if
  // the route states more, and the kilometres are tried next.
  const either = (names: string[]) => stated(ride, ...names) ?? stated(fieldsOf(ride.route), ...names);
  return planBeforeTrip(ride, phase)?.meters ?? positive(either(METERS)) ?? positive(either(KILOMETERS), 1000);
}

/** Changes with each edition of the server's route. */
export const routeEventKey = (ride: Fields): string =>
  [
    trimmed(fieldsOf(ride.route).event_version ?? ride.route_event_version) || 'none',
    trimmed(ride.route_required_event_version) || 'none',
    ride.route_recalculation_pending === true ? 'pending' : 'ready',
  ].join(':');
