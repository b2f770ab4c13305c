import { execFileSync } from 'node:child_process';
import type { MobileAppContext } from '../../../app_context/mobile_app_context';
import { translate } from '../../../localisation/translate';
import { remainingRouteAlternatives } from '../../../map_motion/route_alternatives';
import type { RouteResult } from '../../../route_guidance/route_result';
import type { GeoPoint } from '../../../toolkit/points';
import { toMapPoint } from '../../../toolkit/points';
import { reservationTimeText } from '../texts';
import { isLocalOrPrivateHost } from './addresses';
import { airportPickupZoneLabels, readAirportZones } from './airport_zones';
import { createRideRequestError, describeRideCreateFailure } from './failures';
import { isAirportOfAnotherTown } from './quick_places';
import { readRequestRideDraft } from './request_draft';
import { routeMatchesRequestedPoints, routeSummaryUntilPoint } from './route_geometry';

const at = (north: number, east = 0) => ({ lat: 1 + north / 111_195, lon: 10 + east / 111_178 });

const routeOver = (points: GeoPoint[], distanceMeters = 1000, durationSeconds = 100): RouteResult => ({
  distanceMeters,
  durationSeconds,
  geometry: { type: 'LineString', coordinates: points.map(toMapPoint) },
  legs: [],
  maneuvers: [],
  isFallback: false,
  source: 'offline',
});

test("a reservation's time stays on its grid, in its week and on its day when the clocks change", () => {
  // New York: the clocks go forward on 8 March and back on 1 November.
  const cases = [
    ['2026-06-01T10:03:30-04:00', '2026-06-01T10:30-04:00', 'minute', 5, '2026-06-01T10:13-04:00'],
    ['2026-06-01T10:00:00-04:00', '2026-06-01T23:00-04:00', 'minute', 58, '2026-06-02T00:00-04:00'],
    ['2026-06-01T10:02:40-04:00', '2026-06-01T18:00-04:00', 'day', 7, '2026-06-08T10:02-04:00'],
    ['2026-06-01T10:00:00-04:00', '2026-06-03T18:00-04:00', 'hour', 6, '2026-06-03T06:00-04:00'],
    ['2026-10-31T09:00:00-04:00', '2026-10-31T14:00-04:00', 'day', 2, '2026-11-02T14:00-05:00'],
    ['2026-11-01T09:00:00-05:00', '2026-11-01T14:00-05:00', 'day', 1, '2026-11-02T14:00-05:00'],
    ['2026-03-07T09:00:00-05:00', '2026-03-07T14:00-05:00', 'day', 2, '2026-03-09T14:00-04:00'],
    ['2026-03-07T09:00:00-05:00', '2026-03-07T14:00-05:00', 'day', 1, '2026-03-08T14:00-04:00'],
  ] as const;
  // A running test can't change its time zone.
  const script = `
    const rules = require(${JSON.stringify(`${__dirname}/reservation_time.ts`)});
    console.log(JSON.stringify(${JSON.stringify(cases)}.map(([now, held, column, value]) => {
      const time = rules.applyReservationPickerValue(held, column, value, Date.parse(now));
      return [time, rules.reservationPickerValue(time, Date.parse(now)).day];
    })));`;
  const env = { ...process.env, TZ: 'America/New_York' };
  const printed = execFileSync(process.execPath, ['--import', 'tsx', '-e', script], { env, encoding: 'utf8' });
  const dayOf = (text: string) => Date.parse(text.slice(0, 10)) / 86_400_000;
  expect(JSON.parse(printed)).toEqual(
    cases.map(([now, , , , expected]) => [new Date(expected).toISOString(), dayOf(expected) - dayOf(now)]),
  );
});

test("a reservation names the city's clock where that shows another hour", () => {
  const textIn = (timezone: string | null, city_name: string | null) =>
    reservationTimeText({ language: 'en', context: { timezone, city_name } as MobileAppContext }, '2026-06-01T10:00Z');
  const plain = textIn(null, 'Kathmandu');
  expect(textIn('Asia/Kathmandu', 'Kathmandu')).toBe(`${plain} · Kathmandu 15:45`);
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  for (const [zone, city] of [
    [timeZone, 'Home'],
    ['Asia/Kathmandu', null],
    ['Nowhere/Never', 'Nowhere'],
  ] as const) {
    expect(textIn(zone, city)).toBe(plain);
  }
});

test('the saved airport of a town that was left gives way to the one of this country', () => {
  const [dushanbe, moscow, khujand] = [
    { lat: 38.55, lon: 68.82 },
    { lat: 55.97, lon: 37.41 },
    { lat: 40.22, lon: 69.69 },
  ];
  expect(isAirportOfAnotherTown(moscow, dushanbe, { lat: 38.56, lon: 68.78 })).toBe(true);
  expect(isAirportOfAnotherTown(khujand, dushanbe, { lat: 40.28, lon: 69.62 })).toBe(false);
  // In the mountains between the two.
  expect(isAirportOfAnotherTown(khujand, dushanbe, { lat: 39.2, lon: 69.1 })).toBe(false);
});

test.each([
  ['beside the route', at(250, 150), { distanceMeters: 250, durationSeconds: 25 }],
  ['too far from it', at(250, 170), { distanceMeters: null, durationSeconds: null }],
  ['passed twice', at(100), { distanceMeters: 100, durationSeconds: 10 }],
])('the way to a stop %s', (_, stop, expected) => {
  const route = routeOver([at(0), at(400), at(400, -100), at(400), at(0)]);
  expect(routeSummaryUntilPoint(route, stop)).toEqual(expected);
});

test.each([
  [at(0, 79), null, true],
  [at(0, 81), null, false],
  [at(0), at(500, 119), true],
  [at(0), at(500, 121), false],
])('a route is that of the points only if it passes them closely (%#)', (pickup, stop, expected) => {
  const route = routeOver([at(0), at(500), at(1000)]);
  expect(routeMatchesRequestedPoints(route, { pickup, stop, destination: at(1000) })).toBe(expected);
});

test.each([
  [0, at(0), 1200],
  [500, at(0), 600],
  [600.4, at(0), 480],
  [600.7, at(0), null],
  [0, at(0, 0.7), null],
])('another way is offered until its fork is passed (%p m)', (progress, start, distance) => {
  const other = routeOver([start, at(600), at(600, 400)], 1200, 300);
  const route = { ...routeOver([at(0), at(600), at(1000)]), alternatives: [other] };
  const ways = remainingRouteAlternatives(route, progress).map((way) => [
    way.coordinates[0],
    Math.round(way.distanceMeters),
  ]);
  expect(ways).toEqual(distance === null ? [] : [[toMapPoint(at(600)), distance]]);
});

describe('a draft', () => {
  const nowMs = 1_800_000_000_000;
  const pickup = at(0);
  const draft = {
    schema: 'passenger_request_ride_draft_v3',
    passengerId: 'maya',
    countryCode: 'US',
    savedAt: nowMs - 21_600_000,
    homeState: 'ROUTE_PREVIEW',
    pickup,
    confirmedPickup: pickup,
    pickupConfirmation: { kind: 'passenger_explicit', confirmedAtMs: 1, pickup },
    destination: at(900),
    selectedRideType: ' xl ',
    paymentMethod: 'card',
    previewRoute: routeOver([at(0), at(900)]),
    pricingSnapshot: { session_id: 'old', options: [{ ride_type: 'XL', passenger_total: 9 }] },
  };
  const read = (change: object, phone = pickup) =>
    readRequestRideDraft(JSON.stringify({ ...draft, ...change }), {
      passengerId: 'maya',
      countryCode: 'US',
      phone,
      hasPickup: false,
      nowMs,
      serverNowMs: nowMs,
    });
  const unconfirmed = { homeState: 'ADJUST_LOCATION', stage: 'pickup', confirmedPickup: null, pricingSnapshot: null };

  const reservedIn = (minutes: number) => ({
    reservationMode: 'reservation',
    reservationScheduledAt: new Date(nowMs + minutes * 60_000).toISOString(),
  });

  test('comes back without its session and without what can no longer be chosen', () => {
    expect(read({})).toMatchObject({ homeState: 'ROUTE_PREVIEW', selectedRideType: 'XL', paymentMethod: null });
    expect(JSON.stringify(read({}))).not.toContain('session_id');
  });

  test.each([
    ['of the older form', { schema: 'passenger_request_ride_draft_v2' }, unconfirmed],
    ['confirmed elsewhere', { pickupConfirmation: { ...draft.pickupConfirmation, pickup: at(1) } }, unconfirmed],
    ['with a straight line', { previewRoute: { ...draft.previewRoute, isFallback: true } }, { pricingSnapshot: null }],
  ])('%s is trusted less', (_, change, expected) => expect(read(change)).toMatchObject(expected));

  test.each([
    ['within sight', {}, 290, true],
    ['left behind', {}, 310, false],
    ['that is still ahead', { confirmedFromM: 2000 }, 2200, true],
    ['of a reservation', reservedIn(11), 2000, true],
    ['of a reservation whose time has come too close', reservedIn(9), 2000, false],
  ])('keeps a pickup %s', (_, change, metresAway, isKept) => {
    expect(read(change, at(metresAway))).toMatchObject(isKept ? { confirmedPickup: pickup } : unconfirmed);
  });

  test.each([
    [{ savedAt: nowMs - 21_600_001 }, 'delete'],
    [{ countryCode: 'TJ' }, 'delete'],
    [{ schema: 'v9' }, 'delete'],
    [{ passengerId: 'noah' }, 'keep'],
    [{ destination: { lat: 0, lon: 0 } }, 'keep'],
  ])('with %j is not restored', (change, fate) => expect(read(change)).toBe(fate));
});

test.each([
  [createRideRequestError('pilot_confirmation_stale'), 'Unable to request ride'],
  [{ code: 'ERR_NETWORK' }, 'Unable to reach Core API'],
  [new Error('socket hang up'), 'Unable to reach Core API'],
  [
    { response: { status: 409, headers: { 'x-request-id': 'r-7' }, data: { detail: 'active_ride_exists' } } },
    'You already have an active ride\nRequest reference: r-7',
  ],
  [
    { response: { status: 403, data: { detail: 'passenger_blocked', ban_reason: 'PAID_WAIT_CANCEL_ABUSE' } } },
    translate('en', 'payments.passengerBlockedPaidWaitCancelAbuse'),
  ],
])('a failed request is put into words (%#)', (failure, words) => {
  expect(describeRideCreateFailure(failure, (key) => translate('en', key), 0)).toBe(words);
});

test.each([
  ['pickup_location_timestamp_future', 600_000, 'home.phoneClockWrong'],
  ['pickup_location_proof_stale', -86_400_000, 'home.phoneClockWrong'],
  ['pickup_location_proof_stale', 900, 'home.locationProofUnavailable'],
  ['pickup_location_mocked', 600_000, 'home.locationProofUnavailable'],
])('%s of a phone whose clock is %d ms ahead reads %s', (code, clockErrorMs, key) => {
  expect(describeRideCreateFailure(createRideRequestError(code), String, clockErrorMs)).toBe(key);
});

test('only private addresses count as the local network', () => {
  const hosts = ['localhost', '10.0.2.2', '172.20.0.5', '192.168.1.10', '172.32.0.1', '11.0.0.1', '10.example.com'];
  expect(hosts.filter((host) => isLocalOrPrivateHost(`http://${host}:8080/api`))).toEqual(hosts.slice(0, 4));
});

test('airport zones that are no pickup areas, or not on earth, get no label', () => {
  const ring = [
    [0, 0],
    [3, 0],
    [0, 3],
  ];
  const { airportZones, airportDefaultDropoff } = readAirportZones({
    items: [
      { id: 'a', zone_type: ' Pickup', polygon_geometry: { type: 'MultiPolygon', coordinates: [[ring]] } },
      { id: 'b', zone_type: 'queue', polygon_geometry: { type: 'Polygon', coordinates: [ring] } },
      { id: 'c', zone_type: 'pickup', polygon_geometry: { type: 'LineString', coordinates: ring } },
      { id: 'd', zone_type: 'pickup', polygon_geometry: { type: 'Polygon', coordinates: [[...ring, [28.5, -97.3]]] } },
    ],
    default_dropoff_points: [{ lat: -97.3, lon: 28.5 }],
  });
  expect(airportPickupZoneLabels(airportZones, 'Zone')).toEqual([{ id: 'a', coordinate: [1, 1], label: 'Zone' }]);
  expect(airportDefaultDropoff).toBeNull();
});
