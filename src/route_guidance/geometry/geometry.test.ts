/*
 * Checks the route geometry on small lines laid out in metres east and north, so that expected
 * distances can be worked out by hand. The cases go from preparing a line and searching its
 * nearest segment to what is built on them: the line ahead, the remaining share, the heading and
 * the upcoming maneuver. Many of them share one route of 1000 m with its turn at 500 m.
 */
import type { MapPoint } from '../../platform/map.types';
import { at, lineOf, maneuverAt } from '../../test_kit/route_shapes';
import { fromMapPoint, positionDistanceMeters } from '../../toolkit/points';
import { buildPassengerRemainingRouteCoordinates, projectPassengerActiveRouteLiveMetrics } from './line_ahead';
import {
  computePassengerRouteProgressMeters,
  interpolatePreparedPassengerRouteCoordinateAtProgress,
  preparePassengerRouteGeometry,
} from './prepared_route';
import { computePassengerRouteFollowHeadingDegrees } from './route_bearing';
import { buildSegmentBoxes, visitNearSegments } from './segment_boxes';
import { selectPassengerUpcomingManeuver } from './upcoming_maneuver';

/** 500 m to the east, then 500 m to the north. */
const corner = lineOf([0, 0], [100, 0], [500, 0], [500, 500]);
const project = (coordinates: MapPoint[], east: number, north: number) =>
  computePassengerRouteProgressMeters({ coordinates, driverLocation: at(east, north) });

test('unreadable positions are dropped, and a line is prepared once', () => {
  // Longitude 200 is out of range and 'x' is no number, so the first and last positions remain,
  // 100 m apart.
  const line = [corner[0], [200, 0], ['x', 1], corner[1]] as MapPoint[];
  const geometry = preparePassengerRouteGeometry(line);
  expect(geometry?.totalRouteMeters).toBeCloseTo(100, 1);
  // Identity, not equality: the same object must come back for the given array and for the
  // geometry's own coordinates.
  expect(preparePassengerRouteGeometry(line)).toBe(geometry);
  expect(preparePassengerRouteGeometry(geometry?.coordinates)).toBe(geometry);
  // The slice is a new array with a single readable position, which is too short for a line.
  expect(preparePassengerRouteGeometry(line.slice(0, 3))).toBeNull();
});

test('the search finds what a look at every segment finds, on a line that crosses itself', () => {
  const knot = lineOf(
    ...Array.from({ length: 400 }, (_, i): [number, number] => [600 * Math.sin(i / 17), 400 * Math.sin(i / 11)]),
  );
  // Each segment becomes a line of its own, so its distance is found without any choice between
  // boxes.
  const segments = knot.slice(1).map((to, index) => [knot[index] as MapPoint, to]);
  for (let i = 0; i < 60; i++) {
    // These points reach past the knot's 600 m by 400 m extent, so the search is tried from
    // outside as well as inside.
    const [east, north] = [900 * Math.sin(i * 1.7), 700 * Math.cos(i * 2.3)];
    const distances = segments.map((segment) => project(segment, east, north)?.snapDistanceMeters ?? Number.NaN);
    // indexOf takes the first of equal minima, the same rule for ties that the search must keep.
    expect(project(knot, east, north)?.segmentIndex).toBe(distances.indexOf(Math.min(...distances)));
  }
});

test('a street that is driven twice counts at its first pass', () => {
  // The second pass starts after 290 + 300 + 290 + 300 = 1180 m, so choosing it would give 1435 m
  // instead of 255 m.
  const there = Array.from({ length: 30 }, (_, i): [number, number] => [i * 10, 0]);
  expect(project(lineOf(...there, [290, 300], [0, 300], ...there), 255, 4)?.progressMeters).toBeCloseTo(255, 0);
});

test('a line ten times as long costs no more segments to search', () => {
  const measured = (points: number) => {
    const line = lineOf(...Array.from({ length: points }, (_, i): [number, number] => [i * 10, 30 * Math.sin(i / 9)]));
    const car = line[points / 2] as MapPoint;
    let [count, nearest] = [0, Number.POSITIVE_INFINITY];
    visitNearSegments(buildSegmentBoxes(line), fromMapPoint(car), (segment) => {
      count += 1;
      // Measuring to a segment's start never gives less than the distance to the segment, so no
      // box is ruled out too early.
      nearest = Math.min(nearest, positionDistanceMeters(line[segment] as MapPoint, car));
      return nearest;
    });
    return count;
  };
  // 24 segments are three full leaves of eight; the limit is the same for both lengths.
  expect(Math.max(measured(1000), measured(10_000))).toBeLessThanOrEqual(24);
});

test.each([
  [-5, [0, 0]],
  [50, [50, 0]],
  [700, [500, 200]],
  [5000, [500, 500]],
] as const)('%d m along the line lies at %j', (targetProgressMeters, [east, north]) => {
  // The repeated position makes a segment of no length at 50 m, which must not lead to a division
  // by zero.
  const coordinates = lineOf([0, 0], [50, 0], [50, 0], [500, 0], [500, 500]);
  const point = interpolatePreparedPassengerRouteCoordinateAtProgress({ coordinates, targetProgressMeters });
  expect(positionDistanceMeters(point as MapPoint, lineOf([east, north])[0] as MapPoint)).toBeLessThan(0.1);
});

test('the line ahead starts at a car on the line, at the foot of one beside it, and ends near the end', () => {
  const ahead = (east: number, north: number) =>
    buildPassengerRemainingRouteCoordinates({
      coordinates: corner,
      driverLocation: at(east, north),
      hideWhenRemainingBelowMeters: 8,
    });
  // At 2 m the car itself is added before its foot point, the corner and the end. At 5 m it is
  // beyond the 3 m connector, which leaves three points.
  expect(ahead(200, 2)).toHaveLength(4);
  expect(ahead(200, 5)).toHaveLength(3);
  // 9 m remain here and 7 m in the next case, on either side of the 8 m limit.
  expect(ahead(500, 491)).toHaveLength(2);
  expect(ahead(500, 493)).toBeNull();
});

test('what remains is the share of the stated distance and time, while the car is on the line', () => {
  const metrics = (north: number) =>
    projectPassengerActiveRouteLiveMetrics({
      coordinates: corner,
      driverLocation: at(400, north),
      routeDistanceMeters: 2000,
      routeDurationSeconds: 300,
      maximumSnapDistanceMeters: 25,
    });
  // 400 m of the 1000 m line are driven, so 60 % remains: 1200 of 2000 m and 180 of 300 s.
  expect(metrics(24)?.remainingDistanceMeters).toBeCloseTo(1200, 0);
  expect(metrics(24)?.remainingDurationSeconds).toBeCloseTo(180, 0);
  expect(metrics(26)).toBeNull();
});

test.each([
  [0, 0, 90],
  [499, 0, 90],
  [500, 4, 45],
  [500, 9, 0],
])('at %d, %d the heading is %d', (east, north, heading) => {
  // At 4 m past the corner, looking back 8 m lands 4 m before it, which gives 45 degrees. At 9 m
  // both points lie on the northward stretch.
  const driverLocation = at(east, north);
  expect(computePassengerRouteFollowHeadingDegrees({ coordinates: corner, driverLocation })).toBeCloseTo(heading, 0);
});

describe('the upcoming maneuver', () => {
  // They begin at the line's first point, at the corner and at its last point.
  const [start, left, arrive] = [maneuverAt(0, 1), maneuverAt(2, 15), maneuverAt(3, 4)];
  const upcoming = (east: number, north: number, maneuvers = [start, left, arrive]) =>
    selectPassengerUpcomingManeuver({ coordinates: corner, maneuvers, driverLocation: at(east, north) });

  // The second and third cases lie on either side of the 10 m tolerance. In the third, 489 m
  // remain, so the arrival is still held back.
  test.each([
    ['at the start is the turn', 0, 0, left, 500],
    ['9 m after the turn is still the turn', 500, 9, left, 0],
    ['11 m after it is none, far from the end', 500, 11, undefined, undefined],
    ['50 m before the end is the arrival', 500, 450, arrive, 50],
  ])('%s', (_, east, north, maneuver, ahead) => {
    const found = upcoming(east, north);
    expect([found?.maneuver, found && Math.round(found.distanceAheadMeters)]).toEqual([maneuver, ahead ?? null]);
  });

  test('is none when maneuvers are out of order, unless the stray one has no text', () => {
    // The turn begins at index 2 and the start after it at index 0, which breaks the order. Blank
    // text takes a maneuver out before that check.
    expect(upcoming(500, 450, [left, start, arrive])).toBeNull();
    expect(upcoming(500, 450, [left, { ...start, instruction: ' ' }, arrive])?.maneuver).toBe(arrive);
  });
});
