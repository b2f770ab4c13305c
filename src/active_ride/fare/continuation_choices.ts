/*
 * Turns the server's projection of how a search may go on into what the panel shows, and works out
 * the exact total that stands behind each option. Amounts stay decimal strings or bigints
 * throughout, so comparisons suffer no floating-point rounding. The display builders and
 * offeredContinuationTotal read the same option data, which keeps the price on a button and the
 * price checked for it in step. Nothing here holds state or calls the server.
 */
import type { PassengerContinuationOptionKind } from '../../core_api/fare/dispatch_continuation_prepared';
import type {
  DispatchContinuationChoices,
  DispatchContinuationProjection,
  DispatchContinuationStandardOption,
} from '../../core_api/fare/dispatch_continuation_projection';
import {
  isPassengerContinuationCurrencyAmount,
  isPassengerFareExactNonnegativeDecimal,
  parsePassengerFareScaledInteger,
  scalePassengerFareInteger,
} from '../../core_api/fare/exact_decimal';
import type { PassengerFareRideClass } from '../../core_api/fare/fare_forms';
import { formatCurrencyAmount } from '../../localisation/exact_money';
import type { PassengerTextKey, TranslateText } from '../../localisation/text_keys';
import { textOf } from '../../toolkit/lenient_values';

/**
 * The exact totals are for checking an entry and the price texts for display.
 * customUnavailableText is filled in even while customEnabled is true, so the flag must decide
 * whether to show it.
 */
export type PassengerContinuationChoices = {
  currentPriceText: string;
  continueCurrentEnabled: boolean;
  standardOptions: {
    optionKind: DispatchContinuationStandardOption['option_kind'];
    label: string;
    priceText: string;
    enabled: boolean;
    unavailableText: string | null;
  }[];
  customEnabled: boolean;
  customMinTotalExact: string | null;
  customMaxTotalExact: string | null;
  customMinPriceText: string | null;
  customMaxPriceText: string | null;
  customUnavailableText: string;
};

const OPTION_UNAVAILABLE = {
  ALREADY_USED: 'activeRide.continuation.optionAlreadyUsed',
  NOT_ABOVE_CURRENT_PRICE: 'activeRide.continuation.optionNotAboveCurrent',
} as const;

/**
 * The key type admits null so that a class without a reason can be looked up directly; it finds no
 * entry and gets the general text.
 */
const CLASS_UNAVAILABLE = new Map<string | null, PassengerTextKey>([
  ['no_online_drivers', 'activeRide.continuation.noOnlineDrivers'],
  ['no_eligible_premium_supply_in_current_city', 'activeRide.continuation.premiumNoSupply'],
  ['premium_city_scope_unavailable', 'activeRide.continuation.premiumCityUnavailable'],
  ['premium_supply_source_unavailable', 'activeRide.continuation.premiumCheckUnavailable'],
  ['alternative_class_supply_source_unavailable', 'activeRide.continuation.availabilityCheckUnavailable'],
  ['alternative_class_pricing_unavailable', 'activeRide.continuation.alternativePriceUnavailable'],
]);

export const passengerContinuationAlternativeReasonMessageKey = (reason: string | null): PassengerTextKey =>
  CLASS_UNAVAILABLE.get(reason) ?? 'activeRide.continuation.typeUnavailable';

export const fareAmountText = (amount: unknown, currency: unknown, t: TranslateText): string =>
  formatCurrencyAmount(amount, currency, { invalidText: t('activeRide.fareReconsent.amountUnavailable') });

/**
 * Whole numbers pass untouched, since stripping zeros from "100" would change its value. With a
 * point, "12.50" becomes "12.5" and "12.00" becomes "12".
 */
const withoutTrailingZeros = (figure: string): string => (figure.includes('.') ? figure.replace(/\.?0*$/, '') : figure);

export const formatContinuationUpliftPercent = withoutTrailingZeros;

/** In units of the finest fraction that an amount may have; null for what is no exact, unsigned decimal. */
function finestUnits(amount: unknown): bigint | null {
  // Bringing each figure to 18 decimals makes them comparable as integers: "1.5" and "1.50" both
  // give 1500000000000000000n.
  const parsed = isPassengerFareExactNonnegativeDecimal(amount) ? parsePassengerFareScaledInteger(amount) : null;
  return parsed && scalePassengerFareInteger(parsed, 18).units;
}

/** An amount finer than the currency is outside: the server would refuse it. */
export function isPassengerContinuationCustomTotalWithinRange(range: {
  value: unknown;
  minimum: unknown;
  maximum: unknown;
}): boolean {
  // Trailing zeros go first, so "12.350" is judged as "12.35" and passes where that does, while
  // "12.351" keeps its extra digit.
  if (!isPassengerContinuationCurrencyAmount(withoutTrailingZeros(textOf(range.value)))) return false;
  const [value, minimum, maximum] = [finestUnits(range.value), finestUnits(range.minimum), finestUnits(range.maximum)];
  // Both bounds are inclusive. A value or bound that can't be read makes the answer false, so a
  // range without a minimum or maximum admits nothing.
  return value !== null && minimum !== null && maximum !== null && minimum <= value && value <= maximum;
}

/** The total that the passenger sees beside an option; null when the option isn't on offer. */
export function offeredContinuationTotal(
  choices: DispatchContinuationChoices,
  optionKind: PassengerContinuationOptionKind,
  customTotalExact: string | null,
): string | null {
  // The current price stands in the projection even when going on with it is disabled, hence the
  // check of the flag before returning it.
  if (optionKind === 'CONTINUE_CURRENT') return choices.continue_current.enabled ? choices.current_total_exact : null;
  if (optionKind === 'CUSTOM') {
    const range = { minimum: choices.custom_min_total_exact, maximum: choices.custom_max_total_exact };
    const isOffered = isPassengerContinuationCustomTotalWithinRange({ value: customTotalExact, ...range });
    // The total is returned without trailing zeros, so "13.00" comes back as "13"; compare it with
    // other totals by value, not as text.
    return choices.custom_enabled && isOffered && customTotalExact ? withoutTrailingZeros(customTotalExact) : null;
  }
  // A disabled option is treated like an unknown one: both end in null.
  const option = choices.standard_options.find((entry) => entry.option_kind === optionKind && entry.enabled);
  return option?.proposed_total_exact ?? null;
}

export function buildPassengerContinuationChoices(
  projection: DispatchContinuationProjection | null,
  t: TranslateText,
): PassengerContinuationChoices | null {
  // An unavailable projection gives no choices at all, whereas continuationClassInputs can still
  // list its classes.
  if (!projection?.available) return null;
  const money = (amount: string) => fareAmountText(amount, projection.currency_code, t);
  const { custom_min_total_exact: least, custom_max_total_exact: most } = projection;
  return {
    currentPriceText: money(projection.current_total_exact),
    continueCurrentEnabled: projection.continue_current.enabled,
    standardOptions: projection.standard_options.map((option) => ({
      optionKind: option.option_kind,
      label: `+${formatContinuationUpliftPercent(option.uplift_percent)}%`,
      priceText: money(option.proposed_total_exact),
      enabled: option.enabled,
      unavailableText: option.availability === 'AVAILABLE' ? null : t(OPTION_UNAVAILABLE[option.availability]),
    })),
    customEnabled: projection.custom_enabled,
    customMinTotalExact: least,
    customMaxTotalExact: most,
    customMinPriceText: least && money(least),
    customMaxPriceText: most && money(most),
    customUnavailableText: t('activeRide.continuation.customMaximumReached'),
  };
}

/**
 * optionTypes holds every class listed, in the server's order. Each of them then appears in
 * availableTypes or has a reason text; a price may accompany either.
 */
export type PassengerContinuationClasses = {
  optionTypes: PassengerFareRideClass[];
  availableTypes: PassengerFareRideClass[];
  priceTextByType: Partial<Record<PassengerFareRideClass, string>>;
  unavailableReasonTextByType: Partial<Record<PassengerFareRideClass, string>>;
};

/** The other classes as the panel shows them. */
export function continuationClassInputs(
  projection: DispatchContinuationProjection | null,
  t: TranslateText,
): PassengerContinuationClasses {
  const inputs: PassengerContinuationClasses = {
    optionTypes: [],
    availableTypes: [],
    priceTextByType: {},
    unavailableReasonTextByType: {},
  };
  // The classes of a projection are proved only where a new choice is due.
  if (!projection?.rechoice_required) return inputs;
  for (const { vehicle_class: type, ...offer } of projection.alternative_classes ?? []) {
    inputs.optionTypes.push(type);
    // The price is kept for an unavailable class too, so it can be shown beside the reason.
    if (offer.total_exact !== null) {
      inputs.priceTextByType[type] = fareAmountText(offer.total_exact, offer.currency_code, t);
    }
    if (projection.available && offer.available) inputs.availableTypes.push(type);
    else {
      // While the projection as a whole is unavailable, the general text replaces the class's own
      // reason, even for a class that is itself on offer.
      inputs.unavailableReasonTextByType[type] = t(
        projection.available
          ? passengerContinuationAlternativeReasonMessageKey(offer.unavailable_reason)
          : 'activeRide.continuation.recoveryActionDisabled',
      );
    }
  }
  return inputs;
}
