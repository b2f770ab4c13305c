/*
 * Keeps each person's inbox threads in the world's shared list and is the place where messages are
 * appended to them. Routes find a thread through `requestedThread`, which searches the signed-in
 * passenger's own threads, and pass it to `takePassengerMessage`; the service's own side writes
 * through `writeToInbox`, which creates a thread when its key is new. Both end in `addMessage`,
 * which changes the thread in place. `threadRecord` then derives the summary from that same
 * object.
 */
import type { FastifyRequest } from 'fastify';
import type { Person } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import type { World } from '../world';

export type Message = {
  id: string;
  sender_role: string;
  body: string;
  message_kind: 'message' | 'event';
  read_at: string | null;
  attachment_url: string | null;
  related_ride_id: string | null;
  pilot_context: { related_ride_id: string; ride_number: string } | null;
  created_at: string;
};

export type Thread = {
  id: string;
  personId: string;
  key: string;
  type: string;
  subject: string;
  status: 'open' | 'closed' | 'resolved';
  priority: string;
  relatedRideId: string | null;
  createdAt: string;
  messages: Message[];
  /** What the passenger has sent, by the intent that it came with. */
  intents: Map<string, Message>;
};

type ThreadStart = Pick<Thread, 'key' | 'type' | 'subject'> & Partial<Pick<Thread, 'priority' | 'relatedRideId'>>;

const create = (): Thread[] => [];

export const threadsOf = (world: World, personId: string): Thread[] =>
  world.part(create).filter((thread) => thread.personId === personId);

export const isRideCheck = ({ key }: Thread): boolean => key.startsWith('ride:');

export const isPilotThread = ({ key }: Thread): boolean => key.startsWith('pilot:');

export const rideNumberOf = (rideId: string): string => rideId.slice(0, 8).toUpperCase();

/** The thread in the request's path, when it is the sender's. */
export function requestedThread(world: World, request: FastifyRequest): Thread {
  // Another person's thread and an id that doesn't exist give the same 404, because the search
  // covers the sender's threads alone.
  const { thread: id } = request.params as { thread: string };
  const thread = threadsOf(world, passengerOf(world, request).id).find((held) => held.id === id);
  if (!thread) throw new Refusal(404, 'thread_not_found');
  return thread;
}

/**
 * `more` is spread last, so it overrides the defaults, even `related_ride_id`, which otherwise
 * comes from the thread.
 */
export function addMessage(world: World, thread: Thread, role: string, body: string, more?: Partial<Message>): Message {
  const message: Message = {
    id: world.random.uuid(),
    sender_role: role,
    body,
    message_kind: 'message',
    read_at: null,
    attachment_url: null,
    related_ride_id: thread.relatedRideId,
    pilot_context: null,
    created_at: world.clock.iso(),
    ...more,
  };
  thread.messages.push(message);
  return message;
}

/** Adds a message, in the thread with that key or in a new one. A thread that had ended opens again. */
export function writeToInbox(world: World, person: Person, start: ThreadStart, role: string, body: string): Thread {
  // A key is looked up within one person's threads, so two people can each have a thread under the
  // same key.
  let thread = threadsOf(world, person.id).find(({ key }) => key === start.key);
  if (!thread) {
    thread = {
      priority: 'normal',
      relatedRideId: null,
      ...start,
      id: world.random.uuid(),
      personId: person.id,
      status: 'open',
      createdAt: world.clock.iso(),
      messages: [],
      intents: new Map(),
    };
    world.part(create).push(thread);
  }
  // Set for a found thread as well as a new one; this is what opens an ended thread again.
  thread.status = 'open';
  addMessage(world, thread, role, body);
  return thread;
}

export type PassengerWriting = { body?: unknown; related_ride_id?: unknown; client_intent_id?: unknown };

/**
 * What comes again under the same intent is the message that is already there. A ride check that is over takes no more
 * answers; any other thread opens again.
 */
export function takePassengerMessage(
  world: World,
  thread: Thread,
  { body, related_ride_id: rideId, client_intent_id: intent }: PassengerWriting,
  keepPicture?: () => string,
): Message {
  // This comes before every check, so a repeated request gets its first message back even if the
  // ride check has closed since then.
  const sent = typeof intent === 'string' && thread.intents.get(intent);
  if (sent) return sent;
  const text = String(body ?? '').trim();
  // A picture may come without text, so a blank body is refused only when there is no picture to
  // keep.
  if (!text && !keepPicture) throw new Refusal(422, 'message_required');
  if (isPilotThread(thread) && !intent) throw new Refusal(422, 'client_intent_id_required');
  if (isRideCheck(thread) && thread.status !== 'open') throw new Refusal(409, 'thread_closed');
  thread.status = 'open';
  // The picture is stored here, after the refusals and the intent lookup, so a refused or repeated
  // request leaves no picture behind. A ride id in the request replaces the thread's own on this
  // message alone.
  const message = addMessage(world, thread, 'passenger', text, {
    attachment_url: keepPicture?.() ?? null,
    ...(typeof rideId === 'string' && {
      related_ride_id: rideId,
      pilot_context: { related_ride_id: rideId, ride_number: rideNumberOf(rideId) },
    }),
  });
  // Remembered only once the message is in the thread, so an attempt that was refused can be sent
  // again under the same intent.
  if (typeof intent === 'string') thread.intents.set(intent, message);
  return message;
}

export function threadRecord(thread: Thread) {
  // An empty thread has no last message, so its `updated_at` falls back to the time of its
  // creation.
  const last = thread.messages.at(-1);
  return {
    id: thread.id,
    thread_key: thread.key,
    thread_type: thread.type,
    subject: thread.subject,
    status: thread.status,
    priority: thread.priority,
    related_ride_id: thread.relatedRideId,
    unread_count: thread.messages.filter(({ sender_role, read_at }) => sender_role !== 'passenger' && !read_at).length,
    last_message: last ?? null,
    created_at: thread.createdAt,
    updated_at: last?.created_at ?? thread.createdAt,
  };
}
