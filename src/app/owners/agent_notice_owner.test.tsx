/*
 * Checks when a notice leaves the screen and when it may come back, with the real navigation state
 * and a faked inbox. The inbox answers with the same unread thread throughout, so a missing notice
 * is the owner's decision and not a lack of messages.
 */
import { act, screen } from '@testing-library/react-native';
import * as coreClient from '../../core_api/core_client';
import { communicationAPI } from '../../core_api/endpoints/communication_api';
import { resetPassengerStack } from '../../navigation/passenger_navigation';
import { phone } from '../../test_kit/phone';
import { drawInApp, drawRoute } from '../../test_kit/render';
import { PassengerAgentNotice } from './agent_notice_owner';
import { openThreadScreen } from './thread_screen';

beforeEach(() => {
  jest.spyOn(coreClient, 'initializeAuth').mockResolvedValue('token');
  // The tests search for the 12 in this body, and 't' is the thread that the notice belongs to.
  const last_message = { id: '1', body: 'Finance Agent: +12 Bonus was added.', sender_role: 'agent' };
  const threads = [{ id: 't', subject: 'Finance Agent - Referral Bonus', unread_count: 1, last_message }];
  jest.spyOn(communicationAPI, 'getInbox').mockResolvedValue({ threads } as never);
});

test('a notice goes with the person to whom it was written', async () => {
  await drawRoute('Menu', () => <PassengerAgentNotice enabled />);
  await screen.findByText(/12/);
  // Nothing is polled here: the change of sign-in alone must take the notice down.
  await act(async () => coreClient.raiseSignInGeneration());
  expect(screen.queryByText(/12/)).toBeNull();
});

test('a notice makes way for its own message, as when a tapped push opens that', async () => {
  await drawRoute('Menu', () => null);
  await drawInApp(<PassengerAgentNotice enabled />);
  await screen.findByText(/12/);
  // Another thread leaves the notice standing; only its own thread, opened next, counts as reading
  // it.
  await act(async () => openThreadScreen('another'));
  expect(screen.getByText(/12/)).toBeVisible();
  await act(async () => openThreadScreen('t'));
  expect(screen.queryByText(/12/)).toBeNull();
});

test('a notice makes way for a ride and its payment, and comes again after them', async () => {
  await drawRoute('Menu', () => null);
  await drawInApp(<PassengerAgentNotice enabled />);
  // Coming to the foreground makes the owner poll at once, which spares the test the wait for the
  // 20 second timer.
  const reopen = () =>
    act(async () => {
      phone.background();
      phone.foreground();
    });
  await screen.findByText(/12/);
  await act(async () => resetPassengerStack({ name: 'ActiveRide', params: { rideId: '7' } }));
  expect(screen.queryByText(/12/)).toBeNull();
  // The fresh poll must not bring the notice back while the ride is on screen.
  await reopen();
  expect(screen.queryByText(/12/)).toBeNull();
  // The driver waits for the money.
  await act(async () => resetPassengerStack({ name: 'PassengerRatingScreen', params: { rideId: '7' } }));
  await reopen();
  expect(screen.queryByText(/12/)).toBeNull();

  // The ride hid the notice without marking it as dismissed, so the next poll finds it again.
  await act(async () => resetPassengerStack({ name: 'Menu' }));
  await reopen();
  await screen.findByText(/12/);
});
