/*
 * Lays status views over the map: a cover until the map has loaded, a turning ring while a
 * previewed quote or route is being worked out, the passenger's profile, and notices. They read
 * the home store themselves, so the parent passes them nothing. Notices are exported apart from
 * the rest and can be placed elsewhere in the tree. Where these layers overlap as siblings, zIndex
 * decides: the ring has 820, the cover 1200 and a notice 1900.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, Animated, Easing, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { communicationMediaUrl } from '../../../core_api/addresses';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { orvaTheme } from '../../../visual_kit/theme';
import { PassengerTopOverlay } from '../../overlays/passenger_top_overlay';
import { useStableViewportHeight } from '../../sheets/stable_viewport_height';
import { isLongNotice, noticePlace } from '../rules/layout';
import { isPreview, isQuoteLoading, searchHandoffVisible, searchPanelVisible, summaryOf } from '../selectors';
import { passengerName, ratingText } from '../texts';
import { useHomeValue } from './home_context';

const TURN_MS = 950;

export function MapOverlays() {
  // The ring and the profile exclude each other, since one needs a preview and the other its
  // absence. The cover depends on the map alone and may coincide with either.
  const { mapLoaded, isCalculating, showsProfile } = useHomeValue((s) => ({
    mapLoaded: s.mapLoaded,
    isCalculating: isPreview(s) && (isQuoteLoading(s) || s.liveRouteLoading) && !searchHandoffVisible(s),
    showsProfile: !isPreview(s) && !searchPanelVisible(s),
  }));
  return (
    <>
      {!mapLoaded && <LoadingCover />}
      {isCalculating && <RouteCalculationRing />}
      {showsProfile && <Profile />}
    </>
  );
}

export function LoadingCover() {
  // Until the language preference is ready only the spinner is drawn, without a text.
  const { ready, t } = useLanguagePreference();
  return (
    <View style={[styles.layer, styles.cover]}>
      <ActivityIndicator size="large" color={orvaTheme.accent} aria-hidden />
      {ready && <Text style={styles.coverText}>{t('map.loadingHome')}</Text>}
    </View>
  );
}

function RouteCalculationRing() {
  // Made once by the initialiser; a new value at each render would put the ring back to its start.
  const [spin] = useState(() => new Animated.Value(0));
  // The loop has no end of its own, so the cleanup must stop it when the ring goes.
  useEffect(() => {
    const turn = Animated.timing(spin, { toValue: 1, duration: TURN_MS, easing: Easing.linear, useNativeDriver: true });
    const turning = Animated.loop(turn);
    turning.start();
    return () => turning.stop();
  }, [spin]);
  // 0 and 360 degrees look the same, so the loop's jump from 1 back to 0 isn't seen. With linear
  // easing the ring stands at 180 degrees after 475 ms.
  const rotate = spin.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <View aria-hidden style={[styles.layer, styles.calculating]}>
      <Animated.View style={[styles.ring, { transform: [{ rotate }] }]}>
        <View style={styles.glow} />
      </Animated.View>
    </View>
  );
}

function Profile() {
  const profile = useHomeValue((s) => ({
    passengerName: passengerName(s),
    ratingText: ratingText(s),
    avatarUrl: communicationMediaUrl(summaryOf(s)?.profile_photo_url),
  }));
  return <PassengerTopOverlay {...profile} showSearch={false} />;
}

export function Notice() {
  const text = useHomeValue((s) => s.noticeText);
  // Only null means that there is no notice. The line is a component of its own, so insets, height
  // and place are worked out only while there is one.
  return text === null ? null : <NoticeLine text={text} />;
}

function NoticeLine({ text }: { text: string }) {
  const insets = useSafeAreaInsets();
  const viewportHeight = useStableViewportHeight();
  const isLong = isLongNotice(text);
  // Worked out inside the selector, so a change of the sheet's height moves the notice as well.
  // isLong goes into both the place and the style, which keeps the two in agreement.
  const place = useHomeValue((s) =>
    noticePlace({
      isLong,
      isPreview: isPreview(s),
      searchPanelVisible: searchPanelVisible(s),
      sheetHeight: s.sheetHeight,
      viewportHeight,
      insets,
    }),
  );
  return (
    <View style={[styles.notice, place]}>
      <Text role="alert" accessibilityLiveRegion="polite" style={[styles.noticeText, isLong && styles.longNotice]}>
        {text}
      </Text>
    </View>
  );
}

/**
 * The full-screen layer takes no touches, so the map below still gets them while the cover or the
 * ring is up.
 */
const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  cover: { zIndex: 1200, gap: 14, backgroundColor: orvaTheme.canvas },
  coverText: { color: orvaTheme.text, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  calculating: { zIndex: 820 },
  ring: {
    width: 74,
    height: 74,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 37,
    borderWidth: 5,
    borderColor: 'rgba(56, 189, 248, 0.18)',
    borderTopColor: '#38BDF8',
    borderRightColor: '#0EA5E9',
  },
  glow: { width: 42, height: 42, borderRadius: 21, backgroundColor: 'rgba(56, 189, 248, 0.16)' },
  // Above the search panel too: the refusal of a shortcut appears over its list.
  notice: { position: 'absolute', left: 16, right: 16, zIndex: 1900, alignItems: 'center', pointerEvents: 'none' },
  noticeText: {
    maxWidth: 420,
    paddingHorizontal: 14,
    paddingVertical: 10,
    overflow: 'hidden',
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: 'rgba(255, 255, 255, 0.32)',
    backgroundColor: '#111',
    color: orvaTheme.textStrong,
    fontSize: 12,
    lineHeight: 17,
    fontWeight: '700',
    textAlign: 'center',
  },
  longNotice: {
    maxWidth: 680,
    borderColor: orvaTheme.accent,
    backgroundColor: orvaTheme.canvasElevated,
    fontSize: 13,
    lineHeight: 19,
  },
});
