/*
 * Draws a folded row that asks why something can't be bought and, once it is tapped, the list of
 * blockers under it. Whether the row is open lives in the component's own state, so each mounted
 * row folds by itself. The blockers are not looked into here: they go on to the shared list with
 * the buyer as audience.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { onFirstTap } from '../../../platform/double_tap';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { textIn } from '../../texts/language_tuple';
import { Blockers } from '../../ui_kit/controls/blockers';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingStyles } from './shopping_styles';

/**
 * The place in the tuple stands for the language: English, Russian, Tajik, Spanish, Uzbek. A text
 * put in another place would show up in the wrong language.
 */
const WHY = [
  'Why unavailable',
  'Почему недоступно',
  'Чаро дастрас нест',
  'Por qué no está disponible',
  'Nega mavjud emas',
] as const;

const NO_ACCESS = [
  'Purchase is currently unavailable',
  'Покупка сейчас недоступна',
  'Харид ҳоло дастрас нест',
  'La compra no está disponible por ahora',
  'Hozircha xarid qilib bo‘lmaydi',
] as const;

/** For a page that says so without the list of blockers. @public */
export const catalogueAccessText = (language: AppLanguage): string => textIn(NO_ACCESS, language);

export function BuyerCatalogueBlockers({
  values,
  t,
  language,
}: {
  /**
   * Nobody counts these here: an empty list still gives the row, so the parent decides whether
   * there is anything to explain.
   */
  values: readonly unknown[];
  t: Translate;
  language: AppLanguage;
}) {
  // The row starts folded. The list is mounted only while this is true, so folding the row also
  // drops any state inside the list.
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={styles.box}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={onFirstTap(() => setOpen(!isOpen))}
        style={shoppingStyles.touchRow}
      >
        <OrvaIcon name="circle-help" size={16} color={orvaColors.muted} />
        <OrvaText style={[kitStyles.muted, shoppingStyles.fill]}>{textIn(WHY, language)}</OrvaText>
        <OrvaIcon name="chevron-down" size={16} style={isOpen && { transform: [{ rotate: '180deg' }] }} />
      </Pressable>
      {isOpen && <Blockers values={values} audience="BUYER" language={language} t={t} />}
    </View>
  );
}

// A card's texts stand two points apart; this row has air of its own.
const styles = StyleSheet.create({ box: { marginTop: -2 } });
