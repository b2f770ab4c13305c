/*
 * Reads communication threads from the server and sends messages, actions, photos and support
 * reports to it. The reading calls pass their reply through `readReply` with a lenient schema and
 * an error code of their own. Calls that send a message or a report parse the reply with
 * `safeParse` instead, so an unreadable answer gives null and doesn't make something already sent
 * look failed. Photos go through `uploadPhoto`, which hands back status and text, so success and
 * failure are told apart here.
 */
import { z } from 'zod';

import { fieldsOf, readJson } from '../../toolkit/lenient_values';
import { api } from '../core_client';
import { readReply, serverFigure, serverText } from '../reply';
import { type LocalPhoto, uploadPhoto } from './uploads';

/**
 * Unknown fields are kept. A malformed `last_message` becomes null and doesn't cost the thread its
 * place in the inbox.
 */
const thread = z.looseObject({
  id: serverText,
  thread_key: serverText,
  thread_type: serverText,
  subject: serverText,
  status: serverText,
  priority: serverText,
  unread_count: serverFigure,
  related_ride_id: serverText,
  last_message: z.looseObject({ id: serverText, sender_role: serverText, body: serverText }).nullish().catch(null),
  created_at: serverText,
  updated_at: serverText,
});

const message = z.looseObject({
  id: serverText,
  sender_role: serverText,
  body: serverText,
  message_kind: serverText,
  read_at: serverText,
  attachment_url: serverText,
  pilot_context: z.looseObject({ related_ride_id: serverText, ride_number: serverText }).nullish().catch(null),
  created_at: serverText,
});

const pilotRide = z.looseObject({
  id: serverText,
  ride_number: serverText,
  status: serverText,
  created_at: serverText,
  updated_at: serverText,
  from_address: serverText,
  to_address: serverText,
});

export type CommunicationThread = z.infer<typeof thread>;
export type CommunicationThreadMessage = z.infer<typeof message>;
export type CommunicationPilotRide = z.infer<typeof pilotRide>;

/**
 * The fallback covers the list as a whole: a missing list, or one with an entry that isn't an
 * object, reads as empty. A reply that is no object itself still fails the schema.
 */
const inbox = z.looseObject({ threads: z.array(thread).catch([]) });
/**
 * The two parts fall back separately, so messages survive an unreadable thread and the other way
 * round.
 */
const openThread = z.looseObject({ thread: thread.nullish().catch(null), messages: z.array(message).catch([]) });
const pilotRides = z.object({ rides: z.array(pilotRide).catch([]) });

const inboxPath = '/communication/my/inbox';
/**
 * Encoding keeps an id within one path segment: 'a/b' becomes 'a%2Fb'.
 */
const threadPath = (threadId: string) => `${inboxPath}/${encodeURIComponent(threadId)}`;

/** A message that went out counts as sent also when the answer doesn't repeat it. */
const sentMessage = (reply: unknown): CommunicationThreadMessage | null => message.safeParse(reply).data ?? null;

export const communicationAPI = {
  async getInbox(): Promise<z.infer<typeof inbox>> {
    return readReply(inbox, (await api.get(inboxPath)).data, 'communication_inbox_invalid');
  },

  async getThread(threadId: string): Promise<z.infer<typeof openThread>> {
    return readReply(openThread, (await api.get(threadPath(threadId))).data, 'communication_thread_invalid');
  },

  async getPilotRides(threadId: string): Promise<CommunicationPilotRide[]> {
    const { data } = await api.get(`${threadPath(threadId)}/pilot-rides`);
    return readReply(pilotRides, data, 'communication_pilot_rides_invalid').rides;
  },

  async sendThreadMessage(threadId: string, body: object): Promise<CommunicationThreadMessage | null> {
    return sentMessage((await api.post(`${threadPath(threadId)}/messages`, body)).data);
  },

  async closeThread(threadId: string): Promise<unknown> {
    return (await api.post(`${threadPath(threadId)}/close`)).data;
  },

  async sendRideCheckAction(threadId: string, action: string): Promise<unknown> {
    return (await api.post(`${threadPath(threadId)}/ride-check-action`, { action })).data;
  },

  async uploadThreadImage(
    threadId: string,
    image: LocalPhoto & { body?: string; relatedRideId?: string | null; clientIntentId?: string | null },
  ): Promise<CommunicationThreadMessage | null> {
    const { relatedRideId, clientIntentId } = image;
    // An empty name is replaced too, because of `||`, while an empty body is kept, because `??`
    // replaces only null and undefined. Ride and intent ids that are null or empty are left out of
    // the form altogether.
    const reply = await uploadPhoto(`${threadPath(threadId)}/attachments`, {
      photo: { ...image, name: image.name || 'sos-photo.jpg' },
      fields: {
        body: image.body ?? 'Photo attached.',
        ...(relatedRideId ? { related_ride_id: relatedRideId } : {}),
        ...(clientIntentId ? { client_intent_id: clientIntentId } : {}),
      },
      // An upload with an intent is tried again under the same id, so it may give up early.
      silenceMs: clientIntentId ? 30_000 : undefined,
    });
    // When the text yields nothing, an empty record stands in, so the error below still carries an
    // object as its data.
    const data = readJson(reply.text) ?? {};
    if (reply.status >= 200 && reply.status <= 299) return sentMessage(data);
    // Only a text becomes the error message. A structured `detail` gives 'Upload failed', and the
    // caller finds the whole of it under `response.data`.
    const detail = fieldsOf(data).detail;
    throw Object.assign(new Error(typeof detail === 'string' ? detail : 'Upload failed'), {
      response: { status: reply.status, data },
    });
  },

  /** The id of the thread that the report opened, which is also its case number; null when the reply names none. */
  async createSupportReport(report: object): Promise<string | null> {
    const { data } = await api.post('/communication/support-reports', report);
    // An empty id becomes null as well, so a caller never takes '' for a case number.
    return openThread.safeParse(data).data?.thread?.id || null;
  },
};
