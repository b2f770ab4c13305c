import { people } from '../../local_service/accounts/people';
import { sessions } from '../../local_service/accounts/sessions';
import { goOnUntil } from '../../local_service/rides/ride_life';
import { anyTrip, rides } from '../../local_service/rides/rides';
import type { LocalService } from '../../local_service/server';
import { townIn } from '../../local_service/town/countries';
import { setActiveMobileAppContext } from '../app_context/active_context';
import type { MobileAppContext, MobileCountry } from '../app_context/mobile_app_context';
import { setAccessToken } from '../core_api/core_client';
import { phone, resetPhone } from '../test_kit/phone';
import { startTestService } from '../test_kit/service';
import { computeActiveRideOnlineRouteStrict } from './active_ride_route';
import { parseLocateSnapPoint, snapToRoadViaCanonicalRouting } from './road_snap';
import { computeCanonicalRoute } from './routing_clients';

// Each route would start a download of its map that outlives the test.
jest.mock('./chunk_prefetch');

const FROM = { lat: 38.5598, lon: 68.787 };
const TO = { lat: 38.5678, lon: 68.795 };
const ACTIVE = 'GET /api/routing/rides/*/active';

let service: LocalService;
const enter = (country_code: MobileCountry) => setActiveMobileAppContext({ country_code } as MobileAppContext);
const asked = () =>
  service.world.requests
    .splice(0)
    .filter(({ path }) => path.startsWith('/api/routing'))
    .map(({ status }) => status);
const answer = (body: unknown, status = 200) => service.world.switches.add({ match: ACTIVE, refuse: { status, body } });

function signIn() {
  const { world } = service;
  const person = people(world).add({ phone: `+9929${world.random.hex(8)}`, fullName: 'Rider' });
  const installation = { installation_id: world.random.uuid(), app_package: 'app.vesk.passenger' };
  setAccessToken(sessions(world).credentials(sessions(world).start(person, installation)).access_token);
  return person;
}

function rideInProgress() {
  const town = townIn('TJ');
  if (!town) throw new Error('no town');
  const held = rides(service.world);
  const ride = held.add(signIn(), {
    ...anyTrip(town),
    town,
    rideClass: 'ECONOMY',
    paymentMethod: 'cash',
    dispatchType: 'single_offer',
    scheduledAt: null,
  });
  goOnUntil(held, ride, 'accepted');
  return { ride, drive: () => goOnUntil(held, ride, 'in_progress') };
}

const readRoute = (rideId: string) =>
  computeActiveRideOnlineRouteStrict({ waypoints: [FROM, TO], debugMeta: { rideId } });

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  await resetPhone();
  enter('TJ');
  asked();
});
afterEach(() => {
  service.world.switches.clear();
  setAccessToken(null);
  setActiveMobileAppContext(null);
});

describe('the route of an active ride', () => {
  test('is read again only when the server has another', async () => {
    const { ride, drive } = rideInProgress();
    const first = await readRoute(ride.id);
    expect(first).toMatchObject({
      source: 'online',
      activeNavigationRevision: 1,
      activeNavigationTargetKind: 'pickup',
    });
    expect(first.geometry.coordinates).toEqual(ride.leg?.route.line);
    expect(await readRoute(ride.id)).toBe(first);
    drive();
    const next = await readRoute(ride.id);
    expect(next).toMatchObject({ activeNavigationRevision: 2, activeNavigationTargetKind: 'dropoff' });
    expect(asked()).toEqual([200, 304, 200]);
    enter('UZ');
    await readRoute(ride.id);
    expect(asked()).toEqual([200]);
  });

  test('is kept for the last eight rides', async () => {
    const { ride } = rideInProgress();
    await readRoute(ride.id);
    const body = { trip: { legs: [{ shape: '_izlhA~rlgdF_{geC~ywl@' }] }, _meta: { active_route_revision: 5 } };
    for (let other = 0; other < 8; other += 1) {
      answer(body);
      await readRoute(`other-${other}`);
    }
    asked();
    await readRoute(ride.id);
    expect(asked()).toEqual([200]);
  });

  test.each<[string, unknown, number, object]>([
    ['an error', 'x'.repeat(900), 500, { name: 'PassengerActiveRouteHttpError', status: 500, detail: 'x'.repeat(500) }],
    ['304 out of the blue', '', 304, { message: 'passenger_active_route_304_without_cache' }],
    [
      'a straight line',
      { source: 'fallback', trip: { legs: [{ shape: '_izlhA~rlgdF_{geC~ywl@' }] } },
      200,
      { name: 'PassengerActiveRouteFallbackForbidden', message: 'passenger_active_route_fallback_forbidden' },
    ],
    ['no line', { trip: {} }, 200, { message: 'valhalla_response_invalid' }],
  ])('fails on %s', async (_, body, status, failure) => {
    signIn();
    answer(body, status);
    await expect(readRoute('some ride')).rejects.toMatchObject(failure);
  });

  test('needs a country and a ride', async () => {
    await expect(readRoute(' ')).rejects.toThrow('active_navigation_ride_id_required');
    setActiveMobileAppContext(null);
    await expect(readRoute('ride')).rejects.toThrow('routing_country_required');
  });
});

test('an everyday route comes from the server while it answers, else it is a straight line', async () => {
  const route = () => computeCanonicalRoute({ waypoints: [FROM, TO] });
  expect(await route()).toMatchObject({ source: 'online' });
  service.world.switches.add({ match: 'GET /health', refuse: { status: 503 } });
  asked();
  expect(await route()).toMatchObject({ source: 'fallback' });
  phone.network.off();
  expect(await route()).toMatchObject({ source: 'fallback' });
  expect(asked()).toEqual([]);
  setActiveMobileAppContext(null);
  await expect(route()).rejects.toThrow('routing_country_required');
});

test('a point snaps to the nearest street', async () => {
  const snapped = await snapToRoadViaCanonicalRouting({ point: FROM });
  expect(snapped?.snapDistanceM).toBeLessThan(20);
  asked();
  expect(await snapToRoadViaCanonicalRouting({ point: { lat: 0, lon: 0 } })).toBeNull();
  service.world.switches.add({ match: 'GET /health', refuse: { status: 503 } });
  expect(await snapToRoadViaCanonicalRouting({ point: FROM })).toBeNull();
  expect(asked()).toEqual([]);
});

test.each([
  [{ locations: [{ edges: [{ projected_lat: null, projected_lon: 5, ll: { lat: 1, lon: 2 } }], lat: 7, lon: 7 }] }],
  [[{ edges: [{ correlated_lat: 1, correlated_lon: 2 }] }]],
  [{ value: [{ lat: 1, lon: '2' }] }],
  [{ value: { locations: [{ edges: [], lat: 1, lon: 2 }] } }],
])('the snapped point is found in %j', (reply) => expect(parseLocateSnapPoint(reply)).toEqual({ lat: 1, lon: 2 }));
