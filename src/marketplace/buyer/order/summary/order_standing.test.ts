import { followedOrderSchema } from '../order_reads';
import { badge, currentOrderFacts, orderHeading } from './order_standing';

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
