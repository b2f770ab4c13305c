import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { AxiosAdapter, AxiosResponse } from 'axios';
import axios from 'axios';
import type { LocalService } from '../../local_service/server';
import { api } from '../core_api/core_client';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { LANGUAGE_PREFERENCE_KEY } from '../localisation/languages';
import * as mapReadiness from '../map_packs/map_readiness';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import type { PassengerRouteName } from '../navigation/routes';
import { secureStore } from '../platform/secure_store';
import { compileScreens, expectSound } from '../test_kit/android/sound_screen';
import { SCHOOL } from '../test_kit/home_screen';
import { startTestService } from '../test_kit/service';
import { App } from './app';
import { ScreenGuard } from './screen_guard';

const MAYA = '+12695550100';
/** Whoever makes a text or a number of it fails, and no list is one either. */
const HOSTILE = { toString: 1 };
/** So many fields of an answer are hostile at once, spread over it: one by one they would take minutes. */
const AT_ONCE = 12;

type Path = string[];

const entriesOf = (value: unknown) => Object.entries(typeof value === 'object' && value !== null ? value : {});

/** Of a list, its first entry speaks for all. */
const fieldsIn = (value: unknown): Path[] =>
  entriesOf(value)
    .slice(0, Array.isArray(value) ? 1 : undefined)
    .flatMap(([name, field]) => [[name], ...fieldsIn(field).map((path) => [name, ...path])]);

function withHostile(value: unknown, [name, ...rest]: Path): unknown {
  if (name === undefined) return HOSTILE;
  const changed = entriesOf(value).map(([key, field]) => [key, key === name ? withHostile(field, rest) : field]);
  return Array.isArray(value) ? changed.map(([, field]) => field) : Object.fromEntries(changed);
}

/** What the service has said to each request. While `hostile` is set, the app hears that again. */
const answers = new Map<string, unknown>();
let hostile: { request: string; answer: unknown; isRead: boolean } | null = null;
let service: LocalService;

beforeAll(async () => {
  service = await startTestService();
  jest.spyOn(mapReadiness, 'isMapPackGateEnabled').mockReturnValue(false);
  // React reports each error that the guard has caught.
  jest.spyOn(console, 'error').mockImplementation(() => {});
  compileScreens();
  const ask = axios.getAdapter(api.defaults.adapter) as AxiosAdapter;
  api.defaults.adapter = async (config) => {
    const request = `${config.method} ${config.url}`;
    if (hostile && answers.has(request)) {
      const isMeant = hostile.request === request;
      if (isMeant) hostile.isRead = true;
      return { status: 200, config, data: isMeant ? hostile.answer : answers.get(request) } as AxiosResponse;
    }
    const reply = await ask(config);
    answers.set(request, JSON.parse(reply.data));
    return reply;
  };
}, 180_000);
afterAll(() => service.close());

const wait = (ms: number) => act(() => new Promise((waited) => setTimeout(waited, ms)));

const open = (name: PassengerRouteName, params?: object) =>
  act(() => passengerNavigationRef.reset({ index: 0, routes: [{ name, params }] }));

const isLost = () =>
  screen.queryAllByText(/./).length === 0 ||
  screen.UNSAFE_getAllByType(ScreenGuard).some(({ instance }) => instance.state.hasFailed);

/** Opens the screen and confirms what it asks to have confirmed, until `isThere` or for so long. */
async function visit(name: PassengerRouteName, params: object, isThere: () => boolean, limitMs: number): Promise<void> {
  open(name, params);
  for (const end = performance.now() + limitMs; performance.now() < end && !isThere(); await wait(20)) {
    for (const button of screen.queryAllByRole('button', { name: /^Confirm/, disabled: false })) {
      fireEvent.press(button);
    }
  }
}

/** `last` is what the screen asks for when all the rest is there. */
async function expectToStand(name: PassengerRouteName, params: object, last: RegExp): Promise<void> {
  answers.clear();
  await visit(name, params, () => [...answers.keys()].some((request) => last.test(request)), 30_000);
  await expectSound(service.world, name);
  for (const [request, answer] of [...answers]) {
    const fields = fieldsIn(answer);
    const turns = Math.ceil(fields.length / AT_ONCE);
    for (let turn = 0; turn < turns; turn += 1) {
      const paths = fields.filter((_, index) => index % turns === turn);
      const reply = { request, answer: paths.reduce(withHostile, answer), isRead: false };
      open('PlatformRulesScreen');
      hostile = reply;
      // The home screen takes each trip that it is given only once.
      await visit(name, { ...params, prefillNonce: `${request} ${turn}` }, () => reply.isRead, 1500);
      await wait(20);
      expect([name, request, isLost() && paths.map((path) => path.join('.'))]).toEqual([name, request, false]);
      hostile = null;
    }
  }
}

test('no field of an answer takes the menu, the home screen or the ride away', async () => {
  const { operations } = service.world;
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), MAYA, 'rivers');
  await secureStore.setItem(LANGUAGE_PREFERENCE_KEY, 'en');
  render(<App />);
  await wait(1500);

  await expectToStand('Menu', {}, /summary/);
  const trip = { openRoutePreview: true, prefillNonce: 'first', prefillDestination: SCHOOL };
  await expectToStand('RequestRide', trip, /availability/);

  operations.run('rides', { automatic: false });
  const ride = operations.run('add_ride', { phone: MAYA, status: 'in_progress' });
  await expectToStand('ActiveRide', { rideId: (ride as { id: string }).id }, /stops/);
}, 240_000);
