import type { FastifyInstance, FastifyRequest } from 'fastify';
import { Refusal } from './refusal';
import { sha256 } from './sha256';

type Answer = { body: string; status: number; type: string | undefined; payload: unknown };
type Held = { body: string; answer: Promise<Answer | null>; settle: (answer: Answer | null) => void };

/**
 * A request that carries an "Idempotency-Key" is applied once. The same key and body get the first answer again, also
 * while the first is still being worked on; another body under the key is refused. A failure is not kept, so that the
 * request can be tried again.
 */
export function keepAnswersByKey(app: FastifyInstance): void {
  const answers = new Map<string, Held>();
  const working = new WeakMap<FastifyRequest, { name: string; held: Held }>();

  app.addHook('preHandler', async (request, reply) => {
    const key = request.headers['idempotency-key'];
    if (typeof key !== 'string' || request.method === 'GET') return;
    const name = [request.headers.authorization && sender(request), request.method, request.url, key].join(' ');
    const body = sha256(JSON.stringify(request.body ?? null));
    for (let held = answers.get(name); held; held = answers.get(name)) {
      if (held.body !== body) throw new Refusal(409, { code: 'IDEMPOTENCY_KEY_REUSED' });
      const answer = await held.answer;
      if (!answer) continue;
      if (answer.type) reply.type(answer.type);
      return reply.code(answer.status).send(answer.payload);
    }
    const held = newHeld(body);
    answers.set(name, held);
    working.set(request, { name, held });
  });

  app.addHook('onSend', async (request, reply, payload) => {
    const work = working.get(request);
    if (!work) return;
    working.delete(request);
    const kept = reply.statusCode < 300;
    if (!kept) answers.delete(work.name);
    const type = reply.getHeader('content-type');
    work.held.settle(
      kept ? { body: work.held.body, status: reply.statusCode, type: type ? String(type) : undefined, payload } : null,
    );
  });
}

function newHeld(body: string): Held {
  let settle: Held['settle'] = () => {};
  const answer = new Promise<Answer | null>((resolve) => {
    settle = resolve;
  });
  return { body, answer, settle };
}

/** Who asks, whichever of their tokens they hold at the moment. */
function sender(request: FastifyRequest): string {
  const claims = request.headers.authorization?.split('.')[1];
  if (!claims) return '';
  try {
    return String(JSON.parse(Buffer.from(claims, 'base64url').toString()).sub);
  } catch {
    return '';
  }
}
