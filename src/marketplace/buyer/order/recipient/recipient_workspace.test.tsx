/*
 * Renders the recipient workspace with a stubbed API and checks what a buyer can press and read.
 * The order, projection and invitation go through the real schemas or match them, and each test
 * changes only the piece it is about. Between them the tests cover confirming terms, stale
 * projections, invitations answered elsewhere, handoff codes and cancelled orders. Translation
 * returns its key, so most expectations name keys instead of words.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { BuyerShoppingContext } from '../../../../visual_kit/shop/looks';
import { recipientProjectionSchema } from '../../recipient/recipient_records';
import { type Delivery, deliverySchema, followedOrderSchema } from '../order_reads';
import { RecipientWorkspace } from './recipient_workspace';

// A window measures its own insets, and draws nothing until it has them.
jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default);

/**
 * Revision 2 matches the projection below, which keeps the buttons enabled. The single unpaid card
 * is what yields the payment question of 5 TJS.
 */
const order = followedOrderSchema.parse({
  id: 'order',
  buyer_id: 'buyer',
  current_revision: 2,
  data: { lines: [], venue_groups: [] },
  payment_workspace: {
    cards: [{ id: 'card', state: 'NOT_PAID', instruction: { amount: '5', currency: 'TJS', covered_lines: [] } }],
  },
});
const invitation = { challenge_id: 'asked', purpose: 'PAYER_CONSENT', state: 'AWAITING', can_open: true };
const projection = {
  order_id: 'order',
  order_revision: 2,
  roles: { recipient_kind: 'THIRD_PARTY', revision: 1, willingness: 'PENDING', payer_kind: 'RECIPIENT' },
  challenges: [invitation],
};

/**
 * `isPayer` shapes only the disclosure in the inbox answer; who pays according to the roles comes
 * from `change`. The defaults describe an agreed order with no delivery.
 */
function draw(isPayer: boolean, change: object = {}, status = 'GOODS_AGREED', delivery: Delivery | null = null) {
  const api = {
    recipientIssue: jest.fn(),
    recipientInbox: async () => ({
      ...invitation,
      proof: 'proof',
      disclosure: { order_id: 'order', order_revision: 2, recipient_is_payer: isPayer },
    }),
    recipientDecision: jest.fn(),
  };
  // Parsing on every call gives a fresh projection object, as a new read would. `read` draws it
  // into the same mounted tree, so an invitation that was open stays open unless the component
  // itself drops it.
  const page = (changed: object) => (
    <BuyerShoppingContext value="en">
      <RecipientWorkspace
        api={api}
        order={{ ...order, status }}
        projection={recipientProjectionSchema.parse({ ...projection, ...changed })}
        quotes={[]}
        plan={null}
        delivery={delivery}
        participant={null}
        busy={false}
        pending={false}
        trouble={null}
        t={(key) => key}
        names={{}}
        run={(write) => write()}
      />
    </BuyerShoppingContext>
  );
  render(page(change));
  return { sent: api.recipientDecision, read: (changed: object) => screen.rerender(page(changed)) };
}
const tick = () => screen.getByRole('checkbox', { name: 'kelvo.recipient.explicitFinancialConsent' });

test('the terms are confirmed with a tick, and only by the one who pays', async () => {
  const { sent } = draw(true);
  fireEvent.press(screen.getByRole('button', { name: 'kelvo.recipient.openInbox' }));
  await screen.findByText('Confirm terms');
  // Before the tick the consent button is there but cannot be pressed.
  expect(screen.getByRole('button', { name: 'kelvo.recipient.consent' })).toBeDisabled();
  fireEvent.press(tick());
  fireEvent.press(screen.getByRole('button', { name: 'kelvo.recipient.consent' }));
  // No waiting is needed: the runner calls the write at once, and the request goes out before the
  // press returns.
  expect(sent).toHaveBeenCalledWith('asked', { proof: 'proof', action: 'CONSENT', payer_consent: true });
  screen.unmount();

  draw(false);
  fireEvent.press(screen.getByRole('button', { name: 'kelvo.recipient.openInbox' }));
  await screen.findByText('Confirm terms');
  // The roles still name the recipient as payer here; it is the disclosure saying otherwise that
  // locks the tick.
  expect(tick()).toBeDisabled();
});

test('nobody is invited to what was read for an older order', () => {
  draw(true, { order_revision: 1 });
  // The projection is of revision 1 and the order is at 2, so every button is locked, opening the
  // inbox included. `getAllByRole` throws when there are none, so the loop cannot pass on an empty
  // screen.
  for (const button of screen.getAllByRole('button')) expect(button).toBeDisabled();
});

test('an open invitation goes once it was answered on another phone, or its code was taken', async () => {
  const { read } = draw(true);
  fireEvent.press(screen.getByRole('button', { name: 'kelvo.recipient.openInbox' }));
  await screen.findByText('Confirm terms');
  // The scope of roles and revision is unchanged, so nothing is remounted; the window goes because
  // its challenge is no longer 'AWAITING'.
  read({ challenges: [{ ...invitation, state: 'CONSUMED', can_open: false }] });
  expect(screen.queryByText('Confirm terms')).toBeNull();
});

/**
 * Here the orderer pays, which keeps the payer's questions out of the handoff cases.
 */
const recipient = (willingness: string, more = {}) => ({
  roles: { recipient_kind: 'THIRD_PARTY', revision: 1, payer_kind: 'ORDERER', willingness, ...more },
});
const agreed = recipient('AFFIRMED');
const open = { ...invitation, purpose: 'HANDOFF' };
test.each<[string, string, object, boolean]>([
  ['has yet to agree', 'GOODS_AGREED', recipient('PENDING'), false],
  ['has agreed, long before there is a courier', 'GOODS_AGREED', agreed, true],
  ['has an open one, which may run out', 'GOODS_AGREED', { ...agreed, challenges: [open] }, true],
  ['has the goods', 'GOODS_AGREED', recipient('AFFIRMED', { physical_handoff_consumed: true }), false],
  ['gets nothing of a cancelled order', 'CANCELLED', agreed, false],
])('a code for the recipient who %s', (_who, status, change, isOffered) => {
  draw(false, change, status);
  // Only enabled buttons are sought, so a missing button and a locked one both count as not
  // offered.
  const offered = screen.queryAllByRole('button', { name: 'kelvo.recipient.handoffIssue', disabled: false });
  expect(offered.length > 0).toBe(isOffered);
});

test.each([
  ['GOODS_AGREED', true],
  ['CANCELLED', false],
])('in an order that is %s the recipient can be asked to agree and to pay: %s', (status, isOffered) => {
  draw(true, {}, status);
  // The last entry is the title built from the card: the claim, a dot, then 5 TJS.
  for (const text of ['invite', 'goodsConsent', 'beforePreparation', 'paymentClaim · 5 TJS']) {
    expect(screen.queryByText(`kelvo.recipient.${text}`) !== null).toBe(isOffered);
  }
});

test('a question that got no answer can be asked again', () => {
  draw(true);
  // The projection already holds an open 'PAYER_CONSENT' challenge, and the button must stay
  // enabled in spite of it.
  expect(screen.getByRole('button', { name: 'kelvo.recipient.goodsConsent' })).toBeEnabled();
});

test('of a cancelled order the recipient is asked only for goods that the courier has paid for', () => {
  const due = (kind: string, amount: string) => ({ attempt_id: kind, kind, amount, state: 'CASH_DUE' });
  // Both cards are due in cash, and the order also has its unpaid transfer of 5. Of the three sums
  // only the reimbursement of 6 may remain after cancelling.
  const cards = [due('B_REIMBURSEMENT', '6'), due('FINAL_SERVICE', '11')];
  draw(true, {}, 'CANCELLED', deliverySchema.parse({ financial: { cash_workspace: { currency: 'TJS', cards } } }));
  expect(screen.getAllByText(/paymentClaim/).map(({ props }) => props.children)).toEqual([
    'kelvo.recipient.paymentClaim · 6 TJS',
  ]);
});
