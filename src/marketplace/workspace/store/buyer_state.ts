import type { Fields } from '../../../toolkit/lenient_values';
import type { BuyerBasket } from '../../buyer/basket/basket_records';
import { type CheckoutChoices, initialChoices } from '../../buyer/checkout/checkout_choices';
import type { CheckoutProfile } from '../../buyer/checkout/destination';
import type { BuyerOrder } from '../../buyer/checkout/order_record';
import type { ExpenseHistoryPage, HistoryOrder } from '../../buyer/history/expense_record';
import type { Replacement } from '../../buyer/problems/replacement';
import type { CatalogueView } from '../../discovery/catalogue/catalogue_view';
import type { ShoppingScope } from '../../discovery/catalogue/offers_query';
import type { PlaceKind } from '../../discovery/places/commerce_search';
import type { Presentation } from '../../ui_kit/frame/order_surface';
import { AT_REST, type EngineState } from '../engine/page_engine';
import type { OrderFamily } from '../order/order_family';
import type { City } from './cities';

export type Tab =
  | 'markets'
  | 'commerce'
  | 'browse'
  | 'storefront'
  | 'zemraBrowse'
  | 'offer'
  | 'basket'
  | 'orders'
  | 'expenses'
  | 'order'
  | 'orderExpenses'
  | 'resolution'
  | 'replace';

/** What one read brings; each tab fills only its own. */
export type BuyerRead = {
  orderFamily?: OrderFamily;
  personProfile?: CheckoutProfile;
  basket?: BuyerBasket | null;
  /** What a confirmed basket became. */
  confirmedOrder?: BuyerOrder;
  orders?: readonly HistoryOrder[];
  historyMore?: boolean;
  expenseHistory?: ExpenseHistoryPage;
  expenseOrders?: Record<string, BuyerOrder>;
  cities?: readonly City[];
};

/** Where the buyer is. */
type BuyerPlace = {
  tab: Tab;
  country_code: string;
  city_id: string | null;
  /** The record that names the chosen city. */
  cityLabel: Fields | null;
  /** The venue that was opened last, by itself or through one of its offers. */
  market: (Fields & { venue_id: string }) | null;
  shopping: ShoppingScope | null;
  selected: Fields | null;
  requested_quantity: string;
  orderID: string | null;
  offset: number;
  historyFilter: 'active' | 'completed' | 'cancelled';
  /** The newest last. */
  catalogueViews: readonly CatalogueView[];
};

export type BuyerState = EngineState<BuyerRead> &
  BuyerPlace & {
    /** The stored place has been looked for on the phone. */
    restored: boolean;
    /** And the server has been asked about it. */
    browsingReady: boolean;
    /** Where the map was last found on the phone. */
    placeWithMap: string | null;
    choosingCity: boolean;
    changingCity: boolean;
    /** Counts the buyer's own choices of a place, which win over the stored one. */
    manualEpoch: number;
    /** The city's venues, as the home read them last. */
    markets: readonly Fields[];
    initialKind: PlaceKind | null;
    placesQuery: string;
    /** Set by the collectors' page while it shows. */
    collectorTitle?: string;
    maximum: string;
    description: string;
    addedNotice: boolean;
    checkout: boolean;
    choices: CheckoutChoices;
    continueReady: { scope: string; ready: boolean };
    /** Set while the goods of an order are looked at. */
    viewedBasketId: string | null;
    readOnlyOrder: BuyerOrder | null;
    details: boolean;
    /** The landmark that the order's page has yet to bring into sight. */
    aim: string | null;
    /** The title and the bottom button that the order's page asks for. */
    orderPresentation: Presentation | null;
    /** Of the problem report. */
    step: 0 | 1;
    /** The open page of problems has had one that waits for the buyer. */
    isDeciding: boolean;
    replacement: Replacement | null;
    /** The photo of refused goods that was asked for last. */
    evidence: { caseId: string; uri: string } | null;
  };

export function initialBuyerState(): BuyerState {
  return {
    ...AT_REST,
    tab: 'markets',
    country_code: '',
    city_id: null,
    cityLabel: null,
    market: null,
    shopping: null,
    selected: null,
    requested_quantity: '1',
    orderID: null,
    offset: 0,
    historyFilter: 'active',
    catalogueViews: [],
    restored: false,
    browsingReady: false,
    placeWithMap: null,
    choosingCity: true,
    changingCity: false,
    manualEpoch: 0,
    markets: [],
    initialKind: null,
    placesQuery: '',
    maximum: '',
    description: '',
    addedNotice: false,
    checkout: false,
    choices: initialChoices,
    continueReady: { scope: '', ready: false },
    viewedBasketId: null,
    readOnlyOrder: null,
    details: false,
    aim: null,
    orderPresentation: null,
    step: 0,
    isDeciding: false,
    replacement: null,
    evidence: null,
  };
}

export const viewOf = (state: BuyerState): string =>
  JSON.stringify([
    state.session.actor,
    state.session.generation,
    state.tab,
    state.market?.venue_id,
    state.orderID,
    state.offset,
    state.country_code,
    state.city_id,
    state.viewedBasketId,
  ]);

const NOTHING_READ: BuyerRead = {};

export const projectionOf = (state: BuyerState) => (state.projection?.view === viewOf(state) ? state.projection : null);
export const readOf = (state: BuyerState): BuyerRead => projectionOf(state)?.read ?? NOTHING_READ;
export const basketOf = (state: BuyerState): BuyerBasket | null => readOf(state).basket ?? null;
/** The basket that is still to be ordered. */
export function openBasketOf(state: BuyerState): BuyerBasket | null {
  const basket = basketOf(state);
  return basket?.status === 'EDITABLE' ? basket : null;
}
export const recoveryOf = (state: BuyerState) => (state.recovery?.view === viewOf(state) ? state.recovery : null);
export const isBusy = (state: BuyerState): boolean => state.loading || state.writing;

/** No write would be let through now. */
export const isBlocked = (state: BuyerState): boolean =>
  isBusy(state) || state.pending || state.stale || !state.session.active;
