import { Pressable, StyleSheet, Text } from 'react-native';
import { orvaTheme } from '../../visual_kit/theme';

export function PopupCloseButton({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <Text style={styles.sign}>×</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  pressed: { backgroundColor: orvaTheme.surfacePressed },
  sign: { color: orvaTheme.text, fontSize: 22, lineHeight: 26, fontWeight: '600', textAlign: 'center' },
});
