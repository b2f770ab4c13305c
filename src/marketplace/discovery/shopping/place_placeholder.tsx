/*
 * Fills the room of a picture with an icon and a few words. The whole box is one image to a screen
 * reader, and its label is the same text that is on screen, so the words are spoken once.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';

export function PlacePlaceholder({ language }: { language: AppLanguage }) {
  const words = shoppingCopy(language, 'photo');
  return (
    <View accessible role="img" aria-label={words} style={styles.box}>
      <OrvaIcon name="image-off" size={20} color={orvaColors.muted} />
      <OrvaText style={styles.words}>{words}</OrvaText>
    </View>
  );
}

/**
 * The box has no size of its own: `flex: 1` lets it fill a parent that sets the height.
 */
const styles = StyleSheet.create({
  box: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    padding: 4,
    backgroundColor: orvaColors.pale,
  },
  words: { fontSize: 10, lineHeight: 13, textAlign: 'center' },
});
