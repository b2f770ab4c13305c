/*
 * Checks which request each access button sends when someone other than the orderer pays. Each row
 * changes a valid base delivery or recipient projection, renders the component, presses whatever
 * buttons are there and compares the recorded calls. Both api methods write into one list, so the
 * order of the calls is checked too.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { recipientProjectionSchema } from '../../recipient/recipient_records';
import { deliverySchema, followedOrderSchema } from '../order_reads';
import { BuyerAccessChoice } from './access_choice';

const order = followedOrderSchema.parse({
  id: 'order',
  buyer_id: 'buyer',
  current_revision: 2,
  context_generation: 1,
  assignment_reference: { id: 'assignment', generation: 1, state: 'ASSIGNED' },
  data: { payer_kind: 'RECIPIENT', lines: [], venue_groups: [] },
});
/**
 * One second after the base server_now of 09:59:59, so the base case is still open. The row that
 * moves server_now to 10:00:00 lands exactly on the deadline and expects it to count as over.
 */
const access = { id: 'stairs', payer_decision_deadline: '2026-05-01T10:00:00Z' };
const delivery = {
  mission_id: 'mission',
  revision: 5,
  order_revision: 2,
  assignment_generation: 1,
  binding_sha256: 'b',
  route_generation: 1,
  server_now: '2026-05-01T09:59:59Z',
  access_change: access,
};
const roles = { recipient_kind: 'THIRD_PARTY', revision: 1 };
/**
 * Revision 2 equals the order's current_revision; the row with order_revision 1 breaks just that
 * match.
 */
const current = { order_id: 'order', order_revision: 2, roles };

test.each([
  ['the recipient is asked first', {}, {}, ['invite GROUND_LEVEL', 'invite PAID_STAIRS']],
  [
    'and has agreed to the stairs',
    {},
    { payer_consent_keys: ['ACCESS:stairs:PAID_STAIRS'] },
    ['invite GROUND_LEVEL', 'access-recipient-decision PAID_STAIRS'],
  ],
  ['the recipient was read for an older order', {}, { order_revision: 1 }, []],
  ['the time is up', { server_now: '2026-05-01T10:00:00Z' }, {}, []],
  ["the server's time is missing", { server_now: null }, {}, []],
  ['it was chosen', { access_change: { ...access, payer_choice: 'GROUND_LEVEL' } }, {}, []],
])('more stairs than agreed: %s', (_, delivered, projected, expected) => {
  // The fake methods push before any await, so the entries are there as soon as the presses return
  // and the test needn't wait.
  const sent: string[] = [];
  const api = {
    deliver: async (_id: string, action: string, body: object) => sent.push(`${action} ${Object(body).access_choice}`),
    recipientIssue: async (_id: string, body: object) => sent.push(`invite ${Object(body).access_choice}`),
  };
  render(
    <BuyerAccessChoice
      api={api}
      order={order}
      projection={recipientProjectionSchema.parse({ ...current, ...projected })}
      delivery={deliverySchema.parse({ ...delivery, ...delivered })}
      busy={false}
      t={(key) => key}
      run={(write) => write()}
    />,
  );
  // Pressing a disabled button does nothing, so an empty list covers both buttons that are locked
  // and buttons that aren't shown.
  for (const button of screen.queryAllByRole('button')) fireEvent.press(button);
  expect(sent).toEqual(expected);
});
