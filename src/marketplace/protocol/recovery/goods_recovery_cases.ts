/*
 * Checks the recovery list that the API returns and works out what each case means for a panel.
 * The types are inferred from the schemas, so the two can't drift apart. The functions look only
 * at a parsed case's fields: they choose its title and message, and tell whether it is on hold or
 * waits for a seller to stop.
 */
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { manyOrNone, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { type GoodsRecoveryKey, goodsRecoveryText } from './goods_recovery_text';

const anyFields = z.record(z.string(), z.unknown()).nullish();

/**
 * `family` and `state` are open strings, so a value that nothing below handles still parses and
 * gets the default title and message.
 */
const caseSchema = z.object({
  case_id: z.string(),
  family: z.string(),
  state: z.string(),
  revision: z.number(),
  binding: z.object({ line_id: maybeText, portion_ids: manyOrNone(z.string()), portion_id: maybeText }).nullish(),
  data: z
    .object({
      protective_hold: maybeFlag,
      proposed_terms: z
        .object({
          product_name: maybeText,
          unit_price: maybeText,
          currency_code: maybeText,
          unit: maybeText,
          requested_quantity: maybeText,
          attributes: anyFields,
        })
        .nullish(),
      plan_approved: maybeFlag,
      source_cessations: anyFields,
    })
    .nullish(),
});
export type GoodsRecoveryCase = z.infer<typeof caseSchema>;

/**
 * `order_revision` may be absent, and the panel then sends the revision of the order that it was
 * given.
 */
export const goodsRecoveryCaseListSchema = z.object({
  order_id: z.string(),
  order_revision: z.number().nullish(),
  cases: manyOrNone(caseSchema),
  source_refusals: manyOrNone(z.object({ id: z.string(), product_name: maybeText, package_revision: z.number() })),
  ready_targets: manyOrNone(
    z.object({ subject_id: z.string(), subject_kind: z.string(), subject_revision: z.number() }),
  ),
});
export type GoodsRecoveryCaseList = z.infer<typeof goodsRecoveryCaseListSchema>;

const TITLES: Record<string, GoodsRecoveryKey> = {
  SOURCE_REFUSAL: 'source',
  OBSERVED_SOURCE: 'observation',
  ORDER_CANCELLATION: 'cancellation',
};

/**
 * READY_EXCEPTION isn't in the table, so it gets 'ready' like any unlisted family.
 */
export const caseTitleKey = ({ family }: GoodsRecoveryCase): GoodsRecoveryKey => TITLES[family] ?? 'ready';

export const isOnHold = ({ family, data }: GoodsRecoveryCase): boolean =>
  family === 'READY_EXCEPTION' && data?.protective_hold === true;

/** The order is being cancelled, and this seller has yet to say that they have stopped. */
export const asksToStop = ({ family, data, binding }: GoodsRecoveryCase, portionId = ''): boolean =>
  family === 'ORDER_CANCELLATION' &&
  data?.plan_approved === true &&
  binding?.portion_ids.includes(portionId) === true &&
  !data.source_cessations?.[portionId];

function messageKey(one: GoodsRecoveryCase): GoodsRecoveryKey {
  const { family, state, data } = one;
  if (family === 'SOURCE_REFUSAL' && state === 'SOURCE_REWORK_COMPLETED') return 'reworked';
  if (family === 'OBSERVED_SOURCE' && state === 'SUCCESSOR_WORK_ACCEPTED') return 'successor';
  // The hold must be explicitly false. With the flag absent, a revalidated case reads as
  // 'pending', and with it true as 'hold'.
  if (family === 'READY_EXCEPTION' && state === 'SAME_GOODS_REVALIDATED' && data?.protective_hold === false)
    return 'revalidated';
  // From here the family no longer matters: these two states give the same message for any of
  // them.
  if (state === 'CANCELLED_WITH_FINANCIAL_RECONCILIATION') return 'money';
  if (state === 'CANCELLED_RESOLVED') return 'closed';
  return isOnHold(one) ? 'hold' : 'pending';
}

export const goodsRecoveryMessage = (one: GoodsRecoveryCase, language: AppLanguage): string =>
  goodsRecoveryText(language, messageKey(one));
