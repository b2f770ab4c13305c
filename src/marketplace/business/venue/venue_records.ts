/*
 * Describes the venue's replies and builds the two bodies that a seller can send. Replies are
 * parsed here before they reach the page's state, and both bodies take their expected revisions
 * from those parsed records. The functions are pure: they read the records and edits they are
 * given and return a new object or, for a correction, a refusal code.
 */
import { z } from 'zod';
import { mapCoordinate } from '../../discovery/map/map_coordinate';
import { withDecimalPoint } from '../../ui_kit/format/amounts';
import { blockerCodes, manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { venueRecord } from '../point_page/venue_record';

/**
 * Pickup and availability may be missing altogether. A pickup that is there must have its id and a
 * whole-number revision, because a correction of its instructions names both.
 */
export const venueWorkspaceRecord = z.object({
  venue: venueRecord,
  point: z.object({ id: z.string() }),
  pickup: z.object({ id: z.string(), label: maybeText, instructions: maybeText, current_revision: z.int() }).nullish(),
  availability: z.object({ state: maybeText, blockers: blockerCodes }).nullish(),
  public_payment_methods: manyOf(z.object({ method: z.string() })),
  can_propose: maybeFlag,
  corrections: manyOf(
    z.object({ id: z.string(), decision: maybeText, review: z.object({ reason: maybeText }).nullish() }),
  ),
});
export type VenueWorkspaceRecord = z.infer<typeof venueWorkspaceRecord>;

/**
 * The one list behind the switches, the types and the comparison after a lost reply. A new kind
 * also has to be added to the record and the declaration below, which spell the names out.
 */
export const CAPABILITIES = ['cash_at_pickup', 'phone_transfer', 'external_pos'] as const;
export type Capabilities = Partial<Record<(typeof CAPABILITIES)[number], boolean | null>>;

/**
 * `current` is null or absent for a point that has declared nothing, and `policy` says separately
 * whether declaring is enabled.
 */
export const paymentCapabilityRecord = z.object({
  current: z
    .object({
      business_id: z.string(),
      trading_point_id: z.string(),
      venue_id: z.string(),
      current_revision: z.int(),
      data: z.object({
        cash_at_pickup: maybeFlag,
        phone_transfer: maybeFlag,
        external_pos: maybeFlag,
        review: z.object({ decision: maybeText }).nullish(),
      }),
    })
    .nullish(),
  policy: z.object({ data: z.object({ enabled: maybeFlag }).nullish() }).nullish(),
});
export type PaymentCapabilityRecord = z.infer<typeof paymentCapabilityRecord>;

export type CorrectionField = 'address' | 'latitude' | 'longitude' | 'access_facts' | 'pickup_instructions';
/** A field is present once it has been typed into. */
export type CorrectionEdits = Partial<Record<CorrectionField, string>>;

/**
 * A fact that isn't being corrected has no key at all, so the body lists just what should change.
 */
export type VenueCorrectionProposal = {
  expected_venue_revision: number;
  reason: string;
  address?: string;
  access_facts?: string;
  pickup_instructions?: string;
  /** These two name the pickup point that the instructions are for. */
  pickup_point_id?: string;
  expected_pickup_revision?: number;
  physical_location?: { latitude: number; longitude: number; provenance: string };
};

/** The proposal's body, or the code of what it lacks. */
export function correctionProposal(
  { venue, pickup }: VenueWorkspaceRecord,
  edits: CorrectionEdits,
): VenueCorrectionProposal | string {
  // An untouched field, an emptied one and one of spaces all give the empty text, which counts as
  // not given.
  const given = (name: CorrectionField) => edits[name]?.trim() ?? '';
  const [latitude, longitude] = [withDecimalPoint(given('latitude')), withDecimalPoint(given('longitude'))];
  const place = mapCoordinate({ latitude, longitude });
  // Reached with '38' and no longitude, or with text that makes no valid place. Both left blank is
  // fine and means that the location isn't being corrected.
  if ((latitude || longitude) && !place) return 'VENUE_CORRECTION_COORDINATES_REQUIRED';
  // Spreading an empty text or a missing place adds no key. `place` has longitude first, so
  // latitude is `place[1]`: latitude 0 and longitude 68.5 come as [68.5, 0]. As an array it is
  // truthy even with a zero in it.
  const facts = {
    ...(given('address') && { address: given('address') }),
    ...(given('access_facts') && { access_facts: given('access_facts') }),
    ...(given('pickup_instructions') && {
      pickup_instructions: given('pickup_instructions'),
      pickup_point_id: pickup?.id,
      expected_pickup_revision: pickup?.current_revision,
    }),
    ...(place && { physical_location: { latitude: place[1], longitude: place[0], provenance: 'ADMIN_REVIEWED' } }),
  };
  // Counted after trimming, so an address of spaces ends here instead of being sent as an empty
  // correction.
  if (Object.keys(facts).length === 0) return 'VENUE_CORRECTION_FACTS_REQUIRED';
  return { expected_venue_revision: venue.revision, reason: 'SELLER_PROPOSES_EXACT_VENUE_CORRECTION', ...facts };
}

export type PaymentCapabilityDeclaration = Record<(typeof CAPABILITIES)[number], boolean> & {
  expected_revision: number;
  reason: string;
};

/**
 * The expected revision is 0 when nothing has been declared yet. Each kind goes out as a plain
 * true or false: `{ external_pos: true }` becomes true for that one and false for the other two,
 * so the toggles passed in must be the complete set and not just the last change.
 */
export const capabilityDeclaration = (
  { current }: PaymentCapabilityRecord,
  { cash_at_pickup, phone_transfer, external_pos }: Capabilities,
): PaymentCapabilityDeclaration => ({
  expected_revision: current?.current_revision ?? 0,
  reason: 'SELLER_EXPLICIT_PHYSICAL_PAYMENT_CAPABILITY',
  cash_at_pickup: cash_at_pickup === true,
  phone_transfer: phone_transfer === true,
  external_pos: external_pos === true,
});
