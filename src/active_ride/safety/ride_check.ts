import { localizePassengerRideCheckAgentBody } from '../../communication/inbox/agent_texts';
import { findOwnMessage, newerThan } from '../../communication/thread/arrival';
import {
  type CommunicationThread,
  type CommunicationThreadMessage,
  communicationAPI,
} from '../../core_api/endpoints/communication_api';
import { serverNow } from '../../core_api/server_clock';
import { settleWrite } from '../../core_api/settle_write';
import { instantOf } from '../../localisation/dates';
import type { TextKey } from '../../localisation/text_keys';
import { camera } from '../../platform/camera';
import { clock } from '../../platform/clock';
import { showAlert } from '../../platform/dialogs';
import { fieldsOf } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import { rideFile } from '../files/ride_files';
import { isAcceptedOrActivePhase } from '../record/phases';
import type { RideState } from '../ride_state';
import { formatText, translator } from '../texts';
import { showToast } from '../toast';
import { askFirst, tell } from './alerts';
import { getPassengerRideCheckChannel, isResolved, isRideCheckOf, rideCheckPanelKey } from './ride_check_rules';
import type { RideCheckAction } from './safety_state';

const POLL_MS = 5000;
const PHOTO_QUALITY = 0.72;
const FRESH_MS = 60_000;

function forgetThread(ride: ActiveRide): void {
  if (ride.get().emergencyThread) ride.set({ emergencyThread: null, emergencyMessages: [] });
}

function announce(ride: ActiveRide, id: string, titleKey: TextKey, body: string): void {
  showToast(ride, { id, kind: 'system', title: formatText(ride.get(), titleKey), body });
}

/** Before the trip only a driver who keeps the passenger waiting is a matter for operations. */
const isRideCheckOfNow = (s: RideState, thread: CommunicationThread) =>
  isRideCheckOf(s.screenRideId, thread) &&
  (s.phase === 'in_progress' || getPassengerRideCheckChannel(thread.thread_key) === 'operational_driver_delay');

/** What they wrote would go with the panel, or was never in it: they often answer and close in one go. */
const isClosedByOperations = (s: RideState, thread: CommunicationThread) =>
  isResolved(thread) &&
  (Number(thread.unread_count) > 0 ||
    (thread.id === s.emergencyThread?.id && !s.rideCheckClosing && !s.rideCheckActionSending));

/** Asks twice: the server counts the messages as read also when its answer is lost. */
function readCheck({ id }: CommunicationThread) {
  const read = () => communicationAPI.getThread(String(id));
  return read().catch(read);
}

type Word = Pick<CommunicationThreadMessage, 'id' | 'sender_role' | 'body' | 'read_at' | 'created_at'>;

/** What the passenger had before the check was read: the panel's messages, or all but what the list counts as unread. */
function knownWords(s: RideState, check: CommunicationThread, messages: readonly Word[]): readonly Word[] {
  if (check.id === s.emergencyThread?.id) return s.emergencyMessages;
  const received = messages.filter(({ sender_role }) => sender_role !== 'passenger');
  return received.slice(0, Math.max(0, received.length - Number(check.unread_count ?? 0)));
}

/** In a dialog: nothing else in the ride says it, and the next notice or the ride's end would take a toast away. */
function tellLastWords(ride: ActiveRide, check: CommunicationThread, messages: readonly Word[]): void {
  const { toldWordIds } = ride.work;
  const known = new Set(knownWords(ride.get(), check, messages).map(({ id }) => id));
  const answered = messages.map(({ sender_role }) => sender_role).lastIndexOf('passenger');
  // The panel may have shown them for seconds. What the passenger answered, or read long ago, is no news.
  const isNews = ({ id, read_at, created_at }: Word, index: number) =>
    !read_at || !known.has(id) || (index > answered && serverNow() - instantOf(created_at) < FRESH_MS);
  const words = messages.filter(
    (word, index) => word.sender_role === 'admin' && word.body && !toldWordIds.has(word.id) && isNews(word, index),
  );
  if (words.length === 0) return;
  for (const { id } of words) toldWordIds.add(id);
  const t = translator(ride.get());
  const texts = words.map(({ body }) => localizePassengerRideCheckAgentBody(body, t));
  showAlert(t('safety.rideCheckClosed'), texts.join('\n\n'));
}

export async function loadEmergencyThread(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  if (ride.work.emergencyThreadLoadInFlight) return;
  ride.work.emergencyThreadLoadInFlight = true;
  const { emergencyMessages } = ride.get();
  // Only a press changes them meanwhile, and the answer may be from before it.
  const isWanted = () => isCurrent() && ride.get().emergencyMessages === emergencyMessages;
  try {
    const { threads } = await communicationAPI.getInbox();
    if (!isWanted()) return;
    const checks = threads.filter((thread) => thread.id && isRideCheckOfNow(ride.get(), thread));
    for (const closed of checks.filter((thread) => isClosedByOperations(ride.get(), thread))) {
      const { messages } = await readCheck(closed).catch(() => ({ messages: [closed.last_message ?? {}] }));
      if (!isWanted()) return;
      tellLastWords(ride, closed, messages);
    }
    const open = checks.find((thread) => !isResolved(thread));
    if (!open) return forgetThread(ride);
    const { thread, messages } = await readCheck(open);
    if (!isWanted()) return;
    if (thread && !isResolved(thread)) return ride.set({ emergencyThread: thread, emergencyMessages: messages });
    tellLastWords(ride, open, messages);
    forgetThread(ride);
  } catch {
    // The panel keeps what it shows until the next tick.
  } finally {
    ride.work.emergencyThreadLoadInFlight = false;
  }
}

const isWatched = (s: RideState) => isAcceptedOrActivePhase(s.phase) && s.screenRideId !== '';

export const rideCheckPoll = whenever(
  (s) => [isWatched(s), s.phase === 'in_progress'],
  (ride, isCurrent) => {
    if (!isWatched(ride.get())) return forgetThread(ride);
    const load = () => void loadEmergencyThread(ride, isCurrent);
    load();
    const timer = setInterval(load, POLL_MS);
    return () => clearInterval(timer);
  },
);

/** A poll may have brought the message before its own answer did. */
function append(ride: ActiveRide, message: CommunicationThreadMessage | null): void {
  const { emergencyMessages } = ride.get();
  if (!message || emergencyMessages.some(({ id }) => id === message.id)) return;
  ride.set({ emergencyMessages: [...emergencyMessages, message] });
}

export async function sendEmergencyReply(ride: ActiveRide): Promise<void> {
  const { emergencyThread, emergencyMessages, emergencyReplyText, emergencyReplySending } = ride.get();
  const body = emergencyReplyText.trim();
  if (!emergencyThread?.id || !body || emergencyReplySending) return;
  ride.set({ emergencyReplySending: true });
  const { id } = emergencyThread;
  // What an earlier press left counts too: it answers the question that shows, and may have closed the check.
  const isNew = newerThan(emergencyMessages, 0);
  const outcome = await settleWrite(
    () => communicationAPI.sendThreadMessage(id, { body }),
    () => findOwnMessage(id, 'message', (message) => isNew(message) && message.body === body),
  );
  if (outcome.isDone) {
    append(ride, outcome.result);
    ride.set({ emergencyReplyText: '' });
  } else tell(ride, 'safety.replyFailedTitle', 'safety.replyFailedBody');
  ride.set({ emergencyReplySending: false });
}

/** Cheap phones end the app behind the camera, and the photo with it. Only then this file is still there. */
const openCameraFile = (ride: ActiveRide) => rideFile('ride-check-camera', ride.get().screenRideId);

let isCameraOpen = false;

async function takePhotoFor(ride: ActiveRide, threadId: string) {
  const file = openCameraFile(ride);
  isCameraOpen = true;
  try {
    await file.write({ thread_id: threadId });
    return await camera.takePhoto({ quality: PHOTO_QUALITY });
  } finally {
    isCameraOpen = false;
    await file.remove();
  }
}

async function tellLostPhoto(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const id = ride.get().emergencyThread?.id;
  if (!id || isCameraOpen) return;
  const file = openCameraFile(ride);
  const found = fieldsOf(await file.read());
  if (found.thread_id !== id || isCameraOpen || !isCurrent()) return;
  await file.remove();
  tell(ride, 'safety.photoNotSentTitle', 'safety.photoNotSentBody');
}

export const lostPhotoReaction = whenever((s) => [s.emergencyThread?.id], tellLostPhoto);

export async function takeEmergencyPhoto(ride: ActiveRide): Promise<void> {
  const { emergencyThread, emergencyPhotoSending } = ride.get();
  if (!emergencyThread?.id || emergencyPhotoSending) return;
  ride.set({ emergencyPhotoSending: true });
  try {
    if (!(await camera.requestPermission())) {
      return tell(ride, 'safety.cameraPermissionTitle', 'safety.cameraPermissionBody');
    }
    const { id } = emergencyThread;
    const photo = await takePhotoFor(ride, id);
    if (!photo) return;
    const body = formatText(ride.get(), 'safety.emergencyPhotoAttached');
    const isNew = newerThan(ride.get().emergencyMessages);
    const outcome = await settleWrite(
      () =>
        communicationAPI.uploadThreadImage(id, {
          uri: photo.uri,
          body,
          name: photo.fileName || `sos-photo-${clock.now()}.jpg`,
          mimeType: photo.mimeType || 'image/jpeg',
        }),
      () => findOwnMessage(id, 'message', (message) => isNew(message) && !!message.attachment_url),
    );
    if (outcome.isDone) append(ride, outcome.result);
    else tell(ride, 'safety.photoNotSentTitle', 'safety.photoNotSentBody');
  } catch {
    tell(ride, 'safety.photoNotSentTitle', 'safety.photoNotSentBody');
  } finally {
    ride.set({ emergencyPhotoSending: false });
  }
}

export function confirmCloseEmergencyThread(ride: ActiveRide): void {
  if (ride.get().rideCheckClosing) return;
  const keys = {
    title: 'safety.closeRideCheckTitle',
    body: 'safety.closeRideCheckBody',
    action: 'safety.closeChat',
  } as const;
  askFirst(ride, keys, closeEmergencyThread);
}

async function closeEmergencyThread(ride: ActiveRide): Promise<void> {
  const id = ride.get().emergencyThread?.id;
  if (!id || ride.get().rideCheckClosing) return;
  ride.set({ rideCheckClosing: true });
  const { isDone } = await settleWrite(
    () => communicationAPI.closeThread(id),
    async () => {
      const { thread } = await communicationAPI.getThread(id);
      return thread && isResolved(thread) ? thread : null;
    },
  );
  if (isDone) {
    forgetThread(ride);
    ride.set({ emergencyReplyText: '' });
    const body = formatText(ride.get(), 'safety.closedByPassenger');
    announce(ride, `emergency-closed-${id}`, 'safety.rideCheckClosed', body);
  } else tell(ride, 'safety.closeFailedTitle', 'safety.closeFailedBody');
  ride.set({ rideCheckClosing: false });
}

export function hideRideCheck(ride: ActiveRide): void {
  ride.set({ rideCheckDismissedKey: rideCheckPanelKey(ride.get()) });
}

const decisionTexts = {
  cancel_ride: { title: 'safety.rideCancelled', body: 'safety.rideCancelledBody' },
  find_new_driver: { title: 'safety.findingAnotherDriver', body: 'safety.findingAnotherDriverBody' },
} as const;

/** Only a request to operations: what becomes of the ride, its record will tell. */
export async function sendRideCheckDecision(ride: ActiveRide, action: RideCheckAction): Promise<void> {
  const id = ride.get().emergencyThread?.id;
  if (!id || ride.get().rideCheckActionSending) return;
  ride.set({ rideCheckActionSending: action });
  const isNew = newerThan(ride.get().emergencyMessages);
  const { isDone } = await settleWrite<unknown>(
    () => communicationAPI.sendRideCheckAction(id, action),
    () => findOwnMessage(id, 'event', isNew),
  );
  if (isDone) {
    forgetThread(ride);
    const { title, body } = decisionTexts[action];
    announce(ride, `ride-check-action-${id}-${action}`, title, formatText(ride.get(), body));
  } else tell(ride, 'safety.rideCheckActionFailed', 'safety.rideCheckActionFailedBody');
  ride.set({ rideCheckActionSending: null });
}
