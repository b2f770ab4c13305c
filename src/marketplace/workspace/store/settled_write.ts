import { fieldsOf } from '../../../toolkit/lenient_values';
import { pathForm } from '../../runtime/core/path_forms';
import type { SettledWrite } from '../engine/page_engine';
import type { BuyerStore } from './buyer_store';
import { openOrder, openTab } from './tabs';

const isConfirmation = pathForm('/baskets/{basket}/confirm');
const isAddition = pathForm('/baskets/{basket}/(sourced-)?lines');

/** Shows what a write has come to whose answer had been lost. */
export function showSettled(store: BuyerStore, { path, reply, isAwaited }: SettledWrite): void {
  const { id, portions } = fieldsOf(reply);
  // Every write of an order is answered with that order, whose details the buyer may be reading.
  const isNews = isConfirmation(path) && store.get().orderID !== id;
  if (typeof id === 'string' && portions && (isAwaited || isNews)) openOrder(store, id);
  else if (isAddition(path)) {
    // The offer's page looks the same whether or not its product was added, and a second press would double it.
    if (isAwaited) openTab(store, 'basket');
    // The basket on screen is still without it, and calling that empty asks for a second.
    store.set({ addedNotice: true, ...(store.get().tab === 'basket' && { projection: null }) });
  }
}
