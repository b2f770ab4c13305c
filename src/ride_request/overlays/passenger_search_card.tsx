import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';

/** Looks like a search field and opens the real one. */
export function PassengerSearchCard({
  title,
  onPress,
  disabled = false,
}: {
  title?: string;
  onPress?: () => void;
  disabled?: boolean;
}) {
  const { t } = useLanguagePreference();
  const text = title || t('home.chooseDestination');
  return (
    <Pressable
      role="button"
      aria-label={text}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.pill, pressed && styles.pressed]}
    >
      <View style={styles.badge} aria-hidden>
        <MaterialIcons name="search" size={20} color={orvaTheme.accent} />
      </View>
      <Text numberOfLines={1} style={styles.text}>
        {text}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingLeft: 8,
    paddingRight: 18,
    paddingVertical: 7,
    borderRadius: orvaTheme.radius.pill,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.surfaceRaised,
    ...orvaTheme.shadow.card,
  },
  pressed: { opacity: 0.96, transform: [{ scale: 0.985 }] },
  badge: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: orvaTheme.accentSoft,
  },
  text: { flex: 1, color: orvaTheme.textSoft, fontSize: 16, lineHeight: 22, fontWeight: '600' },
});
