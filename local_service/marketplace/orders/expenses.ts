/*
 * Works out what an order costs, what has been paid and what is still open, as the record that the
 * buyer sees. Goods, shoppers' fees, delivery and extra work are summed in hundredths, and
 * payments are then set against that total by state. The figures change basis as the order
 * proceeds: maximums and quotes give way to weighed amounts and agreed terms. Amounts are written
 * out only when the record is built, so the sums are made on whole numbers.
 */
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { findReward } from '../baskets/baskets';
import { isCollected, paidAt, pickupTasks } from '../handover/pickup_tasks';
import { goodsMaximum, isPrepared, type OrderLife, type Payment, type PlacedLine, sumOf } from '../order_life/life';
import { stairsDue } from '../order_life/money/courier_money';
import { refusalExpenses } from '../order_life/refusals/refusal_expenses';
import { collectionAt, feeOf, isGathered, isTaken, isUnderWay, needsShopper, UNCHOSEN } from '../shoppers/collections';
import { currentLines, type Order, payerKindOf, receiptMethodOf } from './orders';

/**
 * Typed by use: a payment state without an entry here could not be looked up below.
 */
const PAYMENT_STATES = {
  DUE: 'NOT_YET_PAID',
  SENT: 'AWAITING_PARTICIPANT_CONFIRMATION',
  RECEIVED: 'PARTICIPANT_CONFIRMED_RECEIVED',
  PROBLEM: 'PROBLEM_REPORTED',
};

const isDelivered = (life: OrderLife) => life.assignment?.state === 'DELIVERED';

/** Goods count with their agreed maximum until they are weighed. */
const isWeighed = (life: OrderLife, line: PlacedLine) =>
  isDelivered(life) ||
  isGathered(collectionAt(life, line.venueId)) ||
  life.portions.some((portion) => portion.point.id === line.point?.id && isPrepared(portion));

function servicesOf(life: OrderLife) {
  const { agreement, quotes } = life;
  // Before an agreement the first quote serves as the estimate, with the stairs it names. After
  // it, the agreed quote counts and stairsDue gives the stairs. An order with neither has no
  // delivery cost in its total.
  const quote = agreement?.quote ?? quotes[0];
  if (!quote) return [];
  const stairs = agreement ? stairsDue(life) : quote.stairs;
  const basis = agreement ? 'CURRENT_PAYER_CONSENTED_TERMS' : 'FROZEN_SERVICE_QUOTE_ESTIMATE';
  return [
    { kind: 'COURIER_DELIVERY', amount: quote.delivery },
    { kind: 'STAIR_WORK', amount: stairs },
  ]
    .filter(({ amount }) => amount > 0)
    .map((service) => ({ ...service, id: service.kind, basis, beneficiary: 'CURRENT_COURIER' }));
}

/**
 * Only collections that a shopper has taken cost anything. The fee's basis changes from estimate
 * to actual once the goods are gathered.
 */
const collectionsOf = (life: OrderLife) =>
  life.collections.filter(isTaken).map((collection) => ({
    id: `ZEMRA_WORK:${collection.venueId}`,
    kind: 'ZEMRA_WORK',
    venue_id: collection.venueId,
    amount: feeOf(life, collection),
    basis: isGathered(collection) ? 'ACTUAL_RESPONSIBLE_GOODS' : 'CONSENTED_ZEMRA_FEE_MAXIMUM_ESTIMATE',
    beneficiary: 'EXACT_PRIMARY_ZEMRA',
  }));

/**
 * One venue that needs a shopper and has no collection under way is enough to block a complete
 * total.
 */
const lacksShopper = (life: OrderLife) =>
  life.venues.some(({ id }) => needsShopper(life, id) && !isUnderWay(collectionAt(life, id)));

function goodsBasis(life: OrderLife): string {
  const weighed = life.lines.filter((line) => isWeighed(life, line)).length;
  // Comparing with the full count first means that an order without lines is reported as ACTUAL.
  if (weighed === life.lines.length) return 'ACTUAL';
  return weighed > 0 ? 'MIXED_ACTUAL_AND_MAXIMUM_ESTIMATE' : 'AGREED_MAXIMUM_ESTIMATE';
}

export function expenseRecord(world: World, order: Order) {
  const { life } = order;
  const pickups = pickupTasks(world, life);
  // The length is checked because every is true for an empty list, which would call an order
  // without pickups complete from the start.
  const isComplete = isDelivered(life) || (pickups.length > 0 && pickups.every(isCollected));
  const currency = life.town.currency.code;
  // A line with an amount of 4250 and a maximum of 4675 counts as 4675 until it is weighed and as
  // 4250 after that, so the total can fall as goods are prepared.
  const costOf = (lines: PlacedLine[]) =>
    sumOf(lines.map((line) => (isWeighed(life, line) ? line.amount : line.maximum)));
  // Transfers of the order and payments made at pickups are added together, so both reduce what is
  // still open.
  const paid = (state: Payment['state']) =>
    sumOf([...life.payments, ...pickups.flatMap(paidAt)].filter((one) => one.state === state).map((one) => one.amount));
  const refusals = refusalExpenses(world, life);
  // Money paid for goods that were since refused covers nothing in the present order. Of 5000
  // received with 2000 paid before, 3000 counts; the floor keeps it from going negative.
  const received = Math.max(0, paid('RECEIVED') - refusals.paidBefore);
  const services = [...collectionsOf(life), ...servicesOf(life), ...refusals.services];
  const goods = costOf(life.lines);
  const total = goods + sumOf(services.map(({ amount }) => amount));
  // Placed lines carry no title, so it is taken from the order's own lines by the shared id.
  const names = new Map(currentLines(order).map(({ id, source }) => [id, source.terms.name]));
  const goodsComponent = {
    id: 'GOODS',
    kind: 'GOODS',
    amount: goods,
    maximum_amount: exactMoney(goodsMaximum(life)),
    basis: goodsBasis(life),
    beneficiary: 'EXACT_GOODS_SELLERS_OR_SOURCES',
  };
  // Money on its way or reported as a problem lowers not_yet_paid but not
  // remaining_expense_receipt. With a total of 10000, 4000 received and 3000 sent, 3000 is not yet
  // paid while 6000 still lacks a receipt. If more was received than the total, both stop at zero
  // and the surplus shows as credit_pending. final_total stays null until the order is complete,
  // whereas the estimate is given throughout.
  return {
    order_id: life.id,
    order_revision: life.revision,
    currency,
    receipt_method: receiptMethodOf(life),
    payer_kind: payerKindOf(life),
    complete_total: isComplete,
    final_total: isComplete ? exactMoney(total) : null,
    current_goods_and_services_estimate: exactMoney(total),
    expense_categories: { goods: exactMoney(goods), collection_and_delivery: exactMoney(total - goods) },
    paid_participant_confirmed: exactMoney(received),
    awaiting_confirmation: exactMoney(paid('SENT')),
    problem_amount: exactMoney(paid('PROBLEM')),
    not_yet_paid: exactMoney(Math.max(0, total - received - paid('SENT') - paid('PROBLEM'))),
    remaining_expense_receipt: exactMoney(Math.max(0, total - received)),
    credit_pending: exactMoney(Math.max(0, received - total)),
    maximum_potential_search_reward_exposure: findReward(order.basket)?.maximum_exposure ?? exactMoney(0),
    components: [goodsComponent, ...services].map((one) => ({ ...one, amount: exactMoney(one.amount) })),
    venue_goods_totals: life.venues.map(({ id, name }) => ({
      venue_id: id,
      venue_name: name,
      amount: exactMoney(costOf(life.lines.filter(({ venueId }) => venueId === id))),
    })),
    goods: life.lines.map((line) => ({
      line_id: line.id,
      basket_line_id: line.id,
      title: names.get(line.id),
      amount: exactMoney(costOf([line])),
      venue_id: line.venueId,
      basis: isWeighed(life, line) ? 'ACTUAL_PREPARED_QUANTITY' : 'AGREED_MAXIMUM_ESTIMATE',
    })),
    ...refusals.record,
    reward_eligibility: [],
    payments: [
      ...life.payments.map((one) => ({ ...one, beneficiary: one.kind === 'C_SELLER' ? 'SELLER' : 'COURIER' })),
      ...pickups.flatMap(paidAt).map((one) => ({ ...one, beneficiary: 'ZEMRA' })),
    ].map(({ id, beneficiary, amount, state }) => ({
      attempt_id: id,
      beneficiary,
      amount: exactMoney(amount),
      currency,
      state: PAYMENT_STATES[state],
    })),
    blockers: [
      ...(lacksShopper(life) ? [UNCHOSEN] : []),
      ...(life.destination && !life.agreement ? ['CURRENT_DELIVERY_QUOTE_REQUIRED_FOR_COMPLETE_DOOR_TOTAL'] : []),
    ],
  };
}
