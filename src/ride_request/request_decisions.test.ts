/*
 * Checks the rules that decide whether a ride request may go out, without a service, clock or
 * screen. Each rule gets a plain record and returns a verdict, so most tests start from a neutral
 * record and spread a small change over it; a wrong verdict then points at the changed fields.
 * Together the cases cover the press that creates a ride, replies that arrive too late, the Bonus
 * choice that must be settled first, and the list of the passenger's own drivers.
 */
import {
  buildPassengerRideCreateOperationBinding,
  passengerRideCreateInteractionLocked,
  passengerRideCreateOperationCanCommit,
  passengerRideCreatePrimaryAction,
  type RideCreateRuntime,
} from './create/ride_create_controls';
import { canCommitPassengerSummaryRefresh } from './passenger_summary_scope';
import {
  isPassengerBonusPreviewOutage,
  isPassengerBonusPreviewRefused,
  passengerBonusCreateDecisionReady,
  passengerBonusPreviewResolutionRequired,
} from './payment/bonus_decision';
import {
  stabilizeTrustedDriverOptions,
  trustedDriverErrorCode,
  trustedDriverErrorTranslationKey,
} from './trusted_drivers/trusted_driver_rules';

/**
 * Nothing runs and nothing is stored. Without changes this state must allow a new submission, as
 * the first row below shows.
 */
const idle: RideCreateRuntime & { hasPersistedIntent: boolean } = {
  creatingRide: false,
  inFlight: false,
  intentState: 'NONE',
  createdRideId: null,
  ownershipTransferred: false,
  hasPersistedIntent: false,
};

// The press and the lock are separate answers. A stored intent under state NONE blocks the press
// yet leaves the choices open, while UNKNOWN with a stored intent locks the choices but lets the
// press repeat the pending request, unless one is in flight.
test.each<[Partial<typeof idle>, string, boolean]>([
  [{}, 'SUBMIT_NEW', false],
  [{ intentState: 'HYDRATING' }, 'BLOCKED', true],
  [{ hasPersistedIntent: true }, 'BLOCKED', false],
  [{ intentState: 'UNKNOWN' }, 'BLOCKED', true],
  [{ intentState: 'UNKNOWN', hasPersistedIntent: true }, 'RETRY_PENDING', true],
  [{ intentState: 'UNKNOWN', hasPersistedIntent: true, inFlight: true }, 'BLOCKED', true],
  [{ createdRideId: 'ride' }, 'BLOCKED', true],
])('with %j a press is %s and the choices are locked: %s', (change, action, locked) => {
  expect(passengerRideCreatePrimaryAction({ ...idle, ...change })).toBe(action);
  expect(passengerRideCreateInteractionLocked({ ...idle, ...change })).toBe(locked);
});

test('the outcome of a step counts only for the passenger, country, sign-in and screen that began it', () => {
  const scope = { passengerId: 'maya', countryCode: 'US', authGeneration: 3 };
  const binding = buildPassengerRideCreateOperationBinding({ lifecycleGeneration: 1, scope, intentKey: 'key' });
  const now = { binding, lifecycleGeneration: 1, scope };
  expect(passengerRideCreateOperationCanCommit(now)).toBe(true);
  // One difference is enough to drop the outcome. A missing scope counts as a difference too, so a
  // step that ends after sign-out commits nothing.
  const changes = [
    { lifecycleGeneration: 2 },
    { scope: null },
    { scope: { ...scope, passengerId: 'noah' } },
    { scope: { ...scope, countryCode: 'TJ' } },
    { scope: { ...scope, authGeneration: 4 } },
  ];
  for (const change of changes) expect(passengerRideCreateOperationCanCommit({ ...now, ...change })).toBe(false);
});

test('a summary is taken only from the latest question, and only if it is the passenger’s own', () => {
  // The padded id in the reply must still match, so ids are compared without the spaces around
  // them.
  const reply = {
    requestEpoch: 2,
    currentEpoch: 2,
    expectedPassengerId: 'maya',
    responsePassengerId: ' maya ',
    expectedSignIn: 3,
    currentSignIn: 3,
    expectedScopeKey: 'scope',
    currentScopeKey: 'scope',
  };
  expect(canCommitPassengerSummaryRefresh(reply)).toBe(true);
  const changes = [
    { currentEpoch: 3 },
    { responsePassengerId: 'noah' },
    { currentSignIn: 4 },
    { currentScopeKey: 'another' },
  ];
  for (const change of changes) expect(canCommitPassengerSummaryRefresh({ ...reply, ...change })).toBe(false);
});

/**
 * Bonus is possible for this passenger, but no preview has come and the switch is untouched.
 */
const undecided = {
  paymentMethodSelected: true,
  bonusSelected: false,
  bonusSelectionTouched: false,
  passengerCapability: 'ELIGIBLE' as 'ELIGIBLE' | 'INELIGIBLE' | 'UNKNOWN',
  previewReady: false,
  previewUnavailable: false,
  previewCanUseBonus: false,
};

// What holds the ride back is an open question, not a refusal as such. A preview that says no
// blocks until the passenger has dealt with it, and an outage blocks only a passenger who chose
// Bonus.
test.each<[string, Partial<typeof undecided>, boolean]>([
  ['not yet known', { passengerCapability: 'UNKNOWN' }, false],
  ['not for this passenger', { passengerCapability: 'INELIGIBLE' }, true],
  ['switched off', { bonusSelectionTouched: true }, true],
  ['refused and not yet waived', { previewReady: true }, false],
  ['chosen and granted', { previewReady: true, previewCanUseBonus: true, bonusSelected: true }, true],
  ['out of order', { previewUnavailable: true }, true],
  ['chosen and out of order', { previewUnavailable: true, bonusSelected: true }, false],
])('Bonus that is %s lets the ride go or not', (_, change, ready) => {
  const choice = { ...undecided, ...change };
  // The first rule's answer is an input of the second, so both must see the same choice.
  const previewResolutionRequired = passengerBonusPreviewResolutionRequired(choice);
  expect(passengerBonusCreateDecisionReady({ ...choice, previewResolutionRequired })).toBe(ready);
});

test('only a lost sign-in keeps a failed Bonus preview in the way, and only a refusal drops the choice', () => {
  // Null stands for a failure without an HTTP status. The two groups overlap: 400, 403 and 409 let
  // the ride go on and also drop the choice, while 408, 425, 429, 503 and null let it go on with
  // the choice kept.
  const statuses = [null, 400, 401, 403, 408, 409, 425, 429, 503];
  expect(statuses.filter((status) => !isPassengerBonusPreviewOutage({ status }))).toEqual([401]);
  expect(statuses.filter((status) => isPassengerBonusPreviewRefused({ status }))).toEqual([400, 403, 409]);
});

test('own drivers keep their places on screen, and new ones follow', () => {
  const options = (ids: string) => [...ids].map((relationship_id) => ({ relationship_id }));
  // E is gone from the new list, B and A keep their old order although the new list has A first,
  // and the newcomers follow as C, D even though D arrives before C.
  expect(stabilizeTrustedDriverOptions(options('EBA'), options('DACB'))).toEqual(options('BACD'));
});

// Codes match whatever their case. In the second row error_code wins over a detail text that would
// point elsewhere, and a failure that is undefined still gets a text.
test.each([
  [{ response: { data: { detail: { code: 'Pickup_Location_Proof_Stale' } } } }, 'error.context_changed'],
  [{ response: { data: { error_code: 'options_stale', detail: 'verification' } } }, 'error.refresh_required'],
  [new Error('Network Error'), 'error.try_again'],
  [undefined, 'personal_offers_unavailable'],
])('the failure %j of an offer reads "%s"', (failure, text) => {
  expect(trustedDriverErrorTranslationKey(trustedDriverErrorCode(failure))).toBe(`trusted_driver.${text}`);
});
