/*
 * Handles work that a courier is paid for beyond the delivery, either tied to replacement goods or
 * asked for by itself. Work starts as PROPOSED or ACCEPTED through a replacement, or as COUNTERED
 * when the courier names an amount. Once it is ACCEPTED, the payer's consent is stored in the
 * order's consents under the case's subject, and only then can the courier's move complete it.
 * Once payments at the door exist, no new amount can be named and work still under way expires.
 * Amounts are whole hundredths until a record writes them out.
 */
import type { Fields } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import type { Assignment, OrderLife } from '../life';
import { doorPayments } from '../money/courier_money';
import { type Move, move } from '../moves';
import type { Question } from '../recipient/invitations';
import { conflict, requireOrdererPays, requireSame } from '../requests';
import {
  addCase,
  closeCase,
  consentSubject,
  type ExtraWork,
  isConsented,
  type RefusalCase,
  refusalCases,
  setWork,
} from './cases';

/**
 * Work in another state, such as COMPLETED or EXPIRED, gets no further moves and doesn't count as
 * undecided.
 */
const UNDER_WAY = ['PROPOSED', 'COUNTERED', 'ACCEPTED'];

/** In hundredths. */
export function workAmount(asked: unknown): number {
  // The digits are joined as text, so no fraction is ever multiplied: "8.5" gives "8" and "50",
  // hence 850. A sign, a third decimal or a missing amount fails the match and ends in the 422;
  // "0" passes and gives 0.
  const [, whole, fraction = ''] = /^(\d{1,6})(?:\.(\d{1,2}))?$/.exec(String(asked)) ?? [];
  if (!whole) throw new Refusal(422, { code: 'EXTRA_WORK_AMOUNT_INVALID' });
  return Number(whole + fraction.padEnd(2, '0'));
}

/**
 * ACCEPTED work still counts here until the payer consents, so the courier can name another amount
 * or decline up to that moment.
 */
const isUndecided = (life: OrderLife, one: RefusalCase) =>
  UNDER_WAY.includes(one.work?.state ?? '') && !isConsented(life, one);

const awaitsPayer = (life: OrderLife, one: RefusalCase) => one.work?.state === 'ACCEPTED' && !isConsented(life, one);

export const undecidedWork = (world: World, life: OrderLife): RefusalCase | undefined =>
  refusalCases(world, life).find((one) => isUndecided(life, one));

/** The courier names an amount: another one for work that is being agreed, else for work of their own. */
export function askExtraWork(world: World, life: OrderLife, amount: number): void {
  if (!life.assignment || doorPayments(life).length > 0) {
    throw new Refusal(409, 'This needs a courier who has not yet asked for the money.');
  }
  // Without undecided work a new case is opened with no refused line, so work that the payer has
  // already consented to is left as it is.
  const one = undecidedWork(world, life) ?? addCase(world, life, null);
  // The generation rises with each amount named, starting from 1 on a new case, so an answer to an
  // earlier amount no longer matches in decideWork.
  setWork(one, { state: 'COUNTERED', amount, counterGeneration: (one.work?.counterGeneration ?? 0) + 1 });
}

export function decideWork(life: OrderLife, one: RefusalCase, action: string, body: Fields): void {
  const seen = { expected_revision: one.work?.revision, counter_generation: one.work?.counterGeneration };
  // This comes before the action is looked at, so a decision on outdated work is reported as stale
  // even if its action would not be allowed either.
  requireSame(body, seen, 'EXTRA_WORK_REVISION_STALE');
  if (action === 'accept-counter' && one.work?.state === 'COUNTERED') {
    setWork(one, { state: 'ACCEPTED' });
  } else if (action === 'payer-consent' && body.consent === true && awaitsPayer(life, one)) {
    // When the recipient pays, the orderer can't consent in their place; the recipient's answer
    // comes through workQuestion instead.
    requireOrdererPays(life);
    life.consents.add(consentSubject(one));
  } else {
    throw conflict('EXTRA_WORK_ACTION_NOT_ALLOWED');
  }
}

/**
 * The most that the payer can owe for this case: goods with a maximum of 4675 and work of 600 make
 * 5275 together. Work without goods counts the goods as 0.
 */
function obligationOf(life: OrderLife, { amount, goods }: ExtraWork) {
  const currency = life.town.currency.code;
  return {
    currency,
    maximum_goods_exposure: goods && exactMoney(goods.maximum),
    extra_work_amount: exactMoney(amount),
    maximum_incremental_amount: exactMoney(amount + (goods?.maximum ?? 0)),
    replacement_goods: goods && {
      title: goods.source.terms.name,
      maximum_goods_exposure: exactMoney(goods.maximum),
      currency,
    },
  };
}

export function workRecord(life: OrderLife, assignment: Assignment, one: RefusalCase) {
  const { work } = one;
  if (!work) return null;
  const recipientPays = Boolean(life.recipient?.pays);
  return {
    state: work.state,
    revision: work.revision,
    data: {
      amount: exactMoney(work.amount),
      currency: life.town.currency.code,
      counter_generation: work.counterGeneration,
      task: {
        case_id: one.id,
        order_revision: life.revision,
        assignment_id: assignment.id,
        assignment_generation: assignment.generation,
      },
    },
    financial_obligation: obligationOf(life, work),
    payer_consent_current: isConsented(life, one),
    can_payer_consent: awaitsPayer(life, one) && !recipientPays,
    can_invite_recipient_payer: awaitsPayer(life, one) && recipientPays,
  };
}

/**
 * Offers the recipient a question only if the named case is at the named revision and awaits its
 * payer; otherwise it gives null. The subject is the same one that decideWork uses, so isConsented
 * needn't know who answered.
 */
export function workQuestion(world: World, life: OrderLife, body: Fields): Question | null {
  const one = refusalCases(world, life).find(({ id }) => id === body.extra_work_case_id);
  if (!one?.work || one.work.revision !== body.extra_work_revision || !awaitsPayer(life, one)) return null;
  return { subject: consentSubject(one), terms: { financial_obligation: obligationOf(life, one.work) } };
}

export function workMoves(world: World, life: OrderLife, one: RefusalCase): Move[] {
  const { work } = one;
  if (!work || !UNDER_WAY.includes(work.state)) return [];
  const name = `the extra work of case ${one.id}`;
  // Checked before the states, so even consented work expires if it was not done before the door
  // payments were asked for.
  if (doorPayments(life).length > 0)
    return move(`It is too late for ${name}`, 0, () => setWork(one, { state: 'EXPIRED' }));
  if (work.state === 'PROPOSED')
    return move(`The courier accepts ${name}`, 8, () => setWork(one, { state: 'ACCEPTED' }));
  // COUNTERED work and ACCEPTED work without consent wait here for a person's decision, not for a
  // move.
  if (!isConsented(life, one)) return [];
  return move(`The courier does ${name}`, 2, () => {
    // The revision stays, and with it the payer's consent.
    work.state = 'COMPLETED';
    // Added up, because one order can have several cases with completed work.
    life.extraWork += work.amount;
    if (work.goods) closeCase(world, life, one, 'REPLACED', work.goods);
  });
}
