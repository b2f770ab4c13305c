/*
 * Draws the recovery card over a mocked API and checks what a participant can record and which
 * amounts they see. `drawCase` makes both the read and the write answer with the same case, so the
 * card's requests can be checked without a server. The tests find controls by their English
 * labels, while titles taken from `t` appear as bare keys.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { CaseContext } from './case_view';
import { PaymentRecoveryWorkspace } from './payment_recovery_workspace';

async function drawCase(data: object) {
  const held = {
    id: 'case',
    order_id: 'order',
    revision: 3,
    family: 'PARTICIPANT_RETURN',
    state: 'RETURN_AUTHORIZED',
    allowed_actions: ['claim'],
    binding: { amount: '10.00', currency: 'TJS' },
    data,
  };
  const participantReturnAction = jest.fn(async () => held);
  const context: CaseContext = {
    api: { paymentRecoveryCase: async () => held, participantReturnAction } as unknown as CaseContext['api'],
    order: { id: 'order', current_revision: 5 },
    actor: 'me',
    generation: 1,
    enabled: true,
    disabled: false,
    run: (write) => write(),
  };
  render(<PaymentRecoveryWorkspace context={context} caseId="case" language="en" t={(key) => key} />);
  // Lets the first read settle, so the case is held before a test looks for its fields.
  await act(async () => {});
  return participantReturnAction;
}

test('a refund typed with a comma is recorded with a point, once the transfer was checked and explained', async () => {
  const participantReturnAction = await drawCase({ remaining_return: '6.00' });
  const record = () => screen.getByRole('button', { name: 'Record an actual return' });
  fireEvent.changeText(screen.getByLabelText('Refund amount · TJS'), '2,50');
  fireEvent.changeText(screen.getByLabelText('Reason'), 'Paid twice');
  // The reason is already there; the tick alone is still missing.
  expect(record()).toBeDisabled();
  fireEvent(screen.getByLabelText('I checked the actual transfer or receipt.'), 'valueChange', true);
  await act(async () => fireEvent.press(record()));
  expect(participantReturnAction).toHaveBeenCalledWith(
    'order',
    'case',
    'claim',
    expect.objectContaining({ amount: '2.50', currency: 'TJS', reason: 'Paid twice' }),
  );
});

// `6.150` and `6.15` are written alike and make no second row; `2.00` makes one.
test.each([
  ['6.150', 0],
  ['2.00', 1],
])('of 6.15 to come back, %s that are left have a row of their own only when they differ', async (left, rows) => {
  await drawCase({ return_due: '6.15', remaining_return: left });
  expect(screen.getByText('6.15 TJS')).toBeOnTheScreen();
  expect(screen.queryAllByText('kelvo.transfer.remaining')).toHaveLength(rows);
});
