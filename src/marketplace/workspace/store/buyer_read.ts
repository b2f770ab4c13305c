/*
 * Reads from the server what the open tab shows. readTab looks up the reader by the tab in the
 * state and falls back to the basket alone; the home and the basket tab build on that same basket
 * read and add their own. Most results go back to the caller as a BuyerRead, but the home also
 * writes the venues and the city's name into the state, and only while its reading is still
 * current.
 */
import { fieldsOf, textOrNull } from '../../../toolkit/lenient_values';
import { type BuyerBasket, readBasket } from '../../buyer/basket/basket_records';
import { readCheckoutProfile } from '../../buyer/checkout/destination';
import { type BuyerOrder, buyerOrderSchema } from '../../buyer/checkout/order_record';
import { rows } from '../../ui_kit/format/reads';
import type { Reading } from '../engine/page_engine';
import { readExpenses, readOrders } from '../history/history_reads';
import { readOrderTab } from '../order/order_tab_read';
import { readResolution } from '../problems/problem_flows';
import type { BuyerRead, Tab } from './buyer_state';
import type { BuyerStore } from './buyer_store';
import { readCities } from './cities';
import { openTab } from './tabs';

export type TabRead = (store: BuyerStore, reading: Reading) => Promise<BuyerRead>;

const readOwnBasket: TabRead = async ({ owner: { api }, get }, { trace }) => {
  // Set while the goods of an order are looked at; then that basket is read by its id in place of
  // the buyer's current one.
  const { viewedBasketId } = get();
  const answer = await trace.read('basket', () => (viewedBasketId ? api.basketById(viewedBasketId) : api.basket()));
  return { basket: readBasket(answer) };
};

async function readMarkets({ owner: { api }, get }: BuyerStore) {
  const { country_code, city_id } = get();
  // Before a city is chosen there is nothing to ask for, and the home simply has no venues.
  if (!country_code || !city_id) return [];
  // The state's offset may still be that of the order history.
  return rows(await api.markets({ country_code, city_id, limit: 20, offset: 0 })).map(fieldsOf);
}

const readHome: TabRead = async (store, reading) => {
  const { country_code, orderID } = store.get();
  // The order that was open last is opened again once, at the workspace's start.
  const remembered = orderID ? null : textOrNull(fieldsOf(await store.owner.runtime.restore('BUYER')).id);
  // Changes the tab and the order id, which are both part of viewOf, so the state is then at
  // another view than the one this read began for.
  if (remembered && reading.isCurrent()) openTab(store, 'order', { orderID: remembered });
  const { basket } = await readOwnBasket(store, reading);
  // The two requests run side by side. If either fails the whole read fails, and the basket that
  // was already read isn't returned.
  const [cities, markets] = await Promise.all([readCities(store.owner.api, country_code), readMarkets(store)]);
  // A stored city that was taken without a connection gets its name here.
  const cityLabel = store.get().cityLabel ?? cities.find(({ id }) => id === store.get().city_id) ?? null;
  // The venues go into the state and not into the answer, because venueOf still needs them on
  // other tabs, where the home's read no longer counts. Without the check a late answer could put
  // one city's venues under another.
  if (reading.isCurrent()) store.set({ cityLabel, markets });
  return { basket, cities };
};

/** The goods of a confirmed basket may have been replaced or removed since. */
function withOrderedGoods(basket: BuyerBasket, { data: { lines, totals } }: BuyerOrder): BuyerBasket {
  // An order without totals leaves those of the basket standing. The result is written both to the
  // basket and to its data, so that the two can't differ.
  const ordered = totals ?? basket.totals;
  return { ...basket, totals: ordered, data: { ...basket.data, lines, totals: ordered } };
}

const readBasketTab: TabRead = async (store, reading) => {
  const { api } = store.owner;
  const { trace, actor } = reading;
  const personProfile = readCheckoutProfile(await trace.read('profile', api.personOnboarding), actor);
  const { basket } = await readOwnBasket(store, reading);
  // Falsy for a basket that isn't confirmed and for a confirmed one without an order id; either is
  // shown as it was read.
  const id = basket?.status === 'CONFIRMED' && basket.current_order_id;
  if (!id) return { personProfile, basket };
  const order = buyerOrderSchema.parse(await trace.read('order', () => api.order(id)));
  // The order's lines and totals are about to replace those of the basket, so it must be the order
  // that was asked for, belong to this actor and come from this very basket.
  const isOfBasket = order.id === id && order.buyer_id === actor && order.basket_id === basket.id;
  trace.guard('order', isOfBasket, 'KELVO_ORDER_HISTORY_SCOPE_CHANGED');
  return { personProfile, basket: withOrderedGoods(basket, order), confirmedOrder: order };
};

/** A tab that isn't named reads the basket alone. */
const READS: Partial<Record<Tab, TabRead>> = {
  markets: readHome,
  basket: readBasketTab,
  orders: readOrders,
  expenses: readExpenses,
  orderExpenses: readOrderTab,
  order: readOrderTab,
  resolution: readResolution,
};

export const readTab: TabRead = (store, reading) => (READS[store.get().tab] ?? readOwnBasket)(store, reading);
