/*
 * Draws the card that tells a passenger that drivers are being sought, with a radar, the ride type
 * and the time left. It keeps no time of its own: the texts come ready from the caller, who draws
 * it again as they change. An outer layer sets the limits at the top and bottom, and the card
 * inside takes just the height it needs, shrinking when that is too much.
 */
import { type LayoutChangeEvent, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useLanguagePreference } from '../../localisation/language_preference';
import { OrvaCard } from '../../visual_kit/card';
import { orvaTheme } from '../../visual_kit/theme';
import { DriverSearchRadar } from './driver_search_radar';

/**
 * Used at the sides, and added above and below to the room that the device or the caller claims.
 */
const EDGE = 12;

/**
 * Lies at the top of a map screen, over everything else there; touches beside the card reach the map. Where large text
 * finds no room above `bottomPx`, what it says scrolls, and the time stays in sight.
 */
export function PassengerDriverSearchCard({
  rideTypeText,
  remainingTimeText,
  bottomPx,
  onCardLayout,
}: {
  rideTypeText: string;
  remainingTimeText: string;
  /**
   * Room to leave free at the bottom, without the margin. When it is absent the safe area is used,
   * while an explicit 0 is kept as 0.
   */
  bottomPx?: number;
  /**
   * Gets the layout of the card's own wrapper, not of the outer layer, which reaches down to the
   * limit however short the card is.
   */
  onCardLayout?: (event: LayoutChangeEvent) => void;
}) {
  const { t } = useLanguagePreference();
  // The top margin is counted from the larger of the inset and `EDGE`: an inset of 47 puts the
  // card at 59, and no inset puts it at 24.
  const insets = useSafeAreaInsets();
  return (
    <View
      style={[styles.place, { top: Math.max(insets.top, EDGE) + EDGE, bottom: (bottomPx ?? insets.bottom) + EDGE }]}
    >
      <View onLayout={onCardLayout} style={styles.fitting}>
        <OrvaCard accent style={[styles.card, styles.fitting]}>
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.header}>
            <DriverSearchRadar />
            <View style={styles.texts}>
              <Text role="heading" accessibilityLiveRegion="polite" style={styles.title}>
                {t('activeRide.findingNearbyDrivers')}
              </Text>
              <Text style={styles.body}>{t('activeRide.sendingRequestToDrivers')}</Text>
            </View>
          </ScrollView>
          <View style={styles.meta}>
            <View style={styles.pill}>
              <Text style={styles.pillText}>{rideTypeText}</Text>
            </View>
            <View accessible role="timer" style={styles.remaining}>
              <Text style={styles.remainingLabel}>{t('activeRide.searchTimeRemaining')}</Text>
              <Text style={styles.remainingTime}>{remainingTimeText}</Text>
            </View>
          </View>
        </OrvaCard>
      </View>
    </View>
  );
}

/**
 * `fitting` is needed on both the wrapper and the card, or the content couldn't shrink and scroll.
 * `box-none` lets the outer layer pass touches on while the card still takes its own. The digits
 * in `remainingTime` have equal widths, so the text doesn't jitter as it counts.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', left: EDGE, right: EDGE, zIndex: 1200, pointerEvents: 'box-none' },
  fitting: { flexShrink: 1 },
  card: { gap: 12, padding: 14, overflow: 'hidden' },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 4 },
  title: { color: orvaTheme.text, fontSize: 18, lineHeight: 23, fontWeight: '800' },
  body: { color: orvaTheme.textSoft, fontSize: 14, lineHeight: 19 },
  meta: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  pill: {
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: orvaTheme.radius.pill,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.accentSoft,
  },
  pillText: { color: orvaTheme.accentStrong, fontSize: 14, lineHeight: 18, fontWeight: '700' },
  remaining: { marginLeft: 'auto', alignItems: 'flex-end' },
  remainingLabel: { color: orvaTheme.textSoft, fontSize: 13, lineHeight: 17 },
  remainingTime: {
    color: orvaTheme.text,
    fontSize: 28,
    lineHeight: 34,
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
  },
});
