import { useCallback, useEffect } from 'react';
import { mayWorkLater } from '../../core_api/api_failure';
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { reverseGeocode } from '../../map_clients/geocoding';
import { type Fields, fieldsOf, trimmed } from '../../toolkit/lenient_values';
import { useServerRead } from '../../toolkit/screen/use_server_read';

/** Without its receipt the ride still leads to the payment. `failure` is there when another read may bring it. */
export async function readReceipt(rideId: string): Promise<{ ride: Fields; reply: unknown; failure?: unknown }> {
  const ride = fieldsOf(await ridesAPI.getRide(rideId));
  try {
    return { ride, reply: await passengerBonusAPI.getRideReceipt(rideId) };
  } catch (failure) {
    return { ride, reply: null, ...(mayWorkLater(failure) && { failure }) };
  }
}

const addressOf = async (ride: Fields, end: 'from' | 'to') =>
  trimmed(ride[`${end}_address`]) || reverseGeocode(ride[`${end}_lat`], ride[`${end}_lon`]);

/** Pickup and destination; one that the ride doesn't name is looked up by its point. */
export function useAddresses(ride: Fields): readonly string[] {
  const read = useCallback(() => Promise.all([addressOf(ride, 'from'), addressOf(ride, 'to')]), [ride]);
  const { value, load } = useServerRead(read);
  useEffect(() => void load(), [load]);
  return value ?? ['', ''];
}
