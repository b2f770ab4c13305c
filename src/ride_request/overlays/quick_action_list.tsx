/*
 * Draws quick actions as a titled column of rows that scrolls within its own height. The caller
 * owns the actions and their handlers; no state is kept here, so the active row follows `isActive`
 * alone. One hint text serves twice: it stands under the title, and it describes rows that have a
 * long press to a screen reader. A tap on a row counts even while the keyboard is open, since the
 * scroll view lets its children handle it first.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { orvaTheme } from '../../visual_kit/theme';
import { QUICK_ACTION_LONG_PRESS_MS, type QuickAction } from './quick_action_grid';

/** Stands inside the box of the destination search. */
export function QuickActionList({ actions }: { actions: QuickAction[] }) {
  const { t } = useLanguagePreference();
  // A row without a long press gets undefined in place of this text, so no gesture is announced
  // that the row lacks.
  const hint = t('savedPlaces.searchHint');
  return (
    <View style={styles.section}>
      <Text role="heading" style={styles.title}>
        {t('savedPlaces.title')}
      </Text>
      <Text style={styles.hint}>{hint}</Text>
      <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={styles.list}>
        {actions.map(({ key, icon, label, isActive, onPress, onLongPress }) => (
          <Pressable
            key={key}
            role="button"
            aria-label={label}
            aria-selected={isActive}
            accessibilityHint={onLongPress && hint}
            onPress={onPress}
            onLongPress={onLongPress}
            delayLongPress={QUICK_ACTION_LONG_PRESS_MS}
            style={({ pressed }) => [styles.row, isActive && styles.active, pressed && onPress && styles.pressed]}
          >
            <MaterialIcons name={icon} size={22} color={isActive ? orvaTheme.accent : orvaTheme.textSoft} aria-hidden />
            <Text numberOfLines={2} style={[styles.label, isActive && styles.activeLabel]}>
              {label}
            </Text>
            <MaterialIcons name="chevron-right" size={22} color={orvaTheme.textSecondary} aria-hidden />
          </Pressable>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * At normal text size four one-line rows take 4 × 48 = 192 of the 226, so a part of the fifth
 * shows that the list goes on.
 */
const styles = StyleSheet.create({
  section: { gap: 4 },
  title: { color: orvaTheme.text, fontSize: 16, lineHeight: 21, fontWeight: '800' },
  hint: { color: orvaTheme.textSecondary, fontSize: 13, lineHeight: 18 },
  list: { maxHeight: 226, marginTop: 4 },
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 8,
    paddingVertical: 6,
    borderRadius: orvaTheme.radius.sm,
  },
  active: { backgroundColor: orvaTheme.accentSoft },
  pressed: { backgroundColor: orvaTheme.surfacePressed },
  label: { flex: 1, color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  activeLabel: { color: orvaTheme.accent },
});
