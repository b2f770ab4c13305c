import { isDeepStrictEqual } from 'node:util';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';

const ROOT = '/api/kelvo';

type Question = { operation_key: string; method: string; operation_path: string; body?: unknown };
/** `ids` are those of the write's path, under the names of its route: a readback repeats them. */
type Write = { request: unknown[]; ids: unknown; applied?: { result: unknown } };

/** The readbacks of the pages that there are; all of them take and give the same. */
const READBACKS = [
  '/work-offers',
  '/protocol/seller-pickups/:portion_id/:role/:work_id',
  '/assignments/:assignment_id/pickup',
  '/zemra/tasks/:zemra_task_id/sourcing',
  '/protocol',
  '/zemra',
  '/orders/:order_id/buyer-pickup/:task_id',
];

/** A business's drafted records, with the name of their id. */
const DRAFTS: Record<string, string> = {
  'market-place-requests': 'request_id',
  'profile-drafts': 'draft_id',
  'market-participations': 'participation_id',
};

/** Their readbacks name the record even when the write never arrived. */
function draftIds(path: string) {
  const [, , business_id, folder = '', id] = path.split('/');
  return DRAFTS[folder] ? { business_id, [DRAFTS[folder]]: id } : {};
}

/** Keeps what became of every keyed write of the marketplace, and tells it to the one who sent it. */
export function registerReadbacks(app: FastifyInstance, world: World): void {
  const writes = new Map<string, Write>();
  const working = new WeakMap<FastifyRequest, { name: string; write: Write }>();

  app.addHook('preHandler', async (request) => {
    const key = request.headers['idempotency-key'];
    if (typeof key !== 'string' || !request.url.startsWith(`${ROOT}/`)) return;
    const name = `${passengerOf(world, request).id} ${key}`;
    if (writes.has(name)) throw new Refusal(409, { code: 'idempotency_key_reuse_conflict' });
    const write = { request: [request.method, request.url.slice(ROOT.length), request.body], ids: request.params };
    writes.set(name, write);
    working.set(request, { name, write });
  });

  app.addHook('onSend', async (request, reply, payload) => {
    const work = working.get(request);
    if (!work) return;
    if (reply.statusCode < 300) work.write.applied = { result: JSON.parse(String(payload || 'null')) };
    else writes.delete(work.name);
  });

  for (const folder of [...READBACKS, ...Object.keys(DRAFTS).map((name) => `/businesses/:business/${name}`)]) {
    app.post<{ Body: Question }>(`${ROOT}${folder}/operations/readback`, async (request) => {
      const actor = passengerOf(world, request).id;
      const { operation_key, method, operation_path, body } = request.body;
      const write = writes.get(`${actor} ${operation_key}`);
      const echo = {
        ...Object(write?.ids ?? request.params),
        ...draftIds(operation_path),
        actor_user_id: actor,
        operation_key,
        operation_path,
        mutation_replayed: false,
        server_time: world.clock.iso(),
      };
      if (!write)
        return {
          ...echo,
          state: 'UNKNOWN_NOT_FOUND',
          original_absence_verified: true,
          original_retry_authorized: true,
        };
      if (!write.applied) return { ...echo, state: 'IN_PROGRESS' };
      const isSame = isDeepStrictEqual(write.request, [method, operation_path, body]);
      return { ...echo, state: 'COMPLETED', original_request_hash_verified: isSame, result: write.applied.result };
    });
  }
}
