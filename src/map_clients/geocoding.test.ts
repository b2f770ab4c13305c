/*
 * Runs address lookups and place searches against a local test service, so that real requests and
 * their parameters are checked. A test can replace the service's geocode answers, switch the
 * phone's network off, or change the active country while a request is under way. The request log
 * lives in the service and is shared by the tests, so it is emptied before each one, when the
 * phone is also reset and TJ made active again. Replaced answers are cleared after each test.
 */
import type { LocalService } from '../../local_service/server';
import { setActiveMobileAppContext } from '../app_context/active_context';
import type { MobileAppContext, MobileCountry } from '../app_context/mobile_app_context';
import { buildProximitySearchViewbox } from '../route_guidance/destination_policy';
import { phone, resetPhone } from '../test_kit/phone';
import { startTestService } from '../test_kit/service';
import {
  resolveAddressLabelAfterReverse,
  reverseGeocode,
  reverseGeocodeNominatimTJ,
  searchDestinationNominatim,
  searchGeocode,
} from './geocoding';

const CENTER = { lat: 38.5598, lon: 68.787 };

let service: LocalService;
const enter = (country_code: MobileCountry) => setActiveMobileAppContext({ country_code } as MobileAppContext);
/**
 * Despite the name of the switch, a refusal with status 200 serves as an ordinary answer with a
 * chosen body. Tests that call this repeatedly rely on the newest answer taking over.
 */
const answer = (body: unknown, status = 200) =>
  service.world.switches.add({ match: 'GET /api/geocode/*', refuse: { status, body } });
/**
 * Taking the entries out of the log means that each call returns only the requests made since the
 * last one. The host is there only because URL can't parse a bare path.
 */
const asked = () =>
  service.world.requests
    .splice(0)
    .filter(({ path }) => path.startsWith('/api/geocode'))
    .map(({ path }) => Object.fromEntries(new URL(path, 'http://service').searchParams));

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  await resetPhone();
  enter('TJ');
  asked();
});
afterEach(() => service.world.switches.clear());

describe('a destination search', () => {
  // The rows cover the start of a name, an abbreviation placed after the name, a plain apostrophe
  // in place of the Uzbek letter mark, and a house number in lower case.
  test.each([
    ['бозор', 'кӯчаи Бозор', 'кӯчаи Бозор, Душанбе'],
    ['рыночная ул', 'Рыночная улица', 'Рыночная улица, Душанбе'],
    ["gʻalaba ko'ch", 'Gʻalaba koʻchasi', 'Gʻalaba koʻchasi, Dushanbe'],
    ['31 main street', '31 Main Street', '31 Main Street, Dushanbe'],
  ])('finds "%s" in its own language', async (text, shortAddress, displayName) => {
    const found = await searchDestinationNominatim(text, { countryCode: 'tj', origin: CENTER });
    expect(found).toMatchObject({ status: 'ok' });
    const [first] = found.status === 'ok' ? found.results : [];
    expect(first).toMatchObject({ shortAddress, displayName, attribution: expect.stringContaining('OpenStreetMap') });
    expect(first?.distanceMeters).toBeLessThan(2000);
  });

  test('asks near the passenger and cuts the answer to the limit', async () => {
    const search = (limit?: number, origin?: typeof CENTER) =>
      searchDestinationNominatim(' street ', { countryCode: 'TJ', limit, origin });
    // With an origin the request asks for 10 places, and the cut to 3 happens on the phone.
    expect(await search(3, CENTER)).toMatchObject({ results: { length: 3 } });
    // 0.5 rounds down to 0 and so falls back to 5; 25 is lowered to 10 and -3 raised to 1. None of
    // these three has an origin, so they send no near_ position or radius.
    await search(0.5);
    await search(25);
    await search(-3);
    expect(asked()).toEqual([
      {
        q: 'street',
        limit: '10',
        country_code: 'TJ',
        near_lat: '38.5598',
        near_lon: '68.787',
        radius_km: '55',
        near_bounded: 'false',
      },
      ...['5', '10', '1'].map((limit) => ({ q: 'street', limit, country_code: 'TJ', near_bounded: 'false' })),
    ]);
  });

  test('drops what has no place or name, and in the United States what lies outside Florida', async () => {
    // With the whitespace run collapsed, the attribution is "a", a space and 300 letters. The cut
    // at 240 leaves 238 of those letters.
    const tampa = { lat: 27.9, lon: -82.5, title: 'Bay Street', attribution: ` a\n ${'b'.repeat(300)}` };
    answer({ results: [{ ...tampa, lat: 40 }, { ...tampa, lat: null }, { ...tampa, title: ' ' }, 7, tampa] });
    expect(await searchDestinationNominatim('bay', { countryCode: 'US' })).toEqual({
      status: 'ok',
      results: [
        {
          lat: 27.9,
          lon: -82.5,
          displayName: 'Bay Street',
          shortAddress: 'Bay Street',
          distanceMeters: null,
          attribution: `a ${'b'.repeat(238)}`,
        },
      ],
    });
  });

  test('drops what is not on earth', async () => {
    const street = { lat: 38.5, lon: 68.7, title: 'Rudaki' };
    // Latitudes end at 90 and longitudes at -180, so only the last entry is a real point.
    answer({ results: [{ ...street, lat: 97.3 }, { ...street, lon: -181 }, street] });
    expect(await searchDestinationNominatim('rudaki', { countryCode: 'TJ' })).toMatchObject({
      results: [{ lat: 38.5 }],
    });
  });

  test('tells a missing network from a failing service', async () => {
    const search = (text = 'street', countryCode = 'TJ', signal?: AbortSignal) =>
      searchDestinationNominatim(text, { countryCode, signal });
    // Too short a text, a country that isn't served and a cancelled search all look like a search
    // without matches, not like a failure.
    const nothing = { status: 'ok', results: [] };
    expect(await search('s')).toEqual(nothing);
    expect(await search('street', 'DE')).toEqual(nothing);
    expect(await search('street', 'TJ', AbortSignal.abort())).toEqual(nothing);
    // A reply without a list is a failure of the service, unlike a reply with an empty list.
    answer({ results: null });
    expect(await search()).toEqual({ status: 'unavailable' });
    answer({}, 500);
    expect(await search()).toEqual({ status: 'unavailable' });
    phone.network.off();
    expect(await search()).toEqual({ status: 'offline' });
  });
});

describe('the address of a point', () => {
  const reverse = (signal?: AbortSignal) => reverseGeocodeNominatimTJ(CENTER.lat, CENTER.lon, { signal });
  // Also what a failing service gives here; only the missing network has a status of its own.
  const unnamed = { status: 'ok', displayName: '', shortAddress: '' };

  test('is its street or house in the active country', async () => {
    expect(await reverse()).toMatchObject({ status: 'ok', displayName: expect.stringMatching(/, Душанбе$/) });
    // Without a full address the short one fills both fields, trimmed.
    answer({ full_address: null, address: ' Rudaki 5 ' });
    expect(await reverse()).toEqual({ status: 'ok', displayName: 'Rudaki 5', shortAddress: 'Rudaki 5' });
  });

  test('stays empty when the answer is of no use', async () => {
    // The request has already noted TJ as its country when the switch to UZ happens, so its answer
    // comes too late to be used.
    const left = reverse();
    enter('UZ');
    expect(await left).toEqual(unnamed);
    answer({}, 500);
    expect(await reverse()).toEqual(unnamed);
    expect(await reverse(AbortSignal.abort())).toEqual(unnamed);
    expect(await reverseGeocodeNominatimTJ(Number.NaN, 1)).toEqual(unnamed);
    phone.network.off();
    expect(await reverse()).toEqual({ status: 'offline' });
  });

  // The moved pin differs by 0.00001 degrees, ten times the tolerance of 0.000001. The kept label
  // loses its outer spaces.
  test.each([
    ['fills an empty label', '  ', CENTER, 'Full'],
    ['never replaces one', ' Home ', CENTER, 'Home'],
    ['is dropped when the pin has moved', '', { lat: 38.55981, lon: 68.787 }, ''],
    ['is dropped without a pin', '', null, ''],
  ])('%s', (_, currentLabel, currentPoint, expected) => {
    const response = { status: 'ok' as const, displayName: 'Full', shortAddress: 'Short' };
    const label = resolveAddressLabelAfterReverse({ currentLabel, currentPoint, responsePoint: CENTER, response });
    expect(label).toBe(expected);
  });
});

test('the short address of a point is asked for the active country or the one named, and any failure leaves it empty', async () => {
  answer({ address: 'Rudaki 5' });
  expect(await reverseGeocode('38.5598', 68.787)).toBe('Rudaki 5');
  answer({ address: 'Navoi 1' });
  // The country is named by the caller, so switching the active one to US doesn't discard the
  // answer.
  const named = reverseGeocode(41.3, 69.2, { countryCode: 'uz' });
  enter('US');
  expect(await named).toBe('Navoi 1');
  expect(asked()).toEqual([
    { lat: '38.5598', lon: '68.787', country_code: 'TJ' },
    { lat: '41.3', lon: '69.2', country_code: 'UZ' },
  ]);

  answer({ address: 'Elm' });
  // No country is named here, so the answer for US is dropped once TJ is active.
  const left = reverseGeocode(CENTER.lat, CENTER.lon);
  enter('TJ');
  expect(await left).toBe('');
  answer({}, 500);
  expect(await reverseGeocode(CENTER.lat, CENTER.lon)).toBe('');
  asked();
  // The entries are evaluated in order, so the empty log at the end shows that neither unusable
  // position led to a request.
  expect([await reverseGeocode(null, 1), await reverseGeocode(1, 'east'), asked()]).toEqual(['', '', []]);
});

test('the box around a point reaches 55 km each way', () => {
  // On the equator a degree is about 111.3 km both ways, so 55 km is 0.4941 degrees on each side:
  // 10 - 0.4941 = 9.5059 in the west.
  const [west, north, east, south] = buildProximitySearchViewbox({ lat: 0, lon: 10 }) ?? [];
  expect([west, north, east, south].map((degrees) => Number(degrees?.toFixed(4)))).toEqual([
    9.5059, 0.4941, 10.4941, -0.4941,
  ]);
  expect(buildProximitySearchViewbox({ lat: 91, lon: 0 })).toBeNull();
});

test('a plain search asks only for a served country and two letters, skips what has no point and never rejects', async () => {
  const search = (text: string, countryCode = ' tj') => searchGeocode(text, { countryCode });
  // One letter after trimming is too short and KZ isn't served, so no request leaves the phone.
  expect([await search(' б '), await search('бозор', 'KZ'), asked()]).toEqual([[], [], []]);

  answer({
    results: [
      { ...CENTER, title: 'Бозор', kind: 'market' },
      { lat: null, lon: 68, title: 'Nowhere' },
    ],
  });
  // A missing full address becomes the empty text, and the entry without a latitude is skipped.
  expect(await search(' бозор ')).toEqual([{ ...CENTER, title: 'Бозор', full: '', kind: 'market' }]);
  expect(asked()).toEqual([{ q: 'бозор', limit: '6', country_code: 'TJ' }]);

  service.world.switches.clear();
  answer({}, 500);
  expect(await search('бозор')).toEqual([]);
});
