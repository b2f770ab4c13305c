import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { orderTotals } from '../../ui_kit/format/order_presentation';
import { shoppingBasketCount } from '../../ui_kit/format/reads';
import { showsNavigation } from '../order/order_view';
import { type BuyerState, openBasketOf, readOf } from '../store/buyer_state';
import { openFooterItem } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { basketMatchesBrowse, basketOriginLabel } from './place_names';
import { ShoppingFooter } from './shopping_footer';

type Active = ComponentProps<typeof ShoppingFooter>['active'];

const ACTIVE: Partial<Record<BuyerState['tab'], Active>> = {
  markets: 'home',
  commerce: 'places',
  zemraBrowse: 'places',
  browse: 'catalogue',
  storefront: 'catalogue',
  offer: 'product',
  basket: 'basket',
  order: 'orders',
  orders: 'orders',
};

/** Null on the pages without a navigation bar. */
function activeItem(state: BuyerState): Active | null {
  const { tab, choosingCity, checkout, selected, details } = state;
  const { orderFamily } = readOf(state);
  const isBarred =
    (tab === 'markets' && choosingCity) ||
    (tab === 'basket' && checkout) ||
    (tab === 'offer' && selected !== null) ||
    (tab === 'order' && !(orderFamily && showsNavigation(orderFamily, details)));
  return isBarred ? null : (ACTIVE[tab] ?? null);
}

function Navigation({ active }: { active: Active }) {
  const { workspace, language, openBuyerProfile } = useWorkspace();
  const basket = useBuyerState(openBasketOf);
  const isOfCity = useBuyerState((state) =>
    basketMatchesBrowse(openBasketOf(state), state.country_code, state.city_id),
  );
  const disabled = useBuyerState((state) => state.writing);
  const { goods_subtotal, currency_code } = orderTotals(basket);
  return (
    <ShoppingFooter
      language={language}
      active={active}
      disabled={disabled}
      onHome={() => openFooterItem(workspace, 'home')}
      onPlaces={() => openFooterItem(workspace, 'places')}
      onBasket={() => openFooterItem(workspace, 'basket')}
      onOrders={() => openFooterItem(workspace, 'orders')}
      onProfile={() => openBuyerProfile()}
      showBasketSummary={isOfCity}
      origin={basketOriginLabel(basket, language)}
      count={shoppingBasketCount(basket)}
      total={goods_subtotal == null ? undefined : buyerAmount(goods_subtotal, currency_code, language)}
    />
  );
}

/** A read, or a write whose result is unknown, doesn't bar the way to the other pages. */
export function PageFooter({ children }: { children?: ReactNode }) {
  const active = useBuyerState(activeItem);
  return (
    <>
      {children && <View style={styles.buttons}>{children}</View>}
      {active && <Navigation active={active} />}
    </>
  );
}

const styles = StyleSheet.create({ buttons: { paddingHorizontal: 20, paddingVertical: 8, gap: 8 } });
