/*
 * Gathers the texts of the ride's sheet: the places, the planned trip, and the time and distance
 * still to go. The record is read in one derived step that the selectors share, while live figures
 * come from the car's place on the route. The reaction at the end stores time and distance in the
 * map state, because they have to outlast short gaps in their sources, which a plain selector
 * could not manage.
 */
import { ridePlaces } from '../../core_api/endpoints/ride';
import { projectPassengerActiveRouteLiveMetrics } from '../../route_guidance/geometry/line_ahead';
import { routeResultHasUsableGeometry } from '../../route_guidance/route_result';
import { type ActiveRide, whenever } from '../active_ride';
import { activeStopLabel, navigationTarget, stopRendezvousActive, storedRideRoute } from '../places';
import { formatEtaMinutes } from '../record/formatters';
import { derived, type RideState } from '../ride_state';
import { passengerDriverDistanceM, vehicleRendezvousNearby, vehicleRendezvousVisible } from '../room/presence';
import { selectRouteMetricsDriverPoint } from '../route/driver_on_route';
import { selectDropoffArrival } from '../route/proximity';
import { selectPassengerRouteProgressSummary } from '../route/rules/progress_summary';
import { selectRouteToTarget, selectShownRoute } from '../route/shown_route';
import { distanceUnit, formatDistance, formatDuration, formatText, translator } from '../texts';
import { inProgressTargetKey } from './map_selectors';
import type { MapState } from './map_state';
import {
  readActiveRideDistanceMeters,
  readTripPlan,
  resolveActiveRideEtaText,
  routeEventKey,
} from './rules/record_texts';

/**
 * A car further from the line than this gives no live figures, and the server's take their place.
 */
const LIVE_METRICS_SNAP_M = 25;

/**
 * A cleared record is read as an empty one, so its old times and distances vanish together.
 */
const recordTexts = derived(
  (s) => [s.rideRecordCleared ? null : s.rideRecord, s.phase, translator(s)],
  (record, phase, t) => {
    const ride = record ?? {};
    const plan = readTripPlan(ride);
    const { pickup, dropoff } = ridePlaces(ride);
    return {
      etaText: resolveActiveRideEtaText(ride, phase, t),
      meters: readActiveRideDistanceMeters(ride, phase),
      planEtaText: formatEtaMinutes(plan.minutes, t),
      planMeters: plan.meters,
      pickupText: pickup,
      dropoffText: dropoff,
      routeEventKey: routeEventKey(ride),
    };
  },
);

function progressSummary(s: RideState) {
  const stored = storedRideRoute(s);
  // A stored route without usable geometry is passed as null, so that it can't stand in for a real
  // one.
  return selectPassengerRouteProgressSummary({
    backendRoute: routeResultHasUsableGeometry(stored) ? stored : null,
    clientRoute: selectShownRoute(s),
    offline: s.connectivityMode === 'airplane',
    formatEta: (seconds) => formatDuration(s, seconds),
    formatDistance: (meters) => formatDistance(s, meters),
  });
}

export const selectTripPlanTexts = (s: RideState) => ({
  tripPlanEtaText: recordTexts(s).planEtaText,
  tripPlanDistanceText: formatDistance(s, recordTexts(s).planMeters),
});

/** Where the destination has no name, its line says what is wrong with the route, if anything is. */
export function selectPlaceTexts(s: RideState) {
  const { pickupText, dropoffText } = recordTexts(s);
  const target = s.phase === 'in_progress' ? navigationTarget(s) : null;
  // A stop with a name gets it set into a sentence; one without falls back on the general stop
  // label.
  const stop = target?.label ? formatText(s, 'activeRide.stopPlace', { place: target.label }) : activeStopLabel(s);
  const destination = target?.kind === 'stop' ? stop : dropoffText;
  const trouble = progressSummary(s).degradedTextKey;
  // A cleared record shows no destination at all, not even the route trouble.
  const destinationText = s.rideRecordCleared ? null : (destination ?? (trouble && formatText(s, trouble)));
  return { pickupText, dropoffText, destinationText };
}

function liveTripMetrics(s: RideState) {
  // Remaining distance makes sense only along a route to the present target, so outside the trip
  // the projection gets no coordinates.
  const route = s.phase === 'in_progress' && navigationTarget(s) ? selectRouteToTarget(s) : null;
  return projectPassengerActiveRouteLiveMetrics({
    coordinates: route?.geometry.coordinates,
    driverLocation: selectRouteMetricsDriverPoint(s),
    routeDistanceMeters: route?.distanceMeters,
    routeDurationSeconds: route?.durationSeconds,
    maximumSnapDistanceMeters: LIVE_METRICS_SNAP_M,
  });
}

/** The car stands where it was going, so there are no minutes left to tell. */
const isCarThere = (s: RideState): boolean =>
  selectDropoffArrival(s) || vehicleRendezvousNearby(s) || stopRendezvousActive(s);

/**
 * Picks the figures by situation: arrived, walking to a car in sight, or under way. The order
 * matters, since a car already there must show zero even if a walking route is still stored.
 */
function timeAndDistance(s: RideState): Omit<MapState['guidanceMetrics'], 'key'> {
  if (isCarThere(s)) return { etaText: null, distanceText: formatDistance(s, 0) };
  if (vehicleRendezvousVisible(s)) {
    const walk = s.rendezvousWalkRoute;
    // Without a walking route, the distance between passenger and driver fills in, but the time
    // stays empty.
    return {
      etaText: formatDuration(s, walk?.durationSeconds),
      distanceText: formatDistance(s, walk?.distanceMeters ?? passengerDriverDistanceM(s)),
    };
  }
  const live = liveTripMetrics(s);
  const server = recordTexts(s);
  const route = s.phase === 'in_progress' ? selectRouteToTarget(s) : selectShownRoute(s);
  // Each value runs down its own chain from the freshest source to the roughest: live projection,
  // server record, progress summary, then the whole route's length or duration. Time and distance
  // may therefore come from different sources.
  return {
    etaText:
      formatDuration(s, live?.remainingDurationSeconds) ??
      server.etaText ??
      progressSummary(s).etaText ??
      formatDuration(s, route?.durationSeconds),
    distanceText:
      formatDistance(s, live?.remainingDistanceMeters ?? server.meters) ??
      progressSummary(s).distanceText ??
      formatDistance(s, route?.distanceMeters),
  };
}

/**
 * Fills a gap with what was shown before, as long as the key is unchanged. If "5 min" is shown and
 * the next reading has no time, it stays; after a new route edition the same gap empties it.
 */
function holdGuidanceMetrics(ride: ActiveRide): void {
  const s = ride.get();
  const leg = selectDropoffArrival(s) ? 'dropoff' : 'active';
  // Phase, target, route edition and leg make up the key, so figures never carry over from one of
  // these to the next.
  const key = [s.phase, inProgressTargetKey(s), recordTexts(s).routeEventKey, leg].join(':');
  const shown = s.guidanceMetrics;
  // On arrival the missing time is meant, so the old minutes must not be put back.
  const held = key === shown.key && !isCarThere(s) ? shown : null;
  const now = timeAndDistance(s);
  const etaText = now.etaText ?? held?.etaText ?? null;
  const distanceText = now.distanceText ?? held?.distanceText ?? null;
  // An equal result is not written, which spares the state a needless change.
  if (key === shown.key && etaText === shown.etaText && distanceText === shown.distanceText) return;
  ride.set({ guidanceMetrics: { etaText, distanceText, key } });
}

/**
 * The list names what the figures depend on, and the handler reads the state afresh instead of
 * using it. The driver's distance counts only while the rendezvous is visible; otherwise that
 * entry is false and the car's movement leaves it alone.
 */
export const guidanceMetricsReaction = whenever(
  (s) => [
    recordTexts(s),
    distanceUnit(s),
    s.driverOnRoute,
    inProgressTargetKey(s),
    selectDropoffArrival(s),
    stopRendezvousActive(s),
    s.rendezvousWalkRoute,
    vehicleRendezvousVisible(s) && passengerDriverDistanceM(s),
  ],
  holdGuidanceMetrics,
);
