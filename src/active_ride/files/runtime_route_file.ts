/*
 * Saves a ride's route and gives it back only in the situation it was saved for. That situation is
 * boiled down to a binding key, a JSON text stored beside the route and compared whole on loading.
 * One schema guards both directions, so a route that could not be loaded is not written either. A
 * counter shared by saves, removals and loads voids a read that overlapped a change.
 */
import { z } from 'zod';
import { isPassengerFareNonnegativeInteger as isCount } from '../../core_api/fare/fare_forms';
import { clock } from '../../platform/clock';
import { resolveValhallaNarrationLanguage } from '../../route_guidance/presentation/narration_language';
import { isFallbackRouteResult, type RouteManeuver, type RouteResult } from '../../route_guidance/route_result';
import { fieldsOf, textOf } from '../../toolkit/lenient_values';
import type { GeoPoint } from '../../toolkit/points';
import {
  isTrustedDispatch,
  type PassengerRideRecord,
  rideStatusOf,
  statedAssignmentGeneration,
} from '../record/ride_record';
import { rideFile } from './ride_files';
import type { RouteTargetKind } from './runtime_route_state';

const SCHEMA_VERSION = 'active_runtime_route.v2';
const BOUND_STATUSES = ['matched', 'assigned', 'accepted', 'driver_arrived', 'ongoing', 'in_progress'];

/**
 * Takes the first of the stated generation and the two acceptance values that is not null or
 * undefined. If that is neither usable text nor a count, the ride's version stands in, though not
 * for a trusted dispatch. The tag in front keeps a generation of 4 from equalling a version of 4.
 */
function assignmentOf(ride: PassengerRideRecord): [string, unknown] | null {
  const generation = statedAssignmentGeneration(ride) ?? ride.accepted_at ?? ride.driver_accepted_at;
  if (textOf(generation).trim() || isCount(generation)) return ['assignment', generation];
  return !isTrustedDispatch(ride) && isCount(ride.version) ? ['ordinary_snapshot', ride.version] : null;
}

/**
 * The event version comes from the first of three places that has one, and a missing requirement
 * counts as 0. Version 3 with 3 required gives 3; with 4 required the record is behind and the
 * answer is null.
 */
function readyRouteEventVersion(ride: PassengerRideRecord): number | null {
  const version =
    ride.route_event_version ?? ride.route?.event_version ?? fieldsOf(ride.active_route_continuity).route_event_version;
  const required = ride.route_required_event_version ?? 0;
  const isReady = ride.route_recalculation_pending !== true && isCount(version) && isCount(required);
  return isReady && required <= version ? version : null;
}

/** A saved route is good for one driver assignment, route event, country and passenger. */
export function runtimeRouteBindingKey(ride: PassengerRideRecord | null, passengerActorId: string): string | null {
  if (!ride || !BOUND_STATUSES.includes(rideStatusOf(ride))) return null;
  // The order and the trimming are part of the key: changing either makes the files already saved
  // useless.
  const ids = [ride.id, passengerActorId, ride.driver_id, ride.passenger_id].map((id) => textOf(id).trim());
  const [, actor, driver, passenger] = ids;
  const country = textOf(ride.country_code).trim().toUpperCase();
  // A missing id gives no key at all, since a key with a gap could fit more than one situation.
  if (ids.includes('') || (actor !== passenger && actor !== driver) || !/^[A-Z]{2}$/.test(country)) return null;
  const [version, assignment] = [readyRouteEventVersion(ride), assignmentOf(ride)];
  // Compared with null because 0 is a valid event version.
  return version !== null && assignment ? JSON.stringify([...ids, country, version, assignment]) : null;
}

const lat = z.number().min(-90).max(90);
const lon = z.number().min(-180).max(180);
const maneuvers = z.array(z.looseObject({}));

/**
 * Coordinates are pairs with the longitude first, and a line needs at least two of them. Fields
 * that are not named here pass unchecked.
 */
const usableRoute = z
  .looseObject({
    distanceMeters: z.number().nonnegative(),
    durationSeconds: z.number().nonnegative(),
    maneuvers,
    legs: z.array(z.looseObject({ maneuvers: maneuvers.optional() })),
    geometry: z.looseObject({ coordinates: z.array(z.tuple([lon, lat])).min(2) }),
  })
  .refine(({ isFallback, source }) => !isFallbackRouteResult({ isFallback, source }));

/**
 * The custom check only asks whether `usableRoute` accepts the route and passes on the same
 * object, so its further fields survive. A null binding key fails the schema, so a ride without a
 * key saves nothing.
 */
const savedRoute = z.object({
  schema_version: z.literal(SCHEMA_VERSION),
  binding_key: z.string().min(1),
  ride_id: z.string(),
  target_kind: z.enum(['pickup', 'stop', 'dropoff']),
  target_point: z.object({ lat, lon }),
  saved_at: z.string().trim().min(1),
  route: z.custom<RouteResult>((route) => usableRoute.safeParse(route).success),
});

export type ActiveRuntimeRouteSnapshot = z.infer<typeof savedRoute>;

/** Rises with every write and delete: what was read meanwhile is out of date. */
let epoch = 0;

const fileOf = (rideId: string) => rideFile('active-runtime-routes', rideId);

export async function saveActiveRuntimeRouteSnapshot(of: {
  rideId: string;
  bindingKey: string | null;
  targetKind: RouteTargetKind;
  targetPoint: GeoPoint;
  route: RouteResult;
}): Promise<void> {
  const saved = savedRoute.safeParse({
    schema_version: SCHEMA_VERSION,
    binding_key: of.bindingKey,
    ride_id: of.rideId.trim(),
    target_kind: of.targetKind,
    target_point: of.targetPoint,
    saved_at: new Date(clock.now()).toISOString(),
    route: of.route,
  }).data;
  if (!saved) return;
  // Raised before the write is queued, so a load that is already waiting is voided even if it
  // still reads the old file.
  epoch += 1;
  await fileOf(of.rideId).write(saved);
}

const unspoken = (spoken: RouteManeuver[] = []) => spoken.map((each) => ({ ...each, verbalInstructions: null }));

/** A route that was narrated for another language comes back without its spoken texts. */
export async function loadActiveRuntimeRouteSnapshot(
  rideId: string,
  bindingKey: string | null,
  appLanguage: string,
): Promise<ActiveRuntimeRouteSnapshot | null> {
  if (!bindingKey) return null;
  const epochAtStart = epoch;
  const saved = savedRoute.safeParse(await fileOf(rideId).read()).data;
  // The epoch is common to all rides, so a save or removal for another ride during the read also
  // gives null.
  if (epoch !== epochAtStart || saved?.ride_id !== rideId.trim() || saved.binding_key !== bindingKey) return null;
  const { route } = saved;
  if (route.narrationLanguage === resolveValhallaNarrationLanguage(appLanguage).language) return saved;
  const legs = route.legs.map((leg) => ({ ...leg, maneuvers: unspoken(leg.maneuvers) }));
  // The language goes together with the texts, so the route no longer claims a narration. The file
  // keeps both, and a return to the old language finds them again.
  return { ...saved, route: { ...route, narrationLanguage: null, maneuvers: unspoken(route.maneuvers), legs } };
}

export function clearActiveRuntimeRouteSnapshot(rideId: string): Promise<void> {
  epoch += 1;
  return fileOf(rideId).remove();
}
