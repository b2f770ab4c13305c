/*
 * Plays whole rides against a service that is started afresh for each test. Operations act for the
 * driver, HTTP calls for the passenger, and a WebSocket listens in the ride's room. Time is the
 * clock of the service's world, which the tests move by hand, so minutes of driving or waiting
 * pass at once. `beforeEach` sets the service and the token that the helpers read, so these work
 * only inside a test.
 */
import { WebSocket } from 'ws';
import { startTestService } from '../../../src/test_kit/service';
import type { LocalService } from '../../server';
import { type Answer, type Call, callService } from '../../test_client';
import type { Ride } from '../ride';
import { rides } from '../rides';

const phone = '+12695550100';
let service: LocalService;
let token: string;
let keys = 0;

/**
 * Each call gets an idempotency key of its own, so that two posts don't pass for one. `options` is
 * spread last: headers given there replace these, key included.
 */
const call = (method: string, path: string, options?: Call) =>
  callService(service.url, method, `/api${path}`, {
    token,
    headers: { 'idempotency-key': `key-${++keys}` },
    ...options,
  });
const operate = (name: string, input = {}): Answer['body'] => service.world.operations.run(name, { phone, ...input });

/**
 * The eleven digits of the phone number are padded to twelve, the length of a UUID's last group,
 * so each number signs in from an installation of its own.
 */
async function signIn(as: string): Promise<string> {
  const installation = { installation_id: `00000000-0000-4000-8000-${as.slice(1).padStart(12, '0')}` };
  const body = { ...installation, app_package: 'app.vesk.passenger', phone: as, password: 'rivers' };
  return (await callService(service.url, 'POST', '/api/auth/mobile/login', { body })).body.access_token;
}

/**
 * Node throws an `error` event that nobody listens to, so the empty handler is needed for a
 * refused connection to be judged by its close code in `closed`.
 */
function enterRoom(rideId: string, bearer = token) {
  const address = `${service.url.replace('http', 'ws')}/ws/ride/${rideId}`;
  const socket = new WebSocket(address, { headers: { authorization: `Bearer ${bearer}` } });
  const heard: Array<Answer['body']> = [];
  socket.on('message', (text) => heard.push(JSON.parse(String(text))));
  socket.on('error', () => {});
  return {
    heard,
    opened: new Promise((resolve) => socket.on('open', resolve)),
    closed: new Promise<number>((resolve) => socket.on('close', resolve)),
    // Listeners run in the order in which they were added, so the one above has already pushed the
    // frame that `heard.at(-1)` looks at.
    hears: (status: string) =>
      new Promise<void>((resolve) => socket.on('message', () => heard.at(-1).status === status && resolve())),
  };
}

beforeEach(async () => {
  service = await startTestService();
  token = await signIn(phone);
});
afterEach(() => service.close());

test('the room hears a whole ride of about two minutes, and the passenger in it', async () => {
  const { id, passenger_id } = operate('add_ride');
  const room = enterRoom(id);
  await room.opened;
  await call('POST', '/passenger/location', { body: { lat: 41.9, lon: -85.6, ride_id: id, ts: 5 } });
  // Taken before the clock moves, since `hears` notices only the frames that come after it is
  // called.
  const ended = room.hears('completed');
  service.world.clock.advance(140_000);
  await ended;

  const { heard } = room;
  expect(heard[0]).toMatchObject({ role: 'passenger', actor_id: passenger_id, ride_id: id, lat: 41.9, ts: 5 });
  const statuses = heard.filter(({ type }) => type === 'ride.status');
  expect(statuses.map(({ status }) => status)).toEqual(['accepted', 'driver_arrived', 'in_progress', 'completed']);
  // Version 5 goes to a change during the trip that isn't a change of status, so the last step
  // here is two.
  expect(statuses.map(({ version }) => version)).toEqual([2, 3, 4, 6]);
  // No gap in which the app would take the driver for lost, not even while the car stands.
  const times = heard.filter(({ role }) => role === 'driver').map(({ ts }) => ts);
  expect(times.length).toBeGreaterThan(90);
  // `slice(1)` shifts the list by one, so `times[index]` is the fix before `ts`: each must be
  // later than the last, by less than 3 seconds.
  expect(times.slice(1).every((ts, index) => ts > times[index] && ts < times[index] + 3)).toBe(true);
});

test("the room admits only the ride's own passenger, and nobody while the sockets are cut", async () => {
  const { id } = operate('add_ride');
  expect(await enterRoom(id, await signIn('+12695550101')).closed).toBe(4401);
  const room = enterRoom(id);
  await room.opened;
  operate('cut_sockets');
  // 1006 isn't sent by anyone. It is what a client reports when a connection ends without a close
  // frame, here the open socket that is cut and the new one that isn't let in.
  expect([await room.closed, await enterRoom(id).closed]).toEqual([1006, 1006]);
});

test('full minutes of waiting are billed, at the pickup and at a stop', async () => {
  const { id, price } = operate('add_ride', { status: 'driver_arrived' });
  const held = rides(service.world);
  const ride = held.get(id) as Ride;
  const stop = held.stop({ ...ride.pickup, lat: ride.pickup.lat + 0.004 }, true);
  held.change(ride, 'route', held.reroute(ride, { stops: [stop] }));
  const theStop = async () => (await call('GET', `/rides/${id}/stops`)).body.stops[0];

  // Of 135 seconds 10 are free; the other 125 hold 2 full minutes.
  operate('driver_has_waited', { seconds: 135 });
  const { body: wait } = await call('GET', `/rides/${id}/wait_passenger`);
  const rate = wait.paid_wait_rate_per_full_minute;
  expect(rate).toBeGreaterThan(0);
  expect(wait).toMatchObject({ paid_wait_billable_minutes: 2, paid_wait_fee: 2 * rate });

  // The first step leaves the pickup, the second brings the car to the stop.
  operate('driver_step');
  operate('driver_step');
  expect((await theStop()).status).toBe('waiting_free');
  // 75 seconds less the 10 free ones are 65, so one full minute is billed at the stop. With the 2
  // from the pickup that makes the 3 rates in the last check.
  operate('driver_has_waited', { seconds: 75 });
  expect((await theStop()).status).toBe('waiting_paid');
  const after = operate('driver_step');
  expect(await theStop()).toMatchObject({ status: 'completed', wait_summary: { paid_wait_amount_tjs: rate } });
  expect(Number(after.price)).toBeCloseTo(Number(price) + 3 * rate);
});

test('an early end needs the yes of the passenger, in time and to the request that is open', async () => {
  const { id } = operate('add_ride', { status: 'in_progress' });
  const ask = async () => {
    operate('driver_ends_early', { seconds: 20 });
    return (await call('GET', `/rides/${id}`)).body.early_complete_request_id;
  };
  const answer = async (response: string, request_id: string) => {
    const { status, body } = await call('POST', `/rides/${id}/early_complete/respond`, {
      body: { response, request_id },
    });
    return [status, body.ride.status, body.ride.early_complete_pending];
  };

  const refused = await ask();
  expect(await answer('not_now', refused)).toEqual([200, 'in_progress', false]);
  const late = await ask();
  // An answer to the earlier request is refused and leaves the open one pending.
  expect(await answer('yes', refused)).toEqual([409, 'in_progress', true]);
  // One second more than the 20 that `ask` gives: the yes comes too late, the request is gone, and
  // the ride goes on.
  service.world.clock.advance(21_000);
  expect(await answer('yes', late)).toEqual([409, 'in_progress', false]);
  expect(await answer('yes', await ask())).toEqual([200, 'completed', false]);
});

test('a passenger can report leaving the car only at the drop-off; a late driver stays there', async () => {
  const { id } = operate('add_ride', { status: 'in_progress' });
  const exit = `/rides/${id}/passenger-exit`;
  expect((await call('POST', exit)).status).toBe(409);
  operate('driver_is_late');
  expect(operate('driver_step').dropoff_completion).not.toBeNull();
  // The late driver keeps the ride `in_progress` through this minute; in another status the report
  // would be refused.
  service.world.clock.advance(60_000);
  const { claim } = (await call('POST', exit)).body;
  expect(claim.status).toBe('reported');
  expect((await call('GET', exit)).body).toEqual({ claim });
});
