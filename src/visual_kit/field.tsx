/*
 * Draws a labelled text input in the app's theme; the label is both the visible text and the name
 * a screen reader gets.
 */
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { orvaText } from './text_styles';
import { orvaTheme } from './theme';

/** A text input under its label. A locked one is dimmed. */
export function OrvaField({
  label,
  locked = false,
  ...input
}: { label: string; locked?: boolean } & Omit<TextInputProps, 'style' | 'editable'>) {
  // The remaining props are spread last and would win, which is why the type leaves out `style`
  // and `editable`: either could undo the look or the lock. A multiline field starts at 96 high
  // instead of 48.
  return (
    <View style={styles.field}>
      <Text style={orvaText.label}>{label}</Text>
      <TextInput
        aria-label={label}
        readOnly={locked}
        placeholderTextColor={orvaTheme.textSecondary}
        cursorColor={orvaTheme.accent}
        style={[styles.input, input.multiline && styles.lines, locked && styles.locked]}
        {...input}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: 6 },
  input: {
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: 'rgba(145, 160, 178, 0.32)',
    backgroundColor: orvaTheme.canvasElevated,
    color: orvaTheme.text,
    fontSize: 15,
  },
  lines: { minHeight: 96, textAlignVertical: 'top' },
  locked: { opacity: 0.6 },
});
