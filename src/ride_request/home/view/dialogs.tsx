/*
 * Draws two popup windows over the home screen, one for renaming a saved shortcut and one that
 * asks the passenger to verify their account. Neither keeps state of its own: each reads the
 * shared home state and renders nothing until a flow has set the field that opens it. Closing
 * resets that same field, while saving and verifying are handed to the flows together with home.
 * Typed text goes straight into the shared state, which is where the flow that saves it finds it.
 */
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { PopupWindow } from '../../../visual_kit/popup_window';
import { orvaTheme } from '../../../visual_kit/theme';
import { SheetButton } from '../../sheets/sheet_controls';
import { openVerification } from '../flows/notices';
import { saveQuickPlaceRename } from '../flows/quick_places';
import { useHome, useHomeValue } from './home_context';

/**
 * Given to the field as maxLength, so a longer name cannot be typed and the dialog needs no
 * message for one.
 */
const LONGEST_NAME = 18;

export function RenameDialog() {
  const home = useHome();
  const { t } = useLanguagePreference();
  // Null stands for closed. An emptied field is still an empty string and keeps the dialog open,
  // which is why the check below compares with null and does not test for a falsy value.
  const text = useHomeValue((s) => (s.renameTarget ? s.renameText : null));
  if (text === null) return null;
  // Only the target is cleared. The text may stay in the state, because the selector above ignores
  // it while there is no target.
  const close = () => home.set({ renameTarget: null });
  const save = () => saveQuickPlaceRename(home);
  return (
    <PopupWindow label={t('savedPlaces.renameButtonTitle')} onClose={close} style={styles.card}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <Text role="heading" style={styles.title}>
          {t('savedPlaces.renameButtonTitle')}
        </Text>
        <Text style={styles.body}>{t('savedPlaces.renameButtonSubtitle')}</Text>
        <TextInput
          value={text}
          autoFocus
          selectTextOnFocus
          maxLength={LONGEST_NAME}
          aria-label={t('savedPlaces.buttonNamePlaceholder')}
          placeholder={t('savedPlaces.buttonNamePlaceholder')}
          placeholderTextColor={orvaTheme.textSecondary}
          onChangeText={(renameText) => home.set({ renameText })}
          onSubmitEditing={save}
          style={styles.input}
        />
        <View style={styles.buttons}>
          <SheetButton label={t('savedPlaces.cancel')} onPress={close} style={styles.half} />
          <SheetButton variant="primary" label={t('savedPlaces.saveAction')} onPress={save} style={styles.half} />
        </View>
      </ScrollView>
    </PopupWindow>
  );
}

export function VerificationDialog() {
  const home = useHome();
  const { t } = useLanguagePreference();
  // The hook sits inside the condition but runs on every render, after the other hooks and before
  // any return, so the order of hooks stays the same.
  if (!useHomeValue((s) => s.verificationPromptVisible)) return null;
  const close = () => home.set({ verificationPromptVisible: false });
  return (
    <PopupWindow label={t('reservations.verificationRequiredTitle')} onClose={close} style={styles.card}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <View aria-hidden style={styles.badge}>
          <Text allowFontScaling={false} style={styles.badgeText}>
            ID
          </Text>
        </View>
        <Text role="heading" style={[styles.title, styles.centred]}>
          {t('reservations.verificationRequiredTitle')}
        </Text>
        <Text style={[styles.body, styles.centred]}>{t('reservations.verificationRequiredBody')}</Text>
        <SheetButton variant="primary" label={t('reservations.verifyAccount')} onPress={() => openVerification(home)} />
        <SheetButton
          label={t('reservations.notNow')}
          name={t('reservations.closeVerificationRequired')}
          onPress={close}
        />
      </ScrollView>
    </PopupWindow>
  );
}

/**
 * Shared by both dialogs. The badge is a circle because its radius of 28 is half of its 56 point
 * side; its text does not scale with the system font, so it keeps fitting. In the row of buttons
 * both halves have flex 1 and share the width left by the gap of 10 equally, however long their
 * labels are.
 */
const styles = StyleSheet.create({
  card: { maxWidth: 360 },
  content: { gap: 12 },
  title: { color: orvaTheme.text, fontSize: 19, lineHeight: 25, fontWeight: '800' },
  body: { color: orvaTheme.textSoft, fontSize: 14, lineHeight: 20 },
  centred: { textAlign: 'center' },
  input: {
    minHeight: 48,
    paddingHorizontal: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: orvaTheme.accent,
    backgroundColor: orvaTheme.canvas,
    color: orvaTheme.text,
    fontSize: 16,
    outlineWidth: 0,
    outlineStyle: 'solid',
  },
  buttons: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  badge: {
    width: 56,
    height: 56,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.accentSoft,
  },
  badgeText: { color: orvaTheme.accent, fontSize: 20, fontWeight: '800' },
});
