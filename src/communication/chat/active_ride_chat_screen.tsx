/*
 * Puts together the chat of one ride: header with call button, call dialog, banners, messages,
 * quick replies and composer. The chat and call objects are made once per mounted ride and handed
 * down, and the parts subscribe to just the values they show. Effects start both objects and stop
 * them on leaving. A route parameter can ask for a call, which is then started once the line is
 * free.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ACTIVE_RIDE_CALLING_ENABLED } from '../../core_api/core_client';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { trimmed } from '../../toolkit/lenient_values';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaBackgroundLayer } from '../../visual_kit/background_layer';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { CallDialog } from '../calls/call_dialog';
import { createRideCall, type RideCall } from '../calls/ride_call';
import { useRideCallStore } from '../calls/ride_call_store';
import { RoundButton } from '../message_controls';
import { ChatComposer, QuickReplies } from './chat_composer';
import { ChatMessages } from './chat_messages';
import { extractOtherPartyNameFromTitle, shortRideId } from './chat_rules';
import { createRideChat, type RideChat, runRideChat } from './ride_chat';
import { useRideDriverStore } from './ride_driver_store';

type Props = PassengerScreenProps<'ActiveRideChatScreen'>;

/**
 * The key makes a change of ride mount everything anew. Without it the chat and the call, made
 * once in state below, would stay those of the former ride.
 */
export function ActiveRideChatScreen(props: Props) {
  const rideId = trimmed(props.route.params?.rideId);
  return <ChatOfRide key={rideId} rideId={rideId} {...props} />;
}

function ChatOfRide({ rideId, route, navigation }: Props & { rideId: string }) {
  const { t } = useLanguagePreference();
  const { top, bottom } = useSafeAreaInsets();
  const [chat] = useState(() => createRideChat(rideId));
  const [call] = useState(() => createRideCall(rideId));
  // A driver known for another ride gives null, and the name is then taken from the title of the
  // route.
  const driver = useRideDriverStore((known) => (known.driver?.rideId === rideId ? known.driver : null));
  const driverName = driver ? driver.name : extractOtherPartyNameFromTitle(route.params?.title ?? '');
  // Also covers a known driver with an empty name: the title isn't consulted then, and the general
  // word for a driver is shown.
  const name = driverName || t('activeRide.driver');
  const isLineFree = useRideCallStore((shared) => shared.phase === 'idle');
  // While another call holds the line the request waits in the parameters, and becomes true when
  // the phase returns to "idle".
  const mustCall = route.params?.autoStartCall === true && isLineFree;

  useEffect(() => runRideChat(chat), [chat]);
  // Must stand before the effect that starts a call: effects run in the order written, and
  // `startOutgoingCall` gives up at once if `open` hasn't run.
  useEffect(() => call.open(), [call]);
  useEffect(() => {
    if (!mustCall) return;
    // The parameters are saved with the stack: a restored screen must not ring the driver.
    navigation.setParams({ autoStartCall: false });
    void call.startOutgoingCall();
  }, [mustCall, call, navigation]);

  return (
    <View style={[styles.screen, { paddingTop: top, paddingBottom: bottom }]}>
      <OrvaBackgroundLayer decorative={false} />
      <View style={styles.header}>
        <RoundButton icon="arrow-back" label={t('auth.back')} onPress={navigation.goBack} />
        <View style={styles.titles}>
          <Text role="heading" numberOfLines={1} style={orvaText.section}>
            {fillText(t('activeRide.chatHeader'), { name })}
          </Text>
          <Text numberOfLines={1} style={orvaText.detail}>
            {fillText(t('activeRide.rideShort'), { id: shortRideId(rideId) })}
          </Text>
        </View>
        {ACTIVE_RIDE_CALLING_ENABLED && <CallButton call={call} hasRide={rideId !== ''} />}
      </View>
      <CallDialog call={call} driverName={name} />
      <Text style={styles.card}>{fillText(t('activeRide.chatParticipants'), { name })}</Text>
      <Banners chat={chat} call={call} />
      <ChatMessages chat={chat} driverName={driverName} driverSince={driver?.acceptedAt} />
      <QuickReplies chat={chat} />
      <ChatComposer chat={chat} />
    </View>
  );
}

/**
 * Stays enabled in "failed", so that a refused microphone can be asked for again. During
 * "incoming" a press has no effect, because `startOutgoingCall` finds the line taken.
 */
function CallButton({ call, hasRide }: { call: RideCall; hasRide: boolean }) {
  const { t } = useLanguagePreference();
  const isBusy = useScreenValue(call, ({ state }) => ['calling', 'connecting', 'in_call'].includes(state));
  return (
    <RoundButton
      icon="call"
      label={t('activeRide.call')}
      disabled={!hasRide || isBusy}
      onPress={call.startOutgoingCall}
    />
  );
}

/**
 * Subscribes here rather than in the parent, so that a new error or ending redraws the banners and
 * not the whole chat. The ending goes away when the call's own timer clears it.
 */
function Banners({ chat, call }: { chat: RideChat; call: RideCall }) {
  const { t } = useLanguagePreference();
  const error = useScreenValue(chat, (state) => state.error);
  const ending = useScreenValue(call, (view) => view.ending);
  return (
    <>
      {error && (
        <Text role="alert" accessibilityLiveRegion="polite" style={[styles.card, styles.error]}>
          {t(`activeRide.${error}`)}
        </Text>
      )}
      {ending && (
        <Text accessibilityLiveRegion="polite" style={[styles.card, styles.ending]}>
          {t(`activeRide.${ending}`)}
        </Text>
      )}
    </>
  );
}

/**
 * `error` and `ending` are laid over `card` and hold just what differs, so they must come after it
 * in the style arrays.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16, paddingVertical: 10 },
  titles: { flex: 1 },
  card: {
    ...orvaText.detail,
    marginHorizontal: 16,
    marginBottom: 6,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: orvaTheme.radius.sm,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
    textAlign: 'center',
  },
  error: { borderColor: `${orvaTheme.danger}80`, color: orvaTheme.danger, fontWeight: '700' },
  ending: { color: orvaTheme.text, fontWeight: '700' },
});
