/*
 * Runs the live route reactions, with the one that restores a saved route, on a bare ride and a
 * mocked route client. The tests check when requests go out, for what reason, and which reply ends
 * up shown. Each one starts through driverOnTheWay, which opens the ride, sees that nothing is
 * asked without a driver position, and then places the driver. Requests are logged in asked;
 * answer is looked up anew for each request, so a test can swap it midway.
 */
import { computeActiveRideOnlineRouteStrict } from '../../map_clients/active_ride_route';
import type { RouteResult } from '../../route_guidance/route_result';
import { bareRideBench, stopAt } from '../../test_kit/bare_ride';
import { at, lineOf, routeAlong } from '../../test_kit/route_shapes';
import { runtimeRouteRestoreReaction } from '../files/runtime_route';
import { liveRouteReactions } from './live_route';
import { selectShownRoute } from './shown_route';

jest.mock('../../map_clients/active_ride_route');

const open = bareRideBench([runtimeRouteRestoreReaction, ...liveRouteReactions]);
/**
 * A straight line through three points; north shifts it sideways, which gives the same edition
 * number another geometry.
 */
const edition = (activeNavigationRevision?: number, north = 0) =>
  routeAlong(lineOf([-900, north], [-400, north], [0, north]), { activeNavigationRevision });

let asked: { atS: number; reason?: string; signal?: AbortSignal }[];
let answer: () => Promise<RouteResult>;
const gives = (route: RouteResult) => async () => route;
/**
 * The rejection is made on each call, so no rejected promise lies around before a request takes
 * it.
 */
const fails = () => Promise.reject(new Error('no network'));

/** The answer waits until the test gives it. */
function holdAnswer(): (route: RouteResult) => void {
  // The executor of a promise runs at once, so give is already the real resolver when it is
  // returned.
  let give = (_: RouteResult) => {};
  const held = new Promise<RouteResult>((resolve) => {
    give = resolve;
  });
  answer = () => held;
  return give;
}

/**
 * Null keeps the answer that the test set beforehand, such as a held one.
 */
async function driverOnTheWay(first: typeof answer | null) {
  asked = [];
  if (first) answer = first;
  // Zero for atS, which therefore counts seconds from the opening of the ride.
  const startedAt = Date.now();
  jest.mocked(computeActiveRideOnlineRouteStrict).mockImplementation(({ debugMeta: { reason }, signal }) => {
    asked.push({ atS: (Date.now() - startedAt) / 1000, reason, signal });
    return answer();
  });
  const screen = open({ phase: 'driver_arriving' });
  await screen.pass();
  expect(asked).toEqual([]);
  await screen.driveTo(at(-900));
  return { ...screen, shown: () => selectShownRoute(screen.ride.get()) };
}
const reasons = () => asked.map(({ reason }) => reason);

test('the route is asked for at once and every five seconds, and only a newer edition replaces it', async () => {
  const first = edition(2);
  const { pass, driveTo, shown } = await driverOnTheWay(gives(first));
  // Same number, other line: neither this nor the older edition 1 may replace the first. The move
  // to -800 adds no request, because a move asks only while the route is unusable.
  answer = gives(edition(2, 300));
  await driveTo(at(-800));
  await pass(5000);
  answer = gives(edition(1));
  await pass(5000);
  expect(shown()).toBe(first);

  answer = gives(edition(3));
  await pass(5000);
  expect(shown()?.activeNavigationRevision).toBe(3);
  expect(reasons()).toEqual(['target_changed', 'interval', 'interval', 'interval']);
});

test('failures wait 8, 15 and then 30 seconds, keep the line, and a new route ends the waiting', async () => {
  const first = edition(1);
  const { pass, shown } = await driverOnTheWay(gives(first));
  answer = fails;
  // Requests go out on five-second ticks, so a wait is rounded up to the next one. The failure at
  // 5 waits 8 seconds, until 13, and the tick at 15 asks; then 15 seconds to 30, 30 to 60 and 30
  // to 90. The success at 120 clears the count, so the failure at 125 waits 8 seconds again and
  // 135 is next.
  await pass(90_000);
  expect(shown()).toBe(first);
  answer = gives(edition(2));
  await pass(30_000);
  answer = fails;
  await pass(15_000);
  expect(asked.map(({ atS }) => atS)).toEqual([0, 5, 15, 30, 60, 90, 120, 125, 135]);
});

test('without any route one move may jump the wait, and a straight line counts as a failure', async () => {
  // The first move uses up the one jump over the wait; the second finds it used and is deferred.
  const { driveTo, shown } = await driverOnTheWay(gives({ ...edition(1), isFallback: true }));
  await driveTo(at(-890));
  await driveTo(at(-880));
  expect(reasons()).toEqual(['target_changed', 'missing_invalid_active_leg']);
  expect(shown()).toBeNull();
});

test('the driver is off the route after two ticks in a row, not after a stray one', async () => {
  const { pass, driveTo } = await driverOnTheWay(gives(edition(1)));
  // Each move is followed by one tick. The 24 breaks the row that the first 30 began, so only 30
  // and 60 make two in a row and the fourth tick reports it.
  for (const north of [30, 24, 30, 60]) {
    await driveTo(at(-800, north));
    await pass(5000);
  }
  expect(reasons().slice(1)).toEqual(['interval', 'interval', 'interval', 'off_route']);
});

test('where the server counts no editions, the line stays until the driver has moved on', async () => {
  const first = edition();
  const { pass, driveTo, shown } = await driverOnTheWay(gives(first));
  answer = gives(edition(undefined, 20));
  await pass(5000);
  expect(shown()).toBe(first);

  await driveTo(at(-800));
  answer = gives(routeAlong(lineOf([-800, 0], [0, 0])));
  await pass(5000);
  expect(shown()).toBe(first);
  // The coordinates equal those of the first route, so only object identity shows that it was
  // replaced.
  answer = gives(edition());
  await pass(5000);
  expect(shown()).not.toBe(first);
});

test('a new target is asked for at once, whatever the wait, and the answer for the old one is dropped', async () => {
  const { ride, pass, change, shown } = await driverOnTheWay(gives(edition(1)));
  // This failure starts an 8-second wait at 5 seconds; the change of target below must still ask
  // at 5.
  answer = fails;
  await pass(5000);
  const giveForStop = holdAnswer();
  await change({ phase: 'in_progress', rideStops: stopAt(at(500)) });
  expect(asked.at(-1)).toMatchObject({ atS: 5, reason: 'target_changed' });
  expect(ride.get().pickupRuntimeRoute).toBeNull();

  answer = gives(edition(2));
  await change({ rideStops: stopAt(at(500), 'cancelled') });
  // The held reply carries the highest number, so it would win if its loop still counted.
  giveForStop(edition(9));
  await pass(5000);
  expect(asked[2]?.signal?.aborted).toBe(true);
  expect([shown()?.activeNavigationRevision, ride.get().runtimeRouteMeta?.targetKind]).toEqual([2, 'dropoff']);
  expect(asked.at(-1)).toMatchObject({ atS: 10, reason: 'interval' });
});

test('a request is given up after 25 seconds; nothing else is sent meanwhile, and its late answer is ignored', async () => {
  const give = holdAnswer();
  const { pass, driveTo, shown } = await driverOnTheWay(null);
  await pass(24_000);
  await driveTo(at(-700));
  expect(asked).toHaveLength(1);
  // Set before the limit passes, so that whatever is asked afterwards can't bring a route.
  answer = fails;
  await pass(1000);
  expect(asked[0]?.signal?.aborted).toBe(true);
  give(edition(1));
  await pass();
  expect(shown()).toBeNull();
});

test('after a restart the saved route shows without a network, and goes when the driver gives up', async () => {
  // The first ride only leaves edition 4 in storage; the second one has no network and must find
  // it there.
  await driverOnTheWay(gives(edition(4)));
  const { ride, change, shown } = await driverOnTheWay(fails);
  expect(shown()?.activeNavigationRevision).toBe(4);
  await change({ phase: 'searching' });
  // No timer left means that the interval and the request limit are both cleared.
  expect([shown(), ride.get().runtimeRouteMeta, jest.getTimerCount()]).toEqual([null, null, 0]);
});

test('a request that ended with its loop is no failure of the next loop', async () => {
  const { pass, change } = await driverOnTheWay(gives(edition(1)));
  holdAnswer();
  await pass(5000);
  answer = gives(edition(1));
  await change({ phase: 'waiting' });
  // Had the aborted request counted as a failure at 5 seconds, the wait would last until 13 and
  // the tick at 10 would be missing.
  await pass(5000);
  expect(reasons()).toEqual(['target_changed', 'interval', 'start', 'interval']);
});
