/*
 * Carries out a passenger's route change, whether a new stop, a new destination or the removal of
 * a stop, as a fare change, and tells the passenger how it ended. Confirming and removing both
 * pass mayChangeRoute, the readiness check and the reading of the ride version before the work
 * goes to attemptFareChange. The ending then goes to tellEnding, which picks the notice, the
 * announcement or the failure toast. A confirmation pressed during a map move is only noted in the
 * state, and confirmRestedRouteEdit runs it later.
 */
import type { PassengerTextKey } from '../../localisation/text_keys';
import { clock } from '../../platform/clock';
import type { GeoPoint } from '../../toolkit/points';
import type { ActiveRide } from '../active_ride';
import {
  attemptFareChange,
  carryOutFareChange,
  type FareChangeEnding,
  isReadyForFareChange,
} from '../fare/change_sequence';
import { isPassengerFarePrepareBlockedByCancellation } from '../fare/fare_rules';
import { CANCELLATION_UNRESOLVED, showNotice } from '../fare/notices';
import { MAX_PLACE_TEXT_LENGTH, type PassengerFarePreparingKind } from '../fare/records/fare_records';
import { activePassengerStop } from '../places';
import { fareRideVersion } from '../selectors';
import { translator } from '../texts';
import { showToast, showVerificationRequiredToast } from '../toast';
import { loadRideStops } from '../truth/stops';
import { closePassengerRouteEdit, rideUpdate, TOO_LATE } from './edit_mode';
import { reverseGeocodeRouteEditPoint } from './place_search';
import { routeEditFailureText } from './route_edit_failure';
import { routeChangeLateLock, routeChangesAuthorized } from './route_edit_selectors';
import type { RouteEditMode } from './route_edit_state';
import { notifyPassengerRouteMutation } from './route_mutation_notice';
import type { RouteMutationKind } from './route_mutation_snapshot';

/**
 * The Record type demands an entry for each kind of change, so a new kind without its texts
 * doesn't compile.
 */
const FAILURE_TEXTS: Record<RouteMutationKind, Record<'title' | 'refused' | 'failed', PassengerTextKey>> = {
  stop_added: {
    title: 'activeRide.rideUpdateFailed',
    refused: 'activeRide.stopAddLimit',
    failed: 'activeRide.couldNotUpdateRide',
  },
  dropoff: {
    title: 'activeRide.rideUpdateFailed',
    refused: 'activeRide.rideChangedTryAgain',
    failed: 'activeRide.couldNotUpdateRide',
  },
  stop_removed: {
    title: 'activeRide.stopNotRemoved',
    refused: 'activeRide.requestStopNoLongerRemovable',
    failed: 'activeRide.couldNotRemoveStop',
  },
};

/**
 * Until fareRecoveryHydrated is set the answer is a silent no; the other refusals tell the
 * passenger why. The cancellation is tested first, so its notice is the one shown when
 * authorization is missing too.
 */
function mayChangeRoute(ride: ActiveRide): boolean {
  const s = ride.get();
  if (!s.fareRecoveryHydrated) return false;
  if (isPassengerFarePrepareBlockedByCancellation(s.cancellationBlocking)) {
    showNotice(ride, 'route-edit-cancel-pending', CANCELLATION_UNRESOLVED);
  } else if (!routeChangesAuthorized(s)) showVerificationRequiredToast(ride);
  else return true;
  return false;
}

/**
 * An ending that has no notice and is neither APPLIED nor FAILED passes without a word. After
 * APPLIED the stops are loaded again before the change is announced.
 */
async function tellEnding(ride: ActiveRide, change: RouteMutationKind, ending: FareChangeEnding): Promise<void> {
  if ('notice' in ending) showNotice(ride, 'route-edit', ending.notice);
  else if (ending.end === 'APPLIED') {
    await loadRideStops(ride);
    notifyPassengerRouteMutation(ride, change);
  } else if (ending.end === 'FAILED') {
    const [t, texts] = [translator(ride.get()), FAILURE_TEXTS[change]];
    const body = routeEditFailureText(ending.failure, texts, t);
    // The time in the id sets one failure's toast apart from an earlier one's.
    showToast(ride, { id: `route-edit-fail-${clock.now()}`, kind: 'system', title: t(texts.title), body });
  }
}

function kindOfEdit(mode: RouteEditMode, { lat, lon }: GeoPoint, found: string | null): PassengerFarePreparingKind {
  // The text is cut before it is trimmed, so a cut that falls just after a space leaves no space
  // at the end. A blank address becomes null through ||, where ?? would let the empty string pass.
  const address = found?.slice(0, MAX_PLACE_TEXT_LENGTH).trim() || null;
  const type = 'ROUTE_QUOTE';
  return mode === 'dropoff'
    ? { type, mutation_type: 'CHANGE_DESTINATION', mutation: { to_lat: lat, to_lon: lon, to_address: address } }
    : { type, mutation_type: 'ADD_STOP', mutation: { lat, lon, address, label: 'Passenger stop' } };
}

/**
 * Adds the stop or changes the destination. After a failure the panel stays, for another try. A press while the map moves
 * means the place where the point comes to rest, not the one that it has left.
 */
export async function confirmPassengerRouteEdit(ride: ActiveRide): Promise<void> {
  const s = ride.get();
  if (s.routeEditPointMoves) return ride.set({ routeEditConfirmsAtRest: true });
  // Mode, point and version all come from the snapshot taken at the press. The address lookup
  // takes time, and a change of state meanwhile doesn't alter what is sent.
  const { routeEditMode: mode, routeEditPoint: point } = s;
  if (!mode || !point || !mayChangeRoute(ride)) return;
  // The lock is tested again although opening tested it, since the ride goes on while the panel is
  // open. Here the edit closes too, unlike after the other refusals.
  if (routeChangeLateLock(s)) {
    showNotice(ride, 'route-edit-confirm-late-lock', TOO_LATE);
    return closePassengerRouteEdit(ride);
  }
  if (!isReadyForFareChange(ride)) return;
  const version = fareRideVersion(s);
  if (version === null) return showNotice(ride, 'route-edit-version', rideUpdate('activeRide.rideRefreshingTryAgain'));

  await attemptFareChange(ride, 'routeMutationBusy', async (intent) => {
    // A chosen place brings its own label; the lookup by coordinates is made only without one.
    const address = s.chosenPlaceShortLabel ?? (await reverseGeocodeRouteEditPoint(point));
    const ending = await carryOutFareChange(ride, intent, version, kindOfEdit(mode, point, address));
    await tellEnding(ride, mode === 'stop' ? 'stop_added' : 'dropoff', ending);
    // DROPPED leaves the panel open just as FAILED does; any other ending closes it.
    if (ending.end !== 'FAILED' && ending.end !== 'DROPPED') closePassengerRouteEdit(ride);
  });
}

export function confirmRestedRouteEdit(ride: ActiveRide): void {
  const { routeEditConfirmsAtRest, routeEditPointMoves } = ride.get();
  if (!routeEditConfirmsAtRest || routeEditPointMoves) return;
  // The flag is cleared before the confirmation starts, so one press during a move leads to one
  // confirmation.
  ride.set({ routeEditConfirmsAtRest: false });
  void confirmPassengerRouteEdit(ride);
}

export async function removePassengerStop(ride: ActiveRide): Promise<void> {
  // The id is read once, before the fare sequence starts, so the request names the stop that was
  // active at the press.
  const stopId = activePassengerStop(ride.get())?.id;
  if (!stopId || !mayChangeRoute(ride) || !isReadyForFareChange(ride)) return;
  const version = fareRideVersion(ride.get());
  if (version === null) {
    const notice = { title: 'activeRide.stopNotRemoved', body: 'activeRide.rideRefreshingTryAgain' } as const;
    return showNotice(ride, 'remove-stop-version', notice);
  }

  await attemptFareChange(ride, 'routeMutationBusy', async (intent) => {
    const kind = { type: 'ROUTE_QUOTE', mutation_type: 'REMOVE_STOP', mutation: { stop_id: stopId } } as const;
    await tellEnding(ride, 'stop_removed', await carryOutFareChange(ride, intent, version, kind));
  });
}
