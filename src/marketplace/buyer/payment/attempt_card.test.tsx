/*
 * Checks which reports a payment card offers in each state, when it tells that the recipient pays,
 * and what a seller's confirmation carries. The attempts vary one `due` attempt, and `t` returns
 * its key, so the tests look for copy keys instead of translated text.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import type { PaymentAttempt } from '../order/order_reads';
import { AttemptCard } from './attempt_card';
import { actualReceiptBinding } from './attempt_rules';

const data = { amount: '18.53', currency: 'TJS', plan_id: 'plan', plan_revision: 2 };
const due: PaymentAttempt = { attempt_id: 'attempt', revision: 4, state: 'AWAITING_TRANSFER', kind: 'C_SELLER', data };
const disputed = { state: 'PROBLEM_REPORTED', can_reconcile_receipt: true };

// Both handlers are passed in each row, so the state rules alone decide which buttons exist to be
// pressed. The disputed rows show that both the flag and the seller kind are needed: taking away
// either one leaves no button.
test.each([
  [{}, ['sent']],
  [{ state: 'AWAITING_REIMBURSEMENT' }, ['sent']],
  [{ state: 'PAYER_REPORTED_SENT' }, ['received']],
  [disputed, ['received']],
  [{ ...disputed, can_reconcile_receipt: undefined }, []],
  [{ ...disputed, kind: 'A1_PREFUND' }, []],
  [{ state: 'RECIPIENT_CONFIRMED_RECEIVED' }, []],
])('a transfer with %j can be reported as %j', (change, expected) => {
  const said: string[] = [];
  const reports = { onSent: () => said.push('sent'), onReceived: () => said.push('received') };
  render(<AttemptCard attempt={{ ...due, ...change }} t={(key) => key} {...reports} />);
  for (const button of screen.queryAllByRole('button')) fireEvent.press(button);
  expect(said).toEqual(expected);
});

test.each([
  ['AWAITING_TRANSFER', true],
  ['PAYER_REPORTED_SENT', false],
])('the orderer reads of a transfer in %s that the recipient pays: %s', (state, isTold) => {
  render(<AttemptCard recipientPays attempt={{ ...due, state }} t={(key) => key} />);
  expect(screen.queryByText('kelvo.recipient.RECIPIENT') !== null).toBe(isTold);
});

// Without an assignment reference the generation is undefined, and `required` throws before a body
// is built. `toMatchObject` ignores the fields that aren't listed here.
test("a seller confirms the attempt's own amount and plan, and nothing without a courier", () => {
  const portion = { id: 'portion', order_current_revision: 7, assignment_reference: { generation: 3 } };
  expect(actualReceiptBinding('orchard', portion, due)).toMatchObject({
    assignment_generation: 3,
    order_revision: 7,
    plan_revision: 2,
    expected_revision: 4,
    received_amount: '18.53',
  });
  expect(() => actualReceiptBinding('orchard', { ...portion, assignment_reference: null }, due)).toThrow();
});
