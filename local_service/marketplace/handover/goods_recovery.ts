/*
 * Runs the cases that interrupt an order: a failed inspection, a changed stall price, prepared
 * goods that changed, and a cancellation. Routes and operations open a case, and a decision by the
 * buyer or seller, or a simulated move, takes it to its next state. Every such step goes through
 * moveCase, which raises the revision and keeps the order's hold in line with its open cases.
 * Requests quote a revision they have read, so many decisions on an outdated view are refused.
 * Removing goods or cancelling also rewrites the order's lines, portions and payments.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, trimmed } from '../../../src/toolkit/lenient_values';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { type Line, pricedLine } from '../baskets/lines';
import { fulfilments, orderForParty, portionAccessOf } from '../business/fulfilment/portions';
import { linesOf, type OrderLife, orderLives, type Portion } from '../order_life/life';
import { type Move, move, otherMoves } from '../order_life/moves';
import { newestOrderOf } from '../order_life/order_operations';
import { conflict, decisionOn, lifeOfRequest, missing, paramOf, requireSame } from '../order_life/requests';
import { currentLines, orderOf } from '../orders/orders';
import { collectionAt, hasCourierLeft, isGathered } from '../shoppers/collections';
import { goodsOf } from './goods_names';
import { isCollected, pickupTasks } from './pickup_tasks';

const PATH = '/api/kelvo/orders/:order/goods-recovery';
const HOLD = 'GOODS_RECOVERY_CASE_OPEN';
const ASKS_CONSENT = 'AWAITING_BUYER_SOURCE_CONSENT';
const ON_HOLD = 'PROTECTIVE_HOLD';
/**
 * A case in one of these states keeps the order on hold. States not listed here, such as
 * SOURCE_REWORK_COMPLETED, count as closed.
 */
const OPEN_STATES = [ON_HOLD, 'AWAITING_BUYER', ASKS_CONSENT, 'SOURCE_REWORK_REQUESTED', 'CANCELLATION_REQUESTED'];

type Case = {
  life: OrderLife;
  id: string;
  family: 'SOURCE_REFUSAL' | 'OBSERVED_SOURCE' | 'ORDER_CANCELLATION' | 'READY_EXCEPTION';
  state: string;
  /**
   * Rises with each moveCase, even if the state stays the same. A newly opened case is at 1.
   */
  revision: number;
  lineId?: string;
  /** The line as the stall offers it now. */
  successor?: Line;
  /** Whose prepared goods have changed. */
  portionId?: string;
  /** By portion: the sellers who have stopped for a cancellation. */
  cessations?: Record<string, true>;
};

const proposedTerms = ({ town }: OrderLife, { source: { terms }, quantity }: Line) => ({
  product_name: terms.name,
  unit_price: terms.unit_price,
  currency_code: town.currency.code,
  unit: terms.unit,
  requested_quantity: quantity,
});

/** Goods that failed their inspection or changed at their stall, and the cancellation of an order. */
export function registerGoodsRecovery(app: FastifyInstance, world: World): void {
  // Closed cases stay in the list, so the order's readback still shows them and a second
  // cancellation request is refused.
  const cases: Case[] = [];
  const casesOf = (life: OrderLife) => cases.filter((one) => one.life === life);
  // Either sign is enough: the courier has left, or at least one pickup task is collected.
  const hasLeft = (life: OrderLife) => hasCourierLeft(life) || pickupTasks(world, life).some(isCollected);
  // A payment that is still DUE, or a pickup payment in AWAITING_TRANSFER, doesn't count as begun.
  const paymentBegun = (life: OrderLife) =>
    life.payments.some(({ state }) => state !== 'DUE') ||
    pickupTasks(world, life).some(({ payment }) => payment && payment.state !== 'AWAITING_TRANSFER');

  // The hold is worked out from all the order's cases after the new state is set. With two open
  // cases, closing one keeps the hold, and closing the second lifts it.
  function moveCase(one: Case, state: string): void {
    Object.assign(one, { state, revision: one.revision + 1 });
    if (casesOf(one.life).some((other) => OPEN_STATES.includes(other.state))) one.life.holds.add(HOLD);
    else one.life.holds.delete(HOLD);
    orderLives(world).changed(one.life);
  }

  function openCase(life: OrderLife, family: Case['family'], state: string, about: Partial<Case> = {}) {
    const one = { life, id: world.random.uuid(), family, state, revision: 0, ...about };
    cases.push(one);
    // The case has to be in the list already, or moveCase wouldn't count it and the order would
    // get no hold. This call also takes the revision from 0 to 1.
    moveCase(one, state);
    return { case_id: one.id };
  }

  // The final state tells whether money had begun to move and still has to be reconciled.
  function cancel(one: Case): void {
    one.life.cancelled = true;
    orderLives(world).revised(one.life);
    moveCase(one, paymentBegun(one.life) ? 'CANCELLED_WITH_FINANCIAL_RECONCILIATION' : 'CANCELLED_RESOLVED');
  }

  /** Money that is already on its way stays as it is: taking it back is a payment case. */
  function removeLine(one: Case): void {
    const { life } = one;
    const line = life.lines.find(({ id }) => id === one.lineId);
    // Taking out the last line cancels the whole order, so that no order is left without lines.
    if (life.lines.length === 1) {
      cancel(one);
      return;
    }
    // The line goes first, because linesOf is used below to find portions that have become empty.
    life.lines = life.lines.filter((other) => other !== line);
    // Line and portion are matched through their shared point. The portion's revision rises, so a
    // seller's report that quotes the old one is refused as stale.
    const portion = life.portions.find(({ point }) => point.id === line?.point?.id);
    // If no portion is found, this matches a DUE payment without a portionId.
    const due = life.payments.find(({ portionId, state }) => portionId === portion?.id && state === 'DUE');
    if (portion) portion.revision += 1;
    // With 50 due and a line of 20, 30 stays due under the next revision.
    if (due && line) Object.assign(due, { amount: due.amount - line.amount, revision: due.revision + 1 });
    // Just the payment reduced above can be dropped here, when nothing is left to pay on it.
    life.payments = life.payments.filter((payment) => payment !== due || payment.amount > 0);
    life.portions = life.portions.filter((other) => linesOf(life, other).length > 0);
    orderLives(world).revised(life);
    // paymentBegun looks at the payments that remain, after the reduced one may have been dropped.
    moveCase(one, paymentBegun(life) ? 'CANCELLED_WITH_FINANCIAL_RECONCILIATION' : 'CANCELLED_RESOLVED');
  }

  // A portion with a report on hold can't be reported again until that case has moved on. The same
  // test picks the ready_targets in the readback.
  const mayReport = (life: OrderLife, portion: Portion) =>
    portion.status === 'READY' &&
    !life.cancelled &&
    !casesOf(life).some(({ portionId, state }) => portionId === portion.id && state === ON_HOLD);

  app.get(PATH, async (request) => {
    const { life, own } = orderForParty(world, request);
    // A cancellation concerns all portions, and other cases concern the portion that they name or
    // that holds their line.
    const concerns = (one: Case, portion: Portion) =>
      one.family === 'ORDER_CANCELLATION' ||
      one.portionId === portion.id ||
      linesOf(life, portion).some(({ id }) => id === one.lineId);
    // Without a list of own portions the reader sees all the order's cases.
    const seen = casesOf(life).filter((one) => !own || own.some((portion) => concerns(one, portion)));
    // These refusals are listed apart under source_refusals, with the case revision given as
    // package_revision, and are left out of cases.
    const waiting = seen.filter(({ state }) => state === 'AWAITING_BUYER');
    return {
      order_id: life.id,
      order_revision: life.revision,
      cases: seen
        .filter((one) => !waiting.includes(one))
        .map(({ id, family, state, revision, lineId, successor, portionId, cessations }) => ({
          case_id: id,
          family,
          state,
          revision,
          binding: { line_id: lineId, portion_id: portionId, portion_ids: life.portions.map((portion) => portion.id) },
          data: {
            proposed_terms: successor && proposedTerms(life, successor),
            protective_hold: state === ON_HOLD,
            plan_approved: state === 'CANCELLATION_REQUESTED',
            source_cessations: cessations,
          },
        })),
      source_refusals: (life.cancelled ? [] : waiting).map(({ id, revision, lineId = '' }) => ({
        id,
        product_name: goodsOf(world, life, lineId).product,
        package_revision: revision,
      })),
      ready_targets: (own ?? [])
        .filter((portion) => mayReport(life, portion))
        .map(({ id, revision }) => ({ subject_id: id, subject_kind: 'PORTION', subject_revision: revision })),
    };
  });

  app.post(`${PATH}/cancellations/request`, async (request) => {
    const life = lifeOfRequest(world, request);
    if (!trimmed(decisionOn(life, request).reason)) throw new Refusal(422, { code: 'REASON_REQUIRED' });
    // One cancellation case per order, whatever its state, and none after goods have been
    // collected or the courier has left.
    if (hasLeft(life) || casesOf(life).some(({ family }) => family === 'ORDER_CANCELLATION'))
      throw conflict('ORDER_CANCELLATION_NOT_AVAILABLE');
    return openCase(life, 'ORDER_CANCELLATION', 'CANCELLATION_REQUESTED');
  });

  // Both answers to a refusal share one route body. Rework keeps the order on hold until the goods
  // are corrected, while remove closes the case.
  for (const [action, decide] of Object.entries({
    rework: (one: Case) => moveCase(one, 'SOURCE_REWORK_REQUESTED'),
    remove: removeLine,
  })) {
    app.post(`${PATH}/source-refusals/:refusal/${action}`, async (request) => {
      const life = lifeOfRequest(world, request);
      const one = casesOf(life).find(
        ({ id, state }) => id === paramOf(request, 'refusal') && state === 'AWAITING_BUYER',
      );
      if (!one) throw missing('SOURCE_REFUSAL_NOT_FOUND');
      // The package_revision here is the case's revision from the readback, not that of a portion.
      requireSame(decisionOn(life, request), { package_revision: one.revision }, 'PACKAGE_REVISION_STALE');
      decide(one);
      return { case_id: one.id };
    });
  }

  function acceptSuccessor(one: Case, body: Fields): void {
    const { life, successor } = one;
    if (!successor) return;
    const { id, quantity, amount, maximum } = successor;
    // The buyer has to repeat the case revision and the quantity, so the consent covers the terms
    // they were shown.
    const consent = { expected_revision: one.revision, approve_exact_successor_terms: true, quantity };
    requireSame(body, consent, 'OBSERVED_SOURCE_TERMS_STALE');
    const order = orderOf(world, life);
    // The order takes the whole successor, with its new source terms, while the order's life takes
    // just amount and maximum. Both are needed: goodsOf reads names from the order, and removeLine
    // subtracts the amount kept in life.
    if (order) order.lines = order.lines.map((line) => (line.id === id ? successor : line));
    life.lines = life.lines.map((line) => (line.id === id ? { ...line, amount, maximum } : line));
    orderLives(world).revised(life);
    moveCase(one, 'SUCCESSOR_WORK_ACCEPTED');
  }

  for (const [action, decide] of Object.entries({ confirm: acceptSuccessor, remove: removeLine })) {
    app.post(`${PATH}/observed-sources/:line/${action}`, async (request) => {
      const life = lifeOfRequest(world, request);
      // The path names the line, not the case, so the state is needed to skip closed cases about
      // the same line.
      const one = casesOf(life).find(
        ({ lineId, state }) => lineId === paramOf(request, 'line') && state === ASKS_CONSENT,
      );
      if (!one) throw missing('OBSERVED_SOURCE_CASE_NOT_FOUND');
      decide(one, decisionOn(life, request));
      return { case_id: one.id };
    });
  }

  function sellerOf(request: FastifyRequest, portion_id: unknown) {
    // The business is looked up from the portion, not taken from the request, before access is
    // checked.
    const business_id = fulfilments(world).get(String(portion_id))?.portion.point.businessId;
    const access = portionAccessOf(world, request, 'fulfillment_manage', { business_id, portion_id });
    // The portion must belong to the order in the path, or a seller could act on one order under
    // another's address.
    if (access.life.id !== paramOf(request, 'order')) throw missing('ORDER_NOT_FOUND');
    return access;
  }

  function caseIn(request: FastifyRequest, state: string): Case {
    const one = cases.find(({ id, life }) => id === paramOf(request, 'case') && life.id === paramOf(request, 'order'));
    if (!one) throw missing('GOODS_RECOVERY_CASE_NOT_FOUND');
    // State and revision must both match. The state alone wouldn't notice a step that keeps it,
    // such as one seller's cessation.
    const isAsSeen = one.state === state && one.revision === fieldsOf(request.body).expected_revision;
    if (!isAsSeen) throw conflict('GOODS_RECOVERY_REVISION_STALE');
    return one;
  }

  function provedBody(request: FastifyRequest): Fields {
    const body = fieldsOf(request.body);
    // All three are required: the content, a reason and a description of the place.
    if (![body.content_base64, body.reason, body.location_description].every(trimmed))
      throw new Refusal(422, { code: 'GOODS_RECOVERY_EVIDENCE_REQUIRED' });
    return body;
  }

  app.post(`${PATH}/ready/:portion/report`, async (request) => {
    const { life, portion } = sellerOf(request, paramOf(request, 'portion'));
    // The subject_revision must equal the portion's current one, as given in ready_targets.
    if (!mayReport(life, portion) || provedBody(request).subject_revision !== portion.revision)
      throw conflict('GOODS_RECOVERY_REVISION_STALE');
    return openCase(life, 'READY_EXCEPTION', ON_HOLD, { portionId: portion.id });
  });

  app.post(`${PATH}/cases/:case/ready-correction`, async (request) => {
    // The case is read first because it tells which portion the caller must have access to. The
    // result of sellerOf isn't needed, just its checks.
    const one = caseIn(request, ON_HOLD);
    sellerOf(request, one.portionId);
    requireSame(
      provedBody(request),
      { same_actual_goods: true, safe_goods_observed: true },
      'SAME_SAFE_GOODS_REQUIRED',
    );
    // This state isn't an open one, so the hold ends unless another case keeps it, and the portion
    // can be reported again.
    moveCase(one, 'SAME_GOODS_REVALIDATED');
    return { case_id: one.id };
  });

  app.post(`${PATH}/cancellations/:case/portions/:portion/cease`, async (request) => {
    const { portion } = sellerOf(request, paramOf(request, 'portion'));
    const one = caseIn(request, 'CANCELLATION_REQUESTED');
    one.cessations = { ...one.cessations, [portion.id]: true };
    // The state stays, but the revision rises and the change is announced. If the first of two
    // sellers sends revision 1, the second has to send 2.
    moveCase(one, one.state);
    return { case_id: one.id };
  });

  /** A person who works a point says so themselves. */
  const haveAllStopped = ({ life, cessations }: Case) =>
    life.portions.every(({ id, point }) => !life.workedPoints.has(point.id) || cessations?.[id]);

  otherMoves(world).push((life) =>
    casesOf(life).flatMap((one): Move[] => {
      // Points that nobody works don't have to answer: with one worked portion of two, its
      // cessation is enough. The order is cancelled by this move, not by the last seller's
      // request.
      if (one.state === 'CANCELLATION_REQUESTED' && haveAllStopped(one))
        return move('The sellers stop for the cancellation', 5, () => cancel(one));
      // Completion is a closed state, so the next call offers no move for this case.
      return one.state === 'SOURCE_REWORK_REQUESTED'
        ? move(`The goods of case ${one.id} are corrected`, 10, () => moveCase(one, 'SOURCE_REWORK_COMPLETED'))
        : [];
    }),
  );

  world.operations.add(
    'order_fail_inspection',
    'A line of the newest order fails its inspection at the seller',
    { phone: '+992901234567', line: 0 },
    ({ phone, line = 0 }) => {
      const life = newestOrderOf(world, phone);
      // The line counts from 0, and a number past the end gives undefined, which is refused below.
      const lineId = life.lines[line]?.id;
      // A line can have one open case at a time. After an earlier case about it is closed, it can
      // fail again.
      const isOpen = casesOf(life).some((one) => one.lineId === lineId && OPEN_STATES.includes(one.state));
      if (!lineId || isOpen || life.cancelled || hasLeft(life))
        throw new Refusal(409, 'No such line waits at a seller.');
      return openCase(life, 'SOURCE_REFUSAL', 'AWAITING_BUYER', { lineId });
    },
  );

  world.operations.add(
    'order_stall_changes_price',
    'Goods of the newest order that a market shopper saw at a stall have another price now',
    { phone: '+992901234567', unit_price: '14.50' },
    ({ phone, unit_price = '14.50' }) => {
      const life = newestOrderOf(world, phone);
      const order = orderOf(world, life);
      // Takes the first current line whose source has no point and which has no find yet.
      const line = (order ? currentLines(order) : []).find(({ source, find }) => !source.point && !find);
      const isOpen = casesOf(life).some(({ state }) => state === ASKS_CONSENT);
      // Once the collection at that venue is gathered, its price can't change any more. One open
      // consent case blocks another for the whole order.
      if (!line || isOpen || life.cancelled || isGathered(collectionAt(life, line.source.venue.id)))
        throw new Refusal(409, 'No such line is still to be bought.');
      // The source and its terms are copied, so the order keeps its old price until the buyer
      // confirms. With 14.50 the readback proposes 14.50 while the line's amount is unchanged.
      const source = { ...line.source, terms: { ...line.source.terms, unit_price } };
      return openCase(life, 'OBSERVED_SOURCE', ASKS_CONSENT, {
        lineId: line.id,
        successor: pricedLine(line.id, source, line.quantity),
      });
    },
  );
}
