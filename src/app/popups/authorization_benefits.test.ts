import { benefitTextKeys, scrollThumb } from './authorization_benefits';

test('the benefits stand in the order of the screen, and open capabilities have none', () => {
  expect(benefitTextKeys(['route_changes', 'sos', 'personal_bonus', 'trusted_driver'])).toEqual([
    'authBenefits.trustedDriverSelection',
    'authBenefits.routeChanges',
    'authBenefits.welcomeBonus',
    'authBenefits.referral',
    'authBenefits.wallet',
  ]);
  expect(benefitTextKeys(['economy'])).toEqual([]);
});

test.each([
  ['everything fits', { visible: 300, content: 200, offset: 0 }, { height: 300, top: 0 }],
  ['half way down', { visible: 300, content: 900, offset: 300 }, { height: 100, top: 100 }],
  ['pulled beyond the end', { visible: 100, content: 900, offset: 2000 }, { height: 42, top: 58 }],
])('the scroll bar when %s', (_, list, bar) => {
  expect(scrollThumb(list)).toEqual(bar);
});
