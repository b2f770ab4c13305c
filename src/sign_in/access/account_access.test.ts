/*
 * Runs password changes, sign-in and access without a password against a local test service, and
 * compares what the app shows with what the service holds. Switches on the service lose, refuse or
 * hold back answers, so a test can act at the moment between a request and its reply. Operations
 * on the service play the part of support staff. Each test starts signed out, on a reset phone and
 * with a passenger of its own.
 */
import { waitFor } from '@testing-library/react-native';
import { people } from '../../../local_service/accounts/people';
import type { LocalService } from '../../../local_service/server';
import { getAccessToken, getApiBaseUrl, getAuthGeneration } from '../../core_api/core_client';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import {
  completePasswordlessMobileAccess,
  loginExistingMobileAccount,
  logout,
  restoreOrResumeMobileSession,
} from '../../core_api/session/mobile_session';
import { clock } from '../../platform/clock';
import { secureStore } from '../../platform/secure_store';
import { fillDisk } from '../../test_kit/full_disk';
import { resetPhone, phone as simulated } from '../../test_kit/phone';
import { startTestService } from '../../test_kit/service';
import { accountAccess } from './account_access';
import { AccountAccess } from './account_access_state';
import { createMobileAccessClient } from './mobile_access_client';
import { PasswordlessAccessPanel } from './passwordless_access_state';

// Only a published app may ask for access.
jest.mock('../../core_api/build_settings', () => ({
  ...jest.requireActual('../../core_api/build_settings'),
  publishedApp: (role: string) => ({ productionPackageId: `app.vesk.${role}`, versionCode: 1 }),
}));

let service: LocalService;
let phone: string;
/**
 * Counts up over the whole file, so the numbers end in 7000, 7001 and so on, and no test meets the
 * passenger or the failed guesses of another.
 */
let accounts = 0;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  jest.restoreAllMocks();
  // Comes before the sign-out, so that a switch left over from the last test can't disturb that
  // request.
  service.world.switches.clear();
  await logout();
  await resetPhone();
  phone = `+1269555${7000 + accounts++}`;
  service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: 'rivers' });
});

describe('a password', () => {
  // Looks into the service itself, so the result doesn't depend on what the app claims.
  const held = () => people(service.world).withPhone(phone)?.password;

  // Signs in with the true password whatever `currentPassword` is, so a wrong one is first noticed
  // when the change is saved. Setting the state directly skips the earlier steps and leaves the
  // form complete, ready for save.
  async function readyToChange(currentPassword: string): Promise<AccountAccess> {
    await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');
    const access = new AccountAccess(true);
    await access.load();
    access.state.setState({ step: 'confirm', currentPassword, password: 'harbour', confirmation: 'harbour' });
    return access;
  }

  // The columns are the name, the current password as typed, the trouble, the step and message
  // shown, and the password the service holds afterwards. With a lost reply the service already
  // has "harbour", with a 503 it still has "rivers". The app can't tell these apart, so both must
  // end as uncertain.
  test.each([
    ['whose answer is lost', 'rivers', { dropReply: true }, 'uncertain', 'uncertain', 'harbour'],
    ['that the server fails on', 'rivers', { refuse: { status: 503 } }, 'uncertain', 'uncertain', 'rivers'],
    ['answered without a code', 'rivers', { refuse: { status: 200, body: {} } }, 'uncertain', 'uncertain', 'rivers'],
    ['with a wrong current one', 'lakes', {}, 'current', 'invalid', 'rivers'],
  ])('change %s is never shown as done', async (_, current, trouble, step, message, password) => {
    const access = await readyToChange(current);
    service.world.switches.add({ match: 'POST /api/auth/mobile/credentials', ...trouble });
    await access.save(null);
    expect(access.state.getState()).toMatchObject({ step, message, issuedCode: '' });
    expect(held()).toBe(password);
  });

  test('that was chosen and not saved does not stand in the sign-in after the way back', () => {
    const access = new AccountAccess(false);
    access.forgot();
    access.state.setState({ phone, enteredCode: 'ABCD' });
    access.leaveRecover();
    access.state.setState({ password: 'harbour' });
    // Two steps back lead from the choice of a password to the sign-in. Both must report that they
    // were handled, and the chosen password must be gone, since the server has not received it.
    expect([access.back(), access.back()]).toEqual([true, true]);
    expect(access.state.getState()).toMatchObject({ step: 'login', password: '', enteredCode: '' });
  });

  test('is changed although the access token ran out while it was typed', async () => {
    const access = await readyToChange('rivers');
    service.world.switches.add({ match: '/api/*', expireTokens: true });
    // One hour ahead, so the token has run out by the phone's clock as well as for the service.
    jest.spyOn(clock, 'now').mockReturnValue(Date.now() + 3_600_000);
    await access.save(null);
    expect(held()).toBe('harbour');
    expect(access.state.getState().step).toBe('code');
    // The code is on the screen now, and mustStay keeps the person there until it has been dealt
    // with.
    expect(access.mustStay()).toBe(true);
  });

  test('brings a code that only another session takes away, though the token is renewed meanwhile and after', async () => {
    const access = await readyToChange('rivers');
    const binding = await getPassengerMobileDeviceBinding();
    // The request reaches the service while its answer is held back, so the renewal below falls
    // between the two.
    const answer = service.world.switches.hold({ match: 'POST /api/auth/mobile/credentials' });
    const saving = access.save(null);
    await answer.arrived;
    await restoreOrResumeMobileSession(binding, { force: true });
    answer.release();
    await saving;
    expect(access.state.getState()).toMatchObject({ step: 'code', issuedCode: expect.stringContaining('-') });
    // A second renewal, now with the code on the screen. Renewing continues the same session and
    // must not take the code away; the sign-out below ends the session and does.
    await restoreOrResumeMobileSession(binding, { force: true });
    expect(access.mustStay()).toBe(true);
    await logout();
    expect(access.mustStay()).toBe(false);
  });

  test('whose session ends while it is saved is not shown as saved', async () => {
    const access = await readyToChange('rivers');
    const answer = service.world.switches.hold({ match: 'POST /api/auth/mobile/credentials' });
    const saving = access.save(null);
    // Waiting for the arrival makes sure that the change was sent before the sign-out begins.
    await answer.arrived;
    // The server never hears of the sign-out, and keeps the new password.
    service.world.switches.add({ match: 'DELETE /api/auth/mobile/session', refuse: { status: 503 } });
    await logout();
    answer.release();
    await saving;
    expect(held()).toBe('harbour');
    // The service has taken the new password, but the session that asked for it is gone. The code
    // is therefore withheld and the outcome shown as uncertain.
    expect(access.state.getState()).toMatchObject({ step: 'uncertain', issuedCode: '' });
  });

  test('is not sent by a phone that nobody is signed in to', async () => {
    await expect(accountAccess.save('harbour')).rejects.toThrow('mobile_access_requires_session');
  });

  test('that was not repeated alike is not sent', async () => {
    const access = await readyToChange('rivers');
    // Differs from "harbour" by one letter. The confirmation stays in the field as typed, and the
    // service keeps the old password.
    access.state.setState({ confirmation: 'harbor' });
    await access.save(null);
    expect(access.state.getState()).toMatchObject({ step: 'confirm', message: 'mismatch', confirmation: 'harbor' });
    expect(held()).toBe('rivers');
  });

  // Three characters are refused, as are sixteen, and so are four that are all white space. Two
  // spaces between letters count as characters, so "a  b" passes with four. Four emoji pass as
  // well, although they take up eight UTF-16 units.
  test.each([
    ['abc', 'new'],
    ['sixteen letters!', 'new'],
    ['\t\u00a0\u00a0\u00a0', 'new'],
    ['a  b', 'confirm'],
    ['😀😀😀😀', 'confirm'],
  ])('"%s" leads from the choice to the step "%s"', (password, step) => {
    const access = new AccountAccess(false);
    access.state.setState({ step: 'new', password });
    access.nextPassword();
    expect(access.state.getState()).toMatchObject({ step, message: step === 'new' ? 'requirements' : null });
  });

  test('that is guessed at again and again makes the person wait', async () => {
    const access = new AccountAccess(false);
    const told = new Set();
    for (let guess = 0; guess < 12; guess += 1) {
      access.state.setState({ phone, password: `guess ${guess}` });
      await access.signIn(null);
      told.add(access.state.getState().message);
    }
    // A set keeps the order of first appearance, so "invalid" came first, "wait" later and no
    // other message in twelve guesses. The number of guesses before the wait is left open.
    expect([...told]).toEqual(['invalid', 'wait']);
  });
});

describe('a request for access without a password', () => {
  // The app's real functions, apart from `allowed`. Later tests copy this object and replace
  // single entries to play another session or installation.
  const dependencies = {
    baseURL: getApiBaseUrl,
    binding: getPassengerMobileDeviceBinding,
    generation: getAuthGeneration,
    allowed: () => true,
    finish: completePasswordlessMobileAccess,
  };
  const client = createMobileAccessClient(dependencies);
  // Does nothing at first, so that afterEach can also run after tests that open no panel.
  let stopPanel = () => {};
  afterEach(() => stopPanel());
  // Answers the open request of this test's phone as support would: true approves it, false
  // refuses it.
  const support = (approve: boolean) => service.world.operations.run('answer_access', { phone, approve });

  test('that the server failed on is sent again, and no other one before it', async () => {
    const request = { match: 'POST /api/auth/mobile/access/request' };
    service.world.switches.add({ ...request, refuse: { status: 503 } });
    await expect(client.start(phone, 'passenger')).rejects.toThrow();
    // The failed request is kept as unsent, without a support code because the server has not
    // given one.
    expect(await client.status()).toMatchObject({ state: 'UNSENT', support_code: '' });
    // While the first request is unsettled, neither another number nor another role may take its
    // place.
    await expect(client.start('+12695550100', 'passenger')).rejects.toThrow('ACCESS_ORIGINAL_INTENT_REQUIRED');
    await expect(client.start(phone, 'driver')).rejects.toThrow('ACCESS_ORIGINAL_INTENT_REQUIRED');

    // Says "APPROVED" but bears the id of another request. If the client took it over, a foreign
    // approval would count for this phone.
    const foreign = { request_id: 'another', support_code: 'AAAA-BBBB-CCCC', state: 'APPROVED', revision: 2 };
    service.world.switches.add({ ...request, refuse: { status: 200, body: foreign } });
    await expect(client.start(phone, 'passenger')).rejects.toThrow('ACCESS_RESPONSE_INVALID');
    // The number and role of the first attempt are accepted again, and this time the service
    // answers.
    expect(await client.start(phone, 'passenger')).toMatchObject({ state: 'PENDING' });

    // Clearing needs the server's word that the request has ended. While it is pending there is
    // none; after the refusal below there is.
    await expect(client.clearTerminal()).rejects.toThrow('ACCESS_TERMINAL_PROOF_REQUIRED');
    support(false);
    await client.clearTerminal();
    expect(await client.load()).toBeNull();
  });

  test('is not forgotten with an older one', async () => {
    await client.start(phone, 'passenger');
    const { app_package } = await dependencies.binding();
    // Has to match the key under which the client stores its request, with the dots of the package
    // name replaced by underscores.
    const key = `orva_pending_access_v1_${app_package.replaceAll('.', '_')}`;
    const older = JSON.parse((await secureStore.getItem(key)) ?? '');
    const answer = service.world.switches.hold({ match: 'POST /api/auth/mobile/access/cancel' });
    const cancelling = client.cancel();
    await answer.arrived;
    // Takes the place of the stored request while the cancelling of the older one is under way.
    // When that answer arrives, the client may remove only the request it has cancelled, so this
    // one must still be there unchanged.
    const newer = { ...older, request_id: '00000000-0000-4000-8000-000000000000' };
    await secureStore.setItem(key, JSON.stringify(newer));
    answer.release();
    await cancelling;
    expect(JSON.parse((await secureStore.getItem(key)) ?? '')).toEqual(newer);
  });

  test('shows and does nothing more once someone else has signed in', async () => {
    let generation = 1;
    const finish = jest.fn();
    // The panel gets the real client, but with a generation that the test can change and a
    // `finish` that only records its calls.
    const watched = { ...client, currentGeneration: () => generation, finish };
    await client.start(phone, 'passenger');
    const panel = new PasswordlessAccessPanel(watched, 'passenger', null);
    stopPanel = panel.run();
    await waitFor(() => expect(panel.state.getState()).toMatchObject({ phone, status: { state: 'PENDING' } }));

    // A higher generation stands for another sign-in. The panel has to refuse the action before it
    // reaches `finish`.
    generation += 1;
    expect(await panel.act('finish', 'passenger')).toBe(false);
    expect(finish).not.toHaveBeenCalled();
    // Coming back to the foreground makes the panel look again; the number and status of the
    // former owner must then be gone.
    simulated.background();
    simulated.foreground();
    expect(panel.state.getState()).toMatchObject({ phone: '', status: null, ownerChanged: true });
  });

  test('that the server refuses for its number is forgotten', async () => {
    // A refusal because of the number is final, unlike the 503 further up, so no request is kept
    // for another attempt.
    await expect(client.start('+99912345678', 'passenger')).rejects.toThrow();
    expect(await client.load()).toBeNull();
  });

  test('signs in once it is approved, and is forgotten only then', async () => {
    await client.start(phone, 'passenger');
    // Fails because support has not answered yet, but the request must survive it: the second
    // `finish` still needs it.
    await expect(client.finish()).rejects.toThrow();
    support(true);
    // Not awaited yet, so the cancel below comes while the request is being finished and must be
    // turned away as busy.
    const finishing = client.finish();
    await expect(client.cancel()).rejects.toThrow('ACCESS_REQUEST_BUSY');
    await finishing;
    expect(getAccessToken()).not.toBeNull();
    expect(await client.load()).toBeNull();
  });

  test.each(['finish', 'cancel', 'clearTerminal', 'usePassword'] as const)(
    'whose end the server tells a full phone ends there too: %s',
    async (way) => {
      await client.start(phone, 'passenger');
      // Brings the request into the state that each way needs: still pending for `cancel`, refused
      // for `clearTerminal`, approved for `finish` and `usePassword`.
      if (way !== 'cancel') support(way !== 'clearTerminal');
      // Filled only after the start, which still has to store the request. The ending itself then
      // has to manage without free space.
      await fillDisk();
      await client[way]();
      // The request is gone in all four cases, but `finish` alone leaves the person signed in.
      expect([await client.load(), getAccessToken() !== null]).toEqual([null, way === 'finish']);
    },
  );

  test('is nothing for another session, another installation or an app that was not published', async () => {
    let generation = 1;
    const other = (change: Partial<typeof dependencies>) => createMobileAccessClient({ ...dependencies, ...change });
    const answer = service.world.switches.hold({ match: 'POST /api/auth/mobile/access/request' });
    const sending = other({ generation: () => generation }).start(phone, 'passenger');
    await answer.arrived;
    // The owner changes while the answer is held back, so an answer meant for the former session
    // must be rejected when it comes.
    generation += 1;
    answer.release();
    await expect(sending).rejects.toThrow('ACCESS_OWNER_CHANGED');

    const installation_id = '00000000-0000-4000-8000-000000000000';
    // The same phone with a different installation id, for which the stored request must not be
    // valid.
    const elsewhere = other({ binding: async () => ({ ...(await dependencies.binding()), installation_id }) });
    await expect(elsewhere.load()).rejects.toThrow('ACCESS_PENDING_INVALID');
    await expect(other({ allowed: () => false }).load()).rejects.toThrow('ACCESS_PRODUCTION_REQUIRED');
    // The refusals above have deleted nothing: the client with the unchanged dependencies still
    // finds its request.
    expect(await client.load()).toEqual({ phone, role: 'passenger' });
  });

  // The first value is cut off and can't be parsed; the second is valid JSON but lacks the fields
  // of a request. Loading must fail on both, while the way to the password removes them.
  test.each(['{"phone":', '{}'])('stored as %s does not bar the way to the password', async (damaged) => {
    const { app_package } = await getPassengerMobileDeviceBinding();
    await secureStore.setItem(`orva_pending_access_v1_${app_package.replaceAll('.', '_')}`, damaged);
    await expect(client.load()).rejects.toThrow();
    await client.usePassword();
    expect(await client.load()).toBeNull();
  });

  test('is kept until the server has confirmed its end', async () => {
    const pending = await client.start(phone, 'passenger');
    const cancel = { match: 'POST /api/auth/mobile/access/cancel' };
    service.world.switches.add({ ...cancel, refuse: { status: 401 } });
    await expect(client.usePassword()).rejects.toThrow();
    // A reply with status 200 is not enough when its body still shows the request as pending. The
    // two times cover `usePassword` and `cancel`, and after both the request must still be there.
    service.world.switches.add({ ...cancel, times: 2, refuse: { status: 200, body: pending } });
    await expect(client.usePassword()).rejects.toThrow('ACCESS_CANCEL_UNCONFIRMED');
    await expect(client.cancel()).rejects.toThrow('ACCESS_CANCEL_UNCONFIRMED');
    expect(await client.status()).toMatchObject({ state: 'PENDING' });

    await client.usePassword();
    expect(await client.load()).toBeNull();
    // The service has no open request left either, so an approval that comes too late fails.
    expect(() => service.world.operations.run('answer_access', { phone, approve: true })).toThrow();
  });
});
