import multipart from '@fastify/multipart';
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../accounts/sessions';
import { type Picture, readPhotoForm } from '../photo_forms';
import { Refusal } from '../refusal';
import type { World } from '../world';

export type PhotoMessage = {
  id: string;
  sender_role: 'passenger';
  body: string;
  message_kind: 'message';
  read_at: null;
  attachment_url: string;
  related_ride_id: string | null;
  created_at: string;
};

const createPictures = () => new Map<string, Picture>();
const createPhotoMessages = () => new Map<string, PhotoMessage[]>();
const createIntents = () => new Map<string, PhotoMessage>();

/** The photos that passengers sent into their threads, by person and thread. */
export const photoMessages = (world: World, personId: string, threadId: string): PhotoMessage[] => {
  const all = world.part(createPhotoMessages);
  const name = `${personId} ${threadId}`;
  const held = all.get(name) ?? [];
  all.set(name, held);
  return held;
};

export function registerUploads(app: FastifyInstance, world: World): void {
  app.register(async (scope) => {
    await scope.register(multipart, { limits: { fileSize: 20 * 1024 * 1024, files: 1 } });

    scope.post<{ Params: { thread: string } }>('/api/communication/my/inbox/:thread/attachments', async (request) => {
      const person = passengerOf(world, request);
      const { fields, file } = await readPhotoForm(request);
      const intents = world.part(createIntents);
      const intent = fields.client_intent_id && `${person.id} ${fields.client_intent_id}`;
      const sent = intent ? intents.get(intent) : undefined;
      if (sent) return sent;
      const message: PhotoMessage = {
        id: world.random.uuid(),
        sender_role: 'passenger',
        body: fields.body ?? '',
        message_kind: 'message',
        read_at: null,
        attachment_url: keep(world, file),
        related_ride_id: fields.related_ride_id ?? null,
        created_at: world.clock.iso(),
      };
      photoMessages(world, person.id, request.params.thread).push(message);
      if (intent) intents.set(intent, message);
      return message;
    });
  });

  app.get<{ Params: { name: string } }>('/uploads/:name', async ({ params }, reply) => {
    const picture = world.part(createPictures).get(params.name);
    if (!picture) throw new Refusal(404, 'picture_not_found');
    return reply.type(picture.type).send(picture.bytes);
  });
}

/** The address under which the picture can be read from then on. */
function keep(world: World, picture: Picture): string {
  const name = world.random.hex(32);
  world.part(createPictures).set(name, picture);
  return `/uploads/${name}`;
}
