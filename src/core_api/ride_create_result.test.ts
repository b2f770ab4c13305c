import {
  isDefinitiveUnobservedRideCreateRejection,
  parseCoreRideCreateResult,
  reconcilePassengerRideCreateResult,
} from './ride_create_result';

const created = {
  result: 'CREATED',
  ride_id: '11111111-0000-4000-8000-000000000000',
  ride_status: 'matching',
  dispatch_type: 'single_offer',
  ride_type: ' xl ',
  country_code: 'tj',
  payment_method: 'cash',
  request_hash: 'A'.repeat(64),
};
const terminal = { result: 'TERMINAL_REQUIRES_NEW_KEY', error_code: 'active_ride_exists', retry_same_key_only: false };
const unknown = { result: 'UNKNOWN', reason: 'RIDE_CREATE_REQUEST_NOT_OBSERVED', retry_same_key_only: true };

const intent = {
  owner_passenger_id: 'p1',
  country_code: 'TJ',
  auth_generation: 3,
  payment_method: 'cash',
  ride_type: 'XL',
  dispatch_type: 'single_offer',
};
const scope = { passengerId: 'p1', countryCode: 'TJ', authGeneration: 3 };

test.each([
  ['a dispatch type with a capital', { ...created, dispatch_type: 'Single_offer' }],
  ['a method that nobody can choose', { ...created, payment_method: 'card' }],
  ['no hash', { ...created, request_hash: undefined }],
  ['a final answer that invites the same key', { ...terminal, retry_same_key_only: true }],
  ['an open answer that invites a new key', { ...unknown, retry_same_key_only: false }],
  ['a reason of two characters', { ...unknown, reason: 'NO' }],
  ['a result nobody knows', { ...created, result: 'created' }],
])('a reply with %s is refused', (_, reply) => {
  expect(parseCoreRideCreateResult(reply)).toBeNull();
});

test.each([
  ['a ride as ordered', created, {}, { status: 'CREATED', rideType: 'XL' }],
  [
    'a ride on other terms',
    { ...created, payment_method: 'phone_transfer' },
    {},
    { status: 'UNKNOWN', reason: 'RIDE_CREATE_RESULT_SCOPE_MISMATCH' },
  ],
  [
    'a ride in another country',
    { ...created, country_code: 'GE' },
    {},
    { status: 'UNKNOWN', reason: 'RIDE_CREATE_RESULT_SCOPE_MISMATCH' },
  ],
  [
    'a ride of another class',
    { ...created, ride_type: 'PREMIUM' },
    {},
    { status: 'UNKNOWN', reason: 'RIDE_CREATE_RESULT_SCOPE_MISMATCH' },
  ],
  [
    'a ride with another dispatch',
    { ...created, dispatch_type: 'reservation' },
    {},
    { status: 'UNKNOWN', reason: 'RIDE_CREATE_RESULT_SCOPE_MISMATCH' },
  ],
  [
    "another person's ride",
    created,
    { passengerId: 'p2' },
    { status: 'UNKNOWN', reason: 'RIDE_CREATE_RUNTIME_SCOPE_CHANGED' },
  ],
  ['a refusal', terminal, {}, { status: 'TERMINAL_REQUIRES_NEW_KEY', errorCode: 'active_ride_exists' }],
  ['no trace', unknown, {}, { status: 'UNKNOWN', reason: unknown.reason }],
  [
    'a refusal for somebody who has signed in anew',
    terminal,
    { authGeneration: 4 },
    { status: 'UNKNOWN', reason: 'RIDE_CREATE_RUNTIME_SCOPE_CHANGED' },
  ],
])('%s is reconciled with what was asked for', (_, reply, changed, outcome) => {
  const result = parseCoreRideCreateResult(reply);
  if (!result) throw new Error('not parsed');
  expect(reconcilePassengerRideCreateResult({ intent, scope: { ...scope, ...changed }, result })).toMatchObject(
    outcome,
  );
});

test('only a definite refusal of a request that left no trace closes its intent', () => {
  const closes = (responseStatus: unknown) =>
    isDefinitiveUnobservedRideCreateRejection({ reconciliationReason: unknown.reason, responseStatus });
  expect([400, 409, 422].map(closes)).toEqual([true, true, true]);
  expect([408, 425, 429, 500, undefined].map(closes)).toEqual([false, false, false, false, false]);
  const pending = { reconciliationReason: 'RIDE_CREATE_IN_PROGRESS', responseStatus: 409 };
  expect(isDefinitiveUnobservedRideCreateRejection(pending)).toBe(false);
});
