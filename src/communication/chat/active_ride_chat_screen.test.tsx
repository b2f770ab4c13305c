/*
 * Draws the whole chat screen through the navigator, with faked sockets and a mocked message list,
 * and checks what the passenger sees. The tests cover how much is drawn for a long chat, whose
 * name stands where after a change of driver, and a call started by a route parameter. Timers are
 * fake throughout, and mocks are undone after each test.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { setAccessToken } from '../../core_api/core_client';
import { rideMessagesAPI } from '../../core_api/endpoints/ride_messages_api';
import * as languagePreference from '../../localisation/language_preference';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { drawRoute } from '../../test_kit/render';
import { fakeSockets } from '../../test_kit/sockets';
import { ActiveRideChatScreen } from './active_ride_chat_screen';
import { useRideDriverStore } from './ride_driver_store';

jest.mock('@expo/vector-icons/MaterialIcons', () => () => null);

beforeEach(() => {
  jest.useFakeTimers();
  setAccessToken('token');
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('a chat of 1,000 messages draws only its newest rows, and typing only the composer', async () => {
  fakeSockets();
  const messages = Array.from({ length: 1000 }, (_, at) => ({
    id: at + 1,
    sender_role: 'driver',
    body: `Line ${at + 1}`,
    created_at: new Date(at * 1000).toISOString(),
  }));
  jest.spyOn(rideMessagesAPI, 'list').mockResolvedValue({ messages });
  await drawRoute('ActiveRideChatScreen', ActiveRideChatScreen, { rideId: 'ride' });
  expect(screen.getByText('Line 1000')).toBeTruthy();
  expect(screen.getAllByText(/^Line/)).toHaveLength(12);

  // Every part of the screen reads its texts when it is drawn.
  const drawings = jest.spyOn(languagePreference, 'useLanguagePreference');
  fireEvent.changeText(screen.getByLabelText('Type a message'), 'H');
  // One reading means that the composer alone was drawn again, not the list, the header or the
  // quick replies.
  expect(drawings).toHaveBeenCalledTimes(1);
});

test("the next driver's name stands over the chat, and not on what the one before wrote", async () => {
  fakeSockets();
  const from = { sender_role: 'driver' };
  const messages = [
    { ...from, id: 'm1', body: 'Two minutes', created_at: '2026-05-05T10:00:00Z' },
    { ...from, id: 'm2', body: 'I take over', created_at: '2026-05-05T10:10:00Z' },
  ];
  jest.spyOn(rideMessagesAPI, 'list').mockResolvedValue({ messages });
  await drawRoute('ActiveRideChatScreen', ActiveRideChatScreen, { rideId: 'ride', title: 'Messages · Marco' });
  expect(screen.getByRole('heading')).toHaveTextContent('Marco & You');

  // Accepted at 10:05, between the two messages: the one of 10:00 is from the driver before, the
  // one of 10:10 from Zoe.
  const driver = { rideId: 'ride', name: 'Zoe', acceptedAt: '2026-05-05T10:05:00.000Z' };
  await act(async () => useRideDriverStore.setState({ driver }));
  expect(screen.getByRole('heading')).toHaveTextContent('Zoe & You');
  // The newest row comes first, so Zoe's label precedes the one without a name.
  expect(screen.getAllByText(/Driver$/).map(({ props }) => props.children)).toEqual(['Zoe · Driver', 'Driver']);
  // A driver of another ride doesn't count, and the name falls back to the one in the title.
  await act(async () => useRideDriverStore.setState({ driver: { ...driver, rideId: 'another' } }));
  expect(screen.getByRole('heading')).toHaveTextContent('Marco & You');
});

test('rings the driver once when asked to, and forgets that it was asked', async () => {
  const sockets = fakeSockets();
  jest.spyOn(rideMessagesAPI, 'list').mockResolvedValue({ messages: [] });
  await drawRoute('ActiveRideChatScreen', ActiveRideChatScreen, { rideId: 'ride', autoStartCall: true });
  const calls = sockets.find(({ url }) => url.endsWith('/api/rides/ride/call/ws'));
  await act(async () => calls?.open());
  expect(screen.getByText('Calling...')).toBeTruthy();
  expect(passengerNavigationRef.getCurrentRoute()?.params).toMatchObject({ autoStartCall: false });

  await act(async () => fireEvent.press(screen.getByText('Cancel')));
  // The array must match in length as well, so a second invitation would fail the test.
  expect(calls?.sent).toMatchObject([{ type: 'call.invite' }, { type: 'call.cancel' }]);
});
