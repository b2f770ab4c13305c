import { useRef } from 'react';
import { Pressable, ScrollView, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { localizePassengerRideCheckAgentBody } from '../../communication/inbox/agent_texts';
import { MessageField } from '../../communication/message_controls';
import { communicationMediaUrl } from '../../core_api/addresses';
import type { CommunicationThreadMessage } from '../../core_api/endpoints/communication_api';
import { useLanguagePreference } from '../../localisation/language_preference';
import { FittingText } from '../../platform/fitting_text';
import { useUnseen } from '../../toolkit/screen/just_changed';
import { useKeyboardHeight } from '../../visual_kit/above_keyboard';
import { CorePicture } from '../../visual_kit/core_picture';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme, rideColors } from '../../visual_kit/theme';
import { reportHeight } from '../layout';
import { useActiveRide, useRideValue } from '../ride_context';
import { rideCheckTopPx } from '../view/cards/card_places';
import {
  confirmCloseEmergencyThread,
  hideRideCheck,
  sendEmergencyReply,
  sendRideCheckDecision,
  takeEmergencyPhoto,
} from './ride_check';
import { type RideCheckChannel, shownRideCheckChannel } from './ride_check_rules';

const LONGEST_REPLY = 800;

export function EmergencyRideCheckPanel({ bottomPx }: { bottomPx: number }) {
  const ride = useActiveRide();
  const channel = useRideValue(shownRideCheckChannel);
  // Above the keyboard there is no room for both the sheet and the panel.
  const bottom = useKeyboardHeight() > 0 ? 8 : bottomPx;
  const top = useRideValue((s) => rideCheckTopPx(s, bottom));
  if (!channel) return null;
  return (
    <View style={[styles.layer, { top, bottom }]}>
      <View
        testID="ride-check"
        onLayout={({ nativeEvent }) => reportHeight(ride, 'rideCheckPanelHeightPx', nativeEvent.layout.height)}
        style={[styles.card, channel === 'sos' ? styles.sosCard : styles.operationalCard]}
      >
        <Heading channel={channel} />
        <LastMessages ownLines={channel === 'sos' ? 3 : 2} />
        {channel === 'operational_driver_delay' && <Decisions />}
        <ReplyRow withPhoto={channel === 'sos'} />
      </View>
    </View>
  );
}

function Heading({ channel }: { channel: RideCheckChannel }) {
  const ride = useActiveRide();
  const { t } = useLanguagePreference();
  const isSos = channel === 'sos';
  const isClosing = useRideValue((s) => s.rideCheckClosing) && isSos;
  const operationalTitle = channel === 'operational_driver_delay' ? 'safety.driverPickupDelay' : 'safety.rideCheck';
  return (
    <View style={styles.heading}>
      <View style={styles.grow}>
        <FittingText smallest={0.7} style={[styles.kicker, !isSos && styles.operationalKicker]}>
          {t(isSos ? 'safety.emergencyRideCheck' : 'safety.rideCheck')}
        </FittingText>
        <Text role="heading" style={orvaText.title}>
          {t(isSos ? 'safety.operationsOnline' : operationalTitle)}
        </Text>
      </View>
      <Pressable
        role="button"
        aria-label={t(isSos ? 'safety.closeEmergencyChat' : 'safety.hideRideCheck')}
        disabled={isClosing}
        onPress={() => (isSos ? confirmCloseEmergencyThread(ride) : hideRideCheck(ride))}
        style={styles.closeTarget}
      >
        <Text allowFontScaling={false} style={styles.close}>
          {isClosing ? '...' : '×'}
        </Text>
      </Pressable>
    </View>
  );
}

function LastMessages({ ownLines }: { ownLines: number }) {
  const messages = useRideValue((s) => s.emergencyMessages.slice(-3));
  const list = useRef<ScrollView>(null);
  const newestId = messages.at(-1)?.id;
  const newestPx = useRef(0);
  const scrolledId = useRef<string | null>(null);
  /** From its first line, if it is higher than the list. Whoever scrolls keeps their place until the next message. */
  const showNewest = () => {
    if (scrolledId.current !== newestId) list.current?.scrollTo({ y: newestPx.current, animated: false });
  };
  return (
    <ScrollView
      ref={list}
      onContentSizeChange={showNewest}
      onLayout={showNewest}
      onScrollBeginDrag={() => {
        scrolledId.current = newestId ?? null;
      }}
      keyboardShouldPersistTaps="handled"
      style={styles.messages}
      contentContainerStyle={styles.messageList}
    >
      {messages.map((message) => (
        <Message
          key={message.id}
          message={message}
          ownLines={ownLines}
          onTop={(px) => {
            if (message.id !== newestId) return;
            newestPx.current = px;
            showNewest();
          }}
        />
      ))}
    </ScrollView>
  );
}

function Message({
  message,
  ownLines,
  onTop,
}: {
  message: CommunicationThreadMessage;
  ownLines: number;
  onTop: (px: number) => void;
}) {
  const { t } = useLanguagePreference();
  const role = message.sender_role?.toLowerCase();
  const operatorKey = role === 'system' ? 'safety.agent' : role === 'admin' ? 'safety.operations' : null;
  const picture = communicationMediaUrl(message.attachment_url);
  return (
    <View
      aria-live="polite"
      collapsable={false}
      onLayout={({ nativeEvent }) => onTop(nativeEvent.layout.y)}
      style={[styles.message, operatorKey ? styles.operatorMessage : styles.ownMessage]}
    >
      <Text style={styles.role}>{t(operatorKey ?? 'safety.you')}</Text>
      <Text numberOfLines={operatorKey ? undefined : ownLines} style={styles.body}>
        {localizePassengerRideCheckAgentBody(message.body, t)}
      </Text>
      {picture ? (
        <CorePicture uri={picture} accessibilityLabel={t('safety.photo')} resizeMode="cover" style={styles.picture} />
      ) : null}
    </View>
  );
}

const decisions = [
  { action: 'cancel_ride', key: 'safety.cancelRide', busyKey: 'safety.cancelling' },
  { action: 'find_new_driver', key: 'safety.findAnotherDriver', busyKey: 'safety.searching' },
] as const;

function Decisions() {
  const ride = useActiveRide();
  const { t } = useLanguagePreference();
  const sending = useRideValue((s) => s.rideCheckActionSending);
  const unseen = useUnseen();
  return (
    <View style={styles.decisions}>
      {decisions.map(({ action, key, busyKey }) => (
        <PanelButton
          key={action}
          text={t(sending === action ? busyKey : key)}
          disabled={sending !== null}
          onPress={() => sendRideCheckDecision(ride, action)}
          style={[styles.grow, unseen]}
        />
      ))}
    </View>
  );
}

function ReplyRow({ withPhoto }: { withPhoto: boolean }) {
  const ride = useActiveRide();
  const { t } = useLanguagePreference();
  const { text, isSending, isSendingPhoto } = useRideValue((s) => ({
    text: s.emergencyReplyText,
    isSending: s.emergencyReplySending,
    isSendingPhoto: s.emergencyPhotoSending,
  }));
  return (
    <View style={styles.replyRow}>
      {withPhoto && (
        <PanelButton
          text={isSendingPhoto ? '...' : t('safety.photo')}
          label={t('safety.takeEmergencyPhoto')}
          disabled={isSendingPhoto}
          onPress={() => takeEmergencyPhoto(ride)}
        />
      )}
      <MessageField
        value={text}
        onChangeText={(emergencyReplyText) => ride.set({ emergencyReplyText })}
        placeholder={t('safety.replyToOperations')}
        maxLength={LONGEST_REPLY}
        readOnly={isSending}
        style={styles.field}
      />
      <PanelButton
        text={isSending ? '...' : t('safety.send')}
        label={t('safety.sendEmergencyReply')}
        disabled={isSending || !text.trim()}
        onPress={() => sendEmergencyReply(ride)}
      />
    </View>
  );
}

function PanelButton({
  text,
  label,
  disabled,
  onPress,
  style,
}: {
  text: string;
  label?: string;
  disabled: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [styles.button, (disabled || pressed) && styles.dimmed, style]}
    >
      <Text maxFontSizeMultiplier={1.3} style={styles.buttonText}>
        {text}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: 12,
    right: 12,
    justifyContent: 'flex-end',
    zIndex: 980,
    pointerEvents: 'box-none',
  },
  card: { flexShrink: 1, gap: 8, padding: 12, borderRadius: orvaTheme.radius.lg, borderWidth: 1 },
  sosCard: { borderColor: '#B91C1C', backgroundColor: '#450A0A' },
  operationalCard: { borderColor: '#2563EB', backgroundColor: '#0B2350' },
  grow: { flex: 1 },
  heading: { flexDirection: 'row', gap: 8 },
  kicker: { ...orvaText.label, color: rideColors.alertText, textTransform: 'uppercase' },
  operationalKicker: { color: rideColors.noticeText },
  closeTarget: { width: 44, height: 44, margin: -7, alignItems: 'center', justifyContent: 'center' },
  close: {
    width: 30,
    height: 30,
    borderRadius: 15,
    backgroundColor: rideColors.roundButton,
    color: orvaTheme.text,
    fontSize: 20,
    lineHeight: 29,
    textAlign: 'center',
  },
  messages: { flexGrow: 0 },
  messageList: { gap: 6 },
  message: { paddingHorizontal: 10, paddingVertical: 6, borderRadius: orvaTheme.radius.sm },
  operatorMessage: { marginEnd: 20, backgroundColor: 'rgba(255, 255, 255, 0.13)' },
  ownMessage: { marginStart: 20, backgroundColor: 'rgba(0, 0, 0, 0.32)' },
  role: { color: '#E2E8F0', fontSize: 11, fontWeight: '800' },
  body: { color: orvaTheme.text, fontSize: 13, lineHeight: 18 },
  picture: { width: '100%', height: 118, marginTop: 6, borderRadius: 8 },
  decisions: { flexDirection: 'row', gap: 8 },
  replyRow: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  field: {
    minHeight: 44,
    maxHeight: 84,
    paddingHorizontal: 10,
    paddingVertical: 11,
    borderRadius: orvaTheme.radius.sm,
    backgroundColor: 'rgba(0, 0, 0, 0.4)',
    fontSize: 13,
  },
  button: {
    minWidth: 52,
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: orvaTheme.radius.sm,
    backgroundColor: orvaTheme.text,
  },
  dimmed: { opacity: 0.5 },
  buttonText: { color: orvaTheme.canvas, fontSize: 13, fontWeight: '800', textAlign: 'center' },
});
