/*
 * Holds the rules for an order's payments: which goods are paid to the seller directly and which
 * through the courier, and how a payment moves between states. askPayment creates one as DUE,
 * reportSent takes it to SENT on the payer's word, and movePayment makes each change of state.
 */
import type { World } from '../../../world';
import { goodsTotal, linesOf, type OrderLife, type Payment, type PlacedLine, type Portion, sumOf } from '../life';
import { conflict } from '../requests';

/** A buyer who collects pays at the handover. */
export const isPaidDirectly = (life: OrderLife, portion: Portion): boolean =>
  life.destination !== null && (life.family === 'C' || life.directPointIds.includes(portion.point.id));

export const portionAmount = (life: OrderLife, portion: Portion): number =>
  sumOf(linesOf(life, portion).map((line) => line.amount));

/** The goods that the courier pays for on the way. */
export const courierGoods = (life: OrderLife): number =>
  goodsTotal(life) -
  sumOf(life.portions.filter((one) => isPaidDirectly(life, one)).map((one) => portionAmount(life, one)));

export const paymentsOf = (life: OrderLife, ...kinds: Array<Payment['kind']>): Payment[] =>
  life.payments.filter(({ kind }) => kinds.includes(kind));

/** The goods that a transfer to a seller is for. */
export function coveredLines(life: OrderLife, { portionId, lineId }: Payment): PlacedLine[] {
  const lines = life.portions.filter(({ id }) => id === portionId).flatMap((portion) => linesOf(life, portion));
  return lines.filter(({ id }) => (lineId ? id === lineId : life.payments.every((other) => other.lineId !== id)));
}

export const isReceived = ({ state }: Payment): boolean => state === 'RECEIVED';

export function askPayment(world: World, life: OrderLife, kind: Payment['kind'], amount: number, portion?: Portion) {
  // Null marks money that goes to the courier and not to a seller's portion.
  const portionId = portion?.id ?? null;
  const payment: Payment = {
    id: world.random.uuid(),
    revision: 1,
    kind,
    portionId,
    amount,
    state: 'DUE',
    problem: null,
  };
  life.payments.push(payment);
  return payment;
}

/**
 * Each move raises the revision, which makes earlier views of the payment stale, and clears an old
 * problem unless a new one is given.
 */
export function movePayment(payment: Payment, state: Payment['state'], problem: string | null = null): void {
  Object.assign(payment, { state, problem, revision: payment.revision + 1 });
}

/**
 * A case in one of these states no longer holds its payment back, so a DUE payment can be reported
 * or disputed again.
 */
const CLOSED_DISPUTES = ['CANCELLED_NOT_SENT', 'PARTICIPANT_RECEIPT_RECONCILED'];

export const openDisputeOf = (life: OrderLife, payment: Payment) =>
  life.disputes.find(
    (one) => one.family === 'PRE_SENT_PAYMENT' && one.paymentId === payment.id && !CLOSED_DISPUTES.includes(one.state),
  );

export const canReportSent = (life: OrderLife, payment: Payment): boolean =>
  payment.state === 'DUE' && !life.cancelled && !openDisputeOf(life, payment);

/** The payer's word only: the payment counts once its receiver has confirmed it. */
export function reportSent(life: OrderLife, payment: Payment | undefined, revision: unknown): Payment {
  // The comparison is strict, so a revision sent as the text "1" does not match the number 1.
  if (!payment || payment.revision !== revision || !canReportSent(life, payment)) {
    throw conflict('PAYMENT_ATTEMPT_REVISION_STALE');
  }
  movePayment(payment, 'SENT');
  return payment;
}
