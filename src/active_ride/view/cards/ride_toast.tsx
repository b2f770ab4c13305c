import { useEffect, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, Text } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { reportHeight, routeEditPanelTopPx, sheetLinePx, toastBottomPx, toastTopPx } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import type { ActiveRideToast, RideState } from '../../ride_state';
import { openRideChatFromToast } from '../../room/ride_chat';
import { shownRideCheckChannel } from '../../safety/ride_check_rules';
import { hideToast, TOAST_FADE_MS } from '../../toast';
import { earlyCompletePrompt } from '../../truth/early_complete';
import { layer, rideLook } from '../ride_look';

const LEAST_RIDE_CHECK_ROOM_PX = 218;
const TALLEST_AUTH_PX = 110;

const NAMES = {
  auth: 'activeRide.dismissVerificationRequired',
  system: 'activeRide.dismissRideUpdate',
  chat: 'activeRide.openMessages',
} as const;

export function toastPlace(s: RideState): { top: number } | { bottom: number } {
  if (s.toast?.kind === 'auth') {
    // Above an open sheet, which begins with the driver's name and plate.
    const aboveSheet = s.windowHeight - sheetLinePx(s) - Math.ceil(TALLEST_AUTH_PX * Math.max(1, s.fontScale));
    return { top: Math.max(s.topInset + 10, Math.min(Math.round(s.windowHeight * 0.43), aboveSheet)) };
  }
  if (s.toast?.kind === 'system' && s.routeEditMode) {
    // The panel is often higher than the banner whose place it takes, and its buttons stand at its foot.
    return { top: Math.max(toastTopPx(s), routeEditPanelTopPx(s) + s.routeEditPanelHeightPx + 8) };
  }
  // The question of an early end lies above the sheet and runs out: the banner gives up its place instead.
  if (earlyCompletePrompt(s)) return { top: s.topInset + 10 };
  // The panel's close button stands at its head, which a toast must not cover.
  const panelPx = shownRideCheckChannel(s) ? s.rideCheckPanelHeightPx + 8 : 0;
  const rideCheckPx = s.emergencyThread ? Math.max(LEAST_RIDE_CHECK_ROOM_PX, panelPx) : 0;
  const wanted = toastBottomPx(s) + s.walkCardHeightPx + rideCheckPx;
  // Over an open sheet it would leave a small screen, in large text or with the panel beneath it.
  const highest = (s.rootLayout?.height ?? s.windowHeight) - s.topInset - 10 - s.toastHeightPx;
  return { bottom: Math.min(wanted, highest) };
}

export function RideToast() {
  const toast = useRideValue((s) => s.toast);
  return toast && <ShownToast toast={toast} />;
}

function ShownToast({ toast: { kind, title, body } }: { toast: ActiveRideToast }) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const place = useRideValue(toastPlace);
  const isLeaving = useRideValue((s) => s.toastLeaving);
  const [shown] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const easing = Easing.out(Easing.quad);
    const motion = isLeaving
      ? Animated.timing(shown, { toValue: 0, duration: TOAST_FADE_MS, easing, useNativeDriver: true })
      : Animated.spring(shown, { toValue: 1, speed: 18, bounciness: 6, useNativeDriver: true });
    motion.start();
    return () => motion.stop();
  }, [isLeaving, shown]);

  const heading = title ?? t(kind === 'system' ? 'activeRide.rideUpdate' : 'activeRide.messages');

  const isAuth = kind === 'auth';
  const from = (start: number, end: number) => shown.interpolate({ inputRange: [0, 1], outputRange: [start, end] });
  const transform = [{ scale: from(isAuth ? 0.96 : 1, 1) }, { translateY: from(isAuth ? 0 : 14, 0) }];
  return (
    <Animated.View
      role="group"
      // Without it only the button's name would be read out: what a press does.
      aria-label={`${heading}. ${body}`}
      aria-live="polite"
      collapsable={false}
      onLayout={({ nativeEvent }) => reportHeight(ride, 'toastHeightPx', nativeEvent.layout.height)}
      style={[isAuth ? styles.centred : styles.place, place, { opacity: shown, transform }]}
    >
      <Pressable
        role="button"
        aria-label={t(NAMES[kind])}
        accessibilityHint={body}
        onPress={() => (kind === 'chat' ? openRideChatFromToast(ride) : hideToast(ride))}
        style={({ pressed }) => [rideLook.card, pressed && styles.pressed]}
      >
        <Text numberOfLines={1} style={[rideLook.title, isAuth && styles.centredTitle]}>
          {heading}
        </Text>
        <Text numberOfLines={kind === 'system' ? 4 : 2} style={[rideLook.body, isAuth && styles.centredBody]}>
          {body}
        </Text>
      </Pressable>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  place: { ...layer(1500), left: 12, right: 12 },
  centred: { ...layer(2000), left: 28, right: 28 },
  centredTitle: { fontSize: 18, lineHeight: 24, textAlign: 'center' },
  centredBody: { textAlign: 'center' },
  pressed: { opacity: 0.86 },
});
