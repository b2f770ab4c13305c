/*
 * Checks the pure functions that turn server values into what a buyer reads, and those that bind a
 * write to the state it was decided on. Most cases feed in the awkward forms a reply can take,
 * such as null, zero, text for numbers or a missing part, and expect either a neutral fallback or
 * a refusal. Each test builds its own data, so they can run in any order.
 */
import { buyerAmount, quantityUnit, shoppingUnit } from './amounts';
import { basketBinding, participantBinding, pickupBinding, quoteDraftMatches } from './bindings';
import { errorCode } from './error_code';
import { compactBuyerLabel, shoppingLabel } from './labels';
import { lineMediaSource, orderBucket, orderDate, orderServices, orderStage } from './order_presentation';
import { blockerCodes } from './wire_values';

const ID = '0a1b2c3d-0000-4000-8000-123456789abc';
const MISSING_PART = 'KELVO_CURRENT_BINDING_REQUIRED';

// Trailing zeros are cut before padding to two decimals, so 12.500 becomes 12.50. The long amount
// exceeds what a JavaScript number holds exactly and survives because the digits are handled as
// text. The rouble sign belongs to Russian; Tajik keeps the code.
test.each([
  ['12.500', 'TJS', 'en', '12.50 TJS'],
  ['12', 'RUB', 'ru', '12,00 ₽'],
  ['12', 'RUB', 'tg', '12.00 RUB'],
  ['90071992547409931.345', null, 'en', '90071992547409931.345'],
  [null, 'TJS', 'en', '—'],
] as const)('the amount %s %s reads in %s as %s', (value, currency, language, shown) => {
  expect(buyerAmount(value, currency, language)).toBe(shown);
});

test('Russian bunches are declined, and an unknown unit stays as it is', () => {
  // The endings 11 and 112 show that the teens are tested before the last digit: 112 ends in 2 but
  // takes the form of 5. A fraction such as 1.5 takes the form of 2.
  const declined = ['1', '2', '5', '11', '21', '104', '112', '1.5'].map((count) => quantityUnit(count, 'bunch', 'ru'));
  expect(declined.join(' ')).toBe('пучок пучка пучков пучков пучок пучка пучков пучка');
  // 'constructor' is a property that plain objects inherit, so a careless table lookup would find
  // it. Codes are trimmed but stay case-sensitive, which is why 'KG' comes back unchanged.
  expect([' kg ', 'KG', 'constructor', null].map((unit) => shoppingUnit(unit, 'ru'))).toEqual([
    'кг',
    'KG',
    'constructor',
    '—',
  ]);
});

// For a product one capital marker isn't enough, so 'SYNTHETIC OIL 5W-40' stays, while SYNTHETIC
// and OCH together hide the name. For a market one is enough. 'D12 DEV' and 'not operational'
// suffice alone, in either case of letters. A bare identifier without a fallback leaves the dash.
test.each([
  ['SYNTHETIC Market', 'Test market'],
  ['D12 DEV shop', 'Test seller'],
  ['Synthetic motor oil', 'Synthetic motor oil'],
  ['SYNTHETIC OIL 5W-40', 'SYNTHETIC OIL 5W-40'],
  ['OCH NON', 'OCH NON'],
  ['SYNTHETIC OCH rice', 'Test product'],
  ['Rice, not operational', 'Test product'],
  ['Och yashil olma', 'Och yashil olma'],
  [`Apples ${ID}`, 'Apples'],
  [ID, '—'],
])('a buyer sees the name %s as %s', (name, shown) => {
  expect(shoppingLabel(name, 'en')).toBe(shown);
});

// The marker must fill the whole part between dots, at either end of the label; 'DEMO DATA' is a
// name of its own.
test('only a whole DEMO segment is dropped', () => {
  const labels = ['Herbs · DEMO', 'демо · Herbs', 'Herbs · DEMO DATA'];
  expect(labels.map((label) => compactBuyerLabel(label, 'en'))).toEqual(['Herbs', 'Herbs', 'Herbs · DEMO DATA']);
});

// The nested blockers are listed for the offer that isn't eligible, whether they are strings or
// objects with a code, but not for the closing venue. An unreadable blocker becomes a code instead
// of failing the parse.
test.each<[unknown, string[]]>([
  [{ code: 'VENUE_CLOSING', detail: { blockers: ['VENUE_CLOSED'] } }, ['VENUE_CLOSING']],
  [
    { code: 'OFFER_NOT_ELIGIBLE', detail: { blockers: ['PRODUCT_EXPIRED:1', { code: 'INVENTORY_SOLD_OUT' }] } },
    ['OFFER_NOT_ELIGIBLE', 'PRODUCT_EXPIRED:1', 'INVENTORY_SOLD_OUT'],
  ],
  [{ detail: 'no code' }, ['RECONCILIATION_REQUIRED']],
  [null, ['RECONCILIATION_REQUIRED']],
])('the blocker %j is read as %j, and never spoils the reply that it came with', (blocker, codes) => {
  expect(blockerCodes.parse([blocker])).toEqual(codes);
});

test('a write is bound to what was read, or not built at all', () => {
  // A revision of 0 must pass: a plain truthiness check in `required` would refuse this basket.
  expect(basketBinding({ context_generation: 0, current_revision: 0 })).toMatchObject({ expected_revision: 0 });
  expect(() => basketBinding({ context_generation: 1, current_revision: '' })).toThrow(MISSING_PART);
  const pickup = {
    ...{ assignment_generation: 1, order_revision: 2, mission_revision: 3, current_stop_id: 's', plan_revision: 4 },
    payment_gates: ['a', 'b'].map((id) => ({ portion_id: id, ready_revision: 5, payment_gate_sha256: `gate ${id}` })),
  };
  // The wanted gate is the second, so taking the first would fail here.
  expect(pickupBinding(pickup, 'b')).toMatchObject({ payment_gate_sha256: 'gate b', stop_id: 's' });
  expect(() => pickupBinding(pickup, 'c')).toThrow(MISSING_PART);
  const plan = { id: 'p', current_revision: 3 };
  // The five keys are the reason and the four demanded parts; 0, null and '' are dropped, not
  // sent.
  expect(Object.keys(participantBinding({ generation: 1 }, { current_revision: 2 }, plan, 0, null, ''))).toHaveLength(
    5,
  );
});

test('a quote fits only the destination that it was priced for', () => {
  const form = {
    address: 'A',
    instructions: '',
    lat: '41.3',
    lon: '69',
    floor: '2',
    required_stair_trips: '1',
    suitable_working_elevator: false,
  };
  // The quote holds numbers and null where the form holds text, and still has to match.
  const quote = { data: { truth: { destination: { ...form, lat: 41.3, floor: 2, instructions: null } } } };
  expect(quoteDraftMatches(form, quote)).toBe(true);
  expect(quoteDraftMatches({ ...form, suitable_working_elevator: true }, quote)).toBe(false);
  expect(quoteDraftMatches({ ...form, floor: '3' }, quote)).toBe(false);
  expect(quoteDraftMatches(form, {})).toBe(false);
});

// A detail with a space in it isn't a code, so the error's own message is tried next. A message
// that is no known code, or no error at all, ends as a connection failure.
test.each([
  [{ response: { data: { detail: { code: 'order.not_found' } } } }, 'order.not_found'],
  [{ message: 'KELVO_RESPONSE_STALE', response: { data: { detail: 'Two words' } } }, 'KELVO_RESPONSE_STALE'],
  [new Error('Network Error'), 'KELVO_CONNECTION_RECONCILE_REQUIRED'],
  [null, 'KELVO_CONNECTION_RECONCILE_REQUIRED'],
])('the failure %j has the code %s', (failure, code) => {
  expect(errorCode(failure)).toBe(code);
});

// A completed delivery outweighs a cancelled status, and a pending handoff still counts as active.
// CANCELED with one L is recognised too.
test.each([
  [{ data: { receipt_method: 'BUYER_PICKUP' }, buyer_pickup: { all_groups_received: true } }, 4, 'completed'],
  [{ status: 'CANCELLED', delivery_summary: { physical_delivery_state: 'DELIVERED' } }, 4, 'completed'],
  [{ delivery_summary: { physical_delivery_state: 'HANDOFF_PENDING' } }, 3, 'active'],
  [{ status: 'CANCELED', fulfillment: { portions: [{ status: 'READY' }] } }, 1, 'cancelled'],
])('the order %j is at stage %i and %s', (order, stage, bucket) => {
  expect([orderStage(order), orderBucket(order)]).toEqual([stage, bucket]);
});

test("services count only as this buyer agreed to them, in the order's currency", () => {
  // The negative stair fee is there to be dropped: it comes out as null while the delivery amount
  // stays.
  const components = { currency: 'TJS', delivery_service_amount: '15.00', stair_fee: '-5' };
  const agreed = {
    buyer_id: 'b',
    consent: true,
    quote_id: 'q',
    quote_revision: 1,
    accepted_at: 'then',
    quote: { components },
  };
  const services = (change: object, currency_code = 'TJS') =>
    orderServices({ buyer_id: 'b', data: { totals: { currency_code }, service_agreement: { ...agreed, ...change } } });
  expect(services({})).toEqual({ currency: 'TJS', delivery: '15.00', stairs: null, maximum: null });
  // Consent must be the boolean true, not its text, and revision 0 is no agreed quote. One
  // mismatch, the currency included, voids all the services.
  const refused = [{ buyer_id: 'c' }, { consent: 'true' }, { quote_revision: 0 }].map((change) => services(change));
  expect([...refused, services({}, 'RUB')]).toEqual([null, null, null, null]);
});

// 09:05 UTC is 14:05 in Dushanbe. A time without an offset is shown as the dash, even though the
// zone is known.
test("an order's time is the venue's, or says that it is UTC", () => {
  expect(orderDate('2026-05-05T09:05:00Z', 'en', 'Asia/Dushanbe')).toBe('5 May 2026 · 14:05');
  expect(orderDate('2026-05-05T09:05:00Z', 'en', 'Mars/Base')).toMatch(/09:05 · Operating time zone unknown/);
  expect(orderDate('2026-05-05T09:05:00', 'en', 'Asia/Dushanbe')).toBe('—');
});

test("an observation that has moved on doesn't lend its photo to the line", () => {
  // The line's snapshot stays at source revision 1. An observation at 1 lends its photo, and one
  // at 2 doesn't, since that photo may show something other than what was bought.
  const photoAt = (revision: number) => {
    const observation = { id: 'o', revision, photo_evidence_id: 'new' };
    const snapshot = { source_type: 'ZEMRA_OBSERVED', source_id: 'o', source_revision: 1, observation };
    return lineMediaSource({ snapshot }, 'en').photo_evidence_id;
  };
  expect([photoAt(1), photoAt(2)]).toEqual(['new', undefined]);
});
