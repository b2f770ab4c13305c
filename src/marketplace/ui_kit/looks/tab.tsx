import type { ReactNode } from 'react';
import { Pressable, type StyleProp, type TextStyle, type ViewStyle } from 'react-native';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

/** One tab of a bottom bar: its icon, and below it a caption that may be shorter than its label. */
export function Tab({
  label,
  caption = label,
  selected,
  disabled,
  onPress,
  box,
  type,
  children,
}: {
  label: string;
  caption?: string;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
  box: StyleProp<ViewStyle>;
  type: StyleProp<TextStyle>;
  children: ReactNode;
}) {
  return (
    <Pressable
      role="tab"
      aria-label={label}
      aria-selected={selected}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={box}
    >
      {children}
      <OrvaText numberOfLines={1} adjustsFontSizeToFit style={type}>
        {caption}
      </OrvaText>
    </Pressable>
  );
}
