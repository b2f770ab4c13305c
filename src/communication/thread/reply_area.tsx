/*
 * Draws the area under a thread where the passenger writes a reply, with a ride and a photo to go
 * along in pilot threads. Nothing is kept here: both components read the store and hand each input
 * back to it, so what is drawn follows from its state. A change to the content goes through
 * `changeReply`, which also decides whether a resend counts as the same message.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatIsoOrDash } from '../../localisation/dates';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaButton } from '../../visual_kit/button';
import { CorePicture } from '../../visual_kit/core_picture';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { isPilotThread } from '../inbox/inbox_rules';
import { MessageField, RoundButton } from '../message_controls';
import { changeReply, hasSomethingToSend, type InboxThread, pickEvidenceImage, sendReply } from './inbox_thread';

export function ReplyArea({ open }: { open: InboxThread }) {
  const { t } = useLanguagePreference();
  // `canSend` ignores blanks: a field with two spaces keeps the button disabled, while a photo
  // without text is enough.
  const { isPilot, replyText, busy, sendFailed, canSend } = useScreenValue(open, (state) => ({
    isPilot: isPilotThread(state.thread),
    replyText: state.replyText,
    busy: state.busy,
    sendFailed: state.sendFailed,
    canSend: hasSomethingToSend(state),
  }));
  // The field stays open while a reply is being sent, and only the button shows `busy`. The first
  // key typed after a failure clears `sendFailed`, so the label goes from retry back to send.
  return (
    <View role="group" aria-label={t('inbox.writeReply')} style={styles.area}>
      {isPilot && <Evidence open={open} />}
      <View style={styles.row}>
        <MessageField
          value={replyText}
          onChangeText={(text) => changeReply(open, { replyText: text })}
          placeholder={t('inbox.messagePlaceholder')}
        />
        <RoundButton
          icon="send"
          filled
          label={t(sendFailed ? 'pilot.evidence.retry' : 'inbox.sendReply')}
          disabled={!canSend}
          busy={busy}
          onPress={() => void sendReply(open)}
        />
      </View>
    </View>
  );
}

function Evidence({ open }: { open: InboxThread }) {
  const { t, language } = useLanguagePreference();
  // `ride` is undefined while the rides are unread, when no ride is chosen and when the chosen id
  // isn't in the list. All three read as "no ride" below.
  const { ride, pickedImage, busy } = useScreenValue(open, ({ pilotRides, relatedRideId, pickedImage, busy }) => ({
    ride: pilotRides?.find(({ id }) => id === relatedRideId),
    pickedImage,
    busy,
  }));
  const rideText = ride
    ? `${ride.ride_number ?? '—'} · ${formatIsoOrDash(ride.created_at, language)}`
    : t('pilot.evidence.noRide');
  // Opening the picker sets the store directly: a mere look at the rides changes no content, so a
  // failed reply keeps its intent id. Removing the photo does change it and goes through
  // `changeReply`.
  return (
    <>
      <Pressable
        role="button"
        aria-label={t('pilot.evidence.changeRide')}
        onPress={() => open.set({ ridePickerOpen: true })}
        style={styles.rideLine}
      >
        <Text style={orvaText.accent}>{`${t('pilot.evidence.ride')}: ${rideText}  ▾`}</Text>
      </Pressable>
      <View style={styles.row}>
        <OrvaButton
          tone="quiet"
          label={t('pilot.evidence.gallery')}
          onPress={() => void pickEvidenceImage(open)}
          style={styles.grow}
        />
        {pickedImage && (
          <>
            <CorePicture uri={pickedImage.uri} accessibilityLabel={t('safety.photo')} style={styles.preview} />
            <RoundButton
              icon="delete-outline"
              label={t('pilot.evidence.remove')}
              onPress={() => changeReply(open, { pickedImage: null })}
            />
          </>
        )}
      </View>
      {busy && (
        <Text accessibilityLiveRegion="polite" style={orvaText.detail}>
          {t('pilot.evidence.sending')}
        </Text>
      )}
    </>
  );
}

/**
 * `rideLine` is 44 high for the finger but takes up only 32 in the layout, as its margins give
 * back 6 above and below out of the gap of 8.
 */
const styles = StyleSheet.create({
  area: {
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
  },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  rideLine: { minHeight: 44, justifyContent: 'center', marginVertical: -6 },
  grow: { flex: 1 },
  preview: { width: 48, height: 48, borderRadius: 10 },
});
