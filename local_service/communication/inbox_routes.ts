import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Person, requiredPerson } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { welcomeGiftLetter } from '../payments/bonus';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { photoMessages } from './upload_routes';

type Message = {
  id: string;
  sender_role: string;
  body: string;
  message_kind: string;
  read_at: string | null;
  attachment_url: string | null;
  related_ride_id: string | null;
  created_at: string;
};

export type Thread = {
  id: string;
  personId: string;
  key: string;
  type: string;
  subject: string;
  status: 'open' | 'closed';
  priority: string;
  relatedRideId: string | null;
  createdAt: string;
  messages: Message[];
};

const create = (): Thread[] => [];

type ThreadStart = Pick<Thread, 'key' | 'type' | 'subject'> & Partial<Pick<Thread, 'priority' | 'relatedRideId'>>;

/** Adds a message, in the thread with that key or in a new one. */
export function writeToInbox(world: World, person: Person, start: ThreadStart, role: string, body: string): Thread {
  const threads = world.part(create);
  let thread = threads.find(({ personId, key }) => personId === person.id && key === start.key);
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
    };
    threads.push(thread);
  }
  thread.messages.push({
    id: world.random.uuid(),
    sender_role: role,
    body,
    message_kind: 'message',
    read_at: null,
    attachment_url: null,
    related_ride_id: thread.relatedRideId,
    created_at: world.clock.iso(),
  });
  return thread;
}

/** The messages of a thread with the photos among them, oldest first. */
function messagesOf(world: World, thread: Thread): Message[] {
  const photos = photoMessages(world, thread.personId, thread.id);
  return [...thread.messages, ...photos].sort((a, b) => a.created_at.localeCompare(b.created_at));
}

function threadRecord(world: World, thread: Thread) {
  const messages = messagesOf(world, thread);
  return {
    id: thread.id,
    thread_key: thread.key,
    thread_type: thread.type,
    subject: thread.subject,
    status: thread.status,
    priority: thread.priority,
    related_ride_id: thread.relatedRideId,
    unread_count: messages.filter(({ sender_role, read_at }) => sender_role !== 'passenger' && !read_at).length,
    last_message: messages.at(-1) ?? null,
    created_at: thread.createdAt,
    updated_at: messages.at(-1)?.created_at ?? thread.createdAt,
  };
}

type OfThread = { Params: { thread: string } };

export function registerInbox(app: FastifyInstance, world: World): void {
  const threads = world.part(create);
  const threadOf = (request: FastifyRequest): Thread => {
    const person = passengerOf(world, request);
    const { thread: id } = request.params as OfThread['Params'];
    const thread = threads.find((held) => held.id === id && held.personId === person.id);
    if (!thread) throw new Refusal(404, 'thread_not_found');
    return thread;
  };

  app.get('/api/communication/my/inbox', async (request) => {
    const person = passengerOf(world, request);
    const own = threads.filter(({ personId }) => personId === person.id).map((thread) => threadRecord(world, thread));
    return { threads: own.sort((a, b) => b.updated_at.localeCompare(a.updated_at)) };
  });

  app.get<OfThread>('/api/communication/my/inbox/:thread', async (request) => {
    const thread = threadOf(request);
    for (const message of thread.messages) {
      if (message.sender_role !== 'passenger') message.read_at ??= world.clock.iso();
    }
    return { thread: threadRecord(world, thread), messages: messagesOf(world, thread) };
  });

  app.post<OfThread & { Body: { body?: string } }>('/api/communication/my/inbox/:thread/messages', async (request) => {
    const thread = threadOf(request);
    const body = String(request.body?.body ?? '').trim();
    if (!body) throw new Refusal(422, 'message_required');
    if (thread.status === 'closed') throw new Refusal(409, 'thread_closed');
    const person = passengerOf(world, request);
    return writeToInbox(world, person, thread, 'passenger', body).messages.at(-1);
  });

  app.post<OfThread>('/api/communication/my/inbox/:thread/close', async (request) => {
    const thread = threadOf(request);
    thread.status = 'closed';
    return { thread: threadRecord(world, thread) };
  });

  world.operations.add(
    'notice',
    `An agent writes into a passenger's inbox: ${Object.keys(NOTICES).join(', ')}; or a text of your own`,
    { phone: '+12695550100', notice: 'welcome_bonus' },
    ({ phone, notice = 'welcome_bonus', ...own }) => {
      const person = requiredPerson(world, phone);
      const letter = notice === 'welcome_bonus' && { body: welcomeGiftLetter(world, person) };
      const { subject, body } = { ...NOTICES[notice], ...letter, ...own };
      if (!subject || !body) throw new Refusal(422, `There is no notice "${notice}".`);
      const agent = subject.startsWith('Finance') ? 'finance' : 'onboarding';
      const start = { key: `${agent}:${subject}`, type: agent, subject };
      return threadRecord(world, writeToInbox(world, person, start, 'agent', body));
    },
  );
}

const VERIFIED = `Onboarding Agent: Your passenger verification is complete. Passport/ID and selfie were approved.

Congratulations, your account is now verified. You can now use the full passenger experience:
- trusted passenger profile for drivers
- smoother matching with verified account status
- access to eligible XL and Premium ride types
- reservations up to 7 days ahead
- ride stops and destination changes when available
- SOS Ride Check support during active rides
- in-ride messaging with your driver
- welcome Bonus and eligible loyalty rewards

Thank you for completing verification.`;

const NOTICES: Record<string, { subject: string; body?: string }> = {
  welcome_bonus: { subject: 'Finance Agent - Welcome Bonus' },
  referral_bonus: {
    subject: 'Finance Agent - Referral Bonus',
    body: 'Finance Agent: Congratulations! Your invited passenger finished verification. 10 Bonus was added to your Bonus Wallet as a referral reward.',
  },
  finance: {
    subject: 'Finance Agent - Bonus added',
    body: 'Finance Agent: 12,50 Bonus was added to your Bonus Wallet. You can use eligible Bonus toward rides and follow your balance in Wallet.',
  },
  documents: {
    subject: 'Onboarding Agent - Document update',
    body: 'Onboarding Agent: Please upload a clear replacement from the Documents screen.',
  },
  verified: { subject: 'Onboarding Agent - Passenger verification complete', body: VERIFIED },
};
