/*
 * Describes what the server sends about a partner application, and sets the order of its steps.
 * The zod schemas check a reply as it is parsed, and the types are inferred from them, so the two
 * cannot drift apart. An object schema drops keys that it does not name: a field left out of
 * stepFields would vanish from the draft without an error.
 */
import { z } from 'zod';
import { blockerCodes, manyOf, maybeFlag, maybeNumber, maybeText } from '../../ui_kit/format/wire_values';
import { dayHours } from '../point_page/hours';

/**
 * The order counts: PARTNER_STEPS takes it over, and the menu numbers and the previous and next
 * buttons follow from it.
 */
export const FIELD_STEPS = ['BUSINESS', 'VENUE', 'PICKUP_HOURS', 'STAFF', 'PAYMENT', 'FULFILLMENT'] as const;
export const PARTNER_STEPS = [...FIELD_STEPS, 'REVIEW'] as const;
export type FieldStep = (typeof FIELD_STEPS)[number];
export type PartnerStep = (typeof PARTNER_STEPS)[number];

const ids = z.array(z.string()).nullish();

/** The fields of all steps; each step holds only its own. */
export const stepFields = z.object({
  legal_name: maybeText,
  display_name: maybeText,
  contact_phone: maybeText,
  contact_email: maybeText,
  governed_fields: z.record(z.string(), z.string()).nullish(),
  responsible_user_ids: ids,
  document_ids: ids,
  directory_revision: maybeNumber,
  location_document_ids: ids,
  trading_point_id: maybeText,
  pickup_point_ids: ids,
  use_venue_hours: maybeFlag,
  fulfillment_hours: z.array(dayHours).nullish(),
  handoff_instructions: maybeText,
  entrance: maybeText,
  access_instructions: maybeText,
  floor: maybeNumber,
  membership_ids: ids,
  internal_responsibilities: z.record(z.string(), z.array(z.string())).nullish(),
  proposed_recipient_label: maybeText,
  proposed_receiving_identifier: maybeText,
  instruction_id: maybeText,
  instruction_revision: maybeNumber,
  supports_accept_decline: maybeFlag,
  prepare_before_courier: maybeFlag,
  general_handoff_photo_required: maybeFlag,
  packaging_instructions: maybeText,
});
export type StepFields = z.infer<typeof stepFields>;

const stepState = z.object({
  status: maybeText,
  missing: blockerCodes,
  review: z.object({ reason: maybeText }).nullish(),
});
export type StepState = z.infer<typeof stepState>;

const requirement = z.object({ key: z.string(), label: z.string(), kind: z.string(), required: maybeFlag });

/** The onboarding of one business at one venue. */
export const partnerRecord = z.object({
  business_id: z.string(),
  venue_id: z.string(),
  /** 0 until a step has been saved. */
  revision: z.int(),
  /** A step without an entry has never been saved. */
  draft: z.record(z.string(), stepFields.nullish()).default({}),
  prefill: z.object({ display_name: maybeText, responsible_user_id: maybeText }).nullish(),
  steps: z.record(z.string(), stepState).default({}),
  requirements: z.object({ configured: maybeFlag, fields: manyOf(requirement), currency_code: maybeText }).nullish(),
  documents: manyOf(z.object({ id: z.string(), document_kind: z.string() })),
  activation: z.object({ status: maybeText, blockers: blockerCodes }).nullish(),
});
/**
 * This is the type after parsing: draft and steps are present even when the reply omits them,
 * because their defaults supply an empty object. A default does not stand in for null, which fails
 * the parse.
 */
export type PartnerOnboardingRecord = z.infer<typeof partnerRecord>;

/** Nothing is missing, and some of it has yet to be sent for review. */
export function awaitsSubmission({ steps }: PartnerOnboardingRecord): boolean {
  // A step without an entry gives undefined, which is not 0, so one unsaved step is enough for
  // false. Six entries with nothing missing give true if at least one is COMPLETE.
  const standings = FIELD_STEPS.map((step) => steps[step]);
  return standings.every((one) => one?.missing.length === 0) && standings.some((one) => one?.status === 'COMPLETE');
}

/**
 * The instruction has a revision of its own, apart from the record's. recipientOf falls back on
 * its label and identifier where the PAYMENT edits have none.
 */
export const receivingInstruction = z.object({
  id: z.string(),
  current_revision: z.int(),
  data: z.object({ recipient_label: maybeText, receiving_identifier: maybeText, currency: maybeText }),
});
export type ReceivingInstruction = z.infer<typeof receivingInstruction>;
