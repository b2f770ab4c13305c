import { computeCanonicalRoute } from '../../map_clients/routing_clients';
import { reconcileWalkingRouteForDisplay } from '../../route_guidance/engines/straight_route';
import { type GeoPoint, toMapPoint } from '../../toolkit/points';
import { within } from '../../toolkit/time_limit';
import { type ActiveRide, whenever } from '../active_ride';
import { pickupPoint } from '../places';
import { derived, type RideState } from '../ride_state';
import {
  airportPickupWalkVisible,
  passengerProximityPoint,
  vehicleRendezvousVisible,
  visibleDriverPoint,
} from '../room/presence';
import { acceptedDriverId } from '../selectors';
import { formatText } from '../texts';
import { showToast } from '../toast';
import { routeLineFeatureFromCoordinates, routeLineFeatureFromRouteResult } from './rules/route_line_feature';

/** A connection that has died brings neither an answer nor a failure. */
const ANSWER_LIMIT_MS = 25_000;
const NEXT_AFTER_MS = 3000;
const RENDEZVOUS_DECIMALS = 5;
const AIRPORT_DECIMALS = 4;

type Walk = { from: GeoPoint; to: GeoPoint };

const walkOf = (select: (s: RideState) => GeoPoint | null) =>
  derived(
    (s) => [passengerProximityPoint(s), select(s)],
    (from, to): Walk | null => from && to && { from, to },
  );

const rendezvousWalk = walkOf((s) => (vehicleRendezvousVisible(s) ? visibleDriverPoint(s) : null));
const airportWalk = walkOf((s) => (airportPickupWalkVisible(s) ? pickupPoint(s) : null));

/** A step that is too small to show in these decimals keeps the route. */
const keyOf = (walk: Walk | null, decimals: number) =>
  walk && [walk.from.lat, walk.from.lon, walk.to.lat, walk.to.lon].map((part) => part.toFixed(decimals)).join('|');

const routeOnFoot = ({ from, to }: Walk) =>
  within(ANSWER_LIMIT_MS, computeCanonicalRoute({ waypoints: [from, to], costing: 'pedestrian' })).catch(() => null);

const waitingCar = (s: RideState) => s.phase === 'waiting' && acceptedDriverId(s);

/** One request at a time: on a slow network somebody has always moved before the answer, which still leads to the car. */
function loadVehicleRendezvousWalkRoute(ride: ActiveRide, isCurrent: () => boolean) {
  const car = waitingCar(ride.get());
  let answered: string | null = null;
  const follow = async () => {
    const walk = rendezvousWalk(ride.get());
    const key = keyOf(walk, RENDEZVOUS_DECIMALS);
    const route = walk && key !== answered && (await routeOnFoot(walk));
    if (route && waitingCar(ride.get()) === car) {
      answered = key;
      ride.set({ rendezvousWalkRoute: reconcileWalkingRouteForDisplay({ route, ...walk }) });
    }
    if (isCurrent()) ride.timers.start('rendezvousWalk', NEXT_AFTER_MS, follow);
  };
  if (vehicleRendezvousVisible(ride.get())) void follow();
  return () => ride.timers.cancel('rendezvousWalk');
}

/** An answer for a place that the passenger has left still leads to the pickup; without one, the earlier way stays. */
async function loadAirportPickupWalkRoute(ride: ActiveRide): Promise<void> {
  const walk = airportWalk(ride.get());
  const airportWalkRoute = walk && (await routeOnFoot(walk));
  if (airportWalkRoute && airportWalk(ride.get())?.to === walk.to) ride.set({ airportWalkRoute });
}

function announceAirportWalk(ride: ActiveRide): void {
  const s = ride.get();
  if (!airportPickupWalkVisible(s) || ride.work.airportNoticeShown) return;
  ride.work.airportNoticeShown = true;
  showToast(ride, {
    id: `airport-pickup-guidance-${s.screenRideId}`,
    kind: 'system',
    title: formatText(s, 'activeRide.airportPickupWalkTitle'),
    body: formatText(s, 'activeRide.airportPickupWalkBody'),
  });
}

/** From the passenger onward; a straight line to the car until the route is known. */
export const selectRendezvousWalkLine = derived(
  (s) => [rendezvousWalk(s), s.rendezvousWalkRoute],
  (walk, route) =>
    walk &&
    (routeLineFeatureFromRouteResult(route, walk.from) ??
      routeLineFeatureFromCoordinates([toMapPoint(walk.from), toMapPoint(walk.to)])),
);

export const selectAirportWalkLine = derived(
  (s) => [airportWalk(s), s.airportWalkRoute],
  (walk, route) => walk && routeLineFeatureFromRouteResult(route, walk.from),
);

export const walkReactions = [
  whenever(
    (s) => [waitingCar(s)],
    (ride) => ride.set({ rendezvousWalkRoute: null }),
  ),
  whenever((s) => [waitingCar(s), vehicleRendezvousVisible(s)], loadVehicleRendezvousWalkRoute),
  whenever(
    (s) => [airportWalk(s)?.to],
    (ride) => ride.set({ airportWalkRoute: null }),
  ),
  whenever((s) => [keyOf(airportWalk(s), AIRPORT_DECIMALS)], loadAirportPickupWalkRoute),
  whenever((s) => [airportPickupWalkVisible(s)], announceAirportWalk),
];
