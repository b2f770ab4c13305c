import { createContext, type ReactNode, use, useSyncExternalStore } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';
import { keyboard } from '../platform/keyboard';

/** For a window that opens inside one that has already given the bar up. */
const NavigationBarHeight = createContext<number | null>(null);

export const useKeyboardHeight = (): number =>
  useSyncExternalStore(keyboard.subscribe, keyboard.height, keyboard.height);

/**
 * Android's windows reach from edge to edge and don't shrink for the keyboard; what stands in here does. The root has
 * one, and so does each `Modal` with a field, since that is a window of its own.
 */
export function AboveKeyboard({ children }: { children: ReactNode }) {
  const height = useKeyboardHeight();
  const insets = useSafeAreaInsets();
  const barHeight = use(NavigationBarHeight) ?? insets.bottom;
  const isOpen = height > 0;
  return (
    <NavigationBarHeight value={barHeight}>
      <SafeAreaInsetsContext value={isOpen ? { ...insets, bottom: 0 } : insets}>
        <View style={{ flex: 1, marginBottom: isOpen ? height + barHeight : 0 }}>{children}</View>
      </SafeAreaInsetsContext>
    </NavigationBarHeight>
  );
}

/** What the keyboard covers instead of lifting: it keeps the place and the size that it has without one. */
export function BehindKeyboard({ style, ...view }: ViewProps) {
  const height = useKeyboardHeight();
  const insets = useSafeAreaInsets();
  const barHeight = use(NavigationBarHeight);
  const lifted = barHeight !== null && height > 0 ? height + barHeight : 0;
  return (
    <SafeAreaInsetsContext value={{ ...insets, bottom: barHeight ?? insets.bottom }}>
      <View {...view} style={[StyleSheet.absoluteFill, styles.behind, style, { bottom: -lifted }]} />
    </SafeAreaInsetsContext>
  );
}

/**
 * A page between the system's bars. The library's `SafeAreaView` asks the phone, for which the lower bar is there also
 * under an open keyboard, and left its height free above it.
 */
export function PageArea({ style, ...view }: ViewProps) {
  const bars = use(SafeAreaInsetsContext);
  const clear = {
    paddingTop: bars?.top,
    paddingRight: bars?.right,
    paddingBottom: bars?.bottom,
    paddingLeft: bars?.left,
  };
  return <View {...view} style={[style, clear]} />;
}

const styles = StyleSheet.create({ behind: { pointerEvents: 'box-none' } });
