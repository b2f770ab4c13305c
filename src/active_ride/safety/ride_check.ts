import { findArrivedMessage } from '../../communication/thread/arrived_message';
import {
  type CommunicationThread,
  type CommunicationThreadMessage,
  communicationAPI,
} from '../../core_api/endpoints/communication_api';
import { camera } from '../../platform/camera';
import { clock } from '../../platform/clock';
import { type ActiveRide, whenever } from '../active_ride';
import { isAcceptedOrActivePhase } from '../record/phases';
import type { RideState } from '../ride_state';
import { formatText } from '../texts';
import { showToast } from '../toast';
import { askFirst, tell } from './alerts';
import { getPassengerRideCheckChannel, isOpenRideCheckOf, isResolved, rideCheckPanelKey } from './ride_check_rules';
import type { RideCheckAction } from './safety_state';

const POLL_MS = 5000;
const PHOTO_QUALITY = 0.72;

function forgetThread(ride: ActiveRide): void {
  if (ride.get().emergencyThread) ride.set({ emergencyThread: null, emergencyMessages: [] });
}

function announce(ride: ActiveRide, id: string, titleKey: string, body: string): void {
  showToast(ride, { id, kind: 'system', title: formatText(ride.get(), titleKey), body });
}

/** Before the trip only a driver who keeps the passenger waiting is a matter for operations. */
const isRideCheckOfNow = (s: RideState, thread: CommunicationThread) =>
  isOpenRideCheckOf(s.screenRideId, thread) &&
  (s.phase === 'in_progress' || getPassengerRideCheckChannel(thread.thread_key) === 'operational_driver_delay');

export async function loadEmergencyThread(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  if (ride.work.emergencyThreadLoadInFlight) return;
  ride.work.emergencyThreadLoadInFlight = true;
  try {
    const { threads } = await communicationAPI.getInbox();
    if (!isCurrent()) return;
    const id = threads.find((thread) => isRideCheckOfNow(ride.get(), thread))?.id;
    const opened = id ? await communicationAPI.getThread(id) : null;
    if (!isCurrent()) return;
    if (!opened?.thread || isResolved(opened.thread)) return forgetThread(ride);
    ride.set({ emergencyThread: opened.thread, emergencyMessages: opened.messages });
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

/** `sending`, or the message that it has left in the thread when only its answer was lost. */
async function sentOrArrived<T>(ride: ActiveRide, threadId: string, sending: Promise<T>, body?: string) {
  const known = ride.get().emergencyMessages;
  return sending.catch(async (error: unknown) => {
    const arrived = await findArrivedMessage(threadId, known, body);
    if (!arrived) throw error;
    return arrived;
  });
}

export async function sendEmergencyReply(ride: ActiveRide): Promise<void> {
  const { emergencyThread, emergencyReplyText, emergencyReplySending } = ride.get();
  const body = emergencyReplyText.trim();
  if (!emergencyThread?.id || !body || emergencyReplySending) return;
  ride.set({ emergencyReplySending: true });
  try {
    const { id } = emergencyThread;
    append(ride, await sentOrArrived(ride, id, communicationAPI.sendThreadMessage(id, { body }), body));
    ride.set({ emergencyReplyText: '' });
  } catch {
    tell(ride, 'safety.replyFailedTitle', 'safety.replyFailedBody');
  } finally {
    ride.set({ emergencyReplySending: false });
  }
}

export async function takeEmergencyPhoto(ride: ActiveRide): Promise<void> {
  const { emergencyThread, emergencyPhotoSending } = ride.get();
  if (!emergencyThread?.id || emergencyPhotoSending) return;
  ride.set({ emergencyPhotoSending: true });
  try {
    if (!(await camera.requestPermission())) {
      return tell(ride, 'safety.cameraPermissionTitle', 'safety.cameraPermissionBody');
    }
    const photo = await camera.takePhoto({ quality: PHOTO_QUALITY });
    if (!photo) return;
    const { id } = emergencyThread;
    const body = formatText(ride.get(), 'safety.emergencyPhotoAttached');
    const sending = communicationAPI.uploadThreadImage(id, {
      uri: photo.uri,
      body,
      name: photo.fileName || `sos-photo-${clock.now()}.jpg`,
      mimeType: photo.mimeType || 'image/jpeg',
    });
    append(ride, await sentOrArrived(ride, id, sending, body));
  } catch {
    tell(ride, 'safety.photoNotSentTitle', 'safety.photoNotSentBody');
  } finally {
    ride.set({ emergencyPhotoSending: false });
  }
}

export function confirmCloseEmergencyThread(ride: ActiveRide): void {
  if (ride.get().rideCheckClosing) return;
  const keys = { title: 'safety.closeRideCheckTitle', body: 'safety.closeRideCheckBody', action: 'safety.closeChat' };
  askFirst(ride, keys, closeEmergencyThread);
}

async function closeEmergencyThread(ride: ActiveRide): Promise<void> {
  const id = ride.get().emergencyThread?.id;
  if (!id || ride.get().rideCheckClosing) return;
  ride.set({ rideCheckClosing: true });
  try {
    await communicationAPI.closeThread(id).catch(async (error) => {
      const held = await communicationAPI.getThread(id).catch(() => null);
      if (!held?.thread || !isResolved(held.thread)) throw error;
    });
    forgetThread(ride);
    ride.set({ emergencyReplyText: '' });
    const body = formatText(ride.get(), 'safety.closedByPassenger');
    announce(ride, `emergency-closed-${id}`, 'safety.rideCheckClosed', body);
  } catch {
    tell(ride, 'safety.closeFailedTitle', 'safety.closeFailedBody');
  } finally {
    ride.set({ rideCheckClosing: false });
  }
}

export function hideRideCheck(ride: ActiveRide): void {
  ride.set({ rideCheckDismissedKey: rideCheckPanelKey(ride.get()) });
}

const decisionTexts = {
  cancel_ride: { title: 'safety.rideCancelled', body: 'safety.rideCancelledBody' },
  find_new_driver: { title: 'safety.findingAnotherDriver', body: 'safety.findingAnotherDriverBody' },
};

/** Only a request to operations: what becomes of the ride, its record will tell. */
export async function sendRideCheckDecision(ride: ActiveRide, action: RideCheckAction): Promise<void> {
  const id = ride.get().emergencyThread?.id;
  if (!id || ride.get().rideCheckActionSending) return;
  ride.set({ rideCheckActionSending: action });
  try {
    await sentOrArrived(ride, id, communicationAPI.sendRideCheckAction(id, action));
    forgetThread(ride);
    const { title, body } = decisionTexts[action];
    announce(ride, `ride-check-action-${id}-${action}`, title, formatText(ride.get(), body));
  } catch {
    tell(ride, 'safety.rideCheckActionFailed', 'safety.rideCheckActionFailedBody');
  } finally {
    ride.set({ rideCheckActionSending: null });
  }
}
