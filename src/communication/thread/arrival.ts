import { type CommunicationThreadMessage, communicationAPI } from '../../core_api/endpoints/communication_api';
import { serverNow } from '../../core_api/server_clock';
import { instantOf } from '../../localisation/dates';

/** The server's clock is known to about a second. */
const CLOCK_ERROR_MS = 2000;

/** A message or a thread. */
type Entry = { id?: string | null; created_at?: string | null };

/** Whether an entry can be what a press has left. */
export type IsNew = (entry: Entry) => boolean;

/**
 * Called at a press, for the look after a send that failed: nothing older may pass for what was sent. The time rules out
 * what the phone hadn't read yet, `held` what came just before.
 */
export function newerThan(held: readonly Entry[], sinceMs = serverNow()): IsNew {
  return ({ id, created_at }) =>
    !held.some((entry) => entry.id === id) && instantOf(created_at) >= sinceMs - CLOCK_ERROR_MS;
}

/** What an action of the passenger's leaves in a thread is an event, and nothing that they typed. */
export const isOwn = (message: CommunicationThreadMessage, kind: 'message' | 'event'): boolean =>
  message.sender_role === 'passenger' && (message.message_kind === 'event') === (kind === 'event');

export async function findOwnMessage(
  threadId: string,
  kind: 'message' | 'event',
  isWanted: (message: CommunicationThreadMessage) => boolean,
): Promise<CommunicationThreadMessage | null> {
  const { messages } = await communicationAPI.getThread(threadId);
  return messages.find((message) => isOwn(message, kind) && isWanted(message)) ?? null;
}
