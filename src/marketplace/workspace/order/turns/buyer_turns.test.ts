import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadMarketplaceTexts } from '../../../../test_kit/marketplace_texts';
import {
  deliverySchema,
  followedOrderSchema,
  participantSchema,
  planReadSchema,
  serviceQuoteSchema,
} from '../../../buyer/order/order_reads';
import { recoveryCaseSchema } from '../../../buyer/payment/recovery_case';
import { buyerPickupTaskSchema } from '../../../buyer/pickup/pickup_task';
import { refusalResolutionSchema } from '../../../buyer/problems/refusal_records';
import { recipientProjectionSchema } from '../../../buyer/recipient/recipient_records';
import { goodsRecoveryCaseListSchema } from '../../../protocol/recovery/goods_recovery_cases';
import { orderAlone } from '../read_order_family';
import { buyerTurns } from './buyer_turns';
import { othersTurn } from './others_turn';

type Fields = Record<string, unknown>;
/** The records as the server sends them; those that are left out don't exist. */
type Read = {
  order?: Fields & { data?: Fields };
  recipient?: Fields;
  quotes?: Fields[];
  plan?: Fields;
  participant?: Fields;
  refusal?: Fields;
  delivery?: Fields;
  cases?: Fields[];
  goods?: Fields;
  pickup?: Fields;
  searches?: Record<string, string>;
  collected?: string[];
};

let t: (key: string) => string;
beforeAll(async () => {
  t = await loadMarketplaceTexts('en');
});

const optional = <Value>(schema: { parse: (value: unknown) => Value }, value: unknown) =>
  value === undefined ? null : schema.parse(value);

function factsOf(read: Read) {
  const { data, ...order } = read.order ?? {};
  const parsed = followedOrderSchema.parse({
    id: 'order',
    buyer_id: 'buyer',
    current_revision: 1,
    context_generation: 1,
    ...order,
    data: { lines: [], venue_groups: [], service_agreement: { quote_id: 'quote' }, ...data },
  });
  return {
    family: {
      ...orderAlone(parsed),
      partial: false,
      recipient: optional(recipientProjectionSchema, read.recipient),
      quotes: (read.quotes ?? []).map((quote) => serviceQuoteSchema.parse(quote)),
      plan: optional(planReadSchema, read.plan),
      participant: optional(participantSchema, read.participant),
      refusal: optional(refusalResolutionSchema, read.refusal),
      delivery: optional(deliverySchema, read.delivery),
      paymentCases: (read.cases ?? []).map((one) => recoveryCaseSchema.parse(one)),
    },
    panels: {
      searches: read.searches,
      collected: read.collected,
      ...(read.goods && { goods: goodsRecoveryCaseListSchema.parse({ order_id: 'order', ...read.goods }) }),
      ...(read.pickup && { pickups: { task: buyerPickupTaskSchema.parse(read.pickup) } }),
    },
    language: 'en' as const,
    t,
  };
}

const turnsOf = (read: Read) =>
  buyerTurns(factsOf(read)).map(({ kind, title, sum }) => [kind, title, sum].filter(Boolean).join(' | '));

const courier = { id: 'courier', display_name: 'Timur' };
const transfer = (state: string, more = {}) => ({
  id: 'card',
  state,
  can_report_sent: state === 'NOT_PAID',
  instruction: { recipient_label: 'Bahor', amount: '19.6', currency: 'TJS', covered_lines: [] },
  ...more,
});
const payments = (card: object, more = {}) => ({ payment_workspace: { cards: [card], ...more } });
const pays = { data: { payer_kind: 'RECIPIENT' } };
const roles = (more: Fields) => ({
  recipient_kind: 'THIRD_PARTY',
  willingness: 'AFFIRMED',
  payer_kind: 'ORDERER',
  ...more,
});
const route = { id: 'route', family: 'C', enabled: true, a_route: 'A1' };
const familyC = { settlement: { family: 'C' } };
const quote = {
  id: 'quote',
  generation: 1,
  validity_status: 'CURRENT_UNACCEPTED_REVALIDATION_REQUIRED',
  data: { components: { delivery_service_amount: '7.2', stair_fee: '1', currency: 'TJS' } },
};
const access = (deadline: string) => ({
  server_now: '2026-12-27T10:00:00Z',
  access_change: {
    id: 'access',
    payer_decision_deadline: deadline,
    amounts: { paid_stair_fee: '3', currency: 'TJS' },
  },
});
const code = { challenge_id: 'code', purpose: 'HANDOFF', state: 'AWAITING', can_open: true };
const market = {
  venue_groups: [{ id: 'group', venue_id: 'venue' }],
  lines: [],
};
const scope = {
  point: { label: 'Gate 2' },
  settlement: { components: { total: '21', currency: 'TJS' } },
};
const task = (more: Fields) => ({
  order: {
    zemra_groups: [{ id: 'task', venue_group_id: 'group', state: 'ACCEPTED' }],
    data: { receipt_method: 'BUYER_PICKUP' },
  },
  pickup: {
    actor_user_id: 'buyer',
    order_id: 'order',
    task_id: 'task',
    role: 'BUYER',
    state: 'COLLECTING',
    scope,
    ...more,
  },
});
const met = { pair_verified: true, terms_accepted: true };

test.each<[string, Read, string[]]>([
  [
    'other stairs, while there is time to choose',
    { delivery: access('2026-12-27T10:05:00Z') },
    ['accessChange | Access changed: choose handoff or paid stairs | 3.00 TJS'],
  ],
  ['other stairs, too late', { delivery: access('2026-12-27T09:59:00Z') }, []],
  [
    'cash at the door',
    {
      order: { assignment_reference: courier },
      delivery: {
        financial: {
          cash_workspace: {
            currency: 'TJS',
            cards: [
              { attempt_id: 'a', state: 'CASH_DUE', repeat_payment_allowed: true, amount: '7.20' },
              { attempt_id: 'b', state: 'CASH_DUE', repeat_payment_allowed: true, amount: '1' },
              { attempt_id: 'c', state: 'PAYER_REPORTED_CASH_HANDED_OVER', amount: '50' },
              { attempt_id: 'd', state: 'CASH_DUE', repeat_payment_allowed: false, amount: '90' },
            ],
          },
        },
      },
    },
    ['cash | Cash settlement with Courier | 8.20 TJS'],
  ],
  [
    'a transfer at the door',
    {
      order: { assignment_reference: courier },
      delivery: {
        financial: {
          service_attempts: [{ attempt_id: 'a', state: 'AWAITING_TRANSFER', data: { amount: '7.2', currency: 'TJS' } }],
        },
      },
    },
    ['payService | Separate service payment | 7.20 TJS'],
  ],
  [
    'replacement goods to pay press more than others, since a courier waits',
    {
      order: { ...payments(transfer('NOT_PAID')), assignment_reference: courier },
      recipient: { roles: roles({ willingness: 'PENDING' }) },
    },
    ['payReplacement | Pay for goods | 19.60 TJS', 'inviteRecipient | Invite recipient'],
  ],
  ['a seller to pay', { order: payments(transfer('NOT_PAID')) }, ['payGoods | Pay for goods | 19.60 TJS']],
  ['a seller whom somebody else pays', { order: { ...payments(transfer('NOT_PAID')), ...pays } }, []],
  ['a reported transfer', { order: payments(transfer('BUYER_REPORTED_SENT')) }, []],
  [
    'a cancelled order asks for no money, but for a disputed transfer and what comes back',
    {
      order: {
        status: 'CANCELLED',
        payment_workspace: {
          cards: [
            transfer('NOT_PAID', { id: 'other', can_open_pre_sent_recovery: true }),
            transfer('PROBLEM_REPORTED', { can_open_pre_sent_recovery: true }),
          ],
          financial_recovery_sources: [{ source_kind: 'REMOVAL', display_amount: '5', currency: 'TJS' }],
        },
      },
      cases: [
        {
          id: 'case',
          order_id: 'order',
          revision: 1,
          family: 'PARTICIPANT_RETURN',
          state: 'EXTERNAL_RETURN_CLAIMED',
          allowed_actions: ['confirm'],
          binding: { amount: '9', currency: 'TJS' },
          data: { remaining_return: '4' },
        },
      ],
    },
    [
      'disputedTransfer | Payment problem reported | 19.60 TJS',
      'moneyBack | Return or adjustment | 5.00 TJS',
      'confirmReturn | Check whether the money arrived. | 4.00 TJS',
    ],
  ],
  [
    'while a cancellation is asked for, nothing new is to be paid, and no recipient to be found or asked',
    {
      order: { ...payments(transfer('NOT_PAID')), data: { service_agreement: null } },
      recipient: {
        roles: roles({ willingness: 'PENDING' }),
        challenges: [{ ...code, purpose: 'WILLINGNESS' }],
      },
      goods: { cases: [{ case_id: 'case', family: 'ORDER_CANCELLATION', state: 'OPEN', revision: 1 }] },
    },
    [],
  ],
  ['no delivery price', { order: { data: { service_agreement: null } } }, ['quote | Calculate delivery']],
  [
    'a delivery price to accept',
    { order: { data: { service_agreement: null } }, quotes: [quote] },
    ['quote | Delivery quote | 8.20 TJS'],
  ],
  [
    'a delivery price that a paying recipient has to approve first',
    {
      order: { data: { service_agreement: null, payer_kind: 'RECIPIENT' } },
      quotes: [quote],
      recipient: { roles: roles({ payer_kind: 'RECIPIENT', payer_consent_current: true }) },
    },
    ['askPayer | Approve delivery price'],
  ],
  [
    'the same price, approved',
    {
      order: { data: { service_agreement: null, payer_kind: 'RECIPIENT' } },
      quotes: [quote],
      recipient: {
        roles: roles({ payer_kind: 'RECIPIENT', payer_consent_current: true }),
        payer_consent_keys: ['QUOTE:quote'],
      },
    },
    ['quote | Delivery quote | 8.20 TJS'],
  ],
  [
    'an invitation that waits for its answer, and no second one that would void it',
    {
      order: pays,
      recipient: {
        roles: roles({ payer_kind: 'RECIPIENT' }),
        challenges: [{ challenge_id: 'one', purpose: 'PAYER_CONSENT', state: 'AWAITING', can_open: true }],
      },
    },
    ['answerInvitation | Receiving a delivery and agreeing to pay are separate decisions. Review these exact terms.'],
  ],
  [
    'a recipient who refused gets no delivery price',
    { order: { data: { service_agreement: null } }, recipient: { roles: roles({ willingness: 'DECLINED' }) } },
    [
      'recipientRefused | Recipient declined. Preparation stays blocked; review the delivery arrangement. No fault is assigned.',
    ],
  ],
  [
    'the recipient’s code, once the courier is there',
    { recipient: { roles: roles({}) }, delivery: { physical_delivery_state: 'AT_DELIVERY_LOCATION' } },
    ['recipientCode | Private one-time handoff code'],
  ],
  [
    'the recipient’s code, while the courier drives',
    { recipient: { roles: roles({}) }, delivery: { physical_delivery_state: 'DEPARTED_MARKET' } },
    [],
  ],
  [
    'a code that was asked for early, before there is a courier',
    {
      recipient: { roles: roles({}), challenges: [code] },
      plan: { readiness: { state: 'PREASSIGNMENT_MODE_READY' } },
    },
    ['findCourier | Find courier'],
  ],
  [
    'the same code, with the courier at the door',
    { recipient: { roles: roles({}), challenges: [code] }, delivery: { physical_delivery_state: 'HANDOFF_PENDING' } },
    ['answerInvitation | Private one-time handoff code'],
  ],
  ...[[], [code]].map((challenges): [string, Read, string[]] => [
    `a recipient at the door who has yet to pay, and needs the code only then (${challenges.length} asked for early)`,
    {
      order: pays,
      recipient: { roles: roles({ payer_kind: 'RECIPIENT', payer_consent_current: true }), challenges },
      delivery: {
        physical_delivery_state: 'AT_DELIVERY_LOCATION',
        financial: {
          cash_workspace: { currency: 'TJS', cards: [{ attempt_id: 'a', state: 'CASH_DUE', amount: '7' }] },
        },
      },
    },
    ['askPayer | Payment details · 7 TJS'],
  ]),
  [
    'a way of payment to choose',
    { order: { data: familyC }, plan: { available_routes: [route, { ...route, family: 'A' }] } },
    ['choosePlan | Payment'],
  ],
  [
    'changed terms of payment',
    { order: { data: familyC }, plan: { available_routes: [route], blockers: ['PAYMENT_ROUTE_REVISION_STALE'] } },
    ['choosePlan | Payment conditions have changed.'],
  ],
  ['a plan to agree to', { plan: { plan: { id: 'plan', state: 'PENDING_PAYER_CONSENT' } } }, ['agreePlan | Payment']],
  ['a courier to find', { plan: { readiness: { state: 'PREASSIGNMENT_MODE_READY' } } }, ['findCourier | Find courier']],
  [
    'a courier is being searched',
    {
      order: { courier_search: { state: 'SEARCHING' } },
      plan: { readiness: { state: 'PREASSIGNMENT_MODE_READY' } },
    },
    [],
  ],
  [
    'goods that nobody collects yet',
    { order: { data: { ...market, receipt_method: 'BUYER_PICKUP' } }, searches: { group: 'NOT_STARTED' } },
    ['chooseShopper | Choose a Kelvo Boy to collect these goods'],
  ],
  [
    'goods for which a collector is searched',
    { order: { data: { ...market, receipt_method: 'BUYER_PICKUP' } }, searches: { group: 'SEARCHING' } },
    [],
  ],
  [
    'goods of which the courier has those of one place',
    {
      order: {
        data: {
          venue_groups: [
            { id: 'one', venue_id: 'first' },
            { id: 'two', venue_id: 'second' },
          ],
          lines: ['first', 'second'].map((market_id) => ({
            id: market_id,
            quantity: { requested_quantity: '1' },
            snapshot: { market_id, source_type: 'ZEMRA_OBSERVED' },
          })),
        },
      },
      searches: { one: 'NOT_STARTED', two: 'NOT_STARTED' },
      collected: ['one'],
    },
    ['chooseShopper | Choose a Kelvo Boy to collect these goods'],
  ],
  [
    'a place’s goods of which two shoppers were asked and the first declined',
    {
      order: {
        zemra_groups: ['first', 'second'].map((id) => ({
          id,
          venue_group_id: 'group',
          work_scope_id: id,
          state: id === 'first' ? 'DECLINED' : 'ACCEPTED',
        })),
        data: {
          receipt_method: 'BUYER_PICKUP',
          venue_groups: [
            {
              id: 'group',
              venue_id: 'venue',
              venue: { name: 'Bazaar' },
              work_branches: [
                { id: 'first', driver_id: 'Anvar', public_name: 'Anvar' },
                { id: 'second', driver_id: 'Bahor', public_name: 'Bahor' },
              ],
            },
          ],
        },
      },
      searches: { first: '', second: 'ASSIGNED' },
    },
    ['chooseShopper | Choose a Kelvo Boy to collect these goods'],
  ],
  ['a pickup that is ready', task({}), ['pickup | Meeting at pickup']],
  ['its terms', task({ pair_verified: true }), ['pickup | Goods, place and cost | 21.00 TJS']],
  ['its money', task(met), ['pickup | Settlement with Kelvo Boy | 21.00 TJS']],
  [
    'the code of money that is handed over',
    task({
      ...met,
      payment: { attempt_id: 'payment', revision: 2, state: 'PAYER_REPORTED_SENT' },
      challenges: { money: { challenge_id: 'money', state: 'AWAITING' } },
    }),
    ['pickup | Verify settlement code'],
  ],
  [
    'its last step, which has the page’s own button',
    task({
      ...met,
      state: 'READY_FOR_HANDOFF',
      payment: { attempt_id: 'a', revision: 1, state: 'RECIPIENT_CONFIRMED_RECEIVED' },
    }),
    [],
  ],
  [
    'refused goods and extra work for others',
    {
      refusal: {
        resolution_cases: [
          { case_id: 'one', state: 'OPEN', refusal_reason: 'BAD' },
          {
            case_id: 'two',
            state: 'CLOSED',
            extra_work: { state: 'COUNTERED', data: { amount: '2', currency: 'TJS' } },
          },
        ],
      },
    },
    [
      'refusal | Resolve a problem',
      'extraWork | Courier proposed a different amount — awaiting Payer decision | 2.00 TJS',
    ],
  ],
])('whose turn it is: %s', (_moment, read, expected) => {
  expect(turnsOf(read)).toEqual(expected);
});

test.each([
  ['disputedTransfer', transfer('PROBLEM_REPORTED', { can_open_pre_sent_recovery: true })],
  ['payGoods', transfer('NOT_PAID')],
])('%s gives way to the question of the case that was opened about a transfer', (kind, card) => {
  const opened = {
    ...{ id: 'case', order_id: 'order', revision: 1, family: 'PRE_SENT', state: 'OPEN' },
    allowed_actions: ['claim'],
    binding: { amount: '9', currency: 'TJS' },
  };
  const kinds = (cases: Fields[]) => buyerTurns(factsOf({ order: payments(card), cases })).map((turn) => turn.kind);
  expect([kinds([]), kinds([opened])]).toEqual([[kind], ['paymentQuestion', kind]]);
});

test.each([
  ['one line has the name', ['Себ'], 'Apples'],
  ['two lines have it', ['Себ', 'Себ'], 'Себ'],
  ['no line has it', ['Нок'], 'Себ'],
])('a record that has the goods’ name alone is read in the buyer’s language where %s', (_which, names, shown) => {
  const lines = names.map((tg, at) => ({
    id: String(at),
    quantity: { requested_quantity: '1' },
    snapshot: { name: tg, names: { tg, en: 'Apples' } },
  }));
  const goods = { source_refusals: [{ id: 'refusal', product_name: 'Себ', package_revision: 1 }] };
  expect(buyerTurns(factsOf({ order: { data: { lines } }, goods }))).toMatchObject([{ about: shown }]);
});

test('each turn has a card to which the page can lead', () => {
  const root = join(__dirname, '../../..');
  const sources = (readdirSync(root, { recursive: true }) as string[])
    .filter((file) => file.endsWith('.tsx') && !file.endsWith('.test.tsx'))
    .map((file) => readFileSync(join(root, file), 'utf8'))
    .filter((source) => source.includes('<Landmark'));
  const kindsIn = (source: string, place: RegExp) =>
    (source.match(place) ?? []).flatMap((line) => line.match(/(?<=['"`])\w+(?=['"`:])/g) ?? []);
  const cards = new Set(sources.flatMap((source) => kindsIn(source, /\bplace\s*=.*/g)));
  const led = kindsIn(readFileSync(join(__dirname, 'buyer_turns.ts'), 'utf8'), /\bplace: .*/g);
  expect(led.length).toBeGreaterThan(20);
  expect(led.filter((kind) => !cards.has(kind))).toEqual([]);
});

test('a payment whose report has no answer yet is not asked for, but what else is owed is', () => {
  const cash = (attempt_id: string, amount: string) => ({
    ...{ attempt_id, amount },
    ...{ state: 'CASH_DUE', repeat_payment_allowed: true },
  });
  const cards = [cash('a', '6'), cash('b', '11')];
  const atDoor = { delivery: { financial: { cash_workspace: { currency: 'TJS', cards } } } };
  const atPickup = task({ ...met, payment: { attempt_id: 'a', revision: 1, state: 'AWAITING_TRANSFER' } });
  const sums = (read: Read, reported: string) => buyerTurns({ ...factsOf(read), reported }).map(({ sum }) => sum);
  expect([sums(atDoor, 'a'), sums(atDoor, 'b')]).toEqual([['11.00 TJS'], ['6.00 TJS']]);
  expect([sums(atPickup, 'a'), sums(atPickup, 'b')]).toEqual([[], ['21.00 TJS']]);
});

test('nothing is claimed of an order whose records could not be read', () => {
  const facts = factsOf({ order: payments(transfer('NOT_PAID')) });
  const partial = { ...facts, family: { ...facts.family, partial: true } };
  expect([buyerTurns(partial), othersTurn(partial)]).toEqual([[], []]);
});

test('a code that the recipient has beforehand is no question of their consent', () => {
  const told = (purpose: string) =>
    othersTurn(
      factsOf({ recipient: { challenges: [{ challenge_id: 'a', purpose, state: 'AWAITING', can_open: false }] } }),
    );
  expect([told('WILLINGNESS'), told('HANDOFF')]).toMatchObject([[expect.stringMatching(/willingness/)], []]);
});

const refund = {
  ...{ id: 'case', order_id: 'order', revision: 1, family: 'PARTICIPANT_RETURN', state: 'RETURN_AUTHORIZED' },
  allowed_actions: [],
  binding: { amount: '20.00', currency: 'TJS' },
  data: { remaining_return: '6.15' },
};

test.each<[string, Read, string]>([
  [
    'the courier, who denies the cash',
    {
      delivery: {
        financial: { cash_workspace: { currency: 'TJS', cards: [{ attempt_id: 'a', state: 'CASH_PROBLEM' }] } },
      },
    },
    'Cash problem · reconcile this obligation',
  ],
  [
    'the courier, who denies a transfer',
    { delivery: { financial: { service_attempt: { attempt_id: 'a', state: 'PROBLEM_REPORTED' } } } },
    'Payment problem reported',
  ],
  [
    'the market shopper, who denies the money',
    task({ ...met, payment: { attempt_id: 'a', revision: 1, state: 'PROBLEM_REPORTED' } }),
    'Payment problem reported',
  ],
  ...['GOODS_AGREEMENT_CONFIRMED', 'COMPLETED', 'CANCELLED'].map((status): [string, Read, string] => [
    `whoever owes money back, in an order that is ${status}`,
    { order: { status }, cases: [refund] },
    'Return or adjustment · 6.15 TJS · Waiting for a response.',
  ]),
  [
    'whoever reviews how much is to come back',
    { cases: [{ ...refund, state: 'EXACT_ALLOCATION_REQUIRED' }] },
    'Return or adjustment · The amount is under review.',
  ],
  ['a seller', { order: payments(transfer('BUYER_REPORTED_SENT')) }, 'Awaiting Seller confirmation'],
  [
    'the market shopper, who counts the money',
    task({ ...met, payment: { attempt_id: 'a', revision: 1, state: 'PAYER_REPORTED_SENT' } }),
    'Payer reported sent · receipt pending',
  ],
])('it says for whom the order waits: %s', (_who, read, expected) => {
  expect(turnsOf(read)).toEqual([]);
  expect(othersTurn(factsOf(read))).toContain(expected);
});
