/*
 * Checks that the texts derived from an order's stage agree with one another, using orders parsed
 * by `followedOrderSchema` from small literals.
 */
import { followedOrderSchema } from '../order_reads';
import { badge, currentOrderFacts, orderHeading, stageSegments, standing } from './order_standing';

// The order still carries an assigned state and a named courier, so the empty list of facts shows
// that cancellation outranks both.
test('a cancelled order is one order, and claims no courier', () => {
  const order = followedOrderSchema.parse({
    id: 'order',
    buyer_id: 'buyer',
    current_revision: 1,
    context_generation: 1,
    status: 'CANCELLED',
    data: { lines: [], venue_groups: [] },
    assignment_reference: { id: 'courier', display_name: 'Timur' },
    delivery_summary: { assignment_state: 'ASSIGNED' },
  });
  expect([badge(order, 'ru'), orderHeading(order, 'ru')[0], currentOrderFacts(order, 'ru')]).toEqual([
    'Отменено',
    'Отменено',
    [],
  ]);
});

// `payGoods` leaves the goods ready, while `changedGoods` takes the same packed order back to
// "Preparing".
test.each([
  [['payGoods'], 'Sellers have prepared their goods', 'Ready at the sellers'],
  [['changedGoods'], 'Goods are being prepared', 'Preparing'],
])('packed by the sellers, an order that waits for %j has a heading and a bar that agree', (turns, heading, stage) => {
  const order = followedOrderSchema.parse({
    id: 'order',
    buyer_id: 'buyer',
    current_revision: 1,
    data: { lines: [], venue_groups: [] },
    fulfillment: { portions: [{ id: 'part', status: 'READY' }], all_current_active_registered_portions_ready: true },
  });
  expect(orderHeading(order, 'en', turns)).toEqual([heading]);
  expect(stageSegments(order, 'en', turns)[1]).toEqual({ label: stage, place: 'current' });
  // `badge` takes no turns and so reads the same in both rows, while `standing` follows the bar.
  expect([standing(order, 'en', turns), badge(order, 'en')]).toEqual([stage, 'Ready at the sellers']);
});
