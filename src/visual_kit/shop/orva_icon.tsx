import { type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { orvaColors } from './design_tokens';
import { type OrvaIconName, orvaIcons } from './icon_paths';

export type OrvaIconProps = Omit<ViewProps, 'style'> & { size?: number; color?: string; style?: StyleProp<ViewStyle> };

/** Hidden from screen readers unless it has a label. */
export function OrvaIcon({
  name,
  size = 24,
  color = orvaColors.text,
  style,
  accessibilityLabel,
  ...view
}: OrvaIconProps & { name: OrvaIconName }) {
  return (
    <View
      accessible={Boolean(accessibilityLabel)}
      role={accessibilityLabel ? 'img' : undefined}
      aria-label={accessibilityLabel}
      aria-hidden={!accessibilityLabel}
      {...view}
      style={[{ width: size, height: size, pointerEvents: 'none' }, style]}
    >
      <Svg width="100%" height="100%" viewBox="0 0 24 24">
        <Path
          d={orvaIcons[name]}
          fill="none"
          stroke={color}
          strokeWidth={2}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Svg>
    </View>
  );
}
