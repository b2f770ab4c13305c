/*
 * Checks the navigation camera on a straight route of 1000 m with a point every 10 m, so that the
 * expected reach, pitch and zoom can be worked out by hand. `frame` supplies a complete input in
 * which each test changes a few fields, and it places the vehicle at the given progress.
 */
import type { MapPoint } from '../platform/map.types';
import {
  type NavigationCameraFrameInput,
  prepareNavigationCameraRoute,
  resolveNavigationCameraFrame,
  resolveNavigationManeuverViewportProfile,
} from './camera_frame';
import { projectNavigationCameraPoint } from './camera_projection';

const DEGREE_M = 111_195;
/** Due north from the equator, a point every 10 m. */
const along = Array.from({ length: 101 }, (_, index) => index * 10);
const line = along.map((meters): MapPoint => [10, meters / DEGREE_M]);
/**
 * With the margin of 24 px the points must lie between 124 and 576 px from the top.
 */
const viewport = { width: 400, height: 800, top: 100, bottom: 200 };
const padding = { paddingTop: 600, paddingRight: 0, paddingBottom: 0, paddingLeft: 0 };

const frame = (change: Partial<NavigationCameraFrameInput>) =>
  resolveNavigationCameraFrame({
    route: prepareNavigationCameraRoute(line, along),
    viewport,
    progressMeters: 0,
    vehicle: [10, (change.progressMeters ?? 0) / DEGREE_M],
    bearing: 0,
    speedMps: 10,
    padding,
    ...change,
  });
/**
 * Turns metres into shape indices, so the distances must be multiples of 10.
 */
const at = (maneuverType: number, begin: number, end = begin) => ({
  maneuverType,
  beginShapeIndex: begin / 10,
  endShapeIndex: end / 10,
});

test.each<[string, Partial<NavigationCameraFrameInput>, number, number]>([
  ['a right turn 150 m ahead', { nextManeuver: at(10, 150) }, 174.75, 41.67],
  ['no speed', { speedMps: null }, 120, 45],
  ['30 m/s', { speedMps: 30 }, 240, 45],
  ['an impossible speed', { speedMps: 100 }, 450, 45],
  ['a turn close by', { nextManeuver: at(10, 40) }, 65, 5.68],
  ['a turn and another right after it', { nextManeuver: at(10, 40), followingManeuver: at(15, 110) }, 180, 5.68],
  ['a turn 11 m behind', { progressMeters: 111, nextManeuver: at(10, 100) }, 231, 45],
  ['a roundabout', { nextManeuver: at(26, 60, 200) }, 270, 0],
  ['the way out of a roundabout', { nextManeuver: at(27, 500) }, 570, 0],
  ['north up', { northUp: true, bearing: 90 }, 120, 0],
])('with %s the frame reaches and leans as far as it should', (_name, change, reach, pitch) => {
  // For the turn at 150 m, the look-ahead gives 120 m and the turn asks for 150 + 60.28 m; a focus
  // of 0.606 covers that share of the 90.28 m between them, which makes 174.75 m.
  expect(frame(change)).toMatchObject({
    framedThroughMeters: expect.closeTo(reach, 1),
    pitchDeg: expect.closeTo(pitch, 1),
  });
});

test('the frame is the closest in which the way ahead stays below the banner, and the car above the sheet', () => {
  const { zoomLevel = 0, points = [], ...found } = frame({ nextManeuver: at(10, 150), paddingScale: 2 }) ?? {};
  expect(found).toMatchObject({ padding: { ...padding, paddingTop: 144 } });
  // The returned top padding of 144 is doubled here, because the frame was asked for with a
  // `paddingScale` of 2.
  const lens = { ...viewport, pitchDeg: 41.667, padding: { ...padding, paddingTop: 288 } };
  const highest = (zoom: number) =>
    Math.min(
      ...points.map(
        (coordinate) =>
          projectNavigationCameraPoint({ ...lens, coordinate, center: [10, 0], bearing: 0, zoomLevel: zoom })?.[1] ?? 0,
      ),
    );
  expect(highest(zoomLevel)).toBeGreaterThanOrEqual(124);
  // One zoom step of 0.05 further in, the highest point crosses the line at 124 px.
  expect(highest(zoomLevel + 0.05)).toBeLessThan(124);
});

test('a route across the date line is framed as closely as any other', () => {
  const east = (start: number) => {
    const ends: MapPoint[] = [
      [start, 0],
      [((start + 0.002 + 180) % 360) - 180, 0],
    ];
    return frame({ route: prepareNavigationCameraRoute(ends, [0, 222]), vehicle: [start, 0], bearing: 90 })?.zoomLevel;
  };
  expect(east(179.9995)).toBe(east(20));
  expect(east(20)).toBeGreaterThan(17);
});

test.each<[string, Partial<NavigationCameraFrameInput>]>([
  ['beyond the end', { progressMeters: 1001 }],
  ['without a bearing', { bearing: Number.NaN }],
  ['without room between the overlays', { viewport: { ...viewport, top: 300, bottom: 420 } }],
  ['on a route whose distances fall', { route: prepareNavigationCameraRoute(line.slice(0, 3), [0, 20, 10]) }],
])('there is no frame %s', (_name, change) => expect(frame(change)).toBeNull());

test.each([
  [50, [315, 100, 215, 64]],
  [130, [337.5, 120, 197.5, 58]],
  [230, [440, 197.5, 131, 47]],
  [null, [520, 255, 82, 42]],
])('the margins at %s m from a maneuver', (closestAheadMeters, margins) => {
  // With this band of 100 m, 130 m lies halfway between the close and medium margins, and 230 m
  // halfway between medium and far.
  const turns = { closeTurnMeters: 80, mediumTurnMeters: 180 };
  expect(Object.values(resolveNavigationManeuverViewportProfile({ closestAheadMeters, ...turns }))).toEqual(margins);
});
