import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { orvaColors } from './design_tokens';
import { type OrvaIconName, orvaIcons } from './icon_paths';

export type OrvaIconProps = Omit<ViewProps, 'style' | 'aria-live'> & {
  size?: number;
  color?: string;
  style?: StyleProp<ViewStyle>;
};

/** Hidden from screen readers unless it has a label. */
export function OrvaIcon({
  name,
  size = 24,
  color = orvaColors.text,
  ...view
}: OrvaIconProps & { name: OrvaIconName }) {
  const drawing = (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden style={[styles.drawing]}>
      <Path
        d={orvaIcons[name]}
        fill="none"
        stroke={color}
        strokeWidth={2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
  // Most icons are nothing but their drawing. The phone's Svg takes no label, and applies a style to its content too.
  if (Object.keys(view).length === 0) return drawing;
  const { style, accessibilityLabel, ...others } = view;
  return (
    <View
      accessible={Boolean(accessibilityLabel)}
      role={accessibilityLabel ? 'img' : undefined}
      aria-label={accessibilityLabel}
      aria-hidden={!accessibilityLabel}
      {...others}
      style={[{ width: size, height: size, pointerEvents: 'none' }, style]}
    >
      {drawing}
    </View>
  );
}

const styles = StyleSheet.create({ drawing: { flexShrink: 0, pointerEvents: 'none' } });
