/*
 * Draws the two ways to write to the driver: a row of ready-made replies and a text field with its
 * send button. Both read the offline flag from the chat and lock themselves while it is set. The
 * text typed lives in the chat's store and not in the field, so the sending code can clear it or
 * give it back after a failure.
 */
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { fillText } from '../../localisation/fill_text';
import { useLanguagePreference } from '../../localisation/language_preference';
import { onFirstTap } from '../../platform/double_tap';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { MessageField, RoundButton } from '../message_controls';
import { onQuickReplySend, onSend, type RideChat } from './ride_chat';

/**
 * Held as keys, not texts: the reply is sent in the language in which the passenger reads it on
 * the chip.
 */
const quickReplyKeys = [
  'activeRide.quickReplyHere',
  'activeRide.quickReplyBeRightThere',
  'activeRide.quickReplyOnMyWay',
  'activeRide.quickReplyGotIt',
  'activeRide.quickReplyWhereAreYou',
] as const;

export function QuickReplies({ chat }: { chat: RideChat }) {
  const { t } = useLanguagePreference();
  // The hook stands on the left of `||` so that it runs on each drawing. Without a ride id there
  // is nobody to send to, online or not.
  const disabled = useScreenValue(chat, (state) => state.offline) || !chat.rideId;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.chipRow}
      contentContainerStyle={styles.chips}
    >
      {quickReplyKeys.map((key) => (
        <Pressable
          key={key}
          role="button"
          aria-label={fillText(t('activeRide.quickReplyLabel'), { text: t(key) })}
          disabled={disabled}
          onPress={onFirstTap(() => void onQuickReplySend(chat, t(key)))}
          style={({ pressed }) => [styles.chip, (disabled || pressed) && styles.dimmed]}
        >
          <Text style={orvaText.body}>{t(key)}</Text>
        </Pressable>
      ))}
    </ScrollView>
  );
}

/**
 * Text of spaces alone, such as "  ", leaves the send button disabled. Offline the field keeps its
 * text but becomes read-only, and the other placeholder shows if it is empty.
 */
export function ChatComposer({ chat }: { chat: RideChat }) {
  const { t } = useLanguagePreference();
  const text = useScreenValue(chat, (state) => state.composerText);
  const offline = useScreenValue(chat, (state) => state.offline);
  return (
    <View style={styles.composer}>
      <MessageField
        value={text}
        onChangeText={(composerText) => chat.set({ composerText })}
        placeholder={t(offline ? 'activeRide.messageUnavailable' : 'activeRide.typeMessage')}
        readOnly={offline}
        style={styles.field}
      />
      <RoundButton
        icon="send"
        filled
        label={t('safety.send')}
        disabled={offline || !text.trim()}
        onPress={() => void onSend(chat)}
      />
    </View>
  );
}

/**
 * The row of chips neither grows nor shrinks; when height is short, the composer may give way down
 * to its minimum.
 */
const styles = StyleSheet.create({
  chipRow: { flexGrow: 0, flexShrink: 0 },
  chips: { gap: 8, paddingHorizontal: 16, paddingTop: 6 },
  chip: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: orvaTheme.radius.pill,
    borderWidth: 1,
    borderColor: orvaTheme.borderStrong,
    backgroundColor: orvaTheme.surfaceSoft,
  },
  dimmed: { opacity: 0.45 },
  composer: {
    flexDirection: 'row',
    flexShrink: 1,
    alignItems: 'flex-end',
    gap: 8,
    minHeight: 66,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  /** Only as high as there is room, above the keyboard too: the rest of the text scrolls inside. */
  field: { alignSelf: 'stretch' },
});
