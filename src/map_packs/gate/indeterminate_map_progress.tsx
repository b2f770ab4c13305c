import { useEffect, useState, useSyncExternalStore } from 'react';
import { AccessibilityInfo, Animated, Easing, StyleSheet, View } from 'react-native';
import { appState } from '../../platform/app_state';
import { orvaColors } from '../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../visual_kit/shop/orva_text';

const SLIDE_MS = 1800;
/** Of the track's width. */
const INDICATOR = 0.36;
const RESTING_PLACE = 0.28;

function useReducedMotion(): boolean {
  const [reduced, setReduced] = useState(false);
  useEffect(() => {
    let live = true;
    void AccessibilityInfo.isReduceMotionEnabled().then((answer) => live && setReduced(answer));
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', setReduced);
    return () => {
      live = false;
      subscription.remove();
    };
  }, []);
  return reduced;
}

/** A bar that moves while nobody knows how long it takes. */
export function IndeterminateMapProgress({ label }: { label: string }) {
  const [width, setWidth] = useState(300);
  const [travel] = useState(() => new Animated.Value(0));
  const isReduced = useReducedMotion();
  const isActive = useSyncExternalStore(appState.subscribe, () => appState.current() === 'active');

  useEffect(() => {
    travel.setValue(isReduced ? RESTING_PLACE : 0);
    if (isReduced || !isActive) return;
    const slide = Animated.loop(
      Animated.timing(travel, { toValue: 1, duration: SLIDE_MS, easing: Easing.linear, useNativeDriver: true }),
    );
    slide.start();
    return () => slide.stop();
  }, [travel, isReduced, isActive]);

  const translateX = travel.interpolate({ inputRange: [0, 1], outputRange: [-INDICATOR * width, width] });
  return (
    <View accessible role="progressbar" aria-label={label} style={styles.progress}>
      <OrvaText style={styles.label}>{label}</OrvaText>
      <View style={styles.track} onLayout={(event) => setWidth(event.nativeEvent.layout.width)}>
        <Animated.View style={[styles.indicator, { width: INDICATOR * width, transform: [{ translateX }] }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  progress: { gap: 8 },
  label: { color: orvaColors.muted, fontSize: 14, lineHeight: 20 },
  track: { height: 7, borderRadius: 4, overflow: 'hidden', backgroundColor: orvaColors.border },
  indicator: { height: '100%', borderRadius: 4, backgroundColor: orvaColors.accent },
});
