import { DRIVING_SPEED_MPS } from '../../src/platform/offline_routing/trip';
import { placeInTown, TOWN_CENTER } from '../town/countries';
import { type Driver, isOver, type Ride, type RideStatus } from './ride';
import { legOver, type Rides } from './rides';

// Unhurried time; the world's speed shortens all of it.
const DRIVER_ACCEPTS_MS = 12_000;
const PASSENGER_BOARDS_MS = 30_000;
const TICK_MS = 1000;
const SEARCH_WINDOW_S = 180;
/** A reservation looks for its driver this long before its time. */
const RESERVATION_LEAD_MS = 15 * 60_000;

const DRIVERS: Array<Omit<Driver, 'id' | 'phone'>> = [
  {
    fullName: 'Daler Rahimov',
    rating: 4.9,
    trips: 2140,
    car: { make: 'Toyota', model: 'Camry', color: 'White', plate: '4417 TR 01' },
  },
  {
    fullName: 'Elena Brooks',
    rating: 4.8,
    trips: 863,
    car: { make: 'Hyundai', model: 'Sonata', color: 'Silver', plate: '2086 TR 01' },
  },
  {
    fullName: 'Jasur Karimov',
    rating: 5,
    trips: 312,
    car: { make: 'Kia', model: 'Carnival', color: 'Black', plate: '9053 TR 01' },
  },
];

/** Starts a new ride on its way. */
export function beginRide(rides: Rides, ride: Ride): void {
  if (ride.status === 'scheduled') {
    const lead = Date.parse(ride.scheduledAt ?? '') - RESERVATION_LEAD_MS - rides.world.clock.now();
    later(rides, ride, Math.max(0, lead), () => goOn(rides, ride));
  } else search(rides, ride);
}

/** Takes the ride to its next stage, now. */
export function goOn(rides: Rides, ride: Ride): void {
  ride.cancelNext();
  switch (ride.status) {
    case 'scheduled':
      search(rides, ride);
      rides.change(ride, 'status', { status: 'matching' });
      break;
    case 'matching':
      assignDriver(rides, ride);
      drive(rides, ride);
      break;
    case 'accepted':
      rides.change(ride, 'status', { status: 'driver_arrived', leg: atItsEnd(ride) });
      later(rides, ride, PASSENGER_BOARDS_MS, () => goOn(rides, ride));
      break;
    case 'driver_arrived': {
      const stops = ride.stops.filter(({ status }) => status === 'pending');
      const leg = legOver(ride.town, ride.pickup, stops, ride.destination);
      rides.change(ride, 'status', { status: 'in_progress', leg });
      drive(rides, ride);
      break;
    }
    case 'in_progress':
      rides.change(ride, 'status', { status: 'completed', leg: atItsEnd(ride) });
  }
}

function assignDriver(rides: Rides, ride: Ride): void {
  const start = placeInTown(ride.town, { lat: TOWN_CENTER.lat - 0.004, lon: TOWN_CENTER.lon - 0.005 });
  rides.change(ride, 'status', {
    status: 'accepted',
    driver: ride.driver ?? driverFor(rides),
    acceptedAt: rides.world.clock.iso(),
    search: null,
    leg: legOver(ride.town, start, [], ride.pickup),
  });
}

/** Brings a ride to a stage through all those before it. */
export function goOnUntil(rides: Rides, ride: Ride, status: RideStatus): void {
  while (ride.status !== status && !isOver(ride)) goOn(rides, ride);
}

/** Opens a search, again when the passenger has agreed to other terms. */
export function search(rides: Rides, ride: Ride): void {
  const { clock, random } = rides.world;
  ride.cancelNext();
  ride.search = {
    windowId: random.uuid(),
    sequence: (ride.search?.sequence ?? 0) + 1,
    openedAt: clock.now(),
    seconds: SEARCH_WINDOW_S,
  };
  later(rides, ride, DRIVER_ACCEPTS_MS, () => {
    if (rides.driversAccept) goOn(rides, ride);
  });
}

export function cancelRide(rides: Rides, ride: Ride, by: 'passenger' | 'driver', reason: string): void {
  ride.cancelNext();
  const actorId = by === 'driver' ? (ride.driver?.id ?? '') : ride.personId;
  const lastCancellation = { by, actorId, at: rides.world.clock.iso(), reason };
  if (by === 'passenger') rides.change(ride, 'status', { status: 'cancelled', leg: null, lastCancellation });
  else {
    // A driver who gives up sends the ride back into its search.
    search(rides, ride);
    rides.change(ride, 'status', { status: 'matching', driver: null, acceptedAt: null, leg: null, lastCancellation });
  }
}

function later(rides: Rides, ride: Ride, delayMs: number, run: () => void): void {
  ride.cancelNext = rides.world.clock.after(delayMs, () => {
    if (rides.automatic) run();
  });
}

function drive(rides: Rides, ride: Ride): void {
  ride.cancelNext = rides.world.clock.after(TICK_MS, () => {
    if (!ride.leg) return;
    const { route, drivenM } = ride.leg;
    ride.leg.drivenM = Math.min(route.distanceM, drivenM + DRIVING_SPEED_MPS * (TICK_MS / 1000));
    rides.tell(ride, 'driver_moved');
    passStops(rides, ride);
    if (ride.leg.drivenM < route.distanceM) drive(rides, ride);
    else if (rides.automatic) goOn(rides, ride);
  });
}

function passStops(rides: Rides, ride: Ride): void {
  const next = ride.leg?.stopsAhead[0];
  if (!ride.leg || !next || ride.leg.drivenM < next.atM) return;
  ride.leg.stopsAhead.shift();
  const stops = ride.stops.map((stop) => (stop.id === next.id ? { ...stop, status: 'completed' as const } : stop));
  rides.change(ride, 'stop_completed', { stops });
}

function driverFor(rides: Rides): Driver {
  const { random } = rides.world;
  return { ...random.pick(DRIVERS), id: random.uuid(), phone: '+12695550199' };
}

const atItsEnd = ({ leg: driven }: Ride): Ride['leg'] => driven && { ...driven, drivenM: driven.route.distanceM };
