import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { clock } from '../platform/clock';
import { createHttpClient } from '../platform/http';
import { startTestService } from '../test_kit/service';
import { api } from './core_client';
import { followServerTime, hearServerTime, serverNow } from './server_clock';

const HOUR_MS = 3_600_000;
const START = Date.parse('2026-03-01T10:00:00Z');

afterEach(() => jest.restoreAllMocks());

test("every reply, a refusal too, tells the server's time to a phone whose clock is set wrong", async () => {
  jest.spyOn(clock, 'now').mockImplementation(() => Date.now() - HOUR_MS);
  expect(serverNow()).toBeLessThan(Date.now() - HOUR_MS + 1000);
  const service = await startTestService();
  for (const ahead of [0, HOUR_MS]) {
    service.world.clock.advance(ahead);
    await api.get('/users/me').catch(() => undefined);
    expect(Math.abs(serverNow() - service.world.clock.now())).toBeLessThan(1500);
  }
  await service.close();
});

test.each([0, 240])('a reply that a cache has kept, with a date %i s old, leaves the clock alone', async (oldS) => {
  const before = serverNow() - Date.now();
  const date = new Date(Date.now() - oldS * 1000).toUTCString();
  const server = createServer((_request, reply) => reply.writeHead(200, { date, age: '240' }).end('{}'));
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  await followServerTime(createHttpClient()).get(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
  server.close();
  expect(Math.abs(serverNow() - Date.now() - before)).toBeLessThan(100);
});

/** Each step happens `after` ms of the monotonic clock: the wall clock is `set` ahead by hand, or a reply tells the time. */
type Step = { after: number; set?: number; reply?: { told: number; roundTrip?: number } };

test.each<[string, Step[], number]>([
  ['goes on by itself', [{ after: 30_000 }], 30_000],
  ['goes on while the clock is set back', [{ after: 30_000, set: -HOUR_MS }], 30_000],
  ['counts what the phone slept', [{ after: 30_000, set: 600_000 }], 630_000],
  [
    'takes a clock set ahead for sleep only until the next reply',
    [
      { after: 30_000, set: HOUR_MS },
      { after: 1000, reply: { told: 31_000 } },
    ],
    31_000,
  ],
  [
    'is not set back by a reply that was long on its way',
    [{ after: 30_000, reply: { told: 24_000, roundTrip: 7000 } }],
    30_000,
  ],
  ['is set back by a quick one', [{ after: 30_000, reply: { told: 24_000, roundTrip: 100 } }], 24_000],
  ['is set ahead by any', [{ after: 30_000, reply: { told: 33_000, roundTrip: 7000 } }], 33_000],
])("the server's time %s", (_, steps, expected) => {
  const phone = { wall: 5000, monotonic: 100 };
  jest.spyOn(clock, 'now').mockImplementation(() => phone.wall);
  jest.spyOn(clock, 'monotonic').mockImplementation(() => phone.monotonic);
  hearServerTime(START, phone.monotonic);
  for (const { after, set = 0, reply } of steps) {
    phone.monotonic += after;
    phone.wall += after + set;
    if (reply) hearServerTime(START + reply.told, phone.monotonic - (reply.roundTrip ?? 0));
  }
  expect(serverNow() - START).toBe(expected);
});
