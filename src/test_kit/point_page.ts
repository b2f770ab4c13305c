import { BAHOR } from '../../local_service/marketplace/business/businesses';
import { workbenchPersonId } from '../../local_service/marketplace/ground/workbench_people';
import type { LocalService } from '../../local_service/server';
import { setAccessToken } from '../core_api/core_client';
import { businessRecord, pointRecord } from '../marketplace/business/business_records';
import type { PointPageState } from '../marketplace/business/point_page/point_page';
import { customerKelvo } from '../marketplace/runtime/owner';
import { workbenchPerson } from './seller';

/** The inputs of a page of the owner's point, over real HTTP. `call` is the same person on another phone. */
export async function pointPageInputs(service: LocalService) {
  const { token, call } = await workbenchPerson(service, 'owner');
  setAccessToken(token);
  const { api, runtime, authGeneration } = customerKelvo();
  const actor = workbenchPersonId('owner');
  runtime.enter({ actor, authGeneration: authGeneration(), context: 'SELLER' });
  const business = businessRecord.parse(await api.business(BAHOR.id));
  const [point] = pointRecord.array().parse(await api.points(BAHOR.id));
  if (!point) throw new Error('The business has no point');
  return { api, actor, business, point, call };
}

/** Ends when the page has made the reads that it owed. */
export async function atRest(page: { get: () => PointPageState }): Promise<void> {
  while (page.get().reading || page.get().writing) await new Promise((done) => setTimeout(done, 5));
}
