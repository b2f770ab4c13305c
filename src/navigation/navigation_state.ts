/*
 * Answers questions about the passenger's navigation tree and ride statuses, and turns the tree
 * into a saved record and back. Questions about a whole tree go through its deepest focused route,
 * while the others take a single route or status. Reading a record parses it, checks its age and
 * then applies the same test that decides whether a tree may be kept. Writing makes no such test,
 * so the caller has to.
 */
import { z } from 'zod';
import { normalizedRideStatus, type Ride, rideDriver } from '../core_api/endpoints/ride';
import { trimmed } from '../toolkit/lenient_values';
import { type PassengerRouteName, routeFacts } from './routes';

/** The part of a navigation tree that the shell reads; the container adds bookkeeping of its own. */
export type PassengerStackRoute = {
  name: string;
  params?: Record<string, unknown>;
  state?: PassengerNavigationState;
};
export type PassengerNavigationState = { index?: number; routes: PassengerStackRoute[] };

/**
 * One route outside this list, at any depth, makes a whole saved stack unusable.
 */
export const KNOWN_PASSENGER_ROUTES = (Object.keys(routeFacts) as PassengerRouteName[]).filter(
  (name) => routeFacts[name].isKept,
);
export const PASSENGER_SIGN_IN_ROUTES: readonly PassengerRouteName[] = ['Login', 'AccountAccess'];
export const PASSENGER_POST_RIDE_ROUTES: readonly PassengerRouteName[] = [
  'PassengerRatingScreen',
  'PassengerReceiptScreen',
];
const HOME_ROUTES = ['RequestRide', 'Home'] as const;
export const PASSENGER_ACTIVE_RIDE_ROUTES: readonly PassengerRouteName[] = ['ActiveRide', 'ActiveRideChatScreen'];

/**
 * Kept in lower case, because a status is trimmed and lowered before it is looked up here.
 */
export const PASSENGER_ACTIVE_RIDE_STATUSES: readonly string[] = [
  'requested',
  'matching',
  'matched',
  'assigned',
  'accepted',
  'driver_accepted',
  'driver_arrived',
  'arrived',
  'in_progress',
  'ongoing',
  // The active ride screen shows these as running too.
  'en_route_to_pickup',
  'waiting',
  'at_pickup',
  'on_trip',
  'en_route_to_dropoff',
];

/**
 * Known, but not running. A status in neither list counts as unknown, so a word added to the
 * server's set belongs in one of them.
 */
const OTHER_RIDE_STATUSES = ['scheduled', 'completed', 'cancelled'];

const isOneOf = (names: readonly string[], name: unknown) => typeof name === 'string' && names.includes(name);

export function getDeepestPassengerRoute(
  state: PassengerNavigationState | null | undefined,
): PassengerStackRoute | undefined {
  const routes = state?.routes;
  if (!Array.isArray(routes) || routes.length === 0) return undefined;
  // Without a whole-number index the last route counts as focused. An index out of range is
  // clamped: with two routes, 5 becomes 1 and -1 becomes 0.
  const wanted = Number.isInteger(state?.index) ? Number(state?.index) : routes.length - 1;
  const route = routes[Math.min(Math.max(wanted, 0), routes.length - 1)];
  // A route whose nested stack is empty is itself the deepest.
  return route?.state?.routes?.length ? getDeepestPassengerRoute(route.state) : route;
}

export function hasOnlyKnownPassengerRoutes(state: PassengerNavigationState | null | undefined): boolean {
  if (!Array.isArray(state?.routes)) return false;
  return state.routes.every(
    (route) =>
      isOneOf(KNOWN_PASSENGER_ROUTES, route?.name) && (!route.state || hasOnlyKnownPassengerRoutes(route.state)),
  );
}

export const isPassengerSignInRoute = (route: PassengerStackRoute | undefined) =>
  isOneOf(PASSENGER_SIGN_IN_ROUTES, route?.name);

export const isPassengerHomeRoute = <Route extends { name: string }>(
  route: Route,
): route is Route & { name: (typeof HOME_ROUTES)[number] } => isOneOf(HOME_ROUTES, route.name);

export function isPersistablePassengerNavigationState(state: PassengerNavigationState | null | undefined): boolean {
  // An empty stack passes the check for known routes, since it has none that fail. It is turned
  // down here because it has no deepest route.
  const deepest = getDeepestPassengerRoute(state);
  return hasOnlyKnownPassengerRoutes(state) && Boolean(deepest?.name) && !isPassengerSignInRoute(deepest);
}

export function isPassengerActiveRideStatus(status: unknown): boolean {
  return PASSENGER_ACTIVE_RIDE_STATUSES.includes(trimmed(status).toLowerCase());
}

/** A word that the server has learned since this version was built. */
export function isUnknownRideStatus(status: unknown): boolean {
  const word = normalizedRideStatus(status);
  // A missing status is not an unknown one; 'completed' isn't either, being in the other list.
  return word !== '' && !isPassengerActiveRideStatus(word) && !OTHER_RIDE_STATUSES.includes(word);
}

/** Whether a driver has taken a ride whose status is such a word. */
export function isTakenInUnknownStatus(ride: Ride): boolean {
  // Either time will do, but a driver's id is needed as well. An unknown word alone doesn't make a
  // ride a running one.
  const acceptedAt = trimmed(ride.accepted_at) || trimmed(ride.driver_accepted_at);
  return isUnknownRideStatus(ride.status) && acceptedAt !== '' && rideDriver(ride).id !== null;
}

export function isPassengerActiveRideAlreadyFocused(route: PassengerStackRoute | undefined, rideId: string): boolean {
  // The offer's screen carries the ride's id as `preRideId`, not `rideId`.
  if (route?.name === 'TrustedDriverFlowScreen') return trimmed(route.params?.preRideId) === rideId;
  return isOneOf(PASSENGER_ACTIVE_RIDE_ROUTES, route?.name) && trimmed(route?.params?.rideId) === rideId;
}

/** Rating and receipt. */
export const isPassengerMandatoryPostRideFlow = (state: PassengerNavigationState | null | undefined): boolean =>
  isOneOf(PASSENGER_POST_RIDE_ROUTES, getDeepestPassengerRoute(state)?.name);

/** From the question to a trusted driver until the ride is paid and rated. No popup opens over that. */
export function showsPassengerRide(route: PassengerStackRoute | undefined): boolean {
  if (route?.name === 'TrustedDriverFlowScreen') return trimmed(route.params?.preRideId) !== '';
  return isPassengerActiveRideScreenLocallyOwned(route) || isOneOf(PASSENGER_POST_RIDE_ROUTES, route?.name);
}

export function isUnderRideScreen(
  { routes }: { routes: readonly { key: string; name: string }[] },
  key: string,
): boolean {
  // Only routes later in the stack lie above. A key that isn't found gives -1 + 1 = 0, so the
  // whole stack is searched.
  const above = routes.slice(routes.findIndex((route) => route.key === key) + 1);
  return above.some(({ name }) => name === 'TrustedDriverFlowScreen' || isOneOf(PASSENGER_ACTIVE_RIDE_ROUTES, name));
}

/** A live ride screen looks after its ride itself, whichever it is. */
export function isPassengerActiveRideScreenLocallyOwned(route: PassengerStackRoute | undefined): boolean {
  return isOneOf(PASSENGER_ACTIVE_RIDE_ROUTES, route?.name) && trimmed(route?.params?.rideId) !== '';
}

/**
 * Six hours: 6 × 60 × 60 × 1000.
 */
export const PASSENGER_NAVIGATION_STATE_MAX_AGE_MS = 21_600_000;
const recordSchema = 'passenger_navigation_state_v1';

/**
 * Loose, so that keys which the container adds to a route survive the parsing.
 */
const savedRoute: z.ZodType<PassengerStackRoute> = z.looseObject({
  name: z.string(),
  params: z.record(z.string(), z.unknown()).optional(),
  // A getter, because routes and states contain each other and `savedState` is declared only
  // below; a plain property would read it too early.
  get state() {
    return savedState.optional();
  },
});
const savedState: z.ZodType<PassengerNavigationState> = z.looseObject({
  index: z.number().optional(),
  routes: z.array(savedRoute),
});
/**
 * The time may be a number or a numeric string. Blank text is refused before the conversion, which
 * would make it 0, and text such as 'abc' becomes NaN, which the final number check refuses.
 */
const savedRecord = z.object({
  schema: z.literal(recordSchema),
  savedAt: z.union([z.number(), z.string().trim().min(1).transform(Number)]).pipe(z.number()),
  state: savedState,
});

export const writePassengerNavigationRecord = (state: PassengerNavigationState, now: number): string =>
  JSON.stringify({ schema: recordSchema, savedAt: now, state });

/** The stack of a saved record while it may be opened again, else null. */
export function readPassengerNavigationRecord(text: string, now: number): PassengerNavigationState | null {
  // Broken JSON and a record of another shape or schema both throw, and end as null like a record
  // that is too old.
  try {
    const { savedAt, state } = savedRecord.parse(JSON.parse(text));
    // A record exactly six hours old still counts.
    const isFresh = now - savedAt <= PASSENGER_NAVIGATION_STATE_MAX_AGE_MS;
    return isFresh && isPersistablePassengerNavigationState(state) ? state : null;
  } catch {
    return null;
  }
}
