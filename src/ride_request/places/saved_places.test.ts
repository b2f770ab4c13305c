/*
 * Tests saved places through real calls to a local service: who owns them, how they are stored,
 * and what survives an outage or a damaged record. One service serves all tests, while each test
 * starts on a reset phone with the first of two people signed in. Tests that make the service
 * refuse calls clear its switches again before they end.
 */
import type { LocalService } from '../../../local_service/server';
import { setAccessToken } from '../../core_api/core_client';
import { usersAPI } from '../../core_api/endpoints/users_api';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import { loginExistingMobileAccount, logout } from '../../core_api/session/mobile_session';
import { secureStore } from '../../platform/secure_store';
import { resetPhone } from '../../test_kit/phone';
import { startTestService } from '../../test_kit/service';
import { deleteSavedPlace, getSavedPlaces, makeCustomPlaceId, upsertSavedPlace } from './saved_places';

const place = (id: string, kind = 'custom') => ({ id, kind, label: id, lat: 38.5598, lon: 68.787 });
const ids = (places: { id: string }[]) => places.map(({ id }) => id);

const [maya, noah] = ['+12695550100', '+12695550101'];
const signIn = async (phone: string) =>
  loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');

let service: LocalService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  await resetPhone();
  await signIn(maya);
});
afterEach(() => jest.restoreAllMocks());

test('each person sees and changes only their own places, also without a connection', async () => {
  await upsertSavedPlace({ ...place('fixed:home', 'home'), label: 'Maya' });
  await logout();
  expect(await getSavedPlaces()).toEqual([]);
  await signIn(noah);
  expect(await getSavedPlaces()).toEqual([]);
  // Both people use the same id, so the deletion that follows would take the first person's home
  // too if places weren't kept apart by owner.
  await upsertSavedPlace({ ...place('fixed:home', 'home'), label: 'Noah' });
  expect(await deleteSavedPlace('fixed:home')).toEqual([]);

  // The session is lost, not signed out.
  setAccessToken(null);
  await signIn(maya);
  expect(await getSavedPlaces()).toMatchObject([{ id: 'fixed:home', label: 'Maya' }]);
  // API calls are refused from here on, so the place has to be found without the server's help.
  service.world.switches.add({ match: '/api/*', refuse: { status: 503 }, times: 99 });
  expect(await getSavedPlaces()).toHaveLength(1);
  service.world.switches.clear();
});

test('who has just signed in keeps a place though the connection is gone by then', async () => {
  await usersAPI.getMe();
  await usersAPI.updateMe({ language: 'ru' });
  // The sign-in itself went through before this; only the save has to manage while calls are
  // refused.
  service.world.switches.add({ match: '/api/*', refuse: { status: 503 }, times: 99 });
  expect(await upsertSavedPlace(place('fixed:home', 'home'))).toHaveLength(1);
  service.world.switches.clear();
});

test('places without an owner go to the session that an earlier version left, and to no new one', async () => {
  // This record names no owner.
  const unowned = JSON.stringify({ version: 1, places: [{ ...place('fixed:home', 'home'), updatedAt: 'x' }] });
  await secureStore.setItem('saved_places_v1', unowned);
  // The sign-in made before each test is a new one, so it must not take the places over.
  expect(await getSavedPlaces()).toEqual([]);
  // Without this entry the session looks like one that an earlier version left.
  await secureStore.deleteItem('passenger_session_person');
  expect(ids(await getSavedPlaces())).toEqual(['fixed:home']);
  // The read above gave the places to the first person: the second sees none, and the first finds
  // them again after a new sign-in.
  await signIn(noah);
  expect(await getSavedPlaces()).toEqual([]);
  await signIn(maya);
  expect(ids(await getSavedPlaces())).toEqual(['fixed:home']);
});

test('places written at the same time are all kept, home and work first', async () => {
  const remembered = Array.from({ length: 40 }, (_, index) => place(`custom:a remembered destination ${index}`));
  // No write waits for another, so writes that each read the old list and stored their own would
  // lose places. Home is written last and must still come first; 40 + 2 gives the 42 expected.
  await Promise.all([...remembered, place('fixed:work', 'work'), place('fixed:home', 'home')].map(upsertSavedPlace));
  const places = await getSavedPlaces();
  expect(places).toHaveLength(42);
  expect(ids(places).slice(0, 2)).toEqual(['fixed:home', 'fixed:work']);
  expect(await deleteSavedPlace('fixed:work')).toHaveLength(41);
});

test('a store that fails for a moment costs no place', async () => {
  await upsertSavedPlace(place('fixed:home', 'home'));
  // The real function is kept, since only keys that start with "saved" are to fail and the session
  // must stay readable.
  const getItem = secureStore.getItem;
  jest
    .spyOn(secureStore, 'getItem')
    .mockImplementation((key) => (key.startsWith('saved') ? Promise.reject(new Error('locked')) : getItem(key)));
  // A failed read has to reject. If it passed for an empty list, the write would replace the
  // stored home with the café alone.
  await expect(upsertSavedPlace(place('custom:cafe'))).rejects.toThrow('locked');
  await expect(deleteSavedPlace('custom:cafe')).rejects.toThrow('locked');
  // The store has to work again before the last read can show that home is still there.
  jest.restoreAllMocks();
  expect(ids(await getSavedPlaces())).toEqual(['fixed:home']);
});

test('a record that lost a part reads as none and can be written anew', async () => {
  // Forty places make the record long enough to be stored in several parts.
  const remembered = Array.from({ length: 40 }, (_, index) => place(`custom:a remembered destination ${index}`));
  await Promise.all(remembered.map(upsertSavedPlace));
  // The main entry holds the generation that is in the names of its parts; the next line removes
  // one of them.
  const { generation } = JSON.parse((await secureStore.getItem('saved_places_v1')) ?? '');
  await secureStore.deleteItem(`saved_places_v1_secure_${generation}_1`);
  expect(await getSavedPlaces()).toEqual([]);
  expect(ids(await upsertSavedPlace(place('fixed:home', 'home')))).toEqual(['fixed:home']);
});

test('a record with unreadable places keeps the others', async () => {
  // Null can't be read as a place and is dropped. The second entry stays despite its unknown kind,
  // its latitude as text and its missing label.
  const stored = [
    null,
    { id: 'a', kind: 'pier', lat: '1', lon: 2 },
    { ...place('fixed:home', 'home'), updatedAt: 'x' },
  ];
  await secureStore.setItem('saved_places_v1', JSON.stringify({ version: 1, places: stored }));
  // The record has no owner, so the session must again look like an earlier one for the places to
  // be read.
  await secureStore.deleteItem('passenger_session_person');
  expect(ids(await getSavedPlaces())).toEqual(['fixed:home', 'a']);
});

test('the id of a place is made of its name and spot', () => {
  // The name is trimmed, put in lower case and joined with single hyphens, and each coordinate
  // gets six decimals: 38.5598 becomes 38.559800.
  expect(makeCustomPlaceId('  Green   Bazaar ', 38.5598, 68.787)).toBe('custom:green-bazaar:38.559800,68.787000');
  // An empty name becomes "place", and zero is a coordinate like any other.
  expect(makeCustomPlaceId('', 0, 0)).toBe('custom:place:0.000000,0.000000');
});
