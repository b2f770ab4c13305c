/*
 * Draws two pressable controls: a labelled button in one of three tones, and a round one with a
 * single sign. Both start from a fixed shape and add their pressed and disabled looks through
 * opacity, so the colours stay those of the tone or the theme.
 */
import { ActivityIndicator, Pressable, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { orvaTheme } from './theme';

/**
 * The ink colours both the label and the spinner that replaces it, so the two stay readable on the
 * same fill.
 */
const tones = {
  primary: { fill: orvaTheme.accent, edge: orvaTheme.accent, ink: orvaTheme.accentInk },
  quiet: { fill: 'transparent', edge: 'rgba(145, 160, 178, 0.4)', ink: orvaTheme.text },
  danger: { fill: orvaTheme.dangerSoft, edge: orvaTheme.dangerBorder, ink: orvaTheme.danger },
} as const;

export function OrvaButton({
  label,
  accessibilityLabel,
  onPress,
  tone = 'primary',
  disabled = false,
  busy = false,
  style,
}: {
  label: string;
  /**
   * Read out instead of `label`; without it the visible label is what screen readers get.
   */
  accessibilityLabel?: string;
  onPress: () => void;
  tone?: keyof typeof tones;
  /**
   * Blocks presses and dims the button. `busy` blocks them too but doesn't dim.
   */
  disabled?: boolean;
  /** A spinner stands in place of the label, and presses don't count. */
  busy?: boolean;
  /**
   * Applied last, so it wins over the tone and over the pressed and disabled looks.
   */
  style?: StyleProp<ViewStyle>;
}) {
  const { fill, edge, ink } = tones[tone];
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel ?? label}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={() => onPress()}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: fill, borderColor: edge },
        pressed && styles.pressed,
        disabled && styles.disabled,
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator color={ink} aria-hidden />
      ) : (
        <Text style={[styles.label, { color: ink }]}>{label}</Text>
      )}
    </Pressable>
  );
}

/** A round control that shows one sign, such as "×", "‹" or "↻". */
export function OrvaSignButton({
  sign,
  label,
  onPress,
  disabled = false,
}: {
  /**
   * Drawn without font scaling, because the circle stays 44 by 44 whatever the phone's text size
   * is.
   */
  sign: string;
  label: string;
  onPress: () => void;
  disabled?: boolean;
}) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [styles.round, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Text allowFontScaling={false} style={styles.sign}>
        {sign}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexShrink: 0,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
  },
  label: { fontSize: 15, lineHeight: 20, fontWeight: '800', textAlign: 'center' },
  round: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  sign: { color: orvaTheme.text, fontSize: 22, lineHeight: 26, fontWeight: '600', textAlign: 'center' },
  pressed: { opacity: 0.75 },
  disabled: { opacity: 0.45 },
});
