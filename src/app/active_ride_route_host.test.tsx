/*
 * Follows a ride that was opened while the state of its offer couldn't be read. The ride opens and
 * is drawn without a network; when the network returns, another read decides whether the ride
 * stays or the offer's screen replaces it.
 */
import { waitFor } from '@testing-library/react-native';
import { trustedDriverAPI } from '../core_api/endpoints/trusted_driver_api';
import { resolvePassengerActiveRideRoute } from '../navigation/active_ride_lookup';
import { passengerNavigationRef } from '../navigation/passenger_navigation';
import type { PassengerRoutes } from '../navigation/routes';
import { phone } from '../test_kit/phone';
import { drawRoute } from '../test_kit/render';
import { PassengerActiveRideRouteHost } from './active_ride_route_host';
import * as rideScreen from './start/active_ride_screen';

const lost = new Error('Network Error');
/**
 * Shaped like an axios error with a response: the server answered, unlike `lost`.
 */
const refusal = { isAxiosError: true, response: { status: 404 } };
const shown = () => passengerNavigationRef.getCurrentRoute();

afterEach(() => jest.restoreAllMocks());

test.each([
  ['is still open, its screen takes the place of the ride', { state: 'pre_ride_ready' }, 'TrustedDriverFlowScreen'],
  ['has become a search, the ride stays', { state: 'standard_dispatch_active' }, 'ActiveRide'],
  ['never was, the ride stays', refusal, 'ActiveRide'],
])('when an offer that nobody could read %s', async (_name, answer, route) => {
  // A held screen that draws nothing lets the host skip its loading.
  jest.spyOn(rideScreen, 'heldActiveRideScreen').mockReturnValue(() => null);
  const read = jest.spyOn(trustedDriverAPI, 'getOfferState').mockRejectedValue(lost);
  const opened = await resolvePassengerActiveRideRoute({ id: '7', ride_type: 'comfort' }, '5');
  expect(opened?.name).toBe('ActiveRide');

  phone.network.off();
  await drawRoute('ActiveRide', PassengerActiveRideRouteHost, opened?.params as PassengerRoutes['ActiveRide']);
  expect([shown()?.name, read.mock.calls.length]).toEqual(['ActiveRide', 2]);
  // Set before the network returns, because its return brings the third read, which would
  // otherwise fail as before.
  if ('state' in answer) read.mockResolvedValue(answer);
  else read.mockRejectedValue(answer);
  phone.network.on();
  await waitFor(() => expect([shown()?.name, read.mock.calls.length]).toEqual([route, 3]));
  if (route === 'ActiveRide') return;
  // The offer's screen gets its ids and class from the ride, and the answer just read as its first
  // bindings.
  expect(shown()?.params).toEqual({
    preRideId: '7',
    passengerId: '5',
    vehicleClass: 'comfort',
    initialBindings: answer,
  });
});
