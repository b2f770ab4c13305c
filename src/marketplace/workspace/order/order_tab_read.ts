import {
  type CheckoutProfile,
  type DestinationEntry,
  savedAddressDestination,
  savedAddressesOf,
} from '../../buyer/checkout/destination';
import { withQuotedDestination } from '../../buyer/order/order_decisions';
import { type FollowedOrder, quotedDestinationSchema } from '../../buyer/order/order_reads';
import { readPersonOnboarding } from '../../onboarding/records/person_onboarding';
import { required } from '../../ui_kit/format/bindings';
import type { Reading } from '../engine/page_engine';
import type { BuyerStore } from '../store/buyer_store';
import type { OrderView } from './order_view';
import { readOrderFamily } from './read_order_family';

export const readOrderTab = async ({ owner: { api }, get }: BuyerStore, { actor, trace }: Reading) => {
  const id = required(get().orderID);
  return {
    personProfile: readPersonOnboarding(await trace.read('profile', api.personOnboarding), actor),
    orderFamily: await trace.read('order', () => readOrderFamily(api, id, actor)),
  };
};

/** The delivery form of an order that has just been opened: its address, and the access typed at the checkout. */
export function orderDestination(
  order: FollowedOrder,
  profile: CheckoutProfile | null,
  typed: DestinationEntry,
): DestinationEntry {
  const { delivery } = order.data;
  const saved = savedAddressesOf(profile).find(({ id }) => id === delivery?.saved_address_id);
  if (saved) return saved.id === typed.saved_address_id ? typed : savedAddressDestination(saved, typed);
  const { saved_address_id, destination, ...form } = typed;
  return withQuotedDestination(form, {
    ...form,
    lat: null,
    lon: null,
    ...quotedDestinationSchema.safeParse(delivery).data,
  });
}

export const surfaceIdentity = ({ actor, generation }: OrderView['session'], order: FollowedOrder): string =>
  JSON.stringify([
    [actor, generation, order.id, order.current_revision, order.context_generation],
    [order.assignment_reference?.id, order.assignment_reference?.generation],
    order.zemra_groups.map(({ id, revision, assignment_generation }) => [id, revision, assignment_generation]),
  ]);
