import { graphArchive, graphEntries } from '../../local_service/map_packs/graph_archive';
import { tar } from '../../local_service/map_packs/tar';
import { indexStreets } from '../../local_service/routing/graph_index';
import { placeInTown, TOWN_CENTER, townIn } from '../../local_service/town/countries';
import { fillDisk } from '../test_kit/full_disk';
import { files } from './files';
import { offlineRouting } from './offline_routing';
import { runAtOnce } from './offline_routing/steps';
import { ACCESS } from './offline_routing/street_graph';
import { findWay, spotFor } from './offline_routing/way_search';

const downloads = `${files.documentDirectory}map-packs/`;

/**
 * A block of streets: First Street leads east from the corner at 0, 0, and only that way; Second Street goes round it in
 * the north, both ways; a footpath joins the block's corners. Far in the east lies Island Road, which nothing reaches.
 */
const corners = [
  [0, 0],
  [2000, 0],
  [0, 1000],
  [2000, 1000],
  [9000, 0],
  [9900, 0],
].flat();
const bothWays = ACCESS.carsForward | ACCESS.carsBackward | ACCESS.walkers;
const pieces = [
  [0, 1, 0, ACCESS.carsForward | ACCESS.walkers],
  [0, 2, 1, bothWays],
  [2, 3, 1, bothWays],
  [3, 1, 1, bothWays],
  [4, 5, 2, bothWays],
].flat();
const streets = [
  { name: 'First Street', kind: 'primary' },
  { name: 'Second Street', kind: 'residential' },
  { name: 'Island Road', kind: 'residential' },
];

async function archive(name: string, changed: Record<string, Uint8Array> = {}): Promise<string> {
  const graph = indexStreets({ points: Int32Array.from(corners), pieces: Uint32Array.from(pieces), streets });
  const entries = { ...graphEntries(graph, 'TJ', '1'), ...changed };
  await files.makeDirectory(downloads);
  await files.writeBytes(downloads + name, tar(entries));
  return downloads + name;
}

type Trip = { summary: { length: number }; legs: Array<{ maneuvers: Array<{ instruction: string; type: number }> }> };

async function route(costing: 'auto' | 'pedestrian', ...places: Array<[lon: number, lat: number]>): Promise<Trip> {
  const waypoints = places.map(([lon, lat]) => ({ lat: lat / 1e6, lon: lon / 1e6 }));
  return JSON.parse(await offlineRouting.computeRouteWithOptions('TJ', waypoints, costing, 'en-US')).trip;
}

const textsOf = (trip: Trip) => trip.legs.map(({ maneuvers }) => maneuvers.map(({ instruction }) => instruction));

beforeEach(async () => offlineRouting.installGraphFromTar(await archive('block.bin'), '1'));

test('cars go round a one-way street that walkers walk back along', async () => {
  const west: [number, number] = [100, 0];
  const east: [number, number] = [1700, 0];
  expect(textsOf(await route('auto', west, east))).toEqual([
    ['Drive on First Street.', 'You have arrived at your destination.'],
  ]);
  expect((await route('auto', west, east)).summary.length).toBeCloseTo(0.178, 2);
  const back = await route('auto', east, west);
  expect(back.summary.length).toBeCloseTo(0.489, 2);
  expect(textsOf(back)).toEqual([
    [
      'Drive on First Street.',
      'Turn left onto Second Street.',
      'Turn left onto First Street.',
      'You have arrived at your destination.',
    ],
  ]);
  const walk = await route('pedestrian', east, west);
  expect(walk.summary.length).toBeCloseTo(0.178, 2);
  expect(textsOf(walk)[0]?.[0]).toBe('Walk on First Street.');
  expect((await route('auto', west, east, west)).legs).toHaveLength(2);
});

test('a search ends when it is aborted', async () => {
  const abort = new AbortController();
  const places = [100, 1700].map((lon) => ({ lat: 0, lon: lon / 1e6 }));
  const search = offlineRouting.computeRouteWithOptions('TJ', places, 'auto', 'en-US', abort.signal);
  abort.abort();
  await expect(search).rejects.toThrow('aborted');
});

test('what the regions rule out is never searched, and they rule out nothing that can be reached', () => {
  // A long street; a lane that only leads onto it, and one that only leads off it.
  const long = 2000;
  const points = Array.from({ length: long }, (_, point) => [point * 100, (point % 2) * 100]).flat();
  points.push(0, 5000, 1000, 5000, 5000, 9000, 6000, 9000);
  const joins = Array.from({ length: long - 1 }, (_, point) => [point, point + 1, 0, bothWays]);
  joins.push([long, long + 1, 0, bothWays], [long + 1, 10, 0, ACCESS.carsForward]);
  joins.push([50, long + 2, 0, ACCESS.carsForward], [long + 2, long + 3, 0, bothWays]);
  const graph = indexStreets({ points: Int32Array.from(points), pieces: Uint32Array.from(joins.flat()), streets });
  const spot = (lon: number, lat: number) => spotFor(graph, { lon: lon / 1e6, lat: lat / 1e6 }, 'auto');
  const [main, onto, off] = [spot(90_000, 0), spot(300, 5000), spot(5700, 9000)];
  for (const [from, to] of [
    [onto, main],
    [main, off],
    [onto, off],
  ] as const) {
    expect(runAtOnce(findWay(graph, from, to, 'auto')).distanceM).toBeGreaterThan(0);
  }
  // It fails before its first pause.
  expect(() => findWay(graph, main, onto, 'auto').next()).toThrow('no_path_found');
  expect(() => findWay(graph, off, main, 'auto').next()).toThrow('no_path_found');
});

test('a place that no street reaches has no route', async () => {
  await expect(route('auto', [100, 0], [9500, 0])).rejects.toThrow('no_path_found');
  await expect(route('auto', [100, 0], [900000, 0])).rejects.toThrow('no_street_near_location');
  await expect(offlineRouting.computeRouteWithOptions('UZ', [], 'auto', 'en-US')).rejects.toThrow();
});

test('a broken archive is refused, and the graph before it stays in use', async () => {
  const whole = await files.readBytes(await archive('whole.bin'));
  await files.writeBytes(`${downloads}cut.bin`, whole.subarray(0, 1200));
  await files.writeText(`${downloads}page.bin`, '<html>'.repeat(200));
  const broken = [
    `${downloads}cut.bin`,
    `${downloads}page.bin`,
    `${downloads}nothing.bin`,
    await archive('format.bin', { 'graph.json': Buffer.from('{"format":"other"}') }),
    await archive('points.bin', { 'points.bin': Buffer.from(Int32Array.from([0, 0]).buffer) }),
    await archive('streets.bin', { 'streetTexts.bin': Buffer.from('{"name":1}') }),
  ];
  for (const path of broken) {
    await expect(offlineRouting.installGraphFromTar(path, '2')).rejects.toThrow(/^routing_graph_(invalid|missing)$/);
  }
  expect(await offlineRouting.isReadyForCountry('TJ')).toBe(true);
  await files.remove(`${downloads}block.bin`);
  expect(await offlineRouting.isReadyForCountry('TJ')).toBe(false);
});

test('on a full phone the graph in use stays, also when it is handed over again', async () => {
  const next = await archive('next.bin');
  await fillDisk();
  await offlineRouting.installGraphFromTar(`${downloads}block.bin`, 'one');
  await expect(offlineRouting.installGraphFromTar(next, '2')).rejects.toThrow('ENOSPC');
  expect(await offlineRouting.isReadyForCountry('TJ')).toBe(true);
});

test('the town from the service, on the phone', async () => {
  const town = townIn('RU');
  if (!town) throw new Error('no town');
  await files.writeBytes(`${downloads}town.bin`, graphArchive(town, '1'));
  await offlineRouting.installGraphFromTar(`${downloads}town.bin`, '1');
  const place = (north: number, east: number) =>
    placeInTown(town, { lat: TOWN_CENTER.lat + north, lon: TOWN_CENTER.lon + east });
  const answer = await offlineRouting.computeRouteWithOptions(
    'RU',
    [place(0, 0), place(0.008, 0.008)],
    'auto',
    'ru-RU',
  );
  const trip: Trip = JSON.parse(answer).trip;
  expect(trip.summary.length).toBeGreaterThan(1);
  expect(trip.summary.length).toBeLessThan(3);
  expect(textsOf(trip)[0]).toContain('Вы прибыли на место.');
});
