import { act, fireEvent, screen } from '@testing-library/react-native';
import * as coreClient from '../../core_api/core_client';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { trustedDriverAPI } from '../../core_api/endpoints/trusted_driver_api';
import { resetPassengerStack, shownPassengerRoute } from '../../navigation/passenger_navigation';
import { drawInApp, drawRoute, settleNavigator } from '../../test_kit/render';
import { type FakeSocket, fakeSockets } from '../../test_kit/sockets';
import { PassengerReservationRealtimeListener } from './reservation_listener';

async function go(name: string): Promise<void> {
  await act(async () => resetPassengerStack({ name, params: { rideId: 'own' } }));
  await settleNavigator();
}

let hear: (type: string, ride_id: string, status?: string, message?: string) => Promise<void>;
const shownRide = () => shownPassengerRoute()?.params?.rideId;

beforeEach(async () => {
  jest.spyOn(coreClient, 'initializeAuth').mockResolvedValue('token');
  const sockets = fakeSockets();
  await drawRoute('Menu', () => null);
  await drawInApp(<PassengerReservationRealtimeListener enabled />);
  hear = async (type, ride_id, status, message) => {
    await act(async () => (sockets.at(-1) as FakeSocket).hear({ type, ride_id, status, message }));
    await settleNavigator();
  };
  await go('ActiveRide');
});

const ownRideIs = (status: string) => jest.spyOn(ridesAPI, 'getRide').mockResolvedValue({ id: 'own', status });

test.each([
  ['ride.reservation_activated', 'Mira comes at 9:10.', 'Mira comes at 9:10.'],
  ['reservation.driver_activated', undefined, 'In progress'],
])(
  'a reservation that becomes due (%s) leaves the ride in which one sits, and is told of',
  async (type, sent, told) => {
    ownRideIs('in_progress');
    await go('ActiveRideChatScreen');
    await hear(type, 'due', 'accepted', sent);
    await hear('ride.status', 'due', 'driver_arrived');
    expect(shownPassengerRoute()).toMatchObject({ name: 'ActiveRideChatScreen', params: { rideId: 'own' } });
    expect(screen.getByText(told)).toBeTruthy();
    fireEvent.press(screen.getByRole('button', { name: 'OK' }));
    await hear(type, 'due', 'accepted', sent);
    expect(screen.queryByText(told)).toBeNull();

    // The cash page makes way.
    await go('PassengerRatingScreen');
    await hear('ride.status', 'due', 'driver_arrived');
    expect(shownPassengerRoute()).toMatchObject({ name: 'ActiveRide', params: { rideId: 'due' } });
  },
);

test('a ride stays also when it can not be read', async () => {
  jest.spyOn(ridesAPI, 'getRide').mockRejectedValue(new Error('Network Error'));
  await hear('ride.reservation_activated', 'due');
  expect([shownRide(), screen.getByText('In progress')]).toEqual(['own', expect.anything()]);
});

test('a search gives way, and comes back as soon as it has a driver, also while it is still being read', async () => {
  let answer = (_: { status: string }) => {};
  jest.spyOn(ridesAPI, 'getRide').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await hear('ride.reservation_activated', 'due');
  await hear('ride.status', 'own', 'accepted');
  await act(async () => answer({ status: 'matching' }));
  expect(shownRide()).toBe('own');

  // The other driver would wait unseen.
  ownRideIs('accepted');
  await hear('ride.status', 'due', 'driver_arrived');
  expect([shownRide(), screen.queryByText('Reservation')]).toEqual(['own', expect.anything()]);
  fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  await hear('ride.status', 'due', 'driver_arrived');
  expect(screen.queryByText('Reservation')).toBeNull();
});

test('who sits in a reserved ride is told once that another ride has a driver', async () => {
  ownRideIs('accepted');
  await hear('ride.status', 'other', 'matching');
  expect(screen.queryByText('Ride')).toBeNull();
  await hear('ride.status', 'other', 'accepted');
  expect([shownRide(), screen.getByText('Ride'), screen.getByText('Driver assigned')]).toEqual([
    'own',
    expect.anything(),
    expect.anything(),
  ]);
});

test('news that waits behind the ride on screen opens nothing once the session has ended', async () => {
  let fail = (_: Error) => {};
  jest.spyOn(ridesAPI, 'getRide').mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  await hear('ride.reservation_activated', 'due');
  await hear('ride.status', 'due', 'accepted');
  await act(async () => coreClient.raiseSignInGeneration());
  await go('Login');
  await act(async () => fail(new Error('Session ended')));
  await settleNavigator();
  expect(shownPassengerRoute()?.name).toBe('Login');
});

test('a driver who was told of before a sign-out is told of again after the next sign-in', async () => {
  ownRideIs('in_progress');
  await hear('ride.status', 'other', 'accepted');
  await act(async () => coreClient.setAccessToken('token'));
  await act(async () => coreClient.setAccessToken(null));
  expect(screen.queryByText('Driver assigned')).toBeNull();
  await act(async () => coreClient.setAccessToken('token', true));
  await hear('ride.status', 'other', 'driver_arrived');
  expect(screen.getByText('Driver assigned')).toBeTruthy();
});

test('a driver who accepts opens the ride at once, while its search is still being looked up', async () => {
  await go('Menu');
  jest.spyOn(ridesAPI, 'getPassengerProfileSummary').mockReturnValue(new Promise(() => {}));
  await hear('ride.status', 'due', 'matching');
  await hear('ride.status', 'due', 'accepted');
  expect(shownPassengerRoute()).toMatchObject({ name: 'ActiveRide', params: { rideId: 'due' } });
});

test('a search that is found late leaves the ride that was opened meanwhile', async () => {
  let answer = (_: { id: string; status: string }) => {};
  jest.spyOn(ridesAPI, 'getPassengerProfileSummary').mockResolvedValue({ passenger_id: 'maya' } as never);
  jest.spyOn(ridesAPI, 'getPassengerActiveRide').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  jest.spyOn(trustedDriverAPI, 'getOfferState').mockResolvedValue({ state: 'none' } as never);
  await go('Menu');
  await hear('ride.status', 'due', 'matching');
  await go('ActiveRide');
  await act(async () => answer({ id: 'due', status: 'matching' }));
  await settleNavigator();
  expect(shownRide()).toBe('own');
});
