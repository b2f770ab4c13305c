import { people } from '../../../local_service/accounts/people';
import type { LocalService } from '../../../local_service/server';
import { getApiBaseUrl, getAuthGeneration } from '../../core_api/core_client';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import {
  completePasswordlessMobileAccess,
  loginExistingMobileAccount,
  logout,
} from '../../core_api/session/mobile_session';
import { clock } from '../../platform/clock';
import { secureStore } from '../../platform/secure_store';
import { resetPhone } from '../../test_kit/phone';
import { startTestService } from '../../test_kit/service';
import { AccountAccess } from './account_access_state';
import { createMobileAccessClient } from './mobile_access_client';

// Only a published app may ask for access.
jest.mock('../../core_api/build_settings', () => ({
  ...jest.requireActual('../../core_api/build_settings'),
  publishedApp: (role: string) => ({ productionPackageId: `app.vesk.${role}`, versionCode: 1 }),
}));

let service: LocalService;
let phone: string;
let accounts = 0;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  jest.restoreAllMocks();
  service.world.switches.clear();
  await logout();
  await resetPhone();
  phone = `+1269555${7000 + accounts++}`;
  service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: 'rivers' });
});

describe('a password', () => {
  const held = () => people(service.world).withPhone(phone)?.password;

  async function readyToChange(currentPassword: string): Promise<AccountAccess> {
    await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');
    const access = new AccountAccess(true);
    await access.load();
    access.state.setState({ step: 'confirm', currentPassword, password: 'harbour', confirmation: 'harbour' });
    return access;
  }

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

  test('is changed although the access token ran out while it was typed', async () => {
    const access = await readyToChange('rivers');
    service.world.switches.add({ match: '/api/*', expireTokens: true });
    jest.spyOn(clock, 'now').mockReturnValue(Date.now() + 3_600_000);
    await access.save(null);
    expect(held()).toBe('harbour');
    expect(access.state.getState().step).toBe('code');
    expect(access.mustStay()).toBe(true);
  });

  test('that is guessed at again and again makes the person wait', async () => {
    const access = new AccountAccess(false);
    const told = new Set();
    for (let guess = 0; guess < 12; guess += 1) {
      access.state.setState({ phone, password: `guess ${guess}` });
      await access.signIn(null);
      told.add(access.state.getState().message);
    }
    expect([...told]).toEqual(['invalid', 'wait']);
  });
});

describe('a request for access without a password', () => {
  const client = createMobileAccessClient({
    baseURL: getApiBaseUrl,
    binding: getPassengerMobileDeviceBinding,
    generation: getAuthGeneration,
    allowed: () => true,
    finish: completePasswordlessMobileAccess,
  });

  test.each(['{"phone":', '{}'])('stored as %s does not bar the way to the password', async (damaged) => {
    const { app_package } = await getPassengerMobileDeviceBinding();
    await secureStore.setItem(`orva_pending_access_v1_${app_package.replaceAll('.', '_')}`, damaged);
    await expect(client.load()).rejects.toThrow();
    await client.usePassword();
    expect(await client.load()).toBeNull();
  });

  test('is kept until the server has confirmed its end', async () => {
    await client.start(phone, 'passenger');
    service.world.switches.add({ match: '/api/auth/mobile/access/cancel', refuse: { status: 401 } });
    await expect(client.usePassword()).rejects.toThrow();
    expect(await client.status()).toMatchObject({ state: 'PENDING' });

    await client.usePassword();
    expect(await client.load()).toBeNull();
    expect(() => service.world.operations.run('answer_access', { phone, approve: true })).toThrow();
  });
});
