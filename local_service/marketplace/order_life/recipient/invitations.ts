/*
 * Puts questions to the recipient of an order and carries out the answers. `invite` finds the
 * question for a purpose and stores it as a challenge with a proof and a deadline; `decide` checks
 * these and changes the order. Consents are kept in `life.consents` under the subject of the
 * question, so agreeing to one quote, plan or proposal says nothing about another.
 */
import type { Fields } from '../../../../src/toolkit/lenient_values';
import { exactMoney } from '../../../rides/fares';
import type { World } from '../../../world';
import { consentToPlan, paysCash } from '../agreement/plan';
import { quoteComponents } from '../agreement/quotes';
import { accessAmounts } from '../delivery/delivery';
import { type Challenge, goodsMaximum, type OrderLife } from '../life';
import { canReportSent, reportSent } from '../money/payments';
import { conflict } from '../requests';

const VALID_MS = 15 * 60_000;

/** What is asked and the part of the disclosure that tells it. */
export type Question = { subject: string; terms: object };
/**
 * Null means that the question can't be asked of this order as it stands; `invite` turns that into
 * a conflict.
 */
type QuestionReader = (life: OrderLife, body: Fields) => Question | null;

/** Other subjects (a shopper's fee, extra work) add a reader, and later look for their subject in `life.consents`. */
export const consentQuestions = (): QuestionReader[] => [];

const obligation = (life: OrderLife) => ({
  financial_obligation: { maximum_goods_exposure: exactMoney(goodsMaximum(life)), currency: life.town.currency.code },
});

function consentQuestion(world: World, life: OrderLife, body: Fields): Question | null {
  const [quote] = life.quotes;
  const access = life.assignment?.access;
  // A quote or a plan can only be asked about while it is the current one. Both show the
  // components of the first quote, and a quote id decides if both ids are given.
  if (body.quote_id || body.plan_id) {
    const isCurrent = body.quote_id ? quote?.id === body.quote_id : life.plan?.id === body.plan_id;
    const subject = body.quote_id ? `QUOTE:${body.quote_id}` : `PLAN:${body.plan_id}`;
    return quote && isCurrent ? { subject, terms: { components: quoteComponents(life, quote) } } : null;
  }
  if (body.access_proposal_id) {
    if (access?.id !== body.access_proposal_id) return null;
    // The choice is part of the subject too: consent to PAID_STAIRS does not serve for another
    // choice on the same proposal.
    const terms = { components: accessAmounts(life, access), access_choice: body.access_choice };
    return { subject: `ACCESS:${access.id}:${body.access_choice}`, terms };
  }
  if (!body.zemra_group_id && !body.extra_work_case_id) return { subject: 'GOODS', terms: obligation(life) };
  // The first reader that knows the question answers it; later ones are not called.
  return world.part(consentQuestions).reduce<Question | null>((found, read) => found ?? read(life, body), null);
}

function questionOf(world: World, life: OrderLife, body: Fields): Question | null {
  const pays = life.recipient?.pays;
  if (body.purpose === 'WILLINGNESS') {
    if (life.willingness !== 'PENDING') throw conflict('RECIPIENT_WILLINGNESS_ALREADY_RESOLVED');
    return { subject: 'WILLINGNESS', terms: pays ? obligation(life) : {} };
  }
  if (body.purpose === 'HANDOFF') return life.willingness === 'AFFIRMED' ? { subject: 'HANDOFF', terms: {} } : null;
  if (body.purpose === 'PAYER_CONSENT') return pays ? consentQuestion(world, life, body) : null;
  const payment = life.payments.find(({ id }) => id === body.attempt_id);
  if (body.purpose !== 'PAYMENT_SENT' || !pays || !payment || !canReportSent(life, payment)) return null;
  // Payments to a seller are told as phone transfers even under a cash plan; only the other kinds
  // can be cash.
  const method = payment.kind !== 'C_SELLER' && paysCash(life) ? 'CASH' : 'PHONE_TRANSFER';
  const instruction = { amount: exactMoney(payment.amount), currency: life.town.currency.code, method };
  return { subject: payment.id, terms: { instruction } };
}

export function invite(world: World, life: OrderLife, body: Fields): Challenge {
  const question = questionOf(world, life, body);
  if (!question) throw conflict('RECIPIENT_ORDER_REVISION_STALE');
  const { random, clock } = world;
  const purpose = body.purpose as Challenge['purpose'];
  // The handoff proof is a short code, padded so that 42 becomes "000042"; the other purposes get
  // a longer random one.
  const challenge: Challenge = {
    ...question,
    id: random.uuid(),
    purpose,
    state: 'AWAITING',
    proof: purpose === 'HANDOFF' ? String(random.integer(1_000_000)).padStart(6, '0') : random.hex(32),
    deadline: clock.now() + VALID_MS,
    opened: false,
  };
  // Asking the same thing again drops the unanswered challenge, so its proof stops working.
  // Answered ones stay in the list, which has the newest first.
  const isReplaced = (old: Challenge) => old.subject === challenge.subject && old.state === 'AWAITING';
  life.challenges = [challenge, ...life.challenges.filter((old) => !isReplaced(old))];
  return challenge;
}

/**
 * Expiry is worked out on reading and never stored. A challenge is already expired at the exact
 * moment of its deadline.
 */
export const stateOf = (world: World, { state, deadline }: Challenge): string =>
  state === 'AWAITING' && world.clock.now() >= deadline ? 'EXPIRED' : state;

export function decide(world: World, life: OrderLife, challenge: Challenge, body: Fields): void {
  const state = stateOf(world, challenge);
  if (state === 'EXPIRED') throw conflict('RECIPIENT_CHALLENGE_EXPIRED');
  // A second answer fails here as well, since the first one moved the state away from AWAITING.
  if (state !== 'AWAITING' || body.proof !== challenge.proof) throw conflict('RECIPIENT_CHALLENGE_GENERATION_STALE');
  // Purpose and action are matched as a pair, such as "WILLINGNESS AFFIRM". A pair without a
  // branch, which includes everything for HANDOFF, is refused as invalid.
  const step = `${challenge.purpose} ${body.action}`;
  if (step === 'WILLINGNESS AFFIRM') {
    life.willingness = 'AFFIRMED';
    // A paying recipient can agree to the goods in the same answer. Without that flag the
    // willingness counts, but preparation stays blocked.
    if (life.recipient?.pays && body.payer_consent === true) life.consents.add('GOODS');
  } else if (step === 'WILLINGNESS DECLINE') {
    life.willingness = 'DECLINED';
  } else if (step === 'PAYER_CONSENT CONSENT' && body.payer_consent === true) {
    // Comes before the consent is recorded, so that a plan which can't be consented to leaves no
    // consent behind.
    if (challenge.subject.startsWith('PLAN:')) consentToPlan(world, life);
    life.consents.add(challenge.subject);
  } else if (step === 'PAYMENT_SENT SENT') {
    const payment = life.payments.find(({ id }) => id === challenge.subject);
    reportSent(life, payment, payment?.revision);
  } else {
    throw conflict('RECIPIENT_DECISION_INVALID');
  }
  // Reached only when nothing above has thrown, so a refused decision leaves the challenge open
  // for another try. CONSENT and SENT end as AFFIRMED too.
  challenge.state = body.action === 'DECLINE' ? 'DECLINED' : 'AFFIRMED';
}
