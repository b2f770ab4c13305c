/*
 * Lists the payment disputes that concern the signed-in person: those of their own orders, and
 * those about a point whose payments they manage.
 */
import type { FastifyInstance } from 'fastify';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import { passengerOf } from '../../../accounts/sessions';
import type { World } from '../../../world';
import { businesses, grants } from '../../business/businesses';
import { type Dispute, type OrderLife, orderLives } from '../../order_life/life';
import { receivingPortion } from '../../order_life/money/disputes';

const PAGE_SIZE = 50;

/** The person looks after the money of the point that the transfer in question was meant for. */
export function receivesFor(world: World, personId: string, life: OrderLife, dispute: Dispute): boolean {
  const point = receivingPortion(life, dispute)?.point;
  const grant = point && businesses(world).grantOf(personId, point.businessId);
  // A grant without a `pointId` covers all points of its business, so the point is compared with
  // itself; a grant with one must name this very point.
  return !!grant && (grant.pointId ?? point.id) === point.id && grants(grant, 'payments_manage');
}

export function registerOwnPaymentCases(app: FastifyInstance, world: World): void {
  app.get('/api/kelvo/payment-recovery/own', async (request) => {
    const { id } = passengerOf(world, request);
    const { offset, order_id } = fieldsOf(request.query);
    const items = orderLives(world)
      .all()
      .filter((life) => !order_id || life.id === order_id)
      .flatMap((life) =>
        life.disputes
          .filter((dispute) => life.buyerId === id || receivesFor(world, id, life, dispute))
          .map((dispute) => ({ order_id: life.id, order_revision: life.revision, case_id: dispute.id })),
      )
      .slice(Number(offset) || 0);
    // `items` already starts at the offset. With 120 cases, offset 50 leaves 70, so 50 are sent
    // and `has_more` is true; offset 100 leaves 20 and it is false.
    return { items: items.slice(0, PAGE_SIZE), has_more: items.length > PAGE_SIZE };
  });
}
