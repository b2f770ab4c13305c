/*
 * Pins the limits of the route rules with values on either side of them, or just at them. The
 * rules are plain functions, so each case calls them directly with small lines measured in metres
 * and needs no ride, clock or network.
 */
import { at, lineOf, routeAlong } from '../../../test_kit/route_shapes';
import { nextPassengerOffRouteCandidate } from './off_route';
import { selectPassengerRouteProgressSummary } from './progress_summary';
import { isEquivalentRouteResult } from './route_acceptance';
import { routeLineFeatureFromCoordinates } from './route_line_feature';
import { getPassengerNavigationStreetLabel } from './street_labels';

/**
 * Points 1 m apart going east, so a longer line also ends farther away.
 */
const straight = (points: number) => lineOf(...Array.from({ length: points }, (_, i): [number, number] => [i, 0]));

// Each row changes one thing in a second sighting that would otherwise count 2. It comes 20 000 ms
// and 119 m after the first, just inside both limits. At 25 m the car is on its route, so the
// candidate is null and its hits undefined.
test.each([
  [{}, 2],
  [{ snapDistanceMeters: 25 }, undefined],
  [{ nowMs: 20_001 }, 1],
  [{ origin: at(121) }, 1],
  [{ targetKind: 'stop' }, 1],
])('a second sighting off the route with %j counts %s', (change, hits) => {
  const sighting = { origin: at(119), targetKind: 'pickup', snapDistanceMeters: 26, nowMs: 20_000 };
  const previous = nextPassengerOffRouteCandidate({ ...sighting, previous: null, origin: at(0), nowMs: 0 });
  expect(nextPassengerOffRouteCandidate({ ...sighting, previous, ...change })?.hits).toBe(hits);
});

// The ends of 100 and 104 points lie only 4 m apart, within the 8 m allowed, so that row fails by
// its number of points alone.
test.each([
  [103, 1025, 310, true],
  [104, 1000, 300, false],
  [100, 1026, 300, false],
  [100, 1000, 311, false],
])('%d points, %d m and %d s are like 100, 1000 and 300: %s', (points, distanceMeters, durationSeconds, alike) => {
  const one = { ...routeAlong(straight(100)), distanceMeters: 1000, durationSeconds: 300 };
  expect(isEquivalentRouteResult(one, { ...routeAlong(straight(points)), distanceMeters, durationSeconds })).toBe(
    alike,
  );
});

test('a long line is thinned for the map', () => {
  const drawn = (points: number) => routeLineFeatureFromCoordinates(straight(points))?.geometry.coordinates.length;
  expect([2000, 4001].map(drawn)).toEqual([2000, 1334]);
});

// The first row has the server's 90 s win over the phone's 600. In the second an empty server
// route is passed over, and the note on the fallback goes before the one on being offline.
test.each([
  [{ durationSeconds: 90 }, { durationSeconds: 600 }, false, ['2 min', 'backend', null]],
  [{}, { durationSeconds: 29, isFallback: true }, true, ['1 min', 'fallback', 'activeRide.route.approximate']],
  [null, { durationSeconds: 150 }, true, ['3 min', 'client', 'activeRide.route.offline']],
  [null, null, false, [null, 'none', 'activeRide.route.unavailable']],
])('the summary of %j and %j', (backendRoute, clientRoute, offline, expected) => {
  const summary = selectPassengerRouteProgressSummary({ backendRoute, clientRoute, offline });
  expect([summary.etaText, summary.source, summary.degradedTextKey]).toEqual(expected);
});

test('a word for any street is no label', () => {
  // The first keeps its name and loses only spaces and the full stop. The others come down to a
  // generic word, the third once its Arabic comma is gone.
  const labels = [' Rudaki  Ave. ', 'Кӯчаи', 'street،', 'the left side'];
  expect(labels.map(getPassengerNavigationStreetLabel)).toEqual(['Rudaki Ave', '', '', '']);
});
