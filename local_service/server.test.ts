/*
 * Tests the local service as it runs, over real HTTP and through its world object. All tests share
 * one service with its switches and clock, so each has to leave them as the others expect; the
 * clock test sets the speed back at its end.
 */
import { startTestService } from '../src/test_kit/service';
import { frontPorts, type LocalService } from './server';
import { callService } from './test_client';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const control = (name: string, body: object) => callService(service.url, 'POST', `/control/${name}`, { body });

test('no page is served where the phone’s development build looks for its code', () => {
  expect(Object.values(frontPorts(8080))).not.toContain(8081);
});

test('a switch delays, refuses or drops the next matching requests, and no others', async () => {
  await control('switch', { match: 'GET /api/nowhere/*', times: 2, refuse: { status: 503, body: { detail: 'busy' } } });
  const answers = [];
  for (const path of ['/api/elsewhere', '/api/nowhere/1', '/api/nowhere/2?x=1', '/api/nowhere/3']) {
    answers.push((await callService(service.url, 'GET', path)).status);
  }
  // The first path doesn't match, the next two use up `times: 2`, and the last finds the switch
  // spent.
  expect(answers).toEqual([404, 503, 503, 404]);

  service.world.switches.add({ match: '/api/late', delayMs: 80, dropReply: true });
  const asked = Date.now();
  await expect(callService(service.url, 'GET', '/api/late')).rejects.toThrow();
  // A little under the 80 ms, to allow for timer rounding.
  expect(Date.now() - asked).toBeGreaterThanOrEqual(75);
});

test('the clock runs what falls due, each at its own time', () => {
  const { clock } = service.world;
  const start = clock.now();
  const seen: Array<[string, number]> = [];
  const note = (name: string) => () => seen.push([name, Math.round((clock.now() - start) / 1000)]);
  clock.speed = 10;
  clock.after(600_000, note('late'));
  clock.after(100_000, () => {
    note('early')();
    clock.after(100_000, note('follow-up'));
  });
  // `after` returns a function that cancels the entry; it is called at once here.
  clock.after(200_000, note('taken back'))();
  // Speed 10 shortens the delays: 100_000 is due at 10 s, and its follow-up at 20 s within the
  // same advance. `late` would be due at 60 s, one second too far.
  clock.advance(59_000);
  expect(seen).toEqual([
    ['early', 10],
    ['follow-up', 20],
  ]);
  clock.speed = 1;
});
