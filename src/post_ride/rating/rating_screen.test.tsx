import { act, fireEvent, screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import type { PassengerScreenProps } from '../../navigation/routes';
import { splash } from '../../platform/splash';
import { passengerPaymentMethodsAPI } from '../../ride_request/payment/payment_methods_api';
import { drawRoute } from '../../test_kit/render';
import { keepSplash, useSplashEnd } from '../../toolkit/screen/splash_cover';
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

test('who was pressing something as the ride ended gives no stars', async () => {
  jest.spyOn(ridesAPI, 'getRide').mockResolvedValue(RIDE);
  await drawRoute('PassengerRatingScreen', PassengerRatingScreen, { rideId: 'ride', initialRideSnapshot: RIDE });
  const submit = () => StyleSheet.flatten(screen.getByRole('button', { name: 'Submit rating' }).props.style);
  expect(submit()).toHaveProperty('pointerEvents', 'none');
  await pass(700);
  expect(submit()).not.toHaveProperty('pointerEvents');
  screen.unmount();
});

function FirstPage(props: PassengerScreenProps<'PassengerRatingScreen'>) {
  useSplashEnd();
  return <PassengerRatingScreen {...props} />;
}

test('a start into a ride that is to be paid by transfer shows the page once it knows the transfer', async () => {
  const ride = { ...RIDE, payment_method: 'phone_transfer', country_code: 'US', passenger_id: 'rider' };
  jest.spyOn(ridesAPI, 'getRide').mockResolvedValue(ride);
  const hide = jest.spyOn(splash, 'hide');
  const answerAfter = (ms: number) => new Promise<never>((_, fail) => setTimeout(() => fail(new Error('down')), ms));
  jest.spyOn(passengerPaymentMethodsAPI, 'getRidePaymentState').mockImplementation(() => answerAfter(200));
  keepSplash();
  await drawRoute('PassengerRatingScreen', FirstPage, { rideId: 'ride', initialRideSnapshot: ride });
  await pass(100);
  expect(hide).not.toHaveBeenCalled();
  await pass(200);
  await pass(1);
  expect(hide).toHaveBeenCalledTimes(1);
  screen.unmount();
});
