import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { createStore } from 'zustand';
import { clock } from '../../../platform/clock';
import { inertWhen } from '../../../platform/inert';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { FrameRevealContext, FrameScrollContext } from './frame_scroll';
import { type MediaViewport, MediaViewportContext, useWindowMeasure } from './media_viewport';

const ABOVE_REVEALED = 16;
/** What stands above may still be read, and would push the revealed box out of sight. */
const STAYS_REVEALED_MS = 8000;
/** No animated scroll takes longer, on the phone or in the browser. */
const SCROLLS_FOR_MS = 750;

/** The frame's scrolling area. Paused, it is hidden and keeps its content. */
export function FrameViewport({
  pageKey,
  inactive,
  overlay,
  children,
}: {
  pageKey: string | undefined;
  inactive: boolean;
  /** Stays where it is while the content scrolls. */
  overlay?: ReactNode;
  children: ReactNode;
}) {
  const isBusiness = useBusinessVisual() !== null;
  const scroll = useRef<ScrollView>(null);
  const origin = useRef<View>(null);
  const scrolledFor = useRef<string>(undefined);
  const revealed = useRef<{ box: View | null; until: number }>(null);
  /** The newest animated scroll. */
  const scrolls = useRef({ to: 0, until: 0 });
  const [viewport] = useState(() => createStore<MediaViewport>(() => ({ top: 0, bottom: 0, enabled: false })));
  const { attach, now, soon, cancel } = useWindowMeasure();
  const tell = useCallback(
    (top: number, height: number) => viewport.setState({ top, bottom: top + height, enabled: !inactive && height > 0 }),
    [viewport, inactive],
  );
  const scrollTo = useCallback((y: number) => {
    scrolls.current = { to: y, until: clock.monotonic() + SCROLLS_FOR_MS };
    scroll.current?.scrollTo({ y, animated: true });
  }, []);
  const scrollToTop = useCallback(() => {
    revealed.current = null;
    if (!inactive) scrollTo(0);
  }, [inactive, scrollTo]);
  const bringIntoSight = useCallback(
    (box: View | null) =>
      // What has just changed is laid out with the next frame.
      requestAnimationFrame(() => {
        let start = 0;
        // Both are asked at once: in the browser the answers come later, and the page may be scrolling.
        origin.current?.measureInWindow((_left, top) => {
          start = top;
        });
        box?.measureInWindow((_left, top, _width, height) => {
          const area = viewport.getState();
          const { to, until } = scrolls.current;
          const isStill = clock.monotonic() >= until;
          // A scroll that is under way may only be passing it. Where one ends is sure only of the top.
          const above = isStill ? area.top : start;
          const isInSight = (isStill || to <= 0) && top >= above && top + height <= above + area.bottom - area.top;
          // Meanwhile a finger, or what the page has to say at its top, may have taken the page elsewhere.
          const isWanted = revealed.current?.box === box;
          // What has gone from the page, or says nothing any more, has no height.
          if (area.enabled && isWanted && height > 0 && !isInSight) scrollTo(top - start - ABOVE_REVEALED);
        });
      }),
    [viewport, scrollTo],
  );
  const reveal = useCallback(
    (box: View | null) => {
      revealed.current = { box, until: clock.monotonic() + STAYS_REVEALED_MS };
      bringIntoSight(box);
    },
    [bringIntoSight],
  );
  const letGo = () => {
    revealed.current = null;
  };

  useEffect(() => {
    if (inactive) {
      viewport.setState({ enabled: false });
      return cancel;
    }
    if (pageKey && pageKey !== scrolledFor.current) {
      scrolledFor.current = pageKey;
      // A scroll that is under way outlives a jump and would leave the new page elsewhere; only another scroll ends it.
      if (clock.monotonic() < scrolls.current.until) scrollTo(0);
      else scroll.current?.scrollTo({ y: 0, animated: false });
    }
    soon(tell);
    return cancel;
  }, [pageKey, inactive, viewport, soon, tell, cancel, scrollTo]);

  return (
    <View ref={attach} collapsable={false} onLayout={() => soon(tell)} style={styles.viewport} {...inertWhen(inactive)}>
      <ScrollView
        ref={scroll}
        style={inactive && styles.hidden}
        contentContainerStyle={[kitStyles.content, isBusiness && styles.businessContent]}
        keyboardShouldPersistTaps="handled"
        scrollEventThrottle={160}
        onScroll={() => now(tell)}
        // Android drops the last scroll events of a throttled run.
        onScrollEndDrag={() => now(tell)}
        onMomentumScrollEnd={() => now(tell)}
        onTouchStart={letGo}
        onContentSizeChange={() => {
          soon(tell);
          const { box, until } = revealed.current ?? { box: null, until: 0 };
          if (box && clock.monotonic() < until) bringIntoSight(box);
        }}
      >
        <View ref={origin} collapsable={false} style={styles.origin} />
        <FrameScrollContext value={scrollToTop}>
          <FrameRevealContext value={reveal}>
            <MediaViewportContext value={viewport}>{children}</MediaViewportContext>
          </FrameRevealContext>
        </FrameScrollContext>
      </ScrollView>
      {overlay}
    </View>
  );
}

const styles = StyleSheet.create({
  viewport: { flex: 1, overflow: 'hidden' },
  hidden: { display: 'none' },
  origin: { position: 'absolute', top: 0 },
  businessContent: { paddingTop: 20 },
});
