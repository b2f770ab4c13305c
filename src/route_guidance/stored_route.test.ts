/*
 * Checks which stored records and server packages become a route, what that route then holds, and
 * which ones give none. Most cases lay a few odd fields over a record that is good otherwise, so
 * the outcome can be traced to those fields. Two different lines serve as geometry and polyline,
 * and the coordinates of a result therefore tell which of them was read.
 */
import type { MapPoint } from '../platform/map.types';
import { encodePolyline6 } from '../platform/offline_routing/trip';
import {
  activeRouteContinuityPackageToRouteResult,
  isActiveRouteContinuityPackage,
  shouldRejectActiveRouteDowngrade,
} from './continuity_package';
import {
  buildFallbackRouteResult,
  extractRouteFromRide,
  normalizeStoredRouteResult,
  routeNextInstruction,
} from './stored_route';

const line: MapPoint[] = [
  [69, 38],
  [69.1, 38.1],
];
const otherLine: MapPoint[] = [
  [68, 38],
  [68.2, 38.2],
];
const geometry = { type: 'LineString', coordinates: line };
const polyline = encodePolyline6(otherLine);

describe('a stored route', () => {
  // Each row has a name, a record and the line expected from it. In the last row 120 can't be a
  // latitude, so the pairs must be turned round. The polyline with a point at latitude 97 loses
  // that point alone and keeps the two before it.
  test.each<[string, object, MapPoint[]]>([
    ['a line, before a polyline', { geometry, polyline }, line],
    ['a feature', { geometry: null, route_geojson: { type: 'Feature', geometry } }, line],
    ['a line after a blank one', { geometry: ' ', routeGeoJson: geometry }, line],
    ['a collection', { routeGeoJson: { type: 'FeatureCollection', features: [{ type: 'Feature', geometry }] } }, line],
    [
      'a polyline',
      { geometry: { type: 'Point', coordinates: line[0] }, polyline: ' ', routePolyline: polyline },
      otherLine,
    ],
    ['a polyline that leaves the earth', { polyline: encodePolyline6([...otherLine, [69, 97]]) }, otherLine],
    [
      'pairs with the latitude first, without unset ones',
      {
        geometry: {
          type: 'LineString',
          coordinates: [
            [38.5, 120],
            [null, null],
            [38.6, 120.5],
          ],
        },
      },
      [
        [120, 38.5],
        [120.5, 38.6],
      ],
    ],
  ])('is read from %s', (_, record, coordinates) => {
    expect(normalizeStoredRouteResult(record)?.geometry.coordinates).toEqual(coordinates);
  });

  // The 144 seconds are an estimate for a record that states 1000 m and no duration, which comes
  // to 25 km/h. Null and empty text must not count as a size, or the kilometres after them would
  // not be reached.
  test.each<[object, object]>([
    [{ distance_km: 2.5 }, { distanceMeters: 2500 }],
    [{ distance_meters: null, distanceMeters: '', distanceKm: '2.5' }, { distanceMeters: 2500 }],
    [{ distance_meters: '1000' }, { distanceMeters: 1000, durationSeconds: 144 }],
    [{ duration_seconds: null, duration_minutes: 3 }, { durationSeconds: 180 }],
    [{ source: 'server' }, { source: 'online', isFallback: false }],
    [{ source: 'fallback' }, { source: 'fallback', isFallback: true }],
    [
      { source: 'fallback', is_fallback: false },
      { source: 'fallback', isFallback: false },
    ],
  ])('with %j has %j', (fields, expected) => {
    expect(normalizeStoredRouteResult({ geometry, ...fields })).toMatchObject(expected);
  });

  test('without a line is none', () => {
    // [999, 999] is no position in either order, which leaves one point, and a line needs two.
    const point = { type: 'LineString', coordinates: [line[0], [999, 999]] };
    for (const record of [null, [], {}, { geometry: point }]) expect(normalizeStoredRouteResult(record)).toBeNull();
  });

  test('of a ride is drawn with its bounds', () => {
    const drawing = extractRouteFromRide({ id: 'ride', route: { geometry } });
    expect(drawing).toMatchObject({
      geoJson: { features: [{ properties: { source: 'backend' }, geometry }] },
      bounds: { southwest: [69, 38], northeast: [69.1, 38.1] },
    });
    // A ride without a `route` field is read as the route record itself.
    expect(extractRouteFromRide({ id: 'ride', polyline })?.bounds.southwest).toEqual([68, 38]);
  });

  test('a straight line leads over the stop', () => {
    const [pickup, destination] = [
      { lat: 38, lon: 69 },
      { lat: 38, lon: 69.01 },
    ];
    const direct = buildFallbackRouteResult({ pickup, destination });
    const over = buildFallbackRouteResult({ pickup, stop: { lat: 38.1, lon: 69 }, destination });
    expect(over).toMatchObject({ source: 'fallback', isFallback: true });
    // 0.01 degrees of longitude is about 0.9 km at this latitude. The way over the stop goes 0.1
    // degrees north and back, about 22 km, so a factor of 10 leaves plenty of room.
    expect(over.distanceMeters).toBeGreaterThan(10 * direct.distanceMeters);
    expect(routeNextInstruction(over)).toBeNull();
  });
});

describe("the server's package of an active ride", () => {
  // Accepted as it stands; the tests below copy it and replace fields. One waypoint has its
  // latitude as text on purpose, which the package check must allow.
  const serverPackage = {
    schema_version: 'active_route_continuity.v1',
    source: 'server_canonical',
    package_id: 'p1',
    package_checksum: 'c1',
    ride_id: 'r1',
    ride_version: 3,
    route_event_version: 0,
    route_role: 'dropoff',
    generated_at: '2026-01-01T00:00:00Z',
    waypoints: [
      { lat: '38', lon: 69 },
      { lat: 38.1, lon: 69.1 },
    ],
    distance_km: 4.5,
    duration_min: 11.5,
    geometry,
    polyline,
  };

  test('becomes a route', () => {
    // 4.5 km become 4500 m and 11.5 minutes become 690 s. The geometry is expected although the
    // polyline holds another line.
    expect(activeRouteContinuityPackageToRouteResult(serverPackage)).toMatchObject({
      distanceMeters: 4500,
      durationSeconds: 690,
      geometry,
      legs: [{ geometry }],
      source: 'online',
      isFallback: false,
    });
  });

  test('falls back to its polyline, and has no route without a usable line', () => {
    // Read longitude first, the second position has latitude 95 and is off the earth, which leaves
    // one usable point.
    const broken = { coordinates: [line[0], [69, 95]] };
    const withPolyline = activeRouteContinuityPackageToRouteResult({ ...serverPackage, geometry: broken });
    expect(withPolyline?.geometry.coordinates).toEqual(otherLine);
    const without = { ...serverPackage, geometry: broken, polyline: undefined };
    // Being a valid package and having a route are separate questions: this one passes the check
    // and still yields null.
    expect(isActiveRouteContinuityPackage(without)).toBe(true);
    expect(activeRouteContinuityPackageToRouteResult(without)).toBeNull();
  });

  // Each row must be enough to refuse the package. A version or distance given as text is refused,
  // unlike the latitude of a waypoint.
  test.each([
    { ride_version: '3' },
    { route_role: 'destination' },
    { distance_km: '4.5' },
    { package_id: ' ' },
    { waypoints: [{ lat: 38, lon: 69 }] },
    {
      waypoints: [
        { lat: 38, lon: 69 },
        { lat: null, lon: null },
      ],
    },
    { geometry: { coordinates: [line[0]] }, polyline: ' ' },
  ])('is refused with %j', (fields) => {
    expect(isActiveRouteContinuityPackage({ ...serverPackage, ...fields })).toBe(false);
  });

  test('keeps its route when only a straight line could replace it', () => {
    const rejects = (savedPackage: unknown, source: 'online' | 'fallback') =>
      shouldRejectActiveRouteDowngrade({ savedPackage, candidateRoute: { isFallback: false, source } });
    // The candidate says isFallback false, so its source alone must be enough to reject it.
    expect(rejects(serverPackage, 'fallback')).toBe(true);
    expect(rejects(serverPackage, 'online')).toBe(false);
    expect(rejects(null, 'fallback')).toBe(false);
  });
});
