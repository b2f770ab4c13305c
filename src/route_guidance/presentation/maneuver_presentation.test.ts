/*
 * Checks what the driver reads about a maneuver: its icon, lane strip, road label and signpost
 * line. It also covers the choices made from the progress along the route, which are the current
 * road, the maneuver after the next and the street under the vehicle. The maneuvers are partial
 * records that hold just the fields a case depends on.
 */
import {
  selectCurrentManeuverRoadLabel,
  selectCurrentRouteStreetSourceSegment,
  selectFollowingNavigationManeuver,
} from '../route_progress';
import type { RouteManeuver } from '../route_result';
import {
  getNavigationLaneStrip,
  getNavigationManeuverIcon,
  getNavigationRoadLabel,
  getNavigationSignText,
  isNavigationArrivalManeuver,
} from './maneuver_presentation';

/**
 * The cast lets a case leave out required fields; the distance of 100 m is only a default.
 */
const maneuver = (fields: Partial<RouteManeuver>) => ({ distanceMeters: 100, ...fields }) as RouteManeuver;

// Numeric strings count as numbers. Zero, empty and unlisted types fall back to the plain arrow.
test.each([
  ['10', 'turn-right'],
  [27, 'roundabout-right'],
  [38, 'turn-slight-left'],
  [28, 'navigation'],
  [0, 'navigation'],
  ['', 'navigation'],
  [null, 'navigation'],
])('maneuver type %j shows as %s', (type, icon) => expect(getNavigationManeuverIcon(type)).toBe(icon));

test('only destinations are arrivals', () => {
  expect([4, '6', 0, null].map(isNavigationArrivalManeuver)).toEqual([true, true, false, false]);
});

test('lanes show their directions from left to right, the one to take highlighted', () => {
  // The third lane combines 2 and 32 and so shows two icons. The last one, with 1, has none but
  // keeps its place in the strip.
  const strip = getNavigationLaneStrip({
    lanes: [{ directions: 8 }, { directions: 2, active: 2, valid: 2 }, { directions: 2 | 32 }, { directions: 1 }],
  });
  expect(strip.map(({ icons }) => icons.map(({ icon, active }) => (active ? `${icon}!` : icon)))).toEqual([
    ['turn-left'],
    ['straight!'],
    ['straight', 'turn-slight-right'],
    [],
  ]);
});

// In turn: neither lane has an active or valid direction; 3 mixes "none" with straight on; and 8
// isn't among the directions of a lane that only has 2. One such lane empties the whole strip.
test.each([
  ['no lane is highlighted', [{ directions: 8 }, { directions: 2 }]],
  ['one goes nowhere and straight on', [{ directions: 3 }, { directions: 2, active: 2 }]],
  ['one is highlighted where it does not lead', [{ directions: 2, active: 8 }]],
])('no lanes show when %s', (_, lanes) => expect(getNavigationLaneStrip({ lanes })).toEqual([]));

test('road labels skip words that name no road', () => {
  // The first two texts are generic once punctuation and case are set aside, and the missing ones
  // are skipped. The name that remains loses its outer punctuation and its double space.
  expect(getNavigationRoadLabel(' Street. ', ['You have ARRIVED', null], undefined, ', Rudaki  Avenue;')).toBe(
    'Rudaki Avenue',
  );
  expect(getNavigationRoadLabel('кӯча', [])).toBe('');
});

// The exit on the sign, 12B, wins over the counted exit 2. Hisor is added there because the road
// label is M41; in the third case Hisor is itself the road label and isn't repeated. A plain right
// turn ignores the exit count.
test.each<[string, Partial<RouteManeuver>]>([
  ['Exit 2', { maneuverType: 26, roundaboutExitCount: 2 }],
  ['Exit 12B · Hisor', { maneuverType: 26, roundaboutExitCount: 2, streetName: 'M41', sign: sign('12B', 'Hisor') }],
  ['Exit 7', { maneuverType: 20, sign: sign('7', 'Hisor') }],
  ['', { maneuverType: 10, roundaboutExitCount: 2 }],
])('the signpost line reads "%s"', (text, fields) => {
  expect(getNavigationSignText(maneuver(fields), () => 'Exit')).toBe(text);
});

function sign(exit: string, toward: string) {
  return { exits: [exit], branches: [], toward: [toward] };
}

// A covers 100 to 200 m and C 200 to 400 m. B starts where C does but has no end, so it never
// gives the label. Before A and after C there is none.
test.each([
  [50, ''],
  [100, 'A'],
  [300, 'C'],
  [450, ''],
])('at %d m the road is "%s"', (progressMeters, label) => {
  const maneuvers = [
    maneuver({ streetName: 'A', beginShapeIndex: 1, endShapeIndex: 2 }),
    maneuver({ streetName: 'B', beginShapeIndex: 2 }),
    maneuver({ streetName: 'C', beginShapeIndex: 2, endShapeIndex: 3 }),
  ];
  const cumulativeDistancesMeters = [0, 100, 200, 400, 500];
  expect(selectCurrentManeuverRoadLabel({ maneuvers, cumulativeDistancesMeters, progressMeters })).toBe(label);
});

// 250 m is still close enough and 260 m isn't. A start maneuver isn't announced as a follower, and
// a maneuver that isn't in the list has none.
test('the next maneuver is announced too when it follows closely', () => {
  const [turn, second, start] = [{}, { maneuverType: 15 }, { maneuverType: 1 }].map(maneuver);
  const list = [turn, second, start] as RouteManeuver[];
  expect(selectFollowingNavigationManeuver(list, turn, 250)).toBe(second);
  expect(selectFollowingNavigationManeuver(list, turn, 260)).toBeNull();
  expect(selectFollowingNavigationManeuver(list, second, 10)).toBeNull();
  expect(selectFollowingNavigationManeuver(list, maneuver({}), 10)).toBeNull();
});

// Both spellings of the field names are read. At 1000 m the coverage that starts at 900 beats the
// one that starts at 0, and also the point at 990 that has no coverage.
test('the street under the vehicle is the closest coverage, or the last one passed', () => {
  const covered = [
    { distanceAlongRouteM: 0, coverageStartM: 0, coverageEndM: 2000 },
    { distance_along_route_m: 900, coverage_start_m: 900, coverage_end_m: 1200 },
    { distanceAlongRouteM: 990 },
  ];
  expect(selectCurrentRouteStreetSourceSegment<object>({ segments: covered, progressMeters: 1000 })).toBe(covered[1]);
  const passed = [{ distanceAlongRouteM: 850 }, { distanceAlongRouteM: 930, coverageStartM: null }];
  // Without coverage the nearest point behind wins: 930 is 70 m back, 850 is 150 m back. At 1100 m
  // even the nearer one is 170 m back, which is too far.
  expect(selectCurrentRouteStreetSourceSegment<object>({ segments: passed, progressMeters: 1000 })).toBe(passed[1]);
  expect(selectCurrentRouteStreetSourceSegment<object>({ segments: passed, progressMeters: 1100 })).toBeNull();
});
