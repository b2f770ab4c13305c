/*
 * Shows a card for content that is loading, failed, stale or empty, with a retry button if the
 * parent offers one. The state's name is itself the key of the heading text, so a new state needs
 * a text of the same name.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';

export function ShoppingState({
  language,
  state,
  retry,
}: {
  language: AppLanguage;
  state: 'loading' | 'error' | 'stale' | 'empty';
  /**
   * The button depends on this alone and not on the state, so leave it out where a retry makes no
   * sense.
   */
  retry?: () => unknown;
}) {
  // The polite live region has a change of state read out without cutting off speech;
  // `collapsable={false}` keeps Android from flattening the view away.
  return (
    <View aria-live="polite" collapsable={false} style={[kitStyles.card, state === 'stale' && styles.stale]}>
      <OrvaText style={styles.heading}>{shoppingCopy(language, state)}</OrvaText>
      {state === 'empty' && <OrvaText style={kitStyles.muted}>{shoppingCopy(language, 'emptyBody')}</OrvaText>}
      {retry && <Button secondary title={shoppingCopy(language, 'retry')} onPress={() => retry()} />}
    </View>
  );
}

const styles = StyleSheet.create({
  stale: { backgroundColor: orvaColors.soft },
  heading: { fontSize: 16, lineHeight: 23, fontWeight: '600' },
});
