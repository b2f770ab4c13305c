/*
 * Lets a seller set, for one point, who receives payments and which ways of payment are offered,
 * and adds the operation that reviews the latter. The two are tied through the point's facts:
 * phone transfer can be declared only once receiving instructions exist. Each has its own
 * revision, counted from 0 while nothing is saved. A declaration takes effect only on approval,
 * when it is copied to confirmed, from which the venue workspace reads.
 */
import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { requireRevision } from '../../ground/revisions';
import { conflict } from '../../order_life/requests';
import { pointAccessOf } from '../businesses';
import {
  allPointFacts,
  awaiting,
  factsOf,
  formOf,
  instructionIdOf,
  REVIEW_EXAMPLE,
  reviewOf,
  setupChanged,
} from './point_facts';

const POINT = '/api/kelvo/businesses/:business/points/:point';

/**
 * One character other than white space is enough: '   ' fails, while ' a ' passes and is stored
 * with its spaces.
 */
const filled = z.string().regex(/\S/);
const receivingForm = z.object({ recipient_label: filled, receiving_identifier: filled, currency: z.string() });
const declarationForm = z.object({
  cash_at_pickup: z.boolean(),
  phone_transfer: z.boolean(),
  external_pos: z.boolean(),
});

export function registerPointPayments(app: FastifyInstance, world: World): void {
  app.get(`${POINT}/receiving-instructions`, async (request) => {
    const { point } = pointAccessOf(world, request, 'payments_manage');
    const { receiving } = factsOf(world, point);
    return receiving ? { id: instructionIdOf(point), current_revision: receiving.revision, data: receiving } : null;
  });

  app.put(`${POINT}/receiving-instructions`, async (request) => {
    const { point } = pointAccessOf(world, request, 'payments_manage');
    const facts = factsOf(world, point);
    // The first save is checked against 0 and stores revision 1, the second against 1 and stores
    // 2.
    const before = facts.receiving?.revision ?? 0;
    requireRevision(fieldsOf(request.body).expected_revision, before);
    const recipient = formOf(receivingForm, request, 'CURRENT_PAYMENT_RECIPIENT_REQUIRED');
    if (recipient.currency !== point.venue.town.currency.code) throw conflict('RECEIVING_CURRENCY_MISMATCH');
    // Raising the revision also outdates the onboarding: a PAYMENT step saved with
    // instruction_revision 1 reads MISSING once this becomes 2, until it is saved again.
    facts.receiving = { ...recipient, revision: before + 1 };
    setupChanged(world, point.businessId);
    return { instruction_id: instructionIdOf(point), revision: before + 1 };
  });

  app.get(`${POINT}/payment-capabilities`, async (request) => {
    const { point } = pointAccessOf(world, request, 'payments_manage');
    const { declaration } = factsOf(world, point);
    return {
      current: declaration && {
        business_id: point.businessId,
        trading_point_id: point.id,
        venue_id: point.venue.id,
        current_revision: declaration.revision,
        data: { ...declaration.declared, review: declaration.review ?? { decision: 'NEEDS_REVIEW' } },
      },
      policy: { data: { enabled: true } },
    };
  });

  app.put(`${POINT}/payment-capabilities`, async (request) => {
    const { point } = pointAccessOf(world, request, 'payments_manage');
    const facts = factsOf(world, point);
    const before = facts.declaration?.revision ?? 0;
    requireRevision(fieldsOf(request.body).expected_revision, before);
    const declared = formOf(declarationForm, request, 'PAYMENT_CAPABILITY_INVALID');
    if (declared.phone_transfer && !facts.receiving) throw conflict('CURRENT_PAYMENT_RECIPIENT_REQUIRED');
    // The new object carries no review, which puts the declaration back among those awaiting one.
    // The confirmed set stays as it was meanwhile.
    facts.declaration = { revision: before + 1, declared };
    setupChanged(world, point.businessId);
    return { revision: before + 1 };
  });

  world.operations.add(
    'payment_declaration_review',
    'Approves or rejects the ways of payment that a seller has declared for a point',
    REVIEW_EXAMPLE,
    (input) => {
      // Takes the first unreviewed declaration in the order in which the points' records were
      // created, not in the order of declaring.
      const facts = awaiting(allPointFacts(world).find(({ declaration }) => declaration && !declaration.review));
      // The search above has already found a declaration; this call narrows the type so that it
      // can be written to.
      const declaration = awaiting(facts.declaration);
      declaration.review = reviewOf(input);
      // A rejection leaves confirmed alone, so the set approved earlier keeps being shown.
      if (declaration.review.decision === 'APPROVED') facts.confirmed = declaration.declared;
      setupChanged(world, facts.point.businessId);
      return declaration.review;
    },
  );
}
