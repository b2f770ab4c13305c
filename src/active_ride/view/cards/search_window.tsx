/*
 * Shows the driver-search card while the ride state has an owner for the search window, and
 * nothing otherwise. The selector packs the owner's projection and its version, with the ride's id
 * and type, into the record that the card reads. Control comes back in two ways: the card's
 * measured height is reported to the ride's layout, and an elapsed deadline asks for a fresh poll
 * of the ride.
 */
import { useCallback } from 'react';
import { readDispatchSearchWindow } from '../../../ride_request/cards/dispatch_search';
import { PassengerDriverSearchWindowCard } from '../../../ride_request/cards/driver_search_window_card';
import { searchWindowOwner } from '../../fare/fare_selectors';
import { reportHeight } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import { rideType } from '../../selectors';
import { pollPassengerRideTruthNow } from '../../truth/poll';
import { mapRoom } from './card_places';

export function SearchWindow() {
  const ride = useActiveRide();
  const searched = useRideValue((s) => {
    const owner = searchWindowOwner(s);
    if (!owner) return null;
    const { projection, projectionVersion } = owner;
    return {
      id: s.screenRideId,
      version: projectionVersion,
      ride_type: rideType(s),
      dispatch_continuation: projection,
    };
  });
  const bottomPx = useRideValue((s) => mapRoom(s).bottom);
  const onDeadlineElapsed = useCallback(
    (windowId: string) => {
      // The state is read when the deadline fires, not when the callback was made. If another
      // window has replaced the elapsed one by then, the ids differ and no poll is sent.
      const current = readDispatchSearchWindow(searchWindowOwner(ride.get())?.projection);
      if (current?.window_id === windowId) pollPassengerRideTruthNow(ride);
    },
    [ride],
  );
  if (!searched) return null;
  return (
    <PassengerDriverSearchWindowCard
      ride={searched}
      bottomPx={bottomPx}
      onDeadlineElapsed={onDeadlineElapsed}
      onCardLayout={(event) => reportHeight(ride, 'searchWindowCardHeightPx', event.nativeEvent.layout.height)}
    />
  );
}
