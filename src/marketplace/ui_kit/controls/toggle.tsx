import { StyleSheet, Switch, View } from 'react-native';
import { s } from '../../../visual_kit/shop/kit_styles';
import { colors } from '../../../visual_kit/shop/looks';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

export type ToggleProps = {
  title: string;
  value: boolean | null | undefined;
  onChange: (value: boolean) => void;
  disabled?: boolean;
};

export function Toggle({ title, value, onChange, disabled = false }: ToggleProps) {
  return (
    <View style={[s.row, styles.row]}>
      <OrvaText style={[s.text, styles.label]}>{title}</OrvaText>
      <Switch
        aria-label={title}
        aria-disabled={disabled}
        disabled={disabled}
        value={value === true}
        onValueChange={onChange}
        trackColor={{ true: colors.accent, false: colors.muted }}
        thumbColor={colors.surface}
        // The browser's switch has a second colour for its thumb.
        {...{ activeThumbColor: colors.surface }}
        hitSlop={12}
      />
    </View>
  );
}

const styles = StyleSheet.create({ row: { minHeight: 44 }, label: { flex: 1 } });
