/*
 * Drives a car through rides in the local service and reads the route back through the app's
 * strict online client. The bench runs the commands, and each read uses the car's position at that
 * moment, so a step has to come before the read that checks it. Revision, target, distance and the
 * car's place on the line show whether the service renewed its route.
 */
import { driverPosition, rides } from '../../../local_service/rides/rides';
import { computeActiveRideOnlineRouteStrict } from '../../map_clients/active_ride_route';
import { remainingRouteAlternatives } from '../../map_motion/route_alternatives';
import { activeRouteContinuityPackageToRouteResult } from '../../route_guidance/continuity_package';
import { rideScreenBench } from '../../test_kit/ride_screen';
import type { GeoPoint } from '../../toolkit/points';
import { snapDistanceOn } from './rules/route_acceptance';

const bench = rideScreenBench();
const car = () => driverPosition(bench.served()) as GeoPoint;
/**
 * Both waypoints are the car itself, so a route of any length must come from the ride named in
 * debugMeta.
 */
const read = () =>
  computeActiveRideOnlineRouteStrict({ waypoints: [car(), car()], debugMeta: { rideId: bench.rideId() } });
const step = (metres?: number) => bench.run('driver_step', { metres }) as Record<string, unknown>;

// Tasks handed to the clock's after never run, so none of them can change the ride between two
// steps.
beforeEach(() => void jest.spyOn(bench.world().clock, 'after').mockReturnValue(() => {}));

test("the service's route ends at the car's next halt and has a new edition for each target, not for each move", async () => {
  await bench.order('accepted');
  const [held, ride] = [rides(bench.world()), bench.served()];
  // About 445 m north of the pickup. The ride has to be rerouted through it before the car sets
  // off.
  const stop = held.stop({ ...ride.pickup, lat: ride.pickup.lat + 0.004 }, true);
  held.change(ride, 'route', held.reroute(ride, { stops: [stop] }));
  const seen: unknown[] = [];
  // By the values expected below, 50 m never changes the target. Of two steps without metres, the
  // first still reads the old target and the second the next one.
  for (const metres of [50, undefined, undefined, 50, undefined, undefined]) {
    step(metres);
    const route = await read();
    seen.push([route.activeNavigationRevision, route.activeNavigationTargetKind].join(' '));
    const whole = ride.route.distanceM;
    // The route read ends at the next halt, so it is clearly shorter than the whole ride.
    if (ride.status === 'in_progress') expect(route.distanceMeters).toBeLessThan(whole - 100);
    expect(snapDistanceOn(route, car())).toBeLessThan(1);
  }
  expect(seen).toEqual(['1 pickup', '1 pickup', '2 stop', '2 stop', '2 stop', '3 dropoff']);
  // The continuity package, unlike the route read above, covers the whole ride.
  const whole = activeRouteContinuityPackageToRouteResult(step(1).active_route_continuity);
  expect(whole?.distanceMeters).toBeCloseTo(ride.route.distanceM, 0);
});

test('the driver passes alternatives, leaves the route and goes through a tunnel', async () => {
  await bench.order('in_progress');
  bench.run('route_has_alternatives');
  const offered = await read();
  expect(remainingRouteAlternatives(offered, 100).length).toBeGreaterThan(0);

  const { turnsOffInM } = bench.run('driver_leaves_route', { metres: 150 }) as { turnsOffInM: number };
  step(turnsOffInM + 100);
  // toBe wants the very same object: 100 m past the turn-off the old route still stands, though
  // the car is over 25 m away from it. The next 60 m bring a new one that runs through the car.
  expect(await read()).toBe(offered);
  expect(snapDistanceOn(offered, car())).toBeGreaterThan(25);
  step(60);
  expect(snapDistanceOn(await read(), car())).toBeLessThan(1);

  // In the tunnel the reply has no position at all; setting seconds to 0 ends it and the position
  // returns.
  bench.run('driver_in_tunnel');
  expect(step(10).driver_location).toBeNull();
  bench.run('driver_in_tunnel', { seconds: 0 });
  expect(step(10).driver_location).toMatchObject(car());
});
