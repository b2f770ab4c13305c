/*
 * Describes the server's records about an order's recipient and derives the types used elsewhere
 * from the same schemas. A projection is the view of one order, with its roles and challenges; an
 * inbox is a challenge extended with its proof and the disclosure. The last function picks the
 * amounts to show out of a disclosure, which can carry them in several places.
 */
import { z } from 'zod';
import { blockerCodes, manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { transferWorkspaceSchema } from '../payment/transfers';
import { replacementGoodsSchema } from '../problems/refusal_records';

export const recipientRolesSchema = z.object({
  recipient_kind: maybeText,
  revision: z.number().nullish(),
  willingness: maybeText,
  payer_kind: maybeText,
  payer_consent_current: maybeFlag,
  blockers: blockerCodes,
  physical_handoff_consumed: maybeFlag,
});
export type RecipientRoles = z.infer<typeof recipientRolesSchema>;

const challengeSchema = z.object({
  challenge_id: z.string(),
  purpose: z.string(),
  state: z.string(),
  deadline: maybeText,
  can_open: maybeFlag,
});
export type RecipientChallenge = z.infer<typeof challengeSchema>;

/**
 * The order id and revision may be absent here without failing the parse, but such a projection
 * then matches no order in isAbout and can't be bound to an invitation.
 */
export const recipientProjectionSchema = z.object({
  order_id: maybeText,
  order_revision: z.number().nullish(),
  roles: recipientRolesSchema.nullish(),
  /** Absent is not empty here: the roles' blockers then stand in. */
  preparation_blockers: blockerCodes.nullish(),
  challenges: manyOf(challengeSchema),
  payer_consent_keys: manyOf(z.string()),
});
export type RecipientProjection = z.infer<typeof recipientProjectionSchema>;

/**
 * Loose objects keep the keys that aren't listed, so amounts unknown to this schema survive the
 * parse.
 */
const componentsSchema = z.looseObject({
  currency: maybeText,
  goods_maximum_exposure: maybeText,
  delivery_service_amount: maybeText,
  stair_fee: maybeText,
  total_buyer_exposure: maybeText,
  ground_level_stair_fee: maybeText,
  paid_stair_fee: maybeText,
  maximum_fee: maybeText,
  extra_work_amount: maybeText,
});

/**
 * Unlike in the projection, the order id and revision are required: a disclosure without them is
 * rejected at the parse.
 */
const disclosureSchema = z.looseObject({
  order_id: z.string(),
  order_revision: z.number(),
  recipient: maybeText,
  destination: z.object({ address: maybeText, instructions: maybeText }).nullish(),
  timing_context: maybeText,
  recipient_is_payer: maybeFlag,
  financial_obligation: componentsSchema
    .extend({
      maximum_goods_exposure: maybeText,
      maximum_incremental_amount: maybeText,
      replacement_goods: replacementGoodsSchema.nullish(),
      service_components: componentsSchema.nullish(),
      zemra_handoff_settlements: manyOf(
        z.object({ components: z.object({ total: maybeText, currency: maybeText }).nullish() }),
      ),
    })
    .nullish(),
  components: componentsSchema.nullish(),
  access_choice: maybeText,
  instruction: z.looseObject({ amount: maybeText, currency: maybeText }).nullish(),
});
export type RecipientDisclosure = z.infer<typeof disclosureSchema>;

/** One opened invitation. */
export const recipientInboxSchema = challengeSchema.extend({
  proof: maybeText,
  transfer_workspace: transferWorkspaceSchema.nullish(),
  disclosure: disclosureSchema,
});
export type RecipientInbox = z.infer<typeof recipientInboxSchema>;

export function disclosedComponents({ components, financial_obligation: obligation }: RecipientDisclosure) {
  // The first source that is present wins as a whole, and amounts aren't merged across sources.
  // Only the currency falls back by itself: components without one still take that of the
  // obligation.
  const amounts = components ?? obligation?.service_components ?? obligation;
  return { amounts, currency: amounts?.currency ?? obligation?.currency };
}
