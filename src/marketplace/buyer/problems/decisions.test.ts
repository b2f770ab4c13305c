import { publicOfferSchema } from '../../discovery/sources/public_offer';
import { basketLineSchema } from '../basket/basket_records';
import { type CaseInView, payerConsentBody } from './refusal_decisions';
import { refusalResolutionSchema } from './refusal_records';
import {
  beginReplacement,
  consentSignature,
  previewSignature,
  type Replacement,
  replacementBody,
  withOffer,
  withTyped,
} from './replacement';

const task = { case_id: 'case', order_revision: 4, assignment_id: 'courier', assignment_generation: 2 };

function shownWith({ order = {}, problem = {}, work = {}, ofTask = {} } = {}): CaseInView {
  const extra_work = { revision: 6, data: { counter_generation: 1, task: { ...task, ...ofTask } }, ...work };
  const resolution = refusalResolutionSchema.parse({
    ...task,
    order_id: 'order',
    resolution_cases: [{ case_id: 'case', revision: 3, generation: 5, policy_revision: 7, extra_work, ...problem }],
  });
  return {
    order: { id: 'order', current_revision: 4, context_generation: 9, ...order },
    resolution,
    problem: resolution.resolution_cases[0] as CaseInView['problem'],
  };
}

const line = basketLineSchema.parse({ id: 'line', quantity: { requested_quantity: '2.5' }, snapshot: { unit: 'kg' } });

function chosen(offer = {}): Replacement {
  const rules = { minimum: '0.5', step: '0.5' };
  const pears = { id: 'pears', revision: 2, venue_revision: 1, unit: 'kg', family: 'WEIGHT', quantity_rules: rules };
  return withOffer(beginReplacement('case', line), publicOfferSchema.parse({ ...pears, ...offer }));
}

function agreed(): Replacement {
  const terms = {
    quantity: { requested_quantity: '2.5', tolerance_percent: '10', maximum_goods_exposure: '33.00' },
    snapshot: { offer_id: 'pears', offer_revision: 2, unit_price: '12.00', currency_code: 'TJS', unit: 'kg' },
  };
  const priced = { ...chosen(), preview: { signature: previewSignature(chosen(), shownWith().problem), terms } };
  return { ...priced, consent: consentSignature(priced, shownWith()) };
}

test.each([
  ['the refused quantity', {}, '2.5'],
  ['the minimum, off the offer’s steps', { quantity_rules: { minimum: '1', step: '1' } }, '1'],
  ['the minimum, in another unit', { unit: 'l' }, '0.5'],
])('a replacement starts from %s', (_, offer, quantity) => expect(chosen(offer).quantity).toBe(quantity));

test('a replacement names the case as it was seen and the server’s own price; blank extra work is 0', () => {
  expect(replacementBody(agreed(), shownWith())).toEqual({
    reason: 'DEVICE_APP_DIRECT_READY',
    context_generation: 9,
    order_revision: 4,
    assignment_generation: 2,
    expected_revision: 3,
    refusal_generation: 5,
    policy_revision: 7,
    offer_id: 'pears',
    offer_revision: 2,
    unit_price: '12.00',
    currency: 'TJS',
    unit: 'kg',
    quantity: '2.5',
    tolerance_percent: '10',
    maximum_goods_exposure: '33.00',
    extra_work_amount: '0',
  });
});

const movedCase = shownWith({ problem: { revision: 4 } });

test.each<[string, Replacement, CaseInView]>([
  ['without the tick', { ...agreed(), consent: null }, shownWith()],
  ['after the extra work was typed anew', withTyped(agreed(), { extra: '5' }), shownWith()],
  ['with a tick that was given for other extra work', { ...agreed(), extra: '5' }, shownWith()],
  ['once the order has moved', agreed(), shownWith({ order: { current_revision: 5 } })],
  ['at the price of an older case', { ...agreed(), consent: consentSignature(agreed(), movedCase) }, movedCase],
])('no replacement is sent %s', (_, replacement, shown) => expect(replacementBody(replacement, shown)).toBeNull());

test('a payer’s consent names the revisions of the work', () => {
  expect(payerConsentBody(shownWith())).toMatchObject({ expected_revision: 6, counter_generation: 1, consent: true });
});

test.each([
  [{ order: { id: 'another' } }, 'CURRENT_BINDING'],
  [{ order: { current_revision: 5 }, ofTask: { order_revision: 5 } }, 'CURRENT_BINDING'],
  [{ ofTask: { order_revision: 3 } }, 'CURRENT_BINDING'],
  [{ ofTask: { case_id: 'another' } }, 'CURRENT_BINDING'],
  [{ ofTask: { assignment_generation: 1 } }, 'CURRENT_BINDING'],
  [{ work: { data: { task, replacement_financial_terms: { maximum_goods_exposure: '33.00' } } } }, 'PAYER_TERMS'],
])('no consent is made of %j', (change, code) => expect(() => payerConsentBody(shownWith(change))).toThrow(code));
