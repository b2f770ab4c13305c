import type { PlaceKind } from '../../discovery/places/commerce_search';
import type { BuyerState, Tab } from './buyer_state';
import type { BuyerStore } from './buyer_store';

/** Every change of tab. Else an old order's goods would stand in for the basket. */
export function openTab({ set }: BuyerStore, tab: Tab, also?: Partial<BuyerState>): void {
  set({
    tab,
    viewedBasketId: null,
    readOnlyOrder: null,
    checkout: false,
    addedNotice: false,
    step: 0,
    isDeciding: false,
    aim: null,
    ...also,
  });
}

/** Of the city's shops, none is open. */
export const NO_SHOP = { selected: null, shopping: null, market: null };

export function openPlaces(store: BuyerStore, initialKind: PlaceKind | null = null): void {
  openTab(store, store.get().city_id ? 'commerce' : 'markets', { initialKind, ...NO_SHOP });
}

export function openFooterItem(store: BuyerStore, item: 'home' | 'places' | 'basket' | 'orders'): void {
  if (item === 'home') openTab(store, 'markets', { choosingCity: false, ...NO_SHOP });
  else if (item === 'places') openPlaces(store);
  else openTab(store, item, { offset: 0 });
}

export function changeCity(store: BuyerStore): void {
  openTab(store, 'markets', { choosingCity: true, changingCity: true, manualEpoch: store.get().manualEpoch + 1 });
}

/** The home's button: into the places, unless only the city was changed. */
export function continueFromHome(store: BuyerStore): void {
  const { choosingCity, changingCity } = store.get();
  store.set({ choosingCity: false });
  if (!(choosingCity && changingCity)) openPlaces(store);
}

export function openOrder(store: BuyerStore, id: string): void {
  openTab(store, 'order', { orderID: id, details: false, replacement: null, evidence: null });
  store.owner.runtime.remember({ id, context: 'BUYER' }).catch(() => undefined);
}

/** False on the home, which has nothing behind it. */
export function rootBack(store: BuyerStore): boolean {
  const { tab, checkout, shopping, choosingCity, step, replacement } = store.get();
  if (tab === 'markets') store.set({ choosingCity: false });
  else if (tab === 'basket' && checkout) store.set({ checkout: false, failure: null });
  else if (tab === 'resolution' && step > 0) store.set({ step: 0 });
  else if (tab === 'replace' && shopping?.kind === 'STOREFRONT') {
    store.set({ shopping: { ...shopping, kind: 'VENUE', business: null, point: null } });
  } else if (tab === 'replace') {
    openTab(store, 'resolution', {
      // The case may be closed by now. Without one the goods were looked at from a problem's report.
      isDeciding: replacement !== null,
      // With the order's details open, the refused line's card stands far below them.
      aim: replacement && `refusal:${replacement.caseId}`,
    });
  } else if (tab === 'orderExpenses' || tab === 'resolution') openTab(store, 'order');
  else if (tab === 'expenses') openTab(store, 'orders', { offset: 0 });
  else if (tab === 'order') openTab(store, 'orders', { details: false });
  else if ((tab === 'offer' || tab === 'zemraBrowse') && shopping) {
    openTab(store, shopping.kind === 'STOREFRONT' ? 'storefront' : 'browse', { selected: null });
  } else openTab(store, 'markets', { selected: null });
  return tab !== 'markets' || choosingCity;
}
