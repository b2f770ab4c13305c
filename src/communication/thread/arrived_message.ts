import { type CommunicationThreadMessage, communicationAPI } from '../../core_api/endpoints/communication_api';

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
