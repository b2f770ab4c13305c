import { failureText } from '../../core_api/api_failure';
import { whileSamePerson } from '../../core_api/core_client';
import { type CommunicationThread, communicationAPI } from '../../core_api/endpoints/communication_api';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import { newestThreadsFirst } from './inbox_rules';
import { useInboxUnreadStore } from './inbox_unread_store';

/** The failure's own words, or else the text of the key. */
export type ShownFailure = { key: string; text?: string };

export const shownFailure = (error: unknown, key: string): ShownFailure => ({ key, text: failureText(error, '') });

type InboxState = {
  /** Newest first. */
  threads: CommunicationThread[];
  loading: boolean;
  refreshing: boolean;
  error: ShownFailure | null;
  tab: 'dialogs' | 'notices';
};

export type InboxList = ScreenStore<InboxState>;

export const createInboxList = (): InboxList =>
  createScreenStore<InboxState>({ threads: [], loading: true, refreshing: false, error: null, tab: 'dialogs' });

export async function loadInbox(inbox: InboxList, mode: 'initial' | 'refresh'): Promise<void> {
  const isSamePerson = whileSamePerson();
  inbox.set({ error: null, [mode === 'refresh' ? 'refreshing' : 'loading']: true });
  try {
    const { threads } = await communicationAPI.getInbox();
    if (!isSamePerson()) return;
    inbox.set({ threads: newestThreadsFirst(threads) });
    useInboxUnreadStore.getState().setThreads(threads);
  } catch (error) {
    inbox.set({ error: shownFailure(error, 'inbox.loadFailed') });
  } finally {
    inbox.set({ loading: false, refreshing: false });
  }
}
