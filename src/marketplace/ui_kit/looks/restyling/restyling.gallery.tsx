/*
 * Draws one sample page twice, in the dark look and in the work look, so that the restyling can be
 * compared. The page passes its dark sheets through the hooks of work_elements, which hand them
 * back unchanged or turned light. The wrapped elements then restyle what they get and translate
 * their texts, while the header uses the platform's own View and Text and so depends on its sheet
 * alone.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../../localisation/language_preference';
import { ORVA_AUTH_COLORS } from '../../../../visual_kit/entry/auth_colors';
import { workText } from '../../copy/work/work_text';
import { nothing, scene } from '../../gallery_scene';
import {
  useWorkAuthStyles,
  useWorkStyles,
  WorkMaterialIcons,
  WorkPressable,
  WorkText,
  WorkTextInput,
  WorkTouchable,
  WorkView,
} from './work_elements';

/**
 * An upper-case code rather than copy: WorkText passes it through workLabel in the work look and
 * shows it as it stands in the dark one.
 */
const STATE = 'CONSOLIDATED_READY';

/** A page as it is drawn for the dark look; the work look turns the same styles light. */
function DarkPage() {
  const { language, t } = useLanguagePreference();
  const styles = useWorkStyles(sheet);
  // Header and title are among the names this hook keeps, so the title stays at size 28 in both
  // looks; useWorkStyles would bring it down to 24.
  const scaffold = useWorkAuthStyles(signIn);
  return (
    <WorkView style={styles.screen}>
      <View style={scaffold.header}>
        <Text style={scaffold.title}>{workText(language, 'courier')}</Text>
      </View>
      <WorkView style={styles.card}>
        <WorkView style={styles.row}>
          <WorkMaterialIcons name="local-shipping" size={24} color="#FFFFFF" />
          <WorkText style={styles.heading}>{STATE}</WorkText>
        </WorkView>
        <WorkText style={styles.note}>{t('kelvo.work.acceptedDuty')}</WorkText>
        <WorkTextInput
          aria-label={workText(language, 'phone')}
          placeholder={workText(language, 'phone')}
          placeholderTextColor={ORVA_AUTH_COLORS.muted}
          style={styles.input}
        />
      </WorkView>
      <WorkPressable role="button" onPress={nothing} style={styles.acceptButton}>
        <WorkText style={styles.buttonText}>{t('kelvo.work.accept')}</WorkText>
      </WorkPressable>
      <WorkTouchable role="button" onPress={nothing} style={styles.declineButton}>
        <WorkMaterialIcons name="close" size={20} color="#FFFFFF" />
        <WorkText style={styles.buttonText}>{t('kelvo.work.decline')}</WorkText>
      </WorkTouchable>
    </WorkView>
  );
}

/**
 * "as const" keeps 'row' and 'center' as literal types, which the style types ask for once the
 * object is spread into the sheet.
 */
const button = {
  minHeight: 44,
  flexDirection: 'row',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 8,
  borderRadius: 24,
} as const;

const signIn = StyleSheet.create({
  header: { padding: 12, backgroundColor: ORVA_AUTH_COLORS.graphiteDeep },
  title: { color: ORVA_AUTH_COLORS.gold, fontSize: 28, lineHeight: 40 },
});

/**
 * Created once at module level, because the hooks memoise by the sheet's identity. In the work
 * look the card's padding goes from 20 to 12 and its border from 2 to 1.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, gap: 12, padding: 20, backgroundColor: '#030A12' },
  card: { gap: 10, padding: 20, borderWidth: 2, borderColor: '#333', borderRadius: 16, backgroundColor: '#111' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  heading: { flexShrink: 1, color: '#FFF', fontSize: 18, fontWeight: '700' },
  note: { color: '#A7B3AD', fontSize: 14, lineHeight: 20 },
  input: { minHeight: 44, paddingHorizontal: 12, borderWidth: 1, borderColor: '#333', borderRadius: 22, color: '#FFF' },
  acceptButton: { ...button, backgroundColor: '#00D26A' },
  declineButton: { ...button, backgroundColor: '#222' },
  buttonText: { color: '#FFF', fontSize: 16, fontWeight: '600' },
});

export const scenes = { dark: scene(DarkPage, {}), light: scene(DarkPage, {}, 'work') };
