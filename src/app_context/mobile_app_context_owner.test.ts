import { render } from '@testing-library/react-native';
import { createElement } from 'react';
import type { LocalService } from '../../local_service/server';
import { setAccessToken } from '../core_api/core_client';
import { mobileAppContextAPI } from '../core_api/endpoints/mobile_app_context_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { serverNow } from '../core_api/server_clock';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { LocationPipelineProvider } from '../location/location_pipeline_provider';
import { useLocationPipelineStore } from '../location/location_store';
import { clock } from '../platform/clock';
import { phone, resetPhone } from '../test_kit/phone';
import { startTestService } from '../test_kit/service';
import { getActiveMobileAppContextCountryCode, setActiveMobileAppContext } from './active_context';
import { countryFix } from './context_location';
import { createMobileAppContextOwner, type MobileAppContextOwner } from './mobile_app_context_owner';
import { registerRegionalMapPreparation } from './regional_preparation';
import { lockPassengerCountryForActiveRide, unlockPassengerCountryForActiveRide } from './ride_country_lock';
import { loadStoredMobileAppContext } from './stored_context';

const THREE_RIVERS = { lat: 30.332, lon: -81.6557 };
const DUSHANBE = { lat: 38.5598, lon: 68.787 };
const ATLANTIC = { lat: 30, lon: -40 };

let service: LocalService;
let owner: MobileAppContextOwner;
let endOwner: () => void = () => undefined;

const value = () => owner.value.getState();
const refresh = () => value().refresh();

async function until(isSo: () => boolean | Promise<boolean>): Promise<void> {
  while (!(await isSo())) await new Promise((resolve) => setTimeout(resolve, 5));
}

/** Starts as the app does: without a filter, so that each place counts at once. */
async function startApp(): Promise<void> {
  owner = createMobileAppContextOwner();
  endOwner = owner.run();
  await until(() => value().initialResolutionComplete && value().status !== 'loading');
}

async function moveTo(place: { lat: number; lon: number }): Promise<void> {
  phone.position.moveTo(place);
  await until(() => useLocationPipelineStore.getState().location?.latitude === place.lat);
}

const delayNext = (match: string, delayMs: number) => service.world.switches.add({ match, delayMs });

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

beforeEach(async () => {
  await resetPhone();
  phone.permissions.allow('location');
});
afterEach(() => {
  endOwner();
  useLocationPipelineStore.getState().stop();
  useLocationPipelineStore.setState({ publishRawLocation: true });
  service.world.switches.clear();
  setAccessToken(null);
  setActiveMobileAppContext(null);
  jest.restoreAllMocks();
});

test('confirms the country of a fresh fix, keeps it for the next start and prepares its map', async () => {
  const prepare = jest.fn();
  registerRegionalMapPreparation(prepare);
  await startApp();
  expect(value()).toMatchObject({
    status: 'ready',
    freshCountryCode: 'US',
    locationIssue: null,
    resolvedLocation: { latitude: THREE_RIVERS.lat },
  });
  expect(getActiveMobileAppContextCountryCode()).toBe('US');
  await until(() => prepare.mock.calls.length > 0);
  expect(prepare.mock.lastCall[0]).toMatchObject({ countryCode: 'US', location: { latitude: THREE_RIVERS.lat } });
  expect(await loadStoredMobileAppContext()).toEqual(value().context);

  endOwner();
  phone.network.off();
  await startApp();
  expect(value()).toMatchObject({
    ready: true,
    status: 'blocked',
    locationIssue: 'context_error',
    freshCountryCode: null,
    context: { country_code: 'US' },
  });
});

test('an older answer never replaces a newer one', async () => {
  await startApp();
  const slow = service.world.switches.hold({ match: 'GET /api/mobile/app-context' });
  const older = refresh();
  await slow.arrived;
  await moveTo(DUSHANBE);
  const newer = await refresh();
  expect(newer?.country_code).toBe('TJ');
  slow.release();
  expect(await older).toBeNull();
  expect(value()).toMatchObject({ freshCountryCode: 'TJ', context: { country_code: 'TJ' } });
});

test('an answer asked for under another sign-in is dropped, and a new one asked for', async () => {
  await startApp();
  jest.spyOn(usersAPI, 'updateOperatingContext').mockResolvedValue({});
  delayNext('GET /api/mobile/app-context', 200);
  const asked = refresh();
  await new Promise((resolve) => setTimeout(resolve, 50));
  setAccessToken('another person', true);
  expect(value().status).toBe('loading');
  expect(await asked).toBeNull();
  await until(() => value().status === 'ready');
});

test('leave for the approximate place only is named as the reason', async () => {
  phone.position.set({ approximate: true });
  await startApp();
  expect(value()).toMatchObject({ status: 'blocked', locationIssue: 'approximate' });
});

test('tells the server the country before the app uses it, and only the newest of two', async () => {
  setAccessToken('a person');
  const countries: unknown[] = [];
  let answer: () => void = () => undefined;
  jest.spyOn(usersAPI, 'updateOperatingContext').mockImplementation(async (context) => {
    countries.push((context as { country_code: string }).country_code);
    if (countries.length === 1) await new Promise<void>((resolve) => (answer = resolve));
    return {};
  });
  void useLocationPipelineStore.getState().start();
  await until(() => useLocationPipelineStore.getState().location !== null);
  owner = createMobileAppContextOwner();
  const first = refresh();
  await until(() => countries.length === 1);
  expect(value().context).toBeNull();
  await moveTo(DUSHANBE);
  const [second, third] = [refresh(), refresh()];
  await new Promise((resolve) => setTimeout(resolve, 100));
  answer();
  expect([await first, await second, (await third)?.country_code]).toEqual([null, null, 'TJ']);
  expect(countries).toEqual(['US', 'TJ']);
});

test.each([
  ['services_off', () => phone.position.setServices(false), () => phone.position.setServices(true)],
  ['unsupported', () => phone.position.moveTo(ATLANTIC), () => phone.position.moveTo(THREE_RIVERS)],
  ['context_error', () => phone.network.off(), () => phone.network.on()],
] as const)('says "%s" and is ready again after a retry', async (issue, breakIt, mendIt) => {
  breakIt();
  await startApp();
  expect(value()).toMatchObject({ status: 'blocked', locationIssue: issue, freshCountryCode: null, context: null });
  mendIt();
  await new Promise((resolve) => setTimeout(resolve, 600));
  void refresh();
  await until(() => value().freshCountryCode === 'US');
});

test.each([
  ['was opened without a connection', () => phone.network.off(), () => phone.network.on()],
  [
    'met a server that was out of order',
    () => service.world.switches.add({ match: 'GET /api/mobile/app-context', times: 2, refuse: { status: 503 } }),
    () => service.world.switches.clear(),
  ],
  [
    'met a server that had too much to do',
    () => service.world.switches.add({ match: 'GET /api/mobile/app-context', times: 2, refuse: { status: 429 } }),
    () => service.world.switches.clear(),
  ],
])('an app that %s finds its country by itself later on, and gives its reason until then', async (_, cut, mend) => {
  cut();
  await startApp();
  const seen = new Set<unknown>();
  const stop = owner.value.subscribe(({ locationIssue }) => seen.add(locationIssue));
  await new Promise((resolve) => setTimeout(resolve, 1500));
  mend();
  await until(() => value().freshCountryCode === 'US');
  stop();
  expect([...seen]).not.toContain('locating');
});

test.each([
  ['another country', 39.93, 39.95],
  ['one without the service', 36.61, 36.59],
])('who starts the app with a rough fix from across the border, in %s, stays in theirs', async (_, lat, roughLat) => {
  const home = { lat, lon: 69 };
  phone.position.moveTo(home);
  await startApp();
  await until(async () => (await loadStoredMobileAppContext())?.country_code === 'TJ');
  endOwner();
  useLocationPipelineStore.getState().stop();
  setActiveMobileAppContext(null);

  phone.position.moveTo({ lat: roughLat, lon: 69 });
  phone.position.set({ accuracy: 1500 });
  // In place of the last known fix of a moment ago.
  phone.position.fix();
  openFilter();
  owner = createMobileAppContextOwner();
  const seen = new Set<unknown>();
  owner.value.subscribe(({ locationIssue, context }) => seen.add(locationIssue ?? context?.country_code));
  endOwner = owner.run();
  await new Promise((resolve) => setTimeout(resolve, 1500));
  phone.position.moveTo(home);
  phone.position.set({ accuracy: 8 });
  await until(() => value().resolvedLocation?.accuracy === 8);
  expect([...seen]).toEqual(['locating', 'TJ']);
});

test('a phone without a signal is resolved by itself once a fix comes', async () => {
  await startApp();
  const { rawUpdatedAtMs } = useLocationPipelineStore.getState();
  phone.position.set({ signal: false });
  useLocationPipelineStore.setState({ rawUpdatedAtMs: (rawUpdatedAtMs ?? 0) - 130_000 });
  await refresh();
  expect(value()).toMatchObject({ status: 'blocked', locationIssue: 'unavailable' });
  phone.position.set({ signal: true });
  await until(() => value().status === 'ready');
});

test.each([-600_000, -6000, 130_000])(
  'a fix of the satellites counts on a phone whose clock is %i ms off',
  async (ms) => {
    jest.spyOn(clock, 'now').mockImplementation(() => Date.now() + ms);
    // The session's start comes first in the app.
    await usersAPI.getMe().catch(() => undefined);
    await startApp();
    expect(value()).toMatchObject({ status: 'ready', freshCountryCode: 'US' });
    useLocationPipelineStore.setState({ rawUpdatedAtMs: Date.now() - 125_000 + Math.min(0, ms) });
    expect(countryFix(useLocationPipelineStore.getState(), clock.now(), serverNow())).toBeNull();
  },
);

test('during a ride the app stays in its country', async () => {
  await startApp();
  lockPassengerCountryForActiveRide('ride-1', 'us');
  await moveTo(DUSHANBE);
  expect(await refresh()).toBeNull();
  expect(value()).toMatchObject({ locationIssue: 'context_error', context: { country_code: 'US' } });
  unlockPassengerCountryForActiveRide('another ride');
  expect(await refresh()).toBeNull();
  unlockPassengerCountryForActiveRide('ride-1');
  expect((await refresh())?.country_code).toBe('TJ');
});

/** What the screens are told from now on. */
function watchScreens(): Set<unknown> {
  const seen = new Set<unknown>();
  owner.value.subscribe(({ status, locationIssue }) => seen.add(locationIssue ?? status));
  return seen;
}

test.each([
  ['a dead spot', 'GET /api/mobile/app-context', {}],
  ['one in which the session should be renewed', 'POST /api/auth/mobile/session/resume', { expireTokens: true }],
])('on the road the known country holds until the server has answered, also through %s', async (_, match, session) => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
  const nextVillage = { lat: 30.5, lon: -81.6557 };
  const { monotonic } = clock;
  let laterMs = 0;
  jest.spyOn(clock, 'monotonic').mockImplementation(() => monotonic() + laterMs);
  await startApp();
  const seen = watchScreens();
  laterMs += 121_000;
  service.world.switches.add({ match: 'PATCH /api/users/me/operating-context', ...session });
  service.world.switches.add({ match, refuse: { status: 503 } });
  await moveTo(nextVillage);
  await until(() => value().resolvedLocation?.latitude === nextVillage.lat);
  expect([...seen]).toEqual(['ready']);

  laterMs += 121_000;
  await moveTo(ATLANTIC);
  await until(() => value().locationIssue === 'unsupported');
  expect([...seen]).toEqual(['ready', 'unsupported']);
});

const openFilter = () => render(createElement(LocationPipelineProvider, null, null));

test.each([80, 800])('fixes of %i m tell the country at once, and the first good one the place', async (accuracy) => {
  phone.position.set({ accuracy });
  openFilter();
  await startApp();
  expect(value()).toMatchObject({ freshCountryCode: 'US', resolvedLocation: { accuracy } });
  const returnedAt = Date.now();
  await refresh();
  expect(Date.now() - returnedAt).toBeLessThan(2000);

  const seen = watchScreens();
  const ask = jest.spyOn(mobileAppContextAPI, 'get');
  phone.position.set({ accuracy: 30 });
  await until(() => value().resolvedLocation?.accuracy === 30);
  await new Promise((resolve) => setTimeout(resolve, 2200));
  expect(ask).toHaveBeenCalledTimes(1);
  expect([...seen]).toEqual(['ready']);
});

test.each([8, 80])(
  'after a long time away the next fix is waited for and counts, here one of %i m',
  async (accuracy) => {
    openFilter();
    await startApp();
    phone.position.set({ signal: false });
    const { now, monotonic } = clock;
    const awayMs = 600_000;
    jest.spyOn(clock, 'now').mockImplementation(() => now() + awayMs);
    jest.spyOn(clock, 'monotonic').mockImplementation(() => monotonic() + awayMs);
    service.world.clock.advance(awayMs);
    const seen = watchScreens();
    const asked = refresh();
    await new Promise((resolve) => setTimeout(resolve, 200));
    const otherStreet = { lat: 30.35, lon: -81.6557 };
    phone.position.moveTo(otherStreet);
    phone.position.set({ accuracy, aheadMs: awayMs, signal: true });
    expect((await asked)?.country_code).toBe('US');
    expect(value().resolvedLocation).toMatchObject({ latitude: otherStreet.lat, accuracy });
    expect([...seen]).toEqual(['locating', 'ready']);
  },
);

test('a rough fix across the border moves nobody who was last seen within its radius, but gives no exact place', () => {
  const elPaso = { latitude: 31.7587, longitude: -106.4869, accuracy: 8 };
  const juarez = { latitude: 31.7402, longitude: -106.4869, accuracy: 3000 };
  const seen = { location: elPaso, updatedAtMs: 0, rawLocation: juarez, rawUpdatedAtMs: 600_000, isFallback: false };
  const find = (rawLocation: typeof juarez) => countryFix({ ...seen, rawLocation } as never, 600_000, 600_000);
  expect(find(juarez)).toEqual({ ...elPaso, accuracy: 3000 });
  expect(find({ ...juarez, accuracy: 800 })).toMatchObject({ latitude: juarez.latitude });
});

test('a few wrong fixes far away change nothing, and more of them count', async () => {
  openFilter();
  await startApp();
  const { monotonic } = clock;
  let laterMs = 121_000;
  jest.spyOn(clock, 'monotonic').mockImplementation(() => monotonic() + laterMs);
  const ask = jest.spyOn(mobileAppContextAPI, 'get');
  phone.position.moveTo(ATLANTIC);
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(ask).not.toHaveBeenCalled();
  laterMs += 10_000;
  await until(() => value().locationIssue === 'unsupported');
});

test.each([30, 800])('after a flight a first fix of %i m tells the new country', async (accuracy) => {
  openFilter();
  await startApp();
  phone.position.set({ accuracy });
  phone.position.moveTo(DUSHANBE);
  expect((await refresh())?.country_code).toBe('TJ');
});
