/*
 * Holds what one inbox screen shows and fills it from the server. loadInbox raises the flag of its
 * mode, reads the threads, stores them sorted and hands them to the unread store, so the list and
 * the badges come from the same answer. A failed request lands in the state instead of being
 * thrown, so callers needn't wait for the promise.
 */
import { whileSamePerson } from '../../core_api/core_client';
import { type CommunicationThread, communicationAPI } from '../../core_api/endpoints/communication_api';
import type { TextKey } from '../../localisation/text_keys';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import { newestThreadsFirst } from './inbox_rules';
import { useInboxUnreadStore } from './inbox_unread_store';

/** The text of the key shows unless `error` has words for a person. */
export type ShownFailure = { key: TextKey; error?: unknown };

type InboxState = {
  /** Newest first; null until they have been read. */
  threads: CommunicationThread[] | null;
  loading: boolean;
  refreshing: boolean;
  error: ShownFailure | null;
  tab: 'dialogs' | 'notices';
};

export type InboxList = ScreenStore<InboxState>;

export const createInboxList = (): InboxList =>
  createScreenStore<InboxState>({ threads: null, loading: true, refreshing: false, error: null, tab: 'dialogs' });

export async function loadInbox(inbox: InboxList, mode: 'initial' | 'refresh'): Promise<void> {
  // Taken before the request, so that an answer arriving after a change of person can be told
  // apart and dropped.
  const isSamePerson = whileSamePerson();
  inbox.set({ error: null, [mode === 'refresh' ? 'refreshing' : 'loading']: true });
  try {
    const { threads } = await communicationAPI.getInbox();
    // The finally block runs on this return too and lowers the flags.
    if (!isSamePerson()) return;
    inbox.set({ threads: newestThreadsFirst(threads) });
    useInboxUnreadStore.getState().setThreads(threads);
  } catch (error) {
    inbox.set({ error: { key: 'inbox.loadFailed', error } });
  } finally {
    inbox.set({ loading: false, refreshing: false });
  }
}
