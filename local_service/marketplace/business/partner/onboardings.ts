/*
 * Keeps the venue applications of a World in memory and works out their state whenever one is
 * read. Completeness is not stored: onboardingWire has each step checked against the draft, the
 * documents and the current points, memberships and payment facts, so a step can turn MISSING
 * without a save when one of those changes. Review decisions are laid over that result, and the
 * venue is live only when each step comes out as APPROVED.
 */
import {
  FIELD_STEPS,
  type FieldStep,
  type StepFields,
} from '../../../../src/marketplace/business/partner/partner_record';
import type { World } from '../../../world';
import { type Business, businesses, type Point, pickupOf } from '../businesses';
import { factsOf, instructionIdOf, type Review } from './point_facts';

/**
 * One mutable record for each pair of business and venue. The revision starts at 0 and counts
 * saves, submissions and reviews, but not added documents.
 */
export type Onboarding = {
  business: Business;
  venueId: string;
  revision: number;
  draft: Partial<Record<FieldStep, StepFields>>;
  documents: { id: string; document_kind: string }[];
  /** Both hold for the facts as they were then: a later save withdraws them. */
  submitted: boolean;
  reviews: Partial<Record<FieldStep, Review>>;
};

/**
 * One table drives the check of the BUSINESS step, the document kinds an upload may name and the
 * field list sent to the client. A new required row makes existing drafts that lack it MISSING at
 * once.
 */
export const REQUIREMENTS = [
  { key: 'tax_number', label: 'ИНН', kind: 'TEXT', required: true },
  { key: 'trade_licence', label: 'Патент', kind: 'TEXT', required: false },
  { key: 'registration_certificate', label: 'Свидетельство о регистрации', kind: 'DOCUMENT', required: true },
];

const create = () => new Map<string, Onboarding>();
export const onboardings = (world: World): Map<string, Onboarding> => world.part(create);

export function onboardingOf(world: World, business: Business, venueId: string): Onboarding {
  const key = `${business.id} ${venueId}`;
  const blank = { business, venueId, revision: 0, draft: {}, documents: [], submitted: false, reviews: {} };
  const onboarding = onboardings(world).get(key) ?? blank;
  // The blank record is stored even on a plain read, so callers always get the object held in the
  // map and can change it in place.
  onboardings(world).set(key, onboarding);
  return onboarding;
}

export const pointsAt = (world: World, businessId: string, venueId: string): Point[] =>
  businesses(world)
    .pointsOf(businessId)
    .filter(({ venue }) => venue.id === venueId);

/**
 * Hours run from 00:00 to 23:59, with 24:00 allowed as the end of a day; 9:00 and 24:01 fail.
 */
const TIME = /^(([01]\d|2[0-3]):[0-5]\d|24:00)$/;

/** For each blocker of a step, whether the saved fields get past it. */
function checksOf(world: World, onboarding: Onboarding, step: FieldStep): Record<string, unknown> {
  const fields = onboarding.draft[step] ?? {};
  const points = pointsAt(world, onboarding.business.id, onboarding.venueId);
  // An optional requirement counts as met even when empty. A document has to be uploaded and also
  // have its id listed in the step's document_ids; either alone is not enough.
  const isMet = ({ key, kind, required }: (typeof REQUIREMENTS)[number]) =>
    !required ||
    (kind === 'TEXT'
      ? fields.governed_fields?.[key]?.trim()
      : onboarding.documents.some(
          ({ id, document_kind }) => document_kind === key && fields.document_ids?.includes(id),
        ));
  const hours = fields.fulfillment_hours ?? [];
  const isEmployee = (id: string) => {
    // Looked up on each read, so a member who is no longer ACTIVE makes a saved STAFF step
    // incomplete again.
    const member = businesses(world).memberships.get(id);
    return member?.businessId === onboarding.business.id && member.status === 'ACTIVE';
  };
  // The checks of all the steps are built and the wanted set is picked at the end. Values are
  // merely truthy or falsy: an empty list's length of 0, a blank string and undefined all count as
  // unmet.
  return {
    BUSINESS: {
      BUSINESS_IDENTITY_COMPLETE:
        fields.legal_name?.trim() && fields.responsible_user_ids?.length && REQUIREMENTS.every(isMet),
    },
    VENUE: { VENUE_COMPLETE: points.some(({ venue }) => venue.revision === fields.directory_revision) },
    PICKUP_HOURS: {
      PICKUP_CONFIGURATION_COMPLETE: points.some((point) => fields.pickup_point_ids?.includes(pickupOf(point).id)),
      HOURS_CURRENT:
        fields.use_venue_hours ||
        (hours.length > 0 && hours.every(({ opens, closes }) => TIME.test(opens) && TIME.test(closes))),
    },
    STAFF: { STAFF_AUTHORIZATION_COMPLETE: fields.membership_ids?.length && fields.membership_ids.every(isEmployee) },
    PAYMENT: {
      PAYMENT_RECIPIENT_COMPLETE_WHEN_REQUIRED: points.some(
        (point) =>
          fields.instruction_id === instructionIdOf(point) &&
          fields.instruction_revision === factsOf(world, point).receiving?.revision,
      ),
    },
    FULFILLMENT: {
      ACCEPTANCE_CAPABILITY_CURRENT: fields.supports_accept_decline,
      PACKAGING_HANDOFF_POLICY_CURRENT: fields.packaging_instructions?.trim(),
    },
  }[step];
}

function stepWire(world: World, onboarding: Onboarding, step: FieldStep) {
  const checks = checksOf(world, onboarding, step);
  const missing = Object.keys(checks).filter((code) => !checks[code]);
  const review = onboarding.reviews[step] ?? null;
  const complete = review?.decision ?? (onboarding.submitted ? 'UNDER_REVIEW' : 'COMPLETE');
  // A missing blocker outranks even an approval. If VENUE was approved with directory_revision 3
  // and the venue moves to revision 4, the step reads MISSING while its review is still sent.
  return { status: missing.length > 0 ? 'MISSING' : complete, missing, review };
}

export function onboardingWire(world: World, onboarding: Onboarding) {
  const { business, venueId, revision, draft, documents } = onboarding;
  const steps = FIELD_STEPS.map((step) => [step, stepWire(world, onboarding, step)] as const);
  // An APPROVED status already implies that no blocker is missing. Until then the blocker list
  // ends with ADMIN_APPROVAL_CURRENT, even when the fields are complete and only the review is
  // outstanding.
  const isLive = steps.every(([, { status }]) => status === 'APPROVED');
  return {
    business_id: business.id,
    venue_id: venueId,
    revision,
    draft,
    prefill: { display_name: business.name, responsible_user_id: business.ownerId },
    steps: Object.fromEntries(steps),
    requirements: { configured: true, fields: REQUIREMENTS, currency_code: business.town.currency.code },
    documents,
    activation: {
      status: isLive ? 'LIVE_ORDER_ELIGIBLE' : 'VENUE_NOT_ACTIVE_FOR_ORDERS',
      blockers: isLive ? [] : [...steps.flatMap(([, { missing }]) => missing), 'ADMIN_APPROVAL_CURRENT'],
    },
  };
}
