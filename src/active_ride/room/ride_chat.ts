import {
  type RideChatMessage,
  readChatFrame,
  readChatMessages,
  senderRoleOf,
} from '../../communication/chat/chat_message';
import { mergeChatMessages } from '../../communication/chat/chat_rules';
import { useRideChatUnreadStore } from '../../communication/chat/ride_chat_unread_store';
import { useRideDriverStore } from '../../communication/chat/ride_driver_store';
import { rideSocketUrl } from '../../core_api/addresses';
import { ACTIVE_RIDE_CHAT_ENABLED } from '../../core_api/core_client';
import { rideMessagesAPI } from '../../core_api/endpoints/ride_messages_api';
import { keepSocketOpen } from '../../core_api/reconnecting_socket';
import { phoneClockErrorMs } from '../../core_api/server_clock';
import { instantOf } from '../../localisation/dates';
import { trimmed } from '../../toolkit/lenient_values';
import { type ActiveRide, whenever } from '../active_ride';
import type { RideState } from '../ride_state';
import { capabilityAllowed } from '../selectors';
import { hideToast, showToast, showVerificationRequiredToast } from '../toast';
import { getPassengerRideChatConnectionIdentity } from '../truth/truth_rules';
import { driverInfo, NO_NAME } from '../view/driver/driver_info';

const LOOK_MS = 20_000;
const LATEST = 10;
/** The server's time is known to the second. */
const CLOCK_ERROR_MS = 2000;

/** Empty for a driver without one. */
export function driverName(s: RideState): string {
  const { fullName } = driverInfo(s);
  return fullName === NO_NAME ? '' : fullName;
}

/** Never shown as it is: the chat takes the driver's name from it, and knows "Messages" for no name. */
const chatTitle = (s: RideState) => (driverName(s) ? `Messages · ${driverName(s)}` : 'Messages');

export function openRideChat(ride: ActiveRide, { autoStartCall = false }: { autoStartCall?: boolean } = {}): void {
  const s = ride.get();
  if (!capabilityAllowed(s, 'active_ride_message')) showVerificationRequiredToast(ride);
  else if (s.screenRideId) {
    ride.navigation.navigate('ActiveRideChatScreen', { rideId: s.screenRideId, title: chatTitle(s), autoStartCall });
  }
}

export function openRideChatFromToast(ride: ActiveRide): void {
  const s = ride.get();
  if (!ACTIVE_RIDE_CHAT_ENABLED || !s.screenRideId) return;
  hideToast(ride);
  ride.navigation.navigate('ActiveRideChatScreen', { rideId: s.screenRideId, title: chatTitle(s) });
}

function hearChatMessage(ride: ActiveRide, rideId: string, message: RideChatMessage | null): void {
  const { onIncoming, openRideId } = useRideChatUnreadStore.getState();
  if (!message || !onIncoming(rideId, message, { selfRole: 'passenger' })) return;
  const [id, body] = [message.id.trim(), message.body.trim()];
  if (openRideId === rideId || senderRoleOf(message) !== 'driver') return;
  if (id && body) showToast(ride, { id, body, kind: 'chat' });
}

/** Whether nobody can have read it: not in the chat, and not before this page was opened. */
function isNews(ride: ActiveRide, rideId: string, { created_at }: RideChatMessage): boolean {
  const readTo = useRideChatUnreadStore.getState().lastReadAtByRideId[rideId] ?? '';
  const openedAtMs = ride.work.openedAtMs - phoneClockErrorMs() + CLOCK_ERROR_MS;
  return instantOf(created_at) > Math.max(openedAtMs, instantOf(readTo) || 0);
}

const isChatOpen = (s: RideState) => s.chatOpenRideId === s.screenRideId;

const connectionIdentity = ({ screenRideId: rideId, phase, chatOpenRideId }: RideState) =>
  getPassengerRideChatConnectionIdentity({ rideId, phase, chatOpenRideId });

function connectPassengerRideChatSocket(ride: ActiveRide, isCurrent: () => boolean) {
  const rideId = connectionIdentity(ride.get());
  if (!ACTIVE_RIDE_CHAT_ENABLED || !rideId) return;
  /** For what was written while the socket was away or silent. */
  const look = async () => {
    const reply = await rideMessagesAPI.list(rideId, { limit: LATEST }).catch(() => null);
    if (!reply || !isCurrent()) return;
    const latest = mergeChatMessages([], readChatMessages(reply));
    for (const message of latest) if (isNews(ride, rideId, message)) hearChatMessage(ride, rideId, message);
  };
  void look();
  const timer = setInterval(look, LOOK_MS);
  const close = keepSocketOpen({
    url: rideSocketUrl(rideId, 'messages'),
    onMessage: (frame) => hearChatMessage(ride, rideId, readChatFrame(frame, rideId)),
    onOpenChange: (isOpen) => isOpen && void look(),
  });
  return () => {
    clearInterval(timer);
    close();
  };
}

function followOpenChat(ride: ActiveRide) {
  const take = () => ride.set({ chatOpenRideId: useRideChatUnreadStore.getState().openRideId });
  take();
  return useRideChatUnreadStore.subscribe(take);
}

const acceptedAt = ({ rideRecord: ride }: RideState) => trimmed(ride?.accepted_at ?? ride?.driver_accepted_at);

/** Another driver may take the ride while its chat stands open. */
function tellChatItsDriver(ride: ActiveRide): void {
  const s = ride.get();
  const driver = { rideId: s.screenRideId, name: driverName(s), acceptedAt: acceptedAt(s) };
  useRideDriverStore.setState({ driver: s.rideHydrated ? driver : null });
}

export const rideChatReactions = [
  whenever((s) => [s.screenRideId, s.rideHydrated, driverName(s), acceptedAt(s)], tellChatItsDriver),
  whenever(() => [], followOpenChat),
  whenever((s) => [connectionIdentity(s)], connectPassengerRideChatSocket),
  whenever(
    (s) => [isChatOpen(s)],
    (ride) => isChatOpen(ride.get()) && hideToast(ride),
  ),
];
