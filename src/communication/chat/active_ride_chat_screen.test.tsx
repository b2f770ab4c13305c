import { act, fireEvent, screen } from '@testing-library/react-native';
import { setAccessToken } from '../../core_api/core_client';
import { rideMessagesAPI } from '../../core_api/endpoints/ride_messages_api';
import * as languagePreference from '../../localisation/language_preference';
import { passengerNavigationRef } from '../../navigation/passenger_navigation';
import { drawRoute } from '../../test_kit/render';
import { fakeSockets } from '../../test_kit/sockets';
import { ActiveRideChatScreen } from './active_ride_chat_screen';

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
  expect(drawings).toHaveBeenCalledTimes(1);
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
  expect(calls?.sent).toMatchObject([{ type: 'call.invite' }, { type: 'call.cancel' }]);
});
