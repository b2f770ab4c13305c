/*
 * Draws a small decorative radar: two rings that swell and fade around a dot, and an arc that
 * circles them. Two animated values drive it, one for both rings and one for the arc, and each
 * loops on its own. It is hidden from screen readers, as it carries no information.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { orvaTheme } from '../../visual_kit/theme';

/**
 * One way of the pulse, so a full beat out and back takes 1800 ms.
 */
const PULSE_MS = 900;
const SWEEP_MS = 1100;
/**
 * Matches the `viewBox` of the drawing, so one unit of the path is one pixel of layout.
 */
const SIZE = 64;

/** Runs from mount to unmount. */
export function DriverSearchRadar() {
  // Made in state, so that a redraw keeps the running value instead of starting from 0.
  const [pulse] = useState(() => new Animated.Value(0));
  const [sweep] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const beat = (toValue: number) =>
      Animated.timing(pulse, {
        toValue,
        duration: PULSE_MS,
        easing: Easing.out(Easing.quad),
        useNativeDriver: true,
      });
    // The pulse returns to 0 before it repeats, so the loop has no jump. The sweep does jump from
    // 1 to 0, but 360 and 0 degrees look the same, and its linear pace hides the seam.
    const loops = [
      Animated.loop(Animated.sequence([beat(1), beat(0)])),
      Animated.loop(
        Animated.timing(sweep, { toValue: 1, duration: SWEEP_MS, easing: Easing.linear, useNativeDriver: true }),
      ),
    ];
    for (const loop of loops) loop.start();
    // Loops have no end of their own, so they must be stopped on unmount.
    return () => {
      for (const loop of loops) loop.stop();
    };
  }, [pulse, sweep]);

  // Maps the one pulse to a range for each ring. At its height the larger ring is 28 × 2.35, about
  // 66 wide, just beyond the box, but its opacity is 0 by then.
  const between = (from: number, to: number) => pulse.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  const rotate = sweep.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <View style={styles.radar} aria-hidden importantForAccessibility="no-hide-descendants">
      <Animated.View
        style={[styles.ring, { opacity: between(0.42, 0), transform: [{ scale: between(1.05, 2.35) }] }]}
      />
      <Animated.View style={[styles.ring, { opacity: between(0.52, 0), transform: [{ scale: between(0.9, 1.85) }] }]} />
      <Animated.View style={[styles.sweep, { transform: [{ rotate }] }]}>
        <Svg width={SIZE} height={SIZE} viewBox="0 0 64 64">
          <Path
            d="M32 4 A28 28 0 0 1 60 32"
            stroke={orvaTheme.accentStrong}
            strokeWidth={3}
            strokeLinecap="round"
            fill="none"
          />
        </Svg>
      </Animated.View>
      <View style={styles.core}>
        <View style={styles.dot} />
      </View>
    </View>
  );
}

/**
 * The rings and the arc are absolute, so they lie over one another around the core instead of
 * taking up room beside it.
 */
const styles = StyleSheet.create({
  radar: { width: SIZE, height: SIZE, alignItems: 'center', justifyContent: 'center' },
  ring: {
    position: 'absolute',
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: 1.5,
    borderColor: orvaTheme.accent,
  },
  sweep: { position: 'absolute', width: SIZE, height: SIZE },
  core: {
    width: 28,
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: 'rgba(85, 232, 58, 0.18)',
  },
  dot: {
    width: 10,
    height: 10,
    borderRadius: 5,
    backgroundColor: orvaTheme.accent,
    ...orvaTheme.shadow.accent,
  },
});
