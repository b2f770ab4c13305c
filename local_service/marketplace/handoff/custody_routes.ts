/*
 * Serves handover issues of couriers and market shoppers over HTTP, on top of `custody_cases.ts`.
 * Each of the two sample cases is opened by its custodian; after support's review the other person
 * finds it among the incoming transfers and joins it, and from then on both read it and act on it
 * by its id. Tasks and assignments share their handlers, with paths, terms and field names filled
 * in by loops. Operations can hurry the review, clear the cases, or set up a return to a seller.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { type Fields, fieldsOf, trimmed } from '../../../src/toolkit/lenient_values';
import { passengerOf } from '../../accounts/sessions';
import { Refusal } from '../../refusal';
import type { World } from '../../world';
import { BAHOR } from '../business/businesses';
import { requireRevision } from '../ground/revisions';
import { SAMPLE_WORK } from '../ground/sample_work';
import { workbenchPersonId } from '../ground/workbench_people';
import { goodsOf } from '../handover/goods_names';
import { newestOrderOf } from '../order_life/order_operations';
import { conflict, missing, paramOf, requireSame } from '../order_life/requests';
import { packageLabel } from '../shoppers/collection_wire';
import {
  actOnCase,
  type CustodyCase,
  caseChanged,
  caseRecord,
  custodyCases,
  isClosed,
  openCase,
  reviewCase,
} from './custody_cases';
import { CARDS, SAMPLE_GOODS } from './meeting';

const DUTY = '/api/kelvo/zemra/accepted-duty-recovery';
const TASK = `${DUTY}/tasks/:task_id`;
const LAST_MILE = '/api/kelvo/assignments/:assignment_id/last-mile-recovery';
const [COURIER, SHOPPER] = [CARDS.COURIER.user_id, CARDS.ZEMRA.user_id];
/**
 * Shown to the shopper with the overdue task, and expected back in the request that opens its
 * case.
 */
const OVERDUE = { trigger: 'DEADLINE', task_revision: 1, assignment_generation: 1 };

/** The first package goes to the other of the two, the second back to the stall that it came from. */
const SAMPLE = {
  orderId: SAMPLE_WORK.order,
  goods: SAMPLE_GOODS.map((one, at) => ({
    ...one,
    mode: at === 0 ? ('TRANSFER' as const) : ('RETURN_EXTERNAL' as const),
  })),
};
/**
 * Must stay a constant: wasOpened looks for this object's own `filedUnder` among the cases.
 */
const SHOPPER_CASE = {
  ...SAMPLE,
  filedUnder: { task_id: SAMPLE_WORK.task },
  custodianId: SHOPPER,
  receiverId: COURIER,
};
const COURIER_CASE = {
  ...SAMPLE,
  filedUnder: { assignment_id: SAMPLE_WORK.assignment },
  custodianId: COURIER,
  receiverId: SHOPPER,
};

/**
 * A case id under the path of another task or assignment doesn't match, so it is treated as
 * unknown.
 */
const isFiledAt = ({ filedUnder }: Pick<CustodyCase, 'filedUnder'>, request: FastifyRequest) =>
  Object.entries(filedUnder).every(([name, id]) => paramOf(request, name) === id);

/**
 * False for a stranger and for a receiver who hasn't joined yet; the callers hide the case on
 * that.
 */
const partyOf = (held: CustodyCase, personId: string) =>
  held.custodianId === personId ? 'CUSTODIAN' : held.receiverId === personId && held.hasReceiverJoined && 'RECEIVER';

function reasonedBody(request: FastifyRequest): Fields {
  const body = fieldsOf(request.body);
  if (trimmed(body.reason).length < 3) throw new Refusal(422, { code: 'RECOVERY_REASON_REQUIRED' });
  return body;
}

function returnToSeller(world: World, phone: string) {
  const life = newestOrderOf(world, phone);
  // Labels are given before the filter, so they follow the place in the whole order: if Bahor's
  // goods are the second and third lines, they keep the second and third labels.
  const goods = life.lines
    .map(({ id, point }, at) => ({
      id,
      point,
      label: packageLabel(at),
      product: trimmed(goodsOf(world, life, id).product),
    }))
    .filter(({ point }) => point?.businessId === BAHOR.id);
  if (goods.length === 0) throw new Refusal(409, 'This order holds no goods of Bahor.');
  const held = openCase(world, {
    orderId: life.id,
    filedUnder: { assignment_id: life.assignment?.id ?? world.random.uuid() },
    custodianId: COURIER,
    receiverId: workbenchPersonId('owner'),
    goods: goods.map((one) => ({ ...one, mode: 'RETURN_SELLER' })),
  });
  // Skips the steps that lead up to the inspection. The flags are set before the review, so that
  // its wake, with revision 2, leads the owner to goods already handed over. The timer from
  // openCase then finds a planned case without claims and changes nothing.
  held.hasReceiverJoined = true;
  for (const one of held.packages) one.isHandedOver = true;
  reviewCase(world, held);
  return { case: held.id };
}

export function registerCustody(app: FastifyInstance, world: World): void {
  const cases = () => custodyCases(world);
  const personOf = (request: FastifyRequest) => passengerOf(world, request).id;
  // Compares objects, not ids: a case made by returnToSeller has a `filedUnder` of its own and
  // doesn't use up a sample.
  const wasOpened = (sample: Pick<CustodyCase, 'filedUnder'>) =>
    cases().some((one) => one.filedUnder === sample.filedUnder);
  // A transfer is listed from support's first review until the receiver joins.
  const incomingFor = (personId: string) =>
    cases().filter((one) => one.receiverId === personId && one.isPlanned && !one.hasReceiverJoined && !isClosed(one));

  function ownCase(request: FastifyRequest): CustodyCase {
    const held = cases().find((one) => one.id === paramOf(request, 'case_id') && isFiledAt(one, request));
    // An unknown id, a wrong path and a stranger get the same answer, so it doesn't tell whether
    // the case exists.
    if (!held || !partyOf(held, personOf(request))) throw missing('RECOVERY_CASE_NOT_FOUND');
    return held;
  }

  app.get('/api/kelvo/physical-recovery/own', async (request) => {
    const person = personOf(request);
    const overdue = {
      ...OVERDUE,
      task_id: SAMPLE_WORK.task,
      order_id: SAMPLE_WORK.order,
      venue_name: BAHOR.venue.name,
    };
    // A receiver who hasn't joined has a false party here, so the case is dropped; they find it
    // under `incoming` once it is planned.
    return {
      items: cases()
        .map((one) => ({ ...one.filedUnder, case_id: one.id, order_id: one.orderId, party: partyOf(one, person) }))
        .filter(({ party }) => party),
      candidates:
        person === SHOPPER && !wasOpened(SHOPPER_CASE)
          ? [{ ...overdue, accepted_at: world.clock.iso(-7_200_000) }]
          : [],
    };
  });

  app.get(`${DUTY}/incoming`, async (request) => ({
    items: incomingFor(personOf(request)).map((one) => ({ ...one.filedUnder, transfer_id: one.id })),
  }));

  for (const [path, sample, terms] of [
    [`${TASK}/open`, SHOPPER_CASE, OVERDUE],
    [LAST_MILE, COURIER_CASE, { trigger: 'FAILED_DELIVERY_REVIEW' }],
  ] as const) {
    app.post(path, async (request) => {
      // Person and path come first, then the terms, and last whether the case is there already:
      // repeating a valid request gives RECOVERY_CASE_EXISTS and no second case.
      if (personOf(request) !== sample.custodianId || !isFiledAt(sample, request)) throw missing('WORK_NOT_FOUND');
      requireSame(reasonedBody(request), terms, 'REVISION_CONFLICT');
      if (wasOpened(sample)) throw conflict('RECOVERY_CASE_EXISTS');
      return { case_id: openCase(world, sample).id };
    });
  }

  // Fastify's router prefers the fixed word `incoming` to a parameter, so the last-mile path here
  // isn't taken for `:case_id/:action` below.
  for (const path of [`${TASK}/incoming/open`, `${LAST_MILE}/incoming/:transfer_id`]) {
    app.post(path, async (request) => {
      // The transfer's id comes in the body for a task and in the path for an assignment. The path
      // is spread last, so it wins over a body that names another.
      const { transfer_id } = { ...reasonedBody(request), ...fieldsOf(request.params) };
      const held = incomingFor(personOf(request)).find((one) => one.id === transfer_id && isFiledAt(one, request));
      if (!held) throw missing('RECOVERY_TRANSFER_NOT_FOUND');
      held.hasReceiverJoined = true;
      return { case_id: held.id };
    });
  }

  for (const [path, revisionField] of [
    [`${TASK}/cases/:case_id`, 'expected_case_revision'],
    [`${LAST_MILE}/:case_id`, 'case_revision'],
  ] as const) {
    app.get(path, async (request) => caseRecord(ownCase(request), personOf(request)));
    app.post(`${path}/:action`, async (request) => {
      const held = ownCase(request);
      const body = reasonedBody(request);
      // Both people work on one revision: if one moves it from 3 to 4, the other's action that
      // names 3 is refused until they have read the case again.
      requireRevision(body[revisionField], held.revision);
      if (isClosed(held)) throw conflict('RECOVERY_CASE_CLOSED');
      const action = paramOf(request, 'action');
      actOnCase(world, held, personOf(request), action, body);
      // A photo is its taker's own: both sides may have their cameras open at once.
      if (action !== 'evidence') caseChanged(world, held);
      // This is the revision to name in the next action: one higher after most actions, unchanged
      // after a photo.
      return { case_id: held.id, case_revision: held.revision };
    });
  }

  world.operations.add(
    'custody_review',
    'Support gives its instructions and checks the returns now, not in 4 s',
    {},
    () => {
      for (const held of cases()) reviewCase(world, held);
    },
  );
  world.operations.add('custody_again', 'Forgets all handover issues, so that they can be opened anew', {}, () => {
    // splice(0) empties the shared array in place and returns what it held, so the cases are
    // already gone when the wakes make the apps read again.
    for (const held of cases().splice(0)) caseChanged(world, held);
  });
  world.operations.add(
    'custody_return',
    "The courier brings the newest order's goods back to Bahor's owner, who has to inspect them",
    { phone: '+992901234567' },
    ({ phone }) => returnToSeller(world, phone),
  );
}
