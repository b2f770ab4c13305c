/*
 * Takes ride orders over HTTP and answers what passengers ask about their rides. An order is read
 * from the body, held against the standing refusals and the registered order checks, and only then
 * becomes a ride that starts its search, its wait or its hold for trusted drivers. What came of it
 * is kept by person and key, and the create-result route answers from that same map, so a client
 * that lost the reply can still learn the outcome. The read routes change nothing.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { isVerified } from '../accounts/capabilities';
import type { Person } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { sha256 } from '../sha256';
import { townAt, townIn } from '../town/countries';
import { holdForTrusted } from '../trusted_drivers/trusted_dispatch';
import type { World } from '../world';
import { isRideClass } from './changes/dispatch_choices';
import { requiredKey, rideOfRequest } from './ordering/ride_requests';
import type { Place, Ride } from './ride';
import { beginRide } from './ride_life';
import { rideRecord, stopRecords } from './ride_record';
import { type Order, rides, type Trip } from './rides';

type OfRide = { Params: { id: string } };

type OrderBody = {
  session_id?: string;
  ride_type?: string;
  payment_method?: string;
  dispatch_type?: string;
  scheduled_at?: string | null;
  trusted_driver_pre_dispatch?: boolean;
  from_address?: string | null;
  to_address?: string | null;
  /** Instead of a session: a trip without a quote. */
  from_lat?: number;
  from_lon?: number;
  to_lat?: number;
  to_lon?: number;
};

/** What a request under a key came to, by person and key. */
const createResults = () => new Map<string, { rideId: string; requestHash: string } | { refused: Refusal }>();

export function registerRides(app: FastifyInstance, world: World): void {
  const held = rides(world);
  const created = world.part(createResults);
  // The person's id is part of the name, so the same key sent by two passengers stands for two
  // separate requests.
  const nameOf = (request: FastifyRequest) => `${passengerOf(world, request).id} ${requiredKey(request)}`;

  app.post<{ Body: OrderBody }>('/api/rides', async (request) => {
    const person = passengerOf(world, request);
    const name = nameOf(request);
    const earlier = created.get(name);
    // A refusal kept under this key is thrown again before the body is read, so a corrected body
    // needs a new key.
    if (earlier && 'refused' in earlier) throw earlier.refused;
    const order = readOrder(world, person, request.body ?? {});
    // The registered checks run only when `refusalOf` finds nothing. `map` then calls each of
    // them, even after one has refused, and the refusal of the earliest registered one wins. Each
    // check gets its own shallow copy of the body.
    const refused =
      refusalOf(world, person, order) ??
      held.orderChecks.map((check) => check(person, { ...request.body })).find((refusal) => refusal !== null);
    if (refused) {
      // Kept before the throw, because the create-result route and a repeat under the same key
      // both look here.
      created.set(name, { refused });
      throw refused;
    }
    const ride = held.add(person, order);
    // These run when the ride can already be found in `held` but hasn't begun, so whatever they
    // note about it is in place before the search starts.
    for (const take of held.afterOrder) take(person, ride, { ...request.body });
    // The hash covers the parsed body written out again: spacing in the request doesn't alter it,
    // but another order of the fields does.
    created.set(name, { rideId: ride.id, requestHash: sha256(JSON.stringify(request.body)) });
    // The flag counts only for a single offer. A reservation or an airport ride that carries it
    // begins in the ordinary way.
    if (request.body.trusted_driver_pre_dispatch && order.dispatchType === 'single_offer') holdForTrusted(world, ride);
    else beginRide(held, ride);
    return { ride: rideRecord(world, ride) };
  });

  app.get('/api/rides/create-result', async (request) => {
    const result = created.get(nameOf(request));
    // Also the answer after a body that `readOrder` rejected, since that leaves no entry. The same
    // key may then be sent again.
    if (!result) return { result: 'UNKNOWN', reason: 'RIDE_CREATE_REQUEST_NOT_OBSERVED', retry_same_key_only: true };
    if ('refused' in result) {
      // The cast relies on every kept refusal having an object with a `code` as its detail. A new
      // order check has to refuse in that form, not with a bare string as `ownAccount` does.
      const { code } = result.refused.detail as { code: string };
      return { result: 'TERMINAL_REQUIRES_NEW_KEY', error_code: code, retry_same_key_only: false };
    }
    // `Rides.get` looks among the archived rides too, so a created ride is still found after it
    // was archived. The status below is the present one, not that at creation.
    const ride = held.get(result.rideId) as Ride;
    return {
      result: 'CREATED',
      ride_id: ride.id,
      ride_status: ride.status,
      dispatch_type: ride.dispatchType,
      ride_type: ride.rideClass,
      country_code: ride.town.countryCode,
      payment_method: ride.paymentMethod,
      request_hash: result.requestHash,
    };
  });

  app.get<OfRide>('/api/rides/:id', async (request) => rideRecord(world, rideOfRequest(world, request)));

  app.get<OfRide>('/api/rides/:id/stops', async (request) => ({
    stops: stopRecords(world, rideOfRequest(world, request)),
  }));

  app.get<OfRide>('/api/rides/passenger/:id/active', async (request) => {
    const ride = held.runningOf(ownAccount(world, request));
    return { ride: ride ? rideRecord(world, ride) : null };
  });

  app.get<OfRide>('/api/passengers/:id/rides', async (request) =>
    held.historyOf(ownAccount(world, request)).map((ride) => rideRecord(world, ride)),
  );
}

/**
 * The id in the path must be that of the passenger who asks; it never selects another person, but
 * ends in a 403 when it differs.
 */
function ownAccount(world: World, request: FastifyRequest): Person {
  const person = passengerOf(world, request);
  if ((request.params as { id: string }).id !== person.id) throw new Refusal(403, 'not_your_account');
  return person;
}

/** A body that can't be read counts as never seen; its key stays free. */
function readOrder(world: World, person: Person, body: OrderBody): Order {
  // A trip planned under the session wins over coordinates in the body. An unknown session falls
  // back to the coordinates, and the 404 comes only when those are incomplete as well.
  const trip = rides(world).plannedTrips.get(body.session_id ?? '') ?? tripOfBody(body);
  if (!trip) throw new Refusal(404, { code: 'session_not_found' });
  // The defaults stand in for absent fields only: an explicit null as `dispatch_type` stays null
  // and fails the test below.
  const { ride_type, payment_method, dispatch_type = 'single_offer', scheduled_at = null } = body;
  const isReservation = dispatch_type === 'reservation';
  // The last condition ties the date to the kind of order. An absent date is parsed as an empty
  // string and gives NaN, so a reservation without a readable date is invalid, and so is a single
  // offer that has one.
  const valid =
    isRideClass(ride_type) &&
    (payment_method === 'cash' || payment_method === 'phone_transfer') &&
    (isReservation || dispatch_type === 'single_offer' || dispatch_type === 'airport_matching') &&
    isReservation === Number.isFinite(Date.parse(scheduled_at ?? ''));
  if (!valid) throw new Refusal(422, { code: 'ride_request_invalid' });
  // Where the pickup lies decides the town, and with it fare and streets; the person's own country
  // counts only when the pickup is in no known town.
  const town = townAt(trip.pickup) ?? townIn(person.countryCode);
  if (!town) throw new Refusal(422, { code: 'country_context_unsupported' });
  // The body may rename the two ends but not move them: the coordinates stay those of the trip,
  // and a null address keeps the trip's own.
  return {
    ...trip,
    pickup: { ...trip.pickup, address: body.from_address ?? trip.pickup.address },
    destination: { ...trip.destination, address: body.to_address ?? trip.destination.address },
    town,
    rideClass: ride_type,
    paymentMethod: payment_method,
    dispatchType: dispatch_type,
    scheduledAt: scheduled_at,
  };
}

function tripOfBody({ from_lat, from_lon, to_lat, to_lon }: OrderBody): Trip | null {
  // The types of the body aren't enforced at run time, hence the `typeof` tests. They also let a
  // coordinate of 0 through, which a test for truth would drop.
  const place = (lat: unknown, lon: unknown): Place | null =>
    typeof lat === 'number' && typeof lon === 'number' ? { lat, lon, address: null } : null;
  const pickup = place(from_lat, from_lon);
  const destination = place(to_lat, to_lon);
  return pickup && destination && { pickup, destination, stops: [] };
}

/** Why this order is refused for good: its key is used up. */
function refusalOf(world: World, person: Person, order: Order): Refusal | null {
  // The first reason found is the one reported: an unverified person who orders a closed class
  // hears about verification. An ECONOMY ride for now needs none, while an ECONOMY reservation
  // does.
  const isReservation = order.dispatchType === 'reservation';
  const needsVerification = isReservation || order.rideClass !== 'ECONOMY';
  if (needsVerification && !isVerified(person)) return new Refusal(403, { code: 'verification_required' });
  if (rides(world).closedClasses.has(order.rideClass)) return new Refusal(409, { code: 'ride_type_unavailable' });
  // Only one ride may run at a time, but a reservation can be ordered during a ride because it
  // doesn't start yet.
  if (!isReservation && rides(world).runningOf(person)) return new Refusal(409, { code: 'active_ride_exists' });
  return null;
}
