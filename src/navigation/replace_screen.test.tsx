import { act } from '@testing-library/react-native';
import { drawRoute, settleNavigator } from '../test_kit/render';
import { passengerNavigationRef } from './passenger_navigation';
import { replaceScreen } from './replace_screen';
import type { PassengerRouteName, PassengerScreenProps } from './routes';

type Reservations = PassengerScreenProps<'MyReservationsScreen'>;

test.each<[PassengerRouteName[], PassengerRouteName[]]>([
  [
    ['Menu', 'MyReservationsScreen'],
    ['Menu', 'RequestRide'],
  ],
  [['Home', 'Menu', 'MyReservationsScreen'], ['Home']],
  [
    ['RequestRide', 'MyReservationsScreen', 'PassengerInboxThreadScreen'],
    ['RequestRide', 'PassengerInboxThreadScreen'],
  ],
])('from %j, the way home leaves %j', async (before, after) => {
  let reservations: Reservations | undefined;
  await drawRoute('MyReservationsScreen', (props) => {
    reservations = props;
    return null;
  });
  const routes = before.map((name) => ({ name, params: { startReservation: true } }));
  await act(async () => passengerNavigationRef.reset({ index: routes.length - 1, routes } as never));
  await settleNavigator();
  const [bottom] = passengerNavigationRef.getRootState()?.routes ?? [];
  act(() => replaceScreen(reservations as Reservations, 'RequestRide', { passengerId: '7' }));
  await settleNavigator();

  const left = passengerNavigationRef.getRootState()?.routes ?? [];
  expect(left.map(({ name }) => name)).toEqual(after);
  expect(left[0]?.key).toBe(bottom?.key);
  expect(left[after.findIndex((name) => name !== 'Menu')]?.params).toMatchObject({ passengerId: '7' });
});
