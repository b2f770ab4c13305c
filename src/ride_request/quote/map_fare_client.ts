/*
 * Gets a fare by way of a session on the server: take the one at hand or create one, move it if
 * its points differ from the request, then ask for its price. The scope and its session live in
 * the closure, so a later load in the same scope can skip what is already done. After the server
 * calls, load asks whether the quote is still wanted before it goes on. A quote leaves only when
 * session, price and request have been checked together.
 */
import type { api } from '../../core_api/core_client';
import type { PassengerMapFareQuote, PassengerMapFareRequest, PreRidePricingQuote, PreRideSession } from '../records';
import { isAuthoritativePreRideSessionAbsence, resolvePassengerMapFareQuote } from './map_fare_quote';
import { readPreRidePricing, readPreRideSession } from './pre_ride_records';
import { corePreRideSessionMatchesExpectedRoute } from './route_identity';

/**
 * What a caller already has. It is looked at only with allowReuse and while no session is held,
 * and must be for the same passenger and country.
 */
export type PassengerMapFareReuse = {
  session: PreRideSession | null;
  pricing: PreRidePricingQuote | null;
  allowReuse: boolean;
};

export type PassengerMapFareClient = {
  reset(): void;
  /** Null when the caller no longer wants the quote. */
  load(
    request: PassengerMapFareRequest,
    stillCurrent: () => boolean,
    reuse?: PassengerMapFareReuse,
  ): Promise<PassengerMapFareQuote | null>;
};

export type MapFareErrorCode =
  'pre_ride_route_identity_missing' | 'pre_ride_session_route_mismatch' | 'pre_ride_pricing_route_conflict';

const fareError = (code: MapFareErrorCode) => Object.assign(new Error(code), { code });

/**
 * The encoding keeps an id with a slash or a question mark within one part of the path.
 */
export const sessionPath = (id: string) => `/pre-ride/session/${encodeURIComponent(id)}`;

/** Owns one session of the server at a time: makes it, moves its points and asks for its price. */
export function createPassengerMapFareClient(client: Pick<typeof api, 'post' | 'patch'>): PassengerMapFareClient {
  let scopeKey: string | null = null;
  // Belongs to scopeKey: the two change together when the scope does, or the session of one scope
  // would answer for another.
  let held: PreRideSession | null = null;

  /** A reply to an earlier scope serves its own load and is not kept, nor is one that names no session. */
  const hold = (request: PassengerMapFareRequest, session: PreRideSession | null) => {
    if (scopeKey === request.scopeKey) held = session?.id ? session : null;
  };

  async function create(request: PassengerMapFareRequest): Promise<PreRideSession> {
    const { data } = await client.post('/pre-ride/session', {
      passenger_id: request.passengerId,
      country_code: request.countryCode,
      pickup: request.pickup,
      destination: request.destination,
      location_proof: request.locationProof,
    });
    const session = readPreRideSession(data);
    // Kept even if the caller has lost interest meanwhile, so the next load in this scope can move
    // this session instead of creating another.
    hold(request, session);
    return session;
  }

  async function move(request: PassengerMapFareRequest, session: PreRideSession): Promise<PreRideSession> {
    const { data } = await client.patch(sessionPath(idOf(session)), {
      pickup: request.pickup,
      destination: request.destination,
      stop: request.stop,
      location_proof: request.locationProof,
      precision_mode: request.precisionMode,
      zoom: request.zoom,
    });
    const moved = readPreRideSession(data);
    hold(request, moved);
    return moved;
  }

  /** Moves the session to the request's points; one that the server has dropped is replaced. */
  async function bringToPoints(
    request: PassengerMapFareRequest,
    session: PreRideSession,
    stillCurrent: () => boolean,
  ): Promise<PreRideSession | null> {
    try {
      // The await matters: without it a refusal would pass by the catch below and a dropped
      // session would never be replaced.
      return await move(request, session);
    } catch (failure) {
      // Only a session that is gone, for a quote still wanted, leads to a new one. A timeout, say,
      // is passed on and the held session stays.
      if (!stillCurrent() || !isAuthoritativePreRideSessionAbsence(failure)) throw failure;
    }
    const created = await create(request);
    if (!stillCurrent()) return null;
    // A session is made without the stop.
    return request.stop ? move(request, created) : created;
  }

  async function price(request: PassengerMapFareRequest, session: PreRideSession): Promise<PreRidePricingQuote | null> {
    try {
      return readPreRidePricing((await client.post(`${sessionPath(idOf(session))}/pricing`)).data);
    } catch (failure) {
      // This load still fails, but the next one in the scope starts with a new session.
      if (isAuthoritativePreRideSessionAbsence(failure)) hold(request, null);
      throw failure;
    }
  }

  async function load(
    request: PassengerMapFareRequest,
    stillCurrent: () => boolean,
    reuse?: PassengerMapFareReuse,
  ): Promise<PassengerMapFareQuote | null> {
    if (scopeKey !== request.scopeKey) {
      scopeKey = request.scopeKey;
      held = null;
    }
    const offered = reuse?.allowReuse ? reuse.session : null;
    if (!held && offered?.passenger_id === request.passengerId && offered.country_code === request.countryCode) {
      // The price given beside the session replaces the one inside it. Whether both fit the
      // request's points is decided below.
      held = { ...offered, pricing: reuse?.pricing };
    }
    if (!stillCurrent()) return null;
    // Answers without a call when the held session already has a price for these very points.
    const known = resolvePassengerMapFareQuote(held, held?.pricing, request);
    if (known) return known;

    let session = held ?? (await create(request));
    if (!stillCurrent()) return null;
    if (!session.id) throw fareError('pre_ride_route_identity_missing');
    // True for points that have changed, for a route that isn't stable yet, and for a new session
    // that still lacks the request's stop.
    if (!isSettled(session, request)) {
      const moved = await bringToPoints(request, session, stillCurrent);
      if (!moved || !stillCurrent()) return null;
      // One move is all that is tried: pricing a session with other points would give the fare of
      // another trip.
      if (!isSettled(moved, request)) throw fareError('pre_ride_session_route_mismatch');
      session = moved;
    }
    // The server may send the price along with the session, which spares the pricing call.
    const attached = resolvePassengerMapFareQuote(session, session.pricing, request);
    if (attached) return attached;

    const pricing = await price(request, session);
    if (!stillCurrent()) return null;
    const quote = resolvePassengerMapFareQuote(session, pricing, request);
    if (!quote) throw fareError('pre_ride_pricing_route_conflict');
    // Keeps the price with its session, so that the same request is answered at once next time.
    hold(request, { ...session, pricing });
    return quote;
  }

  return {
    load,
    // A load under way still serves its caller, but its session is not kept unless its scope has
    // been set again by then.
    reset() {
      scopeKey = null;
      held = null;
    },
  };
}

/**
 * Throws before a path is built, so no call goes out with an empty id.
 */
const idOf = (session: PreRideSession) => {
  if (!session.id) throw fareError('pre_ride_route_identity_missing');
  return session.id;
};

/**
 * The session's own id is passed as the expected one, so what is really compared here is the
 * points.
 */
const isSettled = (session: PreRideSession, { pickup, stop, destination }: PassengerMapFareRequest) =>
  session.route_stable === true &&
  corePreRideSessionMatchesExpectedRoute(session, { sessionId: session.id ?? '', pickup, stop, destination });
