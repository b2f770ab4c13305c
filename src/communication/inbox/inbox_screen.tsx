/*
 * Shows the passenger's threads under two tabs, dialogs and notices, and opens the one that is
 * pressed. The screen owns a store: loadInbox writes threads, flags and failures into it, and the
 * screen draws whatever it holds. Switching tabs only filters threads that have already been read
 * and asks nothing of the server. Requests start when the screen mounts, when the language
 * changes, on pulling down and on a retry.
 */
import { useEffect, useState } from 'react';
import { FlatList, Pressable, RefreshControl, StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { orvaAssets } from '../../visual_kit/assets';
import { OrvaEmptyState } from '../../visual_kit/empty_state';
import { OrvaHeader } from '../../visual_kit/header';
import { OrvaLoading, OrvaScreen, orvaPageContent } from '../../visual_kit/page';
import { OrvaReadOutcome } from '../../visual_kit/read_outcome';
import { orvaText } from '../../visual_kit/text_styles';
import { orvaTheme } from '../../visual_kit/theme';
import { inboxLayout } from '../message_look';
import { createInboxList, loadInbox } from './inbox_list';
import { isNotice } from './inbox_rules';
import { ThreadCard } from './thread_card';

export function PassengerInboxScreen({ navigation }: PassengerScreenProps<'PassengerInboxScreen'>) {
  const { t, language } = useLanguagePreference();
  // The function itself is passed, not its result, so the store is made once per mounted screen
  // and survives each new rendering.
  const [inbox] = useState(createInboxList);
  const { threads, loading, refreshing, error, tab } = useScreenValue(inbox, (state) => state);
  // Until threads have been read, a retry counts as a first load and brings the spinner; later the
  // list stays up while it refreshes.
  const refresh = () => void loadInbox(inbox, threads ? 'refresh' : 'initial');
  // Undefined until threads have been read. After that each thread falls under exactly one of the
  // two tabs.
  const shown = threads?.filter((thread) => isNotice(thread) === (tab === 'notices'));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the server may word its notices in the new language.
  useEffect(() => void loadInbox(inbox, 'initial'), [inbox, language]);

  // This is the list's header, so the tabs and a failure scroll with the rows and are still drawn
  // when there are no rows.
  const top = (
    <View style={styles.top}>
      <View role="tablist" style={styles.tabs}>
        {(['dialogs', 'notices'] as const).map((name) => (
          <Pressable
            key={name}
            role="tab"
            aria-selected={name === tab}
            onPress={() => inbox.set({ tab: name })}
            style={[styles.tab, name === tab && styles.currentTab]}
          >
            <Text style={[orvaText.accent, name !== tab && styles.otherTab]}>{t(`inbox.${name}`)}</Text>
          </Pressable>
        ))}
      </View>
      <OrvaReadOutcome
        failure={error}
        title={t('inbox.unavailable')}
        fallback={t('inbox.loadFailed')}
        hint={t('inbox.tryAgain')}
        onRetry={refresh}
        rows={shown}
      >
        <OrvaEmptyState image={orvaAssets.emptyMessages} title={t('inbox.emptyTitle')} body={t('inbox.emptyBody')} />
      </OrvaReadOutcome>
    </View>
  );

  // Only `loading` takes the list away. A change of language loads in the initial mode, so the
  // spinner returns then even if threads are already there.
  return (
    <OrvaScreen>
      <View style={inboxLayout.header}>
        <OrvaHeader title={t('inbox.title')} subtitle={t('inbox.subtitle')} onClose={navigation.goBack} />
      </View>
      {loading ? (
        <View style={inboxLayout.middle}>
          <OrvaLoading text={t('inbox.loading')} />
        </View>
      ) : (
        <FlatList
          keyboardShouldPersistTaps="handled"
          data={shown}
          renderItem={({ item }) => (
            <ThreadCard
              thread={item}
              onPress={() => navigation.navigate('PassengerInboxThreadScreen', { threadId: item.id ?? '' })}
            />
          )}
          ListHeaderComponent={top}
          refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
          contentContainerStyle={orvaPageContent}
        />
      )}
    </OrvaScreen>
  );
}

/**
 * The digits appended to the accent are its alpha, 0x24 of 0xFF or about 14 percent, so the
 * theme's accent has to be a six-digit hex colour.
 */
const styles = StyleSheet.create({
  top: { gap: 12 },
  tabs: {
    flexDirection: 'row',
    padding: 4,
    borderRadius: orvaTheme.radius.md,
    borderWidth: 1,
    borderColor: orvaTheme.border,
    backgroundColor: orvaTheme.surface,
  },
  tab: { flex: 1, minHeight: 44, alignItems: 'center', justifyContent: 'center', borderRadius: orvaTheme.radius.sm },
  currentTab: { backgroundColor: `${orvaTheme.accent}24` },
  otherTab: { color: orvaTheme.textSecondary },
});
