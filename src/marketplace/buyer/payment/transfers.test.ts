/*
 * Checks that a card and its order turn into the exact body that reports a transfer as sent, and
 * that unfit ones throw instead. Each refusal starts from the good pair and spoils one value.
 */
import { type TransferCard, transferSentBinding } from './transfers';

const order = { context_generation: 9, current_revision: 5 };
const card: TransferCard = {
  id: 'transfer',
  revision: 2,
  state: 'NOT_PAID',
  can_report_sent: true,
  action_blockers: [],
  instruction: { covered_lines: [] },
};

test('a transfer is reported as it was seen', () => {
  expect(transferSentBinding(order, card)).toEqual({
    reason: 'DEVICE_APP_D20_5_SUCCESSOR',
    context_generation: 9,
    order_revision: 5,
    attempt_id: 'transfer',
    expected_revision: 2,
  });
});

// The code tells which check stopped it: the card's state and flag come first, the missing numbers
// after.
test.each([
  ['that was reported before', order, { state: 'BUYER_REPORTED_SENT' }, 'KELVO_TRANSFER_RECONCILIATION_REQUIRED'],
  ['that the server holds back', order, { can_report_sent: null }, 'KELVO_TRANSFER_RECONCILIATION_REQUIRED'],
  ['without its revision', order, { revision: null }, 'KELVO_CURRENT_BINDING_REQUIRED'],
  ['of an order without a revision', { context_generation: 9 }, {}, 'KELVO_CURRENT_BINDING_REQUIRED'],
])('a transfer %s is not', (_, seen, change, code) => {
  expect(() => transferSentBinding(seen, { ...card, ...change })).toThrow(code);
});
