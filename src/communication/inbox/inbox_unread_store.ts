import { create } from 'zustand';
import { subscribeSignInGeneration, whileSamePerson } from '../../core_api/core_client';
import { communicationAPI } from '../../core_api/endpoints/communication_api';

type UnreadThread = { id?: unknown; unread_count?: unknown };

type InboxUnread = {
  /** Only threads with something unread. */
  unreadByThreadId: Record<string, number>;
  totalUnread: number;
  setThreads(threads: readonly UnreadThread[]): void;
  markThreadRead(threadId: string): void;
};

function normalizeUnread(value: unknown): number {
  const count = Number(value);
  return Number.isFinite(count) && count > 0 ? Math.floor(count) : 0;
}

export const totalUnreadFromThreads = (threads: readonly UnreadThread[]): number =>
  threads.reduce((total, thread) => total + normalizeUnread(thread.unread_count), 0);

/** Whoever has read the inbox hands its threads over; badges draw from here. */
export const useInboxUnreadStore = create<InboxUnread>()((set, get) => ({
  unreadByThreadId: {},
  totalUnread: 0,
  setThreads(threads) {
    const counts = threads
      .map(({ id, unread_count }) => [String(id ?? '').trim(), normalizeUnread(unread_count)] as const)
      .filter(([id, count]) => id !== '' && count > 0);
    set({ unreadByThreadId: Object.fromEntries(counts), totalUnread: totalUnreadFromThreads(threads) });
  },
  markThreadRead(threadId) {
    const { [threadId.trim()]: read, ...unreadByThreadId } = get().unreadByThreadId;
    if (!read) return;
    set({ unreadByThreadId, totalUnread: Object.values(unreadByThreadId).reduce((sum, count) => sum + count, 0) });
  },
}));

// The next person on this phone must not see the last one's badge.
subscribeSignInGeneration(() => useInboxUnreadStore.getState().setThreads([]));

/** A failure leaves the last counts. */
export async function refreshInbox(): Promise<void> {
  const isSamePerson = whileSamePerson();
  const inbox = await communicationAPI.getInbox().catch(() => null);
  if (inbox && isSamePerson()) useInboxUnreadStore.getState().setThreads(inbox.threads);
}
