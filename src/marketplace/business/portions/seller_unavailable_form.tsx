/*
 * Asks a seller which lines can't be supplied and why, in a window over the portion's page. The
 * ticked lines and the note are local state, and each render builds the refusal text from them
 * with unavailableReason. That one result decides whether the error shows, whether the confirm
 * button works and what is handed to the page. The window never closes itself: the page has to
 * stop rendering it after a cancel or a confirmed refusal, which also discards the selection and
 * the note.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import type { AppLanguage } from '../../../localisation/languages';
import { Modal } from '../../../platform/tap_guard';
import { AboveKeyboard } from '../../../visual_kit/above_keyboard';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { Field } from '../../ui_kit/controls/field';
import { Notice } from '../../ui_kit/controls/notice';
import { Toggle } from '../../ui_kit/controls/toggle';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { businessStyles } from '../../ui_kit/looks/business/business_styles';
import { unavailableCopy } from './portion_copy';
import { lineTitle } from './portion_display';
import type { PortionLine } from './portion_records';
import { unavailableReason } from './preparation';

type Props = {
  lines: readonly PortionLine[];
  language: AppLanguage;
  t: Translate;
  disabled: boolean;
  /** The page's notices, which the window covers. */
  trouble: ReactNode;
  /**
   * Reached from the back arrow, the cancel button and the system's own request to close, such as
   * the Android back button.
   */
  onCancel: () => void;
  /**
   * Receives the finished text with the code word, the line ids and the trimmed note, not the
   * separate parts.
   */
  onConfirm: (reason: string) => unknown;
};

export function SellerUnavailableForm({ lines, language, t, disabled, trouble, onCancel, onConfirm }: Props) {
  // Holds line ids without repeats: a toggle first removes its id and adds it again only when
  // switched on. unavailableReason relies on this, since it compares the number of selected ids
  // with the number of matching lines. The order of ticking doesn't matter, as the text follows
  // the order of the lines.
  const [selected, setSelected] = useState<string[]>([]);
  const [note, setNote] = useState('');
  // With nothing ticked and no note this is the bare code word, so the refusal can be confirmed at
  // once. Ticked ids and the note share the limit of 1000 characters, so ticking another line can
  // turn a long note's result into null.
  const reason = unavailableReason(lines, selected, note);
  const heading = unavailableCopy(language, 'heading');
  return (
    <Modal aria-label={heading} animationType="fade" onRequestClose={onCancel}>
      <AboveKeyboard>
        <SafeAreaView accessibilityViewIsModal style={kitStyles.page}>
          <View style={businessStyles.header}>
            <Pressable
              role="button"
              aria-label={t('kelvo.back')}
              disabled={disabled}
              onPress={onCancel}
              style={businessStyles.icon}
            >
              <OrvaIcon name="arrow-left" size={22} />
            </Pressable>
            <OrvaText role="heading" style={[businessStyles.filling, styles.heading]}>
              {heading}
            </OrvaText>
          </View>
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.edge}>
            <Notice text={unavailableCopy(language, 'explanation')} />
            {lines.map((line) => (
              <Toggle
                key={line.id}
                title={lineTitle(line, language, t)}
                value={selected.includes(line.id)}
                disabled={disabled}
                onChange={(isOn) =>
                  setSelected([...selected.filter((other) => other !== line.id), ...(isOn ? [line.id] : [])])
                }
              />
            ))}
            <Field multiline title={unavailableCopy(language, 'note')} value={note} onChange={setNote} />
            {reason === null && (
              <OrvaText role="alert" accessibilityLiveRegion="assertive" style={kitStyles.error}>
                {unavailableCopy(language, 'tooLong')}
              </OrvaText>
            )}
          </ScrollView>
          <View style={styles.edge}>
            {trouble}
            <Button
              title={unavailableCopy(language, 'confirm')}
              disabled={disabled || reason === null}
              onPress={() => reason !== null && onConfirm(reason)}
            />
            <Button secondary title={unavailableCopy(language, 'cancel')} disabled={disabled} onPress={onCancel} />
          </View>
        </SafeAreaView>
      </AboveKeyboard>
    </Modal>
  );
}

const styles = StyleSheet.create({
  heading: { fontSize: 20, lineHeight: 28, fontWeight: '700' },
  edge: { paddingHorizontal: 20, paddingVertical: 8 },
});
