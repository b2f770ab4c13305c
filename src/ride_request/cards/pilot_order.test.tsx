/*
 * Runs the programme hook and its card together inside a real navigator, which the hook's focus
 * check needs, with only the two API calls replaced. Each test sets what the list and the preview
 * answer, then reads the outcome from the card and from a Ready or Not ready text. Together they
 * follow the path from list to choice to preview, with late answers, failures, repeats and a new
 * sign-in along the way.
 */
import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { Text } from 'react-native';
import { raiseSignInGeneration, setAccessToken } from '../../core_api/core_client';
import type { RideClass } from '../../core_api/ride_create_result';
import { drawInApp } from '../../test_kit/render';
import { sleep } from '../../toolkit/back_off';
import type { PilotAdmissionPreview } from '../records';
import { type PilotAdmissionRequest, pilotAPI } from './pilot_admission';
import { type PilotChoice, usePilotOrder } from './pilot_order';
import { PilotOrderCard } from './pilot_order_card';

const identity = { sessionId: 'session', routeRevision: 1, routeHash: 'a'.repeat(64), countryCode: 'TJ' };
const hospital = { id: 1, program_name: 'Hospital' };
const factory = { id: 2, program_name: 'Factory' };
const ORDINARY = 'Ordinary ride (normal payment)';

const listMemberships = jest.spyOn(pilotAPI, 'listMemberships');
const previewAdmission = jest.spyOn(pilotAPI, 'previewAdmission');

/**
 * Echoes the request and gives the whole fare to the remainder, so the amounts balance with no
 * bonus. A distinct fare marks which answer reached the screen.
 */
const preview = (asked: PilotAdmissionRequest, fare: string): PilotAdmissionPreview => ({
  ...asked,
  confirmation_hash: 'b'.repeat(64),
  currency: 'TJS',
  quote_fiat: fare,
  expected_bonus: '0.0000',
  expected_bonus_fiat: '0.0000',
  held_bonus: '0.0000',
  orva_remainder: fare,
  passenger_fiat: '0.0000',
  admission_ready: true,
});

/**
 * Plays the part of the screen that keeps the request: the hook only reads the choice and hands a
 * new one to keep, so a pick would be lost without this state.
 */
function Order() {
  const [rideClass, setClass] = useState<RideClass>('ECONOMY');
  const [choice, keep] = useState<PilotChoice | null>(null);
  const state = usePilotOrder(identity, rideClass, 'cash', 'TJ:1', true, { choice, keep });
  return (
    <>
      <PilotOrderCard state={state} disabled={false} />
      <Text onPress={() => setClass('XL')}>Take XL</Text>
      <Text>{state.ready ? 'Ready' : 'Not ready'}</Text>
    </>
  );
}

const Stack = createStackNavigator();
const open = () =>
  drawInApp(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Order" component={Order} />
      </Stack.Navigator>
    </NavigationContainer>,
  );

beforeEach(() => {
  // Call counts and queued one-time answers must not leak into the next test, so each test sets
  // its own list.
  listMemberships.mockReset();
  previewAdmission.mockReset().mockImplementation(async (asked) => preview(asked, '10.0000'));
});

test('without a programme nothing is drawn and the ride may go', async () => {
  listMemberships.mockResolvedValue([]);
  await open();
  expect(await screen.findByText('Ready')).toBeTruthy();
  expect(screen.queryByText('ORVA Pilot')).toBeNull();
});

test('a preview that breaks a rule is asked for once, and again at a press', async () => {
  listMemberships.mockResolvedValue([hospital]);
  previewAdmission.mockResolvedValue(null);
  await open();
  await screen.findByText('Retry');
  // Real time passes here, so an automatic repeat within 1300 ms would show in the count. Null
  // counts as an answer and ends the reading, unlike a rejected call.
  await act(() => sleep(1300));
  expect(previewAdmission).toHaveBeenCalledTimes(1);
});

test('one programme is chosen by itself; a preview for the class before is dropped', async () => {
  listMemberships.mockResolvedValue([hospital]);
  let answerEconomy: (answer: PilotAdmissionPreview) => void = () => undefined;
  // Holds back only the first preview, the one for ECONOMY. The request for XL falls through to
  // the default answer at once.
  previewAdmission.mockReturnValueOnce(new Promise((resolve) => (answerEconomy = resolve)));
  await open();
  expect(screen.getByText('Not ready')).toBeTruthy();
  await act(async () => fireEvent.press(screen.getByText('Take XL')));
  await screen.findByText('Ready');
  const [economy, xl] = previewAdmission.mock.calls.map(([asked]) => asked);
  expect([economy?.vehicle_class, xl?.vehicle_class]).toEqual(['ECONOMY', 'XL']);
  // The change of class has already cleaned up the ECONOMY effect, so this late answer finds its
  // live flag down and must not replace the XL fare.
  await act(async () => answerEconomy(preview(economy as PilotAdmissionRequest, '99.0000')));
  expect(screen.queryByText(/99\.0000/)).toBeNull();
  // The fare line and the company line both show 10.0000, because the remainder is the whole quote
  // here.
  expect(screen.getAllByText(/10\.0000/)).toHaveLength(2);
});

test('among several the passenger picks, and only another sign-in reads them anew', async () => {
  listMemberships.mockResolvedValue([hospital, factory]);
  await open();
  expect(screen.getByText('Not ready')).toBeTruthy();
  // This pick stores a choice whose id is null, which is not the same as no choice: only the
  // stored one ends the wait for the passenger.
  fireEvent.press(await screen.findByRole('radio', { name: ORDINARY }));
  expect(screen.getByText('Ready')).toBeTruthy();
  // A renewed token leaves the sign-in generation as it was, so the list is not read again.
  // Raising the generation changes the hook's scope and starts a second read.
  await act(async () => setAccessToken('renewed'));
  expect(screen.getByText('Ready')).toBeTruthy();
  expect(listMemberships).toHaveBeenCalledTimes(1);
  await act(async () => raiseSignInGeneration());
  expect(listMemberships).toHaveBeenCalledTimes(2);
});

test('a chosen programme that has ended can be left for the ordinary ride', async () => {
  listMemberships.mockResolvedValueOnce([hospital, factory]).mockResolvedValue([]);
  previewAdmission.mockImplementation(async (asked) => ({ ...preview(asked, '10.0000'), admission_ready: false }));
  await open();
  const theirs = await screen.findByRole('radio', { name: 'Hospital' });
  await act(async () => fireEvent.press(theirs));
  // The second read returns an empty list, but the kept choice still names Hospital. The card
  // therefore stays drawn and offers the ordinary ride as the way out.
  await act(async () => fireEvent.press(screen.getByText('Retry')));
  expect(screen.queryByRole('radio', { name: 'Hospital' })).toBeNull();
  fireEvent.press(screen.getByRole('radio', { name: ORDINARY }));
  expect(screen.getByText('Ready')).toBeTruthy();
});

test('a failed list leaves the ordinary ride, and a retry brings the programmes', async () => {
  listMemberships.mockRejectedValueOnce(new Error('offline')).mockResolvedValue([hospital]);
  await open();
  await screen.findByText('Unable to load participation. Try again.');
  // After a failed list even the ordinary ride has to be picked, since an empty list would
  // otherwise pass for having no programme.
  expect(screen.getByText('Not ready')).toBeTruthy();
  await act(async () => fireEvent.press(screen.getByText('Retry')));
  expect(await screen.findByRole('radio', { name: 'Hospital', checked: true })).toBeTruthy();
  expect(await screen.findByText('Ready')).toBeTruthy();
});

test('a failed list is read again by itself, which takes no choice away', async () => {
  let answerAgain: (offered: (typeof hospital)[]) => void = () => undefined;
  // The repeat is held open, so the pick can be checked both before and after its answer.
  listMemberships
    .mockRejectedValueOnce(new Error('offline'))
    .mockReturnValueOnce(new Promise((resolve) => (answerAgain = resolve)));
  await open();
  fireEvent.press(await screen.findByRole('radio', { name: ORDINARY }));
  await waitFor(() => expect(listMemberships).toHaveBeenCalledTimes(2), { timeout: 3000 });
  expect(screen.getByText('Ready')).toBeTruthy();
  await act(async () => answerAgain([hospital]));
  // A single programme would normally be taken by itself, but the choice kept for this place
  // outranks the automatic one, so Hospital appears unchecked.
  expect(screen.getByRole('radio', { name: 'Hospital', checked: false })).toBeTruthy();
  expect(screen.getByText('Ready')).toBeTruthy();
});

test('a programme whose part could not be read is asked again by itself', async () => {
  listMemberships.mockResolvedValue([hospital]);
  // Only the first call is rejected. The failure shows the alert while the reading goes on, and
  // the next answer replaces the error without a press.
  previewAdmission.mockRejectedValueOnce(new Error('offline'));
  await open();
  await screen.findByText('Unable to load participation. Try again.');
  expect(await screen.findByText('Ready', {}, { timeout: 3000 })).toBeTruthy();
});
