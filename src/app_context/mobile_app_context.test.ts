/*
 * Checks how a server reply becomes a context record: which values are tidied or filled in, which
 * replies give null, and which gaps are accepted. The cases start from one valid reply and replace
 * some of its top-level fields.
 */
import { normalizeMobileAppContext } from './mobile_app_context';

/**
 * The spread is shallow: an override of `currency` or `phone` replaces the whole object, and an
 * explicit undefined removes the base value.
 */
const reply = (differences: object = {}) => ({
  country_code: 'tj',
  brand_code: 'orva',
  locale: 'tg-TJ',
  currency: { currency_code: 'tjs', minor_unit: '2' },
  phone: { dial_code: '+ 992' },
  ...differences,
});

describe('mobile app context', () => {
  test('reads a reply into a complete record that passes again unchanged', () => {
    const context = normalizeMobileAppContext(
      reply({
        city_id: 'A987FBC9-4BED-3078-8F07-9141BA07C9F3',
        default_languages: ['tg', 7],
        policy_versions: { fare: 3 },
      }),
    );
    // '+ 992' loses its space, '2' becomes a number and 7 a string. Currency and phone take their
    // missing country from the reply's own.
    expect(context).toMatchObject({
      country_code: 'TJ',
      brand_code: 'ORVA',
      city_id: 'a987fbc9-4bed-3078-8f07-9141ba07c9f3',
      default_languages: ['tg', '7'],
      currency: { country_code: 'TJ', currency_code: 'TJS', minor_unit: 2, currency_symbol: null },
      measurement: { distance_unit: 'km', speed_unit: 'km/h' },
      phone: { country_code: 'TJ', dial_code: '+992' },
      policy_versions: { fare: 3 },
      supported: true,
      fallback_used: false,
      country_resolution: null,
    });
    // The trip through JSON shows that a record stored as text can be read back without loss.
    expect(normalizeMobileAppContext(JSON.parse(JSON.stringify(context)))).toEqual(context);
  });

  test.each([
    ['a country outside the four', { country_code: 'KZ' }],
    ['another brand', { brand_code: 'OTHER' }],
    ['no locale', { locale: ' ' }],
    ['no currency', { currency: undefined }],
    ["another country's currency", { currency: { currency_code: 'UZS', country_code: 'UZ' } }],
    ['a dial code of five digits', { phone: { dial_code: '+99212' } }],
    ["another country's phone", { phone: { dial_code: '+998', country_code: 'UZ' } }],
    ['units that disagree', { measurement: { distance_unit: 'mi' } }],
  ])('refuses %s', (_, differences) => {
    expect(normalizeMobileAppContext(reply(differences))).toBeNull();
  });

  // The third column lists only the fields that matter to the row. The United States row keeps the
  // base currency 'tjs', which names no country, and still passes.
  test.each([
    ['a city id that is no UUID', { city_id: 'dushanbe' }, { city_id: null }],
    ['no phone', { phone: null }, { phone: null }],
    [
      'an unknown minor unit',
      { currency: { currency_code: 'TJS', minor_unit: null } },
      { currency: { minor_unit: null } },
    ],
    [
      'no units in the United States',
      { country_code: 'US', phone: null },
      { measurement: { distance_unit: 'mi', speed_unit: 'mph' } },
    ],
  ])('accepts %s', (_, differences, expected) => {
    expect(normalizeMobileAppContext(reply(differences))).toMatchObject(expected);
  });
});
