/*
 * Tables of cases for the rules beside this file and for the motion timing they build on. Each row
 * gives the input and the expected result, so the rows also show where the limits lie.
 */
import { advanceConfirmedMotionTiming } from '../../../map_motion/motion_timing';
import { at, lineOf } from '../../../test_kit/route_shapes';
import { toMapPoint } from '../../../toolkit/points';
import { buildPassengerRemoteDriverMotionIdentity, resolvePassengerDriverVisualRouteFrame } from './driver_motion';
import { driverMarkerMetrics, passengerMarkerMetrics } from './marker_sizes';
import { readActiveRideDistanceMeters, resolveActiveRideEtaText } from './record_texts';

// The rows change one thing at a time: a phase that needs no route, a lagging revision, an epoch
// below 1 and a phase without motion.
test.each([
  ['driver_arriving', {}, 'passenger|7_8|r1|1:2|ride-route:3:abc'],
  ['waiting', { routeSourceIdentity: null }, 'passenger|7_8|r1|1:2|route-not-required:waiting'],
  ['in_progress', { routeSourceRevision: 'ride-route:2' }, ''],
  ['in_progress', { mapStyleEpoch: -2 }, ''],
  ['searching', {}, ''],
])('the motion in %s with %j is named "%s"', (phase, change, identity) => {
  const route = { routeRevision: 'ride-route:3', routeSourceRevision: 'ride-route:3', routeSourceIdentity: 'abc' };
  // The driver's id carries spaces and a bar on purpose: the bar separates the parts of the name,
  // so it has to come out as an underscore.
  const motion = { driverActorId: ' 7|8 ', rideId: 'r1', mapViewEpoch: 1, mapStyleEpoch: 2, phase, ...route };
  expect(buildPassengerRemoteDriverMotionIdentity({ ...motion, ...change })).toBe(identity);
});

// The line runs 1000 m due east, so the first number is the progress along it and the second the
// distance from it. The rows at 64 and 66 m lie on either side of the 65 m corridor.
test.each([
  ['a step', 120, 64, 2000, 'a', 120, false],
  ['a leap', 400, 0, 2000, 'a', 170, false],
  ['a leap after three seconds', 400, 0, 4000, 'a', 310, false],
  ['a step back', 70, 0, 2000, 'a', 100, false],
  ['a fix that is no newer', 400, 0, 1000, 'a', 400, false],
  ['another route', 400, 0, 2000, 'b', 400, true],
  ['a fix beside the corridor', 120, 66, 2000, 'a', undefined, true],
])('after %s the car is shown at the right place of its line', (_name, east, north, atMs, key, progress, jumps) => {
  const { lock, forceImmediatePresentation } = resolvePassengerDriverVisualRouteFrame({
    driverCoordinate: toMapPoint(at(east, north)),
    driverSourceTimestampMs: atMs,
    routeCoordinates: lineOf([0, 0], [1000, 0]),
    routeIdentityKey: key,
    previous: { coordinate: toMapPoint(at(100)), progressMeters: 100, routeIdentityKey: 'a', sourceTimestampMs: 1000 },
  });
  // A dropped lock has no progress, which the table writes as undefined.
  expect([lock ? Math.round(lock.progressMeters) : undefined, forceImmediatePresentation]).toEqual([progress, jumps]);
});

// The current motion ends at 10,000 ms. An endpoint one interval later settles in 100 ms, one
// after a gap of 5000 ms at once, and an older one keeps the current 77 ms; another identity
// starts again with 100 ms.
test.each([
  ['a', 12_000, 100],
  ['a', 15_000, 0],
  ['a', 8000, 77],
  ['b', 15_000, 100],
])('motion %s at %i ms settles in %i ms', (identityKey, endpointTimestampMs, durationMs) => {
  const current = { identityKey: 'a', endpointTimestampMs: 10_000, durationMs: 77 };
  const next = { current, identityKey, endpointTimestampMs, canonicalIntervalMs: 2000 };
  expect(advanceConfirmedMotionTiming(next).durationMs).toBe(durationMs);
});

// Zooms 12 and 20 lie beyond the outer knots and show that sizes stop changing there.
test.each([
  [12, 9, 14, 6.5],
  [14.5, 13, 22, 10],
  [16.4, 18, 31, 14],
  [20, 28, 33, 15],
])('at zoom %d car, passenger and pin measure %d, %d and %d', (zoom, ...sizes) => {
  const { sizePx, pointPinPx } = passengerMarkerMetrics(zoom);
  expect([driverMarkerMetrics(zoom).sizePx, sizePx, pointPinPx]).toEqual(sizes);
});

const plan = { route: { duration_seconds: 600, distance_km: 4 }, eta_text: '3 min', distance_meters: 900 };

// The third row drops the plan while the route is recalculated, and the last shows an unreadable
// eta_min hiding eta_minutes, so that the 12 seconds decide.
test.each([
  ['driver_arriving', plan, '10 мин', 4000],
  ['in_progress', plan, '3 мин', 900],
  ['waiting', { ...plan, route_recalculation_pending: true }, '3 мин', 900],
  ['in_progress', { eta: '12,5 m', distance_km: '1.5' }, '13 мин', 1500],
  ['in_progress', { eta: 'about 12 minutes' }, 'about 12 minutes', null],
  ['in_progress', { eta_min: null, eta_minutes: 7, distance_meters: 0 }, '7 мин', null],
  ['in_progress', { eta_min: 'soon', eta_minutes: 7, eta_sec: 12 }, '1 мин', null],
])('in %s the record %j says %s and %s m', (phase, ride, time, meters) => {
  // The translator answers every key with one template, so a result in it proves that the number
  // was read out and written anew.
  expect(resolveActiveRideEtaText(ride, phase, () => '{minutes} мин')).toBe(time);
  expect(readActiveRideDistanceMeters(ride, phase)).toBe(meters);
});
