import '../test_kit/marketplace_edition';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { requiredPerson } from '../../local_service/accounts/people';
import type { LocalService } from '../../local_service/server';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import * as mapReadiness from '../map_packs/map_readiness';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import { nativeViewFaults } from '../test_kit/android/native_views';
import { startTestService } from '../test_kit/service';
import { App } from './app';

const phone = '+12695550100';
let service: LocalService;

beforeAll(async () => {
  service = await startTestService();
  requiredPerson(service.world, phone).countryCode = 'TJ';
  jest.spyOn(mapReadiness, 'isMapPackGateEnabled').mockReturnValue(false);
  // Compiling a screen holds this process for longer than the app waits for a request.
  for (const late of ['home', 'buyer_root', 'buyer_profile', 'buyer_settings']) require(`./screens/${late}`);
  for (const late of ['./owners/background_owners', '../map_packs/start_map_packs']) require(late);
  for (const component of ['Animated', 'Image', 'Modal', 'Pressable', 'ScrollView', 'TextInput']) {
    void require('react-native')[component];
  }
}, 180_000);
afterAll(() => service.close());

/** Looks at every state of the screen until it has stopped asking the service. */
async function expectSound(place: string): Promise<void> {
  for (let quiet = 0, round = 0; quiet < 3 && round < 40; round += 1) {
    const last = service.world.requests.at(-1);
    await act(() => new Promise((waited) => setTimeout(waited, 30)));
    expect([place, nativeViewFaults()]).toEqual([place, []]);
    quiet = service.world.requests.at(-1) === last ? quiet + 1 : 0;
  }
}

/** The page takes no press while it reads. */
async function press(name: string | RegExp, role = 'button'): Promise<void> {
  await waitFor(
    () => {
      expect(screen.queryByLabelText(/^(Loading|Бор мешавад)/)).toBeNull();
      fireEvent.press(screen.getAllByRole(role, { name, disabled: false })[0] as never);
    },
    { timeout: 30_000 },
  );
  await expectSound(`after ${name}`);
}

test('with the phone’s halves a buyer walks from the city to the basket, and every page is drawn', async () => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), phone, 'rivers');
  service.world.operations.run('market_order', { phone, lines: 1 });
  service.world.operations.run('order_pause', { phone });
  render(<App />);
  await press('Browse products');
  await press(/Choose a country/, 'combobox');
  await press('Tajikistan', 'radio');
  await press(/Интихоби шаҳр/, 'combobox');
  await press('Душанбе', 'radio');
  await press('Идома');
  await press('Харита', 'radio');
  await press('Асосӣ', 'tab');
  await press(/Фаровон/);
  await press(/^Интихоб · /);
  await press(/^Ба сабад/);
  await screen.findByText('Ба сабад илова шуд.');
  await press('Идомаи фармоиш');
  await press('Бозгашт');
  await press('Фармоишҳо', 'tab');
  await press(/^Фармоиш · /);
  await press('Тафсилоти фармоиш');
  await press('Бозгашт');
  await press('Профил', 'tab');
  for (const name of ['Settings', 'PassengerProfileDetailsScreen', 'Menu'] as const) {
    act(() => passengerNavigationRef.reset({ index: 0, routes: [{ name }] }));
    await expectSound(name);
  }
  cleanup();
}, 240_000);
