/*
 * Lists the shoppers of a point's venue as candidates and records which of them a seller prefers.
 * The marks live in a map created at registration, so they start empty each time, and both routes
 * read them laid over the venue's shoppers.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf } from '../../../src/toolkit/lenient_values';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { shoppersOf } from '../goods/venues';
import { requireRevision } from '../ground/revisions';
import { missing, paramOf } from '../order_life/requests';
import { type Point, pointAccessOf } from './businesses';

const PATH = '/api/kelvo/businesses/:business/points/:point/preferred-zemra';

export function registerPreferredShoppers(app: FastifyInstance, world: World): void {
  /** By point and shopper. */
  const relations = new Map<string, { preferred: boolean; preference_revision: number }>();

  // A shopper without a mark counts as not preferred at revision 0, the number the first change is
  // checked against.
  const candidatesAt = (point: Point) =>
    shoppersOf(point.venue).map(({ id, public_name, available }) => ({
      id,
      driver_id: id,
      public_name,
      available,
      ...(relations.get(`${point.id} ${id}`) ?? { preferred: false, preference_revision: 0 }),
    }));

  app.get<{ Querystring: { limit?: string; offset?: string } }>(PATH, async (request) => {
    const { business, point } = pointAccessOf(world, request, 'fulfillment_manage');
    const all = candidatesAt(point);
    const offset = Number(request.query.offset ?? 0);
    // With 45 shoppers and the default limit, next_offset is 20, then 40, then null, as 60 passes
    // the end.
    const end = offset + Number(request.query.limit ?? 20);
    // The preferences ignore paging and include shoppers set back to false, since their revision
    // is above 0.
    return {
      business_id: business.id,
      point_id: point.id,
      dispatch_effect: 'NONE',
      candidates: all.slice(offset, end),
      preferences: all.filter(({ preference_revision }) => preference_revision > 0),
      next_offset: end < all.length ? end : null,
    };
  });

  app.put(`${PATH}/:driver`, async (request) => {
    const { point } = pointAccessOf(world, request, 'fulfillment_manage');
    const { expected_revision, preferred } = fieldsOf(request.body);
    const shopper = candidatesAt(point).find(({ id }) => id === paramOf(request, 'driver'));
    if (!shopper) throw missing('ZEMRA_NOT_FOUND');
    // Demands a real boolean, so a left-out value is not taken as false.
    if (typeof preferred !== 'boolean') throw new Refusal(422, { code: 'PREFERENCE_REQUIRED' });
    requireRevision(expected_revision, shopper.preference_revision);
    const relation = { preferred, preference_revision: shopper.preference_revision + 1 };
    relations.set(`${point.id} ${shopper.id}`, relation);
    return { ...relation, dispatch_effect: 'NONE' };
  });
}
