/*
 * Keeps planned trips in memory, each with its route, a revision and a hash that ties an agreed
 * price to exact points. A new or moved plan goes through planned, which checks coverage, routes
 * the points and hashes them, and then through enter, which copies the points into the
 * plannedTrips of rides. A session is one shared object changed in place, so whoever holds it sees
 * its newest revision. Fares aren't stored but computed from the route whenever a record or an
 * order check needs them.
 */
import type { Person } from '../../accounts/people';
import { Refusal } from '../../refusal';
import { sha256 } from '../../sha256';
import { PRICING_POLICY } from '../../town/app_context_routes';
import { metresBetween, type Point, type TownCountry } from '../../town/countries';
import type { StreetRoute } from '../../town/streets';
import type { World } from '../../world';
import { fareOf, RIDE_CLASSES, type RideClass } from '../fares';
import { rides, routeVia } from '../rides';

export type PlannedStop = Point & { label?: string | null; address?: string | null };
export type PlannedPoints = { pickup: Point; destination: Point; stop: PlannedStop | null };

export type PreRideSession = PlannedPoints & {
  id: string;
  personId: string;
  town: TownCountry;
  route: StreetRoute;
  /** Rises with every change of the points, and the hash changes with it. */
  revision: number;
  hash: string;
  priced: boolean;
};

/** Beyond this there are no streets to drive on. */
const COVERAGE_M = 30_000;
/**
 * About 11 centimetres of latitude, enough to absorb rounding of coordinates on their way through
 * the app.
 */
const SAME_POINT_DEGREES = 1e-6;

/** Trips that passengers plan, with the price of each class. */
export class PreRideSessions {
  private readonly held = new Map<string, PreRideSession>();

  constructor(private readonly world: World) {}

  of(person: Person, id: unknown): PreRideSession {
    const session = this.held.get(String(id));
    // An unknown id and another person's session give the same answer, so the reply doesn't tell
    // whether the id exists.
    if (session?.personId !== person.id) throw new Refusal(404, { code: 'session_not_found' });
    return session;
  }

  has(id: unknown): boolean {
    return this.held.has(String(id));
  }

  create(person: Person, town: TownCountry, points: PlannedPoints): PreRideSession {
    const id = this.world.random.uuid();
    // planned may throw, and it runs before the session is stored, so a refused plan is never
    // held.
    const session = { id, personId: person.id, town, ...this.planned(id, 1, town, points) };
    this.held.set(id, session);
    return this.enter(session);
  }

  /** The same points again leave revision, hash and price as they are. */
  move(session: PreRideSession, points: PlannedPoints): PreRideSession {
    // A stop's name may come later than its point.
    if (isSame(session, points)) session.stop = points.stop;
    else Object.assign(session, this.planned(session.id, session.revision + 1, session.town, points));
    // Needed in both cases: even with the points unchanged, the stop may have a new label or
    // address, and plannedTrips holds a copy of it.
    return this.enter(session);
  }

  forget(): void {
    // The ids come from held, so this has to run before held is emptied; otherwise the planned
    // trips would stay behind in rides.
    for (const id of this.held.keys()) rides(this.world).plannedTrips.delete(id);
    this.held.clear();
  }

  private planned(id: string, revision: number, town: TownCountry, points: PlannedPoints) {
    // In driving order, which both the route and the hash depend on.
    const via = [points.pickup, ...(points.stop ? [points.stop] : []), points.destination];
    // Each point is measured from the town's centre, not from its neighbour; one at exactly 30 km
    // still passes.
    if (via.some((point) => metresBetween(town.center, point) > COVERAGE_M)) {
      throw new Refusal(422, { code: 'routing_graph_outside_coverage' });
    }
    // The revision is part of the hash, so moving away and back again gives a new hash, and an
    // order with the old one is refused. A stop's label and address are left out, since they
    // change neither route nor price.
    const hash = sha256(JSON.stringify([id, revision, via.map(({ lat, lon }) => [lat, lon])]));
    // Other points mean another price, so the passenger has to ask for the pricing again.
    return { ...points, route: routeVia(town, via), revision, hash, priced: false };
  }

  /** A ride request names the session only. */
  private enter(session: PreRideSession): PreRideSession {
    const place = (point: Point) => ({ lat: point.lat, lon: point.lon, address: null });
    rides(this.world).plannedTrips.set(session.id, {
      pickup: place(session.pickup),
      destination: place(session.destination),
      stops: session.stop ? [{ ...session.stop, address: session.stop.address ?? null }] : [],
    });
    return session;
  }
}

const create = (world: World) => new PreRideSessions(world);

export const preRideSessions = (world: World): PreRideSessions => world.part(create);

/** In hundredths of the currency. */
export const plannedFare = ({ town, route }: PreRideSession, rideClass: RideClass): number =>
  fareOf(town, rideClass, route);

export function sessionRecord(session: PreRideSession) {
  const { id, personId, town, pickup, stop, destination, route, revision, hash } = session;
  return {
    id,
    passenger_id: personId,
    country_code: town.countryCode,
    city_id: town.cityId,
    pickup,
    stop,
    destination,
    route_stable: true,
    route_revision: revision,
    route_hash: hash,
    route: {
      source: 'online',
      distance_meters: Math.round(route.distanceM),
      duration_seconds: route.durationS,
      geometry: { type: 'LineString', coordinates: route.line },
    },
    pricing: session.priced ? pricingRecord(session) : null,
  };
}

/**
 * Prices every class over the session's one route, so the options differ only in class and total.
 * Fares turn from hundredths into units: 1250 becomes 12.5. Metres are rounded before they become
 * kilometres, 5234.6 to 5.235, and seconds become minutes with one decimal, 754 to 12.6.
 */
export function pricingRecord(session: PreRideSession) {
  const { town, route } = session;
  const currency = town.currency.code;
  return {
    ok: true,
    session_id: session.id,
    route_revision: session.revision,
    route_hash: session.hash,
    country_code: town.countryCode,
    region: town.countryCode,
    currency,
    pricing_policy_id: PRICING_POLICY.id,
    pricing_policy_version: PRICING_POLICY.version,
    distance_unit: town.units.distance,
    options: RIDE_CLASSES.map((rideClass) => ({
      ride_type: rideClass,
      passenger_total: plannedFare(session, rideClass) / 100,
      currency,
      distance_km: Math.round(route.distanceM) / 1000,
      duration_min: Math.round(route.durationS / 6) / 10,
      minimum_fare_applied: false,
      minimum_fare_amount: null,
      minimum_fare_distance_km: null,
    })),
  };
}

function isSame(a: PlannedPoints, b: PlannedPoints): boolean {
  const near = (x: Point | null, y: Point | null) =>
    x && y ? Math.abs(x.lat - y.lat) <= SAME_POINT_DEGREES && Math.abs(x.lon - y.lon) <= SAME_POINT_DEGREES : x === y;
  // Only coordinates count, so a stop with another name is still the same stop.
  return near(a.pickup, b.pickup) && near(a.stop, b.stop) && near(a.destination, b.destination);
}
