import { useEffect, useRef, useState } from 'react';
import { whileSamePerson } from '../../core_api/core_client';
import { normalizedRideStatus } from '../../core_api/endpoints/ride';
import { ridesAPI } from '../../core_api/endpoints/rides_api';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { TextKey } from '../../localisation/text_keys';
import {
  isPassengerActiveRideAlreadyFocused,
  isPassengerActiveRideScreenLocallyOwned,
  isPassengerActiveRideStatus,
} from '../../navigation/navigation_state';
import {
  passengerNavigationRef,
  resetPassengerStack,
  shownPassengerRoute,
} from '../../navigation/passenger_navigation';
import { trimmed } from '../../toolkit/lenient_values';
import { createQueue } from '../../toolkit/turns';
import { type PassengerEvent, runPassengerSocket } from './passenger_socket';
import { type ReservationPopup, ReservationRealtimePopup } from './reservation_popup';
import { openRunningRide } from './running_ride';

/** In these, a trusted driver's offer may still be open, which has a screen of its own. */
const isWithoutDriver = (status: unknown) => ['requested', 'matching'].includes(normalizedRideStatus(status));

/** The ride that the passenger looks at, the question to a trusted driver included; empty without one. */
function shownRideId(): string {
  const route = shownPassengerRoute();
  if (route?.name === 'TrustedDriverFlowScreen') return trimmed(route.params?.preRideId);
  return isPassengerActiveRideScreenLocallyOwned(route) ? trimmed(route?.params?.rideId) : '';
}

/** Opens rides that the passenger's channel tells of, wherever the passenger is. */
function createRideOpener(isStopped: () => boolean) {
  /** Rides that were left for another one while they had no driver. They come back with theirs. */
  const left = new Set<string>();
  // One by one, or a driver who accepts while the ride on screen is read would find that ride not left yet.
  const inTurn = createQueue();

  /** The passenger may sit in the ride on screen, and the server's running ride may be the other one. */
  async function mayLeave(rideId: string): Promise<boolean> {
    if (!isPassengerActiveRideScreenLocallyOwned(shownPassengerRoute())) return true;
    const ride = await ridesAPI.getRide(rideId).catch(() => null);
    return isWithoutDriver(ride?.status);
  }

  /** Whether the passenger stays with another ride, and can't see this one and its driver. */
  async function open(rideId: string, status: string, isSamePerson: () => boolean): Promise<boolean> {
    if (!rideId || !isPassengerActiveRideStatus(status) || !passengerNavigationRef.isReady()) return false;
    const isShown = () => isPassengerActiveRideAlreadyFocused(shownPassengerRoute(), rideId);
    if (isShown()) return false;
    const shownId = shownRideId();
    const comesBack = left.has(rideId) && !isWithoutDriver(status);
    const isFree = comesBack || (await mayLeave(shownId));
    if (isStopped() || !isSamePerson() || isShown()) return false;
    if (!isFree) return !isWithoutDriver(status);
    if (comesBack) left.delete(rideId);
    else if (shownId) left.add(shownId);
    if (isWithoutDriver(status)) {
      // On a slow network it takes long. By then the passenger may sit in another ride.
      const opening = openRunningRide(rideId, () => isStopped() || !['', shownId].includes(shownRideId()));
      // Only the news of a ride that is being left has to come after it.
      if (shownId) await opening;
    } else resetPassengerStack({ name: 'ActiveRide', params: { rideId } });
    return false;
  }

  return (rideId: string, status: string) => {
    // Its turn may come after a sign-out.
    const isSamePerson = whileSamePerson();
    return inTurn(() => open(rideId, status, isSamePerson));
  };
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
    /** Reservations that have become due. */
    const due = new Set<string>();
    let stopped = false;
    const openRide = createRideOpener(() => stopped);

    function showOnce(
      { type, rideId, message }: PassengerEvent,
      requiresAcknowledgement: boolean,
      ownText: TextKey = 'inbox.notice.fallbackBody',
      title: TextKey = 'inbox.threadType.reservation',
    ): void {
      const key = `${type}:${rideId}`;
      if (shownKeys.has(key)) return;
      shownKeys.add(key);
      setPopup({
        key,
        title: latestT.current(title),
        message: message || latestT.current(ownText),
        requiresAcknowledgement,
      });
    }

    /** Over another ride it can't open, and its driver would wait unseen. */
    async function openOrTell(event: PassengerEvent, status: string, ownText: TextKey): Promise<void> {
      const { rideId } = event;
      if (!(await openRide(rideId, status))) return;
      showOnce(event, true, ownText, due.has(rideId) ? 'inbox.threadType.reservation' : 'inbox.threadType.ride');
      // What its status then says is no news.
      shownKeys.add(`ride.status:${rideId}`);
    }

    function handle(event: PassengerEvent): void {
      switch (event.type) {
        case 'ride.status':
          void openOrTell({ ...event, message: '' }, event.status, 'reservations.driverAssigned');
          break;
        case 'ride.reservation_activated':
        case 'reservation.driver_activated':
          due.add(event.rideId);
          void openOrTell(event, 'accepted', 'reservations.status.inProgress');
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
