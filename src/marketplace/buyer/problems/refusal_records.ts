/*
 * Describes refusal cases, their extra work and a priced quantity as zod schemas, and infers the
 * types from them so that check and type stay in step. The schemas nest from the resolution down
 * to case, extra work and obligation, so one parse covers the whole record. Two helpers then pick
 * the open cases and find the order line that a case is about.
 */
import { z } from 'zod';
import { manyOf, maybeFigure, maybeFlag, maybeNumber, maybeText } from '../../ui_kit/format/wire_values';
import type { BasketLine } from '../basket/basket_records';

/**
 * An unreadable title becomes null instead of failing the record, and the product row is then left
 * out.
 */
export const replacementGoodsSchema = z.object({
  title: maybeText.catch(null),
  maximum_goods_exposure: maybeText,
  currency: maybeText,
});

const obligationSchema = z.object({
  replacement_goods: replacementGoodsSchema.nullish(),
  maximum_incremental_amount: maybeText,
  currency: maybeText,
});
export type ReplacementObligation = z.infer<typeof obligationSchema>;

/**
 * Goods terms can come in two places: in `data`, without an incremental maximum, or in
 * `financial_obligation`, which has room for one. `obligationOf` chooses between them.
 */
const extraWorkSchema = z.object({
  state: maybeText,
  revision: maybeNumber,
  data: z.object({
    amount: maybeText,
    currency: maybeText,
    counter_generation: maybeNumber,
    task: z
      .object({
        case_id: maybeText,
        order_revision: maybeNumber,
        assignment_id: maybeText,
        assignment_generation: maybeNumber,
      })
      .nullish(),
    replacement_financial_terms: replacementGoodsSchema.nullish(),
  }),
  financial_obligation: obligationSchema.nullish(),
  payer_consent_current: maybeFlag,
  can_payer_consent: maybeFlag,
  can_invite_recipient_payer: maybeFlag,
});
export type ExtraWork = z.infer<typeof extraWorkSchema>;

/**
 * `case_id` has to be a string, since bindings and signatures tell cases apart by it. An
 * unreadable `line_id` turns into null and costs only the link to the original line.
 */
const resolutionCaseSchema = z.object({
  case_id: z.string(),
  state: maybeText,
  revision: maybeNumber,
  generation: maybeNumber,
  policy_revision: maybeFigure,
  refusal_reason: maybeText,
  evidence_ids: manyOf(z.string()),
  allowed_options: manyOf(z.string()),
  venue_id: maybeText,
  binding: z.object({ line_id: maybeText.catch(null) }).nullish(),
  extra_work: extraWorkSchema.nullish(),
});
export type ResolutionCase = z.infer<typeof resolutionCaseSchema>;

export const refusalResolutionSchema = z.object({
  order_id: maybeText,
  order_revision: maybeNumber,
  assignment_id: maybeText,
  assignment_generation: maybeNumber,
  resolution_cases: manyOf(resolutionCaseSchema),
});
export type RefusalResolution = z.infer<typeof refusalResolutionSchema>;

export const evidenceSchema = z.object({ content_base64: z.string() });

/**
 * The fields declared as plain strings and numbers must be present, because `replacementBody`
 * copies them into the request.
 */
export const quantityPreviewSchema = z.object({
  quantity: z.object({
    requested_quantity: z.string(),
    tolerance_percent: maybeText,
    goods_subtotal: maybeText,
    maximum_goods_exposure: z.string(),
  }),
  snapshot: z.object({
    offer_id: z.string(),
    offer_revision: z.number(),
    unit_price: z.string(),
    currency_code: z.string(),
    unit: z.string(),
  }),
});
export type QuantityPreview = z.infer<typeof quantityPreviewSchema>;

/**
 * Only the exact state 'OPEN' counts, so a case without a state is left out. No resolution gives
 * an empty list.
 */
export const openCasesOf = (resolution: RefusalResolution | null | undefined): ResolutionCase[] =>
  resolution?.resolution_cases.filter(({ state }) => state === 'OPEN') ?? [];

export const replacementOriginalLine = (
  order: { data: { lines: readonly BasketLine[] } },
  { binding }: ResolutionCase,
): BasketLine | null => order.data.lines.find(({ id }) => id === binding?.line_id) ?? null;
