/*
 * Runs the whole app against a local service, signs a passenger in, orders a ride through the
 * screens as a finger would, and then draws every route. The service has to be up and the screens
 * compiled before the first render, which is why both happen in `beforeAll`. The test presses the
 * app's controls but moves the ride itself at the service, so both sides share `service.world`.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { runningRideOf } from '../../local_service/rides/driver/ride_operations';
import { goOnUntil } from '../../local_service/rides/ride_life';
import { rides } from '../../local_service/rides/rides';
import type { LocalService } from '../../local_service/server';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount } from '../core_api/session/mobile_session';
import { shownPassengerRoute } from '../navigation/passenger_navigation';
import { compileScreens, expectEveryRouteSound, expectSound } from '../test_kit/android/sound_screen';
import { startTestService } from '../test_kit/service';
import { App } from './app';

const MAYA = '+12695550100';
let service: LocalService;

beforeAll(async () => {
  service = await startTestService();
  // Rides stand still unless the test moves them, so the order flow can't be overtaken by a ride
  // that goes on by itself.
  service.world.operations.run('rides', { automatic: false });
  compileScreens();
  // Drawing the town's tiles holds this process as long.
  await (await fetch(`${service.url}/api/map-pack/countries/US/catalog`)).json();
}, 180_000);
afterAll(() => service.close());

const wait = (ms: number) => act(() => new Promise((waited) => setTimeout(waited, ms)));

/**
 * Waits until the control exists and is enabled, presses it, and then checks the screen that
 * follows, so a broken step fails under the name of the press that caused it.
 */
async function press(name: string | RegExp, role = 'button'): Promise<void> {
  await waitFor(() => expect(screen.getByRole(role, { name })).toBeEnabled(), { timeout: 30_000 });
  // A button that has just changed its meaning ignores a press.
  await wait(500);
  // Looked up anew, since the pause may have replaced the element that was found before it.
  fireEvent.press(screen.getByRole(role, { name }));
  await expectSound(service.world, `after ${name}`);
}

/**
 * Starts from the first page after the sign-in and ends with `ActiveRide` on top; the order of the
 * presses is the order of the app's own steps.
 */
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
  goOnUntil(rides(service.world), runningRideOf(service.world, MAYA), 'completed');
  await expectEveryRouteSound(service.world, MAYA);
}, 240_000);
