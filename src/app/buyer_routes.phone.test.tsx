import '../test_kit/marketplace_edition';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { requiredPerson } from '../../local_service/accounts/people';
import type { LocalService } from '../../local_service/server';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import * as mapReadiness from '../map_packs/map_readiness';
import {
  compileScreens,
  expectEveryRouteSound,
  expectSound,
  expectTabsSound,
  shownWorkspace,
} from '../test_kit/android/sound_screen';
import { everyBuyerTab } from '../test_kit/every_place';
import { startTestService } from '../test_kit/service';
import { App } from './app';

const phone = '+12695550100';
let service: LocalService;

beforeAll(async () => {
  service = await startTestService();
  requiredPerson(service.world, phone).countryCode = 'TJ';
  jest.spyOn(mapReadiness, 'isMapPackGateEnabled').mockReturnValue(false);
  compileScreens();
}, 180_000);
afterAll(() => service.close());

/** The page takes no press while it reads. */
async function press(name: string | RegExp, role = 'button'): Promise<void> {
  await waitFor(
    () => {
      // A failed `get` or `expect` prints the whole screen, which on a busy machine leaves the app no time to run.
      const isReading = screen.queryAllByLabelText(/^(Loading|Бор мешавад)/).length > 0;
      const control = isReading ? undefined : screen.queryAllByRole(role, { name, disabled: false })[0];
      if (!control) throw new Error(`${name} takes no press.`);
      fireEvent.press(control);
    },
    { timeout: 60_000, interval: 100 },
  );
  await expectSound(service.world, `after ${name}`);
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

  await press('Асосӣ', 'tab');
  await press(/Бозори Сабз/);
  await press(/^Интихоб · /);
  await screen.findByRole('button', { name: /^Ба сабад/ });
  await expectTabsSound(service.world, everyBuyerTab(service.world, phone, shownWorkspace().get()));
  await press('Интихоби иваз');
  await press(/^Интихоби иваз · /);
  await expectTabsSound(service.world, [{ tab: 'markets' }]);
  await press('Профил', 'tab');
  await expectEveryRouteSound(service.world, phone);
  cleanup();
}, 240_000);
