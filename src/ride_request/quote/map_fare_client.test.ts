/*
 * Checks which quotes are accepted, which refusals mean that the session is gone, and what the
 * client does with replies that come late. The first two tables call plain functions with fixtures
 * that agree with each other, and let each row spoil that agreement in its own way. The client
 * tests run against a fake server that queues its replies, so a test decides in which order they
 * land and what happens between two of them.
 */
import type { api } from '../../core_api/core_client';
import type { PassengerMapFareRequest, PreRidePricingQuote, PreRideSession } from '../records';
import { createPassengerMapFareClient } from './map_fare_client';
import { isAuthoritativePreRideSessionAbsence, resolvePassengerMapFareQuote } from './map_fare_quote';

/**
 * Session and price both spread this object, so they agree unless a row overrides them. The hash
 * is 64 characters long because the route identity takes nothing shorter or longer.
 */
const route = { route_revision: 1, route_hash: 'a'.repeat(64), country_code: 'US' };
const request: PassengerMapFareRequest = {
  scopeKey: 'first',
  passengerId: 'maya',
  countryCode: 'US',
  pickup: { lat: 1, lon: 2 },
  destination: { lat: 3, lon: 4 },
  stop: null,
  locationProof: {
    lat: 1,
    lon: 2,
    accuracy_m: 5,
    captured_at_ms: 0,
    mocked: false,
    platform: 'android',
    source: 'device_gnss',
  },
  precisionMode: false,
};
const { pickup, destination } = request;
/**
 * Takes the request's own points and a stable route, so a new session needs no move and a load
 * makes two calls: create, then price.
 */
const sessionOf = (id: string): PreRideSession => ({
  id,
  passenger_id: 'maya',
  pickup,
  destination,
  stop: null,
  route_stable: true,
  ...route,
});
const economy = { ride_type: 'ECONOMY', passenger_total: 12.5, currency: 'USD' };
const pricingOf = (session_id: string): PreRidePricingQuote => ({
  ok: true,
  session_id,
  ...route,
  currency: 'USD',
  options: [economy],
});

// In the second row session and price agree on TJ, so only the comparison with the request's US
// refuses the quote.
test.each<[string, { session?: object; pricing?: object }, boolean]>([
  ['its own country and a price', {}, true],
  ['another country than the app', { session: { country_code: 'TJ' }, pricing: { country_code: 'TJ' } }, false],
  ['a price of nothing', { pricing: { options: [{ ...economy, passenger_total: 0 }] } }, false],
  ['an option in another currency', { pricing: { options: [{ ...economy, currency: 'TJS' }] } }, false],
  ['no Economy', { pricing: { options: [{ ...economy, ride_type: 'XL' }] } }, false],
])('a quote with %s counts or not', (_what, { session, pricing }, counts) => {
  const quote = resolvePassengerMapFareQuote(
    { ...sessionOf('one'), ...session },
    { ...pricingOf('one'), ...pricing },
    request,
  );
  expect(quote !== null).toBe(counts);
});

// In the third row the error_code is filled, so the matching detail is not looked at. In the last
// one the status alone decides.
test.each([
  [404, { error_code: 'SESSION_NOT_FOUND' }, true],
  [404, { detail: { code: 'session_not_found' } }, true],
  [404, { error_code: 'route_not_found', detail: 'session_not_found' }, false],
  [409, { detail: 'session_not_found' }, false],
])('a refusal with %p and %j says that the trip is gone: %p', (status, data, isGone) => {
  expect(isAuthoritativePreRideSessionAbsence({ response: { status, data } })).toBe(isGone);
});

/** A server whose replies wait until the test lets them go. */
function slowServer() {
  const replies: (() => void)[] = [];
  let made = 0;
  const post = (path: string) =>
    new Promise<{ data: object }>((resolve) => {
      // A pricing path yields the session's id; the path that creates one doesn't match and gets
      // the next number. Ids are dealt out when the call is made, not when it is answered.
      const [, priced] = /session\/(\w+)\/pricing$/.exec(path) ?? [];
      if (!priced) made += 1;
      const data = priced ? pricingOf(priced) : sessionOf(`made${made}`);
      replies.push(() => resolve({ data }));
    });
  const answer = async (reply = replies.shift()) => {
    reply?.();
    // Lets the waiting promise callbacks run, so the client has sent its next call before the test
    // goes on.
    await new Promise(setImmediate);
  };
  const client = createPassengerMapFareClient({ post, patch: post } as unknown as Pick<typeof api, 'post' | 'patch'>);
  return { client, replies, answer };
}

test("a late reply to another country's or person's question never becomes the trip at hand", async () => {
  const { client, replies, answer } = slowServer();
  const old = client.load(request, () => true);
  const next = client.load({ ...request, scopeKey: 'second' }, () => true);
  // Takes the first load's reply out of the queue, so the next two answers go to the second load:
  // its session, then its price.
  const late = replies.shift();
  await answer();
  await answer();
  expect((await next)?.identity.sessionId).toBe('made2');
  // Session made1 arrives while the scope is "second": its own load goes on to ask for the price,
  // but the client doesn't keep it.
  await answer(late);
  await answer();
  expect((await old)?.identity.sessionId).toBe('made1');
  // Nothing is answered here, so this load can only end if the kept session and price serve it
  // without a call.
  const again = await client.load({ ...request, scopeKey: 'second' }, () => true);
  expect(again?.identity.sessionId).toBe('made2');
});

test('a price that nobody waits for any more is no quote', async () => {
  const { client, answer } = slowServer();
  let isWanted = true;
  const quote = client.load(request, () => isWanted);
  await answer();
  // The wish ends between the session and its price, so the check after the pricing call is the
  // one that gives null.
  isWanted = false;
  await answer();
  expect(await quote).toBeNull();
});
