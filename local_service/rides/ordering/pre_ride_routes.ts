/*
 * Lets a passenger plan a trip, move its points and see its price, and later holds the order to
 * that plan. Requests that set points read and prove all of them before the session is touched, so
 * a refused one leaves the session as it was. The order check pushed onto rides looks into the
 * same sessions and compares revision, hash, fare and pickup with what the order states.
 */
import type { FastifyInstance } from 'fastify';
import type { Person } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import { metresBetween, type Point, townIn } from '../../town/countries';
import type { World } from '../../world';
import { isRideClass } from '../changes/dispatch_choices';
import { rides } from '../rides';
import { pickupRefusal } from './pickup_proof';
import { type PlannedStop, plannedFare, preRideSessions, pricingRecord, sessionRecord } from './pre_ride_sessions';

type OfSession = { Params: { id: string } };

/** Trips that are planned and priced before they are ordered. */
export function registerPreRide(app: FastifyInstance, world: World): void {
  const sessions = preRideSessions(world);

  app.post<{ Body: Record<string, unknown> }>('/api/pre-ride/session', async (request) => {
    const person = passengerOf(world, request);
    const { body } = request;
    if (body.passenger_id !== person.id) throw new Refusal(403, { code: 'not_your_account' });
    const town = townIn(String(body.country_code ?? ''));
    if (!town) throw new Refusal(422, { code: 'unsupported_country' });
    // A session starts without a stop; one can come only with a later patch.
    const points = { ...provedPoints(world, body), stop: null };
    return sessionRecord(sessions.create(person, town, points));
  });

  app.patch<OfSession & { Body: Record<string, unknown> }>('/api/pre-ride/session/:id', async (request) => {
    const session = sessions.of(passengerOf(world, request), request.params.id);
    const { body } = request;
    // Left out, the stop stays; null takes it away.
    const stop = body.stop === undefined ? session.stop : body.stop && readStop(body.stop);
    return sessionRecord(sessions.move(session, { ...provedPoints(world, body), stop: stop || null }));
  });

  app.post<OfSession>('/api/pre-ride/session/:id/pricing', async (request) => {
    const session = sessions.of(passengerOf(world, request), request.params.id);
    // Only a flag is kept, not the prices. From now on the session's record carries its pricing,
    // until a move to other points clears the flag.
    session.priced = true;
    return pricingRecord(session);
  });

  rides(world).orderChecks.push((person, body) => orderRefusal(world, person, body));
  world.operations.add('forget_quotes', 'Forgets every planned trip, as after a restart of the service', {}, () =>
    sessions.forget(),
  );
}

/** A ride is made only on the route, at the price and from the pickup that the passenger agreed to. */
function orderRefusal(world: World, person: Person, body: Readonly<Record<string, unknown>>): Refusal | null {
  const sessions = preRideSessions(world);
  if (!sessions.has(body.session_id)) return null;
  // Throws 404 when the session belongs to somebody else, whereas the mismatches below are
  // returned.
  const session = sessions.of(person, body.session_id);
  if (body.route_revision !== session.revision || body.route_hash !== session.hash) {
    return new Refusal(409, { code: 'pre_ride_session_route_mismatch' });
  }
  const fare = isRideClass(body.ride_type) ? plannedFare(session, body.ride_type) : Number.NaN;
  // The app sends whole units and the fare is in hundredths: 19.99 * 100 gives 1998.99… and rounds
  // to 1999. An unknown class makes the fare NaN, which equals nothing, so it is refused here too.
  if (Math.round(Number(body.price) * 100) !== fare)
    return new Refusal(409, { code: 'pre_ride_quote_review_required' });
  return pickupRefusal(world, body.location_proof, session.pickup);
}

function provedPoints(world: World, body: Record<string, unknown>): { pickup: Point; destination: Point } {
  const pickup = readPoint(body.pickup);
  const destination = readPoint(body.destination);
  // Exactly 30 metres is still a trip. The distance is checked before the proof of the pickup.
  if (metresBetween(pickup, destination) < 30) throw new Refusal(422, { code: 'dropoff_destination_required' });
  const refused = pickupRefusal(world, body.location_proof, pickup);
  if (refused) throw refused;
  return { pickup, destination };
}

function readPoint(value: unknown): Point {
  // A missing or null point becomes an empty object, so it ends in the 422 below and not in a
  // TypeError.
  const { lat, lon } = (value ?? {}) as Record<string, unknown>;
  if (typeof lat !== 'number' || typeof lon !== 'number') throw new Refusal(422, { code: 'pre_ride_points_required' });
  return { lat, lon };
}

function readStop(value: unknown): PlannedStop {
  const { label, address } = value as Record<string, unknown>;
  // Empty text and anything that isn't text count as no name.
  const text = (part: unknown) => (typeof part === 'string' && part ? part : null);
  return { ...readPoint(value), label: text(label), address: text(address) };
}
