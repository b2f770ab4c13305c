import { useCallback, useEffect } from 'react';
import { mayWorkLater } from '../../core_api/api_failure';
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import { type Ride, ridePlaces } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { reverseGeocode } from '../../map_clients/geocoding';
import { useServerRead } from '../../toolkit/screen/use_server_read';

/** Without its receipt the ride still leads to the payment. `failure` is there when another read may bring it. */
export async function readReceipt(rideId: string): Promise<{ ride: Ride; reply: unknown; failure?: unknown }> {
  const ride = await ridesAPI.getRide(rideId);
  try {
    return { ride, reply: await passengerBonusAPI.getRideReceipt(rideId) };
  } catch (failure) {
    return { ride, reply: null, ...(mayWorkLater(failure) && { failure }) };
  }
}

async function addressesOf(ride: Ride): Promise<string[]> {
  const { pickup, dropoff } = ridePlaces(ride);
  return Promise.all([
    pickup ?? reverseGeocode(ride.from_lat, ride.from_lon),
    dropoff ?? reverseGeocode(ride.to_lat, ride.to_lon),
  ]);
}

/** Pickup and destination; one that the ride doesn't name is looked up by its point. */
export function useAddresses(ride: Ride): readonly string[] {
  const { value, load } = useServerRead(useCallback(() => addressesOf(ride), [ride]));
  useEffect(() => void load(), [load]);
  return value ?? ['', ''];
}
