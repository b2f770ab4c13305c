/*
 * Runs the clients of a ride request against a local test service: planning and pricing a trip,
 * payment methods, Bonus, creating the ride and offering it to the passenger's own drivers. One
 * service and one signed-in passenger are shared by all the tests, so a test that changes the
 * service's settings sets them back and created rides are cancelled. Most tests first obtain a
 * quote, whose session, route revision and route hash are then carried into each later call; the
 * service or the client refuses when these no longer agree. The service's request log shows which
 * calls the fare client really made.
 */
import type { LocalService } from '../../local_service/server';
import { TOWN_COUNTRIES } from '../../local_service/town/countries';
import { api, getSignInGeneration, uuidv4 } from '../core_api/core_client';
import { passengerBonusAPI } from '../core_api/endpoints/passenger_bonus_api';
import { ridesAPI } from '../core_api/endpoints/rides_api';
import {
  type TrustedDriverBinding,
  type TrustedDriverOfferOption,
  trustedDriverAPI,
} from '../core_api/endpoints/trusted_driver_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { normalizeStoredRouteResult } from '../route_guidance/stored_route';
import { startTestService } from '../test_kit/service';
import { passengerRideCreateFailureDiagnostic } from './create/ride_create_controls';
import { readBonusSplitPreview, resolveBonusRideCreateConsent } from './payment/bonus_preview';
import {
  canCommitPassengerPaymentCatalog,
  isCatalogPaymentMethodSelectable,
  shouldPreservePassengerPaymentIntentAfterCatalogRefresh,
} from './payment/payment_catalog';
import { passengerPaymentMethodsAPI } from './payment/payment_methods_api';
import { createPassengerMapFareClient } from './quote/map_fare_client';
import { passengerMapFareQuoteUnchanged } from './quote/map_fare_quote';
import { corePreRideResponseMatchesRouteIdentity } from './quote/route_identity';
import type { PassengerMapFareQuote, PassengerMapFareRequest, PickupLocationProof } from './records';
import { trustedDriverRelationshipCount } from './trusted_drivers/trusted_driver_rules';

const phone = '+12695550100';
const town = TOWN_COUNTRIES[0] as (typeof TOWN_COUNTRIES)[number];
/**
 * Offsets are in degrees from the town's centre, so the trips stay in the area the service knows.
 */
const at = (north: number, east: number) => ({ lat: town.center.lat + north, lon: town.center.lon + east });
/**
 * A function, not a constant, because the capture time must be fresh at each use. The place equals
 * the default pickup.
 */
const proof = (): PickupLocationProof => ({
  ...at(0, 0),
  accuracy_m: 8,
  captured_at_ms: Date.now(),
  mocked: false,
  platform: 'android',
  source: 'device_gnss',
});

let service: LocalService;
let passengerId: string;
// The order matters: the service must run before the sign-in, and the passenger's id can be asked
// for only once signed in.
beforeAll(async () => {
  service = await startTestService();
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');
  passengerId = String((await usersAPI.getMe()).id);
});
afterAll(() => service.close());
// Empties the log in place, so calls made by the sign-in or an earlier test don't count in the
// next one.
beforeEach(() => service.world.requests.splice(0));

const operate = (name: string, input: object = {}) => service.world.operations.run(name, input);
/** What the app asked of planned trips, without their ids. */
const asked = () =>
  service.world.requests
    .filter(({ path }) => path.includes('/pre-ride/'))
    .map(({ method, path }) => `${method} ${path.endsWith('/pricing') ? 'pricing' : 'session'}`);
/**
 * Tells the client that the caller still wants the answer; a check that says no makes load return
 * null.
 */
const always = () => true;

/**
 * Built on each call, since passengerId is set only after sign-in and the proof must be new.
 */
const request = (change: Partial<PassengerMapFareRequest> = {}): PassengerMapFareRequest => ({
  scopeKey: 'scope-1',
  passengerId,
  countryCode: 'US',
  pickup: at(0, 0),
  destination: at(0.008, 0.008),
  stop: null,
  locationProof: proof(),
  precisionMode: false,
  ...change,
});

/**
 * Each quote comes from a new client, which remembers no earlier session and therefore plans a
 * trip of its own.
 */
async function quoted(change: Partial<PassengerMapFareRequest> = {}): Promise<PassengerMapFareQuote> {
  const quote = await createPassengerMapFareClient(api).load(request(change), always);
  if (!quote) throw new Error('no quote');
  return quote;
}

/**
 * The price is that of the first option, which must be the class named in ride_type; the first
 * test below pins ECONOMY in that place. The extra fields come last so that a test can spoil or
 * add one term.
 */
const order = ({ identity, pricing }: PassengerMapFareQuote, fields: object = {}) => ({
  session_id: identity.sessionId,
  route_revision: identity.routeRevision,
  route_hash: identity.routeHash,
  ride_type: 'ECONOMY',
  payment_method: 'cash',
  location_proof: proof(),
  price: pricing.options[0]?.passenger_total,
  dispatch_type: 'single_offer',
  scheduled_at: null,
  ...fields,
});

// One client is kept throughout, because what it remembers between loads is what is being tested.
// The log grows with it, so each slice skips the calls already checked.
test('a trip is planned once, moved with its points and priced again only when they change', async () => {
  const client = createPassengerMapFareClient(api);
  const first = await client.load(request(), always);
  expect(first?.pricing.options.map(({ ride_type }) => ride_type)).toEqual(['ECONOMY', 'XL', 'PREMIUM']);
  expect(normalizeStoredRouteResult(first?.session.route)).toMatchObject({ source: 'online', isFallback: false });
  expect(asked()).toEqual(['POST session', 'POST pricing']);
  // The new request carries a newer proof but the same points and scope, and the count stays at
  // two: a later proof alone causes no call.
  expect(await client.load(request(), always)).toMatchObject({ pricing: first?.pricing, identity: first?.identity });
  expect(asked()).toHaveLength(2);

  // Adding a stop changes the route, not the trip: the session is patched, its revision rises from
  // 1 to 2, and the new route needs its own price.
  const stop = { ...at(0.002, 0.004), label: 'Bakery' };
  const withStop = await client.load(request({ stop }), always);
  expect(withStop?.identity).toMatchObject({ sessionId: first?.identity.sessionId, routeRevision: 2 });
  expect(asked().slice(2)).toEqual(['PATCH session', 'POST pricing']);

  // The client still holds the old session, so it tries to patch that first. When this fails it
  // plans a new trip, adds the stop with a second patch and asks for the price, four calls in all.
  operate('forget_quotes');
  const replaced = await client.load(request({ stop: { ...stop, ...at(0.003, 0.004) } }), always);
  expect(replaced?.identity.sessionId).not.toBe(first?.identity.sessionId);
  // A trip is made without its stop.
  expect(asked().slice(4)).toEqual(['PATCH session', 'POST session', 'PATCH session', 'POST pricing']);
  // The caller has moved on, so the result is null and not an error.
  expect(await client.load(request({ scopeKey: 'scope-2' }), () => false)).toBeNull();
});

// The service prices the patched trip in its own reply, and that price can be held against the one
// the passenger saw without a second pricing call.
test('moving a trip to the points it has keeps its price for the ride request', async () => {
  const { identity, pricing } = await quoted();
  const { pickup, destination, locationProof } = request();
  const body = { pickup, destination, location_proof: locationProof, precision_mode: false };
  const { data } = await api.patch(`/pre-ride/session/${identity.sessionId}`, body);
  expect(passengerMapFareQuoteUnchanged(pricing, data.pricing, identity)).toBe(true);
  // Only the second class, XL, gets another price, in a copy. A change in a class the passenger
  // may not have chosen still makes the quote a different one.
  const raised = {
    ...data.pricing,
    options: data.pricing.options.with(1, { ...data.pricing.options[1], passenger_total: 1 }),
  };
  expect(passengerMapFareQuoteUnchanged(pricing, raised, identity)).toBe(false);
  // The same amounts under another policy version don't count as unchanged.
  const underNewPolicy = { ...data.pricing, pricing_policy_version: 'next' };
  expect(passengerMapFareQuoteUnchanged(pricing, underNewPolicy, identity)).toBe(false);
  // Options are matched by class, not by place in the list, so the reversed copy is still the same
  // quote.
  expect(
    passengerMapFareQuoteUnchanged(pricing, { ...data.pricing, options: data.pricing.options.toReversed() }, identity),
  ).toBe(true);
});

// Each row falsifies one field of an otherwise true reply. Foreign prices and passengers are
// conflicts, a trip with other points or an unsettled route is a mismatch, and a trip without an
// id gives nothing to compare.
test.each<[string, 'session' | 'pricing', object, string]>([
  ['the price of another session', 'pricing', { session_id: 'another' }, 'pre_ride_pricing_route_conflict'],
  ['the price of an earlier route', 'pricing', { route_revision: 7 }, 'pre_ride_pricing_route_conflict'],
  ['a price under another hash', 'pricing', { route_hash: 'a'.repeat(64) }, 'pre_ride_pricing_route_conflict'],
  ['a price of another country', 'pricing', { country_code: 'TJ' }, 'pre_ride_pricing_route_conflict'],
  ['a price in another currency', 'pricing', { currency: 'TJS' }, 'pre_ride_pricing_route_conflict'],
  ['a trip of another passenger', 'session', { passenger_id: 'another' }, 'pre_ride_pricing_route_conflict'],
  ['a trip from elsewhere', 'session', { pickup: at(0.001, 0) }, 'pre_ride_session_route_mismatch'],
  ['a route that still changes', 'session', { route_stable: false }, 'pre_ride_session_route_mismatch'],
  ['a reply without a trip', 'session', { id: null }, 'pre_ride_route_identity_missing'],
])('%s makes no quote', async (_fault, reply, change, code) => {
  // The real call goes through first and only the reply of the chosen kind is altered, so the
  // client meets a fault in an otherwise working exchange.
  const changed = async (answer: Promise<{ data: object }>, kind: string) => {
    const { data } = await answer;
    return { data: kind === reply ? { ...data, ...change } : data };
  };
  // Both kinds are posted, so the path has to tell them apart. A patch concerns the session in any
  // case.
  const kindOf = (path: string) => (path.endsWith('/pricing') ? 'pricing' : 'session');
  const client = createPassengerMapFareClient({
    post: ((path: string, body: object) => changed(api.post(path, body), kindOf(path))) as typeof api.post,
    patch: ((path: string, body: object) => changed(api.patch(path, body), 'session')) as typeof api.patch,
  });
  await expect(client.load(request(), always)).rejects.toMatchObject({ code, message: code });
});

// The stop is added by a patch after the trip is planned, so this quote is at revision 2 and the 1
// sent below names a route that has been replaced.
test('the service takes a ride on the agreed terms only, and sends it where it was planned', async () => {
  const quote = await quoted({ stop: { ...at(0.002, 0.004), label: 'Bakery' } });
  const refusedFor = async (fields: object) => {
    // A refusal is caught and returned as a value. A ride that was wrongly accepted would be read
    // as a failure without the expected code, and the comparison would fail.
    const failure = await ridesAPI.createRide(order(quote, fields), uuidv4()).catch((error: unknown) => error);
    return passengerRideCreateFailureDiagnostic(failure).code;
  };
  expect(await refusedFor({ route_revision: 1 })).toBe('pre_ride_session_route_mismatch');
  expect(await refusedFor({ price: 1 })).toBe('pre_ride_quote_review_required');
  expect(await refusedFor({ location_proof: { ...proof(), mocked: true } })).toBe('pickup_location_mocked');
  // The method is switched off after the quote was made, so the refusal comes from the rule in
  // force when the ride is created.
  operate('phone_transfer', { available: false });
  expect(await refusedFor({ payment_method: 'phone_transfer' })).toBe('phone_transfer_disabled_by_country_policy');
  operate('phone_transfer', { available: true });

  const ride = (await ridesAPI.createRide(order(quote), uuidv4())) as Record<string, unknown>;
  // The ride heads for the destination, not the stop; stops are kept apart and read with their own
  // call. The price is turned into a number before comparing, because it may come as text.
  expect(ride).toMatchObject({ status: 'matching', to_lat: request().destination.lat });
  expect(Number(ride.price)).toBe(quote.pricing.options[0]?.passenger_total);
  expect((await ridesAPI.getRideStops(String(ride.id))).stops).toMatchObject([{ label: 'Bakery' }]);
  await ridesAPI.cancelRide(String(ride.id));
});

// The country is asked for with spaces and in lower case, and the reply must still count for "US".
test('the payment catalogue counts for the country and sign-in that asked for it', async () => {
  const response = await passengerPaymentMethodsAPI.getCatalog(' us ');
  const signIn = getSignInGeneration();
  // Each value at the time of asking stands beside its present value. A difference in country,
  // epoch or sign-in makes the reply too late.
  const reply = {
    response,
    requestedCountryCode: 'US',
    currentCountryCode: 'US',
    requestEpoch: 1,
    currentEpoch: 1,
    requestedSignIn: signIn,
    currentSignIn: signIn,
  };
  const catalog = canCommitPassengerPaymentCatalog(reply);
  const selectable = (['cash', 'phone_transfer', 'card'] as const).filter((method) =>
    isCatalogPaymentMethodSelectable(catalog, method),
  );
  expect(selectable).toEqual(['cash', 'phone_transfer']);
  const late = [{ currentCountryCode: 'TJ' }, { currentEpoch: 2 }, { currentSignIn: signIn + 1 }];
  // Takes selected_method out, so that one fault can leave it away and another can put a method in
  // its place. Both must be refused: the field has to be there and may not choose for the
  // passenger.
  const { selected_method, ...undecided } = response as Record<string, unknown>;
  const { methods } = response as { methods: object[] };
  // Cash and phone transfer are already selectable, so what this changes is card, and a catalogue
  // that opens card is refused as a whole.
  const allOpen = methods.map((entry) => ({ ...entry, selectable: true, availability: 'AVAILABLE' }));
  const faults = [
    ...late,
    { response: undecided },
    { response: { ...undecided, selected_method: 'CASH' } },
    { response: { ...undecided, selected_method, methods: allOpen } },
  ];
  for (const fault of faults) expect(canCommitPassengerPaymentCatalog({ ...reply, ...fault })).toBeNull();

  // A choice outlives a refresh while the sign-in and country are the same and the new catalogue
  // still lets the method be chosen. Each change below breaks one of these.
  const chosen = {
    previousScope: { countryCode: 'US', signIn },
    requestedCountryCode: 'US',
    requestedSignIn: signIn,
    selection: { countryCode: 'US', method: 'cash' as const },
    catalog,
  };
  expect(shouldPreservePassengerPaymentIntentAfterCatalogRefresh(chosen)).toBe(true);
  const outdated = [
    { requestedSignIn: signIn + 1 },
    { selection: { countryCode: 'TJ', method: 'cash' as const } },
    { selection: { countryCode: 'US', method: 'card' as const } },
  ];
  for (const change of outdated) {
    expect(shouldPreservePassengerPaymentIntentAfterCatalogRefresh({ ...chosen, ...change })).toBe(false);
  }
});

// Consent is bound to a preview: what the passenger agreed to is compared with a fresh answer just
// before the ride would be created.
test('Bonus pays for the split that the passenger saw', async () => {
  const { identity, pricing } = await quoted();
  const fare = String(pricing.options[0]?.passenger_total);
  // Asks for the whole fare to be paid with Bonus, and names the planned route so that the split
  // can be tied to it. Each call asks the service anew.
  const preview = async () =>
    readBonusSplitPreview(
      await passengerBonusAPI.previewSplit({
        total_ride_fare: fare,
        requested_bonus_portion: fare,
        country: 'US',
        ride_type: 'ECONOMY',
        pre_ride_session_id: identity.sessionId,
        pre_ride_route_revision: identity.routeRevision,
        pre_ride_route_hash: identity.routeHash,
        metadata: { minimum_fare_applied: false },
      }),
    );
  const consentedPreview = await preview();
  expect(consentedPreview).toMatchObject({ can_use_bonus: true, unavailable_reasons: [] });
  // The split must repeat the session, revision and hash of the quote, or it would belong to
  // another route.
  expect(corePreRideResponseMatchesRouteIdentity(consentedPreview, identity)).toBe(true);
  const consent = { bonusRequested: true, consentedPreview, requestedBonusPortion: fare };
  // Two separate previews with the same terms are enough; the fields for the ride request come out
  // with the status.
  expect(resolveBonusRideCreateConsent({ ...consent, currentPreview: await preview() })).toMatchObject({
    status: 'ready',
    fields: { use_bonus: true, requested_bonus_portion: fare },
  });
  operate('bonus_reasons', { reasons: ['active_bonus_authorization_exists'] });
  const refused = await preview();
  // The second round compares the refusal with itself. Equal previews are not enough: while the
  // current one refuses Bonus, the passenger has to decide again.
  for (const seen of [consentedPreview, refused]) {
    const { status } = resolveBonusRideCreateConsent({ ...consent, consentedPreview: seen, currentPreview: refused });
    expect(status).toBe('reconsent_required');
  }
  // The service outlives this test, so the reasons must not stay behind for the next ones.
  operate('bonus_reasons');
});

// The steps depend on each other: the ride must be created with the pre-dispatch flag, its offer
// state gives the binding, the binding gets the options, and the offer names the generation those
// options came from.
test("a ride goes to the passenger's own driver first", async () => {
  const list = await trustedDriverAPI.listRelationships('US', town.cityId);
  expect(trustedDriverRelationshipCount(list)).toBe(3);
  const ride = await ridesAPI.createRide(order(await quoted(), { trusted_driver_pre_dispatch: true }), uuidv4());
  const { id } = ride as { id: string };
  const binding = (await trustedDriverAPI.getOfferState(id)) as TrustedDriverBinding;
  expect(binding).toMatchObject({ state: 'pre_ride_ready', pre_ride_id: id });
  const quote = await trustedDriverAPI.quoteOptions(binding, 'economy');
  const options = quote.options as (TrustedDriverOfferOption & { selectable: boolean })[];
  // The list may hold drivers who can't be asked now, so the first selectable one is taken.
  const free = options.find(({ selectable }) => selectable) as TrustedDriverOfferOption;
  const { offer } = await trustedDriverAPI.sendOffer(id, Number(quote.options_generation), free);
  expect(offer).toMatchObject({ status: 'sent' });
  // Moves the service's clock on by 11 s instead of waiting for the driver's answer.
  operate('advance', { ms: 11_000 });
  expect(await trustedDriverAPI.getOfferState(id)).toMatchObject({ state: 'assigned' });
  // The ride itself must show the same driver as the offer, not just the offer state.
  expect(await ridesAPI.getRide(id)).toMatchObject({ status: 'accepted', driver_id: free.driver_id });
  await ridesAPI.cancelRide(id);
});

// Skipping needs the current assignment generation. The wrong one, 99, has to be refused without
// ending the wait for the own driver, since the correct skip that follows must still start the
// standard dispatch.
test('a ride without an answer from the own driver goes to everybody', async () => {
  const ride = await ridesAPI.createRide(order(await quoted(), { trusted_driver_pre_dispatch: true }), uuidv4());
  const { id } = ride as { id: string };
  const { assignment_generation } = await trustedDriverAPI.getOfferState(id);
  await expect(trustedDriverAPI.skip(id, 99)).rejects.toThrow();
  expect(await trustedDriverAPI.skip(id, Number(assignment_generation))).toMatchObject({
    state: 'standard_dispatch_active',
  });
  // The ride is not closed by the skip: it reports that the search goes on.
  expect(await ridesAPI.getRide(id)).toMatchObject({ dispatch_continuation: { reason: 'SEARCH_IN_PROGRESS' } });
  await ridesAPI.cancelRide(id);
});
