/*
 * Draws one trusted driver as a card with their standing, the expected waits if they are busy,
 * prices and times if there are any, and a button or an explanation at the foot. Helpers inside
 * the component turn raw server values into text, with a dash where there is nothing to show. The
 * card keeps no state of its own: the option decides its content, and presses leave through
 * onSelect and onSchedule.
 */
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { formatCurrencyAmount } from '../../localisation/exact_money';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import { paper } from '../../post_ride/paper_styles';
import { upperWord } from '../../post_ride/ride_words';
import { formatPassengerDistanceMeters, type PassengerDistanceUnit } from '../../ride_request/distance_units';
import { numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import type { TrustedDriverOption } from './offer_records';
import { DriverHead, type DriverStatus } from './trusted_parts';

/**
 * Keyed by the availability as the server sends it. Any other word, or an empty one, falls back in
 * the card to the info icon and the text for temporarily unavailable.
 */
const SIGNS = new Map<string, Omit<DriverStatus, 'text'> & { text: TextKey }>([
  ['free', { text: 'trusted_driver.status.free', icon: 'check-circle', color: orvaTheme.success }],
  ['busy', { text: 'trusted_driver.status.busy', icon: 'schedule', color: orvaTheme.warning }],
  ['already_next', { text: 'trusted_driver.status.already_next', icon: 'event-busy', color: orvaTheme.warning }],
  ['offline', { text: 'trusted_driver.status.offline', icon: 'cloud-off', color: orvaTheme.textSecondary }],
]);

export function TrustedDriverOptionCard({
  option,
  distanceUnit,
  busy,
  unseen,
  onSelect,
  onSchedule,
}: {
  option: TrustedDriverOption;
  distanceUnit: PassengerDistanceUnit;
  busy: boolean;
  /** Of both buttons: one asks the driver at once, the other gives up the ride for a reservation. */
  unseen: StyleProp<ViewStyle>;
  onSelect: () => void;
  onSchedule: () => void;
}) {
  const { t } = useLanguagePreference();
  const { availability, pricing, busy_forecast: forecast } = option;
  const sign = SIGNS.get(availability);
  const status: DriverStatus = {
    ...(sign ?? { icon: 'info', color: orvaTheme.textSecondary }),
    text: t(sign?.text ?? 'trusted_driver.status.temporarily_unavailable'),
  };
  // Whole minutes, but at least 1: 20 seconds round to 0 and are raised to 1, and 150 seconds are
  // 2.5 minutes and become 3. A negative value, or one that numberOrNull turns into null, gives a
  // dash.
  const secondsLabel = (value: unknown) => {
    const seconds = numberOrNull(value);
    if (seconds === null || seconds < 0) return '—';
    return `${Math.max(1, Math.round(seconds / 60))} ${t('trusted_driver.minute_short')}`;
  };
  // The name is the shared beginning of two fields: 'total_wait' reads total_wait_low_seconds and
  // total_wait_high_seconds. Each end is labelled by itself, so one that is missing shows a dash
  // beside the other.
  const range = (name: string) =>
    `${secondsLabel(forecast?.[`${name}_low_seconds`])}–${secondsLabel(forecast?.[`${name}_high_seconds`])}`;
  const distance = formatPassengerDistanceMeters(numberOrNull(option.pickup_route_distance_meters), distanceUnit);
  const currency = upperWord(pricing?.currency_code);
  // Without a currency code no amount is shown, since a bare number would leave open what it is
  // counted in.
  const money = (amount: unknown) => (currency ? formatCurrencyAmount(amount, currency) : '—');
  const line = (...facts: [key: TextKey, value: string][]) => (
    <Text style={orvaText.detail}>{facts.map(([key, value]) => `${t(key)}: ${value}`).join('  ·  ')}</Text>
  );
  // The cards share their visible labels, so the spoken one adds the driver's name, as in
  // 'SCHEDULE Farrukh Nazarov', by which the screen test finds its button. unseen comes last in
  // the style list and so wins over the button's own style.
  const button = (key: TextKey, onPress: () => void, style?: StyleProp<ViewStyle>) => (
    <OrvaButton
      label={t(key)}
      accessibilityLabel={`${t(key)} ${trimmed(option.profile?.display_name)}`}
      busy={busy}
      onPress={onPress}
      style={[style, unseen]}
    />
  );

  function action() {
    // Asked first, so a selectable driver gets the call button whatever the availability says.
    if (option.selectable) return button('trusted_driver.call_cta', onSelect);
    // next_action is null when the server sent none or one that couldn't be read. Scheduling is
    // then not offered, and the text below takes the button's place.
    if (availability === 'already_next' && option.next_action) {
      return button('trusted_driver.schedule_cta', onSchedule, styles.schedule);
    }
    return (
      <Text numberOfLines={2} style={orvaText.label}>
        {t('trusted_driver.personal_offers_unavailable')}
      </Text>
    );
  }

  // The waiting ranges need both the 'busy' state and a forecast, while prices and times depend on
  // pricing alone. The pickup time is taken from the option first and from pricing only if the
  // option's is null or missing, so a 0 there is not passed over.
  return (
    <OrvaPanel style={[styles.card, availability === 'offline' && styles.offline]}>
      <DriverHead
        profile={option.profile}
        vehicle={{ parts: ['make', 'model', 'vehicle_class'], between: ' · ' }}
        status={status}
        greyed={availability === 'offline'}
      />
      {availability === 'busy' &&
        forecast &&
        line(
          ['trusted_driver.release_range', range('release_wait')],
          ['trusted_driver.total_wait', range('total_wait')],
        )}
      {pricing && (
        <>
          <View style={styles.facts}>
            <CompactFact label={t('trusted_driver.pickup_short')} value={money(pricing.trusted_pickup_charge)} />
            <CompactFact label={t('trusted_driver.ride_short')} value={money(pricing.main_ride_price)} />
            <CompactFact label={t('trusted_driver.total_short')} value={money(pricing.passenger_total)} accent />
          </View>
          {line(
            ['trusted_driver.pickup_time', secondsLabel(option.pickup_eta_seconds ?? pricing.pickup_eta_seconds)],
            ['trusted_driver.pickup_distance', distance ?? '—'],
          )}
          {line(
            ['trusted_driver.ride_time', secondsLabel(pricing.ride_eta_seconds)],
            ['trusted_driver.total_time', secondsLabel(pricing.total_time_seconds)],
          )}
        </>
      )}
      {action()}
    </OrvaPanel>
  );
}

/** As wide as its amount needs: the boxes wrap before a price is cut. */
function CompactFact({ label, value, accent = false }: { label: string; value: string; accent?: boolean }) {
  // The plain style comes after the accent style and replaces its colour, so only the fact marked
  // as accent, the total, keeps it.
  return (
    <View style={[paper.box, styles.fact]}>
      <Text numberOfLines={1} style={orvaText.label}>
        {label}
      </Text>
      <Text numberOfLines={1} style={[orvaText.accent, !accent && styles.plain]}>
        {value}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { padding: 14 },
  offline: { backgroundColor: orvaTheme.canvas },
  schedule: { backgroundColor: orvaTheme.warning, borderColor: orvaTheme.warning },
  facts: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  fact: { flexGrow: 1, gap: 0, padding: 8 },
  plain: { color: orvaTheme.text },
});
