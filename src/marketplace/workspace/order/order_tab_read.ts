import {
  type CheckoutProfile,
  type DestinationEntry,
  deliveryAddressLabel,
  deliveryAddressSchema,
  readCheckoutProfile,
  savedAddressDestination,
  savedAddressesOf,
  withoutSavedAddress,
} from '../../buyer/checkout/destination';
import { isAtReceipt, withQuotedDestination } from '../../buyer/order/order_decisions';
import { type FollowedOrder, quotedDestinationSchema } from '../../buyer/order/order_reads';
import type { ReadStage } from '../../runtime/core/read_trace';
import { required } from '../../ui_kit/format/bindings';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';
import { PartialRead, type Reading } from '../engine/page_engine';
import { type BuyerRead, type BuyerState, readOf } from '../store/buyer_state';
import type { BuyerStore } from '../store/buyer_store';
import type { OrderView } from './order_view';
import { orderAlone, readOrder, readOrderFamily } from './read_order_family';

/** Where one of these fails, the order is shown without all but itself. */
const SUPPORTING: readonly ReadStage[] = ['expenses', 'quotes', 'plan', 'participant', 'refusal', 'delivery', 'other'];

export async function readOrderTab({ owner: { api }, get }: BuyerStore, reading: Reading): Promise<BuyerRead> {
  const { actor, trace } = reading;
  const id = required(get().orderID);
  const [personProfile, order] = await Promise.all([
    trace.read('profile', async () => readCheckoutProfile(await api.personOnboarding(), actor)),
    readOrder(api, id, reading),
  ]);
  try {
    return { personProfile, orderFamily: await readOrderFamily(api, order, reading) };
  } catch (error) {
    const shown = readOf(get()).orderFamily;
    const isShownWhole = shown?.partial === false && shown.order.current_revision === order.current_revision;
    const isLost = SUPPORTING.includes(trace.currentStage()) && ['connection', 'read'].includes(recoveryKind(error));
    throw isLost && !isShownWhole ? new PartialRead({ personProfile, orderFamily: orderAlone(order) }, error) : error;
  }
}

/** The receipt is a new page, read from its top: the buyer was last far down in the details, paying the courier. */
export function showsReceipt(state: BuyerState): boolean {
  const { orderFamily } = readOf(state);
  return orderFamily !== undefined && isAtReceipt(orderFamily.order, orderFamily.delivery);
}

/** The delivery form of an order that has just been opened: its address and comment, and the access last typed. */
export function orderDestination(
  order: FollowedOrder,
  profile: CheckoutProfile | null,
  typed: DestinationEntry,
): DestinationEntry {
  const { delivery } = order.data;
  const saved = savedAddressesOf(profile).find(({ id }) => id === delivery?.saved_address_id);
  // Edited since, it is another place: the order's own copy then shows, until the buyer chooses one again.
  const isSamePlace = saved !== undefined && deliveryAddressLabel(saved) === delivery?.address;
  const agreed = isSamePlace ? saved : deliveryAddressSchema.safeParse(delivery?.destination).data;
  if (agreed) {
    const entry = savedAddressDestination(agreed, typed);
    const floor = agreed.id === typed.saved_address_id ? typed.floor : entry.floor;
    return { ...entry, floor, instructions: delivery?.instructions ?? entry.instructions };
  }
  const form = withoutSavedAddress(typed);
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
