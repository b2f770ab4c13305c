import { Pressable, StyleSheet } from 'react-native';
import { onFirstTap } from '../../../platform/double_tap';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';

type Props = { icon: OrvaIconName; label: string; expanded?: boolean; disabled?: boolean; onPress: () => unknown };

/** “Back” looks alike on each page: the second tap of a double tap would leave the next one, too. */
export function IconButton({ icon, label, expanded, disabled, onPress }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={expanded}
      disabled={disabled}
      onPress={onFirstTap(() => onPress())}
      style={[styles.button, disabled && styles.off]}
    >
      <OrvaIcon name={icon} size={22} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  off: { opacity: 0.4 },
});
