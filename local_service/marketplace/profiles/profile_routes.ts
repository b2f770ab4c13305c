import type { FastifyInstance } from 'fastify';
import { passengerOf } from '../../accounts/sessions';
import type { World } from '../../world';
import { changes } from '../ground/changes';
import { requireRevision } from '../ground/revisions';

type Profile = { current_revision: number; data: Record<string, unknown> };

const create = () => new Map<string, Profile>();
/** By the person's id. */
export const profiles = (world: World): Map<string, Profile> => world.part(create);

export function registerProfiles(app: FastifyInstance, world: World): void {
  app.put<{ Body: Record<string, unknown> }>('/api/kelvo/onboarding/profile', async (request) => {
    const { id } = passengerOf(world, request);
    const { expected_revision, ...data } = request.body;
    const current = profiles(world).get(id)?.current_revision ?? 0;
    requireRevision(expected_revision, current);
    const revision = current + 1;
    profiles(world).set(id, { current_revision: revision, data });
    changes(world).wake(id, id, revision);
    return {
      user_id: id,
      revision,
      result_kind: 'IMMUTABLE_PROFILE_DRAFT_RECEIPT',
      account_credentials_changed: false,
      historical_order_changed: false,
    };
  });
}
