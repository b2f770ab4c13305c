import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { LocalService } from '../../../local_service/server';
import { setActiveMobileAppContext } from '../../app_context/active_context';
import type { MobileAppContext, MobileCountry } from '../../app_context/mobile_app_context';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { phone, resetPhone } from '../../test_kit/phone';
import { drawRoute } from '../../test_kit/render';
import { startTestService } from '../../test_kit/service';
import { SearchScreen } from './search_screen';

jest.mock('../../app_context/mobile_app_context_provider', () => ({ useMobileAppContext: jest.fn() }));

const PICKUP = { lat: 38.5598, lon: 68.787, label: 'Here' };
const PLACE = '31 Main Street, Dushanbe';

let service: LocalService;
const enter = (country_code: MobileCountry) => {
  const context = { country_code } as MobileAppContext;
  setActiveMobileAppContext(context);
  jest.mocked(useMobileAppContext).mockReturnValue({ context } as ReturnType<typeof useMobileAppContext>);
};
const type = (text: string) => fireEvent.changeText(screen.getByPlaceholderText('Enter destination'), text);
const pause = (ms: number) => act(() => new Promise<void>((resolve) => setTimeout(resolve, ms)));
const searches = () =>
  service.world.requests
    .filter(({ path }) => path.startsWith('/api/geocode/search'))
    .map(({ path }) => new URL(path, 'http://service').searchParams.get('q'));

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  await resetPhone();
  phone.region.set({ languageTags: ['en-US'] });
  service.world.switches.clear();
  service.world.requests.splice(0);
  enter('TJ');
});

test('one search goes out for a pause in typing, and a slow answer never replaces a later one', async () => {
  await drawRoute('SearchScreen', SearchScreen, { pickup: PICKUP });
  type('m');
  await pause(450);
  expect(searches()).toEqual([]);

  service.world.switches.add({ match: 'GET /api/geocode/search', delayMs: 900 });
  type('ma');
  await pause(200);
  type('mai');
  await waitFor(() => expect(searches()).toEqual(['mai']));
  type('31 main street');
  expect(screen.getByText('Searching...')).toBeTruthy();
  await screen.findByText(PLACE);
  const shown = screen.getAllByRole('button').length;
  await pause(700);
  expect(searches()).toEqual(['mai', '31 main street']);
  expect(screen.getAllByRole('button')).toHaveLength(shown);

  type('');
  expect(screen.queryByText(PLACE)).toBeNull();
});

test('an answer for a country that was left is dropped', async () => {
  service.world.switches.add({ match: 'GET /api/geocode/search', delayMs: 300 });
  await drawRoute('SearchScreen', SearchScreen);
  type('31 main street');
  await waitFor(() => expect(searches()).toHaveLength(1));
  setActiveMobileAppContext({ country_code: 'UZ' } as MobileAppContext);
  await pause(500);
  expect(screen.queryByText(PLACE)).toBeNull();
});

test('says why nothing is listed', async () => {
  await drawRoute('SearchScreen', SearchScreen);
  type('no such place');
  await screen.findByText('No results found');
  service.world.switches.add({ match: 'GET /api/geocode/search', refuse: { status: 503 } });
  type('main street');
  await screen.findByText('Address search is temporarily unavailable. Try again.');
  phone.network.set({ isConnected: false, isInternetReachable: false });
  type('main');
  await screen.findByText('Search unavailable offline');
});

test.each(['RequestRide', 'Menu'] as const)('a choice over "%s" goes to the home screen', async (beneath) => {
  await drawRoute('SearchScreen', SearchScreen);
  const routes = [
    { name: beneath, params: { passengerId: '7' } },
    { name: 'SearchScreen', params: { pickup: PICKUP } },
  ];
  await act(async () => passengerNavigationRef.reset({ index: 1, routes } as never));
  type('31 main street');
  await act(async () => fireEvent.press(await screen.findByText(PLACE)));
  const route = passengerNavigationRef.getCurrentRoute();
  expect(route?.name).toBe(beneath === 'RequestRide' ? 'RequestRide' : 'Home');
  expect(route?.params).toMatchObject({
    ...(beneath === 'RequestRide' && { passengerId: '7' }),
    prefillPickup: { lat: PICKUP.lat, lon: PICKUP.lon, label: 'Pickup' },
    prefillDestination: { label: PLACE },
    openRoutePreview: true,
    prefillNonce: expect.stringMatching(/^\d+_.+:31 Main Street, Dushanbe$/),
  });
  expect(passengerNavigationRef.getRootState().routes).toHaveLength(beneath === 'RequestRide' ? 1 : 3);
});
