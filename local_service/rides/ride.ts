import type { Point, TownCountry } from '../town/countries';
import type { StreetRoute } from '../town/streets';
import type { RideClass } from './fares';

export type Place = Point & { address: string | null };

/** The driver's wait for the passenger, by the world's clock. */
export type Wait = { startedAt: number; endedAt: number | null };

export type RideStop = Place & {
  id: string;
  label: string | null;
  status: 'pending' | 'waiting_free' | 'waiting_paid' | 'completed' | 'cancelled';
  addedByPassenger: boolean;
  wait: Wait | null;
};

/** "scheduled" is a reservation that waits for its time. */
export type RideStatus =
  'scheduled' | 'matching' | 'accepted' | 'driver_arrived' | 'in_progress' | 'completed' | 'cancelled';

export type Driver = {
  id: string;
  fullName: string;
  phone: string;
  rating: number;
  trips: number;
  car: { make: string; model: string; color: string; plate: string };
};

/** The car's present way, how far it has come, and where on it the stops are that it hasn't reached. */
export type Leg = {
  route: StreetRoute;
  drivenM: number;
  stopsAhead: Array<{ id: string; atM: number }>;
  /** The driver has left the planned route, and the service learns of it only when the car has come this far. */
  unnoticedUntilM?: number;
  /** Until this time the car is in a tunnel, and its phone reports nothing. */
  silentUntil?: number;
};

/** The driver's wish to end the ride before its destination. */
export type EarlyEnd = { id: string; expiresAt: number; distanceM: number; timedOutAt: string | null };

export type Ride = {
  id: string;
  /** Rises with everything about the ride that a passenger may have to agree to or see; not while the car moves. */
  version: number;
  status: RideStatus;
  personId: string;
  town: TownCountry;
  rideClass: RideClass;
  paymentMethod: 'cash' | 'phone_transfer';
  paymentId: string;
  dispatchType: 'single_offer' | 'airport_matching' | 'reservation';
  scheduledAt: string | null;
  createdAt: string;
  updatedAt: string;
  pickup: Place;
  destination: Place;
  stops: RideStop[];
  /** From the pickup over the stops to the destination. */
  route: StreetRoute;
  routeEvents: number;
  destinationChanges: number;
  /** In hundredths of the currency. */
  total: number;
  quote: { id: string; hash: string };
  /** Uplifts that the passenger has already agreed to. */
  usedOptions: string[];
  /** By how many per cent the prices on offer have moved since the order. The version says nothing of it. */
  priceDrift: number;
  /** What the search says in place of its window, as while a driver considers the ride. */
  searchReason: string | null;
  search: { windowId: string; sequence: number; openedAt: number; seconds: number } | null;
  driver: Driver | null;
  acceptedAt: string | null;
  leg: Leg | null;
  /** How much longer the car stands where it has halted, in unhurried time; null while it drives. */
  restMs: number | null;
  /** The driver is held up: the car stands and the ride goes no further by itself. */
  paused: boolean;
  pickupWait: Wait | null;
  earlyEnd: EarlyEnd | null;
  dropoffArrival: { id: string; at: string } | null;
  exitClaim: { id: string; at: string } | null;
  lastCancellation: { by: 'passenger' | 'driver' | 'system'; actorId: string; at: string; reason: string } | null;
  /** For the paid wait before the passenger cancelled. */
  cancellationFee: { hundredths: number; collected: boolean } | null;
  /** Takes back what the ride would do next by itself. */
  cancelNext: () => void;
};

export const isOver = ({ status }: Ride) => status === 'completed' || status === 'cancelled';
/** What the passenger's app has to show at once; a reservation before its time isn't. */
export const isRunning = (ride: Ride) => !isOver(ride) && ride.status !== 'scheduled';
export const hasDriver = ({ status }: Ride) => ['accepted', 'driver_arrived', 'in_progress'].includes(status);
export const isWaitedAt = ({ status }: RideStop) => status === 'waiting_free' || status === 'waiting_paid';
export const asksToEndEarly = (ride: Ride) => ride.status === 'in_progress' && ride.earlyEnd?.timedOutAt === null;
export const canBeCancelled = ({ status }: Ride) =>
  ['scheduled', 'matching', 'accepted', 'driver_arrived'].includes(status);

export const WITHOUT_DRIVER = {
  driver: null,
  acceptedAt: null,
  leg: null,
  restMs: null,
  paused: false,
  pickupWait: null,
  earlyEnd: null,
  dropoffArrival: null,
} satisfies Partial<Ride>;
