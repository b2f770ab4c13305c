/*
 * Draws the top bar of a shopping page: a back arrow, the title or brand with the place under it,
 * and the page's actions. The heading and the actions are built first as two pieces of JSX, and
 * the returned tree then decides where each goes. The heading sits in a button or a plain view,
 * and the actions stand in the row or, behind an ellipsis, on a second row. Whether that second
 * row is open is the only state kept here; the rest follows from the props.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaBrand } from '../../../visual_kit/shop/orva_brand';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { IconButton } from '../controls/icon_button';
import { shoppingCopy } from '../copy/shopping_copy';

type Props = {
  language: AppLanguage;
  /** The brand stands in for a missing one. */
  title?: string;
  location?: string | null;
  /**
   * Takes away only the line of text. With `locationPress` the title or brand is still a button.
   */
  hideLocation?: boolean;
  /** Makes one button of title and location. */
  locationPress?: () => unknown;
  /**
   * Without it there is no arrow, and the header gets a left padding of 20 instead of 8.
   */
  back?: () => unknown;
  about?: () => unknown;
  languageControl?: ReactNode;
  /** Both give up the spare height, on long pages. */
  compact?: boolean;
  dense?: boolean;
  /** Folds language and information away, for a long title. */
  titleFirst?: boolean;
  /** Leaves them out. */
  countryCityPicker?: boolean;
};

export function ShoppingHeader({
  language,
  title,
  location,
  hideLocation = false,
  locationPress,
  back,
  about,
  languageControl,
  compact = false,
  dense = false,
  titleFirst = false,
  countryCityPicker = false,
}: Props) {
  // Outlives a change of `titleFirst`: a row left open is open again when the prop comes back.
  const [expanded, setExpanded] = useState(false);
  // `||` rather than `??`, so an empty string asks for a city just as null does.
  const place = location || shoppingCopy(language, 'chooseCity');
  const heading = (
    <>
      {title ? (
        <OrvaText role="heading" numberOfLines={2} maxFontSizeMultiplier={1.3} style={styles.title}>
          {title}
        </OrvaText>
      ) : (
        <OrvaBrand app="buyer" width={96} height={28} />
      )}
      {!hideLocation && (
        <OrvaText numberOfLines={3} style={kitStyles.muted}>
          {locationPress ? `${place} · ${shoppingCopy(language, 'changeCity')}` : place}
        </OrvaText>
      )}
    </>
  );
  // False with `countryCityPicker`, which also removes the ellipsis below, as both places test
  // this value.
  const actions = !countryCityPicker && (
    <>
      {languageControl}
      {about && <IconButton icon="circle-help" label={shoppingCopy(language, 'info')} onPress={about} />}
    </>
  );
  return (
    <View style={[styles.header, !back && styles.home, (compact || dense) && styles.tight]}>
      <View style={styles.row}>
        {back && <IconButton icon="arrow-left" label={shoppingCopy(language, 'back')} onPress={back} />}
        {locationPress ? (
          <Pressable
            role="button"
            aria-label={shoppingCopy(language, 'chooseCity')}
            onPress={() => locationPress()}
            style={styles.heading}
          >
            {heading}
          </Pressable>
        ) : (
          <View style={styles.heading}>{heading}</View>
        )}
        {!titleFirst && actions}
        {titleFirst && actions && (
          <IconButton
            icon="ellipsis"
            label={shoppingCopy(language, 'more')}
            expanded={expanded}
            onPress={() => setExpanded(!expanded)}
          />
        )}
      </View>
      {titleFirst && expanded && actions && <View style={[styles.row, styles.folded]}>{actions}</View>}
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
