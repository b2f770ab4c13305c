/*
 * Runs the route reactions on a bare ride with a mocked router, and checks what the selectors then
 * show: the route, the car on it, the camera and the walking lines. Each test opens a ride in some
 * phase, then changes its state, drives the car or lets time pass, and reads the state again. The
 * order of these steps matters, because earlier positions, requests and the stored package
 * influence later results.
 */
import { computeCanonicalRoute } from '../../map_clients/routing_clients';
import type { RouteResult } from '../../route_guidance/route_result';
import { bareRideBench, DROPOFF, PICKUP, stopAt } from '../../test_kit/bare_ride';
import { at, lineOf, maneuverAt, routeAlong } from '../../test_kit/route_shapes';
import { toMapPoint } from '../../toolkit/points';
import { loadActiveRouteContinuityPackage } from './continuity_file';
import { selectFollowCamera } from './follow_camera';
import { startNavigationLanes } from './performance_lanes';
import { selectDropoffArrival, selectStopRemovalLocked } from './proximity';
import { routeReactions } from './route_reactions';
import { passengerSearchingRouteCoversWaypoints } from './rules/searching_route';
import { selectPhaseFitBounds, selectRouteSourceRevision, selectShownRoute } from './shown_route';
import { selectAirportWalkLine, selectRendezvousWalkLine } from './walk';

// Jest lifts this above the imports, so the reactions get the mocked router too.
jest.mock('../../map_clients/routing_clients');

const open = bareRideBench(routeReactions);
const router = jest.mocked(computeCanonicalRoute);
/** East first, then north. */
const byStreets: typeof computeCanonicalRoute = async ({ waypoints }) => {
  const line = waypoints.flatMap((to, index) => {
    const from = waypoints[index - 1];
    return from ? [toMapPoint({ lat: from.lat, lon: to.lon }), toMapPoint(to)] : [toMapPoint(to)];
  });
  return routeAlong(line, { maneuvers: [maneuverAt(1, 15)] });
};
/**
 * 1000 m east, then 1000 m north, with the turn at point 1. Only the first street has a name.
 */
const trip = routeAlong(lineOf([0, 0], [1000, 0], [1000, 1000]), {
  maneuvers: [maneuverAt(0, 1, { streetName: 'Rudaki' }), maneuverAt(1, 15), maneuverAt(2, 4)],
});

// The reset also drops answers and calls left by an earlier test, so the usual answer has to be
// put in again after it.
beforeEach(() => void router.mockReset().mockImplementation(byStreets));

describe('during the search', () => {
  test('a straight line is never shown, and the legs are asked for again until they follow streets', async () => {
    // The line still has its corners; only the flag marks it as a fallback, and that alone must
    // keep it hidden.
    router.mockImplementation(async (request) => ({ ...(await byStreets(request)), isFallback: true }));
    const { ride, pass } = open({ phase: 'searching', rideStops: stopAt(at(400, 400)) });
    await pass(4000);
    expect(selectShownRoute(ride.get())).toBeNull();
    // The map still has something to fit without a route: the box from pickup to drop-off.
    expect(selectPhaseFitBounds(ride.get())).toEqual({ southwest: toMapPoint(PICKUP), northeast: toMapPoint(DROPOFF) });

    router.mockImplementation(byStreets);
    await pass(1000);
    const route = selectShownRoute(ride.get());
    // Two legs of 3 points share the stop, which leaves 5. The second leg's maneuver moves from
    // index 1 to 3.
    expect(route?.geometry.coordinates).toHaveLength(5);
    expect(route?.maneuvers.map((maneuver) => maneuver.beginShapeIndex)).toEqual([1, 3]);
  });

  test("the record's own route wins only while it comes by every waypoint", async () => {
    const { ride, change } = open({ phase: 'searching' }, { route: trip });
    // 240 m beside the line is within the 250 m allowed for a waypoint; the 260 m further down are
    // not, and the route computed for the search takes over.
    await change({ rideStops: stopAt(at(500, 240)) });
    expect(selectShownRoute(ride.get())?.geometry).toEqual(trip.geometry);
    await change({ rideStops: stopAt(at(500, 260)) });
    expect(selectShownRoute(ride.get())).toBe(ride.get().searchingRoute);
    // The same line fails when its waypoints are asked for in reverse.
    expect(passengerSearchingRouteCoversWaypoints({ route: trip, requiredWaypoints: [DROPOFF, PICKUP] })).toBe(false);
  });
});

test("the server's package outlives records without it and a restart, but not the ride", async () => {
  const active_route_continuity = {
    ...{ schema_version: 'active_route_continuity.v1', source: 'server_canonical', route_role: 'full_ride' },
    ...{ package_id: 'p', package_checksum: 'c', ride_id: 'r1', ride_version: 1, route_event_version: 7 },
    ...{ generated_at: 'now', waypoints: [PICKUP, DROPOFF], distance_km: 2, duration_min: 4, geometry: trip.geometry },
  };
  const first = open({ phase: 'in_progress' }, { active_route_continuity });
  // This record carries no package, and the route from the earlier one must stay. Its 4 minutes
  // read as 240 s.
  await first.change({ rideRecord: { id: 'r1' } });
  expect(selectShownRoute(first.ride.get())?.durationSeconds).toBe(240);

  // Opened again without a package, the ride can get this route only from what the first one
  // stored, and it needs a pass to load it.
  const { ride, pass, change } = open({ phase: 'in_progress' });
  await pass();
  expect(selectShownRoute(ride.get())?.durationSeconds).toBe(240);
  // The 7 is the package's route_event_version.
  expect(selectRouteSourceRevision(ride.get())).toBe('ride-route:7');
  await change({ phase: 'completed' });
  // The end of the ride must clear both the state and the stored copy, or the route would come
  // back at the next start.
  expect([ride.get().continuityRoute, await loadActiveRouteContinuityPackage('r1')]).toEqual([null, null]);
});

describe('on the trip', () => {
  const onTrip = (onwardRuntimeRoute: RouteResult, rideStops = [] as ReturnType<typeof stopAt>) =>
    open({ phase: 'in_progress', onwardRuntimeRoute, rideStops, cameraMode: 'follow' });

  test('the car is put on its line, never goes back on it, and leaves it only when far away', async () => {
    const { ride, pass, driveTo, change } = onTrip(trip);
    // Lets a second go by before the car moves, then gives progress, street and duration of the
    // movement. A progress of -1 would mean that there is none.
    const placedAt = async (east: number, north: number) => {
      await pass(1000);
      await driveTo(at(east, north));
      const { routeProgress, roadLabel, presentationDurationMs } = ride.get().driverOnRoute;
      return [Math.round(routeProgress?.progressMeters ?? -1), roadLabel, presentationDurationMs];
    };
    // The first placement has no earlier one to move from, so its duration is 0; the next takes
    // 100 ms.
    expect(await placedAt(300, 10)).toEqual([300, 'Rudaki', 0]);
    expect(await placedAt(320, 10)).toEqual([320, 'Rudaki', 100]);
    // A fix 30 m behind the last one leaves the car at 320 m instead of pulling it back.
    expect(await placedAt(290, 0)).toEqual([320, 'Rudaki', 100]);
    // Without a live position the street's name goes, but the place on the line stays.
    await change({ locationLive: false });
    expect(ride.get().driverOnRoute).toMatchObject({
      roadLabel: null,
      routeProgress: { progressMeters: expect.closeTo(320, 0) },
    });
    // 70 m beside the line is too far to be put on it. The progress is 0 and not -1, so there
    // still is one, counted from the beginning.
    expect(await placedAt(340, 70)).toEqual([0, null, 0]);
  });

  test('the camera turns with the street, flattens before a turn, and keeps its place with large text', async () => {
    const { ride, pass, driveTo, change } = onTrip(trip);
    // The camera's padding depends on the size of the screen and the banner, so both must be known
    // first.
    await change({ rootLayout: { width: 360, height: 740 }, navigationBannerHeightPx: 100 });
    await driveTo(at(300));
    const far = selectFollowCamera(ride.get());
    // East is 90 degrees. The turn is still 700 m away, so the view stays tilted.
    expect(far).toMatchObject({ heading: expect.closeTo(90, 0), pitch: 45 });
    // The minute makes the next 670 m a drive of some 40 km/h instead of an impossible leap.
    await pass(60_000);
    // Only 30 m are left to the turn at 1000 m.
    await driveTo(at(970));
    const near = selectFollowCamera(ride.get());
    expect(near?.pitch).toBeLessThan(10);
    await change({ fontScale: 2 });
    const { paddingTop = 0, paddingBottom = 0 } = selectFollowCamera(ride.get())?.padding ?? {};
    // The left side is the middle of the padded view, counted from the top of a screen 740 high.
    // It has to stay more than 200 above the lower edge even with text of double size.
    expect((740 + paddingTop - paddingBottom) / 2).toBeLessThan(740 - 200);
  });

  test('the end of the route to a stop is not the drop-off, even while no other route has come', async () => {
    // The line ends at the stop itself, and the route says so by its target kind.
    const toStop = routeAlong(lineOf([-2000, 0], [-100, 0], [0, 0]), {
      maneuvers: [maneuverAt(2, 4)],
      activeNavigationTargetKind: 'stop',
    });
    const { ride, pass, driveTo, change } = onTrip(toStop, stopAt(at(0)));
    // 1010 m before the stop it can still be removed; once the car is there, it can't.
    await driveTo(at(-1010));
    expect(selectStopRemovalLocked(ride.get())).toBe(false);
    await pass(60_000);
    await driveTo(at(0));
    expect(selectStopRemovalLocked(ride.get())).toBe(true);
    await change({ rideStops: stopAt(at(0), 'waiting_free') });
    // While the car waits at the stop, the route that led there gives it no shape to follow.
    expect(ride.get().driverOnRoute.routeShape).toBeNull();
    // The target is now the drop-off, but the route still ends where the car stands. Having
    // nothing left of it must not pass for arrival.
    await change({ rideStops: stopAt(at(0), 'completed') });
    expect(selectDropoffArrival(ride.get())).toBe(false);
  });

  test('only a build for measuring writes positions to the log', async () => {
    const log = jest.spyOn(console, 'info').mockImplementation(() => {});
    const { ride, pass } = onTrip(trip, stopAt(at(500)));
    // Four seconds with only the reactions running must log nothing.
    await pass(4000);
    expect(log).not.toHaveBeenCalled();

    // The lanes are started by hand here, with the build named 'production'.
    const stop = startNavigationLanes(ride, 'production');
    await pass(2000);
    stop?.();
    // Each line is a tag followed by JSON. The calls are read before mockRestore, which clears
    // them.
    const lines = log.mock.calls.map(([line]) => JSON.parse(line.replace('[VESK_SYNC_LANE]', '')));
    log.mockRestore();
    // Two seconds give two rounds of three lines, and the number rises from one round to the next.
    expect(lines.map(({ sequence }) => sequence)).toEqual([1, 1, 1, 2, 2, 2]);
    // No car has been driven yet, so the coordinate is null while leg and revision are already
    // known.
    expect(lines[0].payload).toMatchObject({
      activeLegId: 'r1:stop:s1',
      routeRevision: 'ride-route:0',
      coordinate: null,
    });
  });
});

test('a waiting car stands at its own place, also after a leap that no car can drive', async () => {
  const { ride, pass, driveTo } = open({ phase: 'waiting', pickupRuntimeRoute: trip });
  await driveTo(at(10));
  await pass(1000);
  // 890 m after one second would be a wild jump, yet the fix must be taken exactly as it came.
  await driveTo(at(900), 0);
  expect(ride.get().driverOnRoute.coordinate).toEqual(toMapPoint(at(900)));
});

describe('on foot', () => {
  // The router may also be asked for other routes, so only pedestrian requests are counted.
  const walks = () => router.mock.calls.filter(([{ costing }]) => costing === 'pedestrian').length;

  test('the way to the car is straight until a route is known, and a slow one counts for who walks on', async () => {
    router.mockRejectedValue(new Error('no network'));
    const { ride, pass, change, driveTo } = open({ phase: 'waiting', passengerStableLocation: at(-80, -60) });
    const points = () => selectRendezvousWalkLine(ride.get())?.geometry.coordinates.length;
    await driveTo(PICKUP);
    // The one request has failed, and the straight line of 2 points stands in for the footpath.
    expect([points(), walks()]).toEqual([2, 1]);

    // Each answer now takes 5 s, during which the passenger walks on by 1 m a second.
    router.mockImplementation((request) => new Promise((give) => setTimeout(() => give(byStreets(request)), 5000)));
    await pass(3000);
    for (let step = 1; step <= 5; step++) {
      await change({ passengerStableLocation: at(-80 + step, -60) });
      await pass(1000);
    }
    // Eight seconds have gone by, so the request answered here left within the first three. Its
    // answer is for a place the passenger has since left by a few metres, and it still counts. No
    // further request went out meanwhile.
    expect([points(), walks()]).toEqual([3, 2]);
    await pass(3000);
    // A third request follows for the new place; after that, standing still for 20 s brings no
    // more.
    expect(walks()).toBe(3);
    await pass(20_000);
    expect(walks()).toBe(3);

    // The car falls silent for a while, and is still the same one.
    await change({ locationLive: false });
    await change({ locationLive: true });
    expect(points()).toBe(3);
    await change({ phase: 'in_progress' });
    // Once the trip begins, both the line and the route behind it must be gone.
    expect([selectRendezvousWalkLine(ride.get()), ride.get().rendezvousWalkRoute]).toEqual([null, null]);
  });

  test('a request that is never answered holds up the next one only for a while', async () => {
    // This promise stays open for good. The mock set further down serves later requests only.
    router.mockReturnValue(new Promise(() => {}));
    const { ride, pass, driveTo } = open({ phase: 'waiting', passengerStableLocation: at(-80, -60) });
    await driveTo(PICKUP);
    await pass(10_000);
    // After 10 s the open request still blocks the next. Within the 20 s that follow it is given
    // up, and a second one brings the footpath.
    expect(walks()).toBe(1);
    router.mockImplementation(byStreets);
    await pass(20_000);
    expect([walks(), selectRendezvousWalkLine(ride.get())?.geometry.coordinates.length]).toEqual([2, 3]);
  });

  test("the way to an airport's pickup is a footpath, announced once", async () => {
    const airport = { dispatch_type: 'airport_matching', airport_code: 'DYU' };
    const { ride, pass, change } = open({ phase: 'searching', passengerStableLocation: at(-80, -60) }, airport);
    await pass();
    // Three points show that this is a footpath and not the straight line.
    expect([selectAirportWalkLine(ride.get())?.geometry.coordinates.length, walks()]).toEqual([3, 1]);
    expect(ride.get().toast?.title).toBe('Go to the airport pickup zone');

    // It still leads there when the connection dies and somebody walks on.
    router.mockReturnValueOnce(new Promise(() => {}));
    await change({ passengerStableLocation: at(-80, -80) });
    await pass(30_000);
    // A second request was sent after the walk of 20 m, and the old footpath stays on show while
    // it has no answer.
    expect([selectAirportWalkLine(ride.get())?.geometry.coordinates.length, walks()]).toEqual([3, 2]);

    // 50 m from the pickup the line is no longer needed. The toast is cleared so that a second
    // announcement would be seen.
    await change({ passengerStableLocation: at(-50), toast: null });
    expect(selectAirportWalkLine(ride.get())).toBeNull();
    await change({ passengerStableLocation: at(-90) });
    // Stepping back to 90 m asks for the way again but must not announce it again.
    expect([ride.get().toast, walks()]).toEqual([null, 3]);
  });
});
