/*
 * Shows the languages as a radio group that its parent controls. A press reports the row's code
 * through `onSelect`, and the mark moves once the parent passes that code back as `selected`.
 * Nothing is kept here, so a parent that ignores a press leaves the choice as it was.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { type AppLanguage, LANGUAGE_OPTIONS } from '../../localisation/languages';
import { ORVA_AUTH_COLORS } from './auth_colors';

/** The app's languages, each under its own name. */
export function LanguageOptions({
  label,
  selected,
  onSelect,
  disabled = false,
  badge,
}: {
  /** What the list is for, for screen readers. */
  label: string;
  selected: AppLanguage;
  /**
   * Called for a press on the row that is already selected too, so the parent must cope with a
   * repeat.
   */
  onSelect: (code: AppLanguage) => void;
  /**
   * Stops presses on the whole list and tells screen readers so; the rows keep their look.
   */
  disabled?: boolean;
  /**
   * A note for one language: it appears on the row whose code matches.
   */
  badge?: { code: AppLanguage; text: string };
}) {
  // The second name is left out where it equals the language's own, so that a row doesn't say the
  // same word twice.
  return (
    <View role="radiogroup" aria-label={label} style={styles.list}>
      {LANGUAGE_OPTIONS.map((option) => {
        // One comparison drives the border, the dot and `aria-checked`, which keeps what is seen
        // and what is read out in step.
        const isSelected = option.code === selected;
        return (
          <Pressable
            key={option.code}
            role="radio"
            aria-label={option.nativeLabel}
            aria-checked={isSelected}
            aria-disabled={disabled}
            disabled={disabled}
            onPress={() => onSelect(option.code)}
            style={({ pressed }) => [styles.row, isSelected && styles.selectedRow, pressed && styles.pressed]}
          >
            <View style={[styles.dot, isSelected && styles.selectedDot]}>
              {isSelected && <View style={styles.dotCore} />}
            </View>
            <View style={styles.texts}>
              <View style={styles.names}>
                <Text style={styles.nativeName}>{option.nativeLabel}</Text>
                {option.label !== option.nativeLabel && <Text style={styles.name}>{option.label}</Text>}
              </View>
              {badge?.code === option.code && <Text style={styles.badge}>{badge.text}</Text>}
            </View>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The ring is 20 wide with a border of 2, which leaves 16 inside; the core of 10 thus has 3 free
 * on either side.
 */
const styles = StyleSheet.create({
  list: { gap: 5 },
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 12,
    paddingVertical: 2,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: 'rgba(145, 160, 178, 0.24)',
  },
  selectedRow: { borderColor: ORVA_AUTH_COLORS.emerald, backgroundColor: 'rgba(85, 232, 58, 0.1)' },
  pressed: { opacity: 0.78 },
  dot: {
    width: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    borderWidth: 2,
    borderColor: ORVA_AUTH_COLORS.muted,
  },
  selectedDot: { borderColor: ORVA_AUTH_COLORS.emeraldBright },
  dotCore: { width: 10, height: 10, borderRadius: 5, backgroundColor: ORVA_AUTH_COLORS.emeraldBright },
  // A badge that doesn't fit beside the names goes below them.
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 4 },
  names: { flexGrow: 1, flexShrink: 1 },
  nativeName: { color: ORVA_AUTH_COLORS.white, fontSize: 16, lineHeight: 21, fontWeight: '700' },
  name: { color: ORVA_AUTH_COLORS.muted, fontSize: 13, lineHeight: 17 },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: 'rgba(168, 255, 62, 0.14)',
    color: ORVA_AUTH_COLORS.emeraldBright,
    fontSize: 12,
    lineHeight: 16,
    fontWeight: '700',
  },
});
