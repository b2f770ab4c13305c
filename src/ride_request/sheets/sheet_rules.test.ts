import {
  bonusPercentText,
  bonusRatingText,
  bonusSectionState,
  bonusUnavailableAlertMessage,
} from './bonus_section_state';
import { bonusText, buildPricingByRideType, moneyText } from './price_table';
import {
  computeSnapHeights,
  locationSelectHeight,
  resolveNearestSnap,
  resolveReleaseSnap,
  snapOffsets,
} from './sheet_geometry';
import { isStableHeightChange } from './stable_viewport_height';

const shown = (text: string) => text.replaceAll('\u00a0', ' ');

test('the sheet rests where the last fling or position sends it', () => {
  const offsets = snapOffsets(computeSnapHeights(800));
  expect(offsets).toEqual({ expanded: 0, mid: 184, collapsed: 520 });
  const releases = [
    [500, -0.71, 'expanded'],
    [0, 0.71, 'collapsed'],
    [184, 0.7, 'expanded'],
    [185, -0.7, 'collapsed'],
  ] as const;
  for (const [offset, velocity, snap] of releases) expect(resolveReleaseSnap(offset, velocity, offsets)).toBe(snap);
  // A tie keeps the middle.
  expect([0, 92, 91, 352, 353].map((offset) => resolveNearestSnap(offset, offsets))).toEqual([
    'expanded',
    'mid',
    'expanded',
    'mid',
    'collapsed',
  ]);
});

test('a point is confirmed in a sheet that leaves room for its message', () => {
  const sheet = { viewportHeight: 800, bottomInset: 24, stage: 'destination', hasMessage: true } as const;
  expect(locationSelectHeight(sheet)).toBe(248);
  expect(locationSelectHeight({ ...sheet, stage: 'pickup' })).toBe(204);
  expect(locationSelectHeight({ ...sheet, viewportHeight: 1200, hasMessage: false })).toBe(264);
});

test('the sheet is measured by the window, and not by what the keyboard leaves of it', () => {
  const heights = [500, 703, 704, 799.5, 801, Number.NaN, 0];
  const accepted = (isKeyboardOpen: boolean) =>
    heights.filter((height) => isStableHeightChange(height, 800, isKeyboardOpen));
  expect(accepted(true)).toEqual([704, 801]);
  expect(accepted(false)).toEqual([500, 703, 704, 801]);
});

test('prices are read by class and shown exactly', () => {
  const prices = buildPricingByRideType([
    { ride_type: 'ECONOMY', passenger_total: 10, currency: 'TJS' },
    { rideType: ' economy ', passengerTotal: '12.345', currency: 'TJS' },
    { ride_type: 'XL', passenger_total: 'abc', currency: 'TJS' },
    { ride_type: 'PREMIUM', passenger_total: null, currency: 'TJS' },
    { ride_type: 'MOTO', passenger_total: 3, currency: 'TJS' },
    null,
  ]);
  expect(prices).toEqual({ ECONOMY: { total: '12.345', currency: 'TJS' }, XL: null, PREMIUM: null });
  expect(buildPricingByRideType(undefined)).toEqual({ ECONOMY: null, XL: null, PREMIUM: null });
  expect(moneyText('12.345', 'TJS')).toBe('12.35\u00a0TJS');
  expect(['12.344', 'abc', null].map((total) => shown(moneyText(total, 'TJS')))).toEqual(['12.34 TJS', '—', '—']);
  expect(shown(moneyText(1, 'tj'))).toBe('Currency not confirmed');
  expect([120, '7.5', null, 'x'].map((amount) => shown(bonusText(amount)))).toEqual([
    '120.00 Bonus',
    '7.50 Bonus',
    '-',
    '-',
  ]);
});

describe('Bonus', () => {
  const go = () => {};
  const refused = { can_use_bonus: false, passenger_bonus_balance: '5' };
  const cases = [
    ['nothing known', {}, { showsCard: false, showsChecking: false }],
    ['first look', { bonusPreviewLoading: true }, { showsCard: false, showsChecking: true }],
    ['usable', { bonusPreview: { can_use_bonus: true } }, { showsCard: true, showsSplit: false }],
    [
      'chosen',
      { bonusPreview: { can_use_bonus: true }, bonusSplitSelected: true },
      { showsCard: true, showsSplit: false },
    ],
    [
      'chosen, with its amounts',
      { bonusPreview: { can_use_bonus: true, cash_card_portion: '3.30' }, bonusSplitSelected: true },
      { showsSplit: true },
    ],
    [
      'failed',
      { bonusPreview: { can_use_bonus: true }, bonusPreviewError: 'No' },
      { showsCard: false, showsError: true },
    ],
    [
      'not for this passenger',
      { bonusAuthenticated: false, bonusPreviewError: 'No' },
      { showsCard: false, showsError: false },
    ],
    ['refused without a reason', { bonusPreview: refused }, { showsCard: false }],
    [
      'refused, to decide',
      { bonusPreview: refused, onContinueWithoutBonus: go },
      { showsCard: true, offersToContinue: true },
    ],
    [
      'forbidden for the shortest rides',
      {
        bonusPreview: { ...refused, can_use_bonus: true, unavailable_reasons: ['minimum_fare_bonus_forbidden'] },
        bonusSplitSelected: true,
      },
      { showsCard: true, usable: false, showsSplit: false },
    ],
    [
      'failed after it was chosen',
      { bonusPreviewError: 'No', bonusSplitSelected: true, onContinueWithoutBonus: go },
      { showsError: true, offersToDropBonus: true },
    ],
  ] as const;
  test.each(cases)('%s', (_, inputs, state) => {
    expect(bonusSectionState(inputs as Parameters<typeof bonusSectionState>[0])).toMatchObject(state);
  });

  test('says the weightiest reason, and rounds on the digits', () => {
    const reasons = (...unavailable_reasons: string[]) => bonusUnavailableAlertMessage({ unavailable_reasons });
    expect(reasons('insufficient_bonus', 'active_bonus_authorization_exists')).toBe('home.bonusActiveHeld');
    expect(reasons('else')).toBe('home.bonusUnavailableMessage');
    expect([0.125, 0.145, '0.5', undefined].map(bonusPercentText)).toEqual(['13%', '15%', '50%', '-']);
    const ratings = [4.25, '4.35', 4.846, 0, null].map((passenger_rating) =>
      bonusRatingText({ bonusPreview: { passenger_rating } }),
    );
    expect(ratings).toEqual(['4.3', '4.4', '4.8', null, null]);
  });
});
