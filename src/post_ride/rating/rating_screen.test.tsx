import { act, fireEvent, screen } from '@testing-library/react-native';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { drawRoute } from '../../test_kit/render';
import { PassengerRatingScreen } from './rating_screen';

const RIDE = { id: 'ride', status: 'completed', payment_method: 'card' };

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

test('a receipt that was opened while the rating was on its way is not taken from its reader', async () => {
  jest.spyOn(ridesAPI, 'getRide').mockResolvedValue(RIDE);
  let answer = (_reply: object) => {};
  jest.spyOn(ridesAPI, 'rateRide').mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await drawRoute('PassengerRatingScreen', PassengerRatingScreen, { rideId: 'ride', initialRideSnapshot: RIDE });
  fireEvent.press(screen.getByRole('button', { name: 'Submit rating' }));
  fireEvent.press(screen.getByRole('button', { name: 'View receipt' }));
  answer({});
  await pass(60_000);
  expect(passengerNavigationRef.getCurrentRoute()?.name).toBe('PassengerReceiptScreen');

  act(() => passengerNavigationRef.goBack());
  await pass(4900);
  expect(passengerNavigationRef.getCurrentRoute()?.name).toBe('PassengerRatingScreen');
  await pass(1000);
  expect(passengerNavigationRef.getCurrentRoute()?.name).toBe('Home');
  screen.unmount();
});
