import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { locationRecoveryCopy } from '../../../gates/location_recovery_copy';
import { fillText } from '../../../localisation/fill_text';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { useActiveRide, useRideValue } from '../../ride_context';
import type { RideState } from '../../ride_state';
import { formatDistance } from '../../texts';
import { earlyCompletePrompt, earlyCompleteTimedOut, respondToEarlyComplete } from '../../truth/early_complete';
import { driverInfo, NO_NAME } from '../driver/driver_info';
import { onCard, RideButton } from '../ride_button';
import { layer, rideLook } from '../ride_look';
import { earlyCompleteBottomPx, highestCardPx } from './card_places';

/** In English always in metres and with its own words; the sentence of the other languages takes the bare distance. */
function distanceToDropoff(s: RideState): string | null {
  const meters = earlyCompletePrompt(s)?.distanceM ?? null;
  if (s.language !== 'en') return formatDistance(s, meters);
  return meters === null ? 'away from the drop-off' : `${Math.round(meters)}m from drop-off`;
}

/** Asks the passenger before a ride ends short of its drop-off, and says so when the time to answer has run out. */
export function EarlyCompleteCard({ onHeight }: { onHeight: (heightPx: number) => void }) {
  const { language, t } = useLanguagePreference();
  const ride = useActiveRide();
  const { isAsked, distance, driver, responding, hasExpired, top, bottom } = useRideValue((s) => ({
    isAsked: earlyCompletePrompt(s) !== null,
    distance: distanceToDropoff(s),
    driver: driverInfo(s).fullName,
    responding: s.earlyCompleteResponding,
    hasExpired: earlyCompleteTimedOut(s) && s.phase === 'in_progress',
    top: highestCardPx(s),
    bottom: earlyCompleteBottomPx(s),
  }));
  if (hasExpired) {
    return (
      <View key="expired" style={[styles.place, { bottom }]}>
        <View aria-live="polite" collapsable={false} style={[rideLook.card, styles.expired]}>
          <Text style={rideLook.body}>{locationRecoveryCopy[language].expired}</Text>
        </View>
      </View>
    );
  }
  if (!isAsked) return null;

  const answer = { feel: onCard(0.6), disabled: responding !== null };
  return (
    <View style={[styles.place, styles.asked, { top, bottom }]}>
      <View
        aria-live="assertive"
        collapsable={false}
        style={[rideLook.card, styles.card]}
        onLayout={(event) => onHeight(event.nativeEvent.layout.height)}
      >
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.texts}>
          <Text role="heading" style={styles.question}>
            {driver === NO_NAME
              ? t('activeRide.didYourDriverDropOff')
              : fillText(t('activeRide.didDriverDropOff'), { driver })}
          </Text>
          <Text style={styles.reason}>
            {distance
              ? fillText(t('activeRide.driverTryingCompleteEarly'), { distance })
              : t('activeRide.driverCompletesEarly')}
          </Text>
          <Text style={styles.caution}>{t('activeRide.confirmOnlySafelyDropped')}</Text>
        </ScrollView>
        <View style={styles.answers}>
          <RideButton
            {...answer}
            label={t('activeRide.notNow')}
            onPress={() => respondToEarlyComplete(ride, 'not_now')}
            style={styles.no}
          />
          <RideButton
            {...answer}
            costs
            tone="green"
            label={t(responding === 'yes' ? 'safety.sending' : 'activeRide.yesCompleteRide')}
            onPress={() => respondToEarlyComplete(ride, 'yes')}
            style={styles.yes}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { ...layer(40), left: 16, right: 16 },
  // In large text it reaches up to the banner.
  asked: { ...layer(71), justifyContent: 'flex-end' },
  expired: { padding: 12, borderColor: orvaTheme.border },
  texts: { gap: 4 },
  card: { flexShrink: 1, borderRadius: 22, borderColor: 'rgba(85, 232, 58, 0.45)' },
  question: { color: orvaTheme.text, fontSize: 18, lineHeight: 23, fontWeight: '800' },
  reason: { color: orvaTheme.textSoft, fontSize: 13, lineHeight: 18 },
  caution: { color: rideColors.cautionText, fontSize: 12, lineHeight: 16, fontWeight: '600' },
  answers: { flexDirection: 'row', gap: 10, marginTop: 6 },
  no: { flex: 1, minHeight: 46 },
  yes: { flex: 1.25, minHeight: 46 },
});
