import type { FastifyInstance } from 'fastify';
import type { World } from '../world';
import { registerChanges } from './ground/changes';
import { registerReadbacks } from './ground/readbacks';
import { registerProfiles } from './profiles/profile_routes';

/** Each answers for one subject, under the full paths that the app calls: "/api/kelvo/…". */
const SUBJECTS: Array<(app: FastifyInstance, world: World) => void> = [
  // First: it keeps the answers of all that follow.
  registerReadbacks,
  registerChanges,
  registerProfiles,
];

export function registerMarketplace(app: FastifyInstance, world: World): void {
  for (const register of SUBJECTS) register(app, world);
}
