import { toLatLon } from './points';

test.each([
  [0, 0, { lat: 0, lon: 0 }],
  ['-90', 180, { lat: -90, lon: 180 }],
  [90.1, 0, null],
  [0, -180.1, null],
  [null, 0, null],
])('%p, %p from outside is %j', (latitude, longitude, point) => {
  expect(toLatLon(latitude, longitude)).toEqual(point);
});
