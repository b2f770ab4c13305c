import { Blockers } from '../../../ui_kit/controls/blockers';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { orderBucket } from '../../../ui_kit/format/order_presentation';
import { amount } from '../../../ui_kit/format/reads';
import { codeText } from '../../../ui_kit/format/status_text';
import { Landmark } from '../../../ui_kit/frame/landmark';
import type { OrderExpense } from '../../history/expense_record';
import { canHandCash, isStillAsked, ordererPays } from '../order_decisions';
import type { Delivery, FollowedOrder, PaymentAttempt } from '../order_reads';

const SUMS = [
  ['kelvo.cash.goodsOnce', 'actual_goods_reimbursement'],
  ['kelvo.cash.zemraGoods', 'zemra_goods_reimbursement'],
  ['kelvo.expense.zemraFee', 'zemra_service_fee_reimbursement'],
  ['kelvo.deliveryAmount', 'delivery_service'],
  ['kelvo.stairFee', 'stair_fee'],
  ['kelvo.expense.component.EXTRA_WORK', 'extra_work'],
  ['kelvo.cash.total', 'total_cash_due'],
  ['kelvo.cash.remaining', 'remaining_receipt_due'],
] as const;

type Props = {
  order: FollowedOrder;
  delivery: Delivery;
  expenses: OrderExpense | null;
  busy: boolean;
  t: Translate;
  onSent: (card: PaymentAttempt) => void;
};

export function BuyerCashSettlement({ order, delivery, expenses, busy, t, onSent }: Props) {
  const cash = delivery.financial?.cash_workspace;
  const cards = cash?.cards.filter((card) => isStillAsked(order, card)) ?? [];
  // The sums name all that was due before.
  const isCancelled = orderBucket(order) === 'cancelled';
  if (!cash || (isCancelled && cards.length === 0)) return null;
  return (
    <Card title={t('kelvo.cash.workspace')}>
      <Notice text={t('kelvo.cash.onceOnly')} />
      <Notice text={t('kelvo.cash.claimNotReceipt')} />
      {!isCancelled && (
        <>
          {SUMS.map(([key, field]) => (
            <Value key={key} title={t(key)} value={amount(cash[field], cash.currency)} />
          ))}
          {Boolean(expenses?.blockers.length) && <Notice text={t('kelvo.expense.notFinal')} />}
          <Blockers values={expenses?.blockers} t={t} />
        </>
      )}
      <Notice text={t('kelvo.cash.reserveSeparate')} />
      {cards.map((card) => (
        <Landmark key={card.attempt_id} place={`cash:${card.attempt_id}`}>
          <Card title={codeText(t, 'kelvo.cash.kind.', card.kind, 'kelvo.paymentPlan')}>
            <Value title={t('kelvo.amount')} value={amount(card.amount, cash.currency)} />
            <Notice text={codeText(t, 'kelvo.cash.state.', card.state)} />
            {canHandCash(order, card) && (
              <Button title={t('kelvo.cash.reportHanded')} disabled={busy} onPress={() => onSent(card)} />
            )}
            {card.state === 'CASH_DUE' && !ordererPays(order) && <Notice text={t('kelvo.recipient.separatePayer')} />}
            {card.state === 'PAYER_REPORTED_CASH_HANDED_OVER' && <Notice text={t('kelvo.cash.waitingCourier')} />}
            {card.state === 'CASH_PROBLEM' && <Notice text={t('kelvo.transfer.problemNoRepeat')} />}
          </Card>
        </Landmark>
      ))}
    </Card>
  );
}
