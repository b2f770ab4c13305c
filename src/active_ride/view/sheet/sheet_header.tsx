import { useEffect, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../../localisation/fill_text';
import { useLanguagePreference } from '../../../localisation/language_preference';
import type { TextKey } from '../../../localisation/text_keys';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { standingFareNotice } from '../../fare/fare_selectors';
import { selectPlaceTexts } from '../../map/sheet_texts';
import { useRideValue } from '../../ride_context';
import type { RideState } from '../../ride_state';
import { selectDropoffArrival } from '../../route/proximity';
import { connectionTextKey, navigationPhaseActive, passengerId, rideCancelled } from '../../selectors';
import { rideLook } from '../ride_look';

export function SheetHeader({ collapsed, onToggle }: { collapsed: boolean; onToggle: () => void }) {
  const { t } = useLanguagePreference();
  const isLive = useRideValue(navigationPhaseActive);
  const isCancelled = useRideValue(rideCancelled);
  const connection = useRideValue((s) => connectionTextKey(s) ?? (passengerId(s) ? null : 'map.loadingHome'));
  const notice = useRideValue(standingFareNotice);
  const lines = collapsed ? 1 : undefined;
  return (
    <View style={styles.header}>
      <Pressable
        role="button"
        aria-label={t(collapsed ? 'activeRide.expandBottomPanel' : 'activeRide.collapseBottomPanel')}
        onPress={onToggle}
        style={styles.handleArea}
      >
        <View style={styles.handle} />
      </Pressable>
      {isLive && <ProgressBar collapsed={collapsed} />}
      {(isLive || !collapsed) && !isCancelled && <Metrics withDestination={!collapsed} />}
      {connection && (
        <View aria-live="polite" collapsable={false} style={[styles.notice, styles.reconnecting]}>
          <Text numberOfLines={lines} style={styles.reconnectingText}>
            {t(connection)}
          </Text>
        </View>
      )}
      {notice && (
        <View aria-live="polite" collapsable={false} style={[styles.notice, styles.fare]}>
          <Text numberOfLines={lines} style={styles.fareTitle}>
            {t(notice.title)}
          </Text>
          <Text style={styles.fareBody}>{t(notice.body)}</Text>
        </View>
      )}
    </View>
  );
}

function progressOf(s: RideState): number {
  if (selectDropoffArrival(s)) return 1;
  if (s.phase === 'in_progress') return 0.68;
  return s.phase === 'waiting' ? 0.42 : 0.28;
}

function ProgressBar({ collapsed }: { collapsed: boolean }) {
  const toValue = useRideValue(progressOf);
  const [progress] = useState(() => new Animated.Value(0.55));
  useEffect(() => {
    const duration = toValue === 1 ? 220 : 180;
    const easing = Easing.out(Easing.cubic);
    const filling = Animated.timing(progress, { toValue, duration, easing, useNativeDriver: false });
    filling.start();
    return () => filling.stop();
  }, [progress, toValue]);
  const width = progress.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] });
  return (
    <View style={[styles.track, collapsed && styles.trackCollapsed]}>
      <Animated.View style={[styles.fill, { width }]} />
    </View>
  );
}

function Metrics({ withDestination }: { withDestination: boolean }) {
  const { t } = useLanguagePreference();
  const { etaText, distanceText, destinationText } = useRideValue((s) => ({
    etaText: s.guidanceMetrics.etaText,
    distanceText: s.guidanceMetrics.distanceText,
    destinationText: selectPlaceTexts(s).destinationText,
  }));
  const line = (key: TextKey, value: string | null, style: object) =>
    value ? (
      <Text numberOfLines={1} style={style}>
        {fillText(t(key), { value })}
      </Text>
    ) : null;
  return (
    <>
      <View style={styles.metrics}>
        {line('activeRide.etaLine', etaText, styles.metric)}
        {line('activeRide.distanceLine', distanceText, styles.metric)}
      </View>
      {withDestination && line('activeRide.destinationLine', destinationText, rideLook.body)}
    </>
  );
}

const styles = StyleSheet.create({
  header: { paddingHorizontal: 14, paddingBottom: 8 },
  handleArea: { alignSelf: 'center', paddingHorizontal: 18, paddingVertical: 10 },
  handle: { width: 40, height: 4, borderRadius: 2, backgroundColor: orvaTheme.accent },
  track: { height: 4, marginTop: 3, marginBottom: 8, borderRadius: 2, backgroundColor: rideColors.raised },
  trackCollapsed: { marginTop: 0 },
  fill: { height: 4, borderRadius: 2, backgroundColor: orvaTheme.accentStrong },
  metrics: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12 },
  metric: { flexShrink: 1, color: orvaTheme.text, fontSize: 15, lineHeight: 21, fontWeight: '800' },
  notice: { marginTop: 6, paddingHorizontal: 10, paddingVertical: 6, borderRadius: 10, borderWidth: 1 },
  reconnecting: { borderColor: '#27558C', backgroundColor: '#112B4D' },
  reconnectingText: { color: rideColors.noticeText, fontSize: 13, lineHeight: 18, fontWeight: '700' },
  fare: { borderColor: '#8A6415', backgroundColor: '#33270F' },
  fareTitle: { color: rideColors.cautionText, fontSize: 14, lineHeight: 19, fontWeight: '800' },
  fareBody: { color: '#FDF0C6', fontSize: 13, lineHeight: 18 },
});
