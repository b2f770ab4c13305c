/*
 * Tests refusals from the stall to the door through the HTTP routes, with operations playing the
 * courier and the passing of time. Each test gets its own shopper and order from refused, while
 * one service runs for them all. Decisions are built from what the service shows at that moment,
 * so a test makes a single field stale by overriding it.
 */
import { startTestService } from '../../../../src/test_kit/service';
import { shopper } from '../../../../src/test_kit/shopping';
import { requiredPerson } from '../../../accounts/people';
import type { LocalService } from '../../../server';
import { sources } from '../../baskets/sources';
import { goodsTotal } from '../life';
import { movePayment } from '../money/payments';
import { orderAtStall } from './order_at_stall';

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

/** An order whose first line is refused, and its buyer's decisions on what the service shows at that moment. */
async function refused(input = {}, reason = 'VISIBLE_DAMAGE') {
  // The person's country is set before the order is placed, and the line is refused only once the
  // courier stands at the stall.
  const { world } = service;
  const { phone, call } = await shopper(service);
  requiredPerson(world, phone).countryCode = 'TJ';
  const life = orderAtStall(world, phone, input);
  const operate = (name: string, more = {}) => world.operations.run(name, { phone, ...more });
  operate('courier_refuses_line', { reason });
  const path = `/orders/${life.id}`;
  // Only the first case is looked at, which is the one opened by the refusal above.
  const seen = async () => (await call(`${path}/refusal-resolution`)).body.resolution_cases[0];
  async function decide(action: string, more = {}) {
    // Read anew before each decision, because an earlier one may have raised the revision.
    const { case_id, revision, extra_work } = await seen();
    // Decisions on extra work are checked against the work's revision, the others against the
    // case's, although both travel as expected_revision.
    const work = action.startsWith('extra-work') && extra_work;
    const { body } = await call(`${path}/refusal-resolution/${case_id}/${action}`, {
      context_generation: life.contextGeneration,
      order_revision: life.revision,
      assignment_generation: 1,
      refusal_generation: 1,
      policy_revision: 1,
      expected_revision: work ? work.revision : revision,
      counter_generation: extra_work?.data.counter_generation,
      ...more,
    });
    // A refusal answers with a code and a success with the case's state, so one string tells a
    // test which of them happened.
    return body.detail?.code ?? body.state;
  }
  // Taken from the same point as the refused line, since a replacement from another venue would be
  // turned down.
  const other = [...sources(world).values()].filter(({ point }) => point?.id === life.lines[0]?.point?.id)[3];
  const { snapshot, quantity } = (await call(`/offers/${other?.id}/quantity-preview?requested_quantity=2`)).body;
  // With no extra work by default, a replacement closes at once if the orderer pays.
  const terms = { ...snapshot, ...quantity, currency: 'TJS', quantity: '2', extra_work_amount: '0' };
  const replace = (more = {}) => decide('replace', { ...terms, ...more });
  return { life, path, call, operate, seen, decide, replace, cost: quantity.goods_subtotal };
}

test('nothing leaves the market before the decision, and only a decision on the present terms counts', async () => {
  const { life, operate, decide, replace } = await refused({ lines: 1, family: 'B' }, 'MISSING_PACKAGE');
  // Nine moves are not enough to get the courier out of the market while the case is open.
  operate('order_step', { moves: 9 });
  expect(life.assignment?.state).toBe('PREPARING');
  expect(await decide('accept-as-is')).toBe('REFUSAL_OPTION_NOT_ALLOWED');
  expect(await decide('remove')).toBe('REFUSAL_OPTION_NOT_ALLOWED');
  // The next three replacements fail on the case revision, the price and the amount in turn. None
  // of them changes the case, so the correct one after them still succeeds.
  expect(await replace({ expected_revision: 0 })).toBe('REFUSAL_CASE_REVISION_STALE');
  expect(await replace({ maximum_goods_exposure: '1.00' })).toBe('REPLACEMENT_PREPARATION_AUTHORIZATION_STALE');
  expect(await replace({ extra_work_amount: '-1' })).toBe('EXTRA_WORK_AMOUNT_INVALID');
  expect(await replace()).toBe('REPLACED');
  // The revision is fresh here, so what stops a second replacement is that the closed case has no
  // such option left.
  expect(await replace()).toBe('REFUSAL_OPTION_NOT_ALLOWED');
  operate('order_step', { moves: 3 });
  expect(life.assignment?.state).toBe('DEPARTED_MARKET');
});

test('a transfer that is due shrinks; one that was made is returned and pays for nothing new', async () => {
  // The transfer was still due, so removing the line lowers it to the total of the goods that
  // remain and opens no dispute.
  const unpaid = await refused();
  await unpaid.decide('remove');
  expect(unpaid.life.payments).toMatchObject([{ amount: goodsTotal(unpaid.life), state: 'DUE' }]);

  const { life, path, call, replace, cost } = await refused();
  const amount = life.lines[0]?.amount;
  // With all transfers received, the replaced line's money has to come back, and the new goods
  // need a transfer of their own.
  for (const payment of life.payments) movePayment(payment, 'RECEIVED');
  await replace();
  expect(life.disputes).toMatchObject([{ family: 'PARTICIPANT_RETURN', amount }]);
  const { cards } = (await call(path)).body.payment_workspace;
  expect(cards[1].instruction).toMatchObject({ amount: cost, covered_lines: [{ amount: cost }] });
  // Prepared goods count with their actual amount instead of their maximum, which makes the sum
  // below exact.
  for (const portion of life.portions) portion.status = 'READY';
  // The money paid for the refused line is not set against the new goods, so their full cost is
  // still open.
  expect((await call(`${path}/expenses`)).body.not_yet_paid).toBe(cost);
});

test('a recipient who pays agrees to the new goods and the work, and both are asked for at the door', async () => {
  const { life, path, call, operate, seen, decide, replace } = await refused({ recipient: 'pays', family: 'B' });
  // The case stays open although the buyer has agreed, because the courier and the paying
  // recipient have not.
  expect(await replace({ extra_work_amount: '6' })).toBe('OPEN');
  // One move lets the courier accept, after which the work awaits its payer and the orderer's own
  // consent is turned down.
  operate('order_step');
  expect(await decide('extra-work/payer-consent', { consent: true })).toBe('RECIPIENT_PAYER_GOODS_CONSENT_REQUIRED');
  const { case_id, extra_work } = await seen();
  // Taken from a reading after the courier's acceptance, since the question is only put for the
  // work's present revision.
  const asked = { extra_work_case_id: case_id, extra_work_revision: extra_work.revision, purpose: 'PAYER_CONSENT' };
  const invitation = { ...asked, order_revision: life.revision, expected_role_revision: 2 };
  const { challenge_id } = (await call(`${path}/recipient/challenges`, invitation)).body;
  const { proof, disclosure } = (await call(`${path}/recipient/dev-inbox/${challenge_id}`)).body;
  expect(disclosure.financial_obligation).toEqual(extra_work.financial_obligation);
  await call(`/recipient-challenges/${challenge_id}/decision`, { proof, action: 'CONSENT', payer_consent: true });
  operate('order_step', { moves: 20 });
  // The goods total already includes the replacement, and the extra work of "6" is asked for
  // separately as 600 hundredths.
  expect(life.payments.map(({ amount }) => amount)).toEqual([goodsTotal(life), 600]);
});
