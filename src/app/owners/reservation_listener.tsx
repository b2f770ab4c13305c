import { useEffect, useRef, useState } from 'react';
import { useLanguagePreference } from '../../localisation/language_preference';
import { isPassengerActiveRideAlreadyFocused, isPassengerActiveRideStatus } from '../../navigation/navigation_state';
import {
  passengerNavigationRef,
  resetPassengerStack,
  shownPassengerRoute,
} from '../../navigation/passenger_navigation';
import { type PassengerEvent, runPassengerSocket } from './passenger_socket';
import { type ReservationPopup, ReservationRealtimePopup } from './reservation_popup';
import { openRunningRide } from './running_ride';

/** In these, a trusted driver's offer may still be open, which has a screen of its own. */
const WITHOUT_DRIVER = ['requested', 'matching'];

/** Opens the ride wherever the passenger is, unless they look at it already. */
function openRide(rideId: string, status: string, isStopped: () => boolean): void {
  if (!rideId || !isPassengerActiveRideStatus(status) || !passengerNavigationRef.isReady()) return;
  if (isPassengerActiveRideAlreadyFocused(shownPassengerRoute(), rideId)) return;
  if (WITHOUT_DRIVER.includes(status.trim().toLowerCase())) void openRunningRide(rideId, isStopped);
  else resetPassengerStack({ name: 'ActiveRide', params: { rideId } });
}

/** Follows the passenger's channel: a ride that becomes active opens, news of a reservation's driver pops up. */
export function PassengerReservationRealtimeListener({ enabled }: { enabled: boolean }) {
  const [popup, setPopup] = useState<ReservationPopup | null>(null);
  const { t } = useLanguagePreference();
  const latestT = useRef(t);
  useEffect(() => {
    latestT.current = t;
  }, [t]);

  useEffect(() => {
    if (!enabled) return;
    const shownKeys = new Set<string>();
    let stopped = false;
    const isStopped = () => stopped;

    function showOnce({ type, rideId, message }: PassengerEvent, requiresAcknowledgement: boolean): void {
      const key = `${type}:${rideId}`;
      if (shownKeys.has(key)) return;
      shownKeys.add(key);
      setPopup({
        key,
        title: latestT.current('inbox.threadType.reservation'),
        message: message || latestT.current('inbox.notice.fallbackBody'),
        requiresAcknowledgement,
      });
    }

    function handle(event: PassengerEvent): void {
      switch (event.type) {
        case 'ride.status':
          openRide(event.rideId, event.status, isStopped);
          break;
        case 'ride.reservation_activated':
        case 'reservation.driver_activated':
          openRide(event.rideId, 'accepted', isStopped);
          break;
        case 'reservation.driver_committed':
        case 'reservation.driver_released':
          showOnce(event, false);
          break;
        case 'reservation.driver_no_show':
          showOnce(event, true);
      }
    }

    const end = runPassengerSocket(handle, () => {
      shownKeys.clear();
      setPopup(null);
    });
    return () => {
      stopped = true;
      end();
      setPopup(null);
    };
  }, [enabled]);

  return <ReservationRealtimePopup popup={popup} onDismiss={() => setPopup(null)} />;
}
