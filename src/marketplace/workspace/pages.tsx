import type { ComponentType } from 'react';
import { BasketButton, BasketPage } from './basket/basket_page';
import { ExpensesPage, OrderExpensesPage, OrdersPage, SettlementButton } from './history/history_pages';
import { OrderButton, OrderTab } from './order/order_tab';
import { ReplacePage } from './problems/replace_page';
import { CataloguePage, CollectorsPage, PlacesPage } from './shopping/browsing_pages';
import { HomeButton, HomePage } from './shopping/home_page';
import { AddButton, OfferPage } from './shopping/offer_page';
import type { Tab } from './store/buyer_state';

/** What a tab shows, and the buttons that stand above the navigation bar. */
export const PAGES: Record<Tab, { Content: ComponentType; Buttons?: ComponentType }> = {
  markets: { Content: HomePage, Buttons: HomeButton },
  commerce: { Content: PlacesPage },
  browse: { Content: CataloguePage },
  storefront: { Content: CataloguePage },
  zemraBrowse: { Content: CollectorsPage },
  offer: { Content: OfferPage, Buttons: AddButton },
  basket: { Content: BasketPage, Buttons: BasketButton },
  orders: { Content: OrdersPage },
  expenses: { Content: ExpensesPage },
  orderExpenses: { Content: OrderExpensesPage, Buttons: SettlementButton },
  order: { Content: OrderTab, Buttons: OrderButton },
  resolution: { Content: OrderTab },
  replace: { Content: ReplacePage },
};
