/*
 * Runs the fare change operations against a mocked HTTP client and checks what they send, which
 * replies they accept and with which code they refuse the rest. The samples build on one another:
 * one quote and one payment split feed the class change, the route change and the continuation, so
 * a changed number has to be followed through all of them. A test that sends a request sets the
 * reply first and then starts the operation.
 */
import { api } from '../core_client';
import { fareChangeOperations } from './fare_change_api';
import { getPassengerFareReconsentErrorDetail } from './fare_change_failure';
import type { PassengerPreparedFareReceipt } from './fare_identity';

// Jest lifts this call above the imports, so the operations load the mocked client. The fixed
// `uuidv4` makes a generated idempotency key predictable.
jest.mock('../core_client', () => ({ api: { get: jest.fn(), post: jest.fn() }, uuidv4: () => 'fresh-key' }));
const post = jest.mocked(api.post);
const get = jest.mocked(api.get);

const id = (digit: string) => `${digit.repeat(8)}-0000-4000-8000-000000000000`;
const hash = (digit: string) => digit.repeat(64);
const rideId = id('1');

const proposedQuote = {
  snapshot_id: id('2'),
  quote_hash: hash('a'),
  economic_terms_hash: hash('b'),
  total_exact: '21.50',
  currency_code: 'GEL',
  expires_at: '2026-03-01T10:02:00Z',
};

/** 14.00 + 2 net units at 0.5 before; 20.49 + 3 net units at 0.335 (1.005, so 1.01) after. */
const payment = {
  payment_method: 'cash',
  payment_id: id('3'),
  currency_code: 'GEL',
  previous_amount_exact: '14.00',
  next_amount_exact: '20.49',
  previous_bonus_units_exact: '2.5',
  next_bonus_units_exact: '3',
  previous_bonus_platform_fee_units_exact: '0.5',
  next_bonus_platform_fee_units_exact: '0',
  bonus_unit_code: 'BONUS',
  previous_bonus_fiat_contribution_exact: '1.00',
  next_bonus_fiat_contribution_exact: '1.01',
  previous_bonus_conversion_rate: '0.5',
  next_bonus_conversion_rate: '0.335',
  previous_bonus_conversion_revision: 'rates-1',
  next_bonus_conversion_revision: 'rates-2',
  previous_bonus_hold_id: id('4'),
  next_bonus_hold_id: id('5'),
  previous_bonus_composition_revision: 'split-1',
  next_bonus_composition_revision: 'split-2',
  non_bonus_delta_exact: '6.49',
  bonus_mode: 'REPLACED_PRE_LOCK',
};

const receipt: PassengerPreparedFareReceipt = {
  status: 'PREPARED',
  ride_id: rideId,
  expected_version: 4,
  prepared_receipt_id: id('6'),
  prepared_receipt_hash: hash('c'),
  proposed_quote: proposedQuote,
};

/**
 * The old total 15 is 14.00 + 1.00 from `payment`, and the new 21.50 is 20.49 + 1.01. Both sums
 * have to hold for the reply to pass.
 */
const classRebind = {
  ...receipt,
  requested_ride_type: 'XL',
  previous_quote: { snapshot_id: id('7'), quote_hash: hash('d'), total_exact: '15', currency_code: 'GEL' },
  payment_composition: payment,
};

/**
 * After the lock the bonus side stays as it was, so each `previous_bonus` value is copied to its
 * `next_bonus` name. The contribution is then 1.00 on both sides, which puts the new amount at
 * 21.50 − 1.00 = 20.50 and the difference at 20.50 − 14.00 = 6.50.
 */
const frozenPayment = {
  ...payment,
  ...Object.fromEntries(
    Object.entries(payment)
      .filter(([name]) => name.startsWith('previous_bonus'))
      .map(([name, value]) => [name.replace('previous', 'next'), value]),
  ),
  next_amount_exact: '20.50',
  non_bonus_delta_exact: '6.50',
  bonus_mode: 'FROZEN_POST_LOCK',
};
const emptyPoint = { stop_id: null, label: null, address: null, latitude: null, longitude: null };
/**
 * An added stop fills `subject` and leaves `destination` empty. The projection holds coordinates
 * as text, whereas the request below passes 41.7 and 44.8 as numbers.
 */
const routeQuote = {
  ...receipt,
  mutation_type: 'ADD_STOP',
  mutation_hash: hash('e'),
  route_hash: hash('f'),
  mutation_projection: {
    schema: 'passenger_route_mutation_projection_v1',
    mutation_type: 'ADD_STOP',
    subject: { ...emptyPoint, latitude: '41.7', longitude: '44.8' },
    destination: emptyPoint,
  },
  previous_quote: classRebind.previous_quote,
  payment_composition: frozenPayment,
};

/**
 * The receipt and quote as a later reply repeats them, flat and partly under other names: the
 * quote's `total_exact` is `accepted_total_exact` here.
 */
const echo = {
  ride_id: rideId,
  expected_version: 4,
  prepared_receipt_id: receipt.prepared_receipt_id,
  prepared_receipt_hash: receipt.prepared_receipt_hash,
  quote_snapshot_id: proposedQuote.snapshot_id,
  quote_hash: proposedQuote.quote_hash,
  economic_terms_hash: proposedQuote.economic_terms_hash,
  accepted_total_exact: proposedQuote.total_exact,
  currency_code: 'GEL',
};
/**
 * Nothing is settled yet, so the result fields are null. They have to be present: the status table
 * below refuses an undefined `resulting_version`.
 */
const open = {
  ...echo,
  status: 'PREPARED',
  payment_adjustment_status: null,
  resulting_version: null,
  terminal_receipt_id: null,
  terminal_receipt_hash: null,
  reason_code: null,
  safe_next: 'WAIT_FOR_RECONCILIATION',
};
/**
 * A completed change has a terminal receipt and a version above the 4 it started from, but no
 * reason.
 */
const executed = {
  ...echo,
  status: 'EXECUTED',
  payment_adjustment_status: 'SUCCEEDED',
  resulting_version: 5,
  terminal_receipt_id: id('8'),
  terminal_receipt_hash: hash('9'),
  reason_code: null,
};
const declined = {
  ...executed,
  status: 'DECLINED',
  payment_adjustment_status: 'NOT_REQUIRED',
  resulting_version: null,
  reason_code: 'PASSENGER_DECLINED',
};

/**
 * Serves both as a prepare reply and as a status reply, hence the expiry both at the top and
 * inside `proposed_quote`. It passes with 21.5 beside 21.50 and 15.00 beside 15, because these
 * amounts are compared by value.
 */
const continuation = {
  ...open,
  proposed_quote_snapshot_id: proposedQuote.snapshot_id,
  proposed_quote_hash: proposedQuote.quote_hash,
  expires_at: proposedQuote.expires_at,
  option_kind: 'CUSTOM',
  uplift_percent: '43.3',
  custom_total_exact: '21.5',
  current_total_exact: '15.00',
  previous_total_exact: '15',
  proposed_total_exact: '21.50',
  previous_quote: classRebind.previous_quote,
  proposed_quote: proposedQuote,
  payment_composition: payment,
};

const rebindKind = { type: 'RIDE_TYPE_REBIND', requested_ride_type: 'XL' } as const;
/**
 * A function, not a promise, so that the request starts after `answer` has set the reply.
 */
const prepareRebind = () =>
  fareChangeOperations.prepareRetryDispatchFare({
    rideId,
    expectedVersion: 4,
    rideType: 'XL',
    idempotencyKey: id('9'),
  });
const prepareRoute = () =>
  fareChangeOperations.prepareRouteQuote({
    rideId,
    expectedVersion: 4,
    mutationType: 'ADD_STOP',
    mutation: { lat: 41.7, lon: 44.8, address: null, label: 'Passenger stop' },
  });
const prepareCustom = () =>
  fareChangeOperations.prepareDispatchContinuation({
    rideId,
    expectedVersion: 4,
    optionKind: 'CUSTOM',
    customTotalExact: '21.50',
  });
const execute = () => fareChangeOperations.executeRetryDispatchFare({ rideId, expectedVersion: 4, prepared: receipt });

/**
 * Sets both verbs, so a test does not depend on which one an operation uses. The reply stays until
 * the next call, because `clearAllMocks` clears recorded calls and leaves the implementations.
 */
const answer = (data: unknown) => {
  post.mockResolvedValue({ data });
  get.mockResolvedValue({ data });
};
/**
 * Turns an outcome into a comparable word: 'passed', or the code of the failure. A failure without
 * a readable code gives undefined, which equals none of the expected values.
 */
const codeOf = (operation: Promise<unknown>) =>
  operation.then(
    () => 'passed',
    (failure) => getPassengerFareReconsentErrorDetail(failure)?.code,
  );

beforeEach(() => jest.clearAllMocks());

test('prepared changes that add up reach the caller', async () => {
  answer(classRebind);
  await expect(prepareRebind()).resolves.toBe(classRebind);
  expect(post).toHaveBeenCalledWith(
    `/rides/${rideId}/retry-dispatch/prepare`,
    { expected_version: 4, ride_type: 'XL' },
    { headers: { 'Idempotency-Key': id('9') } },
  );
  answer(routeQuote);
  await expect(prepareRoute()).resolves.toBe(routeQuote);
  answer(continuation);
  // The continuation is rebuilt from its flat reply, so it is compared by content, whereas the
  // other two come back as the same object.
  await expect(prepareCustom()).resolves.toMatchObject({
    ...receipt,
    option_kind: 'CUSTOM',
    custom_total_exact: '21.5',
  });
});

// Each row breaks one field of a split that otherwise adds up. 14.01 + 1.00 misses the old total
// 15; (2.5 − 0.5) × 0.5 is 1.00, not 1.01; 3 × 0.335 rounds to 1.01, not 1.00; 20.49 − 14.00 is
// 6.49, not 6.50; a fee of 4 exceeds the 3 units.
test.each([
  ['previous_amount_exact', '14.01'],
  ['next_amount_exact', '20.48'],
  ['previous_bonus_fiat_contribution_exact', '1.01'],
  ['next_bonus_fiat_contribution_exact', '1.00'],
  ['non_bonus_delta_exact', '6.50'],
  ['next_bonus_platform_fee_units_exact', '4'],
  ['next_bonus_hold_id', null],
  ['currency_code', 'USD'],
  ['bonus_mode', 'FROZEN_POST_LOCK'],
  ['payment_method', 'barter'],
  ['next_bonus_conversion_revision', undefined],
])('a composition with %s %p is refused', async (field, value) => {
  const wrong = { ...payment, [field]: value };
  answer({ ...classRebind, payment_composition: wrong });
  expect(await codeOf(prepareRebind())).toBe('fare_reconsent_payment_composition_mismatch');
  answer({ ...continuation, payment_composition: wrong });
  expect(await codeOf(prepareCustom())).toBe('dispatch_continuation_payment_composition_mismatch');
});

test.each<[string, object, () => Promise<unknown>, string]>([
  ['no body', {}, prepareRebind, 'fare_reconsent_quote_identity_mismatch'],
  ['another ride', { ...classRebind, ride_id: id('a') }, prepareRebind, 'fare_reconsent_prepared_identity_mismatch'],
  [
    'a later version',
    { ...classRebind, expected_version: 5 },
    prepareRebind,
    'fare_reconsent_prepared_identity_mismatch',
  ],
  [
    'another class',
    { ...classRebind, requested_ride_type: 'PREMIUM' },
    prepareRebind,
    'fare_reconsent_requested_ride_type_mismatch',
  ],
  [
    'a split that leaves out part of the new price',
    { ...classRebind, payment_composition: { ...payment, next_amount_exact: '10.49', non_bonus_delta_exact: '-3.51' } },
    prepareRebind,
    'fare_reconsent_payment_composition_mismatch',
  ],
  [
    'a new price in another currency',
    { ...classRebind, proposed_quote: { ...proposedQuote, currency_code: 'USD' } },
    prepareRebind,
    'fare_reconsent_payment_composition_mismatch',
  ],
  [
    'a pilot who pays',
    {
      ...classRebind,
      payment_composition: {
        ...payment,
        pilot: {
          schema: 'pilot_successor_composition_v2',
          admission_intent_id: id('b'),
          policy_revision_id: id('c'),
          passenger_fiat: '0',
          non_bonus_payer: 'ORVA',
        },
      },
    },
    prepareRebind,
    'pilot_successor_composition_mismatch',
  ],
  [
    'a bonus hold that moved after the lock',
    { ...routeQuote, payment_composition: { ...frozenPayment, next_bonus_hold_id: id('d') } },
    prepareRoute,
    'fare_reconsent_payment_composition_mismatch',
  ],
  [
    'the route of another ride',
    { ...routeQuote, ride_id: id('a') },
    prepareRoute,
    'fare_reconsent_prepared_identity_mismatch',
  ],
  [
    'a stop that moves the destination too',
    {
      ...routeQuote,
      mutation_projection: {
        ...routeQuote.mutation_projection,
        destination: { ...emptyPoint, latitude: '41.8', longitude: '44.9' },
      },
    },
    prepareRoute,
    'fare_reconsent_route_identity_mismatch',
  ],
  [
    'a stop beyond the pole',
    {
      ...routeQuote,
      mutation_projection: {
        ...routeQuote.mutation_projection,
        subject: { ...emptyPoint, latitude: '90.000001', longitude: '0' },
      },
    },
    prepareRoute,
    'fare_reconsent_route_identity_mismatch',
  ],
  [
    'a custom total that was not chosen',
    { ...continuation, custom_total_exact: '21.49' },
    prepareCustom,
    'dispatch_continuation_choice_mismatch',
  ],
  [
    'another custom total throughout',
    { ...continuation, custom_total_exact: '25.00', proposed_total_exact: '25.00' },
    prepareCustom,
    'dispatch_continuation_choice_mismatch',
  ],
  [
    'a price above the custom total',
    { ...continuation, proposed_total_exact: '25.00' },
    prepareCustom,
    'dispatch_continuation_choice_mismatch',
  ],
  [
    'another option',
    { ...continuation, option_kind: 'CONTINUE_CURRENT' },
    prepareCustom,
    'dispatch_continuation_choice_mismatch',
  ],
])('a prepare reply with %s is refused', async (_name, reply, prepare, code) => {
  answer(reply);
  expect(await codeOf(prepare())).toBe(code);
});

test('consent names the quote that was shown and only a matching outcome counts', async () => {
  answer(executed);
  await expect(execute()).resolves.toBe(executed);
  // The accepted fields repeat the quote of the receipt, and the total goes out as the same text,
  // 21.50.
  expect(post).toHaveBeenCalledWith(
    `/rides/${rideId}/retry-dispatch/execute`,
    {
      expected_version: 4,
      prepared_receipt_id: receipt.prepared_receipt_id,
      prepared_receipt_hash: receipt.prepared_receipt_hash,
      accepted_quote_snapshot_id: proposedQuote.snapshot_id,
      accepted_quote_hash: proposedQuote.quote_hash,
      accepted_economic_terms_hash: proposedQuote.economic_terms_hash,
      accepted_total_exact: '21.50',
      currency_code: 'GEL',
    },
    { headers: { 'Idempotency-Key': 'fresh-key' } },
  );
  // A payment still pending is no outcome that `execute` may return.
  answer({ ...open, status: 'PAYMENT_PENDING', payment_adjustment_status: 'PAYMENT_PENDING' });
  expect(await codeOf(execute())).toBe('fare_reconsent_terminal_identity_mismatch');
  // Earlier calls are forgotten here, so the last line shows that a receipt for version 4 is
  // refused for version 5 before a request is sent.
  post.mockClear();
  const stale = fareChangeOperations.executeRetryDispatchFare({ rideId, expectedVersion: 5, prepared: receipt });
  expect(await codeOf(stale)).toBe('fare_reconsent_prepared_identity_mismatch');
  expect(post).not.toHaveBeenCalled();
});

// Status and payment status have to fit together, as do the result fields. The echo is compared as
// text: 21.5 is refused for 21.50, and so is a hash in capitals. A resulting version equal to the
// expected 4 is refused as well.
test.each<[boolean, object]>([
  [true, executed],
  [true, { ...executed, status: 'ACCEPTED', payment_adjustment_status: 'NOT_REQUIRED' }],
  [true, declined],
  [true, { ...declined, status: 'FAILED', payment_adjustment_status: 'FAILED', reason_code: 'CARD_REFUSED' }],
  [true, { ...declined, status: 'EXPIRED', payment_adjustment_status: 'EXPIRED', reason_code: 'PREPARED_EXPIRED' }],
  [false, { ...executed, resulting_version: 4 }],
  [false, { ...executed, payment_adjustment_status: 'FAILED' }],
  [false, { ...executed, terminal_receipt_hash: null }],
  [false, { ...executed, accepted_total_exact: '21.5' }],
  [false, { ...executed, quote_hash: hash('A') }],
  [false, { ...executed, ride_id: id('a') }],
  [false, { ...executed, expected_version: 3 }],
  [false, { ...executed, prepared_receipt_id: id('a') }],
  [false, { ...executed, currency_code: 'USD' }],
  [false, { ...executed, status: 'DONE' }],
  [false, { ...declined, payment_adjustment_status: 'SUCCEEDED' }],
  [false, { ...declined, resulting_version: 5 }],
  [false, { ...declined, status: 'FAILED', payment_adjustment_status: 'SUCCEEDED', reason_code: 'CARD_REFUSED' }],
  [false, { ...declined, status: 'EXPIRED', payment_adjustment_status: 'SUCCEEDED', reason_code: 'PREPARED_EXPIRED' }],
  [false, { ...open, payment_adjustment_status: 'PAYMENT_PENDING' }],
  [false, { ...declined, status: 'FAILED', payment_adjustment_status: 'FAILED', reason_code: null }],
  [false, { ...open, safe_next: 'PREPARE_AGAIN' }],
  [false, { ...open, resulting_version: undefined }],
])('a status read passes: %p (case %#)', async (passes, reply) => {
  answer(reply);
  const read = fareChangeOperations.getFareReconsentStatus({ rideId, prepared: receipt, kind: rebindKind });
  expect(await codeOf(read)).toBe(passes ? 'passed' : 'fare_reconsent_terminal_identity_mismatch');
});

test('an open receipt must still carry the quote on file', async () => {
  const status = { ...classRebind, ...open, previous_quote: classRebind.previous_quote };
  const read = () => fareChangeOperations.getFareReconsentStatus({ rideId, prepared: receipt, kind: rebindKind });
  answer(status);
  await expect(read()).resolves.toBe(status);
  // The flat echo still matches; the later expiry inside the quote is enough to refuse the reply.
  answer({ ...status, proposed_quote: { ...proposedQuote, expires_at: '2026-03-01T10:03:00Z' } });
  expect(await codeOf(read())).toBe('fare_reconsent_quote_identity_mismatch');
});

/**
 * The lookup reply repeats the question. Its family CLASS_REBIND answers to the kind
 * RIDE_TYPE_REBIND in the call.
 */
const asked = { ride_id: rideId, expected_version: 4, action_family: 'CLASS_REBIND', prepare_idempotency_key: id('9') };
const lookupCode = 'fare_reconsent_prepare_lookup_identity_mismatch';
// ABSENT goes with preparing again and IN_PROGRESS with waiting; a crossed pair is refused. A
// reply that carries a receipt is also checked for its content: a route hash does not belong to a
// class change, and 20.48 + 1.01 = 21.49 misses 21.50.
test.each<[string, object]>([
  ['passed', { ...asked, status: 'ABSENT', safe_next: 'PREPARE_AGAIN' }],
  ['passed', { ...asked, status: 'IN_PROGRESS', safe_next: 'WAIT_FOR_PREPARE' }],
  ['passed', { ...classRebind, ...open, ...asked }],
  [lookupCode, { ...asked, status: 'IN_PROGRESS', safe_next: 'PREPARE_AGAIN' }],
  [lookupCode, { ...asked, status: 'PREPARE_FAILED', safe_next: 'PREPARE_AGAIN' }],
  [lookupCode, { ...asked, status: 'ABSENT', safe_next: 'PREPARE_AGAIN', prepare_idempotency_key: id('a') }],
  ['fare_reconsent_requested_ride_type_mismatch', { ...classRebind, ...open, ...asked, route_hash: hash('f') }],
  [
    'fare_reconsent_requested_ride_type_mismatch',
    { ...classRebind, ...open, ...asked, requested_ride_type: 'PREMIUM' },
  ],
  [
    'fare_reconsent_payment_composition_mismatch',
    { ...classRebind, ...open, ...asked, payment_composition: { ...payment, next_amount_exact: '20.48' } },
  ],
])('an interrupted prepare is looked up: %s (case %#)', async (code, reply) => {
  answer(reply);
  const lookup = fareChangeOperations.getFareReconsentPrepareStatus({
    rideId,
    prepareIdempotencyKey: id('9'),
    expectedVersion: 4,
    kind: rebindKind,
  });
  expect(await codeOf(lookup)).toBe(code);
});

// A failure with a reason passes without a receipt, and without the reason the same reply is
// refused. The declined case passes although its payment split is unreadable, so a declined
// receipt is not checked for it. A `prepare_status` of FAILED does not fit a receipt that is still
// PREPARED.
test.each<[string, object]>([
  ['passed', { status: 'FAILED', ride_id: rideId, expected_version: 4, reason: 'RIDE_CHANGED' }],
  ['passed', { ...continuation, prepare_status: 'READY' }],
  ['passed', { ...continuation, ...declined, payment_composition: { next: 'unread' }, prepare_status: 'FAILED' }],
  ['dispatch_continuation_prepare_identity_invalid', { status: 'ABSENT', ride_id: id('a'), reason: 'NOT_FOUND' }],
  ['dispatch_continuation_prepare_status_invalid', { ...continuation, prepare_status: 'FAILED' }],
  ['fare_reconsent_quote_identity_mismatch', { status: 'FAILED', ride_id: rideId, expected_version: 4 }],
])('an interrupted continuation is looked up: %s (case %#)', async (code, reply) => {
  answer(reply);
  const lookup = fareChangeOperations.getDispatchContinuationPrepareStatus({
    rideId,
    prepareIdempotencyKey: id('9'),
    expectedVersion: 4,
    optionKind: 'CUSTOM',
    customTotalExact: '21.50',
  });
  expect(await codeOf(lookup)).toBe(code);
});

test('a refusal is read from its detail, else from the body', () => {
  const refusal = (data: unknown) => getPassengerFareReconsentErrorDetail({ response: { data } });
  // Spaces around the code are cut off, and fields absent from the refusal come back as null.
  expect(
    refusal({ detail: { error_code: ' quote_expired ', current_version: 5, safe_next: 'PREPARE_AGAIN' } }),
  ).toEqual({
    code: 'quote_expired',
    ride_id: null,
    current_version: 5,
    prepared_receipt_id: null,
    expires_at: null,
    safe_next: 'PREPARE_AGAIN',
  });
  // A `detail` that is plain text holds no code, so the body's own `error_code` is taken.
  expect(refusal({ detail: 'No such ride', error_code: 'ride_missing' })?.code).toBe('ride_missing');
  expect(getPassengerFareReconsentErrorDetail(new Error('Network Error'))).toBeNull();
});
