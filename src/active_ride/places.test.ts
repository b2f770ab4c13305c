/*
 * Checks that pickup and dropoff are judged separately when they come from the ride record.
 */
import { dropoffPoint, pickupPoint } from './places';
import type { RideState } from './ride_state';

test('an end of the ride that is not on earth is none, and the other stays', () => {
  // Latitude 97.3 lies beyond 90, while the text '0' is read as a number and 0, 0 is a valid
  // place.
  const rideRecord = { from_lat: 97.3, from_lon: 28.5, to_lat: '0', to_lon: 0 };
  const state = { rideRecord, storedContinuityPackage: null } as unknown as RideState;
  expect([pickupPoint(state), dropoffPoint(state)]).toEqual([null, { lat: 0, lon: 0 }]);
});
