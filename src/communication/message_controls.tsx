/*
 * Supplies the two controls for writing a message, a round icon button and a text field that
 * grows. Neither keeps the text or sends anything; both pass events on to their caller. Their
 * sizes are matched so that they can stand side by side.
 */
import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { ComponentProps } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, type TextInputProps } from 'react-native';
import { GrowingField } from '../platform/growing_field';
import { orvaTheme } from '../visual_kit/theme';

/** A round control with an icon. `filled` makes it the bright one, for sending. */
export function RoundButton({
  icon,
  label,
  onPress,
  filled = false,
  disabled = false,
  busy = false,
}: {
  icon: ComponentProps<typeof MaterialIcons>['name'];
  /**
   * The icon is hidden from screen readers, so this is the only name the button has for them.
   */
  label: string;
  onPress: () => void;
  filled?: boolean;
  disabled?: boolean;
  busy?: boolean;
}) {
  // `busy` is left out here: a busy button refuses presses but stays bright around its spinner,
  // while a disabled one loses the bright look.
  const isBright = filled && !disabled;
  const color = isBright ? orvaTheme.accentInk : disabled ? orvaTheme.textMuted : orvaTheme.text;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={() => onPress()}
      style={({ pressed }) => [styles.round, isBright && styles.bright, pressed && styles.pressed]}
    >
      {busy ? (
        <ActivityIndicator color={color} aria-hidden />
      ) : (
        <MaterialIcons name={icon} size={22} color={color} aria-hidden />
      )}
    </Pressable>
  );
}

/** The field beside a send button; it grows with its text, up to a few lines. */
export function MessageField({ style, ...field }: TextInputProps) {
  // The placeholder names the field unless the caller's own aria-label, spread after it, takes its
  // place. `style` is kept out of the spread so that it adds to the field's look instead of
  // replacing it.
  return (
    <GrowingField
      aria-label={field.placeholder}
      placeholderTextColor={orvaTheme.textSecondary}
      {...field}
      style={[styles.field, style]}
    />
  );
}

/**
 * One line of 20 with 24 of padding and 2 of border makes 46, the height of the button. The limit
 * of 120 leaves 94 for text, not quite five lines.
 */
const styles = StyleSheet.create({
  round: {
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 23,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  bright: { borderColor: orvaTheme.accent, backgroundColor: orvaTheme.accent },
  pressed: { opacity: 0.75 },
  field: {
    flex: 1,
    minHeight: 46,
    maxHeight: 120,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderRadius: 23,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceRaised,
    color: orvaTheme.text,
    fontSize: 15,
    lineHeight: 20,
  },
});
