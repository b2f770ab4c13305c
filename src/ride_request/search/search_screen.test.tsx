/*
 * Plays the search screen against a local test service, from typed text to the route and params it
 * ends on. The country reaches the code in two ways, through the active context and through a
 * mocked hook, and one helper sets both. Phone and service switches are reset before each test, so
 * a refusal or a lost network does not carry over.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { LocalService } from '../../../local_service/server';
import { setActiveMobileAppContext } from '../../app_context/active_context';
import type { MobileAppContext, MobileCountry } from '../../app_context/mobile_app_context';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { phone, resetPhone } from '../../test_kit/phone';
import { drawRoute, settleNavigator } from '../../test_kit/render';
import { allowDrawingOutsideAct, startTestService } from '../../test_kit/service';
import { SearchScreen } from './search_screen';

jest.mock('../../app_context/mobile_app_context_provider', () => ({ useMobileAppContext: jest.fn() }));

// Time is real here, and one wait for a text may take 10 seconds, longer than the five that jest
// grants a whole test by default.
jest.setTimeout(30_000);

const PICKUP = { lat: 38.5598, lon: 68.787, label: 'Here' };
const PLACE = '31 Main Street, Dushanbe';

let service: LocalService;
/**
 * The screen searches in the country from the hook, and an answer is dropped unless the active
 * context names the same one.
 */
const enter = (country_code: MobileCountry) => {
  const context = { country_code } as MobileAppContext;
  setActiveMobileAppContext(context);
  jest.mocked(useMobileAppContext).mockReturnValue({ context } as ReturnType<typeof useMobileAppContext>);
};
const type = (text: string) => fireEvent.changeText(screen.getByPlaceholderText('Enter destination'), text);
/**
 * The default wait of one second leaves little beyond the 400 ms pause before a request.
 */
const found = (text: string) => screen.findByText(text, {}, { timeout: 10_000 });

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
beforeEach(async () => {
  // The list, too, measures its rows from a timer of its own.
  allowDrawingOutsideAct();
  await resetPhone();
  phone.region.set({ languageTags: ['en-US'] });
  service.world.switches.clear();
  enter('TJ');
});

// Each step builds on the last: the refusal is still on when the network goes, so the final text
// shows that being offline is told apart from a refusing service.
test('says why nothing is listed', async () => {
  await drawRoute('SearchScreen', SearchScreen);
  type('no such place');
  await found('No results found');
  service.world.switches.add({ match: 'GET /api/geocode/search', refuse: { status: 503 } });
  type('main street');
  await found('Address search is temporarily unavailable. Try again.');
  phone.network.set({ isConnected: false, isInternetReachable: false });
  type('main');
  await found('Search unavailable offline');
});

test.each(['RequestRide', 'Menu'] as const)('a choice over "%s" goes to the home screen', async (beneath) => {
  await drawRoute('SearchScreen', SearchScreen);
  const routes = [
    { name: beneath, params: { passengerId: '7' } },
    { name: 'SearchScreen', params: { pickup: PICKUP } },
  ];
  // Puts the search screen on top of a known route, with the pickup it would be opened with.
  await act(async () => passengerNavigationRef.reset({ index: 1, routes } as never));
  await settleNavigator();
  type('31 main street');
  fireEvent.press(await found(PLACE));
  await settleNavigator();
  const route = passengerNavigationRef.getCurrentRoute();
  expect(route?.name).toBe(beneath === 'RequestRide' ? 'RequestRide' : 'Home');
  // `passengerId` is not among the search screen's params here; it survives because the new params
  // are merged into those of the route below. The nonce is a time, an underscore and the row id,
  // which ends in the place name.
  expect(route?.params).toMatchObject({
    ...(beneath === 'RequestRide' && { passengerId: '7' }),
    prefillPickup: { lat: PICKUP.lat, lon: PICKUP.lon, label: 'Pickup' },
    prefillDestination: { label: PLACE },
    openRoutePreview: true,
    prefillNonce: expect.stringMatching(/^\d+_.+:31 Main Street, Dushanbe$/),
  });
  // Returning to 'RequestRide' pops the search and leaves one route; over 'Menu' the home screen
  // is added as a third.
  expect(passengerNavigationRef.getRootState()?.routes).toHaveLength(beneath === 'RequestRide' ? 1 : 3);
});
