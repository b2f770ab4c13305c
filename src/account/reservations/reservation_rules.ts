/*
 * Decides what a reservation record means: its status, whether it is closed or can still be
 * cancelled, where it belongs in a list and whether a read of the list may be stored. The
 * functions keep no state, and callers pass in the time and the current scope. One status, from
 * getReservationUiStatus, underlies the closed check, the cancel rule and the list order, so a
 * change there moves all three.
 */
import { readMoment } from '../../localisation/dates';
import { lowerWord, upperWord } from '../../post_ride/ride_words';
import { type Fields, trimmed } from '../../toolkit/lenient_values';

export type ReservationUiStatus =
  'waiting_for_driver_commit' | 'driver_committed' | 'in_progress' | 'completed' | 'cancelled';

const UNDER_WAY: unknown[] = ['matched', 'accepted', 'driver_arrived', 'ongoing', 'in_progress'];

/**
 * Null covers a missing as well as an unreadable time.
 */
const millisecondsOf = (value: unknown) => readMoment(value)?.getTime() ?? null;

export const isReservationRide = (ride: Fields): boolean => ride.dispatch_type === 'reservation';

export const getScheduledAtMs = (ride: Fields): number | null => millisecondsOf(ride.scheduled_at);

/**
 * The first match wins, so the order carries meaning: a cancelled ride stays cancelled though it
 * has a driver and an execution time, and a completed one outranks a status that still says
 * ongoing. ride.status is compared exactly, so 'IN_PROGRESS' falls through to waiting, while the
 * reservation's own status goes through lowerWord first.
 */
export function getReservationUiStatus(ride: Fields): ReservationUiStatus {
  const own = lowerWord(ride.reservation_status ?? ride.reservationStatus);
  const isExecuted = ride.reservation_executed_at ?? ride.reservationExecutedAt;
  if (ride.status === 'cancelled' || own === 'cancelled') return 'cancelled';
  if (ride.status === 'completed' || own === 'completed' || isExecuted) return 'completed';
  if (UNDER_WAY.includes(ride.status)) return 'in_progress';
  const hasDriver = ride.reservation_locked === true || ride.reservation_driver_id;
  return hasDriver || own === 'accepted' || own === 'confirmed' ? 'driver_committed' : 'waiting_for_driver_commit';
}

const STATUS_LABELS: Record<ReservationUiStatus, string> = {
  waiting_for_driver_commit: 'Awaiting driver',
  driver_committed: 'Driver committed',
  in_progress: 'In progress',
  completed: 'Completed',
  cancelled: 'Cancelled',
};

/**
 * Always English: a screen takes its labels from `reservationTexts`.
 * @public
 */
export const getReservationUiStatusLabel = (status: ReservationUiStatus): string => STATUS_LABELS[status];

/** 0 for the open ones, then the completed, then the cancelled. */
const getReservationSection = (ride: Fields) => ['completed', 'cancelled'].indexOf(getReservationUiStatus(ride)) + 1;

export const isClosedReservation = (ride: Fields): boolean => getReservationSection(ride) > 0;

/**
 * The scheduled moment itself is already too late. A ride without a readable time stays
 * cancellable, and so does one under way before its time.
 */
export function canCancelReservation(ride: Fields, nowMs: number): boolean {
  const scheduledMs = getScheduledAtMs(ride);
  return isReservationRide(ride) && !isClosedReservation(ride) && (scheduledMs === null || nowMs < scheduledMs);
}

/**
 * An unreadable creation time falls back to the scheduled one, and 0 puts a ride with neither last
 * in its section.
 */
const getCreatedOrScheduledMs = (ride: Fields) =>
  millisecondsOf(ride.created_at ?? ride.createdAt) ?? millisecondsOf(ride.scheduled_at ?? ride.scheduledAt) ?? 0;

/**
 * Sorts a copy, as sort works in place and the input may be on display. Rides of one section
 * differ by 0, which lets the times decide.
 */
export const sortReservationsForList = <T extends Fields>(rides: readonly T[]): T[] =>
  [...rides].sort(
    (a, b) =>
      getReservationSection(a) - getReservationSection(b) || getCreatedOrScheduledMs(b) - getCreatedOrScheduledMs(a),
  );

/** Earliest first, those without a time last. */
export function sortReservationsByScheduledAtAsc(rides: readonly Fields[]): Fields[] {
  // With Infinity, two rides without a time would subtract to NaN; this gives 0 and keeps their
  // order.
  const timeOf = (ride: Fields) => getScheduledAtMs(ride) ?? Number.MAX_SAFE_INTEGER;
  return [...rides].sort((a, b) => timeOf(a) - timeOf(b));
}

/**
 * Null means there is nothing to read for, as with a blank passenger or a negative sign-in number.
 * A missing country only becomes null inside the key. Passenger p1 at sign-in 2 in US gives a JSON
 * array ending in "p1",2,"US", whose quoting keeps neighbouring parts from running together.
 */
export function buildPassengerReservationListScopeKey(scope: {
  passengerId: unknown;
  signIn: number;
  countryCode: unknown;
}): string | null {
  const { signIn } = scope;
  const passengerId = trimmed(scope.passengerId);
  if (!passengerId || !Number.isInteger(signIn) || signIn < 0) return null;
  const country = upperWord(scope.countryCode) || null;
  return JSON.stringify(['passenger_reservation_list_scope_v1', passengerId, signIn, country]);
}

/**
 * Two null keys are equal, hence the separate check that a key was there at all.
 */
export const canCommitPassengerReservationListResponse = (reply: {
  focused: boolean;
  requestEpoch: number;
  currentRequestEpoch: number;
  expectedScopeKey: string | null;
  currentScopeKey: string | null;
}): boolean =>
  reply.focused &&
  Number.isInteger(reply.requestEpoch) &&
  reply.requestEpoch === reply.currentRequestEpoch &&
  !!reply.expectedScopeKey &&
  reply.expectedScopeKey === reply.currentScopeKey;
