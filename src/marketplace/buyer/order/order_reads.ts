/*
 * Turns replies about a placed order into typed values: the order, its quote, its payment plan,
 * the recipient's payments and the delivery. The data types are inferred from the schemas, so a
 * shape is changed in one place and the screens follow. Payment attempts share one schema between
 * the recipient's payments and the delivery's financial part, and the access change is nested
 * inside the delivery. The choice between object kinds matters: z.object drops keys it doesn't
 * list, while z.looseObject lets them through, which values that are later sent back depend on.
 */
import { z } from 'zod';
import { blockerCodes, manyOf, maybeFigure, maybeFlag, maybeNumber, maybeText } from '../../ui_kit/format/wire_values';
import { buyerOrderSchema, orderDataSchema } from '../checkout/order_record';
import { transferWorkspaceSchema } from '../payment/transfers';

/** An order with what has become of it since the checkout. */
export const followedOrderSchema = buyerOrderSchema.extend({
  data: orderDataSchema.extend({
    och_protocol_revision: maybeNumber,
    service_agreement: z.looseObject({ quote_id: maybeText, quote_revision: maybeNumber }).nullish(),
  }),
  assignment_reference: z
    .looseObject({ id: z.string(), generation: maybeNumber, state: maybeText, display_name: maybeText })
    .nullish(),
  delivery_summary: z.looseObject({ assignment_state: maybeText, physical_delivery_state: maybeText }).nullish(),
  courier_search: z.object({ state: maybeText, request_token: maybeText, selected_courier_id: maybeText }).nullish(),
  fulfillment: z
    .looseObject({
      all_current_active_registered_portions_ready: maybeFlag,
      portions: manyOf(z.looseObject({ id: z.string(), revision: maybeNumber, status: maybeText })),
      blockers: blockerCodes,
    })
    .nullish(),
  fulfillment_methods: manyOf(z.unknown()),
  zemra_groups: manyOf(
    z.looseObject({
      id: maybeText,
      venue_group_id: maybeText,
      state: maybeText,
      revision: maybeNumber,
      assignment_generation: maybeNumber,
    }),
  ),
  payment_workspace: transferWorkspaceSchema.nullish(),
});
/**
 * Fields used elsewhere but not listed above, such as current_revision and context_generation,
 * reach this type through buyerOrderSchema.
 */
export type FollowedOrder = z.infer<typeof followedOrderSchema>;

/**
 * Being a plain z.object, it passes on just these seven fields; a new one in the reply stays
 * invisible until it is added here.
 */
export const quotedDestinationSchema = z.object({
  address: maybeText,
  instructions: maybeText,
  lat: maybeFigure,
  lon: maybeFigure,
  floor: maybeFigure,
  suitable_working_elevator: maybeFlag,
  required_stair_trips: maybeFigure,
});
export type QuotedDestination = z.infer<typeof quotedDestinationSchema>;

/**
 * The id and the generation have to be present, or the whole parse fails. The amounts and the
 * destination may be missing, so a reader has to reach them through optional steps such as
 * data.components?.stair_fee.
 */
export const serviceQuoteSchema = z.object({
  id: z.string(),
  generation: z.number(),
  validity_status: maybeText,
  data: z.looseObject({
    components: z
      .looseObject({ delivery_service_amount: maybeText, stair_fee: maybeText, currency: maybeText })
      .nullish(),
    truth: z.object({ destination: quotedDestinationSchema.nullish() }).nullish(),
  }),
});
export type ServiceQuote = z.infer<typeof serviceQuoteSchema>;

/** An absent list is not an empty one here: the next list then stands in. */
const listedBlockers = blockerCodes.nullish();

/**
 * Blockers can sit in three places: on the plan, on the readiness and at the top. With null or
 * undefined a fallback by ?? moves on to the next list, while an empty list stops there and means
 * that nothing blocks. Giving these lists an empty default would hide the later ones.
 */
export const planReadSchema = z.object({
  plan: z
    .object({
      id: z.string(),
      state: maybeText,
      current_revision: maybeNumber,
      data: z.object({ route_id: maybeText, route: z.object({ method: maybeText }).nullish() }).nullish(),
      blockers: listedBlockers,
    })
    .nullish(),
  available_routes: manyOf(
    z.object({
      id: z.string(),
      revision: maybeNumber,
      family: maybeText,
      enabled: maybeFlag,
      method: maybeText,
      a_route: maybeText,
      payer_country: maybeText,
      public_instructions: maybeText,
    }),
  ),
  readiness: z.object({ state: maybeText, blockers: listedBlockers }).nullish(),
  blockers: listedBlockers,
});
export type PlanRead = z.infer<typeof planReadSchema>;

/**
 * One payment attempt, used for the recipient's attempts as well as for the cash cards and service
 * attempts of a delivery. Just attempt_id is required. An amount can stand on the attempt or
 * inside its data, and only the latter has a currency listed beside it. The loose outer object
 * keeps unlisted fields, but the nested data and instruction drop theirs.
 */
const attemptSchema = z.looseObject({
  attempt_id: z.string(),
  revision: maybeNumber,
  state: maybeText,
  kind: maybeText,
  repeat_payment_allowed: maybeFlag,
  can_reconcile_receipt: maybeFlag,
  portion_id: maybeText,
  amount: maybeText,
  data: z
    .object({
      amount: maybeText,
      currency: maybeText,
      plan_id: maybeText,
      plan_revision: maybeNumber,
      instruction: z
        .object({
          data: z
            .object({ instruction: maybeText, reference: maybeText, public_instructions: maybeText, method: maybeText })
            .nullish(),
        })
        .nullish(),
    })
    .nullish(),
});
export type PaymentAttempt = z.infer<typeof attemptSchema>;

/**
 * Attempts arrive wrapped, so a reader goes through attempts[0].attempt and not attempts[0]. The
 * terms are loose because they are returned whole: a plain object would strip the unlisted ones
 * before they could be sent.
 */
export const participantSchema = z.object({
  /** Sent back whole with the consent. */
  a1_terms: z
    .looseObject({ a1_requested_prefund_amount: maybeText, a1_requested_prefund_currency: maybeText })
    .nullish(),
  attempts: manyOf(z.object({ attempt: attemptSchema })),
});
export type ParticipantPayments = z.infer<typeof participantSchema>;

/**
 * The id is required because it names the proposal in the buyer's answer and in the key of a
 * recipient's agreement, as in ACCESS:stairs:PAID_STAIRS. Amounts, deadline and choice may all be
 * missing.
 */
const accessChangeSchema = z.object({
  id: z.string(),
  observed_access: z.object({ floor: maybeFigure, required_stair_trips: maybeFigure }).nullish(),
  amounts: z
    .object({
      paid_stair_fee: maybeText,
      ground_level_stair_fee: maybeText,
      delivery_service_unchanged: maybeText,
      currency: maybeText,
    })
    .nullish(),
  payer_decision_deadline: maybeText,
  payer_choice: maybeText,
  work_state: maybeText,
});
/** A change of the address or the way in that the buyer has to decide. @public */
export type AccessChange = z.infer<typeof accessChangeSchema>;

/** It keeps its other fields: a decision about the delivery echoes them. */
export const deliverySchema = z.looseObject({
  mission_id: maybeText,
  state: maybeText,
  physical_delivery_state: maybeText,
  protocol_revision: maybeNumber,
  distance_km: maybeFigure,
  duration_min: maybeFigure,
  exception_state: maybeText,
  server_now: maybeText,
  financial: z
    .object({
      blockers: blockerCodes,
      cash_workspace: z.looseObject({ currency: maybeText, cards: manyOf(attemptSchema) }).nullish(),
      service_attempts: z.array(attemptSchema).nullish(),
      service_attempt: attemptSchema.nullish(),
    })
    .nullish(),
  terminal_work_review: z.object({ blockers: blockerCodes }).nullish(),
  physical_blockers: blockerCodes,
  failed_handoff: z.unknown().optional(),
  recipient_confirmation_id: maybeText,
  per_package_handoffs: z.array(z.unknown()).nullish(),
  access_change: accessChangeSchema.nullish(),
});
/**
 * Unlisted keys survive in the value but are typed as unknown. A reply with order_revision 2 still
 * carries it after parsing, though no line above names it.
 */
export type Delivery = z.infer<typeof deliverySchema>;

/** The page's guarded runner: it shows a failure itself and reads the page again after a success. */
export type RunWrite = (write: () => Promise<unknown>) => Promise<unknown>;
