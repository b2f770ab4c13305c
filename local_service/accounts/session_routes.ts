/*
 * Lets a phone trade its resume token for fresh credentials, sign out, and leave a token for push
 * messages. The routes check the form of what comes in and leave the rest to the session store. An
 * operation expires the access tokens given out so far while the sessions stay open, so phones
 * have to resume.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { sessionOf, sessions } from './sessions';

type ResumeBody = {
  installation_id: string;
  app_package: string;
  resume_token?: string;
  next_resume_token?: string;
};

export function registerMobileSession(app: FastifyInstance, world: World): void {
  app.post<{ Body: ResumeBody }>('/api/auth/mobile/session/resume', async ({ body }) => {
    // The phone chooses its next token itself, so it still knows the value when the reply gets
    // lost and can repeat the same request.
    const proposed = body.next_resume_token ?? '';
    if (!/^[0-9a-f]{64}$/.test(proposed)) throw new Refusal(422, 'next_resume_token_invalid');
    const session = sessions(world).resume(body, body.resume_token || null, proposed);
    return sessions(world).credentials(session);
  });

  app.delete('/api/auth/mobile/session', async (request) => {
    sessionOf(world, request).ended = true;
    return { ok: true };
  });

  app.post<{ Body: { expo_push_token?: string } }>('/api/auth/mobile/push-token', async (request) => {
    const token = String(request.body.expo_push_token ?? '').trim();
    if (!token) throw new Refusal(422, 'push_token_required');
    sessionOf(world, request).pushToken = token;
    return { ok: true };
  });

  world.operations.add('expire_tokens', 'Every access token given out so far counts as expired', {}, () =>
    sessions(world).expireAccessTokens(),
  );
}
