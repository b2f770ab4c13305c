/*
 * Compares the route with the one the passenger was last told of and shows a notice when it
 * differs. The memory lies in `ride.work`: the last told snapshot, and a change announced before
 * its price was ready. A change may thus be told twice, first as pending and then with its fare.
 */
import type { ActiveRide } from '../active_ride';
import { showNotice } from '../fare/notices';
import { passengerStops } from '../places';
import { formatFareAmount } from '../record/formatters';
import {
  buildPassengerRouteMutationSnapshot,
  type RouteMutationKind,
  routeMutationTitle,
} from './route_mutation_snapshot';

/**
 * Tells of a changed drop-off or stop and its fare. The first look at a ride tells nothing; a change that the passenger
 * has just agreed to (`forceTitle`) is always told.
 */
export function notifyPassengerRouteMutation(ride: ActiveRide, forceTitle?: RouteMutationKind): void {
  const { rideRecord, language } = ride.get();
  const { work } = ride;
  const snapshot = buildPassengerRouteMutationSnapshot(rideRecord, passengerStops(ride.get()));
  if (!snapshot) return;
  if (!work.lastRouteMutationSnapshot && !forceTitle) {
    work.lastRouteMutationSnapshot = snapshot;
    work.pendingRouteMutationToast = null;
    return;
  }
  // Without an earlier snapshot the new one is compared with itself, so only the forced title can
  // come out.
  const title = routeMutationTitle(snapshot, work.lastRouteMutationSnapshot ?? snapshot, forceTitle);
  if (!title) return;

  // The told snapshot stays as it was, so the next look still finds the change and can announce
  // its fare.
  if (!snapshot.routeReady) {
    const { rideId, dropoffKey, stopsKey, requiredRouteEventVersion } = snapshot;
    const key = [rideId, dropoffKey, stopsKey, requiredRouteEventVersion ?? 'none'].join(':');
    // The same unfinished change is announced once, however often the record is read meanwhile.
    if (work.pendingRouteMutationToast?.key === key) return;
    work.pendingRouteMutationToast = { key, title };
    showNotice(ride, 'route-update-pending', { title, body: 'activeRide.route.newFareUpdating' });
    return;
  }
  // The title of the first announcement is kept, so both notices name the change alike.
  const toldTitle = work.pendingRouteMutationToast?.title ?? title;
  work.lastRouteMutationSnapshot = snapshot;
  work.pendingRouteMutationToast = null;
  const fare = formatFareAmount(snapshot.fare, snapshot.currency, language);
  // A route can be ready without a readable fare; the text then promises it instead of showing a
  // gap.
  const body = fare ? 'activeRide.route.newFare' : 'activeRide.route.newFareUpdating';
  showNotice(ride, 'route-update', { title: toldTitle, body }, { fare: fare ?? '' });
}
