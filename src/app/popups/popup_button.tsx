import { Pressable, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { orvaTheme } from '../../visual_kit/theme';

/** The buttons of the shell's own windows. `color` fills the main one; without it the button is an outline. */
export function PopupButton({
  label,
  onPress,
  color = orvaTheme.accent,
  quiet = false,
  style,
}: {
  label: string;
  onPress: () => void;
  color?: string;
  quiet?: boolean;
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        quiet ? styles.quiet : { backgroundColor: color, borderColor: color },
        pressed && styles.pressed,
        style,
      ]}
    >
      <Text style={[styles.label, quiet && styles.quietLabel]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexShrink: 0,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
  },
  quiet: { borderColor: 'rgba(145, 160, 178, 0.4)', backgroundColor: 'transparent' },
  pressed: { opacity: 0.75 },
  label: { color: orvaTheme.accentInk, fontSize: 15, lineHeight: 20, fontWeight: '800', textAlign: 'center' },
  quietLabel: { color: orvaTheme.text },
});
