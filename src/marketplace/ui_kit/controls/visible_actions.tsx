/*
 * Lays out a group of action buttons, giving each present child a box that may shrink but not
 * outgrow the row.
 */
import { Children, type ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';

/** Buttons side by side that wrap onto further lines, so that none hides beyond the edge. */
export function VisibleActions({
  children,
  style,
  contentContainerStyle,
  accessibilityLabel,
}: {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  /**
   * Applied to the same View as style and after it, so it wins where both set a property.
   */
  contentContainerStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}) {
  // The group role comes only with a label to announce. Empty children get no box, which would
  // otherwise leave a stray gap.
  return (
    <View
      role={accessibilityLabel ? 'group' : undefined}
      aria-label={accessibilityLabel}
      style={[kitStyles.row, styles.fitting, styles.row, style, contentContainerStyle]}
    >
      {Children.map(children, (child) => (child ? <View style={styles.fitting}>{child}</View> : null))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { columnGap: 8, rowGap: 8 },
  fitting: { maxWidth: '100%', minWidth: 0, flexShrink: 1 },
});
