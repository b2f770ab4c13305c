/*
 * Turns a parsed receipt and its ride into the display texts that the receipt cards print.
 * receiptView is the entry: it draws trip figures, waiting fare and vehicle from the helpers,
 * formats amounts in the receipt's currency or in Bonus, and groups the results by card. Figures
 * come from several places that may each lack them, so most of the work is picking the first
 * usable source in a fixed order. A row without a usable text gets a dash rather than
 * disappearing. It is a plain calculation without state, repeated whenever the caller asks.
 */
import { type Ride, rideCar, rideDriver } from '../../core_api/endpoints/ride';
import { formatCurrencyAmount, sumExactAmounts } from '../../localisation/exact_money';
import type { PassengerTextKey, TranslateText } from '../../localisation/text_keys';
import {
  formatPassengerDistanceKilometers,
  formatPassengerDistanceMeters,
  resolvePassengerDistanceUnit,
} from '../../ride_request/distance_units';
import { type Fields, fieldsOf, firstText, numberOrNull, textOf } from '../../toolkit/lenient_values';
import { positiveAmount, REMAINDER_CODES, ZERO_MONEY } from '../exact_money_text';
import { passengerHistoryPaymentMethodLabelKey } from '../history/payment_truth';
import { lowerWord, momentText, type RideReader, shortId } from '../ride_words';
import {
  isBonusReceiptLineItemCode,
  type PassengerReceipt,
  passengerReceiptReconciliationLabelKeys,
  passengerSplitFiatLabelKey,
  remainderLabelKey,
} from './receipt_read_model';

export type ReceiptRow = { label: string; value: string };

const WAIT_CODES = ['paid_pickup_wait_fee_included', 'paid_stop_wait_fee_included', 'waiting_fee'];

/**
 * The two codes for a released bonus lead to the same label. Remainder codes are missing on
 * purpose of the lookup: their wording depends on the payment method.
 */
const LINE_LABELS = new Map<string, PassengerTextKey>([
  ['ride_fare', 'rides.receipt.rideFareLine'],
  ['trusted_driver_personal_pickup', 'rides.receipt.trustedPickupFare'],
  ['bonus_fare_portion', 'rides.receipt.bonusFarePortion'],
  ['platform_bonus_fee', 'rides.receipt.platformBonusFee'],
  ['passenger_bonus_debit', 'rides.receipt.bonusUsed'],
  ['bonus_released_unused', 'rides.receipt.unusedBonusReleased'],
  ['unused_bonus_authorization_released', 'rides.receipt.unusedBonusReleased'],
  ['paid_pickup_wait_fee_included', 'rides.receipt.pickupWaitingFee'],
  ['paid_stop_wait_fee_included', 'rides.receipt.stopWaitingFee'],
  ['waiting_fee', 'rides.receipt.waitingFee'],
]);

/**
 * A known code is worded by the app; otherwise the server's own label is used, and the bare code
 * if that is empty.
 */
function receiptLineItemLabel(item: PassengerReceipt['line_items'][number], method: string, t: TranslateText): string {
  const key = REMAINDER_CODES.includes(item.code) ? remainderLabelKey(method) : LINE_LABELS.get(item.code);
  return key ? t(key) : textOf(item.label) || item.code;
}

/**
 * Zero and negative numbers are passed over like missing ones, so a zero in one source doesn't
 * hide a real figure in a later one.
 */
const firstNumber = (values: unknown[]) => values.map(numberOrNull).find((number) => number !== null && number > 0);

/**
 * An amount of 3.5000 reads 3.50 Bonus, with no currency sign.
 */
const bonusText = (amount: string) => `${Number(amount).toFixed(2)} Bonus`;

function paidWaitFare({ pricing_details, line_items }: PassengerReceipt): unknown {
  const stated = fieldsOf(pricing_details.components).paid_wait_fare;
  // A stated zero counts as an answer and stops the search; the waiting lines are added up just
  // when no number is stated.
  if (numberOrNull(stated) !== null) return stated;
  const waits = line_items.filter(({ code }) => WAIT_CODES.includes(code));
  // Starting from zero money gives the sum something to work on when the receipt has no waiting
  // lines.
  return sumExactAmounts([ZERO_MONEY, ...waits.map(({ amount }) => amount)]);
}

function tripFigures(ride: Ride, pricing: Fields, { t, mobileContext }: RideReader) {
  const snapshot = fieldsOf(ride.pricing_snapshot);
  const breakdown = fieldsOf(snapshot.breakdown ?? snapshot.breakdown_json);
  // Goes through one source completely before the next: both names on the ride, then both on the
  // snapshot, then both on the breakdown.
  const stated = (...names: string[]) => [ride, snapshot, breakdown].flatMap((from) => names.map((name) => from[name]));
  const unit = resolvePassengerDistanceUnit({
    explicitDistanceUnit: firstText([pricing.distance_unit, snapshot.distance_unit, breakdown.distance_unit]),
    record: ride,
    mobileContext,
  });
  const minutes = firstNumber([pricing.duration_minutes, ...stated('duration_minutes', 'duration_min')]);
  const seconds = firstNumber(stated('duration_seconds'));
  const inMinutes = (count: number) => `${count} ${t('rides.min')}`;
  // A ride of 20 seconds rounds to 0 and is raised to 1 minute; 90 seconds become 2. It serves
  // when no source gives minutes.
  const fromSeconds = seconds ? inMinutes(Math.max(1, Math.round(seconds / 60))) : null;
  // Kilometres are preferred, and metres step in when the first formatter returns null or
  // undefined. Waiting counts full minutes, so 119 paid seconds show as 1, and a missing or
  // negative figure as 0.
  return {
    distance:
      formatPassengerDistanceKilometers(firstNumber(stated('distance_km')), unit) ??
      formatPassengerDistanceMeters(firstNumber(stated('distance_meters')), unit),
    duration: minutes ? inMinutes(Math.round(minutes)) : fromSeconds,
    wait: inMinutes(Math.floor(Math.max(0, numberOrNull(pricing.paid_wait_seconds) ?? 0) / 60)),
  };
}

function vehicleText(ride: Ride): string | null {
  const { color, make, model, plate } = rideCar(ride);
  // The plate stands in when colour, make and model are all missing; it isn't added to them.
  return [color, make, model].filter(Boolean).join(' ') || plate;
}

/** Every text of a receipt, as the server states its figures. */
export function receiptView(receipt: PassengerReceipt, ride: Ride, rideId: string, reader: RideReader) {
  const { t, language } = reader;
  const { pricing_details: pricing, line_items: lines, payment_method: method } = receipt;
  const components = fieldsOf(pricing.components);
  // An amount that can't be formatted becomes an empty text, which row then turns into a dash.
  const formatReceiptMoney = (value: unknown) =>
    formatCurrencyAmount(value, pricing.currency, { language, invalidText: '' });
  const row = (key: PassengerTextKey, value: string | null | undefined) => ({ label: t(key), value: value || '-' });
  const moneyRow = (key: PassengerTextKey, value: unknown) => row(key, formatReceiptMoney(value));
  // A missing figure is shown as missing; only a stated zero is left out.
  const unlessZero = (key: PassengerTextKey, value: unknown) => (Number(value) === 0 ? [] : [moneyRow(key, value)]);
  // The order of the codes decides, not the order of the lines: a passenger_bonus_debit line wins
  // over a bonus_fare_portion line that comes before it.
  const lineOf = (...codes: string[]) => codes.flatMap((code) => lines.filter((line) => line.code === code))[0]?.amount;

  // Null rather than a dash, so that the final fare row can fall back on it and still end in a
  // dash when both are missing.
  const total = positiveAmount(receipt.total_payable_amount) ? formatReceiptMoney(receipt.total_payable_amount) : null;
  const bonusUsed = lineOf('passenger_bonus_debit', 'bonus_fare_portion');
  const check = fieldsOf(receipt.terminal_reconciliation);
  // Built on every call but used just when the server reports reconciliation_required; check is
  // null otherwise and its card is left out.
  const checkKeys = passengerReceiptReconciliationLabelKeys(method);
  const trip = tripFigures(ride, pricing, reader);
  const timeFare = formatReceiptMoney(components.time_fare);
  const waitFare = formatReceiptMoney(paidWaitFare(receipt));
  // The first of these with text wins, and the ride's creation time is the last resort in the
  // details below.
  const completedAt = firstText([ride.completed_at, ride.completed_time, ride.finished_at, ride.updated_at]);

  // Null for split or check tells ReceiptCards to leave that part out. The summary keeps the order
  // of the receipt's lines, and each line is shown, including those whose code the app doesn't
  // know.
  return {
    rideId: shortId(ride.id || rideId),
    total: total ?? '-',
    split: receipt.is_split_ride
      ? [
          moneyRow(passengerSplitFiatLabelKey(method, receipt.payment_method_status), lineOf(...REMAINDER_CODES)),
          row('rides.receipt.bonusUsed', bonusUsed && bonusText(bonusUsed)),
        ]
      : null,
    check:
      lowerWord(check.status) === 'reconciliation_required'
        ? {
            body: t(checkKeys.body),
            rows: [
              moneyRow(checkKeys.required, check.required_cash_card_amount),
              moneyRow(checkKeys.confirmed, check.confirmed_cash_card_amount),
              moneyRow('rides.receipt.paymentDifference', check.shortfall_amount),
            ],
          }
        : null,
    tiles: [
      row('rides.receipt.distance', trip.distance),
      row('rides.receipt.time', [trip.duration, timeFare].filter(Boolean).join('\n')),
      row('rides.receipt.wait', `${trip.wait}\n${waitFare}`),
    ],
    details: [
      row('rides.receipt.driver', rideDriver(ride).firstName),
      row('rides.receipt.vehicle', vehicleText(ride)),
      row('rides.receipt.payment', t(passengerHistoryPaymentMethodLabelKey(method))),
      row('rides.receipt.completed', momentText(completedAt ?? ride.created_at, language)),
    ],
    fare: [
      moneyRow('rides.receipt.acceptedFare', pricing.accepted_fare),
      moneyRow('rides.receipt.baseFare', components.base_fare),
      moneyRow('rides.receipt.distanceFare', components.distance_fare),
      row('rides.receipt.timeFare', timeFare),
      row('rides.receipt.paidWaitFare', waitFare),
      ...(Number(components.trusted_pickup_fare) > 0
        ? [moneyRow('rides.receipt.trustedPickupFare', components.trusted_pickup_fare)]
        : []),
      ...unlessZero('rides.receipt.serviceFee', components.service_fee),
      ...unlessZero('rides.receipt.otherAdjustment', components.other_pricing_adjustment),
      row('rides.receipt.finalFare', formatReceiptMoney(pricing.final_fare) || total),
      moneyRow('rides.receipt.fareChange', pricing.change_amount),
    ],
    summary: lines.map((line) => ({
      label: receiptLineItemLabel(line, method, t),
      value: isBonusReceiptLineItemCode(line.code) ? bonusText(line.amount) : formatReceiptMoney(line.amount),
    })),
  };
}
