/*
 * Shows a seller the workspace of one point's venue and takes proposed corrections to it. The
 * workspace lays published corrections over the directory's venue and adds the approved hours from
 * the onboarding draft and the confirmed ways of payment. A posted correction is only queued on
 * the point's facts; once venue_correction_review approves it, its facts are merged into
 * published, where the next read picks them up.
 */
import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { publicVenue } from '../../goods/venues';
import { requireRevision } from '../../ground/revisions';
import { type Access, type Point, pickupOf, pointAccessOf } from '../businesses';
import { onboardingOf } from './onboardings';
import { allPointFacts, awaiting, factsOf, formOf, REVIEW_EXAMPLE, reviewOf, setupChanged } from './point_facts';

const POINT = '/api/kelvo/businesses/:business/points/:point';

/**
 * Any single field will do. The revision numbers in the same body are stripped as unknown keys
 * before the count, so a body with nothing else is refused.
 */
const correctionForm = z
  .object({
    address: z.string().min(1),
    access_facts: z.string().min(1),
    pickup_instructions: z.string().min(1),
    physical_location: z.object({ latitude: z.number(), longitude: z.number() }),
  })
  .partial()
  .refine((facts) => Object.keys(facts).length > 0);

function workspaceWire(world: World, { business, grant, point }: Access & { point: Point }) {
  const { published, corrections, confirmed } = factsOf(world, point);
  const venue = publicVenue(world, point.venue);
  const { draft, reviews } = onboardingOf(world, business, venue.id);
  // Saving PICKUP_HOURS deletes its review, so the draft is used only as it was approved; after a
  // new save the hours disappear until the next approval.
  const agreed = reviews.PICKUP_HOURS?.decision === 'APPROVED' ? draft.PICKUP_HOURS : undefined;
  const methods = {
    CASH_AT_PICKUP: confirmed?.cash_at_pickup,
    PARTICIPANT_PHONE_TRANSFER: confirmed?.phone_transfer,
    EXTERNAL_POS_AT_VENUE: confirmed?.external_pos,
  };
  // Revisions add up from two sources: a directory revision of 3 with two approved corrections is
  // sent as 5. The pickup revision starts at 1 and rises only for approved corrections that carry
  // instructions.
  return {
    venue: {
      ...venue,
      revision: venue.revision + published.venueChanges,
      address: published.address ?? venue.address,
      venue_facts: {
        ...venue.venue_facts,
        physical_location: published.physical_location ?? venue.venue_facts.physical_location,
        fulfillment_hours: agreed?.use_venue_hours ? venue.venue_facts.operating_hours : agreed?.fulfillment_hours,
        access_facts: published.access_facts,
      },
    },
    point: { id: point.id },
    pickup: {
      ...pickupOf(point),
      instructions: published.pickup_instructions,
      current_revision: 1 + published.pickupChanges,
    },
    availability: venue.availability,
    public_payment_methods: Object.entries(methods).flatMap(([method, isOn]) => (isOn ? [{ method }] : [])),
    can_propose: grant.role === 'OWNER' || grant.permissions.includes('business_manage'),
    corrections: corrections.map(({ id, review }) => ({ id, decision: review?.decision, review })),
  };
}

export function registerVenueWorkspace(app: FastifyInstance, world: World): void {
  app.get(`${POINT}/venue-workspace`, async (request) =>
    workspaceWire(world, pointAccessOf(world, request, 'points_view')),
  );

  app.post(`${POINT}/venue-corrections`, async (request) => {
    const access = pointAccessOf(world, request, 'business_manage');
    // The expected revision has to be compared with the summed number that the client was shown,
    // not with the directory's own.
    const { venue, pickup } = workspaceWire(world, access);
    const body = fieldsOf(request.body);
    requireRevision(body.expected_venue_revision, venue.revision);
    const facts = formOf(correctionForm, request, 'VENUE_CORRECTION_FACTS_REQUIRED');
    // Corrections without pickup instructions may leave out expected_pickup_revision.
    if (facts.pickup_instructions) requireRevision(body.expected_pickup_revision, pickup.current_revision);
    const id = world.random.uuid();
    // Put in front because the list is kept newest first, which is how the review comes to take a
    // point's newest undecided correction.
    factsOf(world, access.point).corrections.unshift({ id, facts });
    setupChanged(world, access.business.id);
    return { id };
  });

  world.operations.add(
    'venue_correction_review',
    "Publishes or rejects a seller's newest correction of their venue",
    REVIEW_EXAMPLE,
    (input) => {
      const { point, published, corrections } = awaiting(
        allPointFacts(world).find((facts) => facts.corrections.some(({ review }) => !review)),
      );
      const correction = awaiting(corrections.find(({ review }) => !review));
      correction.review = reviewOf(input);
      if (correction.review.decision === 'APPROVED') {
        // A correction holds only the fields that were sent, so the other published facts keep
        // their values. This writes into the stored record itself, as destructuring copied just
        // the reference.
        Object.assign(published, correction.facts);
        published.venueChanges += 1;
        if (correction.facts.pickup_instructions) published.pickupChanges += 1;
      }
      setupChanged(world, point.businessId);
      return correction.review;
    },
  );
}
