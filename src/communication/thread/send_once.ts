import { type CommunicationThreadMessage, communicationAPI } from '../../core_api/endpoints/communication_api';
import { serverNow } from '../../core_api/server_clock';
import { settleWrite, type WriteOutcome } from '../../core_api/settle_write';
import { instantOf } from '../../localisation/dates';
import { trimmed } from '../../toolkit/lenient_values';

/** The server's clock is known to about a second. */
const CLOCK_ERROR_MS = 2000;

/** A message or a thread. */
type Entry = { id?: string | null; created_at?: string | null };

/** Whether an entry has come since the first press with this content. */
export type IsNew = (entry: Entry) => boolean;

type Press = { atMs: number; heldIds: ReadonlySet<unknown> };

const isNewSince =
  ({ atMs, heldIds }: Press): IsNew =>
  // The time rules out what the phone hadn't read yet, the ids what came just before.
  ({ id, created_at }) =>
    !heldIds.has(id) && instantOf(created_at) >= atMs - CLOCK_ERROR_MS;

/** For each content whose arrival isn't known yet, the first press that sent it. */
export type Presses = Map<string, Press>;

type Sending<T> = {
  content: string;
  /** What is on the phone already, and so can't come from this press. */
  held: readonly Entry[];
  send: () => Promise<T>;
  find: (isNew: IsNew) => Promise<NonNullable<T> | null>;
  /** An alarm doesn't wait for a slow look: it may rather come twice. */
  urgent?: boolean;
};

/**
 * Sends a message or a report. Without a key the server would take a second press for another message, so that one looks
 * first whether the one before it arrived.
 */
export async function sendOnce<T>(presses: Presses, { content, held, send, find, urgent = false }: Sending<T>) {
  const earlier = presses.get(content);
  const press = earlier ?? { atMs: serverNow(), heldIds: new Set(held.map(({ id }) => id)) };
  presses.set(content, press);
  const isNew = isNewSince(press);
  const arrived = earlier && !urgent ? await find(isNew).catch(() => null) : null;
  const outcome: WriteOutcome<T> =
    arrived === null
      ? await settleWrite(send, () => find(isNew), { refusalIsFinal: urgent })
      : { isDone: true, result: arrived };
  if (outcome.isDone) presses.delete(content);
  return outcome;
}

/**
 * For whenever other words are typed: of a message that shows by now, the same words typed again are the next one, and
 * must arrive as well.
 */
export function forgetShown(
  presses: Presses,
  messages: readonly CommunicationThreadMessage[],
  contentOf: (body: string) => string,
): void {
  for (const message of messages) {
    const content = contentOf(trimmed(message.body));
    const press = presses.get(content);
    if (press && message.sender_role === 'passenger' && isNewSince(press)(message)) presses.delete(content);
  }
}

/** The passenger's own message in a thread. What an action of theirs leaves there is an event, and nothing that they typed. */
export async function findOwnMessage(
  threadId: string,
  kind: 'message' | 'event',
  isWanted: (message: CommunicationThreadMessage) => boolean,
): Promise<CommunicationThreadMessage | null> {
  const { messages } = await communicationAPI.getThread(threadId);
  const isOwn = ({ sender_role, message_kind }: CommunicationThreadMessage) =>
    sender_role === 'passenger' && (message_kind === 'event') === (kind === 'event');
  return messages.find((message) => isOwn(message) && isWanted(message)) ?? null;
}
