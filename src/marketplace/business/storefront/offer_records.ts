/*
 * Parses what the server says about offers, catalogue entries, markets and subscriptions into
 * typed records. Smaller schemas are reused: one policy shape serves offers, products and category
 * templates, and one data shape serves an offer and its history rows. Ids and current revisions
 * are required and fail the parse when absent, while descriptive fields tolerate gaps. The types
 * are inferred, so a change to a schema reaches the code that uses it.
 */
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { blockerCodes, localNames, manyOf, maybeFigure, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

/**
 * A null or missing map becomes an empty object, so readers need no check. Values that are present
 * must still match, and one bad value fails the record.
 */
const mapOf = <Value extends z.ZodType>(value: Value) =>
  z
    .record(z.string(), value)
    .nullish()
    .transform((map) => map ?? {});

/**
 * Spread into the schemas below, and its keys also decide what productName may read.
 */
const named = { names: localNames, name: maybeText, label: maybeText };
const attributeValue = z.union([z.string(), z.number(), z.boolean()]);
export type Attributes = Record<string, z.infer<typeof attributeValue>>;

/** What a listing is of: an offer's rules, a catalogue product or a category's template. */
const policyRecord = z.object({
  ...named,
  id: maybeText,
  unit: maybeText,
  attributes: mapOf(z.object({ values: manyOf(attributeValue) })),
  freshness: mapOf(z.object({ requirement: maybeText })),
  supplemental_photo_limit: z.number().nullish(),
});
export type ListingPolicy = z.infer<typeof policyRecord>;

/**
 * Replaces the lenient id of a policy with a required one.
 */
export const productRecord = policyRecord.extend({ id: z.string(), currency_code: maybeText });
export type CatalogueProduct = z.infer<typeof productRecord>;

export const categoryRecord = z.object({
  ...named,
  id: z.string(),
  currency_code: maybeText,
  listing_templates: mapOf(policyRecord),
});
export type CatalogueCategory = z.infer<typeof categoryRecord>;

/**
 * An empty name is passed over like a missing one. The result is an empty string when nothing is
 * found, which lets offerTitle go on to its next choice.
 */
export const productName = (
  product: Pick<ListingPolicy, keyof typeof named> | null | undefined,
  language: AppLanguage,
): string => product?.names?.[language] || product?.name || product?.label || '';

/**
 * History rows are parsed with this too, so a field made required here would have to exist in old
 * revisions as well.
 */
const offerData = z.object({
  listing: z
    .object({
      title: maybeText,
      description: maybeText,
      variant: maybeText,
      pack_description: maybeText,
      stock_quantity: maybeFigure,
      stock_confidence: maybeText,
    })
    .nullish(),
  unit_price: maybeText,
  currency_code: maybeText,
  availability: maybeText,
  batch_reference: maybeText,
  expiry_date: maybeText,
  attributes: mapOf(attributeValue),
  supplemental_photo_ids: manyOf(z.string()),
  moderation: z.object({ state: maybeText }).nullish(),
});

const placed = z.object({ business_id: maybeText, trading_point_id: maybeText, draft_market_id: maybeText });
export type Placed = z.infer<typeof placed>;

/**
 * The two revisions are separate: an offer may stand at 5 while 4 is the published one.
 */
export const offerRecord = placed.extend({
  id: z.string(),
  status: z.string(),
  current_revision: z.number(),
  published_revision: z.number().nullish(),
  current_policy: policyRecord.nullish(),
  checklist: z.object({ name: maybeText, blockers: blockerCodes }).nullish(),
  policy_blockers: blockerCodes,
  data: offerData,
});
export type SellerOffer = z.infer<typeof offerRecord>;

/**
 * A paused offer still counts as listed; a null or missing status does not.
 */
export const isListed = ({ status }: { status?: string | null }): boolean =>
  status === 'PUBLISHED' || status === 'PAUSED';

export const moderationOf = (offer: SellerOffer): string => offer.data.moderation?.state ?? 'ACTIVE';

/**
 * Freshness maps each key to plain text here, whereas in a policy each key holds an object with a
 * requirement.
 */
export const previewRecord = placed.extend({
  revision: z.number(),
  freshness: mapOf(z.string()),
  blockers: blockerCodes,
  active_today: maybeFlag,
});
export type SellerPreview = z.infer<typeof previewRecord>;

export const historyRow = z.object({ revision: z.number(), status: maybeText, data: offerData });
export type HistoryRow = z.infer<typeof historyRow>;

export const subscriptionRecord = z.object({
  state: maybeText,
  current_published_card_count: maybeFigure,
  blockers: blockerCodes,
  period: z
    .object({
      period_start: maybeText,
      period_end: maybeText,
      data: z
        .object({
          amount: maybeFigure,
          currency: maybeText,
          tier: z.object({ minimum: maybeFigure, maximum: maybeFigure }).nullish(),
          paid_through: maybeText,
          grace_end: maybeText,
        })
        .nullish(),
    })
    .nullish(),
});
export type Subscription = z.infer<typeof subscriptionRecord>;

/**
 * Loose, so fields not named here survive the parse instead of being stripped.
 */
export const marketRecord = z.looseObject({
  id: z.string(),
  name: maybeText,
  country_code: maybeText,
  city_id: maybeText,
  venue_facts: z.object({ kind: maybeText }).nullish(),
});
export type Market = z.infer<typeof marketRecord>;
