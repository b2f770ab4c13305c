/*
 * Works out what a passenger may choose once a search has run out without a driver, and what each
 * choice costs. `dispatchContinuation` describes the choices for the ride record, while
 * `choiceTotal`, `classTotal` and `isSearchOver` price and check the one picked. Both sides use
 * the same helpers for uplifts, the custom range and class fares, so a shown price matches the one
 * offered as long as the ride and its price drift stay the same.
 */
import type { World } from '../../world';
import { exactMoney, fareOf, RIDE_CLASSES, type RideClass } from '../fares';
import { hasDriver, isOver, type Ride } from '../ride';
import { type Rides, rides } from '../rides';

/** Per cent on the current fare. */
const UPLIFTS = [
  ['STANDARD_1', 10],
  ['STANDARD_2', 20],
  ['STANDARD_3', 30],
] as const;

export type ChoiceKind = (typeof UPLIFTS)[number][0] | 'CUSTOM' | 'CONTINUE_CURRENT';

/** What the passenger may do while nobody has taken the ride, as the ride record carries it. */
export function dispatchContinuation(world: World, ride: Ride): object {
  const { clock } = world;
  const common = { ride_id: ride.id, expected_version: ride.version, vehicle_class: ride.rideClass };
  // Takes the common fields along, so a closed answer still names the ride, version and class.
  const closed = (reason: string) => ({ ...common, available: false, rechoice_required: false, reason });
  if (ride.status === 'scheduled' || isOver(ride)) return closed('RIDE_NOT_ACTIVE');
  if (hasDriver(ride) || !ride.search) return closed('RIDE_ASSIGNED');

  if (ride.searchReason) return closed(ride.searchReason);

  const { windowId, sequence, openedAt, seconds } = ride.search;
  const deadline = openedAt + seconds * 1000;
  // At the deadline itself the window is over, as in `isSearchOver`; the two must agree, or
  // choices would be shown that a prepare refuses.
  if (clock.now() < deadline) {
    return {
      ...closed('SEARCH_IN_PROGRESS'),
      search_window: {
        window_id: windowId,
        window_sequence: sequence,
        vehicle_class: ride.rideClass,
        opened_at: new Date(openedAt).toISOString(),
        deadline_at: new Date(deadline).toISOString(),
        server_now: clock.iso(),
        window_seconds: seconds,
      },
    };
  }

  const currency = ride.town.currency.code;
  return {
    ...common,
    available: true,
    rechoice_required: true,
    reason: 'CHOICES_AVAILABLE',
    currency_code: currency,
    current_total_exact: exactMoney(ride.total),
    standard_options: UPLIFTS.map(([kind, percent]) => {
      // A used uplift stays in the list with its price but disabled; `choiceTotal` refuses it too.
      const used = ride.usedOptions.includes(kind);
      return {
        option_kind: kind,
        uplift_percent: String(percent),
        proposed_total_exact: exactMoney(withUplift(ride, percent)),
        enabled: !used,
        availability: used ? 'ALREADY_USED' : 'AVAILABLE',
      };
    }),
    custom_enabled: true,
    custom_min_total_exact: exactMoney(customRange(ride).least),
    custom_max_total_exact: exactMoney(customRange(ride).most),
    custom_disabled_reason: null,
    continue_current: { enabled: true, proposed_total_exact: exactMoney(ride.total) },
    alternative_classes: RIDE_CLASSES.filter((rideClass) => rideClass !== ride.rideClass).map((rideClass) => {
      const reason = rides(world).closedClasses.get(rideClass) ?? null;
      return {
        vehicle_class: rideClass,
        available: reason === null,
        currency_code: currency,
        unavailable_reason: reason,
        total_exact: exactMoney(classTotal(ride, rideClass)),
      };
    }),
  };
}

/** The fare of a choice, with its uplift; null when it isn't open. */
export function choiceTotal(
  ride: Ride,
  kind: ChoiceKind,
  custom: number | null,
): { total: number; upliftPercent: string } | null {
  // Keeps the present total and ignores `priceDrift`, unlike the standard uplifts.
  if (kind === 'CONTINUE_CURRENT') return { total: ride.total, upliftPercent: '0' };
  if (kind === 'CUSTOM') {
    const { least, most } = customRange(ride);
    if (custom === null || custom < least || custom > most) return null;
    // The percentage is worked back from the sum: 2500 on a total of 2000 gives `25.00`.
    return { total: custom, upliftPercent: (((custom - ride.total) * 100) / ride.total).toFixed(2) };
  }
  const percent = UPLIFTS.find(([name]) => name === kind)?.[1];
  if (percent === undefined || ride.usedOptions.includes(kind)) return null;
  return { total: withUplift(ride, percent), upliftPercent: String(percent) };
}

/**
 * A ride that isn't matching or has no search gives false, however much time has passed.
 */
export function isSearchOver(held: Rides, ride: Ride): boolean {
  const { search } = ride;
  return ride.status === 'matching' && !!search && held.world.clock.now() >= search.openedAt + search.seconds * 1000;
}

export function isRideClass(value: unknown): value is RideClass {
  return (RIDE_CLASSES as readonly unknown[]).includes(value);
}

/**
 * Priced afresh from the route, so uplifts already agreed on the present class don't carry over.
 */
export const classTotal = (ride: Ride, rideClass: RideClass): number =>
  raised(fareOf(ride.town, rideClass, ride.route), ride.priceDrift);

const raised = (total: number, percent: number) => Math.round((total * (100 + percent)) / 100);
/**
 * Uplift and drift are added before the one multiplication: 2000 with 10 per cent and a drift of 5
 * becomes 2300, not 2310.
 */
const withUplift = (ride: Ride, percent: number) => raised(ride.total, percent + ride.priceDrift);
/**
 * In hundredths, both ends included: a total of 2000 allows 2100 to 4000.
 */
const customRange = (ride: Ride) => ({ least: ride.total + 100, most: ride.total * 2 });
