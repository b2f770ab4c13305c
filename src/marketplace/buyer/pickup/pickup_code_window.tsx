/*
 * Draws the window in which a buyer shows the six-digit pickup code at the meeting. It keeps no
 * state: the workspace passes in the code, the disabled flag and the notices. A press on the show
 * button only calls onShow; the workspace fetches the code and hands it back as a prop, and until
 * then the boxes hold dots.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { CodeWindow } from '../../protocol/codes/code_window';
import { Button } from '../../ui_kit/controls/button';
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Each row gives one text in English, Russian, Tajik, Spanish and Uzbek, in that order. Only the
 * position tells them apart, so a swapped pair would show the wrong language.
 */
const windowText = copyTable({
  heading: ['Pickup code', 'Код получения', 'Рамзи қабул', 'Código de recogida', 'Olib ketish kodi'],
  title: [
    'Show the code when you meet',
    'Покажите код при встрече',
    'Рамзро ҳангоми вохӯрӣ нишон диҳед',
    'Muestra el código en el encuentro',
    'Kodni uchrashganda ko‘rsating',
  ],
  belongs: [
    'This code belongs to this order.',
    'Этот код относится к этому заказу.',
    'Ин рамз барои ҳамин фармоиш аст.',
    'Este código es de este pedido.',
    'Bu kod shu buyurtmaga tegishli.',
  ],
  warning: [
    'Do not send the code in advance.',
    'Не отправляйте код заранее.',
    'Рамзро пешакӣ нафиристед.',
    'No envíes el código antes.',
    'Kodni oldindan yubormang.',
  ],
  show: [
    'Show pickup code',
    'Показать код получения',
    'Нишон додани рамзи қабул',
    'Mostrar el código de recogida',
    'Olib ketish kodini ko‘rsatish',
  ],
  back: ['Back', 'Назад', 'Бозгашт', 'Volver', 'Orqaga'],
});

/**
 * Positions in the code, which also serve as keys. Six boxes are drawn with or without a code, so
 * the layout does not jump; characters past the sixth would not be shown.
 */
const PLACES = [0, 1, 2, 3, 4, 5];

type Props = {
  language: AppLanguage;
  place?: string | null;
  /**
   * Missing before the first fetch and again once the code is hidden, which turns the boxes back
   * to dots.
   */
  code?: string;
  /**
   * Bars the show button alone; the buyer can still go back while a read or write is under way.
   */
  disabled: boolean;
  /** The page's notices, which the window covers. */
  trouble: ReactNode;
  /**
   * The result comes back through the code prop, or as a notice in trouble.
   */
  onShow(): void;
  /**
   * Called by the arrow, and handed to CodeWindow too for its own ways of closing.
   */
  onClose(): void;
};

/**
 * The code '482913' fills the boxes with 4, 8, 2, 9, 1 and 3. A shorter one would fill them from
 * the left and leave dots at the end.
 */
export function BuyerPickupCodeWindow({ language, place, code, disabled, trouble, onShow, onClose }: Props) {
  const heading = windowText(language, 'heading');
  return (
    <CodeWindow
      label={heading}
      onClose={onClose}
      header={
        <View style={styles.header}>
          <Pressable role="button" aria-label={windowText(language, 'back')} onPress={onClose} style={styles.back}>
            <OrvaIcon name="arrow-left" size={24} />
          </Pressable>
          <View style={styles.words}>
            <OrvaText role="heading" style={kitStyles.heading}>
              {heading}
            </OrvaText>
            <OrvaText style={kitStyles.muted}>{place}</OrvaText>
          </View>
        </View>
      }
      foot={
        <>
          {trouble}
          <Button presentation="primary" title={windowText(language, 'show')} disabled={disabled} onPress={onShow} />
        </>
      }
    >
      <OrvaText style={[kitStyles.title, styles.centred]}>{windowText(language, 'title')}</OrvaText>
      <OrvaText style={[kitStyles.notice, styles.centred]}>{windowText(language, 'belongs')}</OrvaText>
      <View aria-live="polite" collapsable={false} style={styles.boxes}>
        {PLACES.map((at) => (
          <View key={at} style={styles.box}>
            <OrvaText style={kitStyles.title}>{code?.[at] ?? '•'}</OrvaText>
          </View>
        ))}
      </View>
      <OrvaText style={[kitStyles.muted, styles.centred]}>{windowText(language, 'warning')}</OrvaText>
    </CodeWindow>
  );
}

/**
 * The boxes share the row evenly and stop growing at 56, so at their widest they take 6 × 56 + 5 ×
 * 8 = 376; on a narrower screen they shrink together.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  back: { width: 44, height: 44, justifyContent: 'center' },
  words: { flex: 1 },
  centred: { textAlign: 'center' },
  boxes: { flexDirection: 'row', justifyContent: 'center', gap: 8 },
  box: {
    flex: 1,
    maxWidth: 56,
    minHeight: 64,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 12,
    backgroundColor: orvaColors.surface,
  },
});
