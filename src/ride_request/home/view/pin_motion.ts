/*
 * Turns changes in the home store into pin animations. usePinMotion makes one set of animated
 * values per mounted component; animate then subscribes to the store and starts springs and
 * timings on them when a selected value changes. The animations all use the native driver, which
 * handles transforms and opacity but not layout, so styles built on these values must keep to
 * those.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import type { Home } from '../home';
import type { HomeState } from '../home_state';
import { heldPin, isDestinationPinPlaced, isPreview } from '../selectors';

const timed = (value: Animated.Value, toValue: number, duration: number, easing: (at: number) => number) =>
  Animated.timing(value, { toValue, duration, easing, useNativeDriver: true });

const sprung = (value: Animated.Value, toValue: number, speed: number, bounciness: number) =>
  Animated.spring(value, { toValue, speed, bounciness, useNativeDriver: true });

const between = (value: Animated.Value, from: number, to: number) =>
  value.interpolate({ inputRange: [0, 1], outputRange: [from, to] });

function createPinBody() {
  const lift = new Animated.Value(0);
  const nudge = new Animated.Value(0);
  const bounce = new Animated.Value(0);
  // The offsets add up: a held pin rests 12 + 2 = 14 above its point, and a bounce adds 7 more at
  // its peak.
  const rise = Animated.add(Animated.add(between(lift, 0, -12), between(bounce, 0, -7)), between(nudge, 0, -2));
  return {
    style: { transform: [{ translateY: rise }, { scale: between(lift, 1, 1.03) }] },
    hold: (isHeld: boolean) =>
      Animated.parallel(
        isHeld
          ? [sprung(lift, 1, 22, 0), timed(nudge, 1, 140, Easing.out(Easing.cubic))]
          : [sprung(lift, 0, 14, 9), sprung(nudge, 0, 12, 8)],
      ),
    runStageBounce: () =>
      Animated.sequence([
        timed(bounce, 1, 360, Easing.out(Easing.quad)),
        timed(bounce, 0, 420, Easing.in(Easing.quad)),
      ]),
  };
}

function createPinMotion() {
  const reveal = new Animated.Value(1);
  // At -1 the hint is invisible, at 0 it rests with opacity 0.9, and 1 is the top of a breath.
  const pulse = new Animated.Value(-1);
  const ofPulse = (outputRange: number[]) => pulse.interpolate({ inputRange: [-1, 0, 1], outputRange });
  return {
    pickup: createPinBody(),
    destination: createPinBody(),
    reveal,
    pulse,
    entry: {
      opacity: between(reveal, 0.78, 1),
      transform: [
        { translateX: between(reveal, 58, 0) },
        { translateY: between(reveal, -54, 0) },
        { scale: between(reveal, 0.95, 1) },
      ],
    },
    hint: { opacity: ofPulse([0, 0.9, 1]), transform: [{ scale: ofPulse([0.94, 0.94, 1.03]) }] },
  };
}

export type PinMotion = ReturnType<typeof createPinMotion>;

function animate(home: Home, motion: PinMotion): () => void {
  // Runs once with the current value, then only when it changes. The comparison is by identity, so
  // a selector must not build a new object at each call.
  const on = <T>(select: (s: HomeState) => T, run: (value: T) => void) => {
    run(select(home.get()));
    return home.store.subscribe((s, before) => select(s) !== select(before) && run(select(s)));
  };
  const isMoved = (pin: 'pickup' | 'destination') => (s: HomeState) =>
    s.adjustMode === pin && (s.mapEditing || heldPin(s) === pin);
  const inOut = Easing.inOut(Easing.cubic);
  const breath = () => [timed(motion.pulse, 1, 680, inOut), timed(motion.pulse, 0, 680, inOut)];
  const endings = [
    on(isMoved('pickup'), (isHeld) => motion.pickup.hold(isHeld).start()),
    on(isMoved('destination'), (isHeld) => motion.destination.hold(isHeld).start()),
    on(
      (s) => s.stage,
      (stage) => motion[stage].runStageBounce().start(),
    ),
    on(isDestinationPinPlaced, (isRevealed) =>
      timed(motion.reveal, Number(isRevealed), isRevealed ? 180 : 0, Easing.out(Easing.cubic)).start(),
    ),
    on(
      (s) => s.mapLoaded && s.stage === 'destination' && !isPreview(s) && s.adjustMode,
      (pin) => {
        // setValue also stops a breath still running from the previous pin. Two new breaths
        // follow, 4 × 680 = 2720 ms in all, and end at 0, where the hint stays visible.
        motion.pulse.setValue(pin ? 0 : -1);
        if (pin) Animated.sequence([...breath(), ...breath()]).start();
      },
    ),
  ];
  return () => {
    for (const end of endings) end();
  };
}

/** The pins move in the phone's animation driver, straight from the store: nothing is drawn again for it. */
export function usePinMotion(home: Home): PinMotion {
  const [motion] = useState(createPinMotion);
  useEffect(() => animate(home, motion), [home, motion]);
  return motion;
}
