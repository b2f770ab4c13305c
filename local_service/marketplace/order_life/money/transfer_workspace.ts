/*
 * Builds the buyer's view of transfers to sellers, with a card for each payment that holds what to
 * copy into a banking app. Surplus from the courier's advance appears beside them, first as a
 * source for a return and then as a case. Nothing is stored: number, reference and totals are
 * derived anew from the order at each call.
 */
import { exactMoney } from '../../../rides/fares';
import { type OrderLife, type Payment, type Portion, sumOf } from '../life';
import { excessOf } from './disputes';
import { canReportSent, coveredLines, openDisputeOf, paymentsOf } from './payments';

const CARD_STATES = {
  DUE: 'NOT_PAID',
  SENT: 'BUYER_REPORTED_SENT',
  RECEIVED: 'SELLER_CONFIRMED_RECEIVED',
  PROBLEM: 'PROBLEM_REPORTED',
};

/**
 * The ends of both ids tie a transfer to its order and payment: ids ending in 1a2b3c4d and 9f0e
 * give 1A2B3C4D-9F0E after the prefix.
 */
export const referenceOf = (life: OrderLife, payment: Payment): string =>
  `ORVA ${life.id.slice(-8)}-${payment.id.slice(-4)}`.toUpperCase();

/** A number of the country that stays the same for the same receiver. */
export function receivingNumber({ town }: OrderLife, receiverId: string): string {
  // The character codes are summed and cut to two digits: "AB" gives 65 + 66 = 131, so 31. They
  // replace the last two digits of the hint, which keeps its length. Different receivers can share
  // a number.
  const tail = sumOf([...receiverId].map((letter) => letter.charCodeAt(0))) % 100;
  return town.dialCode + town.nationalNumberHint.replace(/\D/g, '').slice(0, -2) + String(tail).padStart(2, '0');
}

function cardOf(life: OrderLife, payment: Payment) {
  // The cast relies on seller payments being asked with their portion, as acceptPortion does; a
  // payment to the courier has none and must not get here.
  const portion = life.portions.find(({ id }) => id === payment.portionId) as Portion;
  const currency = life.town.currency.code;
  const number = receivingNumber(life, portion.point.id);
  const [amount, reference] = [exactMoney(payment.amount), referenceOf(life, payment)];
  const dispute = openDisputeOf(life, payment);
  return {
    id: payment.id,
    revision: payment.revision,
    state: CARD_STATES[payment.state],
    can_report_sent: canReportSent(life, payment),
    can_open_pre_sent_recovery: !dispute && (payment.state === 'DUE' || payment.state === 'PROBLEM'),
    recovery_case_id: dispute?.id ?? null,
    problem: payment.problem,
    action_blockers: [],
    copy_values: {
      NUMBER: number,
      AMOUNT: amount,
      COMMENT: reference,
      ALL: `${number}\n${amount} ${currency}\n${reference}`,
    },
    instruction: {
      recipient_label: portion.point.sellerName,
      business_id: portion.point.businessId,
      venue_id: portion.venueId,
      receiving_identifier: number,
      amount,
      currency,
      reference,
      covered_lines: coveredLines(life, payment).map((line) => ({
        basket_line_id: line.id,
        quantity: line.quantity,
        amount: exactMoney(line.amount),
      })),
    },
  };
}

/** None until a seller who is paid directly has taken the order. */
export function transferWorkspace(life: OrderLife) {
  const transfers = paymentsOf(life, 'C_SELLER');
  const returns = life.disputes.filter(({ family }) => family === 'PARTICIPANT_RETURN');
  const currency = life.town.currency.code;
  // Once a return is opened, excessOf gives 0 for its payment, so it moves from the sources to the
  // cases.
  const sources = life.payments
    .filter((payment) => excessOf(life, payment) > 0)
    .map((payment) => ({
      source_kind: 'A1_EXCESS',
      attempt_id: payment.id,
      display_amount: exactMoney(excessOf(life, payment)),
      currency,
    }));
  if (transfers.length + returns.length + sources.length === 0) return null;
  // With 20 DUE, 30 SENT and 50 RECEIVED, the goods total is 100 and 50 remains, since a sent
  // payment still counts as open until it is confirmed.
  const total = (...states: Array<Payment['state']>) =>
    exactMoney(sumOf(transfers.filter(({ state }) => states.includes(state)).map(({ amount }) => amount)));
  return {
    currency,
    goods_total: total('DUE', 'SENT', 'RECEIVED', 'PROBLEM'),
    paid_seller_confirmed: total('RECEIVED'),
    awaiting_seller_confirmation: total('SENT'),
    not_yet_paid: total('DUE'),
    problem_amount: total('PROBLEM'),
    remaining: total('DUE', 'SENT', 'PROBLEM'),
    cards: transfers.map((payment) => cardOf(life, payment)),
    next_payment_id: transfers.find((payment) => canReportSent(life, payment))?.id ?? null,
    financial_recovery_cases: returns.map(({ id }) => ({ id })),
    financial_recovery_sources: sources,
  };
}
