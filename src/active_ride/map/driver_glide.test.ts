import type { FeatureCollection, LineString, Point } from 'geojson';
import type { MapPoint, MapShape } from '../../platform/map.types';
import { preparePassengerRouteGeometry } from '../../route_guidance/geometry/prepared_route';
import { at, lineOf } from '../../test_kit/route_shapes';
import { equirectangularXY, fromMapPoint, toMapPoint } from '../../toolkit/points';
import { createDriverGlide, type DriverTarget } from './driver_glide';

const corner = preparePassengerRouteGeometry(lineOf([0, 0], [100, 0], [100, 100]));
const metres = (point: number[]) =>
  equirectangularXY(fromMapPoint(point as MapPoint), at(0)).map((value) => Math.round(value) + 0);

function drive(route = corner) {
  const drawn = { near: [] as FeatureCollection[], far: [] as MapShape[] };
  const glide = createDriverGlide({
    near: (shape) => drawn.near.push(shape as FeatureCollection),
    far: (shape) => drawn.far.push(shape),
  });
  const geometryOf = <Kind>(shape: FeatureCollection | undefined, kind: string) =>
    shape?.features.find(({ properties }) => properties?.kind === kind)?.geometry as Kind | undefined;
  return {
    drawn,
    line: () => geometryOf<LineString>(drawn.near.at(-1), 'route')?.coordinates.map(metres),
    /** Where the car is drawn in each frame of the move. */
    to(east: number, north: number, progressMeters: number, rest?: Partial<DriverTarget>, isSeen = true) {
      drawn.near.length = 0;
      const coordinate = toMapPoint(at(east, north));
      const motion = { bearing: 0, visible: true, motionIdentityKey: 'one', durationMs: 100 };
      glide.moveTo({ coordinate, route, progressMeters, ...motion, ...rest }, isSeen);
      jest.runAllTimers();
      return drawn.near.map((shape) => geometryOf<Point>(shape, 'marker')).map((car) => car && metres(car.coordinates));
    },
  };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('the car goes round the corner, eats its line, and never goes back', () => {
  const car = drive();
  expect(car.to(70, 0, 70)).toEqual([[70, 0]]);
  expect(car.to(100, 30, 130).join(' ')).toBe('90,0 100,10 100,29 100,30');
  expect(car.line()?.join(' ')).toBe('100,30 100,100');
  expect(car.to(100, 0, 100).at(-1)).toEqual([100, 30]);
});

test.each<[string, Partial<DriverTarget>, Partial<DriverTarget>]>([
  ['another motion', {}, { motionIdentityKey: 'two' }],
  ['another line', {}, { route: preparePassengerRouteGeometry(lineOf([0, 0], [50, 0])) }],
  ['a time without a position', { visible: false }, {}],
])('after %s the car stands at once where it is', (_name, before, after) => {
  const car = drive();
  car.to(100, 100, 200, before);
  expect(car.to(10, 0, 10, after)).toEqual([[10, 0]]);
});

test('nothing moves on a map that nobody sees, and then the car stands at once where it has come to', () => {
  const car = drive();
  const unseen = (east: number) => car.to(east, 0, east, {}, false);
  expect([unseen(10), unseen(20), car.to(20, 0, 20)]).toEqual([[[10, 0]], [], [[20, 0]]]);
  expect([unseen(60), car.to(70, 0, 70), car.drawn.far.length]).toEqual([[], [[70, 0]], 1]);
  expect(car.to(100, 0, 100).length).toBeGreaterThan(2);
});

test('a car that has left its route is drawn where it is, and a hidden one not at all', () => {
  const car = drive();
  car.to(50, 0, 50);
  expect(car.to(50, -80, 0, { durationMs: 0 })).toEqual([[50, -80]]);
  expect(car.line()?.[0]).toEqual([50, 0]);
  expect(car.to(60, 0, 60, { visible: false })).toEqual([undefined]);
  expect(car.line()).toHaveLength(3);
});

test('of a long route a frame sends only the next stretch, which always meets the far rest', () => {
  const long = lineOf(...Array.from({ length: 10_000 }, (_, index) => [index * 10, 0] as const));
  const car = drive(preparePassengerRouteGeometry(long));
  for (let east = 5; east < 3000; east += 50) {
    expect(car.to(east, 0, east).at(-1)).toEqual([east, 0]);
    const far = (car.drawn.far.at(-1) as { geometry: LineString }).geometry.coordinates.map(metres);
    expect(car.line()?.length).toBeLessThanOrEqual(258);
    expect([far[0], far.at(-1)]).toEqual([car.line()?.at(-1), [99_990, 0]]);
  }
  expect(car.drawn.far).toHaveLength(3);
});
