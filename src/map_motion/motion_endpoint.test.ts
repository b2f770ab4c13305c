import { classifyMotionEndpoint, createActiveNavigationMotionEndpoint, locationPrediction } from './motion_endpoint';

const endpoint = {
  identityKey: ' passenger|7\n1',
  sequence: 3.9,
  coordinate: [68.8, 38.5] as [number, number],
  bearing: -90,
  durationMs: 7000.4,
  visible: true,
  roadLabel: '  ',
};

test('an endpoint is made whole, and refused without a place', () => {
  expect(createActiveNavigationMotionEndpoint(endpoint)).toEqual({
    identityKey: 'passenger|7_1',
    sequence: 3,
    longitude: 68.8,
    latitude: 38.5,
    bearing: 270,
    durationMs: 5000,
    visible: true,
    roadLabel: null,
  });
  expect(() => createActiveNavigationMotionEndpoint({ ...endpoint, coordinate: [Number.NaN, 38] })).toThrow(
    'ACTIVE_NAVIGATION_MOTION_COORDINATE_REJECTED',
  );
});

test.each([
  ['a', 6, 'advance'],
  ['a', 5, 'reject'],
  ['b', 1, 'reset'],
  ['', 9, 'reject'],
])('after number 5 of "a", "%s" %d is to %s', (identityKey, sequence, answer) => {
  const next = { identityKey, sequence };
  expect(classifyMotionEndpoint({ currentIdentityKey: 'a', currentSequence: 5, next })).toBe(answer);
});

test.each([
  [
    { speed_mps: 12, accuracy_m: 5 },
    { speedMps: 12, accuracyMeters: 5 },
  ],
  [
    { speed: 0, accuracy: 20 },
    { speedMps: 0, accuracyMeters: 20 },
  ],
  [{ speed_mps: 12, accuracy_m: 25 }, null],
  [{ speed_mps: 12, accuracy_m: 0 }, null],
  [{ speed_mps: 71, accuracy_m: 5 }, null],
  [{ speed_mps: '12', accuracy_m: 5 }, null],
  [undefined, null],
])('%j predicts %j', (fix, prediction) => expect(locationPrediction(fix)).toEqual(prediction));
