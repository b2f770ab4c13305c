import { z } from 'zod';
import { serverText } from '../../core_api/reply';
import { UUID_PATTERN } from '../../core_api/uuid';

const rideKinds = [
  'ride_status',
  'ride_cancelled',
  'paid_wait_cancel_bonus_compensation',
  'early_complete_confirmation',
];
const messageKind = 'pilot_admin_message';

export type PassengerRidePush = {
  type: string;
  /** Empty for a message. */
  rideId: string;
  status: string | null;
  /** Only a message has one. */
  threadId?: string;
};

const fields = z.object({
  type: serverText,
  ride_id: serverText,
  target_role: serverText,
  actor_role: serverText,
  status: serverText,
  thread_id: serverText,
});

const word = (value: string | null | undefined) => (value ?? '').trim().toLowerCase();

/** What a tapped push asks for, or null when it isn't for this passenger. */
export function parsePassengerRidePush(tapped: { data: unknown } | null | undefined): PassengerRidePush | null {
  const data = fields.safeParse(tapped?.data).data;
  const type = word(data?.type);
  if (!data) return null;

  if (type === messageKind) {
    const threadId = (data.thread_id ?? '').trim();
    // Drivers have such messages too, so this one must name its reader.
    if (data.target_role !== 'passenger' || !UUID_PATTERN.test(threadId)) return null;
    return { type, rideId: '', threadId, status: null };
  }
  const rideId = (data.ride_id ?? '').trim();
  const role = word(data.target_role || data.actor_role || 'passenger');
  if (role !== 'passenger' || !UUID_PATTERN.test(rideId) || !rideKinds.includes(type)) return null;
  return { type, rideId, status: word(data.status) || null };
}
