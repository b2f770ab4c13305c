/*
 * Signs the workbench's people up in the local service. Their ids are derived from their names in
 * WORKBENCH_PEOPLE, so other code can name a person without looking up the account.
 */
import type { FastifyInstance } from 'fastify';
import { people } from '../../accounts/people';
import type { World } from '../../world';
import { idOf } from '../goods/products';
import { WORKBENCH_PASSWORD, WORKBENCH_PEOPLE, type WorkbenchPerson } from './people';

export const workbenchPersonId = (name: WorkbenchPerson): string => idOf('person', name);

export function registerWorkbenchPeople(_app: FastifyInstance, world: World): void {
  for (const [name, person] of Object.entries(WORKBENCH_PEOPLE)) {
    people(world).add({ ...person, id: workbenchPersonId(name as WorkbenchPerson), password: WORKBENCH_PASSWORD });
  }
}
