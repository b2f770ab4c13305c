/*
 * Translates the status words of a ride into the phases that the app works with, and a phase into
 * the title and subtitle to show. The phase so far is passed in as the fallback, so the result
 * depends on the ride's course and not on the word alone. Where the word isn't enough, the ride
 * record decides.
 */
import type { TranslateText } from '../../localisation/text_keys';
import { isTakenInUnknownStatus } from '../../navigation/navigation_state';
import { hasAcceptedDriverAssignment, type PassengerRideRecord, SEARCHING_STATUSES } from './ride_record';

/** A cancelled ride is "completed" too. No status leads to "driver_assigned". */
export type PassengerActiveRidePhase =
  'searching' | 'driver_assigned' | 'driver_arriving' | 'waiting' | 'in_progress' | 'completed';

export const isAcceptedOrActivePhase = (phase: PassengerActiveRidePhase): boolean =>
  phase === 'driver_arriving' || phase === 'waiting' || phase === 'in_progress';

/**
 * The words must be in lower case, as the status is lowered before it is looked up. "assigned" is
 * missing because statusToPhase settles it apart, with the help of the record.
 */
const PHASE_STATUSES: [PassengerActiveRidePhase, readonly string[]][] = [
  ['searching', SEARCHING_STATUSES],
  ['driver_arriving', ['accepted', 'driver_accepted', 'en_route_to_pickup']],
  ['waiting', ['driver_arrived', 'arrived', 'waiting', 'at_pickup']],
  ['in_progress', ['in_progress', 'ongoing', 'on_trip', 'en_route_to_dropoff']],
  ['completed', ['completed', 'cancelled', 'canceled']],
];

/**
 * An unknown status keeps the phase, but nobody searches any more for a ride that a driver has taken. "assigned" never
 * takes back a ride that is under way.
 */
export function statusToPhase(
  status: unknown,
  fallback: PassengerActiveRidePhase = 'searching',
  ride?: PassengerRideRecord | null,
): PassengerActiveRidePhase {
  // Only the case is evened out: a known word with a space around it would count as unknown.
  const word = String(status ?? '').toLowerCase();
  if (word !== 'assigned') {
    const isTaken = fallback === 'searching' && !!ride && isTakenInUnknownStatus(ride);
    const stated = PHASE_STATUSES.find(([, statuses]) => statuses.includes(word))?.[0];
    // A known word wins over both other answers. The taken ride matters only for an unknown word
    // while the phase is still searching.
    return stated ?? (isTaken ? 'driver_arriving' : fallback);
  }
  if (isAcceptedOrActivePhase(fallback)) return fallback;
  // "assigned" alone doesn't show that a driver has accepted, so without that in the record the
  // search goes on.
  return hasAcceptedDriverAssignment(ride) ? 'driver_arriving' : 'searching';
}

export type CockpitTone = 'success' | 'danger' | 'neutral';

export type PassengerCockpitStatus = {
  title: string | null;
  subtitle: string | null;
  titleTone: CockpitTone;
  subtitleTone: CockpitTone;
};

/**
 * Kept as literal keys by "as const", so the compiler can check them against the text keys and
 * notices a phase without a title.
 */
const TITLES = {
  searching: 'activeRide.findingYourDriver',
  driver_assigned: 'activeRide.driverOnWay',
  driver_arriving: 'activeRide.driverOnWay',
  waiting: 'activeRide.driverArrived',
  in_progress: 'activeRide.onWayDestination',
  completed: 'activeRide.rideCompleted',
} as const;

export function phaseToCockpitStatus(phase: PassengerActiveRidePhase, t: TranslateText): PassengerCockpitStatus {
  const title = t(TITLES[phase]);
  // Waiting is the one phase that asks something of the passenger, so it alone has a subtitle and
  // a title in the danger tone.
  return phase === 'waiting'
    ? { title, subtitle: t('activeRide.meetAtPickup'), titleTone: 'danger', subtitleTone: 'success' }
    : { title, subtitle: null, titleTone: 'success', subtitleTone: 'neutral' };
}
