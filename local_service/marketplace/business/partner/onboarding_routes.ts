/*
 * Serves a business's onboarding application for one venue over HTTP and adds an operation that
 * reviews it. Each route first goes through asked, which resolves access and fetches the stored
 * Onboarding record; the writes then change that record in place and wake the business's active
 * members. Saving a step, submitting and reviewing raise the revision, so a client has to send the
 * newest number with its next save or submit, while adding a document leaves it alone.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { z } from 'zod';
import { FIELD_STEPS, stepFields } from '../../../../src/marketplace/business/partner/partner_record';
import { fieldsOf } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import type { World } from '../../../world';
import { requireRevision } from '../../ground/revisions';
import { conflict, missing, paramOf } from '../../order_life/requests';
import { accessOf } from '../businesses';
import { type Onboarding, onboardingOf, onboardings, onboardingWire, pointsAt, REQUIREMENTS } from './onboardings';
import { awaiting, formOf, REVIEW_EXAMPLE, reviewOf, setupChanged } from './point_facts';

const ROOT = '/api/kelvo/businesses/:business/venues/:venue/onboarding';

/**
 * An image is recognised by how its base64 text starts, so a body declared as image/png whose text
 * starts with '/9j/' is refused, and so is a text with a data URL prefix.
 */
const BEGINNINGS = { 'image/png': 'iVBORw0KGgo', 'image/jpeg': '/9j/' };
const documentForm = z
  .object({
    document_kind: z.enum([
      'location_evidence',
      ...REQUIREMENTS.filter(({ kind }) => kind === 'DOCUMENT').map(({ key }) => key),
    ]),
    media_type: z.enum(['image/png', 'image/jpeg']),
    content_base64: z.string(),
  })
  .refine(({ media_type, content_base64 }) => content_base64.startsWith(BEGINNINGS[media_type]));

export function registerPartnerOnboarding(app: FastifyInstance, world: World): void {
  function asked(request: FastifyRequest, domain: string): Onboarding {
    const { business, grant } = accessOf(world, request, domain);
    const venueId = paramOf(request, 'venue');
    // A grant without a pointId compares each id with itself and keeps all points; a grant tied to
    // one point keeps just that one.
    const own = pointsAt(world, business.id, venueId).filter(({ id }) => (grant.pointId ?? id) === id);
    // Thrown before onboardingOf runs, because that call stores a blank record for whatever venue
    // id it is given.
    if (own.length === 0) throw missing('VENUE_NOT_FOUND');
    return onboardingOf(world, business, venueId);
  }

  function revised(onboarding: Onboarding) {
    onboarding.revision += 1;
    setupChanged(world, onboarding.business.id);
    return onboardingWire(world, onboarding);
  }

  app.get(ROOT, async (request) => onboardingWire(world, asked(request, 'business_view')));

  app.put(`${ROOT}/steps/:step`, async (request) => {
    const onboarding = asked(request, 'business_manage');
    const step = FIELD_STEPS.find((name) => name === paramOf(request, 'step'));
    if (!step) throw missing('ONBOARDING_STEP_NOT_FOUND');
    requireRevision(fieldsOf(request.body).expected_revision, onboarding.revision);
    const { fields } = formOf(z.object({ fields: stepFields.strict() }), request, 'ONBOARDING_FIELDS_INVALID');
    // The merge is shallow: fields left out of the request keep their saved values, but a sent
    // governed_fields replaces the whole earlier object.
    onboarding.draft[step] = { ...onboarding.draft[step], ...fields };
    onboarding.submitted = false;
    // Only the saved step loses its decision. The others stay approved, yet the venue stops being
    // live until this one is approved again.
    delete onboarding.reviews[step];
    return revised(onboarding);
  });

  app.post(`${ROOT}/documents`, async (request) => {
    const onboarding = asked(request, 'business_manage');
    if (onboarding.revision === 0) throw conflict('ONBOARDING_DRAFT_REQUIRED');
    const { document_kind } = formOf(documentForm, request, 'DOCUMENT_IMAGE_REQUIRED');
    const document = { id: world.random.uuid(), document_kind };
    onboarding.documents.push(document);
    setupChanged(world, onboarding.business.id);
    return document;
  });

  app.post(`${ROOT}/submit`, async (request) => {
    const onboarding = asked(request, 'business_manage');
    requireRevision(fieldsOf(request.body).expected_revision, onboarding.revision);
    const [lacking] = Object.values(onboardingWire(world, onboarding).steps).flatMap((step) => step.missing);
    if (lacking) throw new Refusal(422, { code: lacking });
    // Old decisions must go, since a step's status prefers a review to the submitted flag and
    // would otherwise not show UNDER_REVIEW.
    Object.assign(onboarding, { submitted: true, reviews: {} });
    return revised(onboarding);
  });

  world.operations.add(
    'partner_review',
    'Approves a submitted partner application, or sends one of its steps back',
    { ...REVIEW_EXAMPLE, step: 'BUSINESS' },
    ({ step: faulty = 'BUSINESS', ...input }) => {
      const onboarding = awaiting([...onboardings(world).values()].find(({ submitted }) => submitted));
      // An empty input means approval, so { step: 'STAFF', approve: false } rejects STAFF and
      // approves the other steps.
      for (const step of FIELD_STEPS) onboarding.reviews[step] = reviewOf(step === faulty ? input : {});
      onboarding.submitted = false;
      return revised(onboarding).activation;
    },
  );
}
