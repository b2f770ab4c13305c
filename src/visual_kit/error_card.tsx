import { Pressable, StyleSheet, Text } from 'react-native';
import { orvaText } from './text_styles';
import { orvaTheme } from './theme';

/** Says what failed. The whole card is the control; `hint` tells what a tap does, such as "Tap to retry". */
export function OrvaErrorCard({
  title,
  text,
  hint,
  onPress,
}: {
  title?: string;
  text: string;
  hint?: string;
  onPress: () => void;
}) {
  return (
    <Pressable
      role="button"
      aria-live="polite"
      onPress={() => onPress()}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      {title ? <Text style={[orvaText.title, styles.title]}>{title}</Text> : null}
      <Text style={orvaText.body}>{text}</Text>
      {hint ? <Text style={orvaText.accent}>{hint}</Text> : null}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: 4,
    padding: 16,
    borderRadius: orvaTheme.radius.lg,
    borderWidth: 1,
    borderColor: orvaTheme.dangerBorder,
    backgroundColor: orvaTheme.dangerSurface,
  },
  pressed: { opacity: 0.75 },
  title: { color: orvaTheme.danger },
});
