/*
 * Checks the payment card through what a buyer sees and presses: copying, reporting a transfer as
 * sent, passing details on, and the advice after payment. `workspaceWith` parses raw data through
 * the real schema, and the tests vary the card or the props. `t` returns keys, so texts are
 * matched by key; `getByText` throws when nothing matches, and so serves as a check by itself.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { phone } from '../../../test_kit/phone';
import { PaymentWorkspace } from './payment_workspace';
import { type TransferCard, transferWorkspaceSchema } from './transfers';

const t = (key: string) => key;
const button = (name: string) => screen.getByRole('button', { name: `kelvo.transfer.${name}` });

/**
 * The first card has only an id. The single matches found by `button` show that it neither fails
 * the parse nor gets drawn.
 */
function workspaceWith(card: Partial<TransferCard> = {}) {
  const instruction = { recipient_label: 'Bahor', amount: '15.90', currency: 'TJS', covered_lines: [] };
  const due = { id: 'transfer', revision: 2, state: 'NOT_PAID', can_report_sent: true, instruction };
  return transferWorkspaceSchema.parse({
    cards: [{ id: 'of a new kind' }, { ...due, copy_values: { AMOUNT: '15.90' }, ...card }],
    next_payment_id: 'transfer',
  });
}

test('the exact amount is copied, and its message goes with the record that it came from', async () => {
  const onSent = jest.fn();
  render(<PaymentWorkspace workspace={workspaceWith()} t={t} onSent={onSent} />);
  // `copy_values` has only `AMOUNT`, so there is no number to copy.
  expect(button('copy.NUMBER')).toBeDisabled();
  await act(async () => fireEvent.press(button('copy.AMOUNT')));
  expect(await phone.clipboard.read()).toBe('15.90');
  screen.getByText('kelvo.transfer.copied.AMOUNT\n15.90');
  fireEvent.press(button('sent'));
  expect(onSent).toHaveBeenCalledWith(expect.objectContaining({ id: 'transfer', revision: 2 }));

  // The new workspace object is enough to drop the copied message; the new state also takes away
  // the sent button.
  screen.rerender(
    <PaymentWorkspace workspace={workspaceWith({ state: 'BUYER_REPORTED_SENT' })} t={t} onSent={onSent} />,
  );
  expect(screen.queryByText(/copied/)).toBeNull();
  expect(screen.queryByText('kelvo.transfer.sent')).toBeNull();
  screen.getByText('kelvo.transfer.doNotRepeat');
});

test('where the recipient pays, the orderer has the details to pass on, and is not told to pay', async () => {
  render(<PaymentWorkspace recipientPays workspace={workspaceWith()} t={t} />);
  screen.getByText('kelvo.recipient.RECIPIENT');
  // No `onSent` is given either, which alone hides the sent button.
  expect(screen.queryByText(/transfer\.(how|next|sent)$/)).toBeNull();
  await act(async () => fireEvent.press(button('copy.AMOUNT')));
  expect(await phone.clipboard.read()).toBe('15.90');
  screen.unmount();

  // The recipient's own window.
  render(<PaymentWorkspace workspace={workspaceWith()} t={t} />);
  screen.getByText('kelvo.transfer.how');
  screen.getByText('kelvo.transfer.next');
});

test('goods that were paid for are to be picked up, unless the order was cancelled', () => {
  const workspace = workspaceWith({ state: 'SELLER_CONFIRMED_RECEIVED' });
  render(<PaymentWorkspace workspace={workspace} t={t} />);
  screen.getByText('kelvo.transfer.pickupOnly');
  screen.rerender(<PaymentWorkspace isCancelled workspace={workspace} t={t} />);
  screen.getByText('kelvo.transfer.showGoods');
  expect(screen.queryByText('kelvo.transfer.pickupOnly')).toBeNull();
});
