/*
 * Draws three bursts of ten dots that fly outwards, light up and fade, again and again while
 * mounted. A single animated value running from 0 to 1 moves all the dots, so they stay in step.
 * Angle, distance and colour are computed from the indexes without chance, so a redraw gives the
 * same picture.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';

const ROUND_MS = 1350;
const PARTICLES = 10;
const COLORS = ['#FACC15', '#55E83A', '#38BDF8', '#F97316', '#F43F5E', '#A78BFA'];
const bursts = [
  { left: '22%', top: '23%', turn: 0 },
  { left: '78%', top: '25%', turn: 11 },
  { left: '50%', top: '14%', turn: 22 },
] as const;

/**
 * Dot 3 of burst 1 with turn 11 flies at 36 * 3 + 11 = 119 degrees, over 44 + (4 % 4) * 13 = 44
 * points, in colour 4. The 36 is 360 / `PARTICLES`, so the two must change together to keep the
 * circle even.
 */
function particlesOf(burst: number, turn: number) {
  return Array.from({ length: PARTICLES }, (_, index) => {
    const angle = ((36 * index + turn) * Math.PI) / 180;
    const distance = 44 + ((index + burst) % 4) * 13;
    return {
      angle,
      color: COLORS[(index + burst) % COLORS.length],
      x: Math.cos(angle) * distance,
      y: Math.sin(angle) * distance,
    };
  });
}

/** Lies behind the content of a card and lets touches through. */
export function FinanceWelcomeBonusFireworks() {
  // Made once by the initialiser and kept over redraws; a new value would break off the running
  // round.
  const [progress] = useState(() => new Animated.Value(0));
  useEffect(() => {
    // Not `Animated.loop`: in the browser it plays a natively driven animation only once.
    const play = () => {
      progress.setValue(0);
      // `finished` is false when the cleanup stops the animation, which ends the chain of rounds.
      // With linear easing the input ranges below are plain shares of the 1350 ms.
      Animated.timing(progress, { toValue: 1, duration: ROUND_MS, easing: Easing.linear, useNativeDriver: true }).start(
        ({ finished }) => finished && play(),
      );
    };
    play();
    return () => progress.stopAnimation();
  }, [progress]);

  // Full strength comes at 0.18, after 243 ms, and the last fade starts at 0.85. Being 0 at both
  // ends hides the jump back to the centre between rounds.
  const opacity = progress.interpolate({ inputRange: [0, 0.18, 0.85, 1], outputRange: [0, 1, 0.88, 0] });
  const scale = progress.interpolate({ inputRange: [0, 0.2, 1], outputRange: [0.35, 1.05, 0.55] });
  // In each dot's transform the moves stand before the scale, so scaling changes the size of the
  // dot and not the distance it travels.
  return (
    <View style={styles.layer} aria-hidden importantForAccessibility="no-hide-descendants">
      {bursts.map(({ left, top, turn }, burst) =>
        particlesOf(burst, turn).map(({ angle, color, x, y }) => (
          <Animated.View
            key={`${left} ${angle}`}
            style={[
              styles.particle,
              {
                left,
                top,
                backgroundColor: color,
                opacity,
                transform: [
                  { translateX: Animated.multiply(progress, x) },
                  { translateY: Animated.multiply(progress, y) },
                  { scale },
                ],
              },
            ]}
          />
        )),
      )}
    </View>
  );
}

/**
 * The negative margins are half of the 9 points, which puts the middle of a dot, not its corner,
 * on the burst's centre.
 */
const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  particle: { position: 'absolute', width: 9, height: 9, marginLeft: -4.5, marginTop: -4.5, borderRadius: 4.5 },
});
