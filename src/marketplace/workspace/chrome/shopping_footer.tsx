import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { useKeyboardHeight } from '../../../visual_kit/above_keyboard';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { dotted } from '../../ui_kit/format/dotted';

/** The plural doesn't fit under the icon. */
const SHORT_ORDERS: Partial<Record<AppLanguage, string>> = { tg: 'Фармоиш', uz: 'Buyurtma' };

type Props = {
  language: AppLanguage;
  /** The last two count as "places", and show what is in the basket. */
  active: 'home' | 'places' | 'basket' | 'orders' | 'profile' | 'catalogue' | 'product';
  disabled?: boolean;
  /** An item without its callback leads nowhere, and shows so. */
  onHome?: () => unknown;
  onPlaces?: () => unknown;
  onBasket?: () => unknown;
  onOrders?: () => unknown;
  onProfile?: () => unknown;
  /** Of the basket: where its goods come from, its lines and their price. */
  origin?: string;
  count?: number;
  total?: string;
  showBasketSummary?: boolean;
};

/** While somebody types, the tabs give their place up to the page. */
export function ShoppingFooter(props: Props) {
  const { active, showBasketSummary = true } = props;
  const isTyping = useKeyboardHeight() > 0;
  const isShopping = active === 'catalogue' || active === 'product';
  return (
    <>
      {isShopping && showBasketSummary && <BasketSummary {...props} />}
      {!isTyping && <Tabs {...props} selectedItem={isShopping ? 'places' : active} />}
    </>
  );
}

function Tabs({ selectedItem, ...props }: Props & { selectedItem: Props['active'] }) {
  const { language, disabled = false } = props;
  const items = [
    ['home', 'house', props.onHome],
    ['places', 'map-pin', props.onPlaces],
    ['basket', 'shopping-basket', props.onBasket],
    ['orders', 'history', props.onOrders],
    ['profile', 'user-round', props.onProfile],
  ] as const;
  return (
    <View role="tablist" style={styles.bar}>
      {items.map(([item, icon, open]) => {
        const selected = item === selectedItem;
        return (
          <Pressable
            key={item}
            role="tab"
            aria-label={shoppingCopy(language, item)}
            aria-selected={selected}
            disabled={disabled || !open}
            onPress={() => open?.()}
            style={[styles.item, selected ? styles.selected : !open && styles.off]}
          >
            <OrvaIcon name={icon} size={22} color={selected ? orvaColors.text : orvaColors.muted} />
            <OrvaText numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.label}>
              {(item === 'orders' && SHORT_ORDERS[language]) || shoppingCopy(language, item)}
            </OrvaText>
          </Pressable>
        );
      })}
    </View>
  );
}

function BasketSummary({ language, origin, count, total, disabled, onBasket }: Props) {
  const name = shoppingCopy(language, 'basket');
  return (
    <Pressable
      role="button"
      aria-label={dotted(name, origin !== name && origin, total)}
      disabled={disabled}
      onPress={() => onBasket?.()}
      style={styles.basket}
    >
      <OrvaIcon name="shopping-basket" size={20} />
      <OrvaText numberOfLines={2} style={styles.origin}>
        {dotted(origin || shoppingCopy(language, 'inBasket'), count?.toString())}
      </OrvaText>
      {total ? <OrvaText style={styles.total}>{total}</OrvaText> : null}
      <OrvaIcon name="arrow-right" size={18} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    padding: 6,
    borderTopWidth: 1,
    borderColor: orvaColors.border,
    backgroundColor: orvaColors.surface,
  },
  item: { flex: 1, minHeight: 54, gap: 2, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  selected: { backgroundColor: orvaColors.soft },
  off: { opacity: 0.4 },
  label: { fontSize: 11, color: orvaColors.text },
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
