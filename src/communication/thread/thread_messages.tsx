import { Fragment, memo, useEffect, useMemo, useRef, useState } from 'react';
import { Pressable, RefreshControl, ScrollView, StyleSheet, Text, View } from 'react-native';
import { communicationMediaUrl } from '../../core_api/addresses';
import type { CommunicationThread, CommunicationThreadMessage } from '../../core_api/endpoints/communication_api';
import { formatIsoOrDash } from '../../localisation/dates';
import { useLanguagePreference } from '../../localisation/language_preference';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { CorePicture } from '../../visual_kit/core_picture';
import { orvaPageContent } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { OrvaBadge, OrvaPanel, OrvaValueRow } from '../../visual_kit/rows';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { localizePassengerAgentMessageBody } from '../inbox/agent_texts';
import {
  isPilotThread,
  messagesByDay,
  priorityLabel,
  senderLabel,
  statusLabel,
  threadTypeLabel,
} from '../inbox/inbox_rules';
import { bubbles } from '../message_look';
import { type InboxThread, loadThread } from './inbox_thread';

/** More than a screen holds, and few enough to draw between two touches. */
const STEP = 20;

const NEAR_END = 40;

/**
 * How many of the newest messages are drawn. The page opens on its end, and hundreds at once would hold up a cheap phone
 * for a second: the older ones follow in steps.
 */
function useOlderLater(count: number): number {
  const [drawn, setDrawn] = useState(STEP);
  useEffect(() => {
    if (count === 0 || drawn === Number.POSITIVE_INFINITY) return;
    const next = drawn + STEP;
    const timer = setTimeout(() => setDrawn(next < count ? next : Number.POSITIVE_INFINITY));
    return () => clearTimeout(timer);
  }, [drawn, count]);
  return drawn;
}

export function ThreadMessages({ open }: { open: InboxThread }) {
  const { t, language } = useLanguagePreference();
  const { thread, messages, error, refreshing } = useScreenValue(open, ({ thread, messages, error, refreshing }) => ({
    thread,
    messages,
    error,
    refreshing,
  }));
  const column = useRef<ScrollView>(null);
  const byDay = useMemo(() => messagesByDay(messages, language), [messages, language]);
  const drawn = byDay.slice(-useOlderLater(messages.length));
  const isAtEnd = useRef(true);
  const shownLast = useRef<string | null>(null);
  const showEnd = () => column.current?.scrollToEnd({ animated: false });
  const followEnd = () => {
    const last = drawn.at(-1)?.message.id ?? null;
    // Whoever has gone back to older messages stays there until a new one comes.
    if (isAtEnd.current || last !== shownLast.current) showEnd();
    shownLast.current = last;
  };
  const refresh = () => void loadThread(open, 'refresh');

  return (
    <>
      {/* Above the column, which stands at its end: inside it nobody would see that a reply has failed. */}
      {error && (
        <View style={[orvaPageContent, styles.failure]}>
          <OrvaReadOutcome
            failure={error}
            title={t('inbox.threadUnavailable')}
            fallback={t(error.key)}
            hint={t('inbox.tryAgain')}
            onRetry={refresh}
          />
        </View>
      )}
      <ScrollView
        ref={column}
        onContentSizeChange={followEnd}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) => {
          isAtEnd.current = contentOffset.y + layoutMeasurement.height > contentSize.height - NEAR_END;
        }}
        onLayout={showEnd}
        // Android would keep the distance from the top instead.
        maintainVisibleContentPosition={{ minIndexForVisible: 0 }}
        keyboardShouldPersistTaps="handled"
        refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
        contentContainerStyle={[orvaPageContent, styles.column]}
      >
        {thread && <Summary thread={thread} />}
        {thread && !error && messages.length === 0 && (
          <OrvaPanel>
            <Text style={orvaText.title}>{t('inbox.noMessages')}</Text>
            <Text style={orvaText.detail}>{t('inbox.noMessagesBody')}</Text>
          </OrvaPanel>
        )}
        {drawn.map(({ message, day }) => (
          <Fragment key={message.id}>
            {day ? <Text style={styles.day}>{day}</Text> : null}
            <Message open={open} message={message} />
          </Fragment>
        ))}
      </ScrollView>
    </>
  );
}

function Summary({ thread }: { thread: CommunicationThread }) {
  const { t, language } = useLanguagePreference();
  return (
    <OrvaPanel>
      <OrvaValueRow label={t('inbox.summary.type')} value={threadTypeLabel(t, thread.thread_type)} />
      <OrvaValueRow label={t('inbox.summary.priority')} value={priorityLabel(t, thread.priority)} />
      <OrvaValueRow label={t('inbox.summary.status')} value={statusLabel(t, thread.status)} />
      <OrvaValueRow label={t('inbox.summary.updated')} value={formatIsoOrDash(thread.updated_at, language)} />
    </OrvaPanel>
  );
}

const Message = memo(function Message({ open, message }: { open: InboxThread; message: CommunicationThreadMessage }) {
  const { t, language } = useLanguagePreference();
  const isOwn = message.sender_role === 'passenger';
  const isUnread = !isOwn && !message.read_at;
  const isEvent = message.message_kind === 'event';
  const address = communicationMediaUrl(message.attachment_url);
  const ride = message.pilot_context;
  return (
    <View
      aria-live={isUnread ? 'polite' : 'off'}
      collapsable={false}
      style={[
        bubbles.bubble,
        styles.message,
        isEvent ? styles.event : isOwn && [bubbles.own, styles.own],
        isUnread && styles.unread,
        address !== null && styles.wide,
      ]}
    >
      <View style={styles.sender}>
        <Text style={orvaText.label}>{isEvent ? t('inbox.summary.status') : senderLabel(t, message.sender_role)}</Text>
        {isUnread && <OrvaBadge text={t('inbox.new')} tone="success" />}
      </View>
      {message.body ? (
        <Text selectable style={[bubbles.text, isUnread && styles.heavy]}>
          {localizePassengerAgentMessageBody(message.body, language, t)}
        </Text>
      ) : null}
      {ride?.related_ride_id ? (
        <Text style={orvaText.detail}>{`${t('pilot.evidence.ride')}: ${ride.ride_number || '—'}`}</Text>
      ) : null}
      {address ? <Attachment open={open} messageId={message.id ?? ''} address={address} /> : null}
      <Text style={styles.time}>{formatIsoOrDash(message.created_at, language)}</Text>
    </View>
  );
});

function Attachment({ open, messageId, address }: { open: InboxThread; messageId: string; address: string }) {
  const { t } = useLanguagePreference();
  const hasFailed = useScreenValue(open, (state) => state.failedImages.includes(messageId));
  const isPilot = useScreenValue(open, (state) => isPilotThread(state.thread));
  if (hasFailed) return <Text style={orvaText.detail}>{t('pilot.evidence.imageFailed')}</Text>;
  return (
    <Pressable role="button" aria-label={t('safety.photo')} onPress={() => open.set({ viewerImage: address })}>
      <CorePicture
        uri={address}
        withBearer={isPilot}
        resizeMode="contain"
        onError={() => open.set({ failedImages: [...open.get().failedImages, messageId] })}
        style={styles.picture}
      />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  failure: { paddingTop: 8, paddingBottom: 0 },
  column: { gap: 8, paddingBottom: 12 },
  day: { ...orvaText.label, marginTop: 6, textAlign: 'center' },
  message: { alignSelf: 'flex-start', gap: 4 },
  own: { alignSelf: 'flex-end' },
  event: { alignSelf: 'center', alignItems: 'center', paddingHorizontal: 24, borderRadius: 40 },
  unread: { borderWidth: 2, borderColor: orvaTheme.accent },
  wide: { width: '84%' },
  sender: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  heavy: { fontWeight: '700' },
  picture: { width: '100%', height: 170 },
  time: { color: orvaTheme.textSecondary, fontSize: 11 },
});
