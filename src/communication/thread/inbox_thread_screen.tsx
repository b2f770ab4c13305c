/*
 * Shows one inbox thread: its messages, the area for a reply and the windows for choosing a ride
 * and viewing an image. The outer component only reads the thread's id from the route; the inner
 * one owns the store that the parts below it share. It loads the thread when it mounts and again
 * when the language changes, and polls while the screen has the focus.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoading, OrvaScreen } from '../../visual_kit/page';
import { localizePassengerAgentSubject } from '../inbox/agent_texts';
import { isReadOnly } from '../inbox/inbox_rules';
import { inboxLayout } from '../message_look';
import { createInboxThread, loadThread, pollThread } from './inbox_thread';
import { ReplyArea } from './reply_area';
import { ThreadMessages } from './thread_messages';
import { ImageViewer, RidePicker } from './thread_windows';

export function PassengerInboxThreadScreen({ route, navigation }: PassengerScreenProps<'PassengerInboxThreadScreen'>) {
  // Without an id the store gets an empty one, and `loadThread` shows an error instead of sending
  // a request.
  const threadId = String(route.params?.threadId ?? '');
  // The key makes React build a new `Thread`, and with it a new store, when the route's id
  // changes.
  return <Thread key={threadId} threadId={threadId} onClose={navigation.goBack} />;
}

function Thread({ threadId, onClose }: { threadId: string; onClose: () => void }) {
  const { t, language } = useLanguagePreference();
  const [open] = useState(() => createInboxThread(threadId));
  const { loading, subject, readOnly } = useScreenValue(open, ({ loading, thread }) => ({
    loading,
    subject: thread?.subject,
    readOnly: isReadOnly(thread),
  }));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the server may word its notices in the new language.
  useEffect(() => void loadThread(open, 'initial'), [open, language]);
  // A new function at each render would end the poll and restart its three seconds, so it is kept
  // for as long as the store is.
  useFocusEffect(useCallback(() => pollThread(open), [open]));

  // A change of language brings the loading view back and unmounts the reply area; the
  // half-written reply survives because it lives in the store.
  return (
    <OrvaScreen>
      <View style={inboxLayout.header}>
        <OrvaHeader
          title={t('inbox.threadTitle')}
          subtitle={subject ? localizePassengerAgentSubject(subject, language) : t('inbox.loadingShort')}
          subtitleLines={1}
          onClose={onClose}
        />
      </View>
      {loading ? (
        <View style={inboxLayout.middle}>
          <OrvaLoading text={t('inbox.threadLoading')} />
        </View>
      ) : (
        <>
          <ThreadMessages open={open} />
          {!readOnly && <ReplyArea open={open} />}
        </>
      )}
      <RidePicker open={open} />
      <ImageViewer open={open} />
    </OrvaScreen>
  );
}
