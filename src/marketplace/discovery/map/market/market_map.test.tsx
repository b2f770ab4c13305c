/*
 * Runs the map's validation, its cache on the phone, location codes and the whole card against a
 * local market directory instead of a server. Each test starts with an emptied phone and a new
 * directory in `bazaar`; changing that directory, as `setClosed` does, alters what the next bundle
 * brings. The card's tests drive it by its visible texts and start new reads by rendering it with
 * a higher `refreshVersion`.
 */
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react-native';
import { isMarket, VENUES, type Venue } from '../../../../../local_service/marketplace/goods/venues';
import {
  directoryOf,
  type MarketDirectory,
} from '../../../../../local_service/marketplace/market_map/market_directory';
import { sha256 } from '../../../../../local_service/sha256';
import { World } from '../../../../../local_service/world';
import { files } from '../../../../platform/files';
import { secureStore } from '../../../../platform/secure_store';
import { refusal } from '../../../../test_kit/marketplace';
import { phone, resetPhone } from '../../../../test_kit/phone';
import type { Fields } from '../../../../toolkit/lenient_values';
import { validateMapPack } from './map_pack';
import { MarketInfrastructure } from './market_infrastructure';
import { nativeMapPackCache } from './native_map_pack_cache';
import { publicLocationCode, publicLocationResponse } from './public_location';

const venue = VENUES.find(isMarket) as Venue;
const scope = { app: 'ORVA', actor: 'buyer', generation: 1, market: venue.id };
/**
 * A second cache over the same storage stands for the app after a restart. Its check for being
 * current is always true, so only the read's epoch can make it refuse.
 */
const newCache = () => nativeMapPackCache(scope, () => true);
/**
 * `beginRead` is evaluated before `accept` is called, so the pack belongs to the newest read of
 * that cache.
 */
const accept = (cache = newCache()) => cache.accept(bazaar.bundle(), cache.beginRead());
const storedFiles = () => files.list(`${files.cacheDirectory}orva-directory-maps/`);

let bazaar: MarketDirectory;
/**
 * An unknown name gives an empty id, so a misspelt place fails later, where the id is used.
 */
const placeId = (name: string) => bazaar.plan.features.find(({ display_names }) => display_names.en === name)?.id ?? '';
beforeEach(async () => {
  jest.restoreAllMocks();
  await resetPhone();
  bazaar = directoryOf(new World(), venue);
});

/**
 * Builds a pack with one defect. The hash and size are computed anew after `content` is merged in,
 * so a case about content is not refused for a wrong checksum. `header` is spread last and can
 * therefore still break these, as `byte_size: 1` does.
 */
function packWith(header: object, content: object) {
  const pack = bazaar.bundle();
  const text = JSON.stringify({ ...JSON.parse(pack.content_json), ...content });
  return { ...pack, content_json: text, content_sha256: sha256(text), byte_size: Buffer.byteLength(text), ...header };
}

/**
 * Used twice it makes a duplicate id. Used once it passes as a feature, but the bundle's nodes
 * then refer to features that are gone.
 */
const stray = { id: venue.id, label: 'Stray' };
test.each([
  ['UNKNOWN_OR_PRIVATE_HEADER', { token: 'x' }, {}],
  ['BINDING_OR_SIZE_INVALID', { authorizes_handoff: undefined }, {}],
  ['BINDING_OR_SIZE_INVALID', { market_id: 'other' }, {}],
  ['BINDING_OR_SIZE_INVALID', { byte_size: 1 }, {}],
  ['CORRUPTED', { content_sha256: sha256('') }, {}],
  ['MARKET_METADATA_INVALID', { market: { name: 'A', country_code: 'TJ', owner: 'B' } }, {}],
  ['PROJECTION_INVALID', {}, { business_id: undefined }],
  ['PROJECTION_INVALID', {}, { topology_revision: 2 }],
  ['PRIVATE_CONTENT', { limits: [{ COOKIE: 1 }] }, {}],
  ['FEATURE_SCOPE_INVALID', {}, { features: [stray, stray] }],
  ['FEATURE_SCOPE_INVALID', {}, { features: [{ ...stray, trading_point_id: 'own' }] }],
  ['NODE_SCOPE_INVALID', {}, { features: [stray] }],
  ['EDGE_SCOPE_INVALID', {}, { nodes: [] }],
  ['CLOSURE_SCOPE_INVALID', {}, { closures: [{ feature_id: stray.id }] }],
  ['FEATURE_STATE_SCOPE_INVALID', { feature_states: { [stray.id]: { state: 'CLOSED' } } }, {}],
])('a pack is refused as %s for %j %j', async (code, header, content) => {
  const checked = validateMapPack(packWith(header, content), scope, async (text) => sha256(text));
  await expect(checked).rejects.toThrow(`MAP_PACK_${code}`);
});

test.each([
  ['writing the file', () => jest.spyOn(files, 'writeText'), 1],
  ['moving the pointer', () => jest.spyOn(secureStore, 'setItem'), 1],
  ['removing the old file', () => jest.spyOn(files, 'remove'), 2],
])('a cache that dies before %s still holds a whole pack', async (_step, spy, revision) => {
  // The first pack is whole and stored before anything is made to fail; closing a row then gives
  // the directory its next revision.
  await accept();
  bazaar.setClosed(placeId('Row A'), true);
  // A dead process undoes nothing.
  for (const dying of [jest.spyOn(files, 'remove'), spy()]) dying.mockRejectedValue(new Error('killed'));
  // The simulated death may reject the call, which is expected here; what counts is what a new
  // cache finds afterwards.
  await accept().catch(() => {});
  // Revision 1 is expected while the new pack is not yet pointed to, and revision 2 once only the
  // clean-up of the old file is left.
  expect(await newCache().lastKnown()).toMatchObject({ wire: { directory_revision: revision }, last_known: true });
});

test('the cache keeps one file, and refuses it once it was edited', async () => {
  const cache = newCache();
  await accept(cache);
  bazaar.setClosed(placeId('Row A'), true);
  await accept(cache);
  const [name, ...others] = await storedFiles();
  expect(others).toEqual([]);
  // `packWith` makes the hash and size fit the edited content, so the file agrees with itself and
  // must be refused all the same.
  await files.writeText(
    `${files.cacheDirectory}orva-directory-maps/${name}`,
    JSON.stringify(packWith({}, { closures: [] })),
  );
  await expect(cache.lastKnown()).rejects.toThrow('MAP_PACK_CACHE_CORRUPTED');
});

test('the cache stores nothing for a read that was overtaken', async () => {
  const cache = newCache();
  // The second `beginRead` makes the first epoch outdated, although both come from the same cache.
  const overtaken = cache.beginRead();
  cache.beginRead();
  await expect(cache.accept(bazaar.bundle(), overtaken)).rejects.toThrow('MAP_PACK_SCOPE_CHANGED');
  expect(await cache.lastKnown()).toBeNull();
});

test("a location code is this market's, and its answer grants and tells nothing", () => {
  const code = bazaar.codeOf(placeId('Tea house'));
  // Lower case in this part alone is refused, while the code wholly in upper case is accepted
  // further down.
  expect(() => publicLocationCode(code.replace('LOCATION', 'location'), '')).toThrow('CODE_REQUIRED');
  expect(() => publicLocationCode(code, placeId('Row A'))).toThrow('EXACT_MARKET_REQUIRED');
  const answer = bazaar.resolve(code);
  const check = (change: object) => () =>
    publicLocationResponse(
      { ...answer, location: { ...answer.location, ...change } },
      publicLocationCode(code.toUpperCase(), venue.id),
    );
  // The unchanged answer has to pass first; otherwise the refusals below could have another cause
  // than the change.
  expect(check({})).not.toThrow();
  expect(check({ authorizes_payment: true })).toThrow('SCOPE_CHANGED');
  expect(check({ feature: { id: venue.id } })).toThrow('SCOPE_CHANGED');
  expect(check({ extras: [{ unitCost: 1 }] })).toThrow('PRIVATE_DATA');
});

describe('the card', () => {
  // The local guidance is asked for in Tajik while the card is in English, so the step's text is
  // Tajik.
  const LAST_STEP = '20 м → Даромадгоҳи шимолӣ';
  // Only the bundle is a mock, as the tests delay, refuse or withhold that answer; the other two
  // calls go straight to the directory.
  const api = {
    marketMapBundle: jest.fn(async (): Promise<unknown> => bazaar.bundle()),
    marketMapGuidance: async (_market: string, asked: object) => bazaar.guidance(asked as Fields, 'tg'),
    publicLocationRead: async (_market: string, asked: object) => bazaar.resolve(String((asked as Fields).raw_code)),
  };
  const card = (refreshVersion = 0) => (
    <MarketInfrastructure
      {...scope}
      api={api}
      country="TJ"
      enabled
      language="en"
      t={String}
      refreshVersion={refreshVersion}
    />
  );
  // The asynchronous `act` lets the promises started by a press settle before the test looks at
  // the screen.
  const press = (name: string) => act(async () => void fireEvent.press(screen.getByText(name)));
  // One test leaves the bundle pending for good, so the normal answer is put back before each
  // test.
  beforeEach(() => api.marketMapBundle.mockImplementation(async () => bazaar.bundle()));
  async function chooseTrip() {
    render(card());
    // The list of starting points exists only once the pack has been read, hence the wait; the
    // second list comes with it.
    fireEvent.press(within(await screen.findByLabelText('From')).getByText('Main entrance'));
    fireEvent.press(within(screen.getByLabelText('To')).getByText('North entrance'));
  }

  test('gives directions on foot, and none up the steps for a wheelchair', async () => {
    await chooseTrip();
    // The decimal comma checks that the width is converted before it is sent.
    fireEvent.changeText(screen.getByLabelText('Cargo / trolley width in metres'), '1,25');
    await press('Read directions');
    expect(screen.getByText(LAST_STEP)).toBeTruthy();
    await press('With a wheelchair');
    // The step is gone before new directions are asked for, because choosing another mode clears
    // the route.
    expect(screen.queryByText(LAST_STEP)).toBeNull();
    await press('Read directions');
    expect(screen.getByText(/use the named landmarks/)).toBeTruthy();
  });

  test('keeps the directions through a read that brings the same map, and drops them when a place closes', async () => {
    await chooseTrip();
    await press('Read directions');
    // Filled in by the promise below, so that the test decides when the second read ends and can
    // look at the card while it runs.
    let answer = () => {};
    api.marketMapBundle.mockReturnValueOnce(
      new Promise((done) => {
        answer = () => done(bazaar.bundle());
      }),
    );
    screen.rerender(card(1));
    expect(screen.getByText(LAST_STEP)).toBeTruthy();
    await act(async () => answer());
    // The same content and feature states came back, so the session counts it as the same plan and
    // keeps the route.
    expect(screen.getByText(LAST_STEP)).toBeTruthy();
    bazaar.setClosed(placeId('Row B'), true);
    screen.rerender(card(2));
    await screen.findByText('Access is closed.');
    expect(screen.queryByText(LAST_STEP)).toBeNull();
  });

  test('reads on while directions are followed, and hides them once their map is too old', async () => {
    await chooseTrip();
    jest.useFakeTimers();
    try {
      // The first read set its timers on the real clock. This one starts under the fake clock, so
      // its expiry and renewal follow the steps below.
      screen.rerender(card(1));
      await act(() => jest.advanceTimersByTimeAsync(0));
      await press('Read directions');
      // Steps of one second would reveal a gap between the end of one pack's validity and the
      // arrival of the next.
      for (let second = 0; second < 90; second++) {
        await act(() => jest.advanceTimersByTimeAsync(1000));
        expect(screen.getByText(LAST_STEP)).toBeTruthy();
      }
      // From here a renewal starts but gets no answer, so the last pack's time runs out within the
      // 30 seconds.
      api.marketMapBundle.mockImplementation(() => new Promise(() => {}));
      await act(() => jest.advanceTimersByTimeAsync(30_000));
      expect(screen.queryByText(LAST_STEP)).toBeNull();
    } finally {
      jest.useRealTimers();
    }
  });

  test('never shows a stored map as current, and deletes it when access is refused', async () => {
    await chooseTrip();
    // A 503 is no refusal of access, so the session falls back to the stored pack and shows it
    // unconfirmed.
    api.marketMapBundle.mockRejectedValueOnce(refusal(503));
    screen.rerender(card(1));
    await screen.findByText(/Could not confirm the current map/);
    expect(screen.getByText(/^Last-known map/)).toBeTruthy();
    expect(screen.queryByText(/access is open/)).toBeNull();
    expect(screen.getByLabelText('Read directions')).toBeDisabled();
    // A 403 takes the map off the screen and deletes its file.
    api.marketMapBundle.mockRejectedValueOnce(refusal(403));
    screen.rerender(card(2));
    await waitFor(() => expect(screen.queryByText('Layers')).toBeNull());
    // The session does not wait for the deletion, so the test has to.
    await waitFor(async () => expect(await storedFiles()).toEqual([]));
  });

  test('names the place of a scanned code in the page’s language, and closes the camera', async () => {
    phone.permissions.allow('camera');
    await chooseTrip();
    // Closing the place gives its answer a state that can be recognised on the screen.
    bazaar.setClosed(placeId('Tea house'), true);
    await act(async () => void fireEvent.press(screen.getByLabelText('Market location QR')));
    await press('Scan a location QR');
    await act(async () => phone.camera.showCode(bazaar.codeOf(placeId('Tea house'))));
    expect(screen.getByText('Access is closed.')).toBeTruthy();
    // The Tajik name must not appear, since the card is in English.
    expect(screen.queryByText('Чойхона')).toBeNull();
    expect(screen.queryByTestId('live-camera')).toBeNull();
  });
});
