import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { buyerAmount } from '../../ui_kit/format/amounts';
import { dotted } from '../../ui_kit/format/dotted';
import { showsNavigation } from '../order/order_view';
import { type BuyerState, basketOf, readOf } from '../store/buyer_state';
import { openFooterItem, openTab } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { basketMatchesBrowse, basketOriginLabel } from './place_names';
import { type FooterItem, ShoppingFooter } from './shopping_footer';

/** Null on the pages without a navigation bar. */
function activeItem(state: BuyerState): FooterItem | null {
  const { tab, choosingCity, checkout, selected } = state;
  const { orderFamily } = readOf(state);
  if (tab === 'markets') return choosingCity ? null : 'home';
  if (tab === 'basket') return checkout ? null : 'basket';
  if (tab === 'orders') return 'orders';
  if (tab === 'order') return orderFamily && showsNavigation(orderFamily, state.details) ? 'orders' : null;
  if (tab === 'offer') return selected ? null : 'places';
  return tab === 'commerce' || tab === 'zemraBrowse' || tab === 'browse' || tab === 'storefront' ? 'places' : null;
}

function BasketBar() {
  const { workspace, language } = useWorkspace();
  const basket = useBuyerState((state) => {
    const inCatalogue = state.tab === 'browse' || state.tab === 'storefront';
    return inCatalogue && basketMatchesBrowse(basketOf(state), state.country_code, state.city_id)
      ? basketOf(state)
      : null;
  });
  if (!basket) return null;
  const origin = basketOriginLabel(basket, language);
  const name = shoppingCopy(language, 'basket');
  const total = buyerAmount(basket.totals?.goods_subtotal, basket.totals?.currency_code, language);
  return (
    <Pressable
      role="button"
      aria-label={dotted(name, origin !== name && origin, total)}
      onPress={() => openTab(workspace, 'basket')}
      style={styles.basket}
    >
      <OrvaIcon name="shopping-basket" size={20} />
      <OrvaText numberOfLines={2} style={styles.origin}>
        {[origin, basket.data.lines.length].join(' · ')}
      </OrvaText>
      <OrvaText style={styles.total}>{total}</OrvaText>
      <OrvaIcon name="arrow-right" size={18} />
    </Pressable>
  );
}

/** A read, or a write whose result is unknown, doesn't bar the way to the other pages. */
export function PageFooter({ children }: { children?: ReactNode }) {
  const { workspace, language, openBuyerProfile } = useWorkspace();
  const active = useBuyerState(activeItem);
  const disabled = useBuyerState((state) => state.writing);
  return (
    <>
      {children && <View style={styles.buttons}>{children}</View>}
      <BasketBar />
      {active && (
        <ShoppingFooter
          language={language}
          active={active}
          disabled={disabled}
          onOpen={(item) => (item === 'profile' ? openBuyerProfile() : openFooterItem(workspace, item))}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  buttons: { paddingHorizontal: 20, paddingVertical: 8, gap: 8 },
  basket: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    margin: 8,
    paddingHorizontal: 12,
    borderRadius: 14,
    backgroundColor: orvaColors.accent,
  },
  origin: { flex: 1, fontSize: 13 },
  total: { fontWeight: '700' },
});
