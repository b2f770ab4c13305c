import { renderHook, waitFor } from '@testing-library/react-native';
import { people } from '../../local_service/accounts/people';
import type { LocalService } from '../../local_service/server';
import type { MobileAppContext } from '../app_context/mobile_app_context';
import { getAccessToken } from '../core_api/core_client';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount, logout } from '../core_api/session/mobile_session';
import * as commerceRegion from '../localisation/commerce_region';
import { resetPhone } from '../test_kit/phone';
import { startTestService } from '../test_kit/service';
import { sleep } from '../toolkit/back_off';
import { registrationPhoneIdentityProfile } from './phone_identity';
import { createProfileForm, loadProfile } from './profile_form';
import { createRegistrationForm, registerBuyer, registerPassenger } from './registration';
import { useSessionEntry } from './session_entry_state';

let service: LocalService;
let phone: string;
let accounts = 0;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  service.world.switches.clear();
  await logout();
  await resetPhone();
  phone = `269555${7100 + accounts++}`;
});

const context = {
  country_code: 'US',
  city_code: null,
  phone: { country_code: 'US', dial_code: '+1' },
  context_resolution: 'GPS',
  resolution_id: 'seen-here',
} as MobileAppContext;
const inRussia = {
  ...context,
  country_code: 'RU',
  phone: { country_code: 'RU', dial_code: '+7' },
} as MobileAppContext;

const filled = (fullName = '  Dana   Lee ') => {
  const form = createRegistrationForm();
  form.setState({ fullName, phone, phoneCountry: 'US' });
  return form;
};
const account = () => people(service.world).withPhone(`+1${phone}`);

test('two presses create one account, and this phone is signed in to it', async () => {
  const form = filled();
  const refresh = async () => context;
  const results = await Promise.all([registerPassenger(form, 'en', refresh), registerPassenger(form, 'en', refresh)]);
  expect(results).toEqual([{ refused: null }, null]);
  expect(account()?.fullName).toBe('Dana Lee');
  expect(getAccessToken()).not.toBeNull();
});

test('a registration whose answer was lost lets the person in at the next try, also after a restart and with another name', async () => {
  service.world.switches.add({ match: 'POST /api/auth/passenger/register', dropReply: true });
  const lost = await registerPassenger(filled(), 'en', async () => context);
  expect([lost, getAccessToken()]).toMatchObject([{ refused: { messageKey: 'auth.networkErrorMessage' } }, null]);

  const seenAgain = { ...context, resolution_id: 'seen-again' };
  expect(await registerPassenger(filled('Dana M. Lee'), 'ru', async () => seenAgain)).toEqual({ refused: null });
  expect([getAccessToken(), account()?.fullName]).toEqual([expect.any(String), 'Dana M. Lee']);

  await logout();
  expect(await registerPassenger(filled(), 'en', async () => context)).toMatchObject({
    refused: { message: expect.stringMatching(/already have an account/) },
  });
});

test.each<[string, MobileAppContext | null, string, object]>([
  ['the country can not be read', null, 'Dana Lee', { messageKey: 'auth.networkErrorMessage' }],
  ['the person has come to another country', inRussia, 'Dana Lee', { messageKey: 'auth.missingPhoneMessage' }],
  [
    'the country is only guessed',
    { ...context, context_resolution: 'ip' },
    'Dana Lee',
    { messageKey: 'auth.networkErrorMessage' },
  ],
  ['the name has one letter', context, ' D ', { message: 'Enter your full name' }],
])('nothing is sent while %s', async (_, seen, name, refused) => {
  expect(await registerPassenger(filled(name), 'en', async () => seen)).toMatchObject({ refused });
  expect(account()).toBeUndefined();
});

test.each([
  [{ refuse: { status: 409, body: { detail: 'registration_unavailable' } } }, { message: /already have an account/ }],
  [{ refuse: { status: 503 } }, { message: /could not connect/ }],
  [{ refuse: { status: 200, body: {} } }, { messageKey: 'auth.loginFailedMessage' }],
  [{ dropReply: true }, { messageKey: 'auth.networkErrorMessage' }],
])('a buyer whose registration is answered with %j is told why', async (answer, refused) => {
  service.world.switches.add({ match: 'POST /api/auth/passenger/register', ...answer });
  const result = await registerBuyer(filled(), 'en', registrationPhoneIdentityProfile('US'));
  const told = Object.entries(refused).map(([key, text]) => [
    key,
    text instanceof RegExp ? expect.stringMatching(text) : text,
  ]);
  expect(result).toMatchObject({ refused: Object.fromEntries(told) });
});

describe('the profile whose first read failed', () => {
  test.each<[string, number, object, string | null]>([
    ['leads home once it is read', 503, {}, 'home'],
    ['keeps what has been typed by then', 503, { fullName: 'Dana M. Lee' }, 'form'],
    ['is not read again after a refusal', 403, {}, null],
  ])('%s', async (_, status, typed, expected) => {
    await registerPassenger(filled(), 'en', async () => context);
    const { id } = account() ?? {};
    service.world.switches.add({ match: 'GET /api/users/me', refuse: { status, body: { detail: 'not now' } } });
    const settle = jest.fn();
    const form = createProfileForm();
    const end = loadProfile(form, async () => context, String, settle);
    await waitFor(() => expect(settle).toHaveBeenCalledWith(expect.objectContaining({ message: expect.any(String) })));
    expect(form.getState()).toMatchObject({ loading: false, fullName: '' });

    form.setState(typed);
    await sleep(1500);
    end();
    expect(form.getState()).toMatchObject({
      userId: expected ? id : '',
      phone: expected === 'home' ? `+1${phone}` : '',
      ...typed,
    });
    expect(settle.mock.calls.slice(1)).toEqual(expected ? [[expected === 'home' ? { passengerId: id } : null]] : []);
  });
});

describe('a start with a session', () => {
  const onExit = jest.fn();
  const refresh = async () => null;
  beforeEach(async () => {
    onExit.mockClear();
    service.world.operations.run('add_passenger', { phone: `+1${phone}`, fullName: 'Iris Vale', password: 'rivers' });
    Object.assign(account() ?? {}, { language: 'ru' });
    await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), `+1${phone}`, 'rivers');
  });

  test('leads home, and gives the account the language of the app', async () => {
    renderHook(() => useSessionEntry('en', refresh, onExit));
    await waitFor(() => expect(onExit).toHaveBeenCalledWith({ kind: 'home', passengerId: account()?.id }));
    await waitFor(() => expect(account()?.language).toBe('en'));
  });

  test('leaves the account its language while a shop does not know its country', async () => {
    const region = { enabled: true, country: null, hint: null, bindCountry: () => () => {} };
    const reading = jest.spyOn(commerceRegion, 'useCommerceRegion').mockReturnValue(region);
    renderHook(() => useSessionEntry('en', refresh, onExit));
    await waitFor(() => expect(onExit).toHaveBeenCalled());
    await sleep(100);
    expect(account()?.language).toBe('ru');
    reading.mockRestore();
  });

  test('leads nowhere once its screen has gone', async () => {
    let answered = () => {};
    const answer = new Promise<void>((resolve) => {
      answered = resolve;
    });
    const refreshed = jest.fn(() => answer);
    const { unmount } = renderHook(() => useSessionEntry('en', refreshed, onExit));
    await waitFor(() => expect(refreshed).toHaveBeenCalled());
    unmount();
    answered();
    await new Promise((turn) => setTimeout(turn, 20));
    expect(onExit).not.toHaveBeenCalled();
  });
});
