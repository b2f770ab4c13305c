import { rideSocketUrl } from '../../core_api/addresses';
import { ACTIVE_RIDE_CHAT_ENABLED, initializeAuth, uuidv4 } from '../../core_api/core_client';
import { rideMessagesAPI } from '../../core_api/endpoints/ride_messages_api';
import { appState } from '../../platform/app_state';
import { openSocket } from '../../platform/socket';
import type { PhoneSocket } from '../../platform/socket.types';
import { reactionsOf, startReactions } from '../../toolkit/screen/reactions';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import { type RideChatMessage, readChatFrame, readChatMessages } from './chat_message';
import { isOfflineLike, mergeChatMessages } from './chat_rules';
import { useRideChatUnreadStore } from './ride_chat_unread_store';

const POLL_MS = 2000;
const PAGE_SIZE = 50;

export type RideChatState = {
  /** Oldest first. */
  messages: RideChatMessage[];
  error: 'youAreOffline' | 'cantLoadMessages' | 'cantSendMessage' | null;
  composerText: string;
  /** What a failed send gave back to the composer. Its message may have arrived all the same. */
  givenBack: { id: string; body: string } | null;
  /** The last failure looked like a lost connection: nothing can be written. */
  offline: boolean;
  socketOpen: boolean;
  isAppActive: boolean;
};

export type RideChat = ScreenStore<RideChatState> & {
  readonly rideId: string;
  readonly loads: {
    started: number;
    applied: number;
    /** For each load that is under way, what has come on the socket since it began. */
    arrivals: Set<RideChatMessage[]>;
  };
  /** Quick replies that the server hasn't answered. Nothing shows of them yet, which tempts one to tap again. */
  readonly repliesUnderWay: Set<string>;
};

export const createRideChat = (rideId: string): RideChat => ({
  ...createScreenStore<RideChatState>({
    messages: [],
    error: null,
    composerText: '',
    givenBack: null,
    offline: false,
    socketOpen: false,
    isAppActive: false,
  }),
  rideId,
  loads: { started: 0, applied: 0, arrivals: new Set() },
  repliesUnderWay: new Set(),
});

const reachable = { error: null, offline: false } as const;

const isLive = ({ rideId }: RideChat) => ACTIVE_RIDE_CHAT_ENABLED && rideId !== '';

function showFailure(chat: RideChat, failure: unknown, error: RideChatState['error']): void {
  chat.set(isOfflineLike(failure) ? { offline: true, error: 'youAreOffline' } : { error });
}

async function loadLatest(chat: RideChat): Promise<void> {
  const { loads } = chat;
  const number = ++loads.started;
  const arrived: RideChatMessage[] = [];
  loads.arrivals.add(arrived);
  try {
    const listed = readChatMessages(await rideMessagesAPI.list(chat.rideId, { limit: PAGE_SIZE }));
    if (number < loads.applied) return;
    loads.applied = number;
    chat.set({ ...reachable, messages: mergeChatMessages(listed, arrived) });
  } catch (failure) {
    if (number > loads.applied) showFailure(chat, failure, 'cantLoadMessages');
  } finally {
    loads.arrivals.delete(arrived);
  }
}

function upsertMessage(chat: RideChat, message: RideChatMessage): void {
  if (!message.id) return;
  for (const arrived of chat.loads.arrivals) arrived.push(message);
  chat.set({ messages: mergeChatMessages(chat.get().messages, [message]) });
}

const maySend = (chat: RideChat, body: string) => isLive(chat) && body !== '' && !chat.get().offline;

/** A message shows once the server has it. */
async function send(chat: RideChat, body: string, onFailure?: (id: string) => void): Promise<void> {
  const id = uuidv4();
  try {
    await rideMessagesAPI.send(chat.rideId, { body, client_message_id: id });
  } catch (failure) {
    showFailure(chat, failure, 'cantSendMessage');
    return onFailure?.(id);
  }
  chat.set(reachable);
  await loadLatest(chat);
}

export async function onSend(chat: RideChat): Promise<void> {
  const body = chat.get().composerText.trim();
  if (!maySend(chat, body)) return;
  chat.set({ composerText: '', givenBack: null });
  await send(chat, body, (id) => {
    const typedSince = chat.get().composerText;
    chat.set({ composerText: typedSince ? `${body} ${typedSince}` : body, givenBack: { id, body } });
  });
}

export async function onQuickReplySend(chat: RideChat, text: string): Promise<void> {
  const body = text.trim();
  if (!maySend(chat, body) || chat.repliesUnderWay.has(body)) return;
  chat.repliesUnderWay.add(body);
  await send(chat, body);
  chat.repliesUnderWay.delete(body);
}

const whenever = reactionsOf<RideChat, RideChatState>();

/** A socket that closes stays closed until the app next comes to the front; the poll carries the chat meanwhile. */
const holdSocket = whenever(
  (state) => [state.isAppActive],
  (chat, isCurrent) => {
    if (!chat.get().isAppActive) return;
    let socket: PhoneSocket | undefined;
    const lose = () => isCurrent() && chat.set({ socketOpen: false });
    initializeAuth()
      .then((token) => {
        if (!token || !isCurrent()) return;
        socket = openSocket(rideSocketUrl(chat.rideId, 'messages'), token, {
          onOpen: () => isCurrent() && chat.set({ ...reachable, socketOpen: true }),
          onMessage(frame) {
            const message = isCurrent() && readChatFrame(frame, chat.rideId);
            if (message) upsertMessage(chat, message);
          },
          onError: lose,
          onClose: lose,
        });
      })
      .catch(lose);
    return () => {
      socket?.close();
      chat.set({ socketOpen: false });
    };
  },
);

const poll = whenever(
  (state) => [state.isAppActive, state.socketOpen],
  (chat) => {
    if (!chat.get().isAppActive) return;
    const { loads } = chat;
    const earlier = loads.started;
    // Also when the socket has just opened: what was written between the last load and now came by neither way.
    void loadLatest(chat);
    const timer = setInterval(() => {
      const { socketOpen, offline } = chat.get();
      const hasFailed = loads.applied <= earlier && loads.arrivals.size === 0;
      if (!socketOpen || offline || hasFailed) void loadLatest(chat);
    }, POLL_MS);
    return () => clearInterval(timer);
  },
);

/** Left there, it would go to the driver a second time. */
const takeArrivedBack = whenever(
  (state) => [state.messages, state.givenBack],
  (chat) => {
    const { messages, givenBack, composerText } = chat.get();
    if (!givenBack || !messages.some((message) => message.client_message_id === givenBack.id)) return;
    const { body } = givenBack;
    const left = composerText.startsWith(body) ? composerText.slice(body.length).trimStart() : composerText;
    chat.set({ givenBack: null, composerText: left });
  },
);

const markRead = whenever(
  (state) => [state.messages],
  (chat) => useRideChatUnreadStore.getState().markReadUpTo(chat.rideId, chat.get().messages.at(-1)?.created_at ?? ''),
);

/** Keeps the chat current while its screen shows. Returns the function that ends it. */
export function runRideChat(chat: RideChat): () => void {
  const { setChatOpen } = useRideChatUnreadStore.getState();
  setChatOpen(chat.rideId);
  chat.set({ isAppActive: appState.current() === 'active' });
  const endAppState = appState.subscribe((state) => chat.set({ isAppActive: state === 'active' }));
  const endReactions = startReactions(chat, isLive(chat) ? [holdSocket, poll, takeArrivedBack, markRead] : []);
  return () => {
    endAppState();
    endReactions();
    setChatOpen(null);
  };
}
