/*
 * Shows the messages of a chat in an inverted list and follows the newest one. The store holds
 * them oldest first, so they are reversed for the list, whose offset 0 is the bottom of the
 * screen. A driver's row carries the name only if the message isn't older than `driverSince`. Rows
 * look up for themselves whether they have been read.
 */
import { memo, useEffect, useRef } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { instantOf } from '../../localisation/dates';
import { useLanguagePreference } from '../../localisation/language_preference';
import { keyboard } from '../../platform/keyboard';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { bubbles } from '../message_look';
import { compareChatTimes, type RideChatMessage, senderRoleOf } from './chat_message';
import { formatChatTimestamp } from './chat_rules';
import type { RideChat } from './ride_chat';
import { useRideChatUnreadStore } from './ride_chat_unread_store';

/** Drawn from its end upwards: a long chat opens at its newest rows, and they stay in view when the room shrinks. */
export function ChatMessages({
  chat,
  driverName,
  driverSince,
}: {
  chat: RideChat;
  /**
   * Empty when unknown; a row then shows just the word for a driver.
   */
  driverName: string;
  /** What is older came from another driver, whose name isn't known. */
  driverSince?: string;
}) {
  const { language } = useLanguagePreference();
  const messages = useScreenValue(chat, (state) => state.messages);
  const list = useRef<FlatList<RideChatMessage>>(null);
  // Taken from the oldest message and drawn as the list's footer, which in an inverted list is the
  // top.
  const began = formatChatTimestamp(messages[0]?.created_at, language);
  const newest = messages.at(-1)?.id;

  // Depends on the id of the last message, so older ones merged in by a load don't move the list.
  // An empty chat, or a newest message without an id, doesn't scroll.
  useEffect(() => {
    if (newest) list.current?.scrollToOffset({ offset: 0, animated: true });
  }, [newest]);
  useEffect(() => keyboard.subscribe(() => list.current?.scrollToOffset({ offset: 0, animated: false })), []);

  return (
    <FlatList
      ref={list}
      testID="chat-messages"
      inverted
      data={[...messages].reverse()}
      keyExtractor={({ id }, index) => id || String(index)}
      renderItem={({ item, index }) => (
        <MessageRow
          rideId={chat.rideId}
          driverName={instantOf(item.created_at) < instantOf(driverSince) ? '' : driverName}
          isOwn={senderRoleOf(item) === 'passenger'}
          body={item.body}
          createdAt={item.created_at}
          isNewest={index === 0}
        />
      )}
      ListFooterComponent={began ? <Text style={styles.time}>{began}</Text> : null}
      initialNumToRender={12}
      windowSize={7}
      style={styles.list}
      onScrollBeginDrag={keyboard.dismiss}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.content}
    />
  );
}

/**
 * The props are all plain strings and booleans, so `memo` can compare them even though the list
 * gets a new array each time. When a message arrives, the row that was newest is drawn again for
 * its `isNewest`, and the older ones are left alone.
 */
const MessageRow = memo(function MessageRow({
  rideId,
  driverName,
  isOwn,
  body,
  createdAt,
  isNewest,
}: {
  rideId: string;
  driverName: string;
  isOwn: boolean;
  body: string;
  createdAt: string;
  isNewest: boolean;
}) {
  const { t } = useLanguagePreference();
  // Yields a boolean, so a row is redrawn when its own mark flips and not at each new reading
  // time. With no reading time yet, "" sorts before any real time and the message counts as
  // unread.
  const isRead = useRideChatUnreadStore(
    ({ lastReadAtByRideId }) => createdAt !== '' && compareChatTimes(createdAt, lastReadAtByRideId[rideId] ?? '') <= 0,
  );
  return (
    <View
      aria-live={isNewest && !isOwn ? 'polite' : 'off'}
      collapsable={false}
      style={[styles.row, isOwn && styles.ownRow]}
    >
      <Text style={orvaText.label}>
        {isOwn ? t('activeRide.you') : [driverName, t('activeRide.driver')].filter(Boolean).join(' · ')}
      </Text>
      <View style={[bubbles.bubble, isOwn && bubbles.own]}>
        <Text style={bubbles.text}>{body}</Text>
      </View>
      {isOwn && <Text style={styles.mark}>{t(isRead ? 'activeRide.read' : 'activeRide.unread')}</Text>}
    </View>
  );
});

/**
 * The inverted list is flipped, so `flex-end` is its upper edge on screen: a short chat stands at
 * the top.
 */
const styles = StyleSheet.create({
  /** Gives way first, so that field and "Send" stay above the keyboard. */
  list: { flex: 1 },
  content: { flexGrow: 1, justifyContent: 'flex-end', paddingHorizontal: 16, paddingVertical: 6 },
  time: { ...orvaText.label, paddingVertical: 6, textAlign: 'center' },
  row: { alignItems: 'flex-start', gap: 3, paddingVertical: 5 },
  ownRow: { alignItems: 'flex-end' },
  mark: { color: orvaTheme.textSecondary, fontSize: 11 },
});
