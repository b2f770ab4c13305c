import { Pressable, StyleSheet } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { buyerColors, useShoppingLanguage } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { controlLabel } from '../format/labels';

export type ButtonProps = {
  title: string | null | undefined;
  onPress?: () => unknown;
  disabled?: boolean;
  secondary?: boolean;
  /** Makes it one of several choices, which is secondary unless it is the chosen one. */
  checked?: boolean;
  /** The title shows exactly as given. */
  literal?: boolean;
  userText?: boolean;
  compact?: boolean;
  /** A buyer page's main action. */
  presentation?: 'primary';
};

export function Button({
  title,
  onPress,
  disabled = false,
  checked,
  secondary = checked === false,
  literal,
  compact = false,
  presentation,
}: ButtonProps) {
  const shopping = useShoppingLanguage();
  const isPrimary = shopping !== null && presentation === 'primary';
  const label = literal ? (title ?? '') : controlLabel(title, shopping);
  return (
    <Pressable
      role={checked === undefined ? 'button' : 'radio'}
      aria-checked={checked}
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress?.()}
      style={({ pressed }) => [
        s.button,
        secondary && s.secondary,
        disabled ? styles.disabled : pressed && styles.pressed,
        shopping && styles.buyer,
        compact && styles.compact,
        isPrimary && styles.primary,
        isPrimary && disabled && styles.primaryDisabled,
      ]}
    >
      <OrvaText style={[s.buttonText, isPrimary && disabled && styles.mutedText, compact && styles.compactText]}>
        {label}
      </OrvaText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.4 },
  pressed: { opacity: 0.7 },
  buyer: { minHeight: 44, borderRadius: 13 },
  compact: { minHeight: 44, minWidth: 44, marginVertical: 1, paddingVertical: 4, paddingHorizontal: 10 },
  primary: { minHeight: 52, marginVertical: 0, borderRadius: 12, opacity: 1 },
  primaryDisabled: { backgroundColor: buyerColors.pale, borderColor: buyerColors.pale },
  mutedText: { color: buyerColors.muted },
  compactText: { fontSize: 14, lineHeight: 20 },
});
