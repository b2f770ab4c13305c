import { uuidv4, whileSamePerson } from '../../core_api/core_client';
import {
  type CommunicationPilotRide,
  type CommunicationThread,
  type CommunicationThreadMessage,
  communicationAPI,
} from '../../core_api/endpoints/communication_api';
import { serverNow } from '../../core_api/server_clock';
import { settleWrite } from '../../core_api/settle_write';
import type { TextKey } from '../../localisation/text_keys';
import { appState } from '../../platform/app_state';
import { photoLibrary } from '../../platform/photo_library';
import { createScreenStore, type ScreenStore } from '../../toolkit/screen/screen_store';
import type { ShownFailure } from '../inbox/inbox_list';
import { evidenceRefusalKey, isPilotThread, preselectedRideId } from '../inbox/inbox_rules';
import { useInboxUnreadStore } from '../inbox/inbox_unread_store';
import { findOwnMessage, isOwn, newerThan } from './arrival';

const POLL_MS = 3000;
const LOAD_FAILED = 'inbox.threadLoadFailed';
const SEND_FAILED = 'inbox.sendFailed';

type Reply = {
  replyText: string;
  relatedRideId: string | null;
  pickedImage: { uri: string; name: string; mimeType: string } | null;
};

type ThreadState = Reply & {
  thread: CommunicationThread | null;
  messages: CommunicationThreadMessage[];
  loading: boolean;
  refreshing: boolean;
  error: ShownFailure | null;
  /** A send runs, or the reload after it. */
  busy: boolean;
  sendFailed: boolean;
  /** The last reply to support, when it was told as failed: a later read may show that it arrived. */
  unheard: { replyText: string; isIt: (message: CommunicationThreadMessage) => boolean } | null;
  /** A pilot reply keeps it until its content changes, so that a resend can't arrive twice. */
  clientIntentId: string | null;
  /** Null until they have been read. */
  pilotRides: CommunicationPilotRide[] | null;
  isRideChosen: boolean;
  ridePickerOpen: boolean;
  viewerImage: string | null;
  failedImages: readonly string[];
};

/** Another thread gets another store, so that nothing half written can go to the wrong one. */
export type InboxThread = ScreenStore<ThreadState> & {
  readonly threadId: string;
  readonly openedAtMs: number;
  /** How many reads have been asked for, and which of them the thread shows. */
  readonly reads: { asked: number; shown: number };
};

export const createInboxThread = (threadId: string): InboxThread => ({
  threadId,
  openedAtMs: serverNow(),
  reads: { asked: 0, shown: 0 },
  ...createScreenStore<ThreadState>({
    thread: null,
    messages: [],
    loading: true,
    refreshing: false,
    error: null,
    replyText: '',
    relatedRideId: null,
    pickedImage: null,
    busy: false,
    sendFailed: false,
    unheard: null,
    clientIntentId: null,
    pilotRides: null,
    isRideChosen: false,
    ridePickerOpen: false,
    viewerImage: null,
    failedImages: [],
  }),
});

async function loadPilotRides(open: InboxThread, isSamePerson: () => boolean): Promise<void> {
  const pilotRides = await communicationAPI.getPilotRides(open.threadId).catch(() => null);
  if (!isSamePerson() || !pilotRides) return;
  open.set({ pilotRides });
  // A reply that may have arrived keeps what it was sent with.
  if (!open.get().isRideChosen && !open.get().clientIntentId && pilotRides.length > 0) {
    open.set({ relatedRideId: preselectedRideId(pilotRides, serverNow()) });
  }
}

/** Takes back that a reply has failed, once its message shows. */
function hearReply(open: InboxThread): void {
  const { unheard, messages, error, sendFailed, replyText } = open.get();
  if (!unheard || !messages.some(unheard.isIt)) return;
  const isUntouched = sendFailed && replyText === unheard.replyText;
  open.set({
    unheard: null,
    sendFailed: false,
    error: error?.key === SEND_FAILED ? null : error,
    replyText: isUntouched ? '' : replyText,
  });
}

export async function loadThread(open: InboxThread, mode: 'initial' | 'refresh' | 'poll'): Promise<void> {
  if (!open.threadId) return open.set({ error: { key: 'inbox.threadIdMissing' }, loading: false });
  const isSamePerson = whileSamePerson();
  const read = ++open.reads.asked;
  if (mode !== 'poll') open.set({ error: null, [mode === 'refresh' ? 'refreshing' : 'loading']: true });
  try {
    const { thread, messages } = await communicationAPI.getThread(open.threadId);
    if (!isSamePerson()) return open.set({ thread: null, messages: [] });
    if (!thread) throw new Error();
    // It may be from before the reply that a later read has shown.
    if (read < open.reads.shown) return;
    open.reads.shown = read;
    const held = open.get().messages;
    // Else each poll would draw every message again.
    const isSame = JSON.stringify(messages) === JSON.stringify(held);
    open.set({ thread, messages: isSame ? held : messages });
    if (open.get().error?.key === LOAD_FAILED) open.set({ error: null });
    hearReply(open);
    if (isPilotThread(thread) && (mode !== 'poll' || !open.get().pilotRides)) await loadPilotRides(open, isSamePerson);
    if (isSamePerson()) useInboxUnreadStore.getState().markThreadRead(open.threadId);
  } catch (error) {
    if (mode !== 'poll') open.set({ error: { key: LOAD_FAILED, error } });
  } finally {
    open.set({ loading: false, refreshing: false });
  }
}

/** For as long as the screen has the focus. Returns the function that ends it. */
export function pollThread(open: InboxThread): () => void {
  let isInFlight = false;
  const timer = setInterval(async () => {
    if (isInFlight || appState.current() !== 'active') return;
    isInFlight = true;
    await loadThread(open, 'poll');
    isInFlight = false;
  }, POLL_MS);
  return () => clearInterval(timer);
}

/** What has changed is another message, and goes under another intent. */
export function changeReply(open: InboxThread, change: Partial<Reply>): void {
  open.set({ ...change, clientIntentId: null, sendFailed: false });
}

export function chooseRide(open: InboxThread, relatedRideId: string | null): void {
  changeReply(open, { relatedRideId });
  open.set({ isRideChosen: true, ridePickerOpen: false });
}

export async function pickEvidenceImage(open: InboxThread): Promise<void> {
  const isSamePerson = whileSamePerson();
  const refuse = (key: TextKey) => open.set({ error: { key } });
  try {
    if (!(await photoLibrary.requestPermission())) return refuse('pilot.evidence.permission');
    const photo = await photoLibrary.pickImage({ quality: 1 });
    if (!photo || !isSamePerson()) return;
    const refusal = evidenceRefusalKey(photo);
    if (refusal) return refuse(refusal);
    const mimeType = (photo.mimeType ?? '').toLowerCase();
    changeReply(open, { pickedImage: { uri: photo.uri, name: photo.fileName || 'pilot-screenshot', mimeType } });
    open.set({ error: null });
  } catch {
    refuse('pilot.evidence.failed');
  }
}

export const hasSomethingToSend = ({ replyText, pickedImage }: Reply): boolean =>
  replyText.trim() !== '' || pickedImage !== null;

/** Whatever comes of it, the same intent again leaves one message. */
function postPilotReply(threadId: string, { replyText, pickedImage, relatedRideId }: Reply, clientIntentId: string) {
  const body = replyText.trim();
  return pickedImage
    ? communicationAPI.uploadThreadImage(threadId, { ...pickedImage, body, relatedRideId, clientIntentId })
    : communicationAPI.sendThreadMessage(threadId, {
        body,
        related_ride_id: relatedRideId,
        client_intent_id: clientIntentId,
      });
}

/** What to tell of it when it wasn't sent. */
async function post(
  { threadId, openedAtMs }: InboxThread,
  state: ThreadState,
  clientIntentId: string | null,
): Promise<Partial<ThreadState> | null> {
  const { thread, messages, replyText } = state;
  if (clientIntentId) {
    return postPilotReply(threadId, state, clientIntentId).then(
      () => null,
      () => ({ error: { key: 'pilot.evidence.failed' } }),
    );
  }
  const body = replyText.trim();
  const isNew = newerThan(messages);
  const outcome = await settleWrite(
    () => communicationAPI.sendThreadMessage(threadId, { body }),
    () => findOwnMessage(threadId, 'message', (message) => isNew(message) && message.body === body),
  );
  if (outcome.isDone) return null;
  // An earlier press may have brought it. Where nothing had been read yet, the same words may be last week's.
  const wasUnread = newerThan(messages, thread ? 0 : openedAtMs);
  const isIt = (message: CommunicationThreadMessage) =>
    isOwn(message, 'message') && message.body === body && wasUnread(message);
  return { error: { key: SEND_FAILED, error: outcome.failure }, unheard: { replyText, isIt } };
}

/** The field stays open during a send: what has come into it since is the next reply. */
function withoutSent(now: Reply, sent: Reply): Partial<Reply> {
  const { replyText, pickedImage } = now;
  return {
    replyText: replyText.startsWith(sent.replyText) ? replyText.slice(sent.replyText.length).trimStart() : replyText,
    pickedImage: pickedImage === sent.pickedImage ? null : pickedImage,
  };
}

export async function sendReply(open: InboxThread): Promise<void> {
  const state = open.get();
  if (!open.threadId || !hasSomethingToSend(state) || state.busy) return;
  const isSamePerson = whileSamePerson();
  const clientIntentId = isPilotThread(state.thread) ? (state.clientIntentId ?? uuidv4()) : null;
  open.set({ busy: true, error: null, unheard: null, clientIntentId });
  const failure = await post(open, state, clientIntentId);
  if (!isSamePerson()) open.set({ thread: null, messages: [], clientIntentId: null });
  else if (failure) open.set({ sendFailed: true, ...failure });
  else {
    changeReply(open, withoutSent(open.get(), state));
    await loadThread(open, 'refresh');
  }
  open.set({ busy: false });
}
