/*
 * Puts a screen that throws on demand inside the guard and walks both ways out of the failure:
 * trying again and going home.
 */
import { screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { PassengerScreenProps } from '../navigation/routes';
import { drawRoute } from '../test_kit/render';
import { press } from '../test_kit/shop_page';
import { ScreenGuard } from './screen_guard';

/**
 * Read at each draw, so the test can mend or break the screen between two presses without new
 * props.
 */
let isBroken = true;
function Receipt() {
  if (isBroken) throw new Error('no figure');
  return <Text>Receipt</Text>;
}
const Guarded = (place: PassengerScreenProps<'PassengerReceiptScreen'>) => (
  <ScreenGuard place={place}>
    <Receipt />
  </ScreenGuard>
);

test('a screen that fails to draw offers to try again and the way home', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await drawRoute('PassengerReceiptScreen', Guarded, { rideId: '7' });
  // The screen is still broken here: the retry throws again and the button has to come back for
  // the next press.
  await press('Try again');
  isBroken = false;
  await press('Try again');
  expect(screen.getByText('Receipt')).toBeOnTheScreen();

  // Broken again before the second mount, so that this one also starts at the failure card.
  isBroken = true;
  screen.unmount();
  await drawRoute('PassengerReceiptScreen', Guarded, { rideId: '7' });
  await press('Continue to Home');
  expect(screen.queryByText('Try again')).toBeNull();
});
