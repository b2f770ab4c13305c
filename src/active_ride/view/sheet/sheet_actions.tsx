import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, Text, View } from 'react-native';
import { useRideChatUnreadStore } from '../../../communication/chat/ride_chat_unread_store';
import { ACTIVE_RIDE_CHAT_ENABLED } from '../../../core_api/core_client';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { showAlert } from '../../../platform/dialogs';
import { trimmed } from '../../../toolkit/lenient_values';
import { rideColors } from '../../../visual_kit/theme';
import { cancelRideAvailable, requestPassengerRideCancellation } from '../../cancellation/cancel_ride';
import { hasPassengerStop } from '../../places';
import { useActiveRide, useRideValue } from '../../ride_context';
import { openRideChat } from '../../room/ride_chat';
import { requestPassengerStopAdd } from '../../route_edit/edit_mode';
import { routeActionsLocked, routeActionsOffered } from '../../route_edit/route_edit_selectors';
import { confirmPassengerSos, sharePassengerRide } from '../../safety/sos';
import { usesLargeText } from '../../selectors';
import { passengerExitEligible, submitPassengerExit } from '../../truth/passenger_exit';
import { driverInfo, isDriverKnown } from '../driver/driver_info';
import { RideButton } from '../ride_button';
import { rideLook } from '../ride_look';
import { stopWaitRunning } from '../trip/trip_stops';

/** The second code point keeps the sign from being drawn as an emoji. */
const TELEPHONE = '\u260E\uFE0E';

export function PassengerExitButton() {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const isOffered = useRideValue((s) => passengerExitEligible(s) && trimmed(s.passengerExitClaim?.status) === '');
  const isSending = useRideValue((s) => s.passengerExitSubmitting);
  if (!isOffered) return null;
  const label = t(isSending ? 'safety.sending' : 'activeRide.passengerExit.action');
  return <RideButton costs tone="blue" label={label} disabled={isSending} onPress={() => submitPassengerExit(ride)} />;
}

/** While the passenger isn't in the car. */
export function ContactRow() {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const isOffered = useRideValue(
    (s) => isDriverKnown(driverInfo(s)) && (s.phase !== 'in_progress' || stopWaitRunning(s)),
  );
  const rideId = useRideValue((s) => s.screenRideId);
  const unread = useRideChatUnreadStore((chats) => chats.unreadByRideId[rideId] ?? 0);
  if (!ACTIVE_RIDE_CHAT_ENABLED || !isOffered) return null;
  return (
    <View style={rideLook.row}>
      <RideButton
        tone="muted"
        oneLine
        label={`${TELEPHONE} ${t('activeRide.call')}`}
        name={t('activeRide.callDriverComingSoon')}
        onPress={() => showAlert(t('activeRide.comingSoonTitle'), t('activeRide.callingSoonBody'))}
        style={rideLook.share}
      />
      <RideButton
        tone="green"
        oneLine
        label={t('activeRide.message')}
        name={t('activeRide.messageDriver')}
        onPress={() => openRideChat(ride)}
        style={rideLook.share}
      >
        {unread > 0 && (
          <Text testID="chat-unread" allowFontScaling={false} style={styles.badge}>
            {unread > 99 ? '99+' : unread}
          </Text>
        )}
      </RideButton>
    </View>
  );
}

export function RideActionsRow({ onAction }: { onAction: () => void }) {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const { hasStop, mayAddStop, isAboard, sosBusy, hasLargeText } = useRideValue((s) => ({
    hasStop: hasPassengerStop(s),
    mayAddStop: routeActionsOffered(s).addStop && !routeActionsLocked(s),
    isAboard: s.phase === 'in_progress',
    sosBusy: s.sosBusy,
    hasLargeText: usesLargeText(s),
  }));
  const addStop = () => {
    onAction();
    requestPassengerStopAdd(ride);
  };
  const small = { oneLine: true, style: styles.small };
  return (
    <View style={hasLargeText ? rideLook.wrappingRow : rideLook.row}>
      {!hasStop && (
        <RideButton {...small} label={t('activeRide.stopAction')} disabled={!mayAddStop} onPress={addStop} />
      )}
      <RideButton
        {...small}
        label={t('safety.shareRide')}
        disabled={!isAboard}
        onPress={() => sharePassengerRide(ride)}
      />
      <RideButton
        {...small}
        tone="red"
        label={t(sosBusy ? 'safety.sending' : 'safety.sos')}
        disabled={!isAboard || sosBusy}
        onPress={() => confirmPassengerSos(ride)}
      />
    </View>
  );
}

export function RideDetailsButton() {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const [scale] = useState(() => new Animated.Value(0.95));
  useEffect(() => {
    const easing = Easing.out(Easing.back(1.6));
    const growing = Animated.timing(scale, { toValue: 1, duration: 180, easing, useNativeDriver: true });
    growing.start();
    return () => growing.stop();
  }, [scale]);
  const open = () => ride.navigation.navigate('PassengerReceiptScreen', { rideId: ride.get().screenRideId });
  return (
    <Animated.View style={{ transform: [{ scale }] }}>
      <RideButton tone="green" label={t('activeRide.viewRideDetails')} onPress={open} style={styles.large} />
    </Animated.View>
  );
}

export function CancelRideButton() {
  const { t } = useLanguagePreference();
  const ride = useActiveRide();
  const isAvailable = useRideValue(cancelRideAvailable);
  const isSending = useRideValue((s) => s.recoveryState === 'SENDING');
  return (
    <RideButton
      costs
      tone="redTint"
      label={t(isSending ? 'reservations.cancelling' : 'activeRide.cancelRide')}
      disabled={!isAvailable}
      onPress={() => requestPassengerRideCancellation(ride)}
    />
  );
}

const styles = StyleSheet.create({
  // Each takes the room that its label needs, and an equal share of the rest.
  small: { flexGrow: 1, flexShrink: 1, minWidth: 64 },
  large: { minHeight: 54 },
  badge: {
    minWidth: 18,
    marginLeft: 3,
    marginBottom: 14,
    paddingHorizontal: 4,
    borderRadius: 9,
    backgroundColor: rideColors.alert,
    color: '#000000',
    fontSize: 11,
    lineHeight: 18,
    fontWeight: '800',
    textAlign: 'center',
  },
});
