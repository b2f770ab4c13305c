/*
 * Draws the top row of the search screen: a back button, a title that shrinks to fit and an empty
 * slot; where back leads is left to the caller.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { orvaTheme } from '../../visual_kit/theme';

/**
 * An empty title falls back to the translated one just as a missing one does. The empty slot at
 * the end weighs against the back button, so the title is centred in the whole row.
 */
export function SearchHeader({ title, onBack }: { title?: string; onBack: () => void }) {
  const { t } = useLanguagePreference();
  return (
    <View style={styles.header}>
      <Pressable
        role="button"
        aria-label={t('auth.back')}
        onPress={onBack}
        style={({ pressed }) => [styles.slot, styles.back, pressed && styles.pressed]}
      >
        <Text maxFontSizeMultiplier={1.3} style={styles.arrow}>
          ←
        </Text>
      </Pressable>
      <FittingText role="heading" smallest={0.6} style={styles.title}>
        {title || t('home.whereToGo')}
      </FittingText>
      <View style={styles.slot} />
    </View>
  );
}

/**
 * Both ends share `slot`: 48 and a gap of 8 on either side. A width changed on one side alone
 * would push the title off centre.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  slot: { width: 48, height: 48 },
  back: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
  },
  pressed: { backgroundColor: orvaTheme.surfacePressed },
  arrow: { color: orvaTheme.text, fontSize: 22, lineHeight: 26 },
  title: { flex: 1, color: orvaTheme.text, fontSize: 20, lineHeight: 26, fontWeight: '800', textAlign: 'center' },
});
