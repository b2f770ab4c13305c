/*
 * Defines what a recovery case looks like on the wire and translates between it and the card. The
 * schemas describe incoming cases and sources; two tables turn actions and states into text keys,
 * and the one for actions also limits what is offered. `openBody` builds the request that opens a
 * case from a source, and `actionBody` the one that acts on the case held; both only build objects
 * and send nothing.
 */
import { z } from 'zod';
import { maybeText } from '../../ui_kit/format/wire_values';
import type { CaseTextKey } from './recovery_case_text';

/**
 * A revision may be absent or null in a source; a case's own revision is required, since the
 * action bodies quote it.
 */
const revision = z.number().nullish();

/** What a case is opened from: without a kind, a transfer's card. */
export const recoverySourceSchema = z.object({
  source_kind: maybeText,
  attempt_id: maybeText,
  attempt_revision: revision,
  goods_case_id: maybeText,
  financial_source_id: maybeText,
  resolution_case_id: maybeText,
  resolution_order_revision: revision,
  display_amount: maybeText,
  currency: maybeText,
});

export const recoveryCaseSchema = z.object({
  id: z.string(),
  order_id: z.string(),
  revision: z.number(),
  family: z.string(),
  state: z.string(),
  allowed_actions: z.array(z.string()).nullish(),
  binding: z.object({ amount: maybeText, currency: maybeText }).nullish(),
  data: z
    .object({
      return_due: maybeText,
      remaining_return: maybeText,
      claims: z.array(z.object({ id: z.string(), amount: z.string(), currency: z.string() })).nullish(),
    })
    .nullish(),
});

export type RecoverySource = z.infer<typeof recoverySourceSchema>;
export type RecoveryCase = z.infer<typeof recoveryCaseSchema>;

/**
 * `undefined` becomes null in a JSON array, so an absent id and a null one give the same key.
 * `attempt_revision` stays out: a newer revision keeps the key.
 */
export const recoverySourceKey = (source: RecoverySource): string =>
  JSON.stringify([source.source_kind, source.attempt_id, source.resolution_case_id, source.financial_source_id]);

/**
 * `satisfies` checks the texts and keeps the literal keys, from which `CaseAction` is made. A new
 * action needs a row here and a case in `actionBody`.
 */
export const ACTION_TEXTS = {
  'payer-no-transfer': 'notSent',
  'receiver-no-receipt': 'notReceived',
  regenerate: 'getDetails',
  'cancel-unused': 'closeUnused',
  'transfer-statement': 'reportEarlier',
  'confirm-receipt': 'confirmReceipt',
  'successor-sent': 'sent',
  'successor-receipt': 'confirmReceipt',
  claim: 'recordReturn',
  confirm: 'confirmReceipt',
} as const satisfies Record<string, CaseTextKey>;

export type CaseAction = keyof typeof ACTION_TEXTS;

/**
 * Own keys only: with `in`, an action named `constructor` would pass. The order of
 * `allowed_actions` is kept, and a missing list gives none.
 */
export const offeredActions = (held: RecoveryCase | null): CaseAction[] =>
  (held?.allowed_actions ?? []).filter((action): action is CaseAction => Object.hasOwn(ACTION_TEXTS, action));

const STATE_TEXTS = new Map<string, CaseTextKey>([
  ['NO_TRANSFER_RECONCILIATION_REQUIRED', 'checkSent'],
  ['TRANSFER_ESTABLISHED_WITHOUT_PRIOR_SENT', 'checkArrived'],
  ['SUCCESSOR_AWAITING_TRANSFER', 'checkSent'],
  ['SUCCESSOR_PAYER_REPORTED_SENT', 'checkArrived'],
  ['PARTICIPANT_RECEIPT_RECONCILED', 'receiptConfirmed'],
  ['CANCELLED_NOT_SENT', 'closed'],
  ['CASE_OPEN', 'underReview'],
  ['OPEN', 'underReview'],
  ['EXACT_ALLOCATION_REQUIRED', 'underReview'],
  ['RETURN_AUTHORIZED', 'returnTitle'],
  ['PARTIAL_RETURN_CONFIRMED', 'returnTitle'],
  ['EXTERNAL_RETURN_CLAIMED', 'checkArrived'],
  ['SETTLED_RETURNED', 'refundConfirmed'],
  ['CLOSED_NO_AMOUNT_DUE', 'nothingDue'],
]);

/**
 * States outside the table read as waiting, so a new one still has a text.
 */
export const stateTextOf = (state: string): CaseTextKey => STATE_TEXTS.get(state) ?? 'waiting';

export function openBody(source: RecoverySource, order_revision: number, typedReason: string) {
  const { source_kind, attempt_id, attempt_revision, goods_case_id, financial_source_id } = source;
  const reason = typedReason.trim();
  if (!source_kind) return { order_revision, attempt_id, attempt_revision, reason };
  if (source_kind === 'A1_EXCESS') return { source_kind, attempt_id, order_revision, reason };
  if (source_kind === 'GOODS_RECOVERY_SOURCE')
    return { source_kind, goods_case_id, financial_source_id, order_revision, reason };
  // Any other kind is sent as `REMOVAL`, whatever it was called: `OTHER` goes out so too.
  const { resolution_case_id, resolution_order_revision } = source;
  return {
    source_kind: 'REMOVAL',
    resolution_case_id,
    resolution_order_revision,
    financial_source_id,
    order_revision,
    reason,
  };
}

/** Null where there is nothing to state: a confirmation without a claim. */
export function actionBody(
  held: RecoveryCase,
  action: CaseAction,
  entry: { reason: string; refund: string; claimId: string },
) {
  const base = { expected_revision: held.revision, reason: entry.reason.trim() };
  // For the id `case` at revision 3 this is `PARTICIPANT_STATEMENT:case:3`.
  const evidence_reference = `PARTICIPANT_STATEMENT:${held.id}:${held.revision}`;
  const money = { amount: held.binding?.amount, currency: held.binding?.currency };
  switch (action) {
    case 'payer-no-transfer':
    case 'receiver-no-receipt':
      return { ...base, no_transfer: true, no_unknown_operation: true, evidence_reference };
    case 'regenerate':
    case 'cancel-unused':
      return base;
    case 'transfer-statement':
    case 'successor-sent':
      return { ...base, ...money, evidence_reference, actual_transfer: true };
    case 'confirm-receipt':
    case 'successor-receipt':
      return { ...base, ...money, evidence_reference };
    // The typed refund comes after `...money` and so replaces the case's amount, 10.00 by 2.50,
    // while the currency stays.
    case 'claim':
      return {
        ...base,
        ...money,
        amount: entry.refund,
        claim_id: entry.claimId,
        actual_return: true,
        evidence_reference,
      };
    case 'confirm': {
      // The last claim is the one confirmed, with its own amount and currency, not the case's;
      // absent data, a null list and an empty one all end in null.
      const claim = held.data?.claims?.at(-1);
      return claim
        ? { ...base, amount: claim.amount, currency: claim.currency, claim_id: claim.id, evidence_reference }
        : null;
    }
  }
}
