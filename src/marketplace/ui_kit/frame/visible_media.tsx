import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useOnScreen } from './media_viewport';

const NEAR = 64;

/** Tells its content whether it is on screen or nearly so, so that only such pictures are fetched. */
export function VisibleMedia({
  enabled,
  style,
  children,
}: {
  enabled: boolean;
  style?: StyleProp<ViewStyle>;
  children: (visible: boolean) => ReactNode;
}) {
  const { isOnScreen, attach, measure } = useOnScreen(enabled, NEAR);
  return (
    <View ref={attach} collapsable={false} onLayout={measure} style={style}>
      {children(enabled && isOnScreen)}
    </View>
  );
}
