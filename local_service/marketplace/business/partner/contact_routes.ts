/*
 * Lets a seller offer a work contact for a point, backed by photos of that point, and lets an
 * operation decide on it. A PUT checks revisions, form, proved phone and photos in that order,
 * then stores the contact among the point's facts. Until a review is set, the GET route reports
 * PENDING_REVIEW.
 */
import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { requireRevision } from '../../ground/revisions';
import { conflict } from '../../order_life/requests';
import { isPhoneProved, profiles, ROOT } from '../../profiles/profiles';
import { businesses, type Point, pointAccessOf } from '../businesses';
import { allPointFacts, awaiting, factsOf, formOf, REVIEW_EXAMPLE, reviewOf, setupChanged } from './point_facts';

const CONTACT = `${ROOT}/businesses/:business/points/:point/contact`;
/** Nothing here moves a point once it is there. */
const POINT_REVISION = 1;

/**
 * The phone flag must be true, so there is no other phone to store, and the GET route can answer
 * it as a constant. At least one photo is needed, and at most ten.
 */
const contactForm = z.object({
  use_personal_verified_phone: z.literal(true),
  address_plate_state: z.enum(['PRESENT', 'ABSENT_REQUIRES_REVIEW', 'NOT_APPLICABLE_MARKET']),
  evidence_ids: z.array(z.string()).min(1).max(10),
  reason: z.string().trim().min(1),
});

/** Whoever of the business took them. */
const photosOf = (world: World, point: Point) =>
  [...profiles(world)]
    .filter(([personId]) => businesses(world).grantOf(personId, point.businessId))
    .flatMap(([, { evidence }]) => evidence.filter(({ subject_id }) => subject_id === point.id))
    .map(({ thumbnail: _, ...photo }) => ({ ...photo, business_id: point.businessId }));

export function registerPointContacts(app: FastifyInstance, world: World): void {
  app.get(CONTACT, async (request) => {
    const { point } = pointAccessOf(world, request, 'business_manage');
    const { contact } = factsOf(world, point);
    return {
      point_revision: POINT_REVISION,
      market_kind: point.venue.kind,
      blockers: [],
      point_evidence: photosOf(world, point),
      contact: contact && {
        state: contact.review?.decision ?? 'PENDING_REVIEW',
        current_revision: contact.revision,
        data: { ...contact, use_personal_verified_phone: true },
      },
    };
  });

  app.put(CONTACT, async (request) => {
    const { person, point } = pointAccessOf(world, request, 'business_manage');
    const facts = factsOf(world, point);
    // No contact yet counts as revision 0, so the first save is checked against 0 and returns 1.
    const before = facts.contact?.revision ?? 0;
    requireRevision(fieldsOf(request.body).expected_revision, before);
    requireRevision(fieldsOf(request.body).point_revision, POINT_REVISION);
    const { address_plate_state, evidence_ids } = formOf(contactForm, request, 'POINT_CONTACT_INVALID');
    const profile = profiles(world).get(person.id);
    if (!profile || !isPhoneProved(profile)) throw conflict('VERIFIED_PHONE_REQUIRED');
    const known = photosOf(world, point).map(({ id }) => id);
    // Each photo must be of this very point and taken by someone with a grant in this business; a
    // single other id refuses the whole form.
    if (!evidence_ids.every((id) => known.includes(id))) throw conflict('POINT_EVIDENCE_REQUIRED');
    // Replaces the contact as a whole, so an earlier review goes with it and even an approved
    // contact waits for a decision again.
    facts.contact = { revision: before + 1, address_plate_state, evidence_ids };
    setupChanged(world, point.businessId);
    return { revision: before + 1 };
  });

  world.operations.add(
    'point_contact_review',
    'Approves or rejects the work contact that a seller has offered for a point',
    REVIEW_EXAMPLE,
    (input) => {
      // Picks the first point whose contact has no review, so running the operation again moves on
      // to the next one waiting.
      const facts = awaiting(allPointFacts(world).find(({ contact }) => contact && !contact.review));
      const contact = awaiting(facts.contact);
      // The decision doesn't raise the revision, so a seller's next save still expects the number
      // they last got.
      contact.review = reviewOf(input);
      setupChanged(world, facts.point.businessId);
      return contact.review;
    },
  );
}
