import { serviceAttempts } from '../../../buyer/order/order_decisions';
import { offeredActions, type RecoveryCase, stateTextOf } from '../../../buyer/payment/recovery_case';
import { caseText } from '../../../buyer/payment/recovery_case_text';
import { buyerCollectionEstimate, consolidatedText } from '../../../collection/shoppers/collection_copy';
import { collectedOrderSchema, isSearching, partKey, partsOf } from '../../../collection/shoppers/collection_records';
import { isOnHold } from '../../../protocol/recovery/goods_recovery_cases';
import { goodsRecoveryText } from '../../../protocol/recovery/goods_recovery_text';
import { executorOfferText } from '../../../ui_kit/copy/executor_offer_text';
import { buyerAmount } from '../../../ui_kit/format/amounts';
import { dotted } from '../../../ui_kit/format/dotted';
import { orderBucket } from '../../../ui_kit/format/order_presentation';
import type { TurnFacts } from './buyer_turns';

/** For whom the order waits while it isn't the buyer's turn, as far as the order's own heading doesn't say it. */
export function othersTurn({ family, panels, language, t }: TurnFacts): string[] {
  const { order, partial, recipient, refusal, participant, delivery, paymentCases } = family;
  if (partial) return [];
  const awaited = paymentCases.filter((held) => offeredActions(held).length === 0 && !isClosed(held.state));
  // Money that is to come back outlives the order.
  const refunds = awaited.filter(isReturn).map(({ binding, data, state }) => {
    const isReviewed = stateTextOf(state) === 'underReview';
    return dotted(
      caseText(language, 'returnTitle'),
      !isReviewed && data?.remaining_return && buyerAmount(data.remaining_return, binding?.currency, language),
      caseText(language, isReviewed ? 'underReview' : 'waiting'),
    );
  });
  if (orderBucket(order) !== 'active') return refunds;
  const attempts = [
    ...(participant?.attempts.map(({ attempt }) => attempt) ?? []),
    ...(delivery ? serviceAttempts(delivery) : []),
    ...Object.values(panels.pickups ?? {}).flatMap(({ payment }) => payment ?? []),
  ];
  const cases = panels.goods?.cases ?? [];
  // Goods that were divided since have left the search for one shopper behind.
  const parts = collectedOrderSchema.safeParse(order).data?.data.venue_groups.flatMap(partsOf) ?? [];
  const isAsked = (state: string) => order.payment_workspace?.cards.some((card) => card.state === state) === true;
  const hasCash = (state: string) =>
    delivery?.financial?.cash_workspace?.cards.some((card) => card.state === state) === true;
  const texts: readonly [holds: boolean, text: string][] = [
    [isAsked('BUYER_REPORTED_SENT'), t('kelvo.transfer.state.BUYER_REPORTED_SENT')],
    [
      recipient?.challenges.some(
        (one) => one.purpose === 'WILLINGNESS' && one.state === 'AWAITING' && one.can_open !== true,
      ) === true,
      t('kelvo.recipient.beforePreparation'),
    ],
    [parts.some((part) => isSearching(panels.searches?.[partKey(part)])), consolidatedText(language, 'search')],
    [order.zemra_groups.some(({ id, state }) => id && state === 'ACCEPTED'), buyerCollectionEstimate(language)],
    [order.courier_search?.state === 'PERSONAL_WAITING', executorOfferText(language, 'waiting')],
    [
      refusal?.resolution_cases.some((one) => one.extra_work?.state === 'PROPOSED') === true,
      t('kelvo.expense.extra.PROPOSED'),
    ],
    [hasCash('PAYER_REPORTED_CASH_HANDED_OVER'), t('kelvo.cash.waitingCourier')],
    [attempts.some(({ state }) => state === 'PAYER_REPORTED_SENT'), t('kelvo.state.PAYER_REPORTED_SENT')],
    [hasCash('CASH_PROBLEM'), t('kelvo.cash.state.CASH_PROBLEM')],
    [attempts.some(({ state }) => state === 'PROBLEM_REPORTED'), t('kelvo.transfer.state.PROBLEM_REPORTED')],
    [Boolean(delivery?.failed_handoff), t('kelvo.failedHandoff')],
    [cases.some(isOnHold), goodsRecoveryText(language, 'hold')],
    [
      cases.some(({ family: kind }) => kind === 'ORDER_CANCELLATION'),
      dotted(goodsRecoveryText(language, 'cancellation'), goodsRecoveryText(language, 'pending')),
    ],
    [!awaited.every(isReturn), caseText(language, 'waiting')],
  ];
  return [...texts.flatMap(([holds, text]) => (holds ? text : [])), ...refunds];
}

const isReturn = ({ family }: RecoveryCase) => family === 'PARTICIPANT_RETURN';

const CLOSED = ['PARTICIPANT_RECEIPT_RECONCILED', 'CANCELLED_NOT_SENT', 'SETTLED_RETURNED', 'CLOSED_NO_AMOUNT_DUE'];
const isClosed = (state: string) => CLOSED.includes(state);
