/*
 * Draws the buyer's catalogue, its list of market sources and the list of places against
 * marketplace service code run in memory. A component test renders on a bench whose `answer` mock
 * passes requests to `serve`, which works out replies from the shared `world`. A test then changes
 * `world`, `network.failure` or the props, lets the faked clock run with `pass`, and looks at what
 * is on screen. The last group uses no components: it hands served answers straight to the
 * functions that accept or refuse them.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react-native';
import { Image, Text } from 'react-native';
import { sources } from '../../../../local_service/marketplace/baskets/sources';
import { thumbnail } from '../../../../local_service/marketplace/goods/goods_routes';
import { offersPage, placesPage, sourcesById, sourcesPage } from '../../../../local_service/marketplace/goods/listing';
import { stockVenues } from '../../../../local_service/marketplace/goods/stock';
import { VENUES, type Venue } from '../../../../local_service/marketplace/goods/venues';
import { changes } from '../../../../local_service/marketplace/ground/changes';
import { World } from '../../../../local_service/world';
import { ACTOR, noConnection, refusal, runtimeBench } from '../../../test_kit/marketplace';
import { loadMarketplaceTexts } from '../../../test_kit/marketplace_texts';
import { type Fields, fieldsOf } from '../../../toolkit/lenient_values';
import * as visibleMedia from '../../ui_kit/frame/visible_media';
import { BuyerPlaces } from '../places/buyer_places';
import { acceptedSearch } from '../places/commerce_search';
import * as offerCard from '../sources/public_offer_card';
import type { CatalogueProps } from './catalogue_view';
import { MarketSources } from './market_sources';
import { acceptedOffers, catalogueQuery, type ShoppingScope } from './offers_query';
import { PublicCatalogue } from './public_catalogue';
import { acceptedSources, marketSourcesQuery } from './sources_query';

/**
 * The order of `VENUES` matters here: the city and market scopes are both built from the first
 * venue, and the second one serves as the shopping centre.
 */
const [bazaar, centre] = VENUES as [Venue, Venue];
const city: ShoppingScope = { kind: 'CITY', country: 'TJ', city: bazaar.town.cityId };
const market: ShoppingScope = { ...city, kind: 'VENUE', venue: bazaar.id };

let world: World;
let t: CatalogueProps['t'];
beforeAll(async () => {
  t = await loadMarketplaceTexts('en');
});
beforeEach(() => {
  jest.useFakeTimers();
  // A new world for each test, because tests rewrite its sources and report changes to its map.
  world = new World();
  stockVenues(world);
});
afterEach(() => {
  // Puts back spied components too: the test that replaces `VisibleMedia` does not restore it
  // itself, so without this the replacement would stay for the tests after it.
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/** Long enough for an answer and for the goods below the screen, which are drawn after those on it. */
const pass = (ms = 50) => act(() => jest.advanceTimersByTimeAsync(ms));
/**
 * `getByRole` throws when no element or more than one fits, so a press also checks that exactly
 * one such control is on screen. The wait lets the answer arrive before the caller looks.
 */
async function press(name: string | RegExp, role = 'button') {
  fireEvent.press(screen.getByRole(role, { name }));
  await pass();
}
/**
 * Reads the goods on screen as a list of labels in drawing order, so two pages can be compared
 * with `toEqual`. `queryAll` gives an empty list when nothing can be chosen, where `getAll` would
 * throw.
 */
const goods = () => screen.queryAllByLabelText(/^Choose.* · /).map((button) => button.props.accessibilityLabel);

/**
 * Chooses the reply by the end of the address. For a thumbnail the id is the third part from the
 * end: in `a/7/b/thumbnail` the split gives `a`, `7`, `b`, `thumbnail`, and `at(-3)` is `7`. An
 * address that fits none of the endings gets the map's current generation, with the question
 * echoed as its scope.
 */
function serve(url: string, asked: Fields): unknown {
  if (url.endsWith('/offers')) return offersPage(world, asked);
  if (url.endsWith('/thumbnail')) return thumbnail(world, { ...asked, id: url.split('/').at(-3) });
  if (url.endsWith('/search')) return placesPage(world, asked);
  if (url.endsWith('/market-sources')) return sourcesPage(world, asked.venue_id === centre.id ? centre : bazaar, asked);
  return { actor_user_id: ACTOR, projection: 'BUYER_PUBLIC', scope: asked, generation: changes(world).mapGeneration() };
}

function browsing() {
  const bench = runtimeBench();
  // An object rather than a plain variable, so that a test can set `failure` after rendering and
  // the mock, which reads it at each request, sees the new value.
  const network = { failure: null as Error | null };
  bench.answer.mockImplementation(async ({ url = '', params, data }) => {
    if (network.failure) throw network.failure;
    try {
      // Query parameters and body are merged, so `serve` need not know by which of the two a
      // question came.
      return serve(url, { ...params, ...data });
    } catch {
      // Whatever `serve` throws reaches the component as this one refusal. A cursor that no longer
      // fits the changed map comes back this way, and so would a mistake in a test's own question.
      throw refusal(409, { code: 'COMMERCE_MAP_GENERATION_CHANGED_REFRESH_REQUIRED' });
    }
  });
  const props = {
    api: bench.api,
    actor: ACTOR,
    generation: 1,
    enabled: true,
    refreshVersion: 0,
    language: 'en',
    t,
  } as const;
  return { ...bench, network, props };
}

async function open(scope: ShoppingScope) {
  const bench = browsing();
  const heard = {
    onViewChange: jest.fn(),
    onOffer: jest.fn(),
    onStorefront: jest.fn(),
    onMarket: jest.fn(),
    onGlobal: jest.fn(),
  };
  // Builds the same element each time except for the props passed in, so a `rerender(page({ … }))`
  // changes just those and keeps the mounted component's state.
  const page = (props: Partial<CatalogueProps> = {}) => (
    <PublicCatalogue {...bench.props} {...heard} scope={scope} {...props} />
  );
  render(page());
  await pass();
  return { ...bench, ...heard, page };
}

test.each([city, market])('page 2 of a $kind stays, undrawn, until its cursor is refused', async (scope) => {
  const { network, answer } = await open(scope);
  const first = goods();
  await press('Next page');
  const second = goods();
  expect(second.length).toBeGreaterThan(0);
  expect(second).not.toEqual(first);

  // The spy is set once page 2 is already drawn, so a call counted here can only come from drawing
  // it again.
  const drawn = jest.spyOn(offerCard, 'PublicOfferCard');
  answer.mockClear();
  await pass(31_000);
  // Shows that the wait really included a repeated read of page 2. Without this check, the
  // unchanged goods below would prove nothing, as they would also stay if nobody had asked.
  expect(answer.mock.calls.some(([{ params, data }]) => params?.cursor ?? data?.cursor)).toBe(true);
  expect(goods()).toEqual(second);
  expect(drawn).not.toHaveBeenCalled();
  drawn.mockRestore();

  // From here the cursor of page 2 belongs to an older map. The next automatic read is refused,
  // and the list has to fall back to its first page.
  changes(world).mapChanged();
  await pass(5000);
  expect(goods()).toEqual(first);

  network.failure = noConnection();
  await press('Next page');
  expect(goods()).toEqual([]);
  expect(screen.getAllByText(/^Saved information/).length).toBeGreaterThan(1);
});

test.each([city, market])('page 2 of a $kind outlasts a pause, and has two ways back to the first', async (scope) => {
  const { answer, network, page } = await open(scope);
  const first = goods();
  await press('Next page');
  const second = goods();
  screen.rerender(page({ enabled: false }));
  // Cleared after the pause has begun, so the check below counts only requests made while the
  // catalogue is not enabled.
  answer.mockClear();
  await pass(40_000);
  expect(answer).not.toHaveBeenCalled();
  // Back without a connection: the goods of before the pause are old by now, but there.
  network.failure = noConnection();
  screen.rerender(page());
  await pass();
  expect(screen.getAllByText(/^Saved information/).length).toBeGreaterThan(1);
  network.failure = null;
  // A higher `refreshVersion` asks for a new read. It has to bring back page 2, not page 1: the
  // pause and the failed read must not lose the position.
  screen.rerender(page({ refreshVersion: 1 }));
  await pass();
  expect(goods()).toEqual(second);

  await press('Previous page');
  expect(goods()).toEqual(first);
  await press('Next page');
  expect(goods()).toEqual(second);
  // Submits the search fields without changing their text. The same search sent again still counts
  // as a new one and begins at page 1.
  for (const field of screen.getAllByPlaceholderText(/./)) fireEvent(field, 'submitEditing');
  await pass();
  expect(goods()).toEqual(first);
});

test('the answer to a search that was left changes nothing, and a refused buyer sees no goods', async () => {
  const { answer, network, page } = await open(market);
  // Taken before the mock is replaced; the new implementation calls this one, and fetching it
  // later would make it call itself.
  const answered = answer.getMockImplementation() as (config: object) => Promise<unknown>;
  answer.mockImplementation(async (config) => {
    // Only the first search is held back. "rice" is asked and answered while "apples" still waits,
    // so the older answer arrives last, which is the order that could overwrite the newer goods.
    if (config.data?.query === 'apples') await new Promise((done) => setTimeout(done, 1000));
    return answered(config);
  });
  for (const words of ['apples', 'rice']) {
    fireEvent.changeText(screen.getByPlaceholderText('Search'), words);
    fireEvent(screen.getByPlaceholderText('Search'), 'submitEditing');
    await pass();
  }
  await pass(1000);
  expect(goods()).toEqual([expect.stringContaining('Rice')]);

  // Unlike a lost connection, which leaves saved information on screen, a 401 must remove the
  // goods altogether.
  network.failure = refusal(401);
  screen.rerender(page({ refreshVersion: 1 }));
  await pass();
  expect(screen.queryByText('Rice')).toBeNull();
});

test.each([city, market])(
  'a turn in a $kind leads to the next new goods, and "All" back to the rest',
  async (scope) => {
    // The sources this scope lists, in their order: those of one venue, or for a city those that
    // have a `point`. The index in this list decides on which page a source falls.
    const listed = sourcesById(world).filter(
      ({ venue, point }) => venue.town.cityId === scope.city && (scope.venue ? venue.id === scope.venue : point),
    );
    // Pages 1 and 4 have something new; nothing follows page 4 but old goods.
    for (const [at, source] of listed.entries()) {
      const arrival = { kind: 'NEW_ARRIVAL', at: world.clock.iso(-1), expires_at: world.clock.iso(600_000) };
      // The labels of every listed source are overwritten, so these two are the only new ones.
      // With pages of 20, for example, index 5 is on page 1 and index 65 on page 4, which holds 60
      // to 79.
      const terms = { ...source.terms, discovery_labels: [5, 65].includes(at) ? [arrival] : [] };
      sources(world).set(source.id, { ...source, terms });
    }
    const { answer } = await open(scope);
    const all = goods();
    answer.mockClear();
    await press(/^New(?! in)/);
    // No request and one item left: the filter works on the page already read. The two pages
    // between the new goods are then passed over by a single turn.
    expect([answer.mock.calls.length, goods().length]).toEqual([0, 1]);
    const [first] = goods();
    await press('Next page');
    expect(goods()).toHaveLength(1);
    expect(goods()).not.toEqual([first]);
    // Turns on until no page follows. An empty message before that point would tell the buyer that
    // the goods had ended while another page could still be opened.
    while (screen.getByRole('button', { name: 'Next page' }).props.accessibilityState?.disabled !== true) {
      expect(screen.queryByText(/^Nothing to show/)).toBeNull();
      await press('Next page');
    }
    screen.getByText(/^Nothing to show/);
    // One turn back from the end shows the new item of page 1, not that of page 4.
    await press('Previous page');
    expect(goods()).toEqual([first]);
    // Looked up inside the group of new arrivals, so that an "All" in another group of choices
    // cannot be meant.
    fireEvent.press(within(screen.getByLabelText('New arrivals')).getByRole('radio', { name: 'All' }));
    await pass();
    expect(goods()).toEqual(all);

    await press('Next page');
    // Switching the filter on while page 2 is shown does not turn the page: it holds nothing new,
    // so the message appears.
    await press(/^New(?! in)/);
    expect(goods()).toEqual([]);
    screen.getByText(/^Nothing to show/);
  },
);

test('a catalogue opens again on the page where it was left', async () => {
  const { page, onViewChange } = await open(market);
  await press('Next page');
  const second = goods();
  screen.unmount();
  // The unmounted component has lost its state, so the page can only come from the last view it
  // reported. That view is accepted because scope, actor and generation are the same as before.
  render(page({ initialView: onViewChange.mock.lastCall[0] }));
  await pass();
  expect(goods()).toEqual(second);
});

test("the plain list of everything leads to one author's finds and back", async () => {
  const heard = { onCategory: () => {}, onSource: () => {}, onViewChange: () => {} };
  render(
    <MarketSources
      {...browsing().props}
      {...heard}
      unified
      scope={market}
      query=""
      category={null}
      initialView={null}
    />,
  );
  await pass();
  // A set of names, so an author with several finds counts once and its size is the number of
  // authors shown.
  const authors = () => new Set(screen.getAllByText(/^(Farrukh|Madina|Rustam)$/).map(({ props }) => props.children));
  expect(screen.getAllByText('ORVA seller').length).toBeGreaterThan(0);
  for (const button of screen.getAllByText('Author storefront').slice(0, 1)) fireEvent.press(button);
  await pass();
  expect(screen.queryByText('ORVA seller')).toBeNull();
  expect(authors().size).toBe(1);
  // Removes the author but not the kind of source, so the finds of all three authors return.
  await press('All authors');
  expect(authors().size).toBe(3);
});

test('a failed automatic read leaves the photos and the chosen category', async () => {
  // Stands in for the check of what is visible: a photo is loaded whenever its tile is enabled,
  // without depending on layout or scrolling.
  jest.spyOn(visibleMedia, 'VisibleMedia').mockImplementation(({ enabled, children }) => <>{children(enabled)}</>);
  const { network, page } = await open(market);
  await press('Fruit', 'radio');
  const photos = () => screen.UNSAFE_queryAllByType(Image).filter(({ props }) => props.resizeMode === 'contain').length;
  const shown = photos();
  expect(shown).toBeGreaterThan(0);
  network.failure = noConnection();
  screen.rerender(page({ refreshVersion: 1 }));
  await pass();
  // Empty here means that nothing can be chosen any more, not that the tiles are gone; the photos
  // counted next are still drawn.
  expect(goods()).toEqual([]);
  expect(photos()).toBe(shown);
  expect(screen.getByRole('radio', { name: 'Fruit' })).toBeChecked();
});

test('"Try again" brings the goods back too, not only their categories', async () => {
  const { network } = await open(market);
  network.failure = noConnection();
  await press('Fruit', 'radio');
  expect(goods()).toEqual([]);
  network.failure = null;
  // `press` demands a single "Try again", so this one button has to repeat the reads of both goods
  // and categories.
  await press('Try again');
  expect(goods().length).toBeGreaterThan(0);
  expect(screen.getByRole('radio', { name: 'Fruit' })).toBeChecked();
});

test('"Try again" under the sellers\' offers reads the other sources too', async () => {
  const { network, page } = await open(market);
  await press('Sellers and information');
  await press('Other ways to find products');
  await press('Found at the market', 'radio');
  network.failure = noConnection();
  screen.rerender(page({ refreshVersion: 1 }));
  await pass();
  screen.getByText(/^Last known/);
  network.failure = null;
  // Several such buttons may be on screen, one for each failed read. Only the first is pressed,
  // yet the notice of the other sources has to go as well.
  for (const button of screen.getAllByRole('button', { name: 'Try again' }).slice(0, 1)) fireEvent.press(button);
  await pass();
  expect(screen.queryByText(/^Last known/)).toBeNull();
});

test('a shopping centre begins with its shops', async () => {
  const { onStorefront } = await open({ ...market, venue: centre.id });
  await press(/Shirin/);
  expect(onStorefront).toHaveBeenCalledWith(
    expect.objectContaining({ kind: 'STOREFRONT', venue: centre.id, sellerName: 'Shirin' }),
  );
});

test('after the sellers have shown, the list is on its page and hears of changes again', async () => {
  const { sent, answer } = await open(market);
  await press('Next page');
  const second = goods();
  await press('Sellers and information');
  // The list was off screen meanwhile. It has to return to page 2 and, as the rest of the test
  // checks, ask again when the map changes.
  await press('All market products');
  expect(goods()).toEqual(second);
  answer.mockClear();
  changes(world).mapChanged();
  await pass(5000);
  expect(sent()).toContain('POST /kelvo/commerce-map/market-sources');
});

test('places are filtered by kind, and the last known ones show as saved information', async () => {
  const { props, network } = browsing();
  const places = (refreshVersion: number) => (
    <BuyerPlaces {...props} country="TJ" city={city.city} refreshVersion={refreshVersion} onVenue={() => {}} />
  );
  render(places(0));
  await pass();
  await press('Filters');
  await press('Markets', 'radio');
  expect(screen.queryByText('Corner Shop')).toBeNull();
  network.failure = noConnection();
  screen.rerender(places(1));
  await pass();
  screen.getByText('Green Bazaar');
  screen.getByText(/^Saved information/);
});

test('a buyer who may no longer see the places begins a new search, with nothing chosen on the map', async () => {
  const { props, network, answer } = browsing();
  const places = (refreshVersion: number) => (
    <BuyerPlaces
      {...props}
      country="TJ"
      city={city.city}
      refreshVersion={refreshVersion}
      onVenue={() => {}}
      MapComponent={({ onSelect }) => <Text onPress={() => onSelect?.(bazaar.id)}>the map</Text>}
    />
  );
  // The epoch of each request that carries one; requests without it add nothing to the list. The
  // size of the set is then the number of separate searches made.
  const epochs = () => answer.mock.calls.flatMap(([{ data }]) => data?.search_epoch ?? []);
  render(places(0));
  await pass();
  await press('Map', 'radio');
  fireEvent.press(screen.getByText('the map'));
  screen.getByText('Browse this location');
  screen.rerender(places(1));
  await pass();
  network.failure = refusal(403);
  screen.rerender(places(2));
  await pass();
  expect(screen.queryByText('Green Bazaar')).toBeNull();
  // The first read, the refresh and the refused read all belong to one search. The new epoch comes
  // only with the retry below.
  expect(new Set(epochs()).size).toBe(1);

  network.failure = null;
  await press('Try again');
  screen.getByText('Green Bazaar');
  expect(screen.queryByText('Browse this location')).toBeNull();
  expect(new Set(epochs()).size).toBe(2);
});

describe('an answer is refused for one wrong echo', () => {
  // Changes one field in a deep copy, leaving the answer itself as it was for the next path. For
  // `items.0.city_id` the walk goes through `items` and `0`, and `city_id` is set on what it finds
  // there.
  function spoilt(answer: unknown, path: string): Fields {
    const copy = JSON.parse(JSON.stringify(answer));
    const names = path.split('.');
    const last = names.pop() as string;
    names.reduce((part, name) => part[name], copy)[last] = 'other';
    return fieldsOf(copy);
  }
  const place = ['scope.country_code', 'scope.city_id'];
  const list = [
    ...place,
    'scope.scope',
    'scope.market_id',
    'scope.business_id',
    'valid_until',
    'query_binding.q',
    'query_binding.category_id',
    'query_binding.collection',
  ];
  // These questions and the table below are built while the tests are being collected, before
  // `beforeEach` has made a world, so they must not use `world`.
  const search = { country_code: 'TJ', city_id: city.city, search_epoch: 'epoch', query: '', limit: 12 };
  const offers = catalogueQuery(market, null, '', null);
  const sources = {
    scope: market,
    collection: 'ALL',
    query: '',
    category: null,
    observerId: null,
    facetAfter: null,
    unified: true,
  } as const;

  test.each([
    [
      '/search',
      search,
      (answer: unknown) => acceptedSearch(answer, search),
      [...place, 'scope.venue_id', 'search_epoch', 'map_and_list_share_results'],
    ],
    [
      '/offers',
      offers,
      (answer: unknown) => acceptedOffers(answer, market, offers),
      [...list, 'query_binding.sort', 'query_binding.comparison_group'],
    ],
    [
      '/market-sources',
      marketSourcesQuery(sources, null),
      (answer: unknown) => acceptedSources(answer, sources),
      [
        ...list,
        'source_type',
        'query_binding.observer_id',
        'items.0.market_id',
        'items.0.city_id',
        'items.0.price_statistics_inclusion',
      ],
    ],
  ])('%s', (url, asked, accept, echoes) => {
    const answer = serve(url, asked);
    // The untouched answer has to pass first; otherwise the refusals below could have another
    // cause than the one changed field.
    accept(answer);
    // The spoiling happens inside the checked function, so a path with a missing parent gives a
    // TypeError, which does not match `KELVO_` and fails the test.
    for (const path of echoes) expect(() => accept(spoilt(answer, path))).toThrow(/^KELVO_/);
  });
});
