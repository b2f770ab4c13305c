import { type MobileAppContext, normalizeMobileAppContext } from '../app_context/mobile_app_context';
import { buildCountryReadySummary, canPrepareCountryReadySummary } from './country_ready';

const resolution = { country_code: 'TJ', gps_country_code: 'TJ', supported: true };
const confirmed = {
  country_code: 'TJ',
  brand_code: 'ORVA',
  locale: 'tg-TJ',
  currency: { currency_code: 'TJS' },
  pricing_policy_version: '1',
  country_resolution: resolution,
};
const fix = { latitude: 38.5, longitude: 68.7, accuracy: 9 };

test.each([
  ['a confirmed country', {}, {}, true],
  ['no pricing policy', { pricing_policy_version: ' ' }, {}, false],
  ['an unsupported country', { supported: false }, {}, false],
  ['a country taken as a fallback', { fallback_used: true }, {}, false],
  [
    "another country by the phone's position",
    { country_resolution: { ...resolution, gps_country_code: 'UZ' } },
    {},
    false,
  ],
  ['no account of the resolution', { country_resolution: null }, {}, false],
  ['a country kept from an earlier start', {}, { freshCountryCode: null }, false],
  ['no fix', {}, { resolvedLocation: null }, false],
  ['no map', {}, { mapReady: false }, false],
])('%s', (_, reply, value, expected) => {
  const context = normalizeMobileAppContext({ ...confirmed, ...reply }) as MobileAppContext;
  const given = { context, freshCountryCode: 'TJ', resolvedLocation: fix, mapReady: true, ...value } as const;
  expect(canPrepareCountryReadySummary(given)).toBe(expected);
});

test('a summary needs a country with prices and an address', () => {
  const summary = (reply: object, address: string) =>
    buildCountryReadySummary(normalizeMobileAppContext({ ...confirmed, ...reply }), address);
  expect(summary({ currency: { currency_code: 'tjs' } }, ' Rudaki 5 ')).toMatchObject({
    address: 'Rudaki 5',
    currencySymbol: '',
    signature: 'TJ|TJS|km|1',
  });
  expect([summary({}, ' '), summary({ supported: false }, 'Rudaki 5')]).toEqual([null, null]);
});
