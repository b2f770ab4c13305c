import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { noConnection, refusal } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { CommerceSearchQuery } from '../places/commerce_search';
import { CommerceDiscovery } from './commerce_discovery';
import { sampleSearch } from './commerce_discovery.gallery';

const press = (name: string, role = 'button') => act(async () => fireEvent.press(screen.getByRole(role, { name })));

async function open(initialVenue?: string) {
  const t = await loadMarketplaceTexts('en');
  const search = jest.fn(
    async (asked: CommerceSearchQuery): Promise<object> => ({ ...sampleSearch(asked), next_cursor: 'more' }),
  );
  const api = { commerceSearch: search, watchCommerceChanges: () => () => {} } as unknown as KelvoAPI;
  const onSource = jest.fn();
  const page = (refreshVersion: number) => (
    <CommerceDiscovery
      api={api}
      country="TJ"
      city="dushanbe"
      actor="buyer"
      generation={1}
      enabled
      refreshVersion={refreshVersion}
      MapComponent={() => null}
      initialVenue={initialVenue}
      onVenue={() => {}}
      onSource={onSource}
      language="en"
      t={t}
    />
  );
  render(page(0));
  await act(async () => {});
  const asked = () => search.mock.lastCall?.[0];
  const usable = () =>
    screen
      .queryAllByRole('button', { name: /^Details$/, disabled: false })
      .filter((button) => button.props.accessibilityLabel === 'Details');
  return {
    t,
    search,
    asked,
    usable,
    onSource,
    readAgain: (version: number) => act(async () => screen.rerender(page(version))),
  };
}

test('filters go out with a new search, and a next page with the search that it continues', async () => {
  const { t, search, asked } = await open('bazaar');
  await press(t('kelvo.map.allVenues'));
  expect(screen.getByText('Corner Shop')).toBeTruthy();
  await press('Market', 'radio');
  await press('Filters');
  await press('With delivery');
  expect(asked()).toMatchObject({ venue_id: undefined, venue_kind: 'MARKET', delivery_available: true });
  await press('Market', 'radio');
  expect(asked()?.venue_kind).toBeUndefined();
  expect(new Set(search.mock.calls.map(([{ search_epoch }]) => search_epoch)).size).toBe(search.mock.calls.length);

  const first = asked();
  search.mockImplementationOnce(async (question) => ({ ...sampleSearch(question), generation: 'second', results: [] }));
  await press('Next page');
  expect(asked()).toEqual({ ...first, cursor: 'more' });
  expect(screen.getByText(/^Search results changed/)).toBeTruthy();
  expect(screen.getByText('Corner Shop')).toBeTruthy();
});

test('only a current answer says what is open and on sale, and a refused buyer sees none', async () => {
  const { search, usable, onSource, readAgain } = await open('bazaar');
  for (const button of usable()) fireEvent.press(button);
  expect(onSource.mock.calls.map(([venue, source, kind]) => [venue.city_id, source.name, kind])).toEqual([
    ['dushanbe', 'Apples', 'REGISTERED_SELLER'],
    ['dushanbe', 'Grapes', 'ZEMRA_OBSERVED'],
    ['dushanbe', 'Quince', 'FIND_FOR_ME'],
  ]);
  expect(screen.getByText('Open')).toBeTruthy();

  search.mockRejectedValueOnce(noConnection());
  await readAgain(1);
  expect(screen.getByText('Apples')).toBeTruthy();
  expect(screen.queryByText('Open')).toBeNull();
  expect(usable()).toEqual([]);

  search.mockRejectedValueOnce(refusal(404));
  await readAgain(2);
  expect(screen.queryByText('Apples')).toBeNull();
});
