/*
 * Serves the handoff as a fixed sequence: both people attest to seeing each other, the courier
 * enters the shopper's pair code, then the shopper's money code, then attests to packages, and the
 * shopper enters the courier's goods code. Commands go through visit, which settles who is asking,
 * and a generation check before a step changes the shared Meeting. A wrong code is an answer of
 * false, while a step out of order or by the wrong side throws. The reads report the same state,
 * and one of them also issues the money code.
 */
import { isDeepStrictEqual } from 'node:util';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, readJson, textOf } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { SAMPLE_WORK } from '../ground/sample_work';
import { challengeRecord, enterCode, isOpen, issueCode, showCode } from '../handover/codes';
import { portraitWire } from '../order_life/delivery/portrait';
import { conflict, missing, paramOf, requireSame } from '../order_life/requests';
import {
  CARDS,
  isPaid,
  isPaired,
  type Meeting,
  meetAgain,
  meetingChanged,
  meetingOf,
  type Participant,
  packageRevision,
  SAMPLE_GOODS,
} from './meeting';

/** A readback repeats the id under this name. */
const TASK = '/api/kelvo/protocol/assignments/:assignment_id/tasks/:zemra_task_id';
const EXCHANGE = '/api/kelvo/assignments/:assignment_id/pickup/zemra-handoff';
const STALE = 'HANDOFF_BINDING_STALE';
const SETTLEMENT = { total: '86.50', currency: 'TJS' };
/**
 * The payment step must send back both values, as handoffRecord gives them.
 */
const ATTEMPT = { attempt_id: SAMPLE_WORK.order, revision: 1 };

const denied = () => new Refusal(403, { code: 'HANDOFF_PARTICIPANT_PERMISSION_DENIED' });

/**
 * Each code is shown by one side and entered by the other, so the steps name the side they belong
 * to.
 */
function requireSide(side: Participant, wanted: Participant): void {
  if (side !== wanted) throw denied();
}

const generations = ({ generation }: Meeting) => ({
  assignment_generation: generation,
  zemra_assignment_generation: generation,
});

/** False for a wrong code. */
function pairStep(world: World, meeting: Meeting, side: Participant, body: Fields): boolean {
  switch (body.action) {
    case 'VISUAL_ATTEST': {
      // Each side attests to the other's portrait, so the courier has to send the revision on the
      // shopper's card.
      const { portrait_revision } = CARDS[side === 'COURIER' ? 'ZEMRA' : 'COURIER'];
      requireSame(body, { person_seen: true, counterpart_portrait_revision: portrait_revision }, STALE);
      meeting.seenBy.add(CARDS[side].user_id);
      return true;
    }
    // This undoes both sightings and the pair code, so isPaired turns false and the exchange steps
    // are refused until the two have paired again. The money code, attested goods and received
    // packages are left as they are.
    case 'WRONG_PERSON':
      meeting.wrongPersonReports.push(textOf(body.reason));
      meeting.seenBy.clear();
      meeting.pairCode = null;
      return true;
    case 'ISSUE':
      requireSide(side, 'ZEMRA');
      // A new code would replace the used one and so unpair the meeting. Before pairing, issuing
      // again is allowed, and the earlier challenge id then no longer matches.
      if (isPaired(meeting)) throw conflict('PAIR_ALREADY_VERIFIED');
      meeting.pairCode = issueCode(world, 'PAIR_MEETING');
      return true;
    case 'VERIFY':
      requireSide(side, 'COURIER');
      // A missing, expired or locked code gives false too, just like wrong digits.
      return enterCode(world, meeting.pairCode, body.challenge_id, body.code);
    default:
      throw new Refusal(422, { code: 'PAIR_ACTION_UNKNOWN' });
  }
}

/** Sorted, so that the order of choosing doesn't matter. */
function namedPackages(meeting: Meeting, revisions: unknown): string[] {
  // Received packages drop out here, so they can't be handed over twice.
  const waiting = SAMPLE_GOODS.map(({ id }) => id).filter((id) => !meeting.received.has(id));
  const named = Object.entries(fieldsOf(revisions));
  // A waiting package has revision 1, so id with 1 passes. Once it is received, neither 1 nor 2
  // passes, because the id is no longer in waiting.
  const isCurrent = named.every(([id, revision]) => waiting.includes(id) && revision === packageRevision(meeting, id));
  // The length check is needed because every() is true for an empty list, which would let a
  // request without packages through.
  if (named.length === 0 || !isCurrent) throw conflict('PACKAGE_REVISION_STALE');
  return named.map(([id]) => id).sort();
}

/**
 * Both lists come sorted from namedPackages, so equal sets compare equal. A code attested for two
 * packages isn't found for one of them, and before any attest the result is null.
 */
const goodsCodeFor = (meeting: Meeting, packageIds: string[]) =>
  isDeepStrictEqual(meeting.goods?.packageIds, packageIds) ? meeting.goods?.code : null;

/** False for a wrong code. */
function exchangeStep(world: World, meeting: Meeting, side: Participant, action: string, body: Fields): boolean {
  // The order of checks matters: pairing comes first, then the side, and the payment step is
  // handled before the check that money was received, since it is the step that makes isPaid true.
  if (!isPaired(meeting)) throw conflict('PAIR_VERIFICATION_REQUIRED');
  requireSide(side, action === 'goods-code' ? 'ZEMRA' : 'COURIER');
  if (action === 'payment-code') {
    requireSame(body, { attempt_id: ATTEMPT.attempt_id, attempt_revision: ATTEMPT.revision }, STALE);
    return enterCode(world, meeting.moneyCode, body.challenge_id, body.code);
  }
  if (!isPaid(meeting)) throw conflict('MONEY_RECEIPT_REQUIRED');
  const packageIds = namedPackages(meeting, body.package_revisions);
  if (action === 'goods-attest') {
    requireSame(body, { goods_received: true }, STALE);
    // Attesting again replaces both the package list and its code, so the former goods code can't
    // be entered any more.
    meeting.goods = { packageIds, code: issueCode(world, 'GOODS_RECEIPT') };
    return true;
  }
  const isRight = enterCode(world, goodsCodeFor(meeting, packageIds), body.challenge_id, body.code);
  // The whole attested set is received together, and a wrong code leaves it untouched.
  if (isRight) for (const id of packageIds) meeting.received.add(id);
  return isRight;
}

/**
 * Both sides get the same record. Its package revisions are the ones that the goods steps expect
 * back, and its generations are those that command compares.
 */
function handoffRecord(world: World, meeting: Meeting) {
  return {
    command_binding: { zemra_task_id: SAMPLE_WORK.task, ...generations(meeting) },
    attempt: ATTEMPT,
    settlement: { components: SETTLEMENT },
    protocol: {
      // Showing the code is the shopper's word that the money came.
      money_receiver_claims: meeting.moneyCode?.wasShown ? [{ amount: SETTLEMENT.total }] : [],
      money_challenge: challengeRecord(world, meeting.moneyCode),
    },
    money_required: true,
    money_receipt_current: isPaid(meeting),
    package_revisions: Object.fromEntries(SAMPLE_GOODS.map(({ id }) => [id, packageRevision(meeting, id)])),
    package_details: SAMPLE_GOODS.map(({ id, product, label }) => ({
      package_id: id,
      label: `${label} · ${product}`,
      state: meeting.received.has(id) ? 'ACCEPTED' : 'INSPECTED',
    })),
  };
}

export function registerMeeting(app: FastifyInstance, world: World): void {
  /** The side is the signed-in person's own, whatever the request says. */
  function visit(request: FastifyRequest): { meeting: Meeting; side: Participant; given: Fields } {
    const { id } = passengerOf(world, request);
    // Later spreads win, so an id in the path overrides the same name in the body or query. The
    // exchange paths have no task id, so there it has to come from the query or body.
    const given = { ...fieldsOf(request.query), ...fieldsOf(request.body), ...fieldsOf(request.params) };
    const side = (['COURIER', 'ZEMRA'] as const).find((one) => CARDS[one].user_id === id);
    if (!side || given.assignment_id !== SAMPLE_WORK.assignment || given.zemra_task_id !== SAMPLE_WORK.task) {
      throw missing('HANDOFF_NOT_FOUND');
    }
    // Naming a participant is optional, but naming the other one is refused.
    if ((given.participant ?? side) !== side) throw denied();
    return { meeting: meetingOf(world), side, given };
  }

  function command(path: string, run: (meeting: Meeting, side: Participant, body: Fields) => boolean): void {
    app.post(path, async (request) => {
      const { meeting, side, given } = visit(request);
      // This runs before the step, so a command from an earlier meeting changes nothing.
      requireSame(given, { ...generations(meeting), context_generation: SAMPLE_WORK.context }, STALE);
      const accepted = run(meeting, side, given);
      // Both people are woken even when the code was wrong, as the try has been counted. A step
      // that throws skips this.
      meetingChanged(world);
      return { accepted };
    });
  }

  command(`${TASK}/pair`, (...step) => pairStep(world, ...step));
  for (const action of ['payment-code', 'goods-attest', 'goods-code']) {
    command(`${EXCHANGE}/${action}`, (meeting, side, body) => exchangeStep(world, meeting, side, action, body));
  }

  app.get(`${TASK}/pair`, async (request) => {
    const { meeting, side } = visit(request);
    return {
      assignment_id: SAMPLE_WORK.assignment,
      zemra_task_id: SAMPLE_WORK.task,
      participant: side,
      binding_key: `meeting ${meeting.generation}`,
      ...generations(meeting),
      cards: CARDS,
      visually_confirmed_by: [...meeting.seenBy],
      pair_verified: isPaired(meeting),
      challenge: challengeRecord(world, meeting.pairCode),
      server_time: world.clock.iso(),
    };
  });

  app.get(`${TASK}/pair/show`, async (request) => {
    const { meeting, side } = visit(request);
    requireSide(side, 'ZEMRA');
    return showCode(world, meeting.pairCode);
  });

  app.get(`${TASK}/portrait/:person`, async (request) => {
    visit(request);
    // A value other than COURIER gives the shopper's card.
    const card = CARDS[paramOf(request, 'person') === 'COURIER' ? 'COURIER' : 'ZEMRA'];
    return { ...card, ...portraitWire(card.display_name) };
  });

  app.get(`${EXCHANGE}/current`, async (request) => {
    const { meeting } = visit(request);
    // Nobody asks for the money code, so there is an open one for as long as money is owed.
    if (isPaired(meeting) && !isPaid(meeting) && !isOpen(world, meeting.moneyCode)) {
      // An open code is kept, so repeated reads return the same challenge. One that has expired or
      // been locked by wrong tries is replaced at the next read.
      meeting.moneyCode = issueCode(world, 'MONEY_RECEIPT');
    }
    return handoffRecord(world, meeting);
  });

  app.get(`${EXCHANGE}/receipt-code`, async (request) => {
    const { meeting, side, given } = visit(request);
    // Purposes other than money mean the goods code. Its package revisions come as JSON text in
    // the query and must name exactly the attested set.
    const isMoney = given.purpose === 'MONEY_RECEIPT';
    const code = isMoney
      ? meeting.moneyCode
      : goodsCodeFor(meeting, namedPackages(meeting, readJson(textOf(given.package_revisions))));
    // Without show=true either side may ask, and gets the challenge id and state but no digits.
    if (given.show !== 'true') return { challenge: challengeRecord(world, code) };
    requireSide(side, isMoney ? 'ZEMRA' : 'COURIER');
    // Read this before showCode, which sets wasShown. Afterwards a first showing would look like a
    // repeated one, and the courier wouldn't be woken to see the shopper's claim.
    const isNewClaim = isMoney && !code?.wasShown;
    const { showing_party_secret, server_time } = await showCode(world, code);
    if (isNewClaim) meetingChanged(world);
    return { ...showing_party_secret, server_time };
  });

  // Starts over with generation 2 after 1, nobody seen, no codes and no packages received.
  world.operations.add('handoff_again', "The workbench's courier and market shopper meet anew", {}, () =>
    meetAgain(world),
  );
  world.operations.add('handoff_side', 'Where their meeting stands, and what they reported', {}, () => {
    const meeting = meetingOf(world);
    const { received, wrongPersonReports } = meeting;
    return {
      seen: meeting.seenBy.size,
      paired: isPaired(meeting),
      paid: isPaid(meeting),
      received: received.size,
      reports: wrongPersonReports,
    };
  });
}
