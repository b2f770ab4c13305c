import { splitPaymentTexts } from './payment_lines';

const held = {
  is_split_ride: true,
  payment_method: ' Cash ',
  currency: 'TJS',
  bonus_payment: { hold: { status: 'HELD' }, authorization: { authorized_bonus_amount: '4.0000' } },
  non_bonus_fiat_remainder: { required_amount: '8.4950', currency: 'TJS' },
  cash_card_remainder: { required_amount: '99' },
};

test.each<[string, object, object]>([
  [
    'held',
    {},
    {
      methodLine: 'Payment method: Cash',
      remainderLabel: 'Cash to pay driver',
      remainderText: '8.50 TJS',
      bonusLabel: 'Bonus held',
      bonusText: '4.00 Bonus',
      instruction: expect.stringMatching(/^Pay the driver only the cash/),
      releasedLine: null,
    },
  ],
  [
    'settled for less than was held',
    { user_facing_status: 'adjusted', passenger_bonus_debit: 3, release: { released_bonus_amount: '1' } },
    {
      bonusLabel: 'Bonus used',
      bonusText: '3.00 Bonus',
      instruction: 'Final payment split is complete.',
      releasedLine: 'Unused Bonus released: 1.00 Bonus',
    },
  ],
  ['with two currencies', { currency: 'USD' }, { remainderText: 'Currency not confirmed' }],
  [
    'with a remainder that is no amount',
    { non_bonus_fiat_remainder: { required_amount: 'x' } },
    { remainderText: null },
  ],
  ['with nothing authorised', { bonus_payment: 'none' }, { bonusText: '0.00 Bonus' }],
  [
    'by an unknown method',
    { payment_method: 'Voucher' },
    { methodLine: 'Payment method: Voucher', remainderLabel: 'Amount to pay' },
  ],
])('a split payment %s', (_, change, texts) => {
  expect(splitPaymentTexts({ ...held, ...change }, 'en')).toMatchObject(texts);
});

test.each([null, { ...held, is_split_ride: 'true' }, { is_split_ride: true, payment_method: 'cash' }])(
  'nothing is said of a ride that is not split: %#',
  (state) => expect(splitPaymentTexts(state, 'en')).toBeNull(),
);
