import { waitFor } from '@testing-library/react-native';
import { type Person, people } from '../../../local_service/accounts/people';
import { sessions } from '../../../local_service/accounts/sessions';
import type { LocalService } from '../../../local_service/server';
import type { Switch } from '../../../local_service/switches';
import { secureStore } from '../../platform/secure_store';
import { fillDisk } from '../../test_kit/full_disk';
import { resetPhone } from '../../test_kit/phone';
import { startTestService } from '../../test_kit/service';
import {
  api,
  getAccessToken,
  getAuthGeneration,
  initializeAuth,
  setAccessToken,
  setAuthExpiredHandler,
  setSessionRecovery,
  subscribeAuthGeneration,
  whileSamePerson,
} from '../core_client';
import { authAPI } from '../endpoints/auth_api';
import { ridesAPI } from '../endpoints/rides_api';
import { usersAPI } from '../endpoints/users_api';
import { plainCoreApi } from '../plain_core_api';
import { serializeMobileSessionWrite } from './credential_store';
import { getPassengerMobileDeviceBinding } from './device_binding';
import {
  completePasswordlessMobileAccess,
  isAccessTokenExpired,
  loginExistingMobileAccount,
  logout,
  restoreOrResumeMobileSession,
  storeRegisteredSession,
} from './mobile_session';
import { getSessionPerson } from './session_person';
import { startSession } from './start_session';

const maya = '+12695550100';
const noah = '+12695550101';
const expired = { status: 401, body: { detail: 'token_expired' } };
const resumePath = 'POST /api/auth/mobile/session/resume';
const sessionEnded = jest.fn();

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
  setAuthExpiredHandler(sessionEnded);
});
afterAll(() => service.close());

const signIn = async (phone = maya) =>
  loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');
const meet = (entry: Switch) => service.world.switches.add(entry);
const hold = (entry: Switch) => service.world.switches.hold(entry);
const answers = (path: string) =>
  service.world.requests.filter((request) => `${request.method} ${request.path}` === path).map(({ status }) => status);
const readMe = async () => (await api.get('/users/me')).data.phone;
const stored = async () =>
  Object.fromEntries(
    await Promise.all(
      ['passenger_access_token', 'passenger_mobile_session_resume_token', 'passenger_mobile_session_pending_token'].map(
        async (key) => [key.replace(/^passenger_|^passenger_mobile_session_/, ''), await secureStore.getItem(key)],
      ),
    ),
  );
const proposal = expect.stringMatching(/^[0-9a-f]{64}$/);
const nothing = { access_token: null, mobile_session_resume_token: null, mobile_session_pending_token: null };

beforeEach(async () => {
  await logout();
  await resetPhone();
  service.world.switches.clear();
  service.world.requests.length = 0;
  sessionEnded.mockClear();
  await signIn();
});

test('requests that meet an expired token share one resume and are each sent again once', async () => {
  const generation = getAuthGeneration();
  service.world.operations.run('expire_tokens', {});
  const resume = hold({ match: resumePath });
  const reads = Promise.all([readMe(), readMe()]);
  await resume.arrived;
  await waitFor(() => expect(answers('GET /api/users/me')).toEqual([401, 401]));
  // One more trip to the service, behind the two refusals on their way back.
  await fetch(`${service.url}/health`);
  resume.release();
  expect(await reads).toEqual([maya, maya]);
  expect(answers(resumePath)).toEqual([200]);
  expect(answers('GET /api/users/me')).toEqual([401, 401, 200, 200]);
  expect(getAuthGeneration()).toBe(generation + 1);
  expect(sessionEnded).not.toHaveBeenCalled();
});

test('a refusal that comes after another request has renewed the token is no failure', async () => {
  const read = hold({ match: 'GET /api/users/me', refuse: expired });
  const late = readMe();
  await read.arrived;
  service.world.operations.run('expire_tokens', {});
  await api.get('/passengers/me/summary');
  read.release();
  expect(await late).toBe(maya);
  expect(answers(resumePath)).toEqual([200]);
});

test('a renewed token leaves the person the same; what a sign-in sets off belongs to the new one', async () => {
  const isSamePerson = whileSamePerson();
  const me = usersAPI.getMe();
  service.world.operations.run('expire_tokens', {});
  await readMe();
  expect([isSamePerson(), (await me).phone]).toEqual([true, maya]);

  let isStillNoah = () => false;
  const stop = subscribeAuthGeneration(() => {
    isStillNoah = whileSamePerson();
  });
  await signIn(noah);
  stop();
  expect([isSamePerson(), isStillNoah()]).toEqual([false, true]);
  await logout();
  expect(isStillNoah()).toBe(false);
});

test('a request of the last session that fails late leaves the new one alone', async () => {
  const read = hold({ match: 'GET /api/users/me', refuse: expired });
  const late = readMe();
  await read.arrived;
  await signIn(noah);
  read.release();
  const token = getAccessToken();
  await expect(late).rejects.toMatchObject({ response: { status: 401 } });
  expect(getAccessToken()).toBe(token);
  expect(answers(resumePath)).toEqual([]);
  expect(await readMe()).toBe(noah);
});

test('a sign-out during a resume leaves nothing behind', async () => {
  const reply = { access_token: 'late', resume_token: 'late' };
  const resume = hold({ match: resumePath, refuse: { status: 200, body: reply } });
  const resumed = restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding(), { force: true });
  const outcome = expect(resumed).rejects.toMatchObject({ kind: 'retryable' });
  await resume.arrived;
  await logout();
  resume.release();
  await outcome;
  expect(getAccessToken()).toBeNull();
  expect(await stored()).toEqual(nothing);
});

test('a resume that was under way gives way to a login', async () => {
  const resume = hold({ match: resumePath });
  const resumed = restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding(), { force: true });
  const outcome = expect(resumed).rejects.toMatchObject({ kind: 'retryable' });
  await resume.arrived;
  const login = hold({ match: 'POST /api/auth/mobile/login' });
  const signedIn = signIn(noah);
  await login.arrived;
  resume.release();
  await outcome;
  login.release();
  await signedIn;
  expect(await readMe()).toBe(noah);
});

test('a request is sent again once, and only when the session was the reason', async () => {
  meet({ match: 'GET /api/users/me', refuse: { status: 401, body: { detail: 'wrong_password' } } });
  await expect(readMe()).rejects.toMatchObject({ response: { status: 401 } });
  expect(answers(resumePath)).toEqual([]);
  meet({ match: 'GET /api/users/me', refuse: expired, times: 3 });
  await expect(readMe()).rejects.toMatchObject({ response: { status: 401 } });
  expect(answers('GET /api/users/me')).toEqual([401, 401, 401]);
});

test('a resume whose reply is lost keeps the session, and the next try settles it', async () => {
  service.world.operations.run('expire_tokens', {});
  meet({ match: resumePath, dropReply: true });
  await expect(readMe()).rejects.toMatchObject({ kind: 'retryable' });
  expect(getAccessToken()).not.toBeNull();
  expect(await readMe()).toBe(maya);
  expect(sessionEnded).not.toHaveBeenCalled();
  expect(await stored()).toMatchObject({ access_token: getAccessToken(), mobile_session_pending_token: proposal });
});

test('a session that the server has ended is told once, and the token is gone', async () => {
  await callEnd();
  const results = await Promise.allSettled([readMe(), readMe()]);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  await serializeMobileSessionWrite(async () => {});
  expect(sessionEnded).toHaveBeenCalledTimes(1);
  expect(getAccessToken()).toBeNull();
  expect((await stored()).access_token).toBeNull();
  const resumed = restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding());
  await expect(resumed).rejects.toMatchObject({ kind: 'unavailable' });
});

async function restart(): Promise<unknown> {
  let started: Promise<unknown> | undefined;
  jest.isolateModules(() => {
    // The module's own state is new, as after a reload; the phone's storage is the same.
    const { usersAPI: users } = require('../endpoints/users_api') as typeof import('../endpoints/users_api');
    started = (require('./start_session') as typeof import('./start_session'))
      .startSession()
      .then(async (session) => ({ ...session, user: await users.getMe().catch(() => null) }));
  });
  return started;
}

test('a sign-out that the app is closed in is finished by the next start; the mark of an older one ends no session', async () => {
  const mark = () => secureStore.getItem('passenger_unheard_sign_out');
  await secureStore.setItem('passenger_unheard_sign_out', 'yes');
  expect(await restart()).toMatchObject({ kind: 'signed_in', user: { phone: maya } });

  const unheard = hold({ match: 'DELETE /api/auth/mobile/session' });
  const closed = logout();
  await unheard.arrived;
  expect(await restart()).toEqual({ kind: 'signed_out', user: null });
  expect([await stored(), await mark()]).toEqual([{ ...nothing, mobile_session_pending_token: proposal }, 'yes']);

  unheard.release();
  await closed;
  expect([await stored(), await mark()]).toEqual([nothing, null]);
});

test('the app starts with the session that the phone keeps', async () => {
  expect(await restart()).toMatchObject({ kind: 'signed_in', user: { phone: maya } });

  service.world.operations.run('expire_tokens', {});
  expect(await restart()).toMatchObject({ kind: 'signed_in', user: { phone: maya } });

  service.world.operations.run('expire_tokens', {});
  meet({ match: resumePath, dropReply: true });
  expect(await restart()).toEqual({ kind: 'signed_in', user: null });

  await logout();
  expect(await startSession()).toEqual({ kind: 'signed_out' });
});

describe('on a full phone', () => {
  let secrets: Awaited<ReturnType<typeof fillDisk>>;

  async function renew(times = 1): Promise<void> {
    for (let count = 0; count < times; count += 1) {
      service.world.operations.run('expire_tokens', {});
      expect(await readMe()).toBe(maya);
    }
  }

  async function restart(): Promise<void> {
    secrets.endProcess();
    setAccessToken(null);
    service.world.operations.run('expire_tokens', {});
    expect([await startSession(), await readMe()]).toEqual([{ kind: 'signed_in' }, maya]);
  }

  test('a session outlives the process, however often it was renewed', async () => {
    secrets = await fillDisk();
    await renew();
    await restart();
    await renew(3);
    await restart();
    secrets.disk.isFull = false;
    await renew(2);
    secrets.disk.isFull = true;
    await renew(2);
    await restart();
    expect(sessionEnded).not.toHaveBeenCalled();
  });

  test('a session without a proposal on disk is renewed, also after a lost reply, and kept once there is room', async () => {
    await secureStore.deleteItem('passenger_mobile_session_pending_token');
    secrets = await fillDisk();
    await renew(2);
    await signIn();
    service.world.operations.run('expire_tokens', {});
    meet({ match: resumePath, dropReply: true });
    await expect(readMe()).rejects.toMatchObject({ kind: 'retryable' });
    await renew(2);
    secrets.disk.isFull = false;
    await secureStore.setItem('another', 'record');
    await restart();
  });

  test('a registration that brought no resume token outlives the process, too', async () => {
    const person = people(service.world).withPhone(maya) as Person;
    const session = sessions(service.world).start(person, await getPassengerMobileDeviceBinding());
    session.resumeToken = null;
    await storeRegisteredSession(sessions(service.world).credentials(session));
    secrets = await fillDisk();
    await renew(2);
    await restart();
  });

  test('the token of an earlier version is held at once', async () => {
    const token = String(getAccessToken());
    await resetPhone();
    await secureStore.setItem('access_token', token);
    secrets = await fillDisk();
    setAccessToken(null);
    expect(await initializeAuth()).toBe(token);
  });
});

test('the current user is read once for everybody, and again after a change or for somebody else', async () => {
  const [one, other] = await Promise.all([usersAPI.getMe(), usersAPI.getMe()]);
  expect([one, await usersAPI.getMe()]).toEqual([other, other]);
  expect(answers('GET /api/users/me')).toEqual([200]);
  await usersAPI.updateMe({ language: 'ru' });
  expect(await usersAPI.getMe()).toMatchObject({ language: 'ru' });

  const read = hold({ match: 'GET /api/users/me', refuse: { status: 200, body: { phone: maya } } });
  await usersAPI.updateMe({ language: 'en' });
  const overtaken = expect(usersAPI.getMe()).rejects.toThrow('passenger_session_generation_changed');
  await read.arrived;
  await signIn(noah);
  expect(await usersAPI.getMe()).toMatchObject({ phone: noah });
  read.release();
  await overtaken;
});

test('a sign-out with an expired token ends the session on the server too, and waits for no dead network', async () => {
  const signOuts = 'DELETE /api/auth/mobile/session';
  service.world.operations.run('expire_tokens', {});
  await logout();
  expect([answers(signOuts), await stored()]).toEqual([[401, 200], nothing]);

  await signIn();
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  const dead = hold({ match: signOuts });
  const ended = logout();
  await dead.arrived;
  await jest.advanceTimersByTimeAsync(10_000);
  await ended;
  jest.useRealTimers();
  dead.release();
  expect(await stored()).toEqual(nothing);
});

test('a leftover that can not be deleted fails no sign-in, and is never proposed', async () => {
  const locked = jest.spyOn(secureStore, 'deleteItem').mockRejectedValue(new Error('locked'));
  await secureStore.setItem('passenger_mobile_session_pending_token', 'a'.repeat(64));
  await signIn(noah);
  expect(await readMe()).toBe(noah);
  service.world.operations.run('expire_tokens', {});
  expect(await readMe()).toBe(noah);
  expect((await stored()).mobile_session_pending_token).not.toContain('aaaa');

  await storeRegisteredSession({ access_token: 'new' });
  expect(await stored()).toMatchObject({ access_token: 'new', mobile_session_resume_token: '' });
  locked.mockRestore();
});

test('a sign-out deletes every record that it can, and tells of the one that it can not', async () => {
  const deleteItem = secureStore.deleteItem;
  const broken = jest
    .spyOn(secureStore, 'deleteItem')
    .mockImplementation((key) =>
      key === 'passenger_access_token' ? Promise.reject(new Error('locked')) : deleteItem(key),
    );
  await expect(logout()).rejects.toThrow('locked');
  broken.mockRestore();
  expect(getAccessToken()).toBeNull();
  expect(await stored()).toEqual({ ...nothing, access_token: expect.any(String) });
});

test('the token of an earlier version moves to its new place with the first request', async () => {
  const token = String(getAccessToken());
  setAccessToken(null);
  await resetPhone();
  await secureStore.setItem('access_token', token);
  expect(await readMe()).toBe(maya);
  expect([(await stored()).access_token, await secureStore.getItem('access_token')]).toEqual([token, null]);
});

test.each([
  [10, true],
  [60, false],
  ['soon', true],
])('a token that ends in %p seconds counts as expired: %p', (seconds, isExpired) => {
  const exp = typeof seconds === 'number' ? Date.now() / 1000 + seconds : seconds;
  const payload = Buffer.from(JSON.stringify({ exp, name: 'Ҷамшед???' })).toString('base64url');
  expect(isAccessTokenExpired(`header.${payload}.signature`)).toBe(isExpired);
});

test('a person without a password is admitted by support, once the answer is there', async () => {
  await logout();
  const binding = await getPassengerMobileDeviceBinding();
  const proof = {
    ...binding,
    request_id: '22222222-0000-4000-8000-000000000000',
    resume_token: 'e'.repeat(64),
    identity_role: 'passenger',
  };
  await plainCoreApi.post('/auth/mobile/access/request', { ...proof, phone: noah });
  await expect(completePasswordlessMobileAccess(binding, proof)).rejects.toMatchObject({ response: { status: 409 } });
  expect(getAccessToken()).toBeNull();
  service.world.operations.run('answer_access', { phone: noah, approve: true });
  await completePasswordlessMobileAccess(binding, proof);
  expect(await readMe()).toBe(noah);
});

test('a new account is signed in, and a new installation makes one id', async () => {
  await logout();
  await resetPhone();
  const [binding, same] = await Promise.all([getPassengerMobileDeviceBinding(), getPassengerMobileDeviceBinding()]);
  expect(same).toEqual(binding);
  const phone = '+12695550177';
  const account = { ...binding, phone, full_name: 'Ada Banks', country_code: 'US', language: 'en' };
  await authAPI.passengerRegister(account, 'once');
  expect(await readMe()).toBe(phone);
  expect(await restoreOrResumeMobileSession(binding, { force: true })).toBe(getAccessToken());
  expect(await readMe()).toBe(phone);
});

test('a registration that brings only a resume token is no longer the last person’s session', async () => {
  const last = await getSessionPerson();
  await storeRegisteredSession({ resume_token: 'new' });
  service.world.switches.add({ match: 'GET /api/users/me', times: 9, refuse: { status: 503 } });
  expect([last?.id, await getSessionPerson().catch(() => 'unknown')]).toEqual([expect.any(String), 'unknown']);
});

test('a registration without a resume token leaves no way back to the earlier account', async () => {
  const earlier = await stored();
  await storeRegisteredSession({ access_token: 'new' });
  const now = await stored();
  expect(now).toEqual({ ...nothing, access_token: 'new', mobile_session_pending_token: proposal });
  expect(now.mobile_session_pending_token).not.toBe(earlier.mobile_session_pending_token);
});

/** Another phone's sign-out everywhere, as the server sees it. */
async function callEnd(): Promise<void> {
  await fetch(`${service.url}/api/auth/mobile/session`, {
    method: 'DELETE',
    headers: { Authorization: `Bearer ${getAccessToken()}` },
  });
}

test.each([
  ['never sent again in their name', true],
  ['no end of their session', false],
])('a request that is refused while another person signs in is %s', async (_, canResume) => {
  if (!canResume) setSessionRecovery(null);
  const { setItem } = secureStore;
  let finishWrite: (() => void) | undefined;
  const writing = jest.spyOn(secureStore, 'setItem').mockImplementationOnce(async (key, value) => {
    await new Promise<void>((finish) => {
      finishWrite = finish;
    });
    return setItem(key, value);
  });
  meet({ match: 'PATCH /api/users/me', refuse: expired });
  const login = signIn(noah);
  await waitFor(() => expect(finishWrite).toBeDefined());
  const rename = usersAPI.updateMe({ full_name: 'Maya Renamed' }).catch(() => 'refused');
  await waitFor(() => expect(answers('PATCH /api/users/me')).toEqual([401]));
  // One more trip to the service, behind the refusal on its way back.
  await fetch(`${service.url}/health`);
  finishWrite?.();
  await login;
  writing.mockRestore();
  expect(await rename).toBe('refused');
  expect(await usersAPI.getMe()).toMatchObject({ phone: noah, full_name: expect.stringContaining('Noah') });
  expect(sessionEnded).not.toHaveBeenCalled();
});

test('equal reads that are under way together are one request, unless a write came between them', async () => {
  const summary = 'GET /api/passengers/me/summary';
  const held = hold({ match: summary });
  const reads = [ridesAPI.getPassengerProfileSummary(), ridesAPI.getPassengerProfileSummary()];
  await held.arrived;
  await usersAPI.updateMe({ language: 'en' });
  reads.push(ridesAPI.getPassengerProfileSummary());
  held.release();
  await Promise.all(reads);
  await waitFor(() => expect(answers(summary)).toEqual([200, 200]));
});
