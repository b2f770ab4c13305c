import { act, fireEvent, screen } from '@testing-library/react-native';
import { Pressable, Text } from 'react-native';
import type { LocalService } from '../../local_service/server';
import { MobileAppContextProvider } from '../app_context/mobile_app_context_provider';
import { setAccessToken } from '../core_api/core_client';
import { usersAPI } from '../core_api/users_api';
import { LocationPipelineProvider } from '../location/location_pipeline_provider';
import { phone, resetPhone } from '../test_kit/phone';
import { drawInApp } from '../test_kit/render';
import { startTestService } from '../test_kit/service';
import type { InstalledMaps } from './country_check';
import { RequestRideGateScreen } from './request_ride_gate_screen';

const LANGUAGE_GATE = 'Choose your app language';
const DUSHANBE = { lat: 38.5598, lon: 68.787 };

let service: LocalService;
let maps: InstalledMaps;
const findInstalledMaps = jest.fn(async () => maps);
let tellInstalled: () => void;

function InstallScreen({ onInstalled }: { onInstalled: () => void }) {
  tellInstalled = onInstalled;
  return (
    <Pressable onPress={onInstalled}>
      <Text>Install maps</Text>
    </Pressable>
  );
}

const openHome = () =>
  drawInApp(
    <MobileAppContextProvider>
      <LocationPipelineProvider>
        <RequestRideGateScreen
          passengerId="7"
          mapStep={{ findInstalledMaps, InstallScreen }}
          home={<Text>Home</Text>}
          buyerRoot={<Text>Marketplace</Text>}
        />
      </LocationPipelineProvider>
    </MobileAppContextProvider>,
  );

const press = (name: string) => fireEvent.press(screen.getByText(name));

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

beforeEach(async () => {
  await resetPhone();
  phone.permissions.allow('location');
  phone.region.set({ languageTags: ['en-US'] });
  maps = { mapPackReady: true, routingGraphReady: false };
  findInstalledMaps.mockClear();
});
afterEach(() => {
  setAccessToken(null);
  jest.restoreAllMocks();
});

test('a new passenger chooses a language, installs the maps and comes home; the next time at once', async () => {
  const updateMe = jest.spyOn(usersAPI, 'updateMe').mockRejectedValue(new Error('offline'));
  const drawn = await openHome();
  expect(await screen.findByText(LANGUAGE_GATE)).toBeTruthy();
  press('Continue');
  expect(await screen.findByText('Install maps')).toBeTruthy();
  expect(updateMe).toHaveBeenCalledWith({ language: 'en' });
  press('Install maps');
  expect(await screen.findByText('Home')).toBeTruthy();
  drawn.unmount();

  // The home screen doesn't wait for the check, yet the check still finds that the maps are gone.
  let answer: (found: InstalledMaps) => void = () => undefined;
  findInstalledMaps.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  await openHome();
  expect(await screen.findByText('Home')).toBeTruthy();
  await act(async () => answer({ mapPackReady: false, routingGraphReady: true }));
  expect(await screen.findByText('Install maps')).toBeTruthy();
});

test('maps that were installed for another sign-in open nothing', async () => {
  phone.position.moveTo(DUSHANBE);
  jest.spyOn(usersAPI, 'updateOperatingContext').mockResolvedValue({});
  await openHome();
  await screen.findByText('Continue');
  press('Continue');
  await screen.findByText('Install maps');
  const earlier = tellInstalled;
  await act(async () => setAccessToken('another person'));
  await screen.findByText('Install maps');
  expect(findInstalledMaps).toHaveBeenCalledTimes(2);
  await act(async () => earlier());
  expect(screen.queryByText('Home')).toBeNull();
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
  phone.position.setServices(true);
  phone.permissions.allow('location');
  await act(async () => phone.foreground());
  expect(await screen.findByText(LANGUAGE_GATE)).toBeTruthy();
});
