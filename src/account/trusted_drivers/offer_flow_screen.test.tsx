/*
 * Renders the flow screen for a ride held for trusted drivers and presses its buttons as a
 * passenger would. A refused request puts an error above the drivers and moves their cards; a
 * press straight after that must leave the ride alone, while the same press made later ends it.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { act, screen, userEvent, waitFor } from '@testing-library/react-native';
import { isOver } from '../../../local_service/rides/ride';
import { holdForTrusted } from '../../../local_service/trusted_drivers/trusted_dispatch';
import { paidRidesBench } from '../../test_kit/paid_rides';
import { drawRoute } from '../../test_kit/render';
import { TrustedDriverFlowScreen } from './offer_flow_screen';

const bench = paidRidesBench();
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));

test('who presses again as a driver can’t be asked doesn’t give up the ride for the next driver', async () => {
  bench.operate('add_ride');
  const ride = bench.newest();
  ride.search = null;
  holdForTrusted(bench.world(), ride);
  const params = { preRideId: ride.id, passengerId: '', vehicleClass: 'ECONOMY' };
  await drawRoute('TrustedDriverFlowScreen', TrustedDriverFlowScreen, params);
  await screen.findByRole('button', { name: 'SCHEDULE Farrukh Nazarov' });
  await act(() => sleep(800));
  bench.meet({ match: 'POST /api/passengers/pre-rides/*/trusted-driver-offers', refuse: { status: 503 } });
  await press('REQUEST Samira Odinaeva');
  await screen.findByText(/^Trusted Driver is temporarily unavailable/);
  await press('SCHEDULE Farrukh Nazarov');
  await act(() => sleep(800));
  // The wait before this gives a cancellation time to take effect, so a ride still open means that
  // the first press did nothing.
  expect(isOver(ride)).toBe(false);
  await press('SCHEDULE Farrukh Nazarov');
  await waitFor(() => expect(isOver(ride)).toBe(true));
  screen.unmount();
});
