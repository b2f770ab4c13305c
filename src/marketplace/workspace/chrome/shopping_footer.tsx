import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';

const ITEMS = [
  ['home', 'house'],
  ['places', 'map-pin'],
  ['basket', 'shopping-basket'],
  ['orders', 'history'],
  ['profile', 'user-round'],
] as const;
export type FooterItem = (typeof ITEMS)[number][0];

/** The plural doesn't fit under the icon. */
const SHORT_ORDERS: Partial<Record<AppLanguage, string>> = { tg: 'Фармоиш', uz: 'Buyurtma' };

type Props = {
  language: AppLanguage;
  active: FooterItem;
  disabled?: boolean;
  /** The items that lead somewhere; all of them unless it is given. */
  offered?: readonly FooterItem[];
  onOpen: (item: FooterItem) => void;
};

export function ShoppingFooter({ language, active, disabled = false, offered, onOpen }: Props) {
  const isBarred = (item: FooterItem) => offered !== undefined && !offered.includes(item);
  return (
    <View role="tablist" style={styles.bar}>
      {ITEMS.map(([item, icon]) => (
        <Pressable
          key={item}
          role="tab"
          aria-label={shoppingCopy(language, item)}
          aria-selected={item === active}
          disabled={disabled || isBarred(item)}
          onPress={() => onOpen(item)}
          style={[styles.item, item === active ? styles.active : isBarred(item) && styles.barred]}
        >
          <OrvaIcon name={icon} size={22} color={item === active ? orvaColors.text : orvaColors.muted} />
          <OrvaText numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.label}>
            {(item === 'orders' && SHORT_ORDERS[language]) || shoppingCopy(language, item)}
          </OrvaText>
        </Pressable>
      ))}
    </View>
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
  active: { backgroundColor: orvaColors.soft },
  barred: { opacity: 0.4 },
  label: { fontSize: 11, color: orvaColors.text },
});
