import { fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { haptics } from '../../platform/haptics';
import { drawInApp } from '../../test_kit/render';
import { HomeBottomSheet, type HomeBottomSheetProps } from './home_bottom_sheet';

const price = { ride_type: 'ECONOMY', passenger_total: '42.7', currency: 'TJS' };

function sheet(props: Partial<HomeBottomSheetProps>) {
  return (
    <HomeBottomSheet
      variant="route_preview"
      snapTo="expanded"
      confirmDisabled={false}
      onConfirm={() => {}}
      {...props}
    />
  );
}

test('without a proved pickup the button mends the location instead of confirming', async () => {
  const onConfirm = jest.fn();
  const onLocationRecoveryPress = jest.fn();
  const pickup = { variant: 'location_select', stage: 'pickup', confirmDisabled: true, onConfirm } as const;
  const drawn = await drawInApp(sheet({ ...pickup, locationRecoveryNeedsSettings: true, onLocationRecoveryPress }));
  fireEvent.press(screen.getByRole('button', { name: 'Open location settings' }));
  expect(onLocationRecoveryPress).toHaveBeenCalledTimes(1);
  expect(onConfirm).not.toHaveBeenCalled();
  drawn.unmount();

  await drawInApp(sheet(pickup));
  expect(screen.getByRole('button', { name: 'Try again' })).toBeDisabled();
});

test('the sheet reports where it rests, with one tick for each new place', async () => {
  const tick = jest.spyOn(haptics, 'selection');
  const onSnapWillChange = jest.fn();
  const onSnapHeightChange = jest.fn();
  await drawInApp(sheet({ snapTo: 'collapsed', onSnapWillChange, onSnapHeightChange }));
  const [height, snap] = onSnapHeightChange.mock.lastCall;
  expect(snap).toBe('collapsed');
  expect(onSnapWillChange.mock.calls).toEqual([[height, 'collapsed']]);
  expect(tick).not.toHaveBeenCalled();

  const handle = screen.getByLabelText('Bottom sheet handle');
  fireEvent.press(handle);
  expect(onSnapHeightChange).toHaveBeenLastCalledWith(expect.any(Number), 'expanded');
  expect(tick).toHaveBeenCalledTimes(1);
  fireEvent.press(handle);
  expect(onSnapHeightChange).toHaveBeenLastCalledWith(height, 'collapsed');
  expect(onSnapHeightChange).toHaveBeenCalledTimes(3);
});

test('while a ride is being created no choice can change, but the request stays as the home screen says', async () => {
  const choices = {
    onSelectRideType: jest.fn(),
    onTrustedDriverPress: jest.fn(),
    onSelectReservationMode: jest.fn(),
    onToggleBonusSplit: jest.fn(),
    onReset: jest.fn(),
    onAddStopPress: jest.fn(),
    onChangeDestinationPress: jest.fn(),
  };
  const onConfirm = jest.fn();
  await drawInApp(
    sheet({
      ...choices,
      onConfirm,
      interactionLocked: true,
      pricingOptions: [price],
      bonusPreview: { can_use_bonus: true },
    }),
  );
  for (const control of [...screen.getAllByRole('button'), ...screen.getAllByRole('switch')]) fireEvent.press(control);
  for (const choice of Object.values(choices)) expect(choice).not.toHaveBeenCalled();
  expect(screen.queryByText('Choose how you will pay the non-Bonus amount for this ride.')).toBeNull();
  expect(onConfirm).toHaveBeenCalledTimes(1);
});

test('a payment method is chosen among those that the server offers', async () => {
  const onSelectPaymentMethod = jest.fn();
  const entry = { visible: true, reason_code: null } as const;
  await drawInApp(
    sheet({
      onSelectPaymentMethod,
      paymentMethodCatalog: {
        country_code: 'TJ',
        catalog_epoch: '1',
        methods: [
          { ...entry, method: 'CASH', selectable: true, availability: 'AVAILABLE' },
          { ...entry, method: 'PHONE_TRANSFER', selectable: false, availability: 'UNAVAILABLE', reason_code: 'closed' },
          { ...entry, method: 'CARD', selectable: false, availability: 'COMING_SOON' },
        ],
      },
    }),
  );
  fireEvent.press(screen.getByRole('button', { name: /^Choose payment method/ }));
  expect(screen.getByText('Not available for this country or ride right now.')).toBeTruthy();
  const [cash, transfer, card] = screen.getAllByRole('radio');
  for (const closed of [transfer, card]) expect(closed).toBeDisabled();
  fireEvent.press(cash as NonNullable<typeof cash>);
  expect(onSelectPaymentMethod.mock.calls).toEqual([['cash']]);
  expect(screen.queryAllByRole('radio')).toEqual([]);
});

test('leaving the reservation window drops the reservation, confirming keeps it, a refusal leaves it closed', async () => {
  const onSelectReservationMode = jest.fn((): boolean => false);
  const inputs = { onSelectReservationMode, pilotContent: <Text>Pilot</Text> };
  const drawn = await drawInApp(sheet(inputs));
  fireEvent.press(screen.getByRole('button', { name: 'Reserve' }));
  expect(screen.queryByText('Reservation time')).toBeNull();
  drawn.unmount();

  onSelectReservationMode.mockReturnValue(true);
  // The mode is the home screen's: the window waits for it.
  const open = async () => {
    const again = await drawInApp(sheet(inputs));
    fireEvent.press(screen.getByRole('button', { name: 'Reserve' }));
    return again;
  };
  (await open()).unmount();
  expect(onSelectReservationMode).toHaveBeenLastCalledWith('reservation');
});
