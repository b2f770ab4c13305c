import { fieldsOf } from '../../../toolkit/lenient_values';
import { pathForm } from '../../runtime/core/path_forms';
import type { SettledWrite } from '../engine/page_engine';
import type { BuyerStore } from './buyer_store';
import { openOrder, openTab } from './tabs';

const isConfirmation = pathForm('/baskets/{basket}/confirm');
const isAddition = pathForm('/baskets/{basket}/(sourced-)?lines');

/** Every write of an order is answered with that order. */
const orderOf = (reply: unknown): string | null => {
  const { id, portions } = fieldsOf(reply);
  return typeof id === 'string' && portions ? id : null;
};

/** The order that a lost confirmation has placed after all. */
export const placedOrder = ({ path, reply }: Pick<SettledWrite, 'path' | 'reply'>): string | null =>
  isConfirmation(path) ? orderOf(reply) : null;

/** Marks what is on screen as from before a write that has taken effect. */
export function outdate({ get, set }: Pick<BuyerStore, 'get' | 'set'>): void {
  const { projection } = get();
  if (projection) set({ projection: { ...projection, isOutdated: true } });
}

/** Shows what a write has come to whose answer had been lost. */
export function showSettled(store: BuyerStore, { path, reply, isAwaited }: SettledWrite): void {
  outdate(store);
  const placed = placedOrder({ path, reply });
  // The buyer may be reading the details of an order that is open already.
  const order = isAwaited ? orderOf(reply) : placed === store.get().orderID ? null : placed;
  if (order) openOrder(store, order);
  else if (isAddition(path)) {
    // The offer's page looks the same whether or not its product was added, and a second press would double it.
    if (isAwaited) openTab(store, 'basket');
    // The basket on screen is still without it, and calling that empty asks for a second.
    store.set({ addedNotice: true, ...(store.get().tab === 'basket' && { projection: null }) });
  }
}
