import type { Person } from '../accounts/people';
import type { Refusal } from '../refusal';
import { type Point, placeInTown, TOWN_CENTER, type TownCountry } from '../town/countries';
import { pointAlong, routeThroughTown, type StreetRoute } from '../town/streets';
import type { World } from '../world';
import { fareOf, type RideClass } from './fares';
import { hasDriver, isRunning, type Leg, type Place, type Ride, type RideStop, WITHOUT_DRIVER } from './ride';

/** What happened to a ride. "driver_moved" comes every second, from a standing car too, and leaves the version. */
export type RideEvent = 'status' | 'route' | 'halt' | 'stop_completed' | 'offer' | 'driver_moved';
type Listener = (ride: Ride, event: RideEvent) => void;

export type Trip = { pickup: Place; destination: Place; stops: Place[] };

/** Why a ride request is refused for good, as far as one part of the service can tell. */
export type OrderCheck = (person: Person, body: Readonly<Record<string, unknown>>) => Refusal | null;

export type Order = Pick<Ride, 'town' | 'rideClass' | 'paymentMethod' | 'dispatchType' | 'scheduledAt'> & Trip;

export class Rides {
  private readonly held = new Map<string, Ride>();
  private readonly archived = new Map<string, Ride>();
  private readonly listeners = new Set<Listener>();
  /** Whether rides go on by themselves. Off, only `ride_next` moves them from one stage to the next. */
  automatic = true;
  /** Whether a driver takes a ride that searches. Off, the search ends in the choices that the passenger gets then. */
  driversAccept = true;
  /** Classes that nobody drives at the moment, with the reason that the service gives. */
  readonly closedClasses = new Map<RideClass, string>();
  /** Where a planned trip leads, by the session that priced it. */
  readonly plannedTrips = new Map<string, Trip>();
  readonly orderChecks: OrderCheck[] = [];
  /** Each part of the service takes what concerns it from a request that has become a ride. */
  readonly afterOrder: Array<(person: Person, ride: Ride, body: Readonly<Record<string, unknown>>) => void> = [];

  constructor(readonly world: World) {}

  get(id: string): Ride | undefined {
    return this.held.get(id) ?? this.archived.get(id);
  }

  /** Those ordered since the service started, the newest first. */
  of(person: Person): Ride[] {
    return [...this.held.values()].filter((ride) => ride.personId === person.id).reverse();
  }

  /** With the passenger's past after them. */
  historyOf(person: Person): Ride[] {
    return [...this.of(person), ...[...this.archived.values()].filter((ride) => ride.personId === person.id)];
  }

  /** Makes a ride the oldest of its passenger's past. */
  archive(ride: Ride): void {
    this.held.delete(ride.id);
    this.archived.set(ride.id, ride);
  }

  runningOf(person: Person): Ride | undefined {
    return this.of(person).find(isRunning);
  }

  add(person: Person, order: Order): Ride {
    const { random, clock } = this.world;
    const stops = order.stops.map((place) => this.stop(place, false));
    const route = routeVia(order.town, [order.pickup, ...stops, order.destination]);
    const ride: Ride = {
      ...order,
      id: random.uuid(),
      version: 1,
      status: order.dispatchType === 'reservation' ? 'scheduled' : 'matching',
      personId: person.id,
      paymentId: random.uuid(),
      createdAt: clock.iso(),
      updatedAt: clock.iso(),
      stops,
      route,
      routeEvents: 1,
      destinationChanges: 0,
      total: fareOf(order.town, order.rideClass, route),
      quote: { id: random.uuid(), hash: random.hex(64) },
      usedOptions: [],
      priceDrift: 0,
      search: null,
      searchReason: null,
      ...WITHOUT_DRIVER,
      exitClaim: null,
      lastCancellation: null,
      cancellationFee: null,
      cancelNext: () => {},
    };
    this.held.set(ride.id, ride);
    return ride;
  }

  stop(place: Place & { label?: string | null }, addedByPassenger: boolean): RideStop {
    const { lat, lon, address, label = null } = place;
    return { id: this.world.random.uuid(), lat, lon, address, label, status: 'pending', addedByPassenger, wait: null };
  }

  /** Changes a ride in one step that everybody sees as a newer version. */
  change(ride: Ride, event: RideEvent, fields: Partial<Ride>): void {
    Object.assign(ride, fields, { version: ride.version + 1, updatedAt: this.world.clock.iso() });
    this.tell(ride, event);
  }

  /** Leads a ride over other stops or to another destination, the car included when it is on its way there. */
  reroute(ride: Ride, changed: Pick<Partial<Ride>, 'stops' | 'destination' | 'destinationChanges'>): Partial<Ride> {
    const { pickup, stops, destination } = { ...ride, ...changed };
    const ahead = stops.filter(({ status }) => status === 'pending');
    const driver = driverPosition(ride);
    return {
      ...changed,
      route: routeVia(ride.town, [pickup, ...stops.filter(({ status }) => status !== 'cancelled'), destination]),
      routeEvents: ride.routeEvents + 1,
      ...(ride.status === 'in_progress' && driver ? { leg: legOver(ride.town, driver, ahead, destination) } : {}),
      ...(ride.dropoffArrival && { dropoffArrival: null, restMs: null }),
    };
  }

  tell(ride: Ride, event: RideEvent): void {
    for (const listener of this.listeners) listener(ride, event);
  }

  /** For sockets that pass events on; the answer ends it. */
  listen(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  }
}

const create = (world: World) => new Rides(world);

export const rides = (world: World): Rides => world.part(create);

export function driverPosition(ride: Ride): Point | null {
  return hasDriver(ride) && ride.leg ? pointAlong(ride.leg.route.line, ride.leg.drivenM) : null;
}

export function routeVia(town: TownCountry, points: readonly Point[]): StreetRoute {
  const whole: StreetRoute = { line: [], streets: [], distanceM: 0, durationS: 0 };
  for (let index = 1; index < points.length; index++) {
    const part = routeThroughTown(town, points[index - 1] as Point, points[index] as Point);
    whole.line.push(...part.line.slice(index === 1 ? 0 : 1));
    whole.streets.push(...part.streets);
    whole.distanceM += part.distanceM;
    whole.durationS += part.durationS;
  }
  return whole;
}

export function legOver(town: TownCountry, from: Point, stops: readonly RideStop[], to: Point): Leg {
  const reached: Point[] = [from];
  const stopsAhead = stops.map((stop) => {
    reached.push(stop);
    return { id: stop.id, atM: routeVia(town, reached).distanceM };
  });
  return { route: routeVia(town, [...reached, to]), drivenM: 0, stopsAhead };
}

/** A trip across the town, for whoever needs any ride at all. */
export function anyTrip(town: TownCountry): Trip {
  const place = (north: number, east: number, address: string): Place => ({
    ...placeInTown(town, { lat: TOWN_CENTER.lat + north, lon: TOWN_CENTER.lon + east }),
    address,
  });
  return { pickup: place(0, 0, 'Main Street 12'), destination: place(0.008, 0.008, 'East Street 40'), stops: [] };
}
