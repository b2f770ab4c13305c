/*
 * Counts unread chat messages per ride and remembers up to which time each ride has been read. An
 * incoming message is first checked for its ride, its sender and repetition; then it either raises
 * the count or, when that ride's chat is open, moves the read time on. Opening a chat only sets
 * the count to zero, while markReadUpTo also records the time. Ride ids are trimmed before they
 * serve as keys.
 */
import { create } from 'zustand';
import { compareChatTimes, type RideChatMessage, senderRoleOf } from './chat_message';

const SEEN_KEYS_KEPT = 256;

type RideChatUnread = {
  unreadByRideId: Record<string, number>;
  /** The time of the newest message that the passenger has read. */
  lastReadAtByRideId: Record<string, string>;
  /** Oldest first. A socket may deliver a message again after a reconnect. */
  seenMessageIdsByRideId: Record<string, string[]>;
  /** The ride whose chat screen is showing. */
  openRideId: string | null;
  setChatOpen(rideId: string | null): void;
  markRead(rideId: string): void;
  markReadUpTo(rideId: string, createdAt: string): void;
  /** False for a message of one's own and for one that was heard before. */
  onIncoming(rideId: string, message: RideChatMessage, options: { selfRole: string }): boolean;
  clearRide(rideId: string): void;
};

function seenKeyOf(message: RideChatMessage): string | null {
  const { id, client_message_id, created_at, sender_user_id, body } = message;
  if (id.trim()) return `id:${id.trim()}`;
  if (client_message_id.trim()) return `client:${client_message_id.trim()}`;
  // With both ids blank, messages of the same time, sender and body count as one. Without a time
  // there is no key, and onIncoming turns the message away.
  return created_at ? `fallback:${created_at}:${senderRoleOf(message)}:${sender_user_id.trim()}:${body}` : null;
}

/**
 * The rest pattern in the parameter makes a shallow copy, so the delete doesn't touch the record
 * held in the store.
 */
const without = <T>({ ...entries }: Record<string, T>, rideId: string) => {
  delete entries[rideId];
  return entries;
};

/** Shared by the ride's screen, which counts, and the chat's, which reads. */
export const useRideChatUnreadStore = create<RideChatUnread>()((set, get) => {
  const setUnread = (rideId: string, count: number) =>
    set({ unreadByRideId: { ...get().unreadByRideId, [rideId]: count } });
  const isRead = (rideId: string, createdAt: string) =>
    compareChatTimes(createdAt, get().lastReadAtByRideId[rideId] ?? '') <= 0;

  return {
    unreadByRideId: {},
    lastReadAtByRideId: {},
    seenMessageIdsByRideId: {},
    openRideId: null,

    setChatOpen(ride) {
      set({ openRideId: ride?.trim() || null });
      get().markRead(ride ?? '');
    },

    markRead(ride) {
      if (ride.trim()) setUnread(ride.trim(), 0);
    },

    markReadUpTo(ride, time) {
      const [rideId, createdAt] = [ride.trim(), time.trim()];
      if (!rideId || !createdAt) return;
      setUnread(rideId, 0);
      // The read time only moves forward; an equal or older time leaves it alone.
      if (!isRead(rideId, createdAt)) set({ lastReadAtByRideId: { ...get().lastReadAtByRideId, [rideId]: createdAt } });
    },

    onIncoming(ride, message, { selfRole }) {
      const rideId = ride.trim();
      const role = senderRoleOf(message);
      // A message with a blank ride_id is taken as belonging to the given ride.
      const isOfAnotherRide = ![rideId, ''].includes(message.ride_id.trim());
      if (!rideId || !role || role === selfRole.trim().toLowerCase() || isOfAnotherRide) return false;

      const { seenMessageIdsByRideId, openRideId, unreadByRideId, markReadUpTo } = get();
      const key = seenKeyOf(message);
      const seen = seenMessageIdsByRideId[rideId] ?? [];
      if (!key || seen.includes(key)) return false;
      // The 257th key pushes out the oldest, which keeps the list bounded.
      set({ seenMessageIdsByRideId: { ...seenMessageIdsByRideId, [rideId]: [...seen, key].slice(-SEEN_KEYS_KEPT) } });

      const createdAt = message.created_at.trim();
      if (openRideId === rideId) {
        // Needed for a message without a time, because markReadUpTo returns before it touches the
        // count.
        setUnread(rideId, 0);
        markReadUpTo(rideId, createdAt);
      } else if (!createdAt || !isRead(rideId, createdAt)) setUnread(rideId, (unreadByRideId[rideId] ?? 0) + 1);
      // True means new, not counted: a message older than the read time gets here too.
      return true;
    },

    clearRide(ride) {
      const rideId = ride.trim();
      set((state) => ({
        unreadByRideId: without(state.unreadByRideId, rideId),
        lastReadAtByRideId: without(state.lastReadAtByRideId, rideId),
        seenMessageIdsByRideId: without(state.seenMessageIdsByRideId, rideId),
        openRideId: state.openRideId === rideId ? null : state.openRideId,
      }));
    },
  };
});
