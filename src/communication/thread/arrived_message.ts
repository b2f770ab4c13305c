import {
  type CommunicationThread,
  type CommunicationThreadMessage,
  communicationAPI,
} from '../../core_api/endpoints/communication_api';
import { instantOf } from '../../localisation/dates';

/** The server's clock is known to about a second. */
const CLOCK_ERROR_MS = 2000;

/** The thread that a report has opened since `pressedAtMs`, by the server's clock, although no answer came; else null. */
export async function findOpenedThread(
  pressedAtMs: number,
  isWanted: (thread: CommunicationThread) => boolean,
): Promise<string | null> {
  const inbox = await communicationAPI.getInbox().catch(() => null);
  const isNew = ({ created_at }: CommunicationThread) => instantOf(created_at) >= pressedAtMs - CLOCK_ERROR_MS;
  return inbox?.threads.find((thread) => isNew(thread) && isWanted(thread))?.id ?? null;
}

/**
 * For a write in a thread that has failed: perhaps only its answer was lost, and a resend would arrive as a second
 * message. The passenger's message that isn't among the `known` ones, else null. Without a `body` any will do.
 */
export async function findArrivedMessage(
  threadId: string,
  known: readonly CommunicationThreadMessage[],
  body?: string,
): Promise<CommunicationThreadMessage | null> {
  const ids = new Set(known.map(({ id }) => id));
  const now = await communicationAPI.getThread(threadId).catch(() => null);
  const isWanted = (message: CommunicationThreadMessage) =>
    !ids.has(message.id) && message.sender_role === 'passenger' && (body === undefined || message.body === body);
  return now?.messages.find(isWanted) ?? null;
}
