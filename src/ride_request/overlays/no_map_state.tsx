import { Pressable, ScrollView, StyleSheet, Text } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';

/** Stands in place of a map that the phone has no style for. */
export function NoMapState({
  onPressDownload,
  downloadLabel,
}: {
  onPressDownload?: () => void;
  downloadLabel?: string;
}) {
  const { t } = useLanguagePreference();
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={styles.screen} contentContainerStyle={styles.content}>
      <Text role="heading" style={styles.title}>
        {t('map.offlineGate.title')}
      </Text>
      <Text style={styles.body}>{t('map.offlineGate.noMapStateBody')}</Text>
      {onPressDownload && (
        <Pressable
          role="button"
          onPress={onPressDownload}
          style={({ pressed }) => [styles.button, pressed && styles.pressed]}
        >
          <Text style={styles.buttonText}>{downloadLabel || t('map.offlineGate.download')}</Text>
        </Pressable>
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  screen: { ...StyleSheet.absoluteFill, backgroundColor: orvaTheme.canvas },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 28 },
  title: { color: orvaTheme.text, fontSize: 22, lineHeight: 28, fontWeight: '800', textAlign: 'center' },
  body: { maxWidth: 340, color: orvaTheme.textSoft, fontSize: 16, lineHeight: 23, textAlign: 'center' },
  button: {
    minHeight: 50,
    minWidth: 200,
    alignItems: 'center',
    justifyContent: 'center',
    marginTop: 10,
    paddingHorizontal: 24,
    paddingVertical: 10,
    borderRadius: orvaTheme.radius.md,
    backgroundColor: orvaTheme.accent,
  },
  pressed: { opacity: 0.78 },
  buttonText: { color: orvaTheme.accentInk, fontSize: 16, lineHeight: 21, fontWeight: '800', textAlign: 'center' },
});
