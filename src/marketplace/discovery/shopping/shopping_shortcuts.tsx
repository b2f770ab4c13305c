/*
 * Draws four tiles, one for each kind of place on offer, and under them a button to the catalogue
 * unless the page has that elsewhere. One list gives each tile its kind, icon and label; a tap
 * hands the kind to `onPlaces`, and the parent does the rest. The window's width and the text size
 * decide whether two tiles share a row or each has its own.
 */
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import type { PlaceKind } from '../places/commerce_search';
import { mallLabel, placeRefineText, placeText } from './place_copy';
import { shoppingStyles } from './shopping_styles';

/** The kinds of places, a tile each. */
export function ShoppingShortcuts({
  language,
  disabled = false,
  catalogueInHeading = false,
  onPlaces,
  onCatalogue,
}: {
  language: AppLanguage;
  disabled?: boolean;
  /** The way to the catalogue stands elsewhere on the page. */
  catalogueInHeading?: boolean;
  onPlaces: (kind: PlaceKind) => unknown;
  /**
   * Optional because no button calls it when `catalogueInHeading` is set.
   */
  onCatalogue?: () => unknown;
}) {
  // The hook renders again when the window or the text size changes, so the layout follows. A
  // width of 390 at scale 1 gives 390 and two tiles to a row; at scale 1.5 it gives 260, which is
  // under 300, and each tile takes a whole row.
  const { width, fontScale } = useWindowDimensions();
  // Two to a row, large text would break in the middle of a word.
  const isCramped = width / fontScale < 300;
  // `as const` keeps each entry a tuple of three with literal types, so the kind and the icon keep
  // their exact values when they are passed on. The kind is also the key and may stand here only
  // once.
  const tiles = [
    ['MARKET', 'store', placeText(language, 'markets')],
    ['STORE', 'shopping-bag', placeText(language, 'stores')],
    ['SUPERMARKET', 'shopping-basket', placeRefineText(language, 'supermarkets')],
    ['SHOPPING_CENTER', 'building2', mallLabel(language)],
  ] as const;
  return (
    <>
      <View style={styles.tiles}>
        {tiles.map(([kind, icon, label]) => (
          <Pressable
            key={kind}
            role="button"
            aria-label={label}
            disabled={disabled}
            onPress={() => onPlaces(kind)}
            style={[styles.tile, isCramped && styles.wideTile, disabled && shoppingStyles.faded]}
          >
            <OrvaIcon name={icon} size={22} />
            <OrvaText style={styles.name}>{label}</OrvaText>
          </Pressable>
        ))}
      </View>
      {!catalogueInHeading && (
        <Button
          compact
          secondary
          title={placeText(language, 'catalogue')}
          disabled={disabled}
          onPress={() => onCatalogue?.()}
        />
      )}
    </>
  );
}

/**
 * A basis of 45% leaves room for the gap: in 360 points two tiles take 162 each and 10 between
 * them, then grow to fill the row. With 50% they would need 370 and wrap. `wideTile` must come
 * after `tile` in the style list, or its basis of 100% would be overridden.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexGrow: 1,
    flexBasis: '45%',
    gap: 6,
    padding: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 14,
    backgroundColor: orvaColors.surface,
  },
  wideTile: { flexBasis: '100%', flexDirection: 'row', alignItems: 'center', gap: 12 },
  name: { flexShrink: 1, fontSize: 14, fontWeight: '600' },
});
