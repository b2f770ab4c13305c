/*
 * Checks which stack the app opens with and whether the kept one is to be deleted. Each case
 * builds a file as the app would write it, spoils or ages it where needed, reads it back at a
 * fixed time and passes the result to `chooseFirstScreen`. The last test asks the rule for keeping
 * a stack directly.
 */
import {
  isPersistablePassengerNavigationState,
  type PassengerNavigationState,
  readPassengerNavigationRecord,
  writePassengerNavigationRecord,
} from '../../navigation/navigation_state';
import { chooseFirstScreen } from './first_screen';

const now = Date.parse('2026-05-04T10:00:00Z');
const hour = 3_600_000;
/**
 * The last name is the route on top: `stack('RequestRide', 'Menu')` has index 1.
 */
const stack = (...names: string[]): PassengerNavigationState => ({
  index: names.length - 1,
  routes: names.map((name) => ({ name })),
});
const menu = stack('RequestRide', 'Menu');
const ride = stack('ActiveRide');
const offer = stack('TrustedDriverFlowScreen');
/**
 * Written as if `age` milliseconds before `now`. Six hours are 21,600,000, so the two cases around
 * that limit are 21,599,000 and 21,601,000 old.
 */
const saved = (state: PassengerNavigationState, age = 0) => writePassengerNavigationRecord(state, now - age);

// Each row holds the case's name, what the start finds, the expected stack and whether the kept
// one is forgotten. An unusable file gives null but isn't marked for deletion here.
test.each([
  ['no session', { session: 'signed_out' }, null, true],
  ['a session that could not be asked for', { session: 'failed' }, null, false],
  ['a running ride before the kept stack', { ride, file: saved(menu) }, ride, true],
  ["a trusted driver's open offer", { ride: offer }, offer, true],
  ['a kept stack', { file: saved(menu) }, menu, false],
  ['a kept stack of nearly six hours', { file: saved(menu, 6 * hour - 1000) }, menu, false],
  ['a kept stack of more than six hours', { file: saved(menu, 6 * hour + 1000) }, null, false],
  ['a kept stack with an unknown route', { file: saved(stack('Home', 'PlatformRulesScreen')) }, null, false],
  ['a kept stack that ends at the sign-in', { file: saved(stack('Home', 'AccountAccess')) }, null, false],
  ['a kept stack without routes', { file: saved({ routes: [] }) }, null, false],
  ['a broken file', { file: saved(menu).slice(0, 40) }, null, false],
  ['the file of another version', { file: saved(menu).replace('_v1', '_v2') }, null, false],
  ['a time written as text', { file: saved(menu).replace(/"savedAt":(\d+)/, '"savedAt":"$1"') }, menu, false],
] as const)('the app opens with %s', (_, start, state, forgetSavedStack) => {
  // A row names just what differs from a signed-in start without a ride or a file.
  const {
    session = 'signed_in',
    ride: runningRide = null,
    file = null,
  } = start as {
    session?: 'signed_in' | 'signed_out' | 'failed';
    ride?: PassengerNavigationState;
    file?: string;
  };
  const savedStack = file === null ? null : readPassengerNavigationRecord(file, now);
  expect(chooseFirstScreen({ session, runningRide, savedStack })).toEqual({ state, forgetSavedStack });
});

test('a stack is judged by every route in it and by the one on top', () => {
  // The outer stack has no index and the tested route lies one level down, so a check of the top
  // level alone would miss it.
  const nested = (name: string): PassengerNavigationState => ({ routes: [{ name: 'Home', state: stack(name) }] });
  expect(isPersistablePassengerNavigationState(nested('Menu'))).toBe(true);
  expect(isPersistablePassengerNavigationState(nested('Login'))).toBe(false);
  expect(isPersistablePassengerNavigationState(nested('CustomerKelvo'))).toBe(false);
  // Index 7 points past the two routes; such a stack is refused, not read as ending at `Home`.
  expect(isPersistablePassengerNavigationState({ index: 7, routes: [{ name: 'Home' }, { name: 'Login' }] })).toBe(
    false,
  );
});
