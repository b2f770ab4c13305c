/*
 * Describes with zod schemas the portion data that the business pages read, and derives the
 * TypeScript types from them so that check and type can't drift apart. There are two views of a
 * portion: a full record for its own page and a smaller row for the list. Many fields accept null
 * or absence, so the code that uses them has to supply fallbacks. Loose objects keep keys that
 * aren't listed, while plain ones strip them.
 */
import { z } from 'zod';
import {
  blockerCodes,
  localNames,
  manyOf,
  manyOrNone,
  maybeFigure,
  maybeFlag,
  maybeNumber,
  maybeText,
} from '../../ui_kit/format/wire_values';

/** Of one order line: as the seller types it, or as the server has saved it. */
const preparation = z.object({
  actual_quantity: maybeFigure,
  package_count: maybeFigure,
  package_labels: z.union([z.array(z.string()), z.string()]).nullish(),
  batch_reference: maybeText,
  expiry_date: maybeText,
});
/**
 * The type serves typed and saved entries alike: labels are an array in a saved entry and become
 * one comma-separated string once the seller edits them.
 */
export type PreparationInput = z.infer<typeof preparation>;

/**
 * The product inside the snapshot is loose, so fields beyond the four named here survive parsing
 * and reach publicProductName.
 */
const portionLine = z.object({
  id: z.string(),
  name: maybeText,
  snapshot: z
    .object({
      snapshot: z
        .looseObject({ name: maybeText, title: maybeText, unit: maybeText, currency_code: maybeText })
        .nullish(),
      quantity: z
        .object({ requested_quantity: maybeFigure, maximum_quantity: maybeFigure, goods_subtotal: maybeFigure })
        .nullish(),
    })
    .nullish(),
  suggested_preparation: preparation.pick({ batch_reference: true, expiry_date: true }).nullish(),
});
/**
 * The id is the key by which drafts and saved fulfillment lines are looked up.
 */
export type PortionLine = z.infer<typeof portionLine>;

const offer = z.looseObject({
  state: z.string(),
  generation: z.number(),
  actor_user_id: maybeText,
  binding: z.looseObject({ venue_kind: maybeText, portion_id: maybeText }).nullish(),
});

const sourceHandoff = z.object({
  task_id: z.string(),
  package_id: z.string(),
  package_label: maybeText,
  state: maybeText,
  task_revision: maybeNumber,
  assignment_generation: maybeNumber,
});

/** The lines of one order that one business prepares and hands over at one point. */
export const portionRecord = z.looseObject({
  id: z.string(),
  business_id: z.string(),
  order_id: z.string(),
  trading_point_id: maybeText,
  /** With it the portion is taken through a work offer, not accepted on its page. */
  venue_group_id: maybeText,
  cashier_only: maybeFlag,
  status: z.string(),
  current_revision: z.number(),
  order_revision: maybeNumber,
  order_current_revision: maybeNumber,
  fulfillment: z
    .object({
      current_revision: maybeNumber,
      data: z.object({ lines: z.record(z.string(), preparation.nullish()).nullish() }).nullish(),
    })
    .nullish(),
  lines: manyOrNone(portionLine),
  ready_blockers: blockerCodes,
  delivery_review: z.unknown().optional(),
  work_offer: offer.nullish(),
  merchant_staff_offer: offer.nullish(),
  assignment_reference: z.object({ id: z.string(), generation: maybeNumber }).nullish(),
  source_handoffs: manyOf(sourceHandoff),
});
/**
 * The saved entries sit under fulfillment.data.lines, keyed by line id; an absent entry lets the
 * suggestion apply.
 */
export type SellerPortion = z.infer<typeof portionRecord>;

/** A portion in the business's list. */
export const portionRow = z.object({
  id: z.string(),
  order_id: maybeText,
  current_revision: maybeNumber,
  fulfillment_state: maybeText,
  trading_point_id: maybeText,
  created_at: maybeText,
  currency_code: maybeText,
  lines: manyOrNone(
    z.object({
      id: z.string(),
      names: localNames,
      name: maybeText,
      product_name: maybeText,
      quantity: maybeFigure,
      unit: maybeText,
      total: maybeFigure,
      currency_code: maybeText,
    }),
  ),
});
export type PortionRow = z.infer<typeof portionRow>;

/**
 * The history view uses the revision as its React key, so it has to be unique within one portion's
 * history.
 */
export const historyEntry = z.object({ revision: z.number(), state: z.string(), created_at: maybeText });
export type FulfillmentHistoryEntry = z.infer<typeof historyEntry>;

/**
 * Reads status, not the fulfillment_state that the list rows carry. READY gives false, although
 * the list still files such a portion under working.
 */
export const isInPreparation = ({ status }: SellerPortion): boolean => status === 'ACCEPTED' || status === 'PREPARING';
