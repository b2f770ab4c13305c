/*
 * Checks the checkout's blocker codes and confirmation body, and then what a running local service
 * makes of that body. Before each test `facts` is filled with a shopper's basket of 1.5 apples at
 * 12.35, and a test that changes the basket must put the new one into `facts` itself. `ticked`
 * gives choices whose consent fits `facts` at that moment, so a test can change one thing and
 * watch the consent lapse.
 */
import { saveProfile } from '../../../../local_service/marketplace/profiles/profiles';
import type { LocalService } from '../../../../local_service/server';
import { startTestService } from '../../../test_kit/service';
import { homeAddress, type Shopper, shopper } from '../../../test_kit/shopping';
import { basketBinding, required } from '../../ui_kit/format/bindings';
import { expenseOf, orderExpenseSchema } from '../history/expense_record';
import type { RecipientEntry } from '../recipient/recipient_entry';
import {
  type CheckoutChoices,
  type CheckoutFacts,
  checkoutBlocker,
  checkoutState,
  confirmationBody,
  initialChoices,
  type ReceiptMethod,
  withReceiptMethod,
} from './checkout_choices';
import { savedAddressDestination } from './destination';
import { buyerOrderSchema } from './order_record';

/**
 * One service runs for all the tests, while `buyer` and `facts` are set anew before each.
 */
let service: LocalService;
let buyer: Shopper;
let facts: CheckoutFacts;

beforeAll(async () => {
  service = await startTestService();
});
beforeEach(async () => {
  buyer = await shopper(service);
  const basket = await buyer.add(buyer.sell('apples', '12.35'), '1,5');
  facts = { actor: buyer.actor, generation: 1, basket, profile: buyer.profile, country: 'TJ', city: null };
});
afterAll(() => service.close());

/**
 * The outer spaces and the punctuation in the phone must not reach the confirmation body, which is
 * expected to hold trimmed texts and a bare number.
 */
const mother = {
  kind: 'THIRD_PARTY',
  name: ' Nigina ',
  phone: '+992 (90) 000-00-01',
  timing: '18:00 ',
  payer: 'RECIPIENT',
} as const;

/**
 * `change` is spread after the home address and can replace it. The consent is taken last, from
 * the finished choices: a key read any earlier would miss the method or the change and count as
 * stale.
 */
function ticked(change: Partial<CheckoutChoices> = {}, method: ReceiptMethod = 'COURIER_DELIVERY'): CheckoutChoices {
  const destination = savedAddressDestination(homeAddress, initialChoices.destination);
  const choices = withReceiptMethod({ ...initialChoices, destination, ...change }, now().basketScope, method);
  return { ...choices, checkoutConsent: now(choices).checkoutKey };
}
/**
 * `facts` is read at the call, not at the definition, so the state follows a basket that a test
 * has replaced.
 */
const now = (choices = initialChoices) => checkoutState(facts, choices);
const confirm = (body: object) => buyer.call(`/baskets/${facts.basket?.id}/confirm`, body);
const paying = (...points: string[]) => ({ directPaymentChoice: { scope: now().paymentScope, points } });

test('the consent is off after each change of what it was given for', async () => {
  const choices = ticked({ recipient: mother });
  expect(now(choices).canConfirm).toBe(true);
  // Each of these keeps the old consent and alters one choice, down to the payer and the points to
  // be paid directly.
  const changed: CheckoutChoices[] = [
    { ...choices, destination: { ...choices.destination, floor: '9' } },
    { ...choices, recipient: { ...mother, payer: 'ORDERER' } },
    { ...choices, settlement_family: 'A' },
    { ...choices, ...paying('stall') },
  ];
  expect(changed.map((each) => now(each).checkoutBlockerCode)).toEqual([36, 36, 36, 36]);
  expect(now(withReceiptMethod(ticked(), now().basketScope, 'BUYER_PICKUP')).checkoutBlockerCode).toBe(36);

  // The basket's own record of its totals is the one that the consent shows.
  const shown = required(facts.basket);
  const totals = { ...shown.totals, maximum_goods_exposure: '99' };
  // Only `data.totals` gets the maximum of 99. The basket's outer `totals` keep the old one, so
  // the lapse shows which of the two the consent is tied to.
  const dearer = { ...facts, basket: { ...shown, data: { ...shown.data, totals } } };
  expect(checkoutState(dearer, choices).checkoutBlockerCode).toBe(36);

  // A new price is met in two stages. The basket must first be revalidated, which gives 35; once
  // it is, the consent to the old amount no longer fits, which gives 36, and `confirmationBody`
  // throws. `facts` holds a fetched basket, so it has to be fetched again after each stage.
  buyer.sell('apples', '14');
  facts.basket = await buyer.basket();
  expect(now(choices).checkoutBlockerCode).toBe(35);
  await buyer.call(`/baskets/${facts.basket?.id}/revalidate`, basketBinding(facts.basket));
  facts.basket = await buyer.basket();
  expect(now(choices).checkoutBlockerCode).toBe(36);
  expect(() => confirmationBody(facts, choices)).toThrow('KELVO_CURRENT_BINDING_REQUIRED');
});

test('an order made already, a nameless recipient and a pickup by another person stand in the way', () => {
  const { destination } = ticked();
  const blocker = (status: string, recipient: RecipientEntry, method?: ReceiptMethod) =>
    checkoutBlocker({ ...required(facts.basket), status }, buyer.profile, destination, recipient, true, false, method);
  // The second basket differs from the first only in its status. A name of one space counts as no
  // name.
  const answers = [
    blocker('EDITABLE', mother),
    blocker('CONFIRMED', mother),
    blocker('EDITABLE', { ...mother, name: ' ' }),
    blocker('EDITABLE', mother, 'BUYER_PICKUP'),
  ];
  expect(answers).toEqual([null, 37, 34, 34]);
});

test('the receipt method counts for one basket, and without it nothing is confirmed', () => {
  const nextBasket = { ...required(facts.basket), id: 'next' };
  // Only the id differs, yet the method is gone, as it was stored together with the scope of the
  // first basket.
  expect(checkoutState({ ...facts, basket: nextBasket }, ticked()).method).toBeNull();
  // The consent below fits its own key, so the missing method is what prevents the confirmation.
  const undecided = { ...initialChoices, destination: ticked().destination };
  expect(now({ ...undecided, checkoutConsent: now(undecided).checkoutKey }).canConfirm).toBe(false);
});

test('names the phone before the address, and an address that was edited since', () => {
  const choices = ticked();
  const profile = { data: { saved_addresses: [{ ...homeAddress, floor: 4 }] } };
  const blocker = (verified: boolean) =>
    checkoutState({ ...facts, profile: { ...buyer.profile, phone: { verified }, profile } }, choices)
      .checkoutBlockerCode;
  // The edited floor is there in both cases. The unverified phone hides it with 33, and 32 comes
  // out only once the phone is verified.
  expect([blocker(false), blocker(true)]).toEqual([33, 32]);
});

const city = { country_code: 'TJ', city_id: homeAddress.city_id };
const toHome = {
  ...city,
  address: 'Rudaki, 12',
  instructions: 'Ring twice',
  saved_address_id: 'home',
  destination: homeAddress,
};

// The first case names a point to pay directly, but under family C the body carries none. Under B
// the points are sent, without `gone`. The pickup starts with another recipient and still ends
// with the buyer.
test.each([
  ['delivery', () => ticked(paying('stall')), { delivery: { ...toHome, recipient: 'SELF' } }],
  [
    'pickup',
    () => ticked({ recipient: mother }, 'BUYER_PICKUP'),
    {
      receipt_method: 'BUYER_PICKUP',
      delivery: { ...city, address: 'BUYER_PICKUP_AT_CONFIRMED_COLLECTION_POINT', recipient: 'SELF' },
    },
  ],
  [
    'another recipient',
    () => ticked({ recipient: mother, settlement_family: 'B', ...paying('stall', 'gone') }),
    {
      settlement_family: 'B',
      direct_payment_point_ids: ['stall'],
      recipient_details: { name: 'Nigina', phone: '+992900000001', timing_context: '18:00', payer: 'RECIPIENT' },
      delivery: { ...toHome, recipient: 'THIRD_PARTY' },
    },
  ],
])('confirms %s, and the same confirmation again makes no second order', async (_, choose, own) => {
  const body = confirmationBody(facts, choose());
  expect(body).toEqual({
    reason: 'DEVICE_APP_DIRECT_READY',
    context_generation: 1,
    expected_revision: facts.basket?.current_revision,
    terms_version: 'MULTI_VENUE_GOODS_AGREEMENT_V2',
    maximum_goods_exposure: '19.46',
    settlement_family: 'C',
    receipt_method: 'COURIER_DELIVERY',
    acknowledge_pending_conditions: true,
    ...own,
  });
  const order = buyerOrderSchema.parse((await confirm(body)).body);
  // 1.5 × 12.35 is 18.525, rounded half up to 18.53. The maximum of 19.46 in the body matches the
  // same cost with 5 percent added, 19.45125, rounded up.
  expect(order.data.totals).toMatchObject({ goods_subtotal: '18.53', currency_code: 'TJS' });
  // The repeated body gets the basket's current binding, so the refusal isn't owed to an outdated
  // revision.
  expect((await confirm({ ...body, ...basketBinding(await buyer.basket()) })).status).toBe(409);
  expect((await buyer.call('/orders')).body).toHaveLength(1);
  const expense = orderExpenseSchema.parse((await buyer.call(`/orders/${order.id}/expenses`)).body);
  expect(expenseOf(order, expense)).toMatchObject({ final_total: null, current_goods_and_services_estimate: '19.46' });
  // An expense counts only for the revision of the order that it was made for.
  expect(expenseOf({ ...order, current_revision: 2 }, expense)).toBeNull();
});

test("the service refuses another maximum, another address and another person's basket", async () => {
  const body = confirmationBody(facts, ticked());
  const elsewhere = { ...body.delivery, destination: { ...homeAddress, lat: '38.6' } };
  const stranger = await shopper(service);
  // The first two bodies are good but for one value; 18.53 is the plain subtotal, so even a lower
  // maximum is refused. To a stranger the basket answers as if it didn't exist.
  const answers = [
    await confirm({ ...body, maximum_goods_exposure: '18.53' }),
    await confirm({ ...body, delivery: elsewhere }),
    await stranger.call(`/baskets/${facts.basket?.id}/confirm`, body),
  ];
  expect(answers.map(({ status }) => status)).toEqual([409, 409, 404]);
});

test('the service takes no order from a phone that is not the proved one', async () => {
  const body = confirmationBody(facts, ticked());
  // The body was built while the profile still fitted, and the new phone is then saved directly in
  // the service's world. So the refusal can only come from the service.
  saveProfile(service.world, buyer.actor, { ...buyer.profile.profile.data, phone: '+992900000009' });
  expect((await confirm(body)).status).toBe(409);
  expect((await buyer.call('/orders')).body).toEqual([]);
});

test('a find reward needs its own switch, which a new floor turns off', async () => {
  const find = { source_type: 'FIND_FOR_ME', product_id: 'pears', maximum_unit_price: '20' };
  facts.basket = await buyer.add(buyer.sell('pears', '9'), '1', find);
  expect(now(ticked()).checkoutBlockerCode).toBe(35);
  const findRewardConsent = now(ticked()).routeKey;
  // The reward's switch is part of what the goods consent covers. Adding it after `ticked()` turns
  // 35 into 36, so below it is passed into `ticked`, which reads the key last.
  expect(now({ ...ticked(), findRewardConsent }).checkoutBlockerCode).toBe(36);
  const choices = ticked({ findRewardConsent });
  expect(now({ ...choices, destination: { ...choices.destination, floor: '9' } }).checkoutBlockerCode).toBe(35);
  expect((await confirm(confirmationBody(facts, choices))).status).toBe(200);
});

test("a list is bought again at today's price, and only with its terms accepted", async () => {
  const order = (await confirm(confirmationBody(facts, ticked()))).body;
  const saved = { name: 'Weekly', order_id: order.id, source_order_revision: 1, preferences: { quality: 'Ripe' } };
  const list = `/procurement-lists/${(await buyer.call('/procurement-lists', saved)).body.id}`;
  const asked = { expected_revision: 1, context_generation: 1, maximum_goods_exposure: '50' };
  const draft = (preview: { preview_hash: string }) => buyer.call(`${list}/draft`, { ...asked, ...preview });
  // This preview was made at the old price. Its draft is refused after the change to 20, and a new
  // preview has to be fetched first; 1.5 × 20 then gives the 30.00 below.
  const old = (await buyer.call(`${list}/preview`, asked)).body;
  buyer.sell('apples', '20');
  expect((await draft(old)).status).toBe(409);
  await draft((await buyer.call(`${list}/preview`, asked)).body);

  facts.basket = required(await buyer.basket());
  expect(facts.basket.totals?.goods_subtotal).toBe('30.00');
  // Terms need the switch also where the basket itself doesn't name its preferences.
  facts.basket.data.procurement_preferences = null;
  expect(() => confirmationBody(facts, ticked())).toThrow();
  const procurementConsent = now(ticked()).procurementTermsKey;
  expect(now({ ...ticked(), procurementConsent }).checkoutBlockerCode).toBe(36);
  const accepted = ticked({ procurementConsent });
  const terms = required(facts.basket.procurement_preview);
  // Either change alone is enough to stop the confirmation: a blocker in the preview, or terms
  // other than the accepted ones. Both are made on copies, so `facts` is still good for the last
  // confirmation.
  for (const change of [{ blockers: ['PROCUREMENT_BUDGET_EXCEEDED'] }, { terms_hash: 'others' }]) {
    const changed = { ...facts, basket: { ...facts.basket, procurement_preview: { ...terms, ...change } } };
    expect(checkoutState(changed, accepted).canConfirm).toBe(false);
  }
  // The agreement keeps the 50 that was asked for as the maximum, not the 30.00 that the goods
  // cost.
  expect((await confirm(confirmationBody(facts, accepted))).body.data.procurement_agreement.goods_budget).toBe('50');
});
