/*
 * Checks how a map style's addresses are read for a local port, rewritten to a port and searched
 * for remote hosts. The last table chains two of the functions: a style is first rewritten and the
 * copy is then searched.
 */
import {
  extractLocalhostPortFromStyle,
  pointStyleAtPort,
  styleContainsHttp,
  toLocalHttpUrl,
} from './offline_style_addresses';

test.each([
  ['  ', ''],
  ['/sprites/day', 'http://127.0.0.1:80/sprites/day'],
  ['HTTP://localhost:4000/a/b', 'http://127.0.0.1:80/a/b'],
  ['https://maps.example/a', 'https://maps.example/a'],
  ['asset://fonts', 'asset://fonts'],
])('the address "%s" becomes "%s"', (address, expected) => {
  expect(toLocalHttpUrl(address, 80)).toBe(expected);
});

const pack = (source: object, rest: object = {}) => ({ sources: { openmaptiles: source }, ...rest });

test.each([
  [pack({ tiles: ['http://localhost:41/{z}', 'http://127.0.0.1:42/'] }), 41],
  [pack({ tiles: ['http://127.0.0.1:42/{z}'] }, { glyphs: 'http://127.0.0.1:0/', sprite: 'http://localhost:43/' }), 43],
  [pack({ url: 'mbtiles:///pack/tiles.mbtiles' }, { glyphs: 'http://127.0.0.1:44/{range}' }), 44],
  [pack({ tiles: ['tiles/{z}'] }, { glyphs: 'https://127.0.0.1:5/' }), null],
  [{ sources: null }, null],
])('the port of style %#', (style, port) => {
  // In the second style the glyphs' port 0 doesn't count, so the sprite's 43 wins before the
  // tiles' 42 is reached.
  expect(extractLocalhostPortFromStyle(style)).toBe(port);
});

test.each([
  [pack({ tiles: ['https://a.example/{z}'] }), false],
  [pack({ url: 'https://a.example/tiles.json' }), true],
  [pack({}, { glyphs: ' HTTPS://localhost:1/x' }), true],
  [pack({}, { sprite: 'http://a.example/s' }), true],
])('style %# needs the internet after the rewrite: %s', (style, remote) => {
  // The snapshot proves that the rewrite works on a copy and leaves the caller's style as it was.
  const original = structuredClone(style);
  expect(styleContainsHttp(pointStyleAtPort(style, 80))).toBe(remote);
  expect(style).toEqual(original);
});
