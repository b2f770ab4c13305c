/*
 * Tests the two files kept for a ride, its snapshot and its runtime route, from saving through
 * refusal to removal. The snapshot cases save a file, alter it on disk and read it back, while the
 * table after them checks the binding key without files. The last group saves and loads routes
 * directly and then drives whole screens from the bench, where closing and reopening stands for a
 * restart.
 */
import { files } from '../../platform/files';
import type { RouteResult } from '../../route_guidance/route_result';
import { fillDisk } from '../../test_kit/full_disk';
import { until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { rideScreenBench } from '../../test_kit/ride_screen';
import { lineOf, maneuverAt, routeAlong } from '../../test_kit/route_shapes';
import { runtimeRouteTarget } from '../places';
import { passengerId } from '../selectors';
import { clearActiveRideSnapshot, loadActiveRideSnapshot, saveActiveRideSnapshot } from './ride_snapshot_file';
import { commitPassengerRuntimeRoute } from './runtime_route';
import {
  loadActiveRuntimeRouteSnapshot,
  runtimeRouteBindingKey,
  saveActiveRuntimeRouteSnapshot,
} from './runtime_route_file';

const bench = rideScreenBench();

/**
 * The slash and the space in the id both become underscores in the file name, so the id and the
 * name differ. The small letters of the country and the longitude given as text must be accepted
 * too.
 */
const record = {
  id: 'ab/c d',
  status: 'accepted',
  version: 4,
  passenger_id: 'p1',
  driver_id: 'd1',
  country_code: 'tj',
  route_event_version: 3,
  from_lat: 1,
  from_lon: '2',
  to_lat: 3,
  to_lon: 4,
};

describe('the snapshot', () => {
  const path = () => `${files.documentDirectory}active-ride-snapshots/ab_c_d.json`;
  const DAY_MS = 86_400_000;

  // Rows that name no passenger load with an empty one, which takes any owner, so they are refused
  // for their own reason alone.
  test.each<[string, { change?: object; passenger?: string; ageMs?: number }, boolean]>([
    ['a day old', { ageMs: DAY_MS, passenger: 'p1' }, true],
    ['older', { ageMs: DAY_MS + 1 }, false],
    ['from the future', { ageMs: -1 }, false],
    ['of another passenger', { passenger: 'p2' }, false],
    ['whose owner is not its passenger', { change: { owner_passenger_id: 'p2' } }, false],
    ['of another ride under the same name', { change: { ride: { ...record, id: 'ab_c_d' } } }, false],
    ['verified after it was saved', { change: { last_server_verified_at: '2999-01-01T00:00:00Z' } }, false],
    ['of another schema', { change: { schema_version: 'active_ride_snapshot.v1' } }, false],
  ])('%s', async (_, { change, passenger = '', ageMs = 0 }, loads) => {
    await saveActiveRideSnapshot(record);
    const saved = JSON.parse(await files.readText(path()));
    await files.writeText(path(), JSON.stringify({ ...saved, ...change }));
    // Age counts from the stamp in the file, which puts the limit at an exact millisecond:
    // 86,400,000 still loads and 86,400,001 does not.
    const nowMs = Date.parse(saved.saved_at) + ageMs;
    expect(await loadActiveRideSnapshot(record.id, passenger, nowMs)).toEqual(loads ? record : null);
  });

  test('outlives a save that finds no room', async () => {
    await saveActiveRideSnapshot(record);
    await fillDisk();
    // The failed save must neither throw nor harm the earlier copy, so version 4 is what loads.
    await saveActiveRideSnapshot({ ...record, version: 5 });
    expect(await loadActiveRideSnapshot(record.id, 'p1')).toEqual(record);
  });

  test('is not brought back by a save that was under way when the ride ended', async () => {
    // The save asks for its turn on the path before its first await, so the removal queues behind
    // it and has the last word.
    await Promise.all([saveActiveRideSnapshot(record), clearActiveRideSnapshot(record.id)]);
    expect((await files.info(path())).exists).toBe(false);
  });
});

// Null means that no key is made. The unchanged record falls back on its version 4, a stated
// generation wins over `accepted_at`, and a version given as text does not count. A required event
// version of 4 is ahead of the record's 3, so that row has no key either.
test.each<[object, unknown]>([
  [{}, ['ordinary_snapshot', 4]],
  [{ assignment_generation: 'g7', accepted_at: 'then' }, ['assignment', 'g7']],
  [{ version: '4' }, null],
  [{ dispatch_source: 'trusted_driver' }, null],
  [{ route_recalculation_pending: true }, null],
  [{ route_required_event_version: 4 }, null],
  [{ status: 'requested' }, null],
  [{ country_code: 'TJK' }, null],
  [{ passenger_id: 'p2' }, null],
])('the binding key with %j has the assignment %j', (change, assignment) => {
  // The ids stand in the order ride, actor, driver, passenger, so p1 appears twice: as the one who
  // asks and as the ride's passenger.
  const key = assignment && JSON.stringify([record.id, 'p1', 'd1', 'p1', 'TJ', 3, assignment]);
  expect(runtimeRouteBindingKey({ ...record, ...change }, 'p1')).toBe(key);
});

describe('the runtime route', () => {
  const line = lineOf([0, 0], [100, 0], [100, 100]);
  const said = { alert: null, before: 'Turn right.', after: null, depart: null, arrive: null, multiCue: null };
  const maneuvers = [maneuverAt(1, 10, { verbalInstructions: said })];
  const route: RouteResult = { ...routeAlong(line, { maneuvers }), narrationLanguage: 'en-US' };
  const save = (saved: RouteResult) =>
    saveActiveRuntimeRouteSnapshot({
      rideId: 'r1',
      bindingKey: 'key',
      targetKind: 'pickup',
      targetPoint: { lat: 1, lon: 2 },
      route: saved,
    });
  const load = async (key = 'key', language = 'en') =>
    (await loadActiveRuntimeRouteSnapshot('r1', key, language))?.route ?? null;

  test('comes back under its key alone, silent in another language, and never as a straight line', async () => {
    await save(route);
    // This save is refused before it reaches the disk, so the first route is still the one that
    // loads.
    await save({ ...route, source: 'fallback' });
    expect([await load(), await load('another')]).toEqual([route, null]);
    const translated = await load('key', 'tg');
    expect([translated?.narrationLanguage, JSON.stringify(translated).includes('Turn right.')]).toEqual([null, false]);
    // The load has noted the epoch and waits for its file when the save raises it, so the result
    // is null although the key fits.
    expect((await Promise.all([load(), save(route)]))[0]).toBeNull();
  });

  test('is drawn again after a restart, also without a network, for its own target only, and goes with the ride', async () => {
    // With routing refused throughout, a route on screen after a reopening can only be the saved
    // one.
    bench.world().switches.add({ match: '/api/routing/*', times: 99, refuse: { status: 503 } });
    const before = await bench.open('accepted');
    const target = runtimeRouteTarget(before.ride.get())?.point ?? { lat: 0, lon: 0 };
    const meta = { origin: null, target, targetKind: 'pickup', reason: 'initial', status: 'active' } as const;
    commitPassengerRuntimeRoute(before.ride, route, { ...meta, source: 'live_online' });
    before.close();

    for (const isConnected of [false, true]) {
      phone.network.set({ isConnected });
      const screen = bench.reopen();
      await screen.reaches((s) => s.pickupRuntimeRoute);
      // The reason tells the restored route from the one committed above, whose reason was
      // `initial`.
      expect(screen.ride.get().runtimeRouteMeta).toEqual(expect.objectContaining({ route, reason: 'hydrate_runtime' }));
      screen.close();
    }

    await bench.run('ride_next');
    await bench.run('ride_next');
    const aboard = bench.reopen();
    // Waiting for the drop-off in the key proves that the saved route was looked for and turned
    // down. Without it the next check could pass merely because the search had not ended.
    await aboard.reaches((s) => passengerId(s) && s.hydratedRuntimeRouteTargetKey?.includes('dropoff'));
    expect(aboard.ride.get().onwardRuntimeRoute).not.toEqual(route);
    await bench.run('ride_next');
    aboard.poll();
    // The reaction does not await its removals, so the test has to wait for the folder to become
    // empty.
    await until(async () => (await files.list(`${files.documentDirectory}active-runtime-routes`)).length === 0);
  });
});
