/*
 * Serves two things about a point: a picking permission that sellers switch under a revision
 * check, and a subscription summary worked out on request. Permissions live in a map made at
 * registration, while the card count comes from the shared offers.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { requireRevision } from '../../ground/revisions';
import { type Point, pointAccessOf } from '../businesses';
import { isListed, offersOf } from './offers';

const DAY_MS = 86_400_000;
const PICKING = '/api/kelvo/courier/businesses/:business/points/:point/picking-permission';

/** A point's subscription, and whether couriers may collect its goods. */
export function registerPointTerms(app: FastifyInstance, world: World): void {
  const permissions = new Map<string, { revision: number; allowed: boolean }>();
  // A point that nobody has set reads as revision 0 and not allowed, so the first PUT is checked
  // against 0 and stores 1.
  const permissionOf = ({ id, businessId }: Point) => ({
    business_id: businessId,
    point_id: id,
    ...(permissions.get(id) ?? { revision: 0, allowed: false }),
  });

  app.get(PICKING, async (request) => ({
    ...permissionOf(pointAccessOf(world, request, 'offers_manage').point),
    schema_ready: true,
  }));

  app.put(PICKING, async (request) => {
    const { point } = pointAccessOf(world, request, 'offers_manage');
    const { expected_revision, allowed } = fieldsOf(request.body);
    const { revision } = permissionOf(point);
    requireRevision(expected_revision, revision);
    // Nothing but a literal true allows picking; a missing value or the text "true" is stored as
    // false.
    permissions.set(point.id, { revision: revision + 1, allowed: allowed === true });
    return permissionOf(point);
  });

  app.get('/api/kelvo/businesses/:business/points/:point/subscription', async (request) => {
    const { business, point } = pointAccessOf(world, request, 'offers_manage');
    // Paused offers count as well, since isListed includes them.
    const cards = offersOf(world, business.id).filter((offer) => offer.pointId === point.id && isListed(offer));
    // Keeps the date part of the ISO text. The offsets are counted from the current clock, so the
    // period moves along with it: ten days back, twenty ahead, and seven more until grace_end.
    const day = (offset: number) => world.clock.iso(offset * DAY_MS).slice(0, 10);
    return {
      state: 'ACTIVE',
      current_published_card_count: cards.length,
      blockers: [],
      period: {
        period_start: day(-10),
        period_end: day(20),
        data: {
          amount: '50.00',
          currency: business.town.currency.code,
          tier: { minimum: 1, maximum: 50 },
          paid_through: day(20),
          grace_end: day(27),
        },
      },
    };
  });
}
