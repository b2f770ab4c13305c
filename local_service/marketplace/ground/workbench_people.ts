import type { FastifyInstance } from 'fastify';
import { WORKBENCH_PASSWORD, WORKBENCH_PEOPLE, type WorkbenchPerson } from '../../../e2e/workbench/people';
import { people } from '../../accounts/people';
import type { World } from '../../world';
import { idOf } from '../goods/products';

export const workbenchPersonId = (name: WorkbenchPerson): string => idOf('person', name);

export function registerWorkbenchPeople(_app: FastifyInstance, world: World): void {
  for (const [name, person] of Object.entries(WORKBENCH_PEOPLE)) {
    people(world).add({ ...person, id: workbenchPersonId(name as WorkbenchPerson), password: WORKBENCH_PASSWORD });
  }
}
