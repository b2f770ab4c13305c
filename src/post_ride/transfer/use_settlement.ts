/*
 * Ties one phone transfer to the life of a component: it is created for a ride, country and
 * passenger, started after drawing, and read through the screen's value.
 */
import { useEffect, useMemo } from 'react';
import { trimmed } from '../../toolkit/lenient_values';
import { useScreenValue } from '../../toolkit/screen/screen_context';
import { upperWord } from '../ride_words';
import { createPhoneTransfer, shownTransfer } from './phone_transfer';

export type ShownTransfer = ReturnType<typeof usePassengerPhoneTransferSettlement>;

/** With an empty ride id it stays idle. */
export function usePassengerPhoneTransferSettlement(ride: string, country: unknown, passenger: unknown) {
  // Cleaned first, so that a mere difference in spaces doesn't create a new transfer.
  const [rideId, countryCode, passengerId] = [ride.trim(), upperWord(country), trimmed(passenger)];
  const transfer = useMemo(
    () => createPhoneTransfer({ rideId, countryCode, passengerId }),
    [rideId, countryCode, passengerId],
  );
  // What `start` returns becomes the cleanup, run before another transfer starts and on unmount.
  useEffect(() => transfer.start(), [transfer]);
  return { ...useScreenValue(transfer, shownTransfer), refresh: transfer.refresh, reportSent: transfer.reportSent };
}
