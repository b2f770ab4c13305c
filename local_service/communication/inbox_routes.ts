/*
 * Serves a passenger's inbox: listing threads, reading one, writing in it, closing it, and
 * starting one with a support report. The routes find the passenger or the thread first and leave
 * the storing of messages to the thread helpers. Ride checks live in the same inbox but differ in
 * two places: a reply may draw an agent's answer, and closing resolves them. The `support_answers`
 * operation plays the other side of the conversation.
 */
import type { FastifyInstance } from 'fastify';
import { requiredPerson } from '../accounts/people';
import { passengerOf } from '../accounts/sessions';
import { Refusal } from '../refusal';
import { rides } from '../rides/rides';
import type { World } from '../world';
import { answerInRideCheck, openRideCheck } from './ride_check';
import {
  addMessage,
  isRideCheck,
  type PassengerWriting,
  requestedThread,
  rideNumberOf,
  takePassengerMessage,
  threadRecord,
  threadsOf,
  writeToInbox,
} from './threads';

type Report = { subject?: unknown; body?: unknown; category?: unknown; emergency?: unknown; related_ride_id?: unknown };

const INBOX = '/api/communication/my/inbox';

export function registerInbox(app: FastifyInstance, world: World): void {
  app.get(INBOX, async (request) => {
    const threads = threadsOf(world, passengerOf(world, request).id).map(threadRecord);
    // Stamps are compared as text, newest first, which follows time as long as they share one ISO
    // format.
    return { threads: threads.sort((a, b) => b.updated_at.localeCompare(a.updated_at)) };
  });

  app.get(`${INBOX}/:thread`, async (request) => {
    const thread = requestedThread(world, request);
    // This answer still shows what was new; the next one doesn't.
    const messages = thread.messages.map((message) => ({ ...message }));
    for (const message of thread.messages) {
      // `??=` keeps the time of the first reading. The passenger's own messages are not marked by
      // their own visit.
      if (message.sender_role !== 'passenger') message.read_at ??= world.clock.iso();
    }
    return { thread: threadRecord(thread), messages };
  });

  app.get(`${INBOX}/:thread/pilot-rides`, async (request) => {
    // The thread is looked up but not used further: the answer is the passenger's ride history,
    // whichever thread was named.
    requestedThread(world, request);
    const own = rides(world).historyOf(passengerOf(world, request));
    return {
      rides: own.map(({ id, status, createdAt, updatedAt, pickup, destination }) => ({
        id,
        ride_number: rideNumberOf(id),
        status,
        created_at: createdAt,
        updated_at: updatedAt,
        from_address: pickup.address,
        to_address: destination.address,
      })),
    };
  });

  app.post<{ Body: PassengerWriting | undefined }>(`${INBOX}/:thread/messages`, async (request) => {
    const thread = requestedThread(world, request);
    const message = takePassengerMessage(world, thread, request.body ?? {});
    // Comes after the passenger's message is taken, and judges its body as stored rather than as
    // requested.
    if (isRideCheck(thread)) answerInRideCheck(world, thread, message.body);
    return message;
  });

  app.post(`${INBOX}/:thread/close`, async (request) => {
    const thread = requestedThread(world, request);
    thread.status = isRideCheck(thread) ? 'resolved' : 'closed';
    addMessage(world, thread, 'passenger', 'Closed by the passenger.', { message_kind: 'event' });
    return { thread: threadRecord(thread) };
  });

  app.post<{ Body: Report | undefined }>('/api/communication/support-reports', async (request) => {
    const person = passengerOf(world, request);
    const report = request.body ?? {};
    // Missing, null and blank values all end as an empty string and are refused below; a number
    // becomes its text.
    const [subject, body] = [String(report.subject ?? '').trim(), String(report.body ?? '').trim()];
    if (!subject || !body) throw new Refusal(422, 'subject_and_body_required');
    const ride = rides(world).get(String(report.related_ride_id));
    // Somebody else's ride gets the same 404 as one that does not exist, so the answer does not
    // reveal which ids are real.
    if (report.related_ride_id && ride?.personId !== person.id) throw new Refusal(404, 'ride_not_found');

    const isEmergency = report.emergency === true;
    // An emergency that names a ride becomes its SOS ride check, with the body as the passenger's
    // report. Without a ride it goes on below as an emergency thread of its own.
    if (isEmergency && ride) return { thread: threadRecord(openRideCheck(world, person, ride, 'sos', body)) };
    // The random key keeps two reports with the same subject apart.
    const start = {
      key: `support:${world.random.uuid()}`,
      type: isEmergency ? 'emergency' : 'support',
      priority: isEmergency ? 'emergency' : 'normal',
      subject,
      relatedRideId: ride?.id ?? null,
    };
    return { thread: threadRecord(writeToInbox(world, person, start, 'passenger', body)) };
  });

  world.operations.add(
    'support_answers',
    'Support answers in the open thread where a passenger wrote last, or starts one; `resolve` ends the thread',
    { phone: '+12695550100', text: 'Thank you, we are looking into it.', resolve: false },
    ({ phone, text = 'Thank you, we are looking into it.', resolve = false, attachment_url = null }) => {
      const person = requiredPerson(world, phone);
      // Pairs each passenger message in the open threads with its thread and sorts by time, so the
      // last entry leads to the thread where the passenger wrote most recently. With no such
      // message, the general support thread is used.
      const written = threadsOf(world, person.id)
        .filter(({ status }) => status === 'open')
        .flatMap((thread) => thread.messages.map((message) => ({ thread, ...message })))
        .filter(({ sender_role }) => sender_role === 'passenger')
        .sort((a, b) => a.created_at.localeCompare(b.created_at));
      const start = written.at(-1)?.thread ?? { key: 'support:general', type: 'support', subject: 'Support' };
      const thread = writeToInbox(world, person, start, 'admin', text);
      // The answer just written is the thread's last message, so the attachment is set there.
      Object.assign(thread.messages.at(-1) ?? {}, { attachment_url });
      if (resolve) thread.status = 'resolved';
      return threadRecord(thread);
    },
  );
}
