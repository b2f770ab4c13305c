/*
 * Runs the entry decision against stubbed reads while the token and sign-in generation come from
 * the real core client, so a stub can change the session in the middle of a read. Each table row
 * overrides a few of the passing defaults and names the expected outcome. Fake timers let the
 * reads that never settle run into their time limits without real waiting.
 */
import { raiseSignInGeneration, setAccessToken } from '../core_client';
import type { CurrentUser } from '../endpoints/users_api';
import { PassengerSessionRecoveryError } from './mobile_session';
import { type PassengerSessionEntryOptions, resolvePassengerSessionEntry } from './session_entry';

const user = { id: 'p1', full_name: 'Maya Rivers', phone: '+12695550100' } as CurrentUser;
const never = () => new Promise<never>(() => {});
const refused = async () => {
  throw Object.assign(new Error(), { response: { status: 403 } });
};
/**
 * Carries no response status, so it counts as retryable, where the 403 above counts as
 * unavailable.
 */
const lost = async () => {
  throw new Error('Network Error');
};

/**
 * Moves the sign-in generation before the read answers but leaves the token set, which is why
 * these cases end as retryable and not unavailable.
 */
const signInMeanwhile =
  <T>(answer: T) =>
  async () => {
    raiseSignInGeneration();
    return answer;
  };
const onProfile = jest.fn();
const entry = (options: Partial<PassengerSessionEntryOptions> = {}) =>
  resolvePassengerSessionEntry({
    productContext: 'PASSENGER',
    restoreSession: async () => 'token',
    getProfile: async () => user,
    getActiveRide: async () => null,
    refreshContext: async () => null,
    isCancelled: () => false,
    onProfile,
    ...options,
  });

beforeEach(() => {
  jest.useFakeTimers();
  // The row that ends the session leaves a null token behind, so each case needs its own.
  setAccessToken('token');
});
afterEach(() => jest.useRealTimers());

test.each<[string, Partial<PassengerSessionEntryOptions>, object]>([
  ['everything in place', {}, { kind: 'home', passengerId: 'p1' }],
  ['no session', { restoreSession: async () => null, getProfile: lost }, { kind: 'registration' }],
  ['a user without a name', { getProfile: async () => ({ ...user, full_name: '' }) }, { kind: 'profile' }],
  [
    'a buyer without a name',
    { productContext: 'BUYER', getProfile: async () => ({ ...user, full_name: '' }), refreshContext: lost },
    { kind: 'home', passengerId: 'p1' },
  ],
  ['a running ride', { getActiveRide: async () => ({ id: 7 }) }, { kind: 'ride', rideId: '7', passengerId: 'p1' }],
  ['a ride read that is refused', { getActiveRide: refused }, { kind: 'unavailable' }],
  ['a ride read that takes too long', { getActiveRide: never }, { kind: 'home', passengerId: 'p1' }],
  ['a profile read that takes too long', { getProfile: never }, { kind: 'retryable' }],
  ['a context that can not be refreshed', { refreshContext: lost }, { kind: 'retryable' }],
  [
    'a session that can not be resumed',
    { restoreSession: () => Promise.reject(new PassengerSessionRecoveryError('unavailable')) },
    { kind: 'unavailable' },
  ],
  [
    'a token renewed by the ride read',
    {
      async getActiveRide() {
        // A new token without a new sign-in is still the same person, so the ride stands.
        setAccessToken('renewed');
        return { id: 7 };
      },
    },
    { kind: 'ride', rideId: '7', passengerId: 'p1' },
  ],
  ['a sign-in during the ride read', { getActiveRide: signInMeanwhile({ id: 7 }) }, { kind: 'retryable' }],
  ['a sign-in while the context is refreshed', { refreshContext: signInMeanwhile(null) }, { kind: 'retryable' }],
  [
    'a session that another request has ended',
    {
      async refreshContext() {
        setAccessToken(null);
      },
    },
    { kind: 'unavailable' },
  ],
  ['a screen that has gone', { isCancelled: () => true }, { kind: 'cancelled' }],
])('%s', async (_, options, expected) => {
  // Not awaited yet: with fake timers, a read that never settles would block before the clock
  // could move.
  const resolved = entry(options);
  // Passes both the 3500 ms ride limit and the 4000 ms profile limit.
  await jest.advanceTimersByTimeAsync(4000);
  // toEqual ignores undefined properties, so the ride rows can omit rideType.
  expect(await resolved).toEqual(expected);
});

test('the profile of whoever was signed in before is given to nobody', async () => {
  onProfile.mockClear();
  expect(await entry({ getProfile: signInMeanwhile(user) })).toEqual({ kind: 'retryable' });
  expect(onProfile).not.toHaveBeenCalled();
});
