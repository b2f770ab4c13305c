/*
 * Takes the passenger socket through a first sign-in, a second one and a sign-out, with fake
 * sockets that record their address and whether they were closed.
 */
import { waitFor } from '@testing-library/react-native';
import { setAccessToken } from '../../core_api/core_client';
import { fakeSockets } from '../../test_kit/sockets';
import { runPassengerSocket } from './passenger_socket';

test('the channel changes to whoever signs in, and nothing of the earlier passenger is heard any more', async () => {
  const sockets = fakeSockets();
  const heard: string[] = [];
  const onSignedOut = jest.fn();
  // The token is set before the start, so this sign-in causes no reconnect of its own.
  setAccessToken('first');
  const end = runPassengerSocket(({ rideId }) => heard.push(rideId), onSignedOut);
  await waitFor(() => expect(sockets).toHaveLength(1));
  sockets[0]?.hear({ type: 'ride.status', ride_id: 'r1', status: 'accepted' });

  setAccessToken('second');
  await waitFor(() => expect(sockets).toHaveLength(2));
  // The first socket is already given up, so r2 must not be heard. The next message carries its
  // fields inside `payload`, and r3 must still arrive.
  sockets[0]?.hear({ type: 'ride.status', ride_id: 'r2', status: 'accepted' });
  sockets[1]?.hear({ type: 'ride.status', payload: { ride_id: 'r3', status: 'accepted' } });
  expect(heard).toEqual(['r1', 'r3']);
  expect(sockets.map(({ url, isClosed }) => [url.split('token=')[1], isClosed])).toEqual([
    ['first', true],
    ['second', false],
  ]);

  // Checked without waiting: the sign-out must close the socket at once.
  setAccessToken(null);
  expect([onSignedOut.mock.calls.length, sockets[1]?.isClosed]).toEqual([1, true]);
  // Also cancels the reconnect that the sign-out has scheduled.
  end();
});
