import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { OrvaBrand } from '../../../visual_kit/shop/orva_brand';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { IconButton } from '../../ui_kit/controls/icon_button';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { changeCity, rootBack } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { buyerHomeText } from './home_copy';
import { pageHeading } from './page_heading';

/** Long pages, where the header gives up its spare height. */
const TIGHT_TABS = [
  'basket',
  'order',
  'orders',
  'expenses',
  'orderExpenses',
  'resolution',
  'replace',
  'zemraBrowse',
  'browse',
  'storefront',
];

export function ShoppingHeader() {
  const { workspace, language, t, languageControl, openAbout } = useWorkspace();
  const { title, location } = useBuyerState((state) => pageHeading(state, language, t));
  const { isHome, isPicker, isTight, titleFirst } = useBuyerState(({ tab, choosingCity, changingCity, shopping }) => ({
    isHome: tab === 'markets' && !choosingCity,
    isPicker: tab === 'markets' && choosingCity && changingCity,
    isTight: TIGHT_TABS.includes(tab),
    titleFirst: tab === 'markets' ? choosingCity : tab === 'browse' && shopping?.kind === 'CITY',
  }));
  const [expanded, setExpanded] = useState(false);

  const heading = (
    <>
      {title ? (
        <OrvaText role="heading" numberOfLines={2} style={styles.title}>
          {title}
        </OrvaText>
      ) : (
        <OrvaBrand app="buyer" width={96} height={28} />
      )}
      {location ? (
        <OrvaText numberOfLines={2} style={s.muted}>
          {isHome ? `${location} · ${buyerHomeText(language, 'changeCity')}` : location}
        </OrvaText>
      ) : null}
    </>
  );
  const actions = (
    <>
      {languageControl}
      <IconButton icon="circle-help" label={shoppingCopy(language, 'info')} onPress={openAbout} />
    </>
  );
  return (
    <View style={[styles.header, isHome && styles.home, isTight && styles.tight]}>
      <View style={styles.row}>
        {!isHome && (
          <IconButton icon="arrow-left" label={buyerHomeText(language, 'back')} onPress={() => rootBack(workspace)} />
        )}
        {isHome ? (
          <Pressable
            role="button"
            aria-label={shoppingCopy(language, 'chooseCity')}
            onPress={() => changeCity(workspace)}
            style={styles.heading}
          >
            {heading}
          </Pressable>
        ) : (
          <View style={styles.heading}>{heading}</View>
        )}
        {!titleFirst && actions}
        {titleFirst && !isPicker && (
          <IconButton
            icon="ellipsis"
            label={buyerHomeText(language, 'more')}
            expanded={expanded}
            onPress={() => setExpanded(!expanded)}
          />
        )}
      </View>
      {titleFirst && !isPicker && expanded && <View style={[styles.row, styles.folded]}>{actions}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { paddingHorizontal: 8, paddingVertical: 6 },
  tight: { paddingVertical: 2 },
  home: { paddingLeft: 20 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  folded: { justifyContent: 'flex-end' },
  heading: { flex: 1, minHeight: 48, justifyContent: 'center' },
  title: { fontSize: 18, fontWeight: '700' },
});
