import { type ReactNode, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';

const TRACK_INSET = 20;

/** The thumb's height and way for a body that shows `visible` of `content`, or null when all of it shows. */
export function scrollThumb(visible: number, content: number): { height: number; travel: number } | null {
  if (content <= visible + 8) return null;
  const track = Math.max(0, visible - 2 * TRACK_INSET);
  const height = Math.max(42, Math.round((visible / Math.max(content, 1)) * track));
  return { height, travel: Math.max(0, track - height) };
}

/** Scrolls the sheet's content. The thumb at its edge moves with the finger, without the script. */
export function SheetBody({ bottomInset, children }: { bottomInset: number; children: ReactNode }) {
  const [scroll] = useState(() => {
    const offset = new Animated.Value(0);
    return {
      offset,
      handle: Animated.event([{ nativeEvent: { contentOffset: { y: offset } } }], { useNativeDriver: true }),
    };
  });
  const [visible, setVisible] = useState(0);
  const [content, setContent] = useState(0);
  const thumb = scrollThumb(visible, content);
  return (
    <View style={styles.body}>
      <Animated.ScrollView
        keyboardShouldPersistTaps="handled"
        persistentScrollbar
        scrollEventThrottle={16}
        onScroll={scroll.handle}
        onLayout={({ nativeEvent }) => setVisible(nativeEvent.layout.height)}
        onContentSizeChange={(_, height) => setContent(height)}
        contentContainerStyle={[styles.content, { paddingBottom: bottomInset + 16 }]}
      >
        {children}
      </Animated.ScrollView>
      {/* Never taken away: with its last view the value would lose its tie to the scrolling, and stand still for good. */}
      <Animated.View
        aria-hidden
        style={[
          styles.thumb,
          {
            opacity: thumb ? 1 : 0,
            height: thumb?.height ?? 0,
            transform: [
              {
                translateY: scroll.offset.interpolate({
                  inputRange: [0, Math.max(1, content - visible)],
                  outputRange: [0, thumb?.travel ?? 0],
                  extrapolate: 'clamp',
                }),
              },
            ],
          },
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1 },
  content: { gap: 10, paddingHorizontal: 16, paddingTop: 2 },
  thumb: {
    position: 'absolute',
    top: TRACK_INSET,
    right: 4,
    width: 4,
    borderRadius: 2,
    backgroundColor: 'rgba(145, 160, 178, 0.6)',
    pointerEvents: 'none',
  },
});
