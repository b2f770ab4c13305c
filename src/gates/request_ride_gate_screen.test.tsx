import { NavigationContainer } from '@react-navigation/native';
import { act, configure, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { LocalService } from '../../local_service/server';
import { MobileAppContextProvider } from '../app_context/mobile_app_context_provider';
import { setAccessToken } from '../core_api/core_client';
import { usersAPI } from '../core_api/endpoints/users_api';
import { LocationPipelineProvider } from '../location/location_pipeline_provider';
import { mapInstallActivity } from '../map_packs/install_activity';
import { type MapReadiness, readMapReadiness } from '../map_packs/map_readiness';
import { phone, resetPhone } from '../test_kit/phone';
import { drawInApp } from '../test_kit/render';
import { startTestService } from '../test_kit/service';
import { createCountryCheck } from './country_check';
import { RequestRideGateScreen } from './request_ride_gate_screen';

const LANGUAGE_GATE = 'Choose your app language';
const MAP_GATE = 'Offline map required';
const DUSHANBE = { lat: 38.5598, lon: 68.787 };

// What lies on the phone, and how it gets there, is tested with the map packs.
jest.mock('../map_packs/map_readiness', () => ({
  ...jest.requireActual('../map_packs/map_readiness'),
  readMapReadiness: jest.fn(),
}));
configure({ asyncUtilTimeout: 10_000 });
const readMaps = jest.mocked(readMapReadiness);

const maps = (routingGraphReady: boolean): MapReadiness => ({
  manifest: null,
  installedChunkIds: [],
  mapPackReady: true,
  routingGraphReady,
});

let service: LocalService;

const openHome = () =>
  drawInApp(
    <MobileAppContextProvider>
      <LocationPipelineProvider>
        <NavigationContainer>
          <RequestRideGateScreen passengerId="7" home={<Text>Home</Text>} buyerRoot={<Text>Marketplace</Text>} />
        </NavigationContainer>
      </LocationPipelineProvider>
    </MobileAppContextProvider>,
  );

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

beforeEach(async () => {
  await resetPhone();
  phone.permissions.allow('location');
  phone.region.set({ languageTags: ['en-US'] });
  readMaps.mockReset().mockResolvedValue(maps(false));
});
afterEach(() => {
  setAccessToken(null);
  jest.restoreAllMocks();
});

test('a new passenger chooses a language, gets the maps and comes home; the next time at once', async () => {
  const updateMe = jest.spyOn(usersAPI, 'updateMe').mockRejectedValue(new Error('offline'));
  const drawn = await openHome();
  await screen.findByText(LANGUAGE_GATE);
  fireEvent.press(screen.getByText('Continue'));
  await screen.findByText(MAP_GATE);
  expect(updateMe).toHaveBeenCalledWith({ language: 'en' });

  readMaps.mockResolvedValue(maps(true));
  await act(async () => {
    mapInstallActivity.setState({ US: { stage: 'graph' } });
    mapInstallActivity.setState({ US: undefined });
  });
  await screen.findByText('Home');
  drawn.unmount();

  let answer: (found: MapReadiness) => void = () => undefined;
  readMaps.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await openHome();
  await screen.findByText('Home');
  await act(async () => answer(maps(true)));
});

test('the gate goes on with the check that the start has begun', async () => {
  let answer: (found: MapReadiness) => void = () => undefined;
  readMaps.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  phone.position.moveTo(DUSHANBE);
  createCountryCheck('TJ').run()();
  await openHome();
  await screen.findByText('Loading information...');
  await act(async () => answer(maps(true)));
  await screen.findByText(LANGUAGE_GATE);
  expect(readMaps).toHaveBeenCalledTimes(1);
});

test('a renewed token leaves the home screen as it is', async () => {
  jest.spyOn(usersAPI, 'updateOperatingContext').mockResolvedValue({});
  jest.spyOn(usersAPI, 'updateMe').mockRejectedValue(new Error('offline'));
  readMaps.mockResolvedValue(maps(true));
  await act(async () => setAccessToken('a person'));
  await openHome();
  fireEvent.press(await screen.findByText('Continue'));
  const home = await screen.findByText('Home');
  await act(async () => setAccessToken('renewed'));
  expect(screen.getByText('Home')).toBe(home);
});

test('an answer for an earlier sign-in opens nothing', async () => {
  phone.position.moveTo(DUSHANBE);
  // The service would refuse the made-up token, and that would end the sign-in in the middle of the test.
  jest.spyOn(usersAPI, 'updateOperatingContext').mockResolvedValue({});
  jest.spyOn(usersAPI, 'updateMe').mockRejectedValue(new Error('offline'));
  let answerEarlier: (found: MapReadiness) => void = () => undefined;
  readMaps.mockReturnValue(new Promise((resolve) => (answerEarlier = resolve)));
  await openHome();
  await screen.findByText('Loading information...');
  await waitFor(() => expect(readMaps).toHaveBeenCalledWith('TJ'));
  readMaps.mockResolvedValue(maps(false));
  await act(async () => setAccessToken('another person', true));
  await screen.findByText(LANGUAGE_GATE);
  fireEvent.press(screen.getByText('Continue'));
  await screen.findByText(MAP_GATE);
  await act(async () => answerEarlier(maps(true)));
  expect(screen.getByText(MAP_GATE)).toBeTruthy();
});

test.each([
  ['location switched off', 'Open settings', () => phone.position.setServices(false), 'location_settings'],
  [
    'a permission refused for good',
    'Allow location',
    () => {
      phone.permissions.forget('location');
      phone.permissions.refuse('location');
      phone.permissions.request('location');
      phone.permissions.request('location');
    },
    'app_settings',
  ],
])('%s leads to the settings, and back to the next step', async (_, action, refuse, settings) => {
  refuse();
  await openHome();
  fireEvent.press(await screen.findByText(action));
  await act(async () => {});
  expect(phone.app.cover()).toBe(settings);
  await act(async () => {
    phone.position.setServices(true);
    phone.permissions.allow('location');
    phone.foreground();
  });
  await screen.findByText(LANGUAGE_GATE);
});
