import { anyDriver } from '../../../local_service/rides/driver/drivers';
import { rides } from '../../../local_service/rides/rides';
import { useRideDriverStore } from '../../communication/chat/ride_driver_store';
import { useLocationPipelineStore } from '../../location/location_store';
import { clock } from '../../platform/clock';
import { at, HERE, until } from '../../test_kit/home_screen';
import { phone } from '../../test_kit/phone';
import { type OpenRide, rideScreenBench } from '../../test_kit/ride_screen';
import type { RideState } from '../ride_state';
import { driverMarkerVisible, dropoffNavigationClosed, passengerSelfMarkerVisible } from './presence';

const bench = rideScreenBench();
const nowSec = () => Date.now() / 1000;

const frame = (fields: object) =>
  bench.run('ride_room_event', {
    type: 'ride.participant.location',
    role: 'driver',
    actor_id: bench.served().driver?.id,
    ...fields,
  });

/** A ride whose driver sends nothing by himself. */
async function openQuiet(status: 'accepted' | 'in_progress' = 'accepted') {
  const screen = await bench.open(status);
  bench.served().cancelNext();
  return screen;
}

let marks = 0;

/** Messages keep their order: once a later one has arrived, the earlier ones were handled. */
async function handled(screen: OpenRide): Promise<RideState> {
  const ts = nowSec() + ++marks / 1000;
  await frame({ role: 'passenger', actor_id: bench.passengerId(), ...HERE, ts });
  await screen.reaches((s) => s.passengerRoomLocation?.ts === ts);
  return screen.ride.get();
}

test('only a newer, usable frame of this ride and driver moves the car', async () => {
  const screen = await openQuiet();
  const ts = nowSec() + 5;
  const cases: [name: string, fields: object, moves: boolean][] = [
    ['a good one', { ts }, true],
    ['the same time', { ts }, false],
    ['an older one', { ts: ts - 1 }, false],
    ['no time', { ts: 'soon' }, false],
    ['no ride', { ts: ts + 1, ride_id: undefined }, false],
    ['another ride', { ts: ts + 1, ride_id: 'r2' }, false],
    ['another driver', { ts: ts + 1, actor_id: 'd2' }, false],
    ['nowhere', { ts: ts + 1, lat: 0, lon: 0 }, false],
    ['off the earth', { ts: ts + 1, lat: 91 }, false],
    ['other spellings', { ts: String(ts + 1), ride_id: null, payload: { ride_id: bench.rideId() } }, true],
    ['a clock an hour ahead', { ts: ts + 3600 }, true],
    ['an earlier time of that clock', { ts: ts + 3000 }, false],
    ['the right clock again', { ts: ts + 2 }, true],
  ];
  for (const [index, [name, fields, moves]] of cases.entries()) {
    const place = at(index * 10);
    const before = screen.ride.get().remoteDriverPresentation.location;
    await frame({ ...place, ...fields });
    const { location } = (await handled(screen)).remoteDriverPresentation;
    expect([name, location]).toEqual([name, moves ? expect.objectContaining(place) : before]);
  }
});

test('a standing car stays live without being drawn again, and is hidden once it has gone silent', async () => {
  const screen = await openQuiet();
  await frame({ ...HERE, ts: nowSec() + 2 });
  const shown = (await handled(screen)).remoteDriverPresentation;
  screen.ride.driverLocationLiveness.clear();
  expect(driverMarkerVisible(screen.ride.get())).toBe(false);
  await frame({ ...HERE, ts: nowSec() + 3600 });
  const s = await handled(screen);
  expect([driverMarkerVisible(s), s.remoteDriverPresentation === shown]).toEqual([true, true]);
});

test("a driver who gave up is gone at once, from the chat too, and the next one's position needn't be newer", async () => {
  const screen = await openQuiet();
  const former = bench.served().driver;
  await frame({ ...HERE, ts: nowSec() + 20 });
  await handled(screen);
  const next = { ...anyDriver(bench.world()), id: 'next', fullName: 'Zoe Reed' };
  const acceptedAt = bench.world().clock.iso();
  rides(bench.world()).change(bench.served(), 'route', { driver: next, acceptedAt });
  await screen.reaches((s) => s.rideRecord?.driver_id === 'next');
  expect(screen.ride.get().driverLocationActorId).toBe('next');
  expect(screen.ride.get().latestDriverPosition).not.toEqual(HERE);
  expect(useRideDriverStore.getState().driver).toEqual({ rideId: bench.rideId(), name: 'Zoe', acceptedAt });

  await bench.run('driver_cancels');
  await screen.reaches((s) => s.phase === 'searching');
  await frame({ ...HERE, ts: nowSec() + 25, actor_id: former?.id });
  expect(await handled(screen)).toMatchObject({
    remoteDriverPresentation: { location: null },
    latestDriverPosition: null,
    locationLive: false,
  });
  expect(useRideDriverStore.getState().driver?.name).toBe('');
});

test('without the socket the poll moves the car, and the socket comes back by itself', async () => {
  const screen = await openQuiet();
  await bench.run('cut_sockets');
  await screen.reaches((s) => !s.rideRoomHealthy);
  const { rideRecord, latestDriverPosition } = screen.ride.get();
  await bench.run('driver_step', { metres: 50 });
  bench.world().clock.advance(5000);
  screen.poll();
  await screen.reaches(
    (s) =>
      s.latestDriverPosition?.lat !== latestDriverPosition?.lat ||
      s.latestDriverPosition?.lon !== latestDriverPosition?.lon,
  );
  expect(screen.ride.get().rideRecord).toBe(rideRecord);
  await bench.run('cut_sockets', { cut: false });
  await screen.reaches((s) => s.rideRoomHealthy);
});

test('the end of another ride, and a status alone, change nothing', async () => {
  const screen = await openQuiet('in_progress');
  await bench.run('ride_room_event', { type: 'ride.status', status: 'completed', ride_id: 'r2' });
  await bench.run('ride_room_event', { type: 'ride.status', status: 'driver_arrived' });
  expect((await handled(screen)).phase).toBe('in_progress');
  await bench.run('ride_room_event', { type: 'ride.stop_added', payload: { status: ' COMPLETED' }, ride_id: null });
  await screen.reaches((s) => s.exitNavigated);
});

test('at the drop-off the guidance closes and the car stays on the map, until it drives on', async () => {
  const screen = await openQuiet('in_progress');
  expect(dropoffNavigationClosed(screen.ride.get())).toBe(false);
  await frame({ ...bench.served().destination, ts: nowSec() + 2 });
  await handled(screen);
  const { lat, lon } = bench.served().destination;
  await frame({ lat: lat + 0.0025, lon, ts: nowSec() + 3 });
  await handled(screen);
  screen.ride.driverLocationLiveness.clear();
  expect([dropoffNavigationClosed(screen.ride.get()), driverMarkerVisible(screen.ride.get())]).toEqual([true, true]);

  // It had only passed on the other side of the road.
  await frame({ lat: lat + 0.003, lon, ts: nowSec() + 4 });
  await handled(screen);
  await frame({ lat: lat + 0.0025, lon, ts: nowSec() + 5 });
  expect(dropoffNavigationClosed(await handled(screen))).toBe(false);
});

test('the own position is told until boarding, and again at a stop where the driver waits', async () => {
  const screen = await bench.open('matching');
  const ride = bench.served();
  const sent = () => bench.asked(/^POST .*passenger\/location$/).length;
  await useLocationPipelineStore.getState().start();
  await screen.reaches((s) => s.passengerRoomLocationFresh && passengerSelfMarkerVisible(s));
  expect(screen.ride.get().passengerRoomLocation).toMatchObject(HERE);

  ride.stops = [rides(bench.world()).stop({ ...at(300, 300), address: 'Bakery' }, true)];
  for (let stage = 0; stage < 3; stage++) await bench.run('ride_next');
  await screen.reaches((s) => s.phase === 'in_progress' && !passengerSelfMarkerVisible(s));
  await until(() => !screen.ride.work.isPublishingLocation);
  const sentBeforeBoarding = sent();
  await bench.run('driver_step');
  await until(() => sent() > sentBeforeBoarding);
  await bench.run('driver_step');
  await screen.reaches((s) => s.rideStops[0]?.status === 'completed' && !passengerSelfMarkerVisible(s));
});

test('the own position goes on being told once the clock is set ahead', async () => {
  await bench.open('accepted');
  await useLocationPipelineStore.getState().start();
  const sent = () => bench.asked(/^POST .*passenger\/location$/).length;
  const tellsWalkTo = async (metres: number) => {
    const before = sent();
    phone.position.moveTo(at(metres));
    await until(() => sent() > before);
  };
  await tellsWalkTo(50);
  const aheadMs = 3_600_000;
  jest.spyOn(clock, 'now').mockImplementation(() => Date.now() + aheadMs);
  phone.position.set({ aheadMs });
  await tellsWalkTo(100);
  // By now the server has told the time again.
  await tellsWalkTo(150);
});
