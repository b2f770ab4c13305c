/*
 * Drives the destination search with fake timers and a mocked geocoder, to pin down which requests
 * go out and which answers reach the list. The tests type into a search built by one shared helper
 * and answer the recorded requests by hand, so a test decides when and in what order they settle.
 * What they check is the rows the screen would list.
 */
import { setActiveMobileAppContext } from '../../app_context/active_context';
import type { MobileAppContext } from '../../app_context/mobile_app_context';
import { type FoundPlace, searchDestinationNominatim } from '../../map_clients/geocoding';
import { createDestinationSearch, listedRows } from './destination_search';

jest.mock('../../map_clients/geocoding');
jest.useFakeTimers();

const enter = (country_code: string) => setActiveMobileAppContext({ country_code } as MobileAppContext);

/** A search whose requests are answered by hand, in any order, also after they were cancelled. */
function searching() {
  const asked: { text: string; signal?: AbortSignal; answer: (place: string) => Promise<void> }[] = [];
  jest.mocked(searchDestinationNominatim).mockImplementation(
    (text, options) =>
      new Promise((resolve) => {
        // Advancing by no time still runs the promise callbacks behind the answer, so a test that
        // awaits this sees the state already updated.
        const answer = (displayName: string) => {
          resolve({ status: 'ok', results: [{ lat: 38, lon: 68, displayName } as FoundPlace] });
          return jest.advanceTimersByTimeAsync(0);
        };
        asked.push({ text, signal: options?.signal, answer });
      }),
  );
  enter('TJ');
  const search = createDestinationSearch();
  // Without a country a search would be `unavailable` and nothing would be asked.
  search.setPlace('TJ', null);
  const type = (text: string, pauseMs = 400) => {
    search.type(text);
    jest.advanceTimersByTime(pauseMs);
  };
  return { search, asked, type, listed: () => listedRows(search.state.getState()).map(({ title }) => title) };
}

test('one search goes out for a pause in typing', () => {
  const { asked, type } = searching();
  type(' m ');
  // One millisecond short of the pause, so 'mai ' restarts the wait before 'ma' is sent. The ' m '
  // before it is a single letter once trimmed and starts no wait.
  type('ma', 399);
  type('mai ', 399);
  expect(asked).toEqual([]);
  jest.advanceTimersByTime(1);
  expect(asked.map(({ text }) => text)).toEqual(['mai']);
});

test('a slow answer never replaces a later one', async () => {
  const { asked, type, listed } = searching();
  type('main');
  type('market');
  // The first request is aborted, yet the mock can still answer it: the late answer has to be
  // dropped by the search itself.
  expect(asked.map(({ signal }) => signal?.aborted)).toEqual([true, false]);
  await asked[1]?.answer('Market');
  await asked[0]?.answer('Main Street');
  expect(listed()).toEqual(['Market']);
});

test.each<[string, (search: ReturnType<typeof createDestinationSearch>) => void]>([
  ['the country was left', () => enter('UZ')],
  ['the screen was closed', (search) => search.close()],
])('an answer is dropped when %s', async (_, happen) => {
  const { search, asked, type, listed } = searching();
  type('main');
  happen(search);
  await asked[0]?.answer('Main Street');
  expect(asked).toHaveLength(1);
  expect(listed()).toEqual([]);
});

test('an empty field lists the last five choices, each once', () => {
  const { search, listed } = searching();
  // After 'f' the list is f, e, d, c, b, as 'a' has fallen off; the second 'd' then moves to the
  // front.
  for (const id of 'abcdefd') search.choose({ id, title: id, subtitle: id, label: id, lat: 0, lon: 0 });
  expect(listed()).toEqual([...'dfecb']);
});
