/*
 * Checks the request bodies of `recovery_case` as pure functions, then the view of `case_view`
 * that sends them. `held` is the shared starting case, at revision 3 with two claims, and tests
 * spread it to vary a field. `openCase` runs a view over mocked reads and writes; what matters is
 * how often, and with what, `send` is called.
 */
import { noConnection } from '../../../test_kit/marketplace';
import { type CaseContext, createCaseView } from './case_view';
import { actionBody, type CaseAction, offeredActions, openBody, type RecoveryCase } from './recovery_case';

const held: RecoveryCase = {
  id: 'case',
  order_id: 'order',
  revision: 3,
  family: 'PARTICIPANT_RETURN',
  state: 'RETURN_AUTHORIZED',
  allowed_actions: ['determine', 'claim', 'constructor'],
  binding: { amount: '10.00', currency: 'TJS' },
  data: {
    remaining_return: '6.00',
    claims: [
      { id: 'first', amount: '1.00', currency: 'TJS' },
      { id: 'last', amount: '3.00', currency: 'TJS' },
    ],
  },
};
/**
 * The reference is built from the case id and revision of `held`, so it changes with either.
 */
const evidence = { evidence_reference: 'PARTICIPANT_STATEMENT:case:3' };
const money = { ...evidence, amount: '10.00', currency: 'TJS' };
const entry = { reason: ' why ', refund: '2.50', claimId: 'new' };

// `claim` sends the typed 2.50 under the new id, while `confirm` repeats the last claim, 3.00, and
// not the first, 1.00.
test.each<[CaseAction, object]>([
  ['payer-no-transfer', { ...evidence, no_transfer: true, no_unknown_operation: true }],
  ['receiver-no-receipt', { ...evidence, no_transfer: true, no_unknown_operation: true }],
  ['regenerate', {}],
  ['cancel-unused', {}],
  ['transfer-statement', { ...money, actual_transfer: true }],
  ['successor-sent', { ...money, actual_transfer: true }],
  ['confirm-receipt', money],
  ['successor-receipt', money],
  ['claim', { ...money, amount: '2.50', claim_id: 'new', actual_return: true }],
  ['confirm', { ...money, amount: '3.00', claim_id: 'last' }],
])('the body of %s', (action, fields) => {
  expect(actionBody(held, action, entry)).toEqual({ expected_revision: 3, reason: 'why', ...fields });
});

test.each([
  [null, { attempt_id: 'a', attempt_revision: 2 }],
  ['A1_EXCESS', { source_kind: 'A1_EXCESS', attempt_id: 'a' }],
  ['GOODS_RECOVERY_SOURCE', { source_kind: 'GOODS_RECOVERY_SOURCE', goods_case_id: 'g', financial_source_id: 'f' }],
  [
    'OTHER',
    { source_kind: 'REMOVAL', resolution_case_id: 'r', resolution_order_revision: 4, financial_source_id: 'f' },
  ],
])('the body that opens a case from %s', (source_kind, fields) => {
  // Every id is filled in, so `toEqual` also proves that a body leaves out the ids of the other
  // kinds.
  const source = {
    source_kind,
    attempt_id: 'a',
    attempt_revision: 2,
    goods_case_id: 'g',
    financial_source_id: 'f',
    resolution_case_id: 'r',
    resolution_order_revision: 4,
  };
  expect(openBody(source, 5, ' why ')).toEqual({ order_revision: 5, reason: 'why', ...fields });
});

test('an unknown action is not offered, and no claim is confirmed where there is none', () => {
  // `determine` has no text in the table; `constructor` is inherited by plain objects, so it tests
  // that only own keys count.
  expect(offeredActions(held)).toEqual(['claim']);
  expect(actionBody({ ...held, data: null }, 'confirm', entry)).toBeNull();
});

async function openCase(answer: object = held) {
  const [read, send] = [jest.fn(async (): Promise<object> => answer), jest.fn(async (): Promise<object> => held)];
  const api = { paymentRecoveryCase: read, participantReturnAction: send } as unknown as CaseContext['api'];
  const order = { id: 'order', current_revision: 5 };
  const view = createCaseView('case', () => ({
    api,
    order,
    actor: 'me',
    generation: 1,
    enabled: true,
    disabled: false,
    run: (write) => write(),
  }));
  // The view is started before its first explicit read; `end` goes back to the test, which stops
  // the view when done.
  const end = view.start();
  await view.read();
  return { read, send, view, end };
}

test('what was typed and ticked outlives a failed read, but the tick not a new revision', async () => {
  const { read, send, view, end } = await openCase();
  const typed = { reason: 'why', refund: '2.50', checked: true };
  view.store.setState(typed);
  read.mockRejectedValueOnce(noConnection());
  await view.read();
  // The tick still stands, but after a failed read nothing is sent; the check further down covers
  // this press too.
  await view.act('claim');
  await view.read();
  expect(view.store.getState()).toMatchObject({ ...typed, readFailed: false });

  // Revision 4 clears the tick and puts the refund back to the 6.00 remaining, in place of the
  // typed 2.50.
  read.mockResolvedValue({ ...held, revision: 4 });
  await view.read();
  await view.act('claim');
  expect(send).not.toHaveBeenCalled();
  view.store.setState({ checked: true });
  await view.act('claim');
  expect(send).toHaveBeenCalledWith(
    'order',
    'case',
    'claim',
    expect.objectContaining({ expected_revision: 4, amount: '6.00' }),
  );
  end();
});

test('a return is recorded once, with a reason, and never on the answer for another case', async () => {
  const { send, view, end } = await openCase();
  view.store.setState({ reason: ' ', checked: true });
  await view.act('claim');
  expect(send).not.toHaveBeenCalled();
  view.store.setState({ reason: 'why' });
  // The second press comes before the first has been answered and must not send again.
  await Promise.all([view.act('claim'), view.act('claim')]);
  expect(send).toHaveBeenCalledTimes(1);
  end();

  // One answer has another case id, the other another order id; either alone is enough to reject
  // it.
  for (const other of [{ id: 'another' }, { order_id: 'another' }]) {
    const foreign = await openCase({ ...held, ...other });
    expect(foreign.view.store.getState().held).toBeNull();
    foreign.end();
  }
});
