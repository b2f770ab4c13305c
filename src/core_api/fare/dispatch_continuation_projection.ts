/*
 * Proves that an untyped reply about continuing a dispatch is consistent for the ride and version
 * the caller holds, and gives it a type. The flag `available` picks the path: one side must offer
 * prices, a custom amount rule and other classes, the other must give a known reason and, for a
 * running search, a window. The helpers return booleans, and the exported function turns a false
 * into a single contract failure, so its code does not tell which rule failed.
 */
import { contractFailure } from '../contract_failure';
import {
  isPassengerContinuationCurrencyAmount,
  isPassengerContinuationPositiveCurrencyAmount,
  isPassengerFareExactNonnegativeDecimal,
} from './exact_decimal';
import {
  fareFields,
  isPassengerFareCurrencyCode,
  isPassengerFareRideClass,
  isPassengerFareUuid,
  type PassengerFareRideClass,
  passengerFareInstantMs,
} from './fare_forms';

export type DispatchContinuationUnavailableReason =
  | 'RIDE_ASSIGNED'
  | 'DRIVER_OFFER_ACTIVE'
  | 'SEARCH_IN_PROGRESS'
  | 'UNSUPPORTED_RIDE'
  | 'RIDE_NOT_ACTIVE'
  | 'PRICING_NOT_AVAILABLE'
  | 'NOT_AVAILABLE';

export type DispatchContinuationStandardOption = {
  option_kind: 'STANDARD_1' | 'STANDARD_2' | 'STANDARD_3';
  uplift_percent: string;
  proposed_total_exact: string;
  enabled: boolean;
  availability: 'AVAILABLE' | 'ALREADY_USED' | 'NOT_ABOVE_CURRENT_PRICE';
};

export type DispatchContinuationAlternativeClass = {
  vehicle_class: PassengerFareRideClass;
  available: boolean;
  currency_code: string;
  /**
   * Null for an available class; otherwise a lower-case code of at most 64 characters.
   */
  unavailable_reason: string | null;
  /**
   * Null goes with the reason `alternative_class_pricing_unavailable` alone; other classes have a
   * price above zero, even when unavailable.
   */
  total_exact: string | null;
};

export type DispatchSearchWindow = {
  window_id: string;
  window_sequence: number;
  vehicle_class: PassengerFareRideClass;
  opened_at: string;
  deadline_at: string;
  server_now: string;
  window_seconds: number;
};

type ProjectionIdentity = { ride_id: string; expected_version: number };

export type DispatchContinuationChoices = ProjectionIdentity & {
  available: true;
  rechoice_required: true;
  reason: 'CHOICES_AVAILABLE';
  vehicle_class: PassengerFareRideClass;
  currency_code: string;
  current_total_exact: string;
  standard_options: DispatchContinuationStandardOption[];
  custom_enabled: boolean;
  custom_min_total_exact: string | null;
  custom_max_total_exact: string | null;
  custom_disabled_reason: 'NO_CUSTOM_AMOUNT_AVAILABLE' | null;
  continue_current: { enabled: boolean; proposed_total_exact: string | null };
  alternative_classes: DispatchContinuationAlternativeClass[];
  search_window?: DispatchSearchWindow | null;
};

/** Prices and classes are proved only where a new choice is due. */
export type DispatchContinuationUnavailable = ProjectionIdentity &
  Partial<Omit<DispatchContinuationChoices, 'available' | 'rechoice_required' | 'reason'>> & {
    available: false;
    rechoice_required: boolean;
    reason: DispatchContinuationUnavailableReason;
  };

export type DispatchContinuationProjection = DispatchContinuationChoices | DispatchContinuationUnavailable;

/**
 * `satisfies` rejects an entry outside the union but does not notice a union member left out here,
 * so a new reason has to be added in both places. The entries are typed as unknown so that
 * `includes` takes an unchecked field.
 */
const UNAVAILABLE_REASONS: readonly unknown[] = [
  'RIDE_ASSIGNED',
  'DRIVER_OFFER_ACTIVE',
  'SEARCH_IN_PROGRESS',
  'UNSUPPORTED_RIDE',
  'RIDE_NOT_ACTIVE',
  'PRICING_NOT_AVAILABLE',
  'NOT_AVAILABLE',
] satisfies DispatchContinuationUnavailableReason[];
const OPTION_AVAILABILITIES: readonly unknown[] = ['AVAILABLE', 'ALREADY_USED', 'NOT_ABOVE_CURRENT_PRICE'];
/**
 * Lower-case words of letters and digits joined by single underscores, starting with a letter:
 * `no_online_drivers` fits, `No_drivers` and `no__drivers` do not.
 */
const ALTERNATIVE_REASON = /^[a-z][a-z0-9]*(?:_[a-z0-9]+)*$/;

/** Returns the projection itself, proved for the ride and version that the caller holds. */
export function assertPassengerDispatchContinuationProjection(
  projection: unknown,
  { rideId, expectedVersion }: { rideId: unknown; expectedVersion: unknown },
): DispatchContinuationProjection {
  const fields = fareFields(projection);
  // The comparison is strict: a ride id in other letter case or a version 7 sent as text fails.
  // `available` must be a real boolean, since a missing value takes neither path.
  const valid =
    fields.ride_id === rideId &&
    fields.expected_version === expectedVersion &&
    (fields.available === true ? offersChoices(fields) : fields.available === false && explainsItself(fields));
  if (!valid) throw contractFailure('dispatch_continuation_projection_invalid');
  return projection as DispatchContinuationProjection;
}

function offersChoices(fields: Record<string, unknown>): boolean {
  const continueCurrent = fareFields(fields.continue_current);
  return (
    fields.rechoice_required === true &&
    fields.reason === 'CHOICES_AVAILABLE' &&
    isPassengerContinuationCurrencyAmount(fields.current_total_exact) &&
    isCustomRange(fields) &&
    continueCurrent.enabled === true &&
    isPassengerContinuationCurrencyAmount(continueCurrent.proposed_total_exact) &&
    namesBothOtherClasses(fields) &&
    Array.isArray(fields.standard_options) &&
    fields.standard_options.length === 3 &&
    fields.standard_options.every(isStandardOption)
  );
}

function explainsItself(fields: Record<string, unknown>): boolean {
  if (typeof fields.rechoice_required !== 'boolean' || !UNAVAILABLE_REASONS.includes(fields.reason)) return false;
  // A search window is required while a search runs and must be null or absent for the other
  // reasons.
  const windowFits =
    fields.reason === 'SEARCH_IN_PROGRESS'
      ? isSearchWindow(fields.search_window, fields.vehicle_class)
      : fields.search_window == null;
  // Without a due choice the prices and classes are left unread. When a choice is due, the one
  // accepted reason is PRICING_NOT_AVAILABLE, with continuing disabled and without a price.
  if (!fields.rechoice_required) return windowFits;
  const continueCurrent = fareFields(fields.continue_current);
  return (
    windowFits &&
    fields.reason === 'PRICING_NOT_AVAILABLE' &&
    continueCurrent.enabled === false &&
    continueCurrent.proposed_total_exact === null &&
    namesBothOtherClasses(fields)
  );
}

/**
 * Enabled needs two amounts and no reason; disabled needs the reason and two nulls. A half-filled
 * mix fails either way.
 */
function isCustomRange(fields: Record<string, unknown>): boolean {
  const bounds = [fields.custom_min_total_exact, fields.custom_max_total_exact];
  if (fields.custom_enabled === true) {
    return fields.custom_disabled_reason === null && bounds.every(isPassengerContinuationCurrencyAmount);
  }
  return (
    fields.custom_enabled === false &&
    fields.custom_disabled_reason === 'NO_CUSTOM_AMOUNT_AVAILABLE' &&
    bounds.every((bound) => bound === null)
  );
}

/**
 * `index` comes from `every` and ties the kind to the place, so STANDARD_2 in first place fails
 * even when all three kinds are there.
 */
function isStandardOption(option: unknown, index: number): boolean {
  const fields = fareFields(option);
  return (
    fields.option_kind === `STANDARD_${index + 1}` &&
    isPassengerFareExactNonnegativeDecimal(fields.uplift_percent) &&
    isPassengerContinuationCurrencyAmount(fields.proposed_total_exact) &&
    typeof fields.enabled === 'boolean' &&
    OPTION_AVAILABILITIES.includes(fields.availability)
  );
}

function namesBothOtherClasses(fields: Record<string, unknown>): boolean {
  const alternatives = fields.alternative_classes;
  if (!isPassengerFareRideClass(fields.vehicle_class) || !isPassengerFareCurrencyCode(fields.currency_code))
    return false;
  if (!Array.isArray(alternatives) || alternatives.length !== 2) return false;
  // Three distinct entries prove that neither alternative repeats the other or the ride's own
  // class: ECONOMY with XL and ECONOMY gives a set of two and fails.
  const classes = new Set([fields.vehicle_class, ...alternatives.map((entry) => fareFields(entry).vehicle_class)]);
  return classes.size === 3 && alternatives.every((entry) => isAlternative(fareFields(entry), fields.currency_code));
}

function isAlternative(fields: Record<string, unknown>, currencyCode: unknown): boolean {
  const { available, unavailable_reason: reason, total_exact: total } = fields;
  if (!isPassengerFareRideClass(fields.vehicle_class) || fields.currency_code !== currencyCode) return false;
  if (available === true) return reason === null && isPassengerContinuationPositiveCurrencyAmount(total);
  if (available !== false || typeof reason !== 'string' || reason.length > 64) return false;
  return (
    ALTERNATIVE_REASON.test(reason) &&
    (reason === 'alternative_class_pricing_unavailable'
      ? total === null
      : isPassengerContinuationPositiveCurrencyAmount(total))
  );
}

/**
 * Rounding absorbs fractions of a second: a deadline 90.4 seconds after opening matches 90 but not
 * 91. The null tests stand before the subtraction because arithmetic would take a null instant as
 * 0. The length has to lie between 60 and 3600 seconds.
 */
function isSearchWindow(value: unknown, vehicleClass: unknown): boolean {
  const window = fareFields(value);
  const openedAt = passengerFareInstantMs(window.opened_at);
  const deadlineAt = passengerFareInstantMs(window.deadline_at);
  return (
    isPassengerFareUuid(window.window_id) &&
    isIntegerFrom(window.window_sequence, 1) &&
    isPassengerFareRideClass(window.vehicle_class) &&
    window.vehicle_class === vehicleClass &&
    passengerFareInstantMs(window.server_now) !== null &&
    isIntegerFrom(window.window_seconds, 60) &&
    window.window_seconds <= 3600 &&
    openedAt !== null &&
    deadlineAt !== null &&
    Math.round((deadlineAt - openedAt) / 1000) === window.window_seconds
  );
}

/**
 * False for text, fractions and NaN. As a type guard it also lets the caller compare
 * `window_seconds` with 3600 afterwards.
 */
function isIntegerFrom(value: unknown, least: number): value is number {
  return Number.isInteger(value) && (value as number) >= least;
}
