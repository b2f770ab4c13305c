import { setTimeout as sleep } from 'node:timers/promises';
import { act, fireEvent, screen, userEvent } from '@testing-library/react-native';
import { useState } from 'react';
import { Dimensions } from 'react-native';
import { createStore, useStore } from 'zustand';
import { haptics } from '../../platform/haptics';
import { drawInApp } from '../../test_kit/render';
import type { ReservationMode } from '../records';
import { HomeBottomSheet, type HomeBottomSheetProps } from './home_bottom_sheet';
import { computeSnapHeights } from './sheet_geometry';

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

test('a point that is being confirmed is not confirmed twice', async () => {
  const onConfirm = jest.fn();
  await drawInApp(sheet({ variant: 'location_select', stage: 'destination', confirmBusy: true, onConfirm }));
  fireEvent.press(screen.getByRole('button', { name: 'Confirm Drop-off', busy: true }));
  expect(onConfirm).not.toHaveBeenCalled();
});

function Stages({ onConfirm }: { onConfirm: () => void }) {
  const [stage, setStage] = useState<'pickup' | 'destination'>('pickup');
  return sheet({
    variant: 'location_select',
    stage,
    onConfirm: stage === 'pickup' ? () => setStage('destination') : onConfirm,
  });
}

test('the second tap of a double tap does not press the next stage’s button', async () => {
  const onConfirm = jest.fn();
  await drawInApp(<Stages onConfirm={onConfirm} />);
  jest.useFakeTimers();
  fireEvent.press(screen.getByRole('button', { name: 'Confirm pickup location' }));
  const next = () => screen.getByRole('button', { name: 'Confirm Drop-off' });
  fireEvent.press(next());
  expect(onConfirm).not.toHaveBeenCalled();
  act(() => jest.advanceTimersByTime(400));
  fireEvent.press(next());
  expect(onConfirm).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});

const location = createStore(() => ({ confirmDisabled: true }));

function LocatedPickup({ onConfirm }: { onConfirm: () => void }) {
  return sheet({ variant: 'location_select', stage: 'pickup', onConfirm, ...useStore(location) });
}

test('a press on “Try again” does not confirm the pickup that is found under the finger', async () => {
  const onConfirm = jest.fn();
  const buttonNow = () => screen.getByRole('button', { name: /^(Try again|Confirm pickup location)$/ });
  const finger = { nativeEvent: {}, currentTarget: { measure: () => {} }, persist: () => {} };
  await drawInApp(<LocatedPickup onConfirm={onConfirm} />);
  jest.useFakeTimers();
  act(() => buttonNow().props.onResponderGrant(finger));
  act(() => location.setState({ confirmDisabled: false }));
  act(() => buttonNow().props.onResponderRelease(finger));
  fireEvent.press(buttonNow());
  expect(onConfirm).not.toHaveBeenCalled();
  act(() => jest.advanceTimersByTime(400));
  fireEvent.press(buttonNow());
  expect(onConfirm).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});

const quote = createStore(() => ({ confirmDisabled: true, pricingLoading: true }));

function AwaitedPrice({ onConfirm }: { onConfirm: () => void }) {
  return sheet({ onConfirm, ...useStore(quote) });
}

test('who presses “Request” while the price loads doesn’t order as it comes', async () => {
  const onConfirm = jest.fn();
  await drawInApp(<AwaitedPrice onConfirm={onConfirm} />);
  const press = () => userEvent.press(screen.getByRole('button', { name: 'Request' }));
  await press();
  act(() => quote.setState({ confirmDisabled: false, pricingLoading: false }));
  await press();
  expect(onConfirm).not.toHaveBeenCalled();
  await act(() => sleep(800));
  await press();
  expect(onConfirm).toHaveBeenCalledTimes(1);
});

function MapThenPreview({ onReset }: { onReset: () => void }) {
  const [isPreview, setPreview] = useState(false);
  const onMap = { variant: 'location_select', stage: 'destination' } as const;
  return sheet({ ...(!isPreview && onMap), onConfirm: () => setPreview(true), onReset });
}

test('the second tap on the drop-off’s button does not press what the preview shows in its place', async () => {
  const onReset = jest.fn();
  await drawInApp(<MapThenPreview onReset={onReset} />);
  jest.useFakeTimers();
  fireEvent.press(screen.getByRole('button', { name: 'Confirm Drop-off' }));
  fireEvent.press(screen.getByRole('button', { name: 'Cancel' }));
  expect(onReset).not.toHaveBeenCalled();
  act(() => jest.advanceTimersByTime(400));
  fireEvent.press(screen.getByRole('button', { name: 'Cancel' }));
  expect(onReset).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});

/** The phone's animation driver tells where a spring has ended; its stand-in in tests doesn't. */
function drivenSprings() {
  const springs: (() => void)[] = [];
  const driver = jest.requireActual('react-native').NativeModules.NativeAnimatedModule;
  driver.startAnimatingNode.mockImplementation(
    (_id: number, _node: number, { toValue }: { toValue: number }, end: (at: object) => void) => {
      springs.push(() => end({ finished: true, value: toValue }));
    },
  );
  return () =>
    act(async () => {
      for (const rest of springs.splice(0)) rest();
    });
}

/** A preview from which the passenger goes to the map and comes back. */
function PreviewAndMap({ onSnapWillChange }: Pick<HomeBottomSheetProps, 'onSnapWillChange'>) {
  const [isOnMap, setOnMap] = useState(false);
  return sheet({
    ...(isOnMap && { variant: 'location_select', snapTo: 'collapsed', stage: 'destination' }),
    onAddStopPress: () => setOnMap(true),
    onEditPickup: () => setOnMap(false),
    onSnapWillChange,
  });
}

test('after a stop was placed on the map the handle still closes and opens the preview', async () => {
  const comeToRest = drivenSprings();
  const onSnapWillChange = jest.fn();
  await drawInApp(<PreviewAndMap onSnapWillChange={onSnapWillChange} />);
  await comeToRest();
  const handle = 'Bottom sheet handle';
  for (const control of ['Add stop', 'Edit pickup', handle, handle, handle]) {
    fireEvent.press(screen.getByLabelText(control));
    await comeToRest();
  }
  const snaps = onSnapWillChange.mock.calls.map(([, snap]) => snap);
  expect(snaps).toEqual(['expanded', 'collapsed', 'expanded', 'collapsed', 'expanded', 'collapsed']);
});

test('the sheet reports where it rests, with one tick for each new place', async () => {
  const comeToRest = drivenSprings();
  const tick = jest.spyOn(haptics, 'selection');
  const onSnapWillChange = jest.fn();
  const onSnapHeightChange = jest.fn();
  await drawInApp(sheet({ snapTo: 'collapsed', onSnapWillChange, onSnapHeightChange }));
  await comeToRest();
  expect(tick).not.toHaveBeenCalled();

  for (const _ of ['opens', 'closes']) {
    fireEvent.press(screen.getByLabelText('Bottom sheet handle'));
    await comeToRest();
  }
  const { collapsed, expanded } = computeSnapHeights(Dimensions.get('window').height);
  const places = [
    [collapsed, 'collapsed'],
    [expanded, 'expanded'],
    [collapsed, 'collapsed'],
  ];
  expect(onSnapWillChange.mock.calls).toEqual(places);
  expect(onSnapHeightChange.mock.calls).toEqual(places);
  expect(tick).toHaveBeenCalledTimes(2);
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
  const [cash, transfer, card] = screen.getAllByRole('radio').slice(-3);
  for (const closed of [transfer, card]) expect(closed).toBeDisabled();
  fireEvent.press(cash as NonNullable<typeof cash>);
  expect(onSelectPaymentMethod.mock.calls).toEqual([['cash']]);
  expect(screen.queryByText('Not available for this country or ride right now.')).toBeNull();
});

test('Bonus that cannot be used says why, and the passenger may go on without it', async () => {
  const [onToggleBonusSplit, onContinueWithoutBonus] = [jest.fn(), jest.fn()];
  const bonusPreview = { can_use_bonus: false, unavailable_reasons: ['insufficient_bonus'] };
  await drawInApp(sheet({ bonusPreview, onToggleBonusSplit, onContinueWithoutBonus }));
  fireEvent.press(screen.getByRole('button', { name: 'Continue without Bonus' }));
  expect(onContinueWithoutBonus).toHaveBeenCalledTimes(1);
  fireEvent.press(screen.getByRole('switch', { name: 'Use Bonus' }));
  expect(await screen.findByText('You do not have enough Bonus for this ride.')).toBeTruthy();
  expect(onToggleBonusSplit).not.toHaveBeenCalled();
});

function ReservingHome({ isAllowed }: { isAllowed: () => boolean }) {
  const [reservationMode, setMode] = useState<ReservationMode>('now');
  return sheet({ reservationMode, onSelectReservationMode: (mode) => isAllowed() && setMode(mode) });
}

test('leaving the reservation window drops the reservation, confirming keeps it, a refusal leaves it closed', async () => {
  const isAllowed = jest.fn(() => false);
  const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
  await drawInApp(<ReservingHome isAllowed={isAllowed} />);
  press('Reserve');
  expect(screen.queryByText('Reservation time')).toBeNull();

  isAllowed.mockReturnValue(true);
  press('Reserve');
  press('Close');
  expect(screen.queryByText('Reservation scheduled')).toBeNull();

  press('Reserve');
  press('Confirm');
  expect(screen.queryByText('Reservation time')).toBeNull();
  expect(screen.getByText('Reservation scheduled')).toBeTruthy();
});
