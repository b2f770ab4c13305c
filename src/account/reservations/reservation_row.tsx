/*
 * Draws one reservation as a card in one of two shapes. A closed reservation that is not expanded
 * becomes a short pressable summary; any other gets the full card with route, facts, driver and an
 * action at the foot. The wording comes ready made from reservationTexts and the choices from the
 * reservation rules, so the component keeps no state of its own: expanding and cancelling are
 * reported through onToggle and onCancel, and the parent passes the result back as props.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { getApiBaseUrl } from '../../core_api/core_client';
import type { Ride } from '../../core_api/endpoints/ride';
import { serverNow } from '../../core_api/server_clock';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import { showAlert } from '../../platform/dialogs';
import { paper } from '../../post_ride/paper_styles';
import { StatusPill } from '../../post_ride/status_pill';
import { OrvaButton } from '../../visual_kit/button';
import { OrvaPanel } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { DriverAvatar } from '../trusted_drivers/driver_avatar';
import { canCancelReservation, isClosedReservation } from './reservation_rules';
import { reservationTexts, resolveDriverAvatarUrl } from './reservation_texts';

/**
 * expanded matters only for a closed ride, as an open one is shown in full either way.
 */
type Props = { ride: Ride; expanded: boolean; cancelling: boolean; onToggle: () => void; onCancel: () => void };

export function ReservationRow({ ride, expanded, cancelling, onToggle, onCancel }: Props) {
  const { t, language } = useLanguagePreference();
  const { context } = useMobileAppContext();
  const texts = reservationTexts(ride, { t, language, mobileContext: context });
  const { driver } = texts;
  const isClosed = isClosedReservation(ride);

  // The hooks stand above this return because React needs them in the same order at each render,
  // and a ride can close between two renders.
  if (isClosed && !expanded) {
    return (
      <Pressable
        role="button"
        aria-expanded={false}
        onPress={onToggle}
        style={({ pressed }) => pressed && paper.pressed}
      >
        <OrvaPanel>
          <View style={paper.line}>
            <StatusPill {...texts.status} />
            <Text style={[orvaText.detail, styles.time]}>{texts.time}</Text>
          </View>
          <Text numberOfLines={1} style={orvaText.body}>{`${texts.pickup} -> ${texts.dropoff}`}</Text>
          <Text style={orvaText.detail}>{`${texts.rideType} · ${texts.price} · ${t('reservations.tapToExpand')}`}</Text>
        </OrvaPanel>
      </Pressable>
    );
  }

  // A null value leaves out the label as well, which is how an unknown distance or trip time
  // vanishes. An empty string is not null and would still get its label.
  const fact = (label: TextKey, value: string | null, style?: object) =>
    value !== null && (
      <View style={style}>
        <Text style={orvaText.label}>{t(label)}</Text>
        <Text style={orvaText.body}>{value}</Text>
      </View>
    );
  // Collapse is offered on closed rides only, since an open one has no short form. The action
  // depends on the server's clock at the moment of rendering: for a ride due at 12:00:00 the
  // cancel button shows at 11:59:59, and from 12:00:00 contact with support takes its place, as it
  // does for closed rides. An empty vehicle text goes through a ternary because && would put the
  // bare string into a View, where React Native wants text inside Text.
  return (
    <OrvaPanel style={styles.card}>
      <StatusPill {...texts.status} />
      <Text role="heading" style={orvaText.section}>
        {texts.time}
      </Text>
      <View style={[paper.box, styles.card]}>
        {fact('reservations.from', texts.pickup)}
        {fact('reservations.to', texts.dropoff)}
      </View>
      <View style={styles.facts}>
        {fact('reservations.rideType', texts.rideType, styles.fact)}
        {fact('reservations.price', texts.price, styles.fact)}
        {fact('reservations.payment', texts.payment, styles.fact)}
        {fact('reservations.distance', texts.distance, styles.fact)}
        {fact('reservations.tripTime', texts.tripTime, styles.fact)}
      </View>
      {driver && (
        <View style={paper.box}>
          <Text style={paper.kicker}>{t('reservations.driverAccepted')}</Text>
          <View style={paper.line}>
            <DriverAvatar
              uri={resolveDriverAvatarUrl(driver.avatar, getApiBaseUrl())}
              initial={t('reservations.driverInitial')}
            />
            <View style={paper.grow}>
              <Text style={orvaText.title}>{driver.name}</Text>
              {driver.rating !== null && (
                <Text style={orvaText.detail}>
                  {fillText(t('reservations.ratingLabel'), { rating: driver.rating })}
                </Text>
              )}
              {driver.vehicle ? <Text style={orvaText.detail}>{driver.vehicle}</Text> : null}
            </View>
          </View>
        </View>
      )}
      {isClosed && <OrvaButton tone="quiet" label={t('reservations.collapse')} onPress={onToggle} />}
      {canCancelReservation(ride, serverNow()) ? (
        <OrvaButton
          tone="danger"
          label={t(cancelling ? 'reservations.cancelling' : 'reservations.cancelAction')}
          disabled={cancelling}
          onPress={onCancel}
        />
      ) : (
        <OrvaButton
          tone="quiet"
          label={t('reservations.contactSupport')}
          onPress={() => showAlert(t('reservations.contactSupport'), t('reservations.contactSupportMessage'))}
        />
      )}
    </OrvaPanel>
  );
}

/**
 * Facts stand two to a line at half width each. The space between them is padding inside the half,
 * since a column gap would push the total above 100% and wrap each fact onto its own line.
 */
const styles = StyleSheet.create({
  card: { gap: 10 },
  time: { flex: 1, textAlign: 'right' },
  facts: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 10 },
  fact: { width: '50%', paddingRight: 8 },
});
