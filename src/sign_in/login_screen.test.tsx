/*
 * Tests the login screen against a local service that can hold back an answer, replace it or end a
 * session on its side. One service runs for the whole file, and each test signs in anew before it
 * draws the screen. Tests about timing hold a request, wait until it has arrived, change something
 * and then release it, so the change is sure to fall in the middle of the screen's work.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { requiredPerson } from '../../local_service/accounts/people';
import { sessions } from '../../local_service/accounts/sessions';
import type { LocalService } from '../../local_service/server';
import { getPassengerMobileDeviceBinding } from '../core_api/session/device_binding';
import { loginExistingMobileAccount, logout } from '../core_api/session/mobile_session';
import { startSession } from '../core_api/session/start_session';
import { resolvePassengerActiveRideInitialNavigationState } from '../navigation/active_ride_lookup';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import { resetPhone } from '../test_kit/phone';
import { drawRoute, settleNavigator } from '../test_kit/render';
import { startTestService } from '../test_kit/service';
import { LoginScreen } from './login_screen';

/**
 * Shared by the tests, so its sessions, switches and list of requests carry over from one to the
 * next.
 */
let service: LocalService;
beforeAll(async () => {
  await resetPhone();
  service = await startTestService();
});
afterAll(async () => {
  // Comes before the close, while the service can still answer.
  await logout();
  await service.close();
});

test('home comes under a screen that a tapped push has opened meanwhile', async () => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
  // Set before the screen is drawn, so the profile request can't slip through.
  const profile = service.world.switches.hold({ match: 'GET /api/users/me' });
  await drawRoute('Login', LoginScreen);
  await profile.arrived;
  act(() => passengerNavigationRef.navigate('PassengerInboxThreadScreen', { threadId: 'documents' }));
  profile.release();

  // Lists the routes from the bottom of the stack to the top.
  const names = () => passengerNavigationRef.getRootState()?.routes.map(({ name }) => name);
  // Home has taken the place of Login at the bottom, and the opened thread is still on top.
  await waitFor(() => expect(names()).toEqual(['RequestRide', 'PassengerInboxThreadScreen']));
  await settleNavigator();
});

test('who gets a phone whose last session the server has ended can register', async () => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
  // Ends the session on the server alone; the phone still has its own and learns of the end only
  // when it is refused.
  sessions(service.world).endAllOf(requiredPerson(service.world, '+12695550100').id);
  const refused = await drawRoute('Login', LoginScreen);
  await screen.findByText('Could not sign in. Try again.');
  const buttons = screen.getAllByRole('button').map(({ props }) => props.accessibilityLabel ?? props['aria-label']);
  // Compares the full list in order, so an extra, missing or moved button fails, too.
  expect(buttons).toEqual(['Retry', 'I already have an account', 'Create passenger account']);
  fireEvent.press(screen.getByRole('button', { name: 'Create passenger account' }));
  // Choosing to register also takes the message away.
  expect(screen.queryByText('Could not sign in. Try again.')).toBeNull();
  await settleNavigator();
  refused.unmount();
});

test('a session that ends while the way to its ride is sought counts as refused, too', async () => {
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
  const ride = { id: 'ride', status: 'accepted' };
  // Despite its name, the switch answers here with status 200 and an accepted ride, which leads
  // the search on to the offer request held below.
  service.world.switches.add({ match: 'GET /api/rides/passenger/*', refuse: { status: 200, body: { ride } } });
  const offer = service.world.switches.hold({ match: 'GET /api/passengers/pre-rides/ride/trusted-driver-offer' });
  const refused = await drawRoute('Login', LoginScreen);
  await offer.arrived;
  // The search is now waiting for the offer, so the session ends after the ride was found but
  // before the way to it is known.
  sessions(service.world).endAllOf(requiredPerson(service.world, '+12695550100').id);
  offer.release();
  await screen.findByRole('button', { name: 'Create passenger account' });
  await settleNavigator();
  refused.unmount();
});

test('the first screen does not ask again what the start has just asked', async () => {
  const times = (path: RegExp) => service.world.requests.filter((request) => path.test(request.path)).length;
  await loginExistingMobileAccount(await getPassengerMobileDeviceBinding(), '+12695550100', 'rivers');
  // Drops the requests of the sign-in, so that only those from the start onwards are counted.
  service.world.requests.length = 0;
  await startSession();
  await resolvePassengerActiveRideInitialNavigationState();
  const returning = await drawRoute('Login', LoginScreen);
  await waitFor(() => expect(passengerNavigationRef.getCurrentRoute()?.name).toBe('RequestRide'));
  // The start has made one request of each kind; if the screen asked again, a count would be 2.
  expect([times(/users\/me$/), times(/rides\/passenger/)]).toEqual([1, 1]);
  await settleNavigator();
  returning.unmount();

  await logout();
  await startSession();
  // Emptied after the start this time, because only what the screen itself sends matters here.
  service.world.requests.length = 0;
  await drawRoute('Login', LoginScreen);
  // Waits until the screen has settled on its signed-out state; counted earlier, a zero would
  // prove nothing.
  await screen.findByText('I already have an account');
  expect(times(/session\/resume/)).toBe(0);
  await settleNavigator();
});
