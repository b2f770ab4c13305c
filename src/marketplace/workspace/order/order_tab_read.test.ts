import {
  checkoutProfileSchema,
  initialDestination,
  savedAddressDestination,
  selectedAddressCurrent,
} from '../../buyer/checkout/destination';
import { followedOrderSchema } from '../../buyer/order/order_reads';
import { orderDestination } from './order_tab_read';

const saved = { id: 'home', street_or_area: 'Rudaki', instructions: 'Ring twice' };
const profile = checkoutProfileSchema.parse({
  actor_user_id: 'buyer',
  profile: { data: { saved_addresses: [saved] } },
});
const order = followedOrderSchema.parse({
  id: 'order',
  buyer_id: 'buyer',
  current_revision: 1,
  data: { delivery: { saved_address_id: 'home', address: 'Rudaki', instructions: 'The green gate' } },
});
const ofNextBasket = { ...savedAddressDestination(saved, initialDestination), instructions: 'Leave it at the door' };

test.each([
  ['after a restart', initialDestination],
  ['beside the comment of the next basket', ofNextBasket],
])('the delivery of an order is quoted with its own comment %s', (_, typed) => {
  expect(orderDestination(order, profile, typed)).toMatchObject({
    saved_address_id: 'home',
    instructions: 'The green gate',
  });
});

test('an address that was edited after the order is not taken for the one that was agreed', () => {
  const delivery = { ...order.data.delivery, destination: saved };
  const agreed = { ...order, data: { ...order.data, delivery } };
  const moved = { ...saved, street_or_area: 'Somoni' };
  const nowAtHome = checkoutProfileSchema.parse({
    actor_user_id: 'buyer',
    profile: { data: { saved_addresses: [moved] } },
  });
  for (const typed of [initialDestination, savedAddressDestination(moved, initialDestination)]) {
    const form = orderDestination(agreed, nowAtHome, typed);
    expect(form.address).toBe('Rudaki');
    expect(selectedAddressCurrent(nowAtHome, form)).toBe(false);
    expect(selectedAddressCurrent(profile, orderDestination(agreed, profile, typed))).toBe(true);
  }
});
