import { computeCanonicalRoute } from '../../map_clients/routing_clients';
import { reconcileWalkingRouteForDisplay } from '../../route_guidance/engines/straight_route';
import { type GeoPoint, toMapPoint } from '../../toolkit/points';
import { type ActiveRide, whenever } from '../active_ride';
import { pickupPoint } from '../places';
import { derived, type RideState } from '../ride_state';
import {
  airportPickupWalkVisible,
  passengerProximityPoint,
  vehicleRendezvousVisible,
  visibleDriverPoint,
} from '../room/presence';
import { formatText } from '../texts';
import { showToast } from '../toast';
import { routeLineFeatureFromCoordinates, routeLineFeatureFromRouteResult } from './rules/route_line_feature';

const RETRY_MS = 3000;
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

/** A step that is too small to show in these decimals keeps the route, and the request that is under way. */
const keyOf = (walk: Walk | null, decimals: number) =>
  walk && [walk.from.lat, walk.from.lon, walk.to.lat, walk.to.lon].map((part) => part.toFixed(decimals)).join('|');

const routeOnFoot = ({ from, to }: Walk) =>
  computeCanonicalRoute({ waypoints: [from, to], costing: 'pedestrian' }).catch(() => null);

function loadVehicleRendezvousWalkRoute(ride: ActiveRide, isCurrent: () => boolean) {
  const walk = rendezvousWalk(ride.get());
  if (!walk) return ride.set({ rendezvousWalkRoute: null });
  const request = async () => {
    const route = await routeOnFoot(walk);
    if (!isCurrent()) return;
    ride.set({ rendezvousWalkRoute: route && reconcileWalkingRouteForDisplay({ route, ...walk }) });
    if (!route) ride.timers.start('rendezvousWalk', RETRY_MS, request);
  };
  void request();
  return () => ride.timers.cancel('rendezvousWalk');
}

async function loadAirportPickupWalkRoute(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const walk = airportWalk(ride.get());
  const airportWalkRoute = walk && (await routeOnFoot(walk));
  if (isCurrent()) ride.set({ airportWalkRoute });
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
  whenever((s) => [keyOf(rendezvousWalk(s), RENDEZVOUS_DECIMALS)], loadVehicleRendezvousWalkRoute),
  whenever((s) => [keyOf(airportWalk(s), AIRPORT_DECIMALS)], loadAirportPickupWalkRoute),
  whenever((s) => [airportPickupWalkVisible(s)], announceAirportWalk),
];
