/*
 * Serves the pickup at one place to its two parties, the buyer and the person who works there as
 * shopper. A GET builds the record of the task; a POST names an action, passes the scope check and
 * goes to the shopper's or the buyer's steps, which change the shared task in place. The usual
 * course is meeting code, agreed terms, money sent, settlement code, goods code. For each code one
 * party issues it and the other types it. A step out of turn answers `accepted: false`, while a
 * stale scope key throws a conflict.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, trimmed } from '../../../src/toolkit/lenient_values';
import { people } from '../../accounts/people';
import { passengerOf } from '../../accounts/sessions';
import { exactMoney } from '../../rides/fares';
import type { World } from '../../world';
import { provedBytes } from '../ground/proved_bytes';
import { orderLives } from '../order_life/life';
import { conflict, missing, paramOf, requireSame } from '../order_life/requests';
import { packageLabel } from '../shoppers/collection_wire';
import { linesAt } from '../shoppers/collections';
import { challengeRecord, enterCode, issueCode, showCode } from './codes';
import { goodsOf } from './goods_names';
import { takeGoodsCode } from './pickup_side';
import {
  amountAt,
  collectionOf,
  feeAt,
  goodsAt,
  isAgreed,
  isCollected,
  isMet,
  type PickupPayment,
  type PickupTask,
  pickupState,
  pickupTasks,
  portionsAt,
  scopeKey,
} from './pickup_tasks';

/** A readback repeats the ids under these names. */
const PATH = '/api/kelvo/orders/:order_id/buyer-pickup/:task_id';
const CASH = 'cash';

function scopeRecord(world: World, task: PickupTask) {
  const { life, venue } = task;
  return {
    scope_key: scopeKey(task),
    point: { label: venue.name, instructions: portionsAt(task)[0]?.point.label ?? '' },
    packages: linesAt(life, venue.id).map((line) => ({
      package_id: line.id,
      line_id: line.id,
      ...goodsOf(world, life, line.id),
      quantity: line.quantity,
      label: packageLabel(life.lines.indexOf(line)),
    })),
    settlement: {
      components: {
        actual_zemra_goods_reimbursement: exactMoney(goodsAt(task)),
        zemra_service_fee: exactMoney(feeAt(task)),
        total: exactMoney(amountAt(task)),
        currency: life.town.currency.code,
      },
    },
    buyer_name: people(world).get(life.buyerId)?.fullName,
    zemra_card: { display_name: collectionOf(task)?.shopper.name },
  };
}

function taskRecord(world: World, task: PickupTask, actor: string) {
  const { life, payment, codes } = task;
  const public_instructions = `${exactMoney(amountAt(task))} ${life.town.currency.code}`;
  return {
    actor_user_id: actor,
    order_id: life.id,
    task_id: task.venue.groupId,
    role: actor === life.buyerId ? 'BUYER' : 'ZEMRA',
    evidence_id: task.evidenceId,
    state: pickupState(task),
    pair_verified: isMet(task),
    terms_accepted: isAgreed(task),
    blockers: task.problem ? ['BUYER_PICKUP_PROBLEM_REVIEW_REQUIRED'] : [],
    challenges: {
      pair: challengeRecord(world, codes.pair),
      money: challengeRecord(world, codes.money),
      goods: challengeRecord(world, codes.goods),
    },
    payment: payment && {
      attempt_id: payment.id,
      revision: payment.revision,
      state: payment.state,
      data: { instruction: { method: 'CASH', data: { public_instructions } } },
    },
    available_routes: [
      {
        id: CASH,
        revision: 1,
        payer_country: life.town.countryCode,
        public_instructions,
      },
    ],
    scope: scopeKey(task) && scopeRecord(world, task),
    server_time: world.clock.iso(),
  };
}

/**
 * Checks in a fixed order: the state, then the attempt id and revision in the body, then
 * `isProved`, so no code is entered for a request that is out of turn. A payment opened at
 * revision 1 has 2 after MONEY_SENT; if MONEY_PROBLEM sends it back it has 3, which the next
 * MONEY_SENT must quote.
 */
function movePayment(
  { payment }: PickupTask,
  body: Fields,
  from: PickupPayment['state'],
  to: PickupPayment['state'],
  isProved = () => true,
): boolean {
  // Without a payment the state is undefined and matches no `from`, so the lines below can rely on
  // one.
  if (payment?.state !== from) return false;
  requireSame(body, { attempt_id: payment.id, attempt_revision: payment.revision }, 'PAYMENT_ATTEMPT_REVISION_STALE');
  if (!isProved()) return false;
  if (to !== from) Object.assign(payment, { state: to, revision: payment.revision + 1 });
  return true;
}

/** False for a step whose turn it isn't, and for a wrong code. */
function actAsBuyer(world: World, task: PickupTask, body: Fields): boolean {
  const { codes } = task;
  switch (body.action) {
    case 'MONEY_SENT':
      return movePayment(task, body, 'AWAITING_TRANSFER', 'PAYER_REPORTED_SENT');
    case 'MONEY_VERIFY':
      return movePayment(task, body, 'PAYER_REPORTED_SENT', 'RECIPIENT_CONFIRMED_RECEIVED', () =>
        enterCode(world, codes.money, body.challenge_id, body.code),
      );
    case 'REPORT_PROBLEM':
      // A blank text keeps the former problem and reports false. While a problem is stored,
      // pickupState can't reach READY_FOR_HANDOFF, so no goods code is issued or taken.
      task.problem = trimmed(body.problem) || task.problem;
      return trimmed(body.problem) !== '';
  }
  // The actions below need an explicit `confirmed: true`; those above don't.
  if (body.confirmed !== true) return false;
  switch (body.action) {
    case 'PAIR_VERIFY':
      return enterCode(world, codes.pair, body.challenge_id, body.code);
    case 'ACK_TERMS':
      // Stores the key instead of a flag: when the lines of this place change, so does the key,
      // and the agreement lapses.
      task.acceptedScope = scopeKey(task);
      return true;
    case 'MONEY_OPEN':
      if (!isMet(task) || !isAgreed(task) || task.payment) return false;
      requireSame(
        body,
        { amount: exactMoney(amountAt(task)), route_id: CASH, route_revision: 1 },
        'BUYER_PICKUP_SCOPE_STALE',
      );
      task.payment = { id: world.random.uuid(), revision: 1, state: 'AWAITING_TRANSFER' };
      return true;
    case 'GOODS_ISSUE':
      if (pickupState(task) !== 'READY_FOR_HANDOFF') return false;
      codes.goods = issueCode(world, 'FINAL_DELIVERY_RECEIPT');
      return true;
    default:
      return false;
  }
}

function actAsShopper(world: World, task: PickupTask, body: Fields): boolean {
  const { codes } = task;
  switch (body.action) {
    case 'PAIR_ISSUE':
      // A new meeting code after the meeting would replace the used one, and isMet would turn
      // false again.
      if (body.confirmed !== true || isMet(task)) return false;
      codes.pair = issueCode(world, 'PAIR_MEETING');
      return true;
    case 'PHOTO':
      provedBytes(body.content_base64, body.sha256);
      task.evidenceId = world.random.uuid();
      return true;
    case 'MONEY_ISSUE': {
      // Compared as numbers, so "45", "45.0" and 45 all match when 45 is due; a missing amount
      // becomes NaN and matches nothing.
      const isExact = body.confirmed === true && Number(body.amount) === Number(exactMoney(amountAt(task)));
      // The same state on both sides makes this a pure check. The revision stays as it is, so the
      // buyer can still quote it in MONEY_VERIFY.
      if (!movePayment(task, body, 'PAYER_REPORTED_SENT', 'PAYER_REPORTED_SENT', () => isExact)) return false;
      codes.money = issueCode(world, 'MONEY_RECEIPT');
      return true;
    }
    case 'MONEY_PROBLEM':
      if (!movePayment(task, body, 'PAYER_REPORTED_SENT', 'AWAITING_TRANSFER')) return false;
      codes.money = undefined;
      return true;
    case 'GOODS_CONFIRM':
      // takeGoodsCode passes on the current code's own id, so the id in the request has to be
      // compared here.
      return body.confirmed === true && body.challenge_id === codes.goods?.id && takeGoodsCode(world, task, body.code);
    default:
      return body.action === 'REPORT_PROBLEM' && actAsBuyer(world, task, body);
  }
}

export function registerPickupRoutes(app: FastifyInstance, world: World): void {
  // An unknown order, an unknown task and a person who is no party to it get the same answer.
  // While no worker is set, the buyer alone gets through.
  function taskOf(request: FastifyRequest): [task: PickupTask, actor: string] {
    const actor = passengerOf(world, request).id;
    const life = orderLives(world).get(paramOf(request, 'order_id'));
    const task = life && pickupTasks(world, life).find(({ venue }) => venue.groupId === paramOf(request, 'task_id'));
    if (!task || (actor !== life.buyerId && actor !== task.workerId)) throw missing('BUYER_PICKUP_TASK_NOT_FOUND');
    return [task, actor];
  }

  app.get(PATH, async (request) => taskRecord(world, ...taskOf(request)));

  app.post(PATH, async (request) => {
    const [task, actor] = taskOf(request);
    const body = fieldsOf(request.body);
    // Ties the step to the goods that the client saw. Without the emptiness check, a null key in
    // the body would equal the null key of goods that are still being collected.
    if (isCollected(task) || !body.scope_key || body.scope_key !== scopeKey(task))
      throw conflict('BUYER_PICKUP_SCOPE_STALE');
    const accepted = (actor === task.workerId ? actAsShopper : actAsBuyer)(world, task, body);
    orderLives(world).changed(task.life);
    return { accepted };
  });

  app.get(`${PATH}/show/:kind`, async (request) => {
    const [task, actor] = taskOf(request);
    const { pair, money, goods } = task.codes;
    // Each party can show just the codes that it issues. The Map finds nothing for another `kind`,
    // not even for inherited names such as `constructor`.
    const own = actor === task.workerId ? { pair, money } : { goods };
    const shown = await showCode(world, new Map(Object.entries(own)).get(paramOf(request, 'kind')));
    orderLives(world).changed(task.life);
    return { ...shown, actor_user_id: actor, scope: { scope_key: scopeKey(task) } };
  });
}
