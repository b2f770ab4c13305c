/*
 * Reads a ride with its receipt, and the addresses of a ride, into React state. Both hooks give
 * each effect run a flag of its own, which the cleanup lowers, so a late answer for an earlier
 * ride or language can't replace the current one.
 */
import { useEffect, useState } from 'react';
import { passengerBonusAPI } from '../../core_api/endpoints/passenger_bonus_api';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import type { AppLanguage } from '../../localisation/languages';
import { reverseGeocode } from '../../map_clients/geocoding';
import { type Fields, fieldsOf, trimmed } from '../../toolkit/lenient_values';

type ReceiptRead =
  | { status: 'loading' }
  | { status: 'failed'; failure: unknown }
  /** The reply is null when the receipt couldn't be read. */
  | { status: 'read'; ride: Fields; reply: unknown };

/**
 * The two failures differ: without the ride the read has failed, without the receipt it still
 * succeeds with a null reply. The receipt isn't requested once the result is no longer wanted.
 */
async function readReceipt(rideId: string, isWanted: () => boolean): Promise<ReceiptRead> {
  try {
    const ride = fieldsOf(await ridesAPI.getRide(rideId));
    const reply = isWanted() ? await passengerBonusAPI.getRideReceipt(rideId).catch(() => null) : null;
    return { status: 'read', ride, reply };
  } catch (failure) {
    return { status: 'failed', failure };
  }
}

export function useReceipt(rideId: string, language: AppLanguage): ReceiptRead {
  const [read, setRead] = useState<ReceiptRead>({ status: 'loading' });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the server may word a line's label in the passenger's language.
  useEffect(() => {
    let isWanted = true;
    setRead({ status: 'loading' });
    void readReceipt(rideId, () => isWanted).then((result) => isWanted && setRead(result));
    return () => {
      isWanted = false;
    };
  }, [rideId, language]);
  return read;
}

/**
 * An address on the ride saves the lookup by coordinates.
 */
const addressOf = async (ride: Fields, end: 'from' | 'to') =>
  trimmed(ride[`${end}_address`]) || reverseGeocode(ride[`${end}_lat`], ride[`${end}_lon`]);

/** Pickup and destination; one that the ride doesn't name is looked up by its point. */
export function useAddresses(ride: Fields): readonly string[] {
  // Both stay empty until both ends are known. The ride must keep its identity between renders, or
  // the lookup starts anew.
  const [addresses, setAddresses] = useState(['', '']);
  useEffect(() => {
    let isWanted = true;
    void Promise.all([addressOf(ride, 'from'), addressOf(ride, 'to')]).then((both) => isWanted && setAddresses(both));
    return () => {
      isWanted = false;
    };
  }, [ride]);
  return addresses;
}
