/*
 * Turns the ride state into the partial content that the banner draws. selectBannerContent tries
 * its cases in a fixed order: arrival at the drop-off, the driver's approach, the wait, then the
 * remaining phases. The last two spread smaller pieces together, and a key in a later piece
 * replaces the same key in an earlier one. The time is passed in by the caller and matters only to
 * the wait timers.
 */
import { ridePlaces } from '../../core_api/endpoints/ride';
import { instantOf } from '../../localisation/dates';
import { locateOnRoute } from '../../route_guidance/geometry/line_ahead';
import { getUpcomingNavigationRoadLabel } from '../../route_guidance/presentation/maneuver_presentation';
import { selectFollowingNavigationManeuver } from '../../route_guidance/route_progress';
import { routeSummaryFromRouteResult } from '../../route_guidance/stored_route';
import { numberOrNull, textOf } from '../../toolkit/lenient_values';
import { activePassengerStopStatus, navigationTarget, stopRendezvousActive } from '../places';
import { formatTimerClock, formatWaitMoney } from '../record/formatters';
import { phaseToCockpitStatus } from '../record/phases';
import { derived, type RideState } from '../ride_state';
import { selectRouteMetricsDriverPoint } from '../route/driver_on_route';
import { selectDropoffArrival } from '../route/proximity';
import { getPassengerNavigationStreetLabel } from '../route/rules/street_labels';
import { navigationPhaseActive } from '../selectors';
import { formatDistance, formatDuration, formatText, translator } from '../texts';
import type { WaitState } from '../truth/truth_state';
import { plateSafetyNotice } from '../view/driver/driver_info';
import type { BannerContent } from './banner_content';

const DESTINATION_MANEUVER = 4;
/**
 * In seconds, so the paid clock stands still at 30 minutes. The amount beside it is not capped
 * here.
 */
const LONGEST_PAID_WAIT_S = 1800;

export const selectBannerShown = (s: RideState): boolean => navigationPhaseActive(s) && s.routeEditMode === null;

/**
 * Assumes an even pace: the route's whole duration is scaled by the share of its length still
 * ahead. With 1500 m left of 6000 m and a duration of 600 s, the share is 0.25 and the estimate
 * 150 s.
 */
function approach(s: RideState): BannerContent {
  const { guide: route } = s.driverOnRoute;
  const driverLocation = selectRouteMetricsDriverPoint(s);
  const found = locateOnRoute({ coordinates: route?.geometry.coordinates, driverLocation });
  // A route without length would make the share 0 / 0, so it counts as not located.
  const left = found && found.geometry.totalRouteMeters > 0 ? found : null;
  const { durationSeconds } = routeSummaryFromRouteResult(route);
  const share = left && left.remainingMeters / left.geometry.totalRouteMeters;
  // A share of 0 is a real value at the end of the route, hence the tests against null instead of
  // for truth.
  const eta = formatDuration(s, share === null || durationSeconds === null ? null : durationSeconds * share);
  const distance = formatDistance(s, left?.remainingMeters);
  return {
    statusIcon: 'directions-car',
    statusTitle: formatText(s, 'activeRide.driverOnWay'),
    statusSubtitle: formatText(s, 'activeRide.driverApproachPrepare'),
    etaText: eta
      ? formatText(s, 'activeRide.driverApproachEta', { eta })
      : formatText(s, 'activeRide.driverApproachUpdating'),
    distanceText: distance && formatText(s, 'activeRide.driverApproachDistance', { distance }),
    stackMetrics: true,
  };
}

/**
 * A meeting at a stop is tested before the phase, so its wait texts win even while the phase is
 * in_progress.
 */
function status(s: RideState): BannerContent {
  if (stopRendezvousActive(s)) {
    const isPaid = activePassengerStopStatus(s) === 'waiting_paid';
    return {
      statusTitle: formatText(s, 'activeRide.waitingAtStop'),
      statusSubtitle: formatText(s, isPaid ? 'activeRide.paidWaitingRunning' : 'activeRide.waitingPassengerContinue'),
    };
  }
  if (s.phase === 'in_progress' && navigationTarget(s)?.kind === 'stop') {
    // Without a subtitle the banner can lead with the turn and still show its signs and lanes.
    return { statusTitle: formatText(s, 'activeRide.onWayStop') };
  }
  const { title, subtitle } = phaseToCockpitStatus(s.phase, translator(s));
  return { statusTitle: title, statusSubtitle: subtitle };
}

/**
 * Depends on the upcoming maneuver alone. With none, the instruction and the type are left
 * undefined.
 */
const nextTurn = derived(
  (s) => [s.driverOnRoute.upcoming?.maneuver],
  (maneuver): BannerContent => ({
    nextInstruction: maneuver?.instruction,
    nextManeuverType: maneuver?.maneuverType,
    nextStreetName: getPassengerNavigationStreetLabel(getUpcomingNavigationRoadLabel(maneuver)),
  }),
);

/** The free wait runs down and the paid one up, by the server's clock: the phone's may be set to anything. */
export function waitTimers(wait: WaitState, nowMs: number): BannerContent {
  const { waitState, waitServerNowMs, waitServerNowReceivedAtMs } = wait;
  // The arrival starts the count; wait_started_at serves only where there is no arrival text.
  const startedAtMs = instantOf(textOf(waitState?.arrived_at) || textOf(waitState?.wait_started_at));
  // A missing allowance becomes -1 and is turned away below, while 0 is valid and starts the paid
  // count at once.
  const included = Math.floor(numberOrNull(waitState?.included_wait_seconds) ?? -1);
  if (Number.isNaN(startedAtMs) || included < 0 || waitServerNowMs === null || waitServerNowReceivedAtMs === null) {
    // Spread into the content this adds no keys, so no timers are drawn.
    return {};
  }
  // Only the time passed since the server's reading came in is added, so an offset of the phone
  // cancels out. The lower bound of 0 covers a nowMs from before that reading, which would
  // otherwise turn the count back.
  const serverNowMs = waitServerNowMs + Math.max(0, nowMs - waitServerNowReceivedAtMs);
  // With 120 s included and 150 s elapsed, the free clock shows 0 and the paid one 30 s; at 90 s
  // they show 30 s and 0.
  const elapsed = Math.max(0, Math.floor((serverNowMs - startedAtMs) / 1000));
  // Follows the recorded paid seconds, not the count above, so the paid clock can run while no
  // amount is shown.
  const isCharged = (wait.paidWaitSeconds ?? 0) > 0;
  return {
    freeWaitTimerText: formatTimerClock(Math.max(0, included - elapsed)),
    paidWaitTimerText: formatTimerClock(Math.min(Math.max(0, elapsed - included), LONGEST_PAID_WAIT_S)),
    paidWaitAmountText: isCharged ? formatWaitMoney(wait.paidWaitFee, wait.paidWaitCurrency) : null,
  };
}

export function selectBannerContent(s: RideState, nowMs: number): BannerContent {
  if (selectDropoffArrival(s)) {
    return {
      nextManeuverType: DESTINATION_MANEUVER,
      nextStreetName: ridePlaces(s.rideRecord ?? {}).dropoff,
      distanceText: formatDistance(s, 0),
    };
  }
  if (s.phase === 'driver_arriving') return approach(s);
  if (s.phase === 'waiting') {
    // No maneuver details or following maneuver are given here, so a wait shows neither lanes nor
    // the turn after next.
    return { ...status(s), ...nextTurn(s), ...waitTimers(s, nowMs), safetyNoticeText: plateSafetyNotice(s) };
  }
  const { guide, upcoming } = s.driverOnRoute;
  // Both are undefined when no maneuver lies ahead, and are handed on like that.
  const [maneuver, aheadM] = [upcoming?.maneuver, upcoming?.distanceAheadMeters];
  return {
    ...status(s),
    ...nextTurn(s),
    nextManeuverDetails: maneuver,
    followingManeuver: selectFollowingNavigationManeuver(guide?.maneuvers, maneuver, aheadM),
    maneuverDistanceText: formatDistance(s, aheadM),
  };
}
