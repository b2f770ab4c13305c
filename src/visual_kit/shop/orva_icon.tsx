import MaterialIcons from '@expo/vector-icons/MaterialIcons';
import type { StyleProp, TextStyle } from 'react-native';
import { orvaColors } from './design_tokens';

const glyphs = {
  'arrow-left': 'arrow-back',
  check: 'check',
  'chevron-down': 'expand-more',
  'chevron-right': 'chevron-right',
  eye: 'visibility',
  'eye-off': 'visibility-off',
  languages: 'translate',
  map: 'map',
  'refresh-cw': 'refresh',
} as const;

export type OrvaIconName = keyof typeof glyphs;

/** Hidden from screen readers unless it has a label. */
export function OrvaIcon({
  name,
  size = 24,
  color = orvaColors.text,
  style,
  accessibilityLabel,
}: {
  name: OrvaIconName;
  size?: number;
  color?: string;
  style?: StyleProp<TextStyle>;
  accessibilityLabel?: string;
}) {
  return (
    <MaterialIcons
      name={glyphs[name]}
      size={size}
      color={color}
      style={style}
      role={accessibilityLabel ? 'img' : undefined}
      aria-label={accessibilityLabel}
      aria-hidden={!accessibilityLabel}
    />
  );
}
