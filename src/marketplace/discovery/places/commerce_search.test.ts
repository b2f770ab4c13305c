/*
 * Checks that one flawed place or day doesn't spoil the readable ones beside it, in search pages
 * and in the hours of today.
 */
import { acceptedSearch, todaysHours, venueRecordSchema } from './commerce_search';

const request = { country_code: 'TJ', city_id: 'city', search_epoch: 'epoch', query: '', limit: 6 };
const foundIn = (results: readonly object[]) =>
  acceptedSearch(
    { search_epoch: 'epoch', scope: request, generation: 'first', map_and_list_share_results: true, results },
    request,
  ).results.map(({ venue_id }) => venue_id);

const bazaar = { venue_id: 'bazaar', name: 'Green Bazaar' };
/**
 * The schema wants venue_id as text, so the number makes this record fail to parse.
 */
const unreadable = { venue_id: 7 };

test.each([
  ['a place whose kind is new to this build', [unreadable, bazaar]],
  ['a place that is closed on Sundays', [{ ...bazaar, operating_hours: [{ day: 7, opens: null, closes: null }] }]],
])('%s hides no other', (_what, results) => {
  expect(foundIn(results)).toEqual(['bazaar']);
});

test('places of which none can be read are not told as none found', () => {
  expect(foundIn([])).toEqual([]);
  expect(() => foundIn([unreadable])).toThrow('KELVO_MAP_GENERATION_CHANGED');
});

test('a day without hours leaves those of the other days', () => {
  const monday = { day: 1, opens: '08:00', closes: '18:00' };
  // The server time falls at 11:00 on a Monday in Dushanbe, so day 1 is the one shown, and the
  // null hours of day 7 drop out while parsing.
  const venue = venueRecordSchema.parse({
    operating_timezone: 'Asia/Dushanbe',
    operating_hours: [{ day: 7, opens: null, closes: null }, monday],
    server_time: '2026-12-28T06:00:00Z',
  });
  expect(todaysHours(venue)).toBe('08:00–18:00');
});
