/*
 * Draws the bottom tabs of the business look, in a bar of four or five. `onRoute` decides which:
 * with it the bar has five tabs and some of them report there, without it each of the four reports
 * to `onSelect`. Both bars ask `isOff` whether a tab can be pressed, and neither keeps a selection
 * of its own; the caller passes it in.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { useKeyboardHeight } from '../../../../visual_kit/above_keyboard';
import { orvaColors } from '../../../../visual_kit/shop/design_tokens';
import { useBusinessVisual } from '../../../../visual_kit/shop/looks';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaMaterialIcons } from '../../../../visual_kit/shop/orva_material_icons';
import { businessCopy, businessNavLabel } from '../../copy/business_copy';
import { copyTable } from '../../copy/copy_table';
import { Tab } from '../tab';
import { businessStyles } from './business_styles';

/**
 * `id` is what the caller hears and compares, `key` only looks up the texts. They differ for two
 * tabs: "home" is worded by "work" and "inbox" by "orders".
 */
const FOUR_TABS = [
  { id: 'home', key: 'work', icon: 'storefront' },
  { id: 'inbox', key: 'orders', icon: 'receipt-long' },
  { id: 'tools', key: 'tools', icon: 'dashboard' },
  { id: 'profile', key: 'profile', icon: 'person-outline' },
] as const;

const FIVE_TABS = [
  { id: 'home', icon: 'house' },
  { id: 'inbox', icon: 'package' },
  { id: 'scan', icon: 'scan-line' },
  { id: 'products', icon: 'tag' },
  { id: 'seller', icon: 'store' },
] as const;

/**
 * The texts of a row stand by language in a fixed order: English, Russian, Tajik, Spanish, Uzbek.
 * A new row has to keep it.
 */
const tabLabel = copyTable({
  home: ['Today', 'Сегодня', 'Имрӯз', 'Hoy', 'Bugun'],
  inbox: ['Orders', 'Заказы', 'Фармоишҳо', 'Pedidos', 'Buyurtmalar'],
  scan: ['Scanner', 'Сканер', 'Сканер', 'Escáner', 'Skaner'],
  products: ['Products', 'Товары', 'Молҳо', 'Productos', 'Tovarlar'],
  seller: ['Business', 'Бизнес', 'Бизнес', 'Negocio', 'Biznes'],
});

/**
 * Derived from the four tabs, so an id added there widens `onSelect` too.
 */
export type BusinessSection = (typeof FOUR_TABS)[number]['id'];
export type BusinessRoute = 'scan' | 'products' | 'seller';

type BusinessNavProps = {
  /**
   * A plain string, because a page may be open that has no tab of its own, such as "businesses".
   */
  selected: string;
  onSelect: (id: BusinessSection) => void;
  /** With it the bar has five tabs. */
  onRoute?: (id: BusinessRoute) => void;
  disabled?: boolean;
  ordersEnabled?: boolean;
  toolsEnabled?: boolean;
  productsEnabled?: boolean;
  scannerEnabled?: boolean;
  /** For a host that has no scanner to open. */
  withoutScanner?: boolean;
};

type TabsProps = BusinessNavProps & { language: AppLanguage };

/**
 * The defaults differ: orders and tools are off until they are enabled, products and the scanner
 * are on until they are switched off. Home and profile are off only with the whole bar. "seller"
 * follows `toolsEnabled`, like the tools tab it stands for in the bar of five.
 */
function isOff(id: BusinessSection | BusinessRoute, bar: BusinessNavProps): boolean {
  const { ordersEnabled, toolsEnabled, productsEnabled = true, scannerEnabled = true } = bar;
  const enabled = {
    home: true,
    profile: true,
    inbox: ordersEnabled,
    tools: toolsEnabled,
    seller: toolsEnabled,
    products: productsEnabled,
    scan: scannerEnabled,
  };
  return bar.disabled || !enabled[id];
}

/** The bottom bar; nothing outside the business look. It gives its place up to a form while somebody types. */
export function BusinessNav(bar: BusinessNavProps) {
  const look = useBusinessVisual();
  // Both hooks run before the early return, so their order stays the same when the keyboard opens.
  const isTyping = useKeyboardHeight() > 0;
  if (!look || isTyping) return null;
  const Tabs = bar.onRoute ? FiveTabs : FourTabs;
  return (
    <View role="tablist" style={businessStyles.nav}>
      <Tabs {...bar} language={look.language} />
    </View>
  );
}

/**
 * The tab gets two texts: `label` from the general copy and `caption` from the navigation's own.
 */
function FourTabs({ language, ...bar }: TabsProps) {
  return FOUR_TABS.map(({ id, key, icon }) => (
    <Tab
      key={id}
      label={businessCopy(language, key)}
      caption={businessNavLabel(language, key)}
      selected={id === bar.selected}
      disabled={isOff(id, bar)}
      onPress={() => bar.onSelect(id)}
      box={[businessStyles.tab, id === bar.selected && styles.selected, isOff(id, bar) && businessStyles.disabled]}
      type={businessStyles.tabText}
    >
      <OrvaMaterialIcons name={icon} size={23} />
    </Tab>
  ));
}

function FiveTabs({ language, ...bar }: TabsProps) {
  // Tools, profile and the list of businesses have no tab here, so "seller" lights up for them:
  // `selected` "profile" marks "seller", while "inbox" marks itself.
  const selected = ['tools', 'profile', 'businesses'].includes(bar.selected) ? 'seller' : bar.selected;
  // Without a scanner the tab is left out rather than disabled, which leaves four. Home and inbox
  // are sections and go to `onSelect`; the other three are routes and go to `onRoute`. The
  // selected background lies on the holder around the icon, not on the whole tab as in the bar of
  // four.
  return FIVE_TABS.filter(({ id }) => id !== 'scan' || !bar.withoutScanner).map(({ id, icon }) => (
    <Tab
      key={id}
      label={tabLabel(language, id)}
      selected={id === selected}
      disabled={isOff(id, bar)}
      onPress={() => (id === 'home' || id === 'inbox' ? bar.onSelect(id) : bar.onRoute?.(id))}
      box={[businessStyles.tab, isOff(id, bar) && businessStyles.disabled]}
      type={[businessStyles.tabText, styles.caption, id === selected && styles.selectedCaption]}
    >
      <View style={[styles.holder, id === selected && styles.selected]}>
        <OrvaIcon name={icon} size={23} />
      </View>
    </Tab>
  ));
}

const styles = StyleSheet.create({
  selected: { backgroundColor: orvaColors.soft },
  holder: { width: 44, height: 32, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  caption: { fontSize: 11, lineHeight: 16 },
  selectedCaption: { fontWeight: '600' },
});
