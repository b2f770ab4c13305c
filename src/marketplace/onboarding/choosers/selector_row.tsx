/*
 * Draws a pressable row with a text, and a subtitle and an icon if given, and presents it to
 * accessibility services as a closed combobox; opening the list is left to the caller.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { OrvaIconName } from '../../../visual_kit/shop/icon_paths';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

type Props = {
  /**
   * Read out in place of the text, so it can say more: "City: City 1" where the row shows "City
   * 1".
   */
  label: string;
  text: string;
  /**
   * An empty one is left out like a missing one.
   */
  subtitle?: string;
  icon?: OrvaIconName;
  disabled: boolean;
  onPress: () => void;
};

/** A closed selector in the business and the work look. */
export function SelectorRow({ label, text, subtitle, icon, disabled, onPress }: Props) {
  // The row is drawn only while the list is closed, hence the fixed aria-expanded. With a leading
  // icon the arrow points right, without one down.
  return (
    <Pressable
      role="combobox"
      aria-label={label}
      aria-expanded={false}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[kitStyles.button, kitStyles.secondary, styles.row, disabled && styles.disabled]}
    >
      {icon && <OrvaIcon name={icon} size={22} />}
      <View style={styles.words}>
        <OrvaText style={kitStyles.text}>{text}</OrvaText>
        {subtitle ? <OrvaText style={kitStyles.muted}>{subtitle}</OrvaText> : null}
      </View>
      <OrvaIcon name={icon ? 'chevron-right' : 'chevron-down'} size={18} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12, paddingHorizontal: 14 },
  words: { flex: 1 },
  disabled: { opacity: 0.4 },
});
