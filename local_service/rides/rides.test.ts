/*
 * Runs the local service for real and talks to it over HTTP as one logged-in passenger. The tests
 * share the service, the account and the simulated clock, and time passes for the rides when a
 * test advances that clock. They cover the airport zones of each town, a whole ride from search to
 * end, and a reservation beside immediate orders.
 */
import { startTestService } from '../../src/test_kit/service';
import type { LocalService } from '../server';
import { type Call, callService } from '../test_client';
import { metresBetween, TOWN_COUNTRIES } from '../town/countries';

let service: LocalService;
let token: string;
let personId: string;
const phone = '+12695550100';
/**
 * Reads `token` at the time of each call, so calls after the login carry it. The options are
 * spread last and can override it, as the login does with undefined.
 */
const call = (method: string, path: string, options?: Call) =>
  callService(service.url, method, `/api${path}`, { token, ...options });

beforeAll(async () => {
  service = await startTestService();
  const installation = { installation_id: '00000000-0000-4000-8000-000000000001', app_package: 'app.vesk.passenger' };
  const login = await call('POST', '/auth/mobile/login', {
    token: undefined,
    body: { ...installation, phone, password: 'rivers' },
  });
  token = login.body.access_token;
  personId = (await call('GET', '/users/me')).body.id;
});
afterAll(() => service.close());

test.each(TOWN_COUNTRIES)('the airport of $cityName has a pickup zone around its drop-off', async (town) => {
  const zones = async (query = '') =>
    (await call('GET', `/passenger/airport/zones?country=${town.countryCode}${query}`)).body;
  const { items, default_dropoff_point: dropoff } = await zones();
  expect(items).toMatchObject([{ airport_code: town.airport.code, zone_type: 'pickup' }]);
  expect(metresBetween(town.center, dropoff)).toBeLessThan(5000);
  // The ring lists its corners as longitude, latitude, the reverse of the order in which points
  // are written elsewhere here.
  for (const [lon, lat] of items[0].polygon_geometry.coordinates[0]) {
    expect(metresBetween(dropoff, { lat, lon })).toBeLessThan(100);
  }
  expect(await zones('&airport_code=XXX')).toMatchObject({ items: [], default_dropoff_point: null });
});

test('a ride lives from its search to its end, its car on the streets all the way', async () => {
  const { clock } = service.world;
  const ride = service.world.operations.run('add_ride', { phone }) as { id: string };
  const seen: string[] = [];
  let last: { lat: number; lon: number } | null = null;
  // Polls every five simulated seconds, at most 240 times, so a ride that gets stuck ends the loop
  // and fails on the list of statuses below.
  for (let second = 0; second < 1200 && seen.at(-1) !== 'completed'; second += 5) {
    const { body } = await call('GET', `/rides/${ride.id}`);
    // Only a change is noted, so `seen` holds the order of the stages however many polls each one
    // lasts.
    if (body.status !== seen.at(-1)) seen.push(body.status);
    const here = body.driver_location;
    // At most 25 metres a second for five seconds, or standing still; never a jump.
    if (here && last) expect(Math.hypot(here.lat - last.lat, here.lon - last.lon)).toBeLessThan(0.0019);
    // Without a car the memory is cleared, so the first position of a car is never measured
    // against an older one.
    last = here ?? null;
    // These 5000 ms must match the step of the loop, because the bound on the distance above
    // assumes five seconds between two polls.
    clock.advance(5000);
  }
  expect(seen).toEqual(['matching', 'accepted', 'driver_arrived', 'in_progress', 'completed']);
  expect((await call('GET', `/rides/passenger/${personId}/active`)).body).toEqual({ ride: null });
});

test('a reservation waits for its time and keeps no other ride from being ordered', async () => {
  const town = TOWN_COUNTRIES[0];
  if (!town) throw new Error('no town');
  const { lat, lon } = town.center;
  // Each order needs a key of its own, since a refusal sticks to its key. `fields` comes last and
  // can replace any default.
  const order = async (key: number, fields: object) =>
    call('POST', '/rides/', {
      headers: { 'idempotency-key': `key-${key}` },
      body: {
        ride_type: 'ECONOMY',
        payment_method: 'cash',
        from_lat: lat,
        from_lon: lon,
        to_lat: lat + 0.006,
        to_lon: lon + 0.006,
        ...fields,
      },
    });
  const inAnHour = service.world.clock.iso(60 * 60_000);
  const reserved = await order(1, { dispatch_type: 'reservation', scheduled_at: inAnHour });
  expect(reserved.body.ride.status).toBe('scheduled');
  const first = await order(2, {});
  // The reservation is already held when the first immediate order succeeds; the second gets 409
  // because the first is running.
  expect([first.status, (await order(3, {})).status]).toEqual([200, 409]);
  await call('PATCH', `/rides/${first.body.ride.id}/cancel`, { headers: { 'idempotency-key': 'key-4' }, body: {} });
  // Fourteen of the sixty minutes are left at this point, and the reservation must have stopped
  // merely waiting by then.
  service.world.clock.advance(46 * 60_000);
  expect((await call('GET', `/rides/${reserved.body.ride.id}`)).body.status).not.toBe('scheduled');
});
