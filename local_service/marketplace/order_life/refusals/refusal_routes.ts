/*
 * Serves the refusal cases of an order over HTTP and adds the operations by which the courier's
 * side is played. A buyer's decision passes through checks of the order, the assignment and the
 * case, in that order, before it changes anything, and is answered with the case's new record.
 * Accepting or removing closes a case at once; a replacement may stay open until its extra work is
 * agreed and done. Registration also hooks the work into the order's moves and the recipient's
 * consent questions, which is how an open case goes on without a further request.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, textOf } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { type Line, pricedLine } from '../../baskets/lines';
import { sources } from '../../baskets/sources';
import { productPicture } from '../../goods/pictures';
import { productOf } from '../../goods/products';
import { type Assignment, type OrderLife, orderLives } from '../life';
import { otherMoves } from '../moves';
import { newestOrderOf } from '../order_operations';
import { consentQuestions } from '../recipient/invitations';
import { conflict, decisionOn, lifeOfRequest, missing, paramOf, requireSame } from '../requests';
import { closeCase, optionsOf, type RefusalCase, refusalCases, refuseLine, setWork } from './cases';
import { askExtraWork, decideWork, undecidedWork, workAmount, workMoves, workQuestion, workRecord } from './extra_work';

const PATH = '/api/kelvo/orders/:order/refusal-resolution';
const STALE = 'REFUSAL_CASE_REVISION_STALE';
const SPOILT = 0x7a5a32;

/** A case is never opened a second time, and the rules don't change. */
const FIXED = { refusal_generation: 1, policy_revision: 1 };

/**
 * Keys are the actions in the request path, values the names that optionsOf gives. An action not
 * listed here finds no option and is refused.
 */
const OPTIONS: Record<string, string> = { 'accept-as-is': 'ACCEPT_AS_IS', remove: 'REMOVE', replace: 'REPLACE' };

/**
 * A case of extra work alone has no refused line, so its reason, venue and line id come out
 * undefined and its evidence list empty.
 */
function caseRecord(life: OrderLife, assignment: Assignment, one: RefusalCase) {
  const { refused } = one;
  return {
    case_id: one.id,
    state: one.state,
    revision: one.revision,
    generation: FIXED.refusal_generation,
    policy_revision: FIXED.policy_revision,
    refusal_reason: refused?.reason,
    evidence_ids: refused && productOf(refused.line.source) ? [refused.evidenceId] : [],
    allowed_options: optionsOf(life, one),
    venue_id: refused?.line.source.venue.id,
    binding: { line_id: refused?.line.id },
    extra_work: workRecord(life, assignment, one),
  };
}

/** The new line, when the buyer has agreed to exactly what it costs now. */
function agreedLine(world: World, one: RefusalCase, body: Fields): Line {
  const source = sources(world).get(textOf(body.offer_id));
  // The replacement needs a seller's point and must come from the venue of the refused line. A
  // case without a refused line has no venue to match, so it can't be replaced.
  if (!source?.orderable || !source.point) throw conflict('OFFER_NOT_ELIGIBLE');
  if (source.venue.id !== one.refused?.line.source.venue.id) throw conflict('REPLACEMENT_EXACT_VENUE_GROUP_REQUIRED');
  const line = pricedLine(world.random.uuid(), source, body.quantity);
  // The line is priced afresh from the source, and the buyer's body must repeat each of these
  // terms exactly. If the price or the revision of the offer has moved since the buyer saw it, the
  // replacement is refused rather than made at other terms.
  const now = {
    offer_revision: source.revision,
    unit_price: source.terms.unit_price,
    currency: source.venue.town.currency.code,
    unit: source.terms.unit,
    tolerance_percent: source.tolerancePercent,
    maximum_goods_exposure: exactMoney(line.maximum),
  };
  requireSame(body, now, 'REPLACEMENT_PREPARATION_AUTHORIZATION_STALE');
  return line;
}

function decide(world: World, life: OrderLife, one: RefusalCase, action: string, body: Fields): void {
  // Case revision and fixed generations come first, so a decision on an older state of the case is
  // stale before its option is considered.
  requireSame(body, { expected_revision: one.revision, ...FIXED }, STALE);
  if (!optionsOf(life, one).includes(OPTIONS[action] ?? '')) throw conflict('REFUSAL_OPTION_NOT_ALLOWED');
  if (action !== 'replace') {
    closeCase(world, life, one, action === 'remove' ? 'REMOVED' : 'ACCEPTED_AS_IS');
    return;
  }
  // Both the line and the amount can throw, so they are settled before the case is touched; a
  // refused replacement leaves it as it was.
  const goods = agreedLine(world, one, body);
  const amount = workAmount(body.extra_work_amount);
  // With no extra work and the orderer paying, this very request is all the consent needed, so the
  // goods are replaced at once.
  if (amount === 0 && !life.recipient?.pays) {
    closeCase(world, life, one, 'REPLACED', goods);
    return;
  }
  // The case stays open until the courier and whoever pays have agreed too.
  one.revision += 1;
  // An amount of 600 starts as PROPOSED, for the courier to accept first. An amount of 0 gets here
  // only when the recipient pays; the courier has nothing to agree to, so it starts as ACCEPTED
  // and awaits the recipient's consent.
  setWork(one, { state: amount > 0 ? 'PROPOSED' : 'ACCEPTED', amount, goods });
}

/**
 * Each operation works on the newest order of the given phone, announces the change and answers
 * with the state of all the order's cases. If the run throws, no change is announced.
 */
function addRefusalOperations(world: World): void {
  const add = (name: string, about: string, example: object, run: (life: OrderLife, input: Fields) => void) =>
    world.operations.add(name, about, { phone: '+992901234567', ...example }, (input) => {
      const life = newestOrderOf(world, input.phone);
      run(life, input);
      orderLives(world).changed(life);
      return refusalCases(world, life).map(({ id, state, work }) => ({ id, state, extra_work: work?.state }));
    });
  add(
    'courier_refuses_line',
    'The courier refuses a line of the newest order at the stall; the buyer accepts, removes or replaces it',
    { line: 1, reason: 'VISIBLE_DAMAGE' },
    (life, { line = 1, reason = 'VISIBLE_DAMAGE' }) =>
      refuseLine(world, life, life.lines[Number(line) - 1]?.id, String(reason)),
  );
  add(
    'courier_asks_extra_work',
    'The courier asks this amount for extra work: for a replacement that is being agreed, else by itself',
    { amount: '8.00' },
    (life, { amount = '8.00' }) => askExtraWork(world, life, workAmount(amount)),
  );
  add('courier_declines_extra_work', 'The courier will not do the extra work that is being agreed', {}, (life) => {
    // This also finds work the courier has already accepted, as long as the payer has not
    // consented.
    const one = undecidedWork(world, life);
    if (!one) throw new Refusal(409, 'No extra work is being agreed.');
    setWork(one, { state: 'COURIER_DECLINED' });
  });
}

/**
 * To be called once for a world: the hooks at the end are pushed onto shared lists, so a second
 * call would offer the same moves twice.
 */
export function registerRefusals(app: FastifyInstance, world: World): void {
  // Cases are shown and decided only for an order that has a courier, because their records carry
  // the assignment's id and generation.
  function assigned(request: FastifyRequest): [OrderLife, Assignment] {
    const life = lifeOfRequest(world, request);
    if (!life.assignment) throw conflict('ASSIGNMENT_REQUIRED');
    return [life, life.assignment];
  }

  function caseOf(life: OrderLife, request: FastifyRequest): RefusalCase {
    // Looked up among the cases of this order alone, so the id of another order's case counts as
    // missing.
    const one = refusalCases(world, life).find(({ id }) => id === paramOf(request, 'case'));
    if (!one) throw missing('REFUSAL_CASE_NOT_FOUND');
    return one;
  }

  // Wraps a decision in the checks common to both POST routes. The assignment's generation is
  // compared as well, so a decision made under an earlier assignment is refused. The record is
  // built after the run and shows the result.
  const deciding = (run: (life: OrderLife, one: RefusalCase, action: string, body: Fields) => void) =>
    async function answer(request: FastifyRequest) {
      const [life, assignment] = assigned(request);
      const one = caseOf(life, request);
      const body = decisionOn(life, request);
      requireSame(body, { assignment_generation: assignment.generation }, STALE);
      run(life, one, paramOf(request, 'action'), body);
      orderLives(world).changed(life);
      return caseRecord(life, assignment, one);
    };

  app.get(PATH, async (request) => {
    const [life, assignment] = assigned(request);
    // A cancelled order still answers with its revision and assignment, but shows no cases.
    const cases = life.cancelled ? [] : refusalCases(world, life);
    return {
      order_id: life.id,
      order_revision: life.revision,
      assignment_id: assignment.id,
      assignment_generation: assignment.generation,
      resolution_cases: cases.map((one) => caseRecord(life, assignment, one)),
    };
  });

  app.get(`${PATH}/:case/evidence/:evidence`, async (request) => {
    const { refused } = caseOf(lifeOfRequest(world, request), request);
    // paramOf gives a string in every case, so a case without a refused line, whose evidence id is
    // undefined, can't match.
    const product = refused?.evidenceId === paramOf(request, 'evidence') && productOf(refused.line.source);
    if (!product) throw missing('EVIDENCE_NOT_FOUND');
    // The colour comes after the spread and so replaces the product's own, which sets the evidence
    // apart from the ordinary picture.
    const picture = productPicture({ ...product, colour: SPOILT });
    return { content_type: 'image/jpeg', content_base64: picture.toString('base64') };
  });

  app.post(
    `${PATH}/:case/:action`,
    deciding((...decision) => decide(world, ...decision)),
  );
  // This path has one segment more than the one above, so the two routes don't compete for the
  // same request.
  app.post(`${PATH}/:case/extra-work/:action`, deciding(decideWork));

  // The cases are read each time the moves are asked for, so work that is agreed later needs no
  // registration of its own.
  otherMoves(world).push((life) => refusalCases(world, life).flatMap((one) => workMoves(world, life, one)));
  world.part(consentQuestions).push((life, body) => workQuestion(world, life, body));
  addRefusalOperations(world);
}
