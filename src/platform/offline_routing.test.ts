import { graphArchive } from '../../local_service/map_packs/graph_archive';
import { tar } from '../../local_service/map_packs/tar';
import { placeInTown, TOWN_CENTER, townIn } from '../../local_service/town/countries';
import { files } from './files';
import { offlineRouting } from './offline_routing';
import { GRAPH_ENTRIES, GRAPH_FORMAT } from './offline_routing/graph_format';
import { ACCESS } from './offline_routing/street_graph';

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

async function archive(name: string, changed: Partial<Record<string, Uint8Array>> = {}): Promise<string> {
  const description = { format: GRAPH_FORMAT, countryCode: 'TJ', version: '1' };
  const entries = {
    [GRAPH_ENTRIES.description]: Buffer.from(JSON.stringify(description)),
    [GRAPH_ENTRIES.points]: Buffer.from(Int32Array.from(corners).buffer),
    [GRAPH_ENTRIES.pieces]: Buffer.from(Uint32Array.from(pieces).buffer),
    [GRAPH_ENTRIES.streets]: Buffer.from(streets.map((street) => JSON.stringify(street)).join('\n')),
    ...changed,
  } as Record<string, Uint8Array>;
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

test('streets are read whole when their list is longer than one read', async () => {
  const long = streets.map((street) => ({ ...street, note: 'ҷ'.repeat(300_000) }));
  const lines = Buffer.from(long.map((street) => JSON.stringify(street)).join('\n'));
  await offlineRouting.installGraphFromTar(await archive('long.bin', { [GRAPH_ENTRIES.streets]: lines }), '2');
  expect(textsOf(await route('auto', [9100, 0], [9800, 0]))[0]?.[0]).toBe('Drive on Island Road.');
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
    await archive('format.bin', { [GRAPH_ENTRIES.description]: Buffer.from('{"format":"other"}') }),
    await archive('points.bin', { [GRAPH_ENTRIES.points]: Buffer.from(Int32Array.from([0, 0]).buffer) }),
    await archive('streets.bin', { [GRAPH_ENTRIES.streets]: Buffer.from('{"name":1}') }),
  ];
  for (const path of broken) {
    await expect(offlineRouting.installGraphFromTar(path, '2')).rejects.toThrow(/^routing_graph_(invalid|missing)$/);
  }
  expect(await offlineRouting.isReadyForCountry('TJ')).toBe(true);
  await files.remove(`${downloads}block.bin`);
  expect(await offlineRouting.isReadyForCountry('TJ')).toBe(false);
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
