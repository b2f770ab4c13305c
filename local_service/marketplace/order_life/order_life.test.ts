/*
 * Plays whole orders against one running test service, partly over HTTP as a buyer's app would and
 * partly by reaching into its `world`. `ordered` begins an order directly in that world and
 * returns helpers that read the live `life` object, so what they send follows the order as it
 * changes. Tests let sellers and couriers act by moving the clock with `wait`, then check the
 * answers or `life` itself. The service and its clock are shared by all tests, and the operations
 * find an order by phone, so each test begins an order of its own.
 */
import { startTestService } from '../../../src/test_kit/service';
import type { LocalService } from '../../server';
import { callService } from '../../test_client';
import { handOver } from './delivery/delivery';
import type { PlacedOrder } from './life';
import { orderProgress } from './order_wire';
import { beginSampleOrder } from './sample_order';

let service: LocalService;
const tokens: Record<string, string> = {};
const [phone, otherPhone] = ['+12695550100', '+12695550101'];
/**
 * A body makes the request a POST, and its absence a GET. The token is looked up at the time of
 * the call, so the logins made before each test take effect here.
 */
const call = (path: string, body?: object, as = phone) =>
  callService(service.url, body ? 'POST' : 'GET', `/api/kelvo${path}`, { token: tokens[as], body });

beforeAll(async () => {
  service = await startTestService();
});
// The tests move the clock further than a token lasts.
beforeEach(async () => {
  for (const who of [phone, otherPhone]) {
    // The last group of a UUID needs twelve digits: the eleven of the phone without its plus, and
    // a leading zero. "+12695550100" gives "012695550100", so each phone keeps an installation of
    // its own.
    const installation_id = `00000000-0000-4000-8000-0${who.slice(1)}`;
    const body = { installation_id, app_package: 'app.vesk.passenger', phone: who, password: 'rivers' };
    tokens[who] = (await callService(service.url, 'POST', '/api/auth/mobile/login', { body })).body.access_token;
  }
});
afterAll(() => service.close());

/** An order and its buyer's decisions, each bound to what the service shows at that moment. */
function ordered(changes: Partial<PlacedOrder> = {}) {
  const life = beginSampleOrder(service.world, phone, changes);
  const path = `/orders/${life.id}`;
  // The revision is read when a request is built, not when the order begins. `more` comes last so
  // that a test can override a field, as the stale `order_revision: 1` does below.
  const bound = (more: object) => ({
    reason: 'test',
    context_generation: 1,
    order_revision: life.revision,
    expected_order_revision: life.revision,
    ...more,
  });
  // A function rather than a constant, because `life.quotes[0]` is there only after a quote was
  // asked for.
  const planTerms = () => ({
    quote_id: life.quotes[0]?.id,
    quote_revision: 1,
    seller_ready_generations: Object.fromEntries(life.portions.map(({ id }) => [id, 1])),
  });
  const post = (tail: string, body: object) => call(path + tail, bound(body));
  const delivery = async () => (await call(`/assignments/${life.assignment?.id}/delivery`)).body;
  const buyer = {
    life,
    path,
    bound,
    post,
    delivery,
    cards: () => orderProgress(life).payment_workspace?.cards ?? [],
    quote: () =>
      post('/service-quotes', {
        expected_service_generation: 0,
        destination: { ...life.destination, floor: 4, required_stair_trips: 1 },
      }),
    accept: () => post('/service-quotes/accept', { ...planTerms(), service_generation: 1, consent: true }),
    // The order of the four calls matters: the quote must exist before it is accepted, and the
    // last call names the plan that the one before it made. The answers are not checked here, so a
    // refused step shows up only in what the test does next.
    async agree(route_id: string) {
      await buyer.quote();
      await buyer.accept();
      await post('/payment-plan', { ...planTerms(), route_id, route_revision: 1 });
      await post('/payment-plan/consent', {
        ...planTerms(),
        plan_id: life.plan?.id,
        expected_plan_revision: 1,
        consent: true,
      });
    },
    dispatch: (more = {}) => post('/courier-offers', { expected_search_id: null, ...more }),
    // Reads the delivery anew and sends all of it back with the action, its revision as the
    // expected one. Actions in a row therefore work without the test counting revisions.
    async deliver(action: string, more: object) {
      const read = await delivery();
      return call(
        `/assignments/${read.assignment_id}/delivery/actions/${action}`,
        bound({ ...read, expected_revision: read.revision, ...more }),
      );
    },
    // Plays the recipient's side in full: asks for a challenge, takes its proof from the dev
    // inbox, and decides with that proof. `more` names what the question is about, such as a quote
    // or a payment.
    async answer(purpose: string, action: string, more = {}, payer_consent = true) {
      // Read each time because it changes: the roles are at revision 1 while willingness is
      // pending and at 2 afterwards.
      const expected_role_revision = (await call(`${path}/recipient`)).body.roles.revision;
      const { challenge_id } = (await post('/recipient/challenges', { purpose, expected_role_revision, ...more })).body;
      const { proof } = (await call(`${path}/recipient/dev-inbox/${challenge_id}`)).body;
      return call(`/recipient-challenges/${challenge_id}/decision`, { proof, action, payer_consent });
    },
  };
  return buyer;
}

/**
 * The clock counts in milliseconds, so `wait(30)` moves it by 30,000.
 */
const wait = (seconds: number) => service.world.clock.advance(seconds * 1000);

test('a delivery goes on only as far as it is paid, and takes under three minutes of the others’ time', async () => {
  const { life, path, post, agree, dispatch, cards, delivery, deliver } = ordered();
  await agree('route-c-transfer');
  // Consent alone is not enough to send for a courier; the same request passes once the 30 seconds
  // below have gone by.
  expect((await dispatch()).body.detail.code).toBe('PAYMENT_PLAN_NOT_READY');
  wait(30);
  expect((await dispatch({ order_revision: 1 })).body.detail.code).toBe('ORDER_REVISION_STALE');
  expect((await dispatch()).status).toBe(200);
  wait(200);
  expect(life.portions.map(({ status }) => status)).toEqual(['READY']);

  const sent = { attempt_id: cards()[0]?.id, expected_revision: 1 };
  // A reported transfer is only awaiting the seller's word, so the full 42.50 still counts as
  // remaining.
  expect((await post('/payment-workspace/sent', sent)).body).toMatchObject({
    awaiting_seller_confirmation: '42.50',
    remaining: '42.50',
  });
  // The first report moved the attempt past revision 1, so repeating the same body is refused
  // instead of counting twice.
  expect((await post('/payment-workspace/sent', sent)).status).toBe(409);
  // Both maps must be read while the courier is on the road: 20 seconds between them are enough
  // for the position to change and the remaining minutes to fall.
  wait(40);
  const early = (await call(`${path}/commerce-map`)).body;
  wait(20);
  const late = (await call(`${path}/commerce-map`)).body;
  expect(late.eta.road_minutes).toBeLessThan(early.eta.road_minutes);
  expect(late.courier_position.position).not.toEqual(early.courier_position.position);

  wait(200);
  // However long the clock runs, the courier does not reach the handoff while the service payment
  // is due. Once it is reported as sent, ten seconds are enough.
  expect(() => handOver(service.world, life)).toThrow('DELIVERY_NOT_AT_HANDOFF');
  const [due] = (await delivery()).financial.service_attempts;
  await deliver('sent', { attempt_id: due.attempt_id, attempt_revision: due.revision });
  wait(10);
  handOver(service.world, life);
  expect(orderProgress(life).delivery_summary).toEqual({
    assignment_state: 'COMPLETED',
    physical_delivery_state: 'DELIVERED',
  });

  const { feedback } = (await call(`/courier/trusted?order_id=${life.id}`)).body;
  await call(`/courier/trusted/${feedback.driver_id}`, { operation: 'ADD', order_id: life.id, expected_revision: 0 });
  // A second order of the same buyer, to show that the courier added above can be asked for by id
  // and takes it.
  const next = ordered();
  await next.agree('route-c-cash');
  wait(30);
  await next.dispatch({ trusted_driver_id: feedback.driver_id });
  wait(10);
  expect(next.life.assignment?.courier.id).toBe(feedback.driver_id);
});

test('the readback of a payment at the door names its assignment, or the app would never believe it', async () => {
  const { life, bound, agree, dispatch, delivery } = ordered({ family: 'B' });
  await agree('route-b-cash');
  wait(30);
  await dispatch();
  wait(200);
  const read = await delivery();
  const [due] = read.financial.cash_workspace.cards;
  // Without the `/api/kelvo` prefix, since the readback names an operation by this shorter path.
  const operation_path = `/assignments/${read.assignment_id}/delivery/actions/sent`;
  const attempt = { attempt_id: due.attempt_id, attempt_revision: due.revision };
  // Built once and used twice: the readback has to ask about the very body that was sent. A second
  // call of `bound` or `delivery` could give other revisions.
  const body = bound({ ...read, expected_revision: read.revision, ...attempt });
  const headers = { 'idempotency-key': 'at-the-door' };
  await callService(service.url, 'POST', `/api/kelvo${operation_path}`, { token: tokens[phone], body, headers });

  const question = { operation_key: 'at-the-door', method: 'POST', operation_path, body };
  expect((await call('/protocol/operations/readback', question)).body).toMatchObject({
    state: 'COMPLETED',
    assignment_id: life.assignment?.id,
  });
});

test('a quote repeats the point as it was written', async () => {
  const { post } = ordered();
  // The trailing zeros are the point of the test: turned into a number and back, '38.560000' would
  // become '38.56'. Floor 0 also has to come back as 0 and not as a missing value.
  const destination = { address: 'Rudaki 12', lat: '38.560000', lon: '68.780000', floor: 0, required_stair_trips: 1 };
  const { body } = await post('/service-quotes', { expected_service_generation: 0, destination });
  expect(body.data.truth.destination).toMatchObject(destination);
});

test('nobody else sees an order, and a paused one moves only by steps', async () => {
  const { life, path } = ordered();
  // Somebody else's order is answered as not found, which does not even tell that it exists.
  expect((await call(`${path}/commerce-map`, undefined, otherPhone)).status).toBe(404);
  service.world.operations.run('order_pause', { phone });
  wait(200);
  // Steps work during a pause. Two of them bring the portion to PREPARING, whereas the first
  // test's portion was READY after its waits, so the 200 paused seconds did nothing.
  service.world.operations.run('order_step', { phone, moves: 2 });
  expect(life.portions[0]?.status).toBe('PREPARING');
});

test('a disputed transfer can’t be reported again, and counts when its case is reconciled', async () => {
  const { post, cards } = ordered();
  wait(5);
  const attempt_id = cards()[0]?.id;
  await post('/payment-workspace/sent', { attempt_id, expected_revision: 1 });
  service.world.operations.run('seller_disputes_transfer', { phone });
  wait(60);
  expect(cards()).toMatchObject([{ state: 'PROBLEM_REPORTED', can_report_sent: false }]);
  // The attempt began at revision 1 and has moved twice, to sent and then to disputed, hence 3.
  const { id } = (await post('/payment-recovery/pre-sent', { attempt_id, attempt_revision: 3 })).body;
  const state = (amount: string) =>
    post(`/payment-recovery/pre-sent/${id}/transfer-statement`, { expected_revision: 1, amount, currency: 'TJS' });
  // A statement of another amount than the 42.50 transferred is refused and leaves the case at
  // revision 1, so the right one below can still expect that revision.
  expect((await state('1.00')).status).toBe(409);
  await state('42.50');
  wait(5);
  expect(cards()).toMatchObject([{ state: 'SELLER_CONFIRMED_RECEIVED', recovery_case_id: null }]);
});

test('an advance is the goods’ limit, and what is left of it can be asked back', async () => {
  const { life, post, agree, dispatch } = ordered({ family: 'A' });
  await agree('route-a1');
  wait(30);
  await dispatch();
  wait(200);
  const path = `/assignments/${life.assignment?.id}/participant-payments`;
  const base = {
    context_generation: 1,
    order_revision: 2,
    assignment_generation: 1,
    plan_id: life.plan?.id,
    plan_revision: 2,
  };
  const { a1_terms } = (await call(path)).body;
  const [{ attempt }] = (await call(`${path}/a1-consent`, { ...base, ...a1_terms })).body.attempts;
  // The advance is above the price of the goods: 46.75 less 42.50 leaves the 4.25 that is asked
  // back at the end. The courier is still PREPARING, as the advance is agreed but not yet sent.
  expect([attempt.data.amount, life.assignment?.state]).toEqual(['46.75', 'PREPARING']);
  await call(`${path}/sent`, { ...base, attempt_id: attempt.attempt_id, expected_revision: 1 });
  wait(30);
  const [source] = orderProgress(life).payment_workspace?.financial_recovery_sources ?? [];
  expect((await post('/payment-recovery/returns', { ...source })).body.data.return_due).toBe('4.25');
});

test('cash at the door covers the goods, and more stairs only with the payer’s consent', async () => {
  const { life, agree, dispatch, delivery, deliver } = ordered({ family: 'B' });
  await agree('route-b-cash');
  wait(30);
  await dispatch();
  // The stairs have to be found after a courier took the order and before that courier asks for
  // money at the door; outside that span the operation refuses.
  wait(60);
  service.world.operations.run('courier_finds_stairs', { phone });
  wait(60);
  const choice = { access_proposal_id: life.assignment?.access?.id, access_choice: 'PAID_STAIRS' };
  // The choice without `consent` is refused and decides nothing, so the same proposal can be
  // answered again with it.
  expect((await deliver('access-decide', choice)).status).toBe(409);
  await deliver('access-decide', { ...choice, consent: true });
  wait(5);
  expect((await delivery()).financial.cash_workspace).toMatchObject({
    actual_goods_reimbursement: '42.50',
    stair_fee: '12.00',
  });
});

test('nothing is prepared or agreed for a paying recipient without their own word', async () => {
  const { life, answer, quote, accept, post, cards } = ordered({
    recipient: { name: 'Zarina', timing: 'evening', pays: true },
  });
  // Willing to receive, but without consent to pay: the goods stay blocked, which the PENDING
  // portion shows after 200 seconds.
  await answer('WILLINGNESS', 'AFFIRM', {}, false);
  wait(200);
  expect(life.portions[0]?.status).toBe('PENDING');
  expect((await answer('PAYER_CONSENT', 'CONSENT', {}, false)).status).toBe(409);
  await answer('PAYER_CONSENT', 'CONSENT');
  wait(5);
  // The buyer can't report a payment that the recipient makes; the recipient does it through a
  // challenge about the same attempt.
  expect((await post('/payment-workspace/sent', { attempt_id: cards()[0]?.id, expected_revision: 1 })).status).toBe(
    409,
  );
  await answer('PAYMENT_SENT', 'SENT', { attempt_id: cards()[0]?.id });
  expect(cards()[0]?.state).toBe('BUYER_REPORTED_SENT');

  const { id } = (await quote()).body;
  expect((await accept()).body.detail.code).toBe('RECIPIENT_PAYER_SERVICE_QUOTE_CONSENT_REQUIRED');
  // Consent to the goods does not cover the delivery. This one is recorded for this quote's id,
  // and only then can the buyer accept it.
  await answer('PAYER_CONSENT', 'CONSENT', { quote_id: id });
  expect((await accept()).status).toBe(200);
});
