/*
 * Takes pictures that passengers attach to a thread and serves them again by name. The upload
 * route reads the form, then hands `takePassengerMessage` a callback that stores the picture and
 * returns its address. Both routes meet in one map in the world, keyed by the random name that
 * `keep` makes.
 */
import multipart from '@fastify/multipart';
import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../accounts/sessions';
import { type Picture, readPhotoForm } from '../photo_forms';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { isPilotThread, requestedThread, takePassengerMessage } from './threads';

/** A picture that is `onlyFor` one person is served to their session alone. */
type KeptPicture = Picture & { onlyFor?: string };

const createPictures = () => new Map<string, KeptPicture>();

export function registerUploads(app: FastifyInstance, world: World): void {
  app.register(async (scope) => {
    // Registered in a scope of its own, so multipart parsing and its limits, 20 MiB and one file,
    // apply to the route inside it alone.
    await scope.register(multipart, { limits: { fileSize: 20 * 1024 * 1024, files: 1 } });

    scope.post('/api/communication/my/inbox/:thread/attachments', async (request) => {
      const thread = requestedThread(world, request);
      const { fields, file } = await readPhotoForm(request);
      const picture = isPilotThread(thread) ? { ...file, onlyFor: thread.personId } : file;
      return takePassengerMessage(world, thread, fields, () => keep(world, picture));
    });
  });

  app.get<{ Params: { name: string } }>('/uploads/:name', async (request, reply) => {
    const picture = world.part(createPictures).get(request.params.name);
    // The session is asked for only when the picture belongs to one person; others are served
    // without one. A hidden picture answers like a missing one.
    const isHidden = picture?.onlyFor && picture.onlyFor !== passengerOf(world, request).id;
    if (!picture || isHidden) throw new Refusal(404, 'picture_not_found');
    return reply.type(picture.type).send(picture.bytes);
  });
}

/** The address under which the picture can be read from then on. */
function keep(world: World, picture: KeptPicture): string {
  const name = world.random.hex(32);
  world.part(createPictures).set(name, picture);
  return `/uploads/${name}`;
}
