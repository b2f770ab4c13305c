/*
 * Drives the payment clarification workspace through replies that never arrive, with a fake API
 * whose openWrite store records the write left without an answer. A confirmation whose reply is
 * lost bars the next one until the original result has been read, while a definite refusal with
 * status 409 does not. The last part loses a reply again, gets the verdict that a retry is
 * available, and has that retry refused, which ends the block with an alert.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { createStore } from 'zustand/vanilla';
import * as dialogs from '../../../platform/dialogs';
import { noConnection, refusal } from '../../../test_kit/marketplace';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { NO_OPEN_WRITE } from '../../runtime/core/scope';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import { ParticipantPaymentRecoveryWorkspace } from './participant_payment_recovery';

test('a confirmation without an answer bars the next one until its result was read', async () => {
  // The two amounts differ so that the screen shows which case is open: 10.00 for 'first', 20.00
  // for 'second'.
  const recordOf = (id: string) => ({
    id,
    order_id: 'order',
    revision: 3,
    family: 'PRE_SENT_PAYMENT',
    state: 'TRANSFER_ESTABLISHED_WITHOUT_PRIOR_SENT',
    allowed_actions: ['confirm-receipt'],
    binding: { amount: id === 'first' ? '10.00' : '20.00', currency: 'TJS' },
  });
  const items = ['first', 'second'].map((case_id) => ({ order_id: 'order', order_revision: 5, case_id }));
  const openWrite = createStore(() => NO_OPEN_WRITE);
  // The store is marked before the rejection, so the write already counts as unanswered when the
  // caller sees the failure.
  const loseReply = async () => {
    openWrite.setState({ lost: {} });
    throw noConnection();
  };
  const api = {
    ownPaymentRecovery: async () => ({ items }),
    paymentRecoveryCase: async (_order: string, id: string) => recordOf(id),
    preSentRecoveryAction: jest.fn(() => Promise.reject(noConnection())),
    pending: async () => openWrite.getState().lost,
    unsettled: async () => openWrite.getState().lost,
    openWrite,
    mayAbandonOriginal: () => openWrite.getState().verdict !== null,
    abandonUnsettledOriginal: async () => openWrite.setState(NO_OPEN_WRITE),
    retryLifecycleOriginal: () => Promise.reject(refusal(409)),
    reconcile: jest.fn(async () => openWrite.setState(NO_OPEN_WRITE)),
  };
  render(
    <ParticipantPaymentRecoveryWorkspace
      {...{ orderId: 'order', actor: 'seller', generation: 1, enabled: true, disabled: false }}
      api={api as unknown as KelvoAPI}
      language="en"
      t={(key) => key}
    />,
  );
  // Lets the first reads of the list and the case finish before anything is pressed.
  await act(async () => {});
  const press = (name: string, role = 'button') => act(async () => fireEvent.press(screen.getByRole(role, { name })));
  // The list numbers its cases from 1, so this picks the item with index 1, the case 'second'.
  await press('Open payment clarification · 2', 'radio');
  screen.getByText('20.00 TJS');
  const confirm = async () => {
    fireEvent.changeText(screen.getByLabelText('Reason'), 'It arrived');
    fireEvent(screen.getByLabelText('I checked the actual transfer or receipt.'), 'valueChange', true);
    await press('Confirm receipt');
  };
  api.preSentRecoveryAction.mockImplementationOnce(loseReply);
  await confirm();
  screen.getByText('Check the payment status before paying again.');
  await confirm();
  // Two confirmations were pressed but one was sent. Its expected_revision is the 3 of the case,
  // not the 5 of the order.
  expect(api.preSentRecoveryAction.mock.calls).toEqual([
    ['order', 'second', 'confirm-receipt', expect.objectContaining({ amount: '20.00', expected_revision: 3 })],
  ]);

  await press('Read original result');
  expect(screen.queryByText('Check the payment status before paying again.')).toBeNull();
  // The default mock rejects without marking the store, so this failure does not bar the
  // confirmations after it. They bring the count to 3 and 4.
  await confirm();
  expect(api.preSentRecoveryAction).toHaveBeenCalledTimes(2);

  api.preSentRecoveryAction.mockRejectedValueOnce(refusal(409, 'PAYMENT_CASE_REVISION_STALE'));
  await confirm();
  screen.getByText('Details changed. Get current data before acting.');
  await confirm();
  expect(api.preSentRecoveryAction).toHaveBeenCalledTimes(4);

  // It never arrived, and is refused once it is sent again.
  api.reconcile.mockImplementation(async () => {
    // setState merges, so lost stays set beside the verdict, and mayAbandonOriginal now answers
    // true.
    openWrite.setState({ verdict: LIFECYCLE_RETRY_AVAILABLE });
    throw new Error(LIFECYCLE_RETRY_AVAILABLE);
  });
  api.preSentRecoveryAction.mockImplementationOnce(loseReply);
  const told = jest.spyOn(dialogs, 'showAlert').mockImplementation(() => {});
  await confirm();
  await press('Read original result');
  await press('Retry');
  expect(told.mock.calls).toEqual([['Details changed. Get current data before acting.']]);
  expect(screen.queryByText('Check the payment status before paying again.')).toBeNull();
});
