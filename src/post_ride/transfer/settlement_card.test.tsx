/*
 * Draws the full settlement card from a settlement that the payments bench made and the real
 * validator let through, then works its buttons by their accessible names. One test reads the
 * clipboard back and afterwards makes it refuse; the other blanks one detail and expects the way
 * to report a transfer to be closed.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { paymentState } from '../../../local_service/payments/payment_records';
import { clipboard } from '../../platform/clipboard';
import { paidRidesBench } from '../../test_kit/paid_rides';
import { drawInApp } from '../../test_kit/render';
import { PassengerPhoneTransferSettlementCard } from './settlement_card';
import { normalizePassengerPhoneTransferSettlement, type PhoneTransferSettlement } from './settlement_record';

const bench = paidRidesBench();

/**
 * The changes are laid over the settlement after validation, so a test can give the card values
 * that the validator never saw.
 */
async function draw(changes: Partial<PhoneTransferSettlement>) {
  const ride = bench.endedRide('phone_transfer');
  const { phone_transfer_settlement: sent } = paymentState(bench.world(), ride, true);
  const settlement = normalizePassengerPhoneTransferSettlement(sent, ride.id, 'US') as PhoneTransferSettlement;
  const onReportSent = jest.fn();
  await drawInApp(
    <PassengerPhoneTransferSettlementCard
      settlement={{ ...settlement, ...changes }}
      submitting={false}
      errorCode={null}
      onReportSent={onReportSent}
      onRefresh={() => {}}
    />,
  );
  return { number: settlement.recipient.identifier, onReportSent };
}

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

test('what is copied is what a banking app takes, and a failure to copy is told', async () => {
  const { number } = await draw({ expected_amount: '12.3450', transfer_comment: 'Ride 7' });
  press('Copy amount');
  await screen.findByText('Copied');
  // 12.3450 is rounded up to two decimals, and the currency stays out, unlike in the text of "Copy
  // all".
  expect(await clipboard.getText()).toBe('12.35');
  press('Copy all');
  expect(await clipboard.getText()).toBe(`Number for transfer: ${number}\nAmount: 12.35 USD\nComment: Ride 7`);
  // Replaced last, because the copies above need a clipboard that works.
  jest.spyOn(clipboard, 'setText').mockRejectedValue(new Error('denied'));
  press('Copy number');
  await screen.findByText('Could not copy. Try again.');
});

test('without all details nobody is asked to send money', async () => {
  // A lone space is trimmed to nothing, so the comment counts as absent.
  const { onReportSent } = await draw({ transfer_comment: ' ' });
  await screen.findByText(/^Exact transfer details are unavailable/);
  for (const name of ['Copy comment', 'Copy all', 'I sent the transfer']) {
    expect(screen.getByRole('button', { name })).toBeDisabled();
  }
  press('I sent the transfer');
  expect(onReportSent).not.toHaveBeenCalled();
});
