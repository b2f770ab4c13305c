/*
 * Reads a buyer's basket from an untyped answer into typed records. `readBasket` returns null for
 * an answer without an id and otherwise parses the whole, throwing if a required field is missing.
 * Lines go through a union that tries the known shape first and then a more lenient one, so both
 * kinds come out as one `BasketLine` type. `hasQuantity` tells them apart afterwards by the empty
 * requested quantity.
 */
import { z } from 'zod';
import { fieldsOf } from '../../../toolkit/lenient_values';
import {
  blockerCodes,
  localNames,
  manyOf,
  maybeFlag,
  maybeText,
  readableFields,
  readableOf,
} from '../../ui_kit/format/wire_values';

/** The offer as it was when added. It keeps its other fields: the thumbnail reads those of the photo. */
export const snapshotSchema = z.looseObject({
  source_type: maybeText,
  source_kind: maybeText,
  offer_revision: z.number().nullish(),
  names: localNames,
  product_name: maybeText,
  name: maybeText,
  unit_price: maybeText,
  currency_code: maybeText,
  currency_minor_units: z.number().nullish(),
  unit: maybeText,
  family: maybeText,
  quantity_rules: z.object({ minimum: maybeText, step: maybeText, maximum: maybeText }).nullish(),
  country_code: maybeText,
  city_id: maybeText,
  market_id: maybeText,
  market_name: maybeText,
  business_id: maybeText,
  trading_point_id: maybeText,
  observer_id: maybeText,
  observation_id: maybeText,
  seller_name: maybeText,
  point_label: maybeText,
});
export type LineSnapshot = z.infer<typeof snapshotSchema>;

/**
 * Shared by both kinds of line. The known one adds the requested quantity; the unknown one has an
 * empty text put in its place.
 */
const costSchema = z.looseObject({
  goods_subtotal: maybeText,
  maximum_goods_exposure: maybeText,
  tolerance_percent: maybeText,
});

/**
 * A line is known if it has a text `requested_quantity`, and the union must try this shape first.
 * The other one overwrites the quantity with an empty text, so the other way round a line of '2'
 * would lose its 2.
 */
const knownLineSchema = z.looseObject({
  id: z.string(),
  quantity: costSchema.extend({ requested_quantity: z.string() }),
  snapshot: snapshotSchema,
});
/**
 * Taken from the known shape. An unknown line fits it because of the empty text, so check
 * `hasQuantity` before using the quantity as a number.
 */
export type BasketLine = z.infer<typeof knownLineSchema>;

/** Of a kind that this build doesn't know. Its place still counts: a basket's goods lie in one city. */
const unknownLineSchema = z.object({
  id: z.string(),
  quantity: readableFields(costSchema).transform((cost) => ({ ...cost, requested_quantity: '' })),
  snapshot: readableFields(snapshotSchema),
});

/** A line of a basket or of an order. */
export const basketLineSchema: z.ZodType<BasketLine> = z.union([knownLineSchema, unknownLineSchema]);

/** False for a line of an unknown kind: it has no quantity to show, or to change. */
export const hasQuantity = ({ quantity }: BasketLine): boolean => quantity.requested_quantity !== '';

/**
 * Used at two places of a basket, inside `data` and beside it, and either may be missing. The
 * amounts stay text, so they must be converted before any sum.
 */
export const totalsSchema = z.looseObject({
  goods_subtotal: maybeText,
  maximum_goods_exposure: maybeText,
  delivery_fee: maybeText,
  currency_code: maybeText,
});

/**
 * A venue without facts is accepted, so its operating timezone can be missing at two levels.
 */
export const venueSchema = z.looseObject({
  name: maybeText,
  names: localNames,
  venue_facts: z.looseObject({ operating_timezone: maybeText }).nullish(),
});

/**
 * A plain object schema: unlike the loose ones around it, it drops fields that aren't listed. A
 * field the terms need has to be added here before other code can read it.
 */
export const procurementTermsSchema = z.object({
  goods_budget: maybeText,
  currency: maybeText,
  receipt_method: maybeText,
  preferences: z
    .object({ quality: maybeText, packaging: maybeText, delivery_from: maybeText, delivery_until: maybeText })
    .nullish(),
});
export type ProcurementTerms = z.infer<typeof procurementTermsSchema>;

/**
 * One shape for both previews of the basket, the general one and the one for pickup. The terms may
 * be missing while the blockers are still there to read.
 */
const procurementProjectionSchema = z.object({
  terms: procurementTermsSchema.nullish(),
  terms_hash: maybeText,
  blockers: blockerCodes,
});
export type ProcurementProjection = z.infer<typeof procurementProjectionSchema>;

/**
 * Id, status, both counters and `data` are required, and without one of them the basket is refused
 * as a whole. Totals, validation and the previews may be missing, so callers have to allow for
 * null. Validation refers to lines by id, in `line_id` and `line_ids`, and not by their position
 * in `data.lines`.
 */
export const buyerBasketSchema = z.looseObject({
  id: z.string(),
  buyer_id: maybeText,
  status: z.string(),
  current_revision: z.number(),
  context_generation: z.number(),
  current_order_id: maybeText,
  country_code: maybeText,
  data: z.looseObject({
    composition: maybeText,
    browse_venue_id: maybeText,
    browse_generation: z.number().nullish(),
    lines: readableOf(basketLineSchema),
    totals: totalsSchema.nullish(),
    procurement_preferences: z.looseObject({}).nullish(),
  }),
  totals: totalsSchema.nullish(),
  validation: z
    .looseObject({
      can_confirm_goods: maybeFlag,
      blockers: blockerCodes,
      lines: manyOf(z.looseObject({ line_id: z.string(), blockers: blockerCodes })),
      venue_groups: manyOf(z.looseObject({ venue: venueSchema.nullish(), line_ids: manyOf(z.string()) })),
      venue_limit: z.looseObject({ used_venues: z.number(), effective_limit: z.number() }).nullish(),
      find_reward: z.looseObject({ maximum_exposure: maybeText }).nullish(),
    })
    .nullish(),
  procurement_preview: procurementProjectionSchema.nullish(),
  procurement_pickup_preview: procurementProjectionSchema.nullish(),
});
export type BuyerBasket = z.infer<typeof buyerBasketSchema>;

/** A buyer who has no basket yet gets an answer without an id. */
export const readBasket = (answer: unknown): BuyerBasket | null =>
  fieldsOf(answer).id ? buyerBasketSchema.parse(answer) : null;

/**
 * Compares with one exact value: a missing composition, or another one, counts as not multi-venue.
 */
export const isMultiVenue = (basket: BuyerBasket): boolean => basket.data.composition === 'MULTI_VENUE_V2';
