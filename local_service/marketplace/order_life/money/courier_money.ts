/*
 * Derives from an order what its payer owes the courier, and shapes it into records. advanceOf
 * sets the money asked ahead, askAtDoor later adds the goods still uncovered and the services, and
 * doorPayments picks those door payments out again. participantRecord shows the first stage and
 * doorMoney the second, as transfer attempts or as one itemised cash sum. The totals are worked
 * out from the order at each call, while a payment already asked keeps its amount.
 */
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { shopperFees, shopperGoods } from '../../shoppers/collections';
import { paysCash } from '../agreement/plan';
import { type Assignment, goodsMaximum, goodsTotal, type OrderLife, type Payment, sumOf } from '../life';
import { askPayment, courierGoods, isReceived, paymentsOf } from './payments';
import { receivingNumber, referenceOf } from './transfer_workspace';

const TRANSFER_STATES = {
  DUE: 'AWAITING_TRANSFER',
  SENT: 'PAYER_REPORTED_SENT',
  RECEIVED: 'COURIER_CONFIRMED_RECEIVED',
  PROBLEM: 'PROBLEM_REPORTED',
};
const CASH_STATES = {
  DUE: 'CASH_DUE',
  SENT: 'PAYER_REPORTED_CASH_HANDED_OVER',
  RECEIVED: 'COURIER_CONFIRMED_CASH_RECEIVED',
  PROBLEM: 'CASH_PROBLEM',
};

/** The most that the courier's goods may cost; none where nothing is paid ahead. */
export const advanceOf = (life: OrderLife): number =>
  life.family === 'A' && courierGoods(life) > 0 ? courierGoods(life) + goodsMaximum(life) - goodsTotal(life) : 0;

/**
 * An advance of zero counts as settled. Otherwise a payment reported as sent is not enough: its
 * state must be RECEIVED.
 */
export const isAdvanced = (life: OrderLife): boolean =>
  advanceOf(life) === 0 || paymentsOf(life, 'A1_PREFUND').some(isReceived);

export const doorPayments = (life: OrderLife): Payment[] => paymentsOf(life, 'B_REIMBURSEMENT', 'FINAL_SERVICE');

/** A changed access replaces the stair fee that was agreed. */
export function stairsDue({ agreement, assignment }: OrderLife): number {
  const access = assignment?.access;
  // Without a changed access the quoted stair fee holds, or 0 when there is no agreement yet. With
  // one, a choice other than PAID_STAIRS costs nothing.
  if (!access) return agreement?.quote.stairs ?? 0;
  return access.choice === 'PAID_STAIRS' ? access.fee : 0;
}

/**
 * Each call adds new payments, so it must run once per order; the caller checks first that
 * doorPayments is empty.
 */
export function askAtDoor(world: World, life: OrderLife): void {
  // A replacement can cost more than was paid ahead.
  const goods = courierGoods(life) - sumOf(paymentsOf(life, 'A1_PREFUND').map(({ amount }) => amount));
  // With goods of 50 and 40 asked ahead, 10 is asked here. At 40 or less no reimbursement is
  // asked, and excessOf deals with the surplus.
  if (goods > 0) askPayment(world, life, 'B_REIMBURSEMENT', goods);
  askPayment(
    world,
    life,
    'FINAL_SERVICE',
    shopperFees(life) + (life.agreement?.quote.delivery ?? 0) + stairsDue(life) + life.extraWork,
  );
}

export function attemptRecord(life: OrderLife, { courier }: Assignment, payment: Payment) {
  const instruction = `${receivingNumber(life, courier.id)}\n${referenceOf(life, payment)}`;
  return {
    attempt_id: payment.id,
    revision: payment.revision,
    kind: payment.kind,
    state: TRANSFER_STATES[payment.state],
    portion_id: payment.portionId,
    data: {
      amount: exactMoney(payment.amount),
      currency: life.town.currency.code,
      instruction: { data: { instruction } },
    },
  };
}

export function participantRecord(life: OrderLife, assignment: Assignment) {
  const advance = advanceOf(life);
  return {
    a1_terms: advance
      ? { a1_requested_prefund_amount: exactMoney(advance), a1_requested_prefund_currency: life.town.currency.code }
      : null,
    attempts: paymentsOf(life, 'A1_PREFUND').map((payment) => ({ attempt: attemptRecord(life, assignment, payment) })),
  };
}

export function doorMoney(life: OrderLife, assignment: Assignment) {
  const due = doorPayments(life);
  // Before askAtDoor has run there is nothing to itemise, so a cash order also gets the attempts
  // form, with an empty list.
  if (!paysCash(life) || due.length === 0) {
    return { blockers: [], service_attempts: due.map((payment) => attemptRecord(life, assignment, payment)) };
  }
  const total = (payments: Payment[]) => exactMoney(sumOf(payments.map(({ amount }) => amount)));
  const goods = sumOf(paymentsOf(life, 'B_REIMBURSEMENT').map(({ amount }) => amount));
  // The cap keeps both shares at zero or more and their sum equal to the goods: with 30 to
  // reimburse and shopper goods of 50, the shares are 30 and 0.
  const ofShoppers = Math.min(goods, shopperGoods(life));
  return {
    blockers: [],
    cash_workspace: {
      currency: life.town.currency.code,
      actual_goods_reimbursement: exactMoney(goods - ofShoppers),
      zemra_goods_reimbursement: exactMoney(ofShoppers),
      zemra_service_fee_reimbursement: exactMoney(shopperFees(life)),
      delivery_service: exactMoney(life.agreement?.quote.delivery ?? 0),
      stair_fee: exactMoney(stairsDue(life)),
      extra_work: exactMoney(life.extraWork),
      total_cash_due: total(due),
      remaining_receipt_due: total(due.filter((payment) => !isReceived(payment))),
      cards: due.map((payment) => ({
        attempt_id: payment.id,
        revision: payment.revision,
        kind: payment.kind,
        amount: exactMoney(payment.amount),
        state: CASH_STATES[payment.state],
        repeat_payment_allowed: payment.state === 'DUE',
      })),
    },
  };
}
