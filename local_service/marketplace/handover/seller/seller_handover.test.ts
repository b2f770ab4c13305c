/*
 * Plays the seller's side of a pickup over the real routes of a test service, while playOn moves
 * the played courier and buyer between the seller's steps. The helper counter prepares one order
 * that waits at the counter and returns the calls bound to it. Each test then walks the steps in
 * order and tries the forbidden ones on the way, so a later expectation depends on the state that
 * earlier lines left behind.
 */
import { workbenchPerson } from '../../../../src/test_kit/seller';
import { startTestService } from '../../../../src/test_kit/service';
import type { Fields } from '../../../../src/toolkit/lenient_values';
import type { LocalService } from '../../../server';
import type { Payment } from '../../order_life/life';
import { moveDispute, openDispute } from '../../order_life/money/disputes';
import { movePayment } from '../../order_life/money/payments';
import { stepOrder } from '../../order_life/moves';
import { readyAtCounter } from './counter_order';
import { counterSide } from './played_collector';
import { releaseOf } from './release';
import { courierBinding } from './release_wire';

/**
 * A fresh service for each test, since the tests change orders, payments and disputes in its
 * world.
 */
let service: LocalService;
beforeEach(async () => {
  service = await startTestService();
});
afterEach(() => service.close());

async function counter(family: string) {
  const { world } = service;
  const { life, portion } = readyAtCounter(world, { family });
  const people = {
    owner: await workbenchPerson(service, 'owner'),
    preparer: await workbenchPerson(service, 'preparer'),
    newcomer: await workbenchPerson(service, 'newcomer'),
  };
  type Who = keyof typeof people;
  const business_id = portion.point.businessId;
  const path = `/protocol/seller-pickups/${portion.id}/COURIER/${life.assignment?.id}`;
  // A tail has to end in "?" or "&", because business_id is appended straight after it.
  const read = (who: Who = 'owner', tail = '?') => people[who].call(`${path}${tail}business_id=${business_id}`);
  // Reduces an answer to one comparable value: the refusal's code, else accepted, else 'done'. The
  // ?? operator passes over null and undefined only, so an accepted of false comes through as
  // false.
  const outcome = ({ body }: Awaited<ReturnType<typeof read>>) => body.detail?.code ?? body.accepted ?? 'done';
  const playOn = () => {
    // The loop has no body because stepOrder does the work in the condition. It ends when no step
    // is left to play, or as soon as the assignment leaves PREPARING.
    while (life.assignment?.state === 'PREPARING' && stepOrder(world, life));
  };
  // Reads the current revision, key and challenge as the owner before each write, so a step isn't
  // refused as stale by accident. The given fields are spread last and can therefore spoil one on
  // purpose, as release_revision: 0 does below.
  async function act(action: string, fields: Fields = {}, who: Who = 'owner') {
    const { release_revision, binding_key, challenge } = (await read()).body;
    const seen = { release_revision, binding_key: binding_key ?? undefined, challenge_id: challenge?.challenge_id };
    return outcome(await people[who].call(path, { business_id, action, reason: 'why', ...seen, ...fields }));
  }
  const attest = () => act('VISUAL_ATTEST', { person_seen: true, counterpart_portrait_revision: 1 });
  // The code comes from the counter's side of the world, where the played collector would show it.
  const verify = () => act('VERIFY', { code: counterSide(world)[0]?.pickup_code });
  async function handOver(changes: Fields = {}, who: Who = 'owner') {
    const package_revisions = Object.fromEntries(
      (await read()).body.packages.map((one: Fields) => [one.package_id, one.revision]),
    );
    // The binding is computed at the moment of the call, and changes are spread last, so a test
    // can falsify a single value.
    const body = {
      ...courierBinding(releaseOf(world, life, portion)),
      business_id,
      portion_id: portion.id,
      package_revisions,
      ...changes,
    };
    return outcome(await people[who].call(`/assignments/${life.assignment?.id}/pickup/hand-over`, body));
  }
  return { life, people, read, act, attest, verify, handOver, playOn };
}

test('goods leave only with their holder, after the right code and the exact cash, and then go on to the buyer', async () => {
  const { life, read, act, attest, verify, handOver, playOn } = await counter('B');
  expect((await read('newcomer')).status).toBe(403);
  await act('CLAIM');
  playOn();
  // The right code is refused until the seller has attested to seeing the person.
  expect(await verify()).toBe('VISUAL_ATTESTATION_REQUIRED');
  await attest();
  expect(await act('VERIFY', { code: 'other' })).toBe(false);
  expect(await handOver()).toBe('PICKUP_AUTHORIZATION_REQUIRED');
  expect(await act('VERIFY', { release_revision: 0 })).toBe('SELLER_PICKUP_BINDING_STALE');
  expect(await verify()).toBe(true);

  playOn();
  // The amount is read back from the wire, since MONEY_CLAIM must repeat it exactly.
  const { amount, currency } = (await read()).body.money;
  expect(await act('MONEY_CLAIM', { amount: '0.01', currency })).toBe('PICKUP_PAYMENT_AMOUNT_MISMATCH');
  expect(await act('MONEY_CLAIM', { amount, currency }, 'preparer')).toBe('business_permission_denied');
  await act('MONEY_CLAIM', { amount, currency });
  playOn();
  // Claiming the money isn't enough: the hand-over passes the payment check only after the receipt
  // code has been shown and the order played on.
  expect(await handOver()).toBe('PICKUP_PAYMENT_REQUIRED');
  expect((await read('owner', '/show?purpose=PICKUP_AUTHORIZATION&')).status).toBe(409);
  await read('owner', '/show?purpose=MONEY_RECEIPT&');
  playOn();

  expect(await handOver({}, 'preparer')).toBe('ACTUAL_RELEASE_PERSON_MUST_CLAIM_PICKUP');
  expect(await handOver({ order_revision: 0 })).toBe('PICKUP_MANIFEST_MATERIAL_CHANGED');
  expect(await handOver({ package_revisions: { [life.lines[0]?.id ?? '']: 0 } })).toBe('PICKUP_PACKAGE_BINDING_STALE');
  // None of the refused hand-overs above has moved the assignment.
  expect(life.assignment?.state).toBe('PREPARING');
  expect(await handOver()).toBe('done');
  playOn();
  expect(life.assignment?.state).toBe('DEPARTED_MARKET');
});

test('a direct transfer counts once it is confirmed, and a wrong person voids the code that was checked', async () => {
  const { life, act, attest, verify, handOver, playOn } = await counter('C');
  // The order matters: the collector has to be played to the counter, then seen, then checked by
  // code.
  async function meet() {
    playOn();
    await attest();
    await verify();
  }
  await act('CLAIM');
  await meet();
  // SENT is only the buyer's word, so the goods stay; RECEIVED is what counts.
  for (const payment of life.payments) movePayment(payment, 'SENT');
  playOn();
  expect(await handOver()).toBe('PICKUP_PAYMENT_REQUIRED');
  for (const payment of life.payments) movePayment(payment, 'RECEIVED');
  await act('WRONG_PERSON');
  expect(await handOver()).toBe('PICKUP_AUTHORIZATION_REQUIRED');
  // Only the meeting is repeated. The hand-over then succeeds, so the confirmed payment outlived
  // the voided code.
  await meet();
  expect(await handOver()).toBe('done');
});

test('a payment case waits for the person who works the point, and only who looks after its money takes part', async () => {
  const { life, people, playOn } = await counter('C');
  const dispute = openDispute(service.world, life, 'PRE_SENT_PAYMENT', life.payments[0] as Payment);
  moveDispute(service.world, life, dispute, 'AWAITING_RECEIVER_STATEMENT');
  playOn();
  // The revision is taken after playing on, so it is the one that the owner's answer must match.
  const deny = { reason: 'why', expected_revision: dispute.revision };
  // The preparer goes first, because the owner's accepted statement closes the case.
  for (const [who, listed, status] of [
    ['preparer', 0, 404],
    ['owner', 1, 200],
  ] as const) {
    const { call } = people[who];
    expect((await call('/payment-recovery/own')).body.items).toHaveLength(listed);
    expect(
      (await call(`/orders/${life.id}/payment-recovery/pre-sent/${dispute.id}/receiver-no-receipt`, deny)).status,
    ).toBe(status);
  }
  expect(dispute.state).toBe('NO_TRANSFER_ESTABLISHED');
});
