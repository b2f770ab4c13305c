import { readdirSync } from 'node:fs';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { requiredPerson } from '../../local_service/accounts/people';
import { rides } from '../../local_service/rides/rides';
import type { LocalService } from '../../local_service/server';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { passengerNavigationRef, shownPassengerRoute } from '../navigation/passenger_navigation';
import type { PassengerRouteName, PassengerRoutes } from '../navigation/routes';
import { nativeViewFaults } from '../test_kit/android/native_views';
import { startTestService } from '../test_kit/service';
import { App } from './app';

const MAYA = '+12695550100';
let service: LocalService;

beforeAll(async () => {
  service = await startTestService();
  service.world.operations.run('rides', { automatic: false });
  // Compiling a screen and drawing the town's tiles hold this process for longer than the app waits for a request.
  for (const name of readdirSync(`${__dirname}/screens`)) require(`./screens/${name}`);
  for (const late of ['./owners/background_owners', '../map_packs/start_map_packs']) require(late);
  for (const component of ['Animated', 'FlatList', 'Image', 'Modal', 'Pressable', 'ScrollView', 'TextInput']) {
    void require('react-native')[component];
  }
  await (await fetch(`${service.url}/api/map-pack/countries/US/catalog`)).json();
}, 180_000);
afterAll(() => service.close());

const wait = (ms: number) => act(() => new Promise((waited) => setTimeout(waited, ms)));

/** Looks at every state of the screen until it has stopped asking the service. */
async function expectSound(place: string): Promise<void> {
  for (let quiet = 0, round = 0; quiet < 3 && round < 40; round += 1) {
    const last = service.world.requests.at(-1);
    await wait(30);
    expect([place, nativeViewFaults()]).toEqual([place, []]);
    quiet = service.world.requests.at(-1) === last ? quiet + 1 : 0;
  }
}

async function press(name: string | RegExp, role = 'button'): Promise<void> {
  await waitFor(() => expect(screen.getByRole(role, { name })).toBeEnabled(), { timeout: 30_000 });
  // A button that has just changed its meaning ignores a press.
  await wait(500);
  fireEvent.press(screen.getByRole(role, { name }));
  await expectSound(`after ${name}`);
}

async function orderRide(): Promise<void> {
  await press('Continue');
  await press('Confirm pickup location');
  const field = screen.getByLabelText('Where to go?');
  fireEvent(field, 'focus');
  fireEvent.changeText(field, 'Three Rivers High School');
  await press(/^Three Rivers High School/);
  await press('Confirm Drop-off');
  await press(/Choose payment method/);
  await press(/Cash/, 'radio');
  await press('Request');
  await waitFor(() => expect(shownPassengerRoute()?.name).toBe('ActiveRide'));
}

test('with the phone’s halves a ride is ordered and every route is drawn', async () => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), MAYA, 'rivers');
  render(<App />);
  await orderRide();

  const person = requiredPerson(service.world, MAYA);
  const passengerId = person.id;
  const rideId = rides(service.world).of(person).at(-1)?.id ?? '';
  const open = async (routes: Partial<PassengerRoutes>) => {
    for (const [name, params] of Object.entries(routes)) {
      act(() => passengerNavigationRef.reset({ index: 0, routes: [{ name: name as PassengerRouteName, params }] }));
      await expectSound(name);
    }
  };
  const ofRide = { ActiveRideChatScreen: { rideId }, ActiveRide: { rideId } };
  await open(ofRide);
  await open({
    PassengerRatingScreen: { rideId, passengerId },
    PassengerReceiptScreen: { rideId },
    PassengerHistoryScreen: { passengerId },
    TrustedDriverFlowScreen: { preRideId: rideId, passengerId, vehicleClass: 'economy' },
    TrustedDriversScreen: undefined,
    MyReservationsScreen: { passengerId },
    WalletScreen: { passengerId },
    SearchScreen: { passengerId },
    Menu: undefined,
    PassengerPaymentMethodsScreen: undefined,
    PassengerSavedPlacesScreen: undefined,
    PassengerSupportScreen: undefined,
    PlatformRulesScreen: undefined,
    PassengerInboxScreen: undefined,
    PassengerInboxThreadScreen: { threadId: 'welcome' },
    PassengerProfileDetailsScreen: undefined,
    PassengerVerificationScreen: undefined,
    Settings: undefined,
    OfflineMapPackGateScreen: undefined,
    AccountSecurity: { mode: 'manage' },
    AccountAccess: undefined,
    CompleteProfile: undefined,
    CustomerKelvo: undefined,
    RequestRide: { passengerId },
    Home: { passengerId },
    Login: undefined,
  } satisfies Omit<PassengerRoutes, keyof typeof ofRide>);
}, 240_000);
