/*
 * Feeds tracks of fixes to the location pipeline and compares what it publishes, as metres from
 * the start. Tracks run along one meridian, so a single number describes a position. Each track
 * gets a pipeline of its own, because the result for a fix depends on those before it.
 */
import { type GeoPoint, haversineMeters } from '../toolkit/points';
import { createLocationPipeline } from './location_filter';

/**
 * Length of one degree of latitude on a sphere 12,742 km across: π × 12,742,000 / 360.
 */
const METERS_PER_DEGREE = 111_194.93;
const START_MS = 1_750_000_000_000;

/** Seconds since the start, metres north of it, and what differs from a still and precise fix. */
type Fix = [seconds: number, north: number, other?: { accuracy?: number | null; speed?: number }];

/**
 * A fix is still and accurate to 5 m unless `other` says otherwise; it is spread last so that it
 * wins.
 */
const position = ([seconds, north, other = {}]: Fix) => ({
  coords: {
    latitude: 41.3 + north / METERS_PER_DEGREE,
    longitude: 69.2,
    accuracy: 5,
    altitude: null,
    altitudeAccuracy: null,
    heading: 0,
    speed: 0,
    ...other,
  },
  timestamp: START_MS + seconds * 1000,
});

/**
 * Rounded to a tenth of a metre to hide floating-point noise. The distance has no sign, so a point
 * to the south would look the same.
 */
const northOfStart = (point: GeoPoint) => Math.round(haversineMeters({ lat: 41.3, lon: 69.2 }, point) * 10) / 10;

/** Where the published position stands after each fix, in metres north of the start. */
function follow(track: Fix[]): (number | null)[] {
  const pipeline = createLocationPipeline({ mode: 'PROD' });
  return track.map((fix) => {
    const stable = pipeline.push(position(fix));
    // Null means that nothing has been published yet, which differs from 0, a position at the
    // start.
    return stable && northOfStart(stable);
  });
}

/**
 * Four fixes at seconds 0 to 3 settle the pipeline at the start before something odd happens.
 */
const resting: Fix[] = [0, 1, 2, 3].map((second) => [second, 0]);

describe('location filter', () => {
  // The rows sit close to the limits: an accuracy of 50.1 m publishes nothing, a speed of 70.1 is
  // ignored while 70 passes, and 10 m at speed 10 with an accuracy of 20 m is smoothed to 7.8. In
  // the last row the fixes at 60 m and 100 m are held, and only the one at 101 m, close to its
  // predecessor, is adopted.
  test.each<[string, Fix[], (number | null)[]]>([
    [
      'takes the first accurate fix',
      [
        [0, 9, { accuracy: null }],
        [1, 9, { accuracy: 50.1 }],
        [2, 7],
      ],
      [null, null, 7],
    ],
    [
      'ignores fixes out of order',
      [
        [5, 0],
        [5, 50],
        [3, 50],
      ],
      [0, 0, 0],
    ],
    [
      'ignores impossible speeds',
      [
        [0, 0],
        [1, 60, { speed: 70.1 }],
        [2, 120, { speed: 70 }],
      ],
      [0, 0, 120],
    ],
    [
      'holds a short move at rest',
      [
        [0, 0],
        [1, 3, { accuracy: 20 }],
      ],
      [0, 0],
    ],
    [
      'follows precise motion exactly',
      [
        [0, 0],
        [1, 3, { speed: 1 }],
        [2, 15, { speed: 12 }],
      ],
      [0, 3, 15],
    ],
    [
      'smooths imprecise motion by speed',
      [
        [0, 0, { accuracy: 20 }],
        [1, 10, { accuracy: 20, speed: 10 }],
      ],
      [0, 7.8],
    ],
    [
      'snaps to where a moving phone stopped',
      [
        [0, 0, { speed: 2 }],
        [60, 3],
      ],
      [0, 3],
    ],
    ['drops a single outlier', [...resting, [4, 300], [5, 0]], [0, 0, 0, 0, 0, 0]],
    [
      'adopts a plausible jump at speed',
      [
        [0, 0],
        [4, 160, { speed: 50 }],
      ],
      [0, 160],
    ],
    [
      'asks for a confirmed relocation',
      [
        [0, 0],
        [600, 60],
        [1200, 100],
        [1800, 101],
      ],
      [0, 0, 0, 101],
    ],
  ])('%s', (_, track, expected) => {
    expect(follow(track)).toEqual(expected);
  });

  test.each([151, 300, 5_000, 1_000_000])('adopts a move of %i m made unseen at the second fix', (metres) => {
    // After 57 seconds without a fix the first distant one is held and the second, 2 m further,
    // confirms it: 151 gives 0, 153, 153.
    const track: Fix[] = [...resting, [60, metres], [61, metres + 2], [62, metres + 2]];
    expect(follow(track).slice(-3)).toEqual([0, metres + 2, metres + 2]);
  });

  test('a burst of five seconds far away changes nothing', () => {
    // Five fixes agree with each other here, yet they follow the rest without a pause, so
    // agreement alone must not move the position. The set folds all eleven results into the single
    // value 0.
    const burst: Fix[] = [4, 5, 6, 7, 8].map((second) => [second, 300]);
    expect(new Set(follow([...resting, ...burst, [9, 0], [10, 0]]))).toEqual(new Set([0]));
  });

  test('starts afresh when the clock was set back', () => {
    // The fix 103 seconds behind the last one still yields 0; the one an hour before the start is
    // taken as a new beginning and yields 40.
    expect(follow([...resting, [-100, 40], [-3600, 40], [-3599, 40]])).toEqual([0, 0, 0, 0, 0, 40, 40]);
  });

  test('a held position still takes over the time of each fix', () => {
    const pipeline = createLocationPipeline({ mode: 'PROD' });
    for (const fix of resting) pipeline.push(position(fix));
    // The position never moved, but the timestamp is that of the fix at second 3, not of the
    // first.
    expect(pipeline.getState().lastStable?.timestamp).toBe(START_MS + 3000);
  });

  test('a flat record counts like a position of the phone; the mock flag stays with the raw fix', () => {
    const pipeline = createLocationPipeline({ mode: 'PROD' });
    // Without a longitude the record is no position, so nothing is published.
    expect(pipeline.push({ lat: 41.3, accuracy: 5, timestamp: START_MS })).toBeNull();
    const stable = { lat: 41.3, lon: 69.2, accuracy: 5, speed: 0, heading: 0, timestamp: START_MS };
    expect(pipeline.push({ ...stable, mocked: true })).toEqual(stable);
    // The flag is kept in `lastRaw` only; `lastStable` equals the record without it.
    expect(pipeline.getState()).toEqual({ mode: 'PROD', lastRaw: { ...stable, mocked: true }, lastStable: stable });
  });
});
