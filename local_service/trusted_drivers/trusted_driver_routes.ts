/*
 * Gives the passenger's app its endpoints for trusted drivers: some list and remove relationships,
 * the others lead a held ride through options and an offer, or skip to everybody. Options must be
 * asked for before an offer, because that call sets the state and the number that the offer has to
 * match. The app quotes back the numbers it last saw, and an outdated one is refused with 409
 * before anything changes. The state itself lives in trusted_dispatch, and the record builders at
 * the end turn it into the snake_case answers.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { isVerified } from '../accounts/capabilities';
import { type Person, people } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { runningRideOf } from '../rides/driver/ride_operations';
import { exactMoney } from '../rides/fares';
import { rideOfRequest } from '../rides/ordering/ride_requests';
import { type Driver, isOver, type Ride } from '../rides/ride';
import { rides } from '../rides/rides';
import { type TownCountry, townIn } from '../town/countries';
import type { World } from '../world';
import {
  beginRelationships,
  type Relationship,
  relationshipsOf,
  removeRelationship,
  scopeRevisionOf,
} from './relationships';
import { answerOffer, dispatchToAll, offerTo, type TrustedDispatch, trustedDispatches } from './trusted_dispatch';

type OfPreRide = { Params: { id: string }; Body: Record<string, unknown> };

export function registerTrustedDrivers(app: FastifyInstance, world: World): void {
  const ownOf = (person: Person, cityId?: string) => relationshipsOf(world, person, cityId);
  beginRelationships(world);

  // A completed ride stamps the relationship with its driver, if the passenger has one; the list
  // then shows the time as last_confirmed_ride_at.
  rides(world).listen((ride) => {
    if (ride.status !== 'completed') return;
    const person = people(world).get(ride.personId) as Person;
    for (const one of ownOf(person)) if (one.driver.id === ride.driver?.id) one.lastRideAt = ride.updatedAt;
  });

  app.get<{ Querystring: { country_code?: string; city_id?: string } }>(
    '/api/passengers/me/trusted-drivers',
    async (request) => {
      const person = passengerOf(world, request);
      const { country_code = '', city_id = '' } = request.query;
      // If no town is found for the country, the left side is undefined, which differs even from
      // the default '', so a request without parameters is refused too.
      if (townIn(country_code)?.cityId !== city_id) throw new Refusal(422, { code: 'city_context_changed' });
      // An unverified passenger gets an empty list with locked set, not an error.
      const locked = !isVerified(person);
      const items = locked ? [] : ownOf(person, city_id);
      const scope_revision = scopeRevisionOf(world, person.id);
      return { locked, country_code, city_id, scope_revision, items: items.map(relationshipRecord) };
    },
  );

  app.delete<{ Params: { id: string }; Body: Record<string, unknown> }>(
    '/api/passengers/me/trusted-drivers/:id',
    async (request) => {
      const person = passengerOf(world, request);
      const found = ownOf(person).find(({ id }) => id === request.params.id);
      if (!found) throw new Refusal(404, { code: 'trusted_relationship_not_found' });
      // The revision must be the one the app has seen, so a relationship that has changed since
      // isn't removed by an outdated screen. A request without a body fails here as well, with
      // 409.
      if (request.body?.expected_relationship_revision !== found.revision) {
        throw new Refusal(409, { code: 'relationship_revision_changed' });
      }
      removeRelationship(world, found);
      return { ok: true };
    },
  );

  // Nothing of the body is read or kept: the passenger is looked up and the answer is a plain ok.
  app.post('/api/passengers/me/trusted-driver-analytics', async (request) => {
    passengerOf(world, request);
    return { ok: true };
  });

  // The common entrance of the pre-ride endpoints. A ride that was never held gets 404, one that
  // was held but is over gets 410, so the app can tell the two apart.
  const heldRide = (request: FastifyRequest): { ride: Ride; dispatch: TrustedDispatch } => {
    const ride = rideOfRequest(world, request);
    const dispatch = trustedDispatches(world).get(ride.id);
    if (!dispatch) throw new Refusal(404, { code: 'trusted_pre_ride_not_found' });
    if (isOver(ride)) throw new Refusal(410, { code: 'trusted_pre_ride_closed' });
    return { ride, dispatch };
  };

  app.get<OfPreRide>('/api/passengers/pre-rides/:id/trusted-driver-offer', async (request) => {
    const { ride, dispatch } = heldRide(request);
    return bindings(ride, dispatch);
  });

  app.post<OfPreRide>('/api/passengers/pre-rides/:id/trusted-driver-options', async (request) => {
    const { ride, dispatch } = heldRide(request);
    if (request.body.request_epoch !== dispatch.requestEpoch) throw new Refusal(409, { code: 'request_epoch_stale' });
    // Options make sense only while the ride is matching and the search among everybody hasn't
    // begun.
    if (ride.status !== 'matching' || ride.search) throw new Refusal(409, { code: 'trusted_options_unavailable' });
    dispatch.state = 'options_presented';
    dispatch.offer = null;
    // Each list gets its own number: once a second list is out, an offer that quotes 1 no longer
    // matches 2 and is refused as stale.
    dispatch.optionsGeneration += 1;
    const own = ownOf(passengerOf(world, request), ride.town.cityId);
    return {
      ...bindings(ride, dispatch),
      options_generation: dispatch.optionsGeneration,
      options: own.map((relationship) => optionRecord(ride, dispatch, relationship)),
    };
  });

  app.post<OfPreRide>('/api/passengers/pre-rides/:id/trusted-driver-offers', async (request) => {
    const { ride, dispatch } = heldRide(request);
    const { relationship_id, expected_options_generation, expected_relationship_revision } = request.body;
    // Searched among the passenger's own relationships in the ride's town, so an id of somebody
    // else's finds nothing.
    const chosen = ownOf(passengerOf(world, request), ride.town.cityId).find(({ id }) => id === relationship_id);
    const isCurrent =
      dispatch.state === 'options_presented' &&
      expected_options_generation === dispatch.optionsGeneration &&
      expected_relationship_revision === chosen?.revision;
    // `!chosen` is needed beside isCurrent: with an unknown id and no revision in the body, both
    // sides of the last comparison are undefined and would count as equal.
    if (!chosen || !isCurrent) throw new Refusal(409, { code: 'trusted_options_stale' });
    // Checked again here, as the app could name a driver whom the list showed as not selectable.
    if (chosen.availability !== 'free') throw new Refusal(409, { code: 'trusted_driver_not_selectable' });
    offerTo(world, ride, chosen.driver, chosen.id);
    return { offer: bindings(ride, dispatch).offer };
  });

  app.post<OfPreRide>('/api/passengers/pre-rides/:id/trusted-driver-skip', async (request) => {
    const { ride, dispatch } = heldRide(request);
    if (request.body.expected_assignment_generation !== dispatch.assignmentGeneration) {
      throw new Refusal(409, { code: 'assignment_revision_changed' });
    }
    // A ride that is already searching or has left matching isn't dispatched twice; the app just
    // gets its present state.
    if (ride.status === 'matching' && !ride.search) dispatchToAll(world, ride);
    return bindings(ride, dispatch);
  });

  // Answers in place of the timer that offerTo set, which answerOffer cancels. Without `accepts`
  // the driver takes the ride; if no offer is waiting, the operation fails with the 409 of
  // answerOffer.
  world.operations.add(
    'trusted_driver_answers',
    'The trusted driver who was asked takes the ride or declines it',
    { phone: '+12695550100', accepts: true },
    ({ phone, accepts = true }) => answerOffer(world, runningRideOf(world, phone), accepts ? 'committed' : 'declined'),
  );
}

const profileOf = ({ fullName, car }: Driver) => ({
  display_name: fullName,
  avatar_url: null,
  vehicle: { make: car.make, model: car.model, year: 2022, vehicle_class: 'ECONOMY' },
});

const relationshipRecord = ({ id, driver, revision, lastRideAt }: Relationship) => ({
  id,
  driver_id: driver.id,
  status: 'active',
  slot_occupying: true,
  relationship_revision: revision,
  last_confirmed_ride_at: lastRideAt,
  profile: profileOf(driver),
});

/**
 * What the app must know to make its next call: request_epoch goes back with the request for
 * options, assignment_generation with a skip. A missing offer stays null, and the expiry, kept in
 * milliseconds, goes out as an ISO time.
 */
function bindings(ride: Ride, dispatch: TrustedDispatch) {
  const { offer } = dispatch;
  return {
    pre_ride_id: ride.id,
    state: dispatch.state,
    offer: offer && { id: offer.id, status: offer.status, expires_at: new Date(offer.expiresAt).toISOString() },
    request_epoch: dispatch.requestEpoch,
    assignment_generation: dispatch.assignmentGeneration,
    country_code: ride.town.countryCode,
    city_id: ride.town.cityId,
    vehicle_class: ride.rideClass,
    route_version: ride.routeEvents,
    pickup_location_proof_version: 1,
    country_context_version: 1,
    city_context_version: 1,
    payment_method_revision: 1,
  };
}

/**
 * One row of the list. It is built from the ride as it is now, so the price and the times are
 * those of the moment the options were presented.
 */
function optionRecord(ride: Ride, dispatch: TrustedDispatch, relationship: Relationship) {
  const { driver, availability } = relationship;
  // Only 'free' can be selected; 'busy' adds a forecast, and 'already_next' adds the ids for the
  // app's next action.
  const free = availability === 'free';
  // With a route of 900 s the passenger is told 240 + 900 = 1140 s in all. The pickup costs
  // nothing extra, so the ride's price and the passenger's total are the same sum.
  const rideSeconds = ride.route.durationS;
  return {
    relationship_id: relationship.id,
    driver_id: driver.id,
    option_quote_token: `${ride.id}.${dispatch.optionsGeneration}.${relationship.id}`,
    relationship_revision: relationship.revision,
    preference_revision: 1,
    selectable: free,
    availability,
    busy_forecast: availability === 'busy' ? forecast(PICKUP_S) : null,
    next_action:
      availability === 'already_next'
        ? {
            requested_driver_id: driver.id,
            trusted_relationship_id: relationship.id,
            request_epoch: dispatch.requestEpoch,
          }
        : null,
    pickup_eta_seconds: PICKUP_S,
    pickup_route_distance_meters: 1900,
    pricing: {
      currency_code: currencyOf(ride.town),
      trusted_pickup_charge: '0.00',
      main_ride_price: exactMoney(ride.total),
      passenger_total: exactMoney(ride.total),
      pickup_eta_seconds: PICKUP_S,
      ride_eta_seconds: rideSeconds,
      total_time_seconds: PICKUP_S + rideSeconds,
    },
    profile: profileOf(driver),
  };
}

/**
 * These constants stand below the functions that use them, which works because those run on a
 * request, after the whole module has been loaded.
 */
const PICKUP_S = 240;
const currencyOf = (town: TownCountry) => town.currency.code;
/**
 * The wait until the driver is free, then the same with the pickup added: for 240 s the totals are
 * 540 to 840 s.
 */
const forecast = (pickup: number) => ({
  release_wait_low_seconds: 300,
  release_wait_high_seconds: 600,
  total_wait_low_seconds: 300 + pickup,
  total_wait_high_seconds: 600 + pickup,
});
