/*
 * Checks how answers for neighbouring waypoints are joined into one route, which inputs make the
 * join fail, and which narration language is chosen for an app language. The helpers lay
 * everything on one parallel, so a case is told by its longitudes alone.
 */
import type { MapPoint } from '../../platform/map.types';
import { resolveValhallaNarrationLanguage } from '../presentation/narration_language';
import { type RouteManeuver, singleLegRoute } from '../route_result';
import { computeNativeRouteWaypoints } from './native_route_merge';

const at = (lon: number) => ({ lat: 38, lon });
const line = (...lons: number[]): MapPoint[] => lons.map((lon) => [lon, 38]);
const answer = (points: MapPoint[], narrationLanguage = 'ru-RU') => {
  // The end index 99 lies beyond the lines used here, which shows whether a range check took
  // place.
  const maneuver = { instruction: 'Go', beginShapeIndex: 1, endShapeIndex: 99 } as RouteManeuver;
  return singleLegRoute({ distanceMeters: 10, durationSeconds: 5 }, points, [maneuver], { narrationLanguage });
};

/**
 * There is one waypoint more than there are answers, so an empty list leaves a single waypoint,
 * too few for a route.
 */
const merge = (answers: ReturnType<typeof answer>[], signal?: AbortSignal) => {
  const rest = [...answers];
  const waypoints = [at(1), ...answers.map((_, index) => at(index + 2))];
  return computeNativeRouteWaypoints({ waypoints, signal, computeLeg: async () => rest.shift() ?? answer([]) });
};

test('answers for pairs are joined into one route', async () => {
  const merged = await merge([answer(line(1, 1.2, 1.4, 2)), answer(line(2, 2.5, 3))]);
  expect(merged.geometry.coordinates).toEqual(line(1, 1.2, 1.4, 2, 2.5, 3));
  expect(merged).toMatchObject({ distanceMeters: 20, durationSeconds: 10, narrationLanguage: 'ru-RU' });
  // The first line has four points and the second begins on its last one, so index 1 of the second
  // becomes 1 + 3 = 4.
  expect(merged.maneuvers.map((maneuver) => maneuver.beginShapeIndex)).toEqual([1, 4]);
  expect(merged.legs[1]?.maneuvers[0]).toMatchObject({ beginShapeIndex: 4, endShapeIndex: undefined });
  expect((await merge([answer(line(1, 2)), answer(line(2, 3), 'en-US')])).narrationLanguage).toBeNull();
});

test('a single answer is returned as it came', async () => {
  const only = answer(line(1, 2));
  // Identity matters here: a single answer isn't rebuilt, so even its index 99 stays.
  expect(await merge([only])).toBe(only);
});

// A gap of a billionth of a degree is enough to count as disconnected, as the ends are compared
// exactly.
test.each([
  ['disconnected_native_route_legs', [answer(line(1, 2)), answer(line(2 + 1e-9, 3))]],
  ['invalid_native_route_leg', [answer(line(1))]],
  ['invalid_native_route_waypoints', []],
])('fails with "%s"', async (message, answers) => {
  await expect(merge(answers)).rejects.toThrow(message);
});

test('stops when it is cancelled', async () => {
  await expect(merge([answer(line(1, 2))], AbortSignal.abort())).rejects.toThrow('aborted');
});

// Case, spaces and an underscore in the app's language are tolerated. The flag is true where
// another language stands in, as Russian does for "tg", but not for a regional variant.
test.each([
  ['es-419', 'es-ES', false],
  [' ES_mx', 'es-ES', false],
  ['tg', 'ru-RU', true],
  ['EN-gb', 'en-US', false],
  [undefined, 'en-US', true],
])('%s is narrated in %s', (appLanguage, language, isFallback) => {
  expect(resolveValhallaNarrationLanguage(appLanguage)).toEqual({ language, isFallback });
});
