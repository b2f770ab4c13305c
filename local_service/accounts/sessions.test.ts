/*
 * Checks over HTTP how sessions resume, how access tokens end and how password guesses run out.
 * The tests share one running service and one account, so each uses an installation of its own,
 * and a clock moved forward in one test stays so for the next.
 */
import { startTestService } from '../../src/test_kit/service';
import type { LocalService } from '../server';
import { type Call, callService } from '../test_client';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const call = (method: string, path: string, options?: Call) => callService(service.url, method, path, options);
const phone = '+12695550100';
/**
 * The digit completes a 36-character id, so another digit acts as another phone with its own
 * session.
 */
const installation = (digit: number) => ({
  installation_id: `00000000-0000-4000-8000-00000000000${digit}`,
  device_platform: 'android',
  app_package: 'app.vesk.passenger',
  app_version: '1.0.0',
});
const login = (digit: number, password = 'rivers') =>
  call('POST', '/api/auth/mobile/login', { body: { ...installation(digit), phone, password } });
/**
 * The next token is given as one hex digit and repeated to the 64 characters that the route
 * demands.
 */
const resume = (digit: number, resumeToken: string | undefined, next: string) =>
  call('POST', '/api/auth/mobile/session/resume', {
    body: { ...installation(digit), resume_token: resumeToken, next_resume_token: next.repeat(64) },
  });

test('a resume whose reply was lost is settled by the same proposal, and by no other', async () => {
  expect(await resume(1, undefined, 'a')).toMatchObject({
    status: 401,
    body: { detail: 'mobile_session_resume_unavailable' },
  });
  const first = (await login(1)).body.resume_token;

  // The service rotates the token to the "a" one, but the phone never learns of it and still holds
  // the first.
  service.world.switches.add({ match: 'POST /api/auth/mobile/session/resume', dropReply: true });
  await expect(resume(1, first, 'a')).rejects.toThrow();
  // The first token is no longer the current one, and with a different proposal it doesn't count
  // as a repeat either.
  expect((await resume(1, first, 'b')).status).toBe(401);
  const settled = await resume(1, first, 'a');
  expect(settled.body.resume_token).toBe('a'.repeat(64));
  expect((await resume(1, settled.body.resume_token, 'b')).status).toBe(200);
  // The rotation to "b" made the "a" token the previous one, so the pair that was honoured before
  // is now refused.
  expect((await resume(1, first, 'a')).status).toBe(401);
});

test('an access token ends with its time, its session, or at the console', async () => {
  const { access_token: token, resume_token } = (await login(2)).body;
  const me = async (bearer = token) => {
    const { status, body } = await call('GET', '/api/users/me', { token: bearer });
    return status === 200 ? body.phone : body.detail;
  };
  expect(await me()).toBe(phone);
  expect(await me(`${token}x`)).toBe('token_invalid');
  service.world.switches.add({ match: 'GET /api/users/me', expireTokens: true });
  expect(await me()).toBe('token_expired');
  const resumed = (await resume(2, resume_token, 'c')).body.access_token;
  expect(await me(resumed)).toBe(phone);
  // 31 minutes outlast the 30 of an access token. The session has no time limit, so the resume
  // below still works.
  service.world.clock.advance(31 * 60_000);
  expect(await me(resumed)).toBe('token_expired');
  const last = (await resume(2, 'c'.repeat(64), 'd')).body.access_token;
  await call('DELETE', '/api/auth/mobile/session', { token: last });
  expect(await me(last)).toBe('mobile_session_inactive');
});

test('guesses run out, also for the right password, until some time has passed', async () => {
  const statuses = [];
  for (const password of ['a', 'b', 'c', 'd', 'e', 'rivers']) statuses.push((await login(3, password)).status);
  // Five failures reach the limit, and the count is looked at before the password, so the sixth
  // try fails although its password is right.
  expect(statuses).toEqual([401, 401, 401, 401, 401, 429]);
  // Exactly the length of the window is enough, since a failure counts only while it is less than
  // 10 minutes old.
  service.world.clock.advance(10 * 60_000);
  expect((await login(3)).status).toBe(200);
});
