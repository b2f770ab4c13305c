/*
 * Runs `parsePassengerRidePush` over a table of payloads, each with a title, the data and what
 * must come out. An expected object is compared only in the fields it lists, and null means that
 * the push is refused.
 */
import { parsePassengerRidePush } from './passenger_push';

const id = '3f2b8c1e-5d4a-4b6c-9e7f-0a1b2c3d4e5f';

// The rows pin an asymmetry: a ride push without any role counts as the passenger's, whereas a
// message without a role is refused.
test.each([
  ['a ride push without a role', { type: ' RIDE_STATUS ', ride_id: id, status: ' ' }, { rideId: id, status: null }],
  ['a role in capitals', { type: 'ride_cancelled', ride_id: id, target_role: ' Passenger ' }, { rideId: id }],
  ['the second source of the role', { type: 'ride_status', ride_id: id, actor_role: 'driver' }, null],
  ['a ride number', { type: 'ride_status', ride_id: 4711 }, null],
  ['an unknown kind', { type: 'marketing', ride_id: id }, null],
  [
    'a message to the passenger',
    { type: 'pilot_admin_message', thread_id: id, target_role: 'passenger' },
    { threadId: id },
  ],
  ['a message that names nobody', { type: 'pilot_admin_message', thread_id: id }, null],
  ['no data', null, null],
])('a tapped push with %s', (_, data, expected) => {
  const push = parsePassengerRidePush({ data });
  if (expected) expect(push).toMatchObject(expected);
  else expect(push).toBeNull();
});
