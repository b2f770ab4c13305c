import { secureStore } from '../../platform/secure_store';
import { resetPhone } from '../../test_kit/phone';
import { deleteSavedPlace, getSavedPlaces, makeCustomPlaceId, upsertSavedPlace } from './saved_places';

const place = (id: string, kind = 'custom') => ({ id, kind, label: id, lat: 38.5598, lon: 68.787 });
const ids = (places: { id: string }[]) => places.map(({ id }) => id);

beforeEach(resetPhone);
afterEach(() => jest.restoreAllMocks());

test('places written at the same time are all kept, home and work first', async () => {
  const remembered = Array.from({ length: 40 }, (_, index) => place(`custom:a remembered destination ${index}`));
  await Promise.all([...remembered, place('fixed:work', 'work'), place('fixed:home', 'home')].map(upsertSavedPlace));
  const places = await getSavedPlaces();
  expect(places).toHaveLength(42);
  expect(ids(places).slice(0, 2)).toEqual(['fixed:home', 'fixed:work']);
  expect(await deleteSavedPlace('fixed:work')).toHaveLength(41);
});

test('a store that fails for a moment costs no place', async () => {
  await upsertSavedPlace(place('fixed:home', 'home'));
  jest.spyOn(secureStore, 'getItem').mockRejectedValueOnce(new Error('locked'));
  await expect(upsertSavedPlace(place('custom:cafe'))).rejects.toThrow('locked');
  jest.spyOn(secureStore, 'getItem').mockRejectedValueOnce(new Error('locked'));
  await expect(deleteSavedPlace('custom:cafe')).rejects.toThrow('locked');
  expect(ids(await getSavedPlaces())).toEqual(['fixed:home']);
});

test('a record that lost a part reads as none and can be written anew', async () => {
  const remembered = Array.from({ length: 40 }, (_, index) => place(`custom:a remembered destination ${index}`));
  await Promise.all(remembered.map(upsertSavedPlace));
  const { generation } = JSON.parse((await secureStore.getItem('saved_places_v1')) ?? '');
  await secureStore.deleteItem(`saved_places_v1_secure_${generation}_1`);
  expect(await getSavedPlaces()).toEqual([]);
  expect(ids(await upsertSavedPlace(place('fixed:home', 'home')))).toEqual(['fixed:home']);
});

test('a record with unreadable places keeps the others', async () => {
  const stored = [
    null,
    { id: 'a', kind: 'pier', lat: '1', lon: 2 },
    { ...place('fixed:home', 'home'), updatedAt: 'x' },
  ];
  await secureStore.setItem('saved_places_v1', JSON.stringify({ version: 1, places: stored }));
  expect(ids(await getSavedPlaces())).toEqual(['fixed:home', 'a']);
});

test('the id of a place is made of its name and spot', () => {
  expect(makeCustomPlaceId('  Green   Bazaar ', 38.5598, 68.787)).toBe('custom:green-bazaar:38.559800,68.787000');
  expect(makeCustomPlaceId('', 0, 0)).toBe('custom:place:0.000000,0.000000');
});
