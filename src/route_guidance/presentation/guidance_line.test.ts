/*
 * Checks the geometry drawn during a ride: the line that remains ahead, the gradient that hides
 * the driven part, the overview camera and the heights of the floating controls. Most tests share
 * one short line with a corner, and the expected values are worked out from its distances or
 * written as plain ratios.
 */
import type { MapPoint } from '../../platform/map.types';
import { cumulativeDistancesMeters } from '../route_line';
import { buildActiveRideRouteOverviewCameraStop, resolveActiveRideFixedOverlayLayout } from './active_map_layout';
import { buildActiveRouteLineGradient, buildRemainingActiveRouteLineCoordinates } from './guidance_line';

/**
 * The first point is repeated on purpose, which gives a segment of zero length that must not upset
 * the interpolation.
 */
const line: MapPoint[] = [
  [69, 38],
  [69, 38],
  [69.01, 38],
  [69.01, 38.01],
];

test('the line ahead starts where the vehicle is', () => {
  const ahead = (progressMeters: number) =>
    buildRemainingActiveRouteLineCoordinates({ coordinates: line, progressMeters });
  // The two skipped distances belong to the repeated first point and are both 0.
  const [, , corner = 0, end = 0] = cumulativeDistancesMeters(line);
  expect(ahead(-5)).toEqual(line);
  expect(ahead(corner / 2)).toEqual([[expect.closeTo(69.005, 9), 38], line[2], line[3]]);
  // Exactly on a point, that point must appear once, not as both the cut and the next corner.
  expect(ahead(corner)).toEqual([line[2], line[3]]);
  expect(ahead(end)).toBeNull();
  // A single point makes no line.
  expect(buildRemainingActiveRouteLineCoordinates({ coordinates: line.slice(3), progressMeters: 0 })).toBeNull();
});

const T = 'rgba(0,0,0,0)';
// The default fade of 12 m is 0.012 of these 1000 m, so half driven fades from 0.5 to 0.512. At
// 995 m the fade would end at 1007 m; it is cut to the route's end and shares the stop at 1.
test.each([
  ['driven', { progressMeters: 1000 }, [0, T, 1, T]],
  ['unknown', { totalRouteMeters: 0 }, [0, T, 1, T]],
  ['half driven', { progressMeters: 500 }, [0, T, 0.5, T, 0.512, 'red', 1, 'red']],
  ['about to end', { progressMeters: 995 }, [0, T, 0.995, T, 1, 'red']],
  ['not begun', { progressMeters: null }, [0, T, 0.012, 'red', 1, 'red']],
  ['not begun, without a fade', { fadeDistanceMeters: 0 }, [0, 'red', 1, 'red']],
])('the gradient of a line that is %s', (_, fields, stops) => {
  const route = { totalRouteMeters: 1000, progressMeters: 0, color: 'red', ...fields };
  expect(buildActiveRouteLineGradient(route)).toEqual(['interpolate', ['linear'], ['line-progress'], ...stops]);
});

test('without room for a fade the gradient is a step', () => {
  const route = { totalRouteMeters: 1e6, progressMeters: 5e5, color: 'red' };
  const step = ['step', ['line-progress'], T, 0.5, 'red'];
  expect(buildActiveRouteLineGradient({ ...route, fadeDistanceMeters: 0 })).toEqual(step);
  // So small a fade is lost when added to 500000 in floating point, so both ratios come out equal
  // although the fade isn't zero.
  expect(buildActiveRouteLineGradient({ ...route, fadeDistanceMeters: 1e-12 })).toEqual(step);
});

test('the overview frames the route and what else has to show', () => {
  // The first extra point pulls the western edge to 68.9. The second has an impossible longitude
  // and must not count.
  const stop = buildActiveRideRouteOverviewCameraStop({
    routeCoordinates: line,
    includeCoordinates: [
      [68.9, 38.005],
      [999, 0],
    ],
    padding: { paddingTop: 80.6, paddingRight: -4, paddingBottom: Number.NaN, paddingLeft: 20 },
    compassMode: 'follow_heading',
    directionHeadingDegrees: -90,
  });
  expect(stop).toEqual({
    bounds: { ne: [69.01, 38.01], sw: [68.9, 38] },
    padding: { paddingTop: 81, paddingRight: 0, paddingBottom: 0, paddingLeft: 20 },
    heading: 270,
    pitch: 0,
    animationMode: 'easeTo',
    animationDuration: 650,
  });
});

// The first case rounds the inset to 34; the others fall back to the minimum of 12, each added to
// 148.
test.each([
  [34.4, 182],
  [0, 160],
  [undefined, 160],
])('with an inset of %s the controls float at %d', (inset, controlsBottomPx) => {
  expect(resolveActiveRideFixedOverlayLayout(inset)).toEqual({
    controlsBottomPx,
    compassBottomPx: controlsBottomPx + 52,
    roadBadgeBottomPx: controlsBottomPx + 2,
  });
});
