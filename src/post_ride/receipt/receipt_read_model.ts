/*
 * Decides whether a server reply can be shown as the receipt of a given ride, and chooses the text
 * keys that depend on how the ride was paid. Two parsers cover the ordinary receipt and the one
 * funded by a company. Each checks the shape with zod, then that the reply belongs to the ride,
 * then that its amounts agree, and gives null as soon as one of these fails. The code keeps no
 * state, so the parsers can be called in either order.
 */
import { z } from 'zod';
import { normalizeCurrencyCode } from '../../localisation/exact_money';
import type { PassengerTextKey } from '../../localisation/text_keys';
import { fieldsOf, trimmed } from '../../toolkit/lenient_values';
import {
  filledText,
  lineItemAmount,
  lineItems,
  linesWith,
  money,
  positiveAmount,
  RELEASED_BONUS_CODES,
  REMAINDER_CODES,
  storedMoney,
  ZERO_MONEY,
} from '../exact_money_text';
import { isSettledStatus, lowerWord, paymentMethod } from '../ride_words';

const FIRST_SCHEMA = 'ride_payment_receipt_read_model_v1';

/**
 * Shared by both receipt shapes. As literals, a missing or different flag fails the whole parse.
 */
const receiptFrame = {
  generated_from_backend_truth: z.literal(true),
  ride_cancelled: z.literal(false),
  receipt_available: z.literal(true),
};

/**
 * Loose objects keep the fields that aren't listed, and later code relies on that: ride_id,
 * passenger_id and terminal_reconciliation are read from the parsed receipt. The last pipe on
 * currency refuses a code for which the normaliser returns something other than text.
 */
const ordinaryReceipt = z.looseObject({
  ...receiptFrame,
  schema: z.literal(FIRST_SCHEMA),
  payment_method: paymentMethod,
  payment_method_status: filledText,
  is_split_ride: z.boolean(),
  total_payable_amount: money,
  pricing_details: z.looseObject({ currency: z.string().transform(normalizeCurrencyCode).pipe(z.string()) }),
  line_items: lineItems,
});

export type PassengerReceipt = z.infer<typeof ordinaryReceipt>;

/** The receipt with its amounts in four decimals, or null when it isn't this ride's or disagrees with itself. */
export function parsePassengerReceiptReadModel(
  reply: unknown,
  ride: { rideId: string; passengerId: unknown; rideStatus: unknown },
): PassengerReceipt | null {
  const [rideId, passengerId] = [ride.rideId.trim(), trimmed(ride.passengerId)];
  const receipt = ordinaryReceipt.safeParse(reply).data;
  if (!receipt || !rideId || lowerWord(ride.rideStatus) !== 'completed') return null;
  // The ride id must match in every case; the passenger id is compared when the ride states one.
  if (trimmed(receipt.ride_id) !== rideId || (passengerId && trimmed(receipt.passenger_id) !== passengerId))
    return null;
  const { line_items: lines, total_payable_amount: total } = receipt;
  const remainder = lineItemAmount(lines, REMAINDER_CODES);
  // The ride_fare line has to repeat the payable total, and there must be a remainder line amount
  // to show.
  if (lineItemAmount(lines, ['ride_fare']) !== total || remainder === null) return null;
  // With a total of 10.0000, an unsplit ride needs a remainder of 10.0000 and no
  // bonus_fare_portion line at all. A split ride needs a bonus_fare_portion above zero.
  const agrees = receipt.is_split_ride
    ? positiveAmount(lineItemAmount(lines, ['bonus_fare_portion']))
    : remainder === total && linesWith(lines, ['bonus_fare_portion']).length === 0;
  return agrees ? receipt : null;
}

const nothing = z.literal(ZERO_MONEY);

/**
 * The passenger's own amounts must all be zero here, while authoritative_fare carries what the
 * ride cost. Other funding fields pass through loosely and are checked in parsePilotReceipt, since
 * their rules depend on the schema.
 */
const pilotReceipt = z.looseObject({
  ...receiptFrame,
  schema: z.enum([FIRST_SCHEMA, 'ride_payment_receipt_read_model_v2']),
  payment_mode: z.literal('company_pilot'),
  total_payable_amount: nothing,
  pricing_details: z.looseObject({ currency: z.string().regex(/^[A-Z]{3}$/) }),
  pilot_funding: z.looseObject({
    approved: z.literal(true),
    passenger_paid_amount: nothing,
    passenger_payable_amount: nothing,
    authoritative_fare: storedMoney,
  }),
});

/**
 * Removing the point turns 12.3400 into the integer 123400, so sums are compared without rounding
 * errors.
 */
const tenThousandths = storedMoney.transform((text) => Number(text.replace('.', ''))).pipe(z.int());

/** The passenger's Bonus pays first and the company the rest. */
const sharedFunding = z
  .object({
    model_version: z.literal(2),
    accounting_ready: z.literal(true),
    bonus_state: z.literal('CAPTURED'),
    authoritative_fare: tenThousandths,
    company_funded_amount: tenThousandths,
    bonus_amount: tenThousandths,
    bonus_fiat: tenThousandths,
  })
  .refine(
    (funding) =>
      funding.company_funded_amount + funding.bonus_fiat === funding.authoritative_fare &&
      (funding.bonus_amount === 0) === (funding.bonus_fiat === 0),
  );

export type PilotReceipt = z.infer<typeof pilotReceipt> & { currency: string };

/** The receipt of a ride that a company's programme paid in full. */
export function parsePilotReceipt(reply: unknown, record: unknown): PilotReceipt | null {
  const ride = fieldsOf(record);
  if (ride.status !== 'completed' || !ride.passenger_id) return null;
  const receipt = pilotReceipt.safeParse(reply).data;
  // The receipt may still be undefined here, hence the optional access; the next line refuses that
  // case.
  const isOfRide =
    trimmed(receipt?.ride_id) === trimmed(ride.id) && trimmed(receipt?.passenger_id) === trimmed(ride.passenger_id);
  if (!receipt || !isOfRide) return null;
  const funding = receipt.pilot_funding;
  // In the first schema the company amount must equal the fare. In the second, company and bonus
  // add up to it: 90000 and 10000 make 100000, and the bonus must then be nonzero in both of its
  // fields.
  const addsUp =
    receipt.schema === FIRST_SCHEMA
      ? funding.company_funded_amount === funding.authoritative_fare
      : sharedFunding.safeParse(funding).success;
  return addsUp ? { ...receipt, currency: receipt.pricing_details.currency } : null;
}

/**
 * Lines with these codes are counted in Bonus, so receiptView doesn't format them as currency.
 */
const BONUS_CODES = ['bonus_fare_portion', 'platform_bonus_fee', 'passenger_bonus_debit', ...RELEASED_BONUS_CODES];

export const isBonusReceiptLineItemCode = (code: unknown): boolean => BONUS_CODES.includes(trimmed(code));

const REMAINDER_LABELS = new Map<string, PassengerTextKey>([
  ['cash', 'rides.receipt.cashRemainder'],
  ['phone_transfer', 'rides.receipt.phoneTransferRemainder'],
  ['card', 'rides.receipt.cardRemainder'],
]);

export const remainderLabelKey = (method: unknown): PassengerTextKey =>
  REMAINDER_LABELS.get(lowerWord(method)) ?? 'rides.receipt.paymentRemainder';

/**
 * Settlement changes the wording for cash alone; the other methods keep their remainder label
 * whatever the status.
 */
export const passengerSplitFiatLabelKey = (method: unknown, status: unknown): PassengerTextKey =>
  lowerWord(method) === 'cash' && isSettledStatus(status) ? 'rides.receipt.cashConfirmed' : remainderLabelKey(method);

/**
 * The three keys belong together: body explains the mismatch, and the other two label the amounts
 * compared. Card falls under the default, as does a method that isn't known.
 */
export function passengerReceiptReconciliationLabelKeys(
  method: unknown,
): Record<'body' | 'required' | 'confirmed', PassengerTextKey> {
  switch (lowerWord(method)) {
    case 'cash':
      return {
        body: 'rides.receipt.paymentReconciliationBody',
        required: 'rides.receipt.cashRequired',
        confirmed: 'rides.receipt.cashConfirmed',
      };
    case 'phone_transfer':
      return {
        body: 'rides.receipt.paymentReconciliationPhoneTransferBody',
        required: 'rides.receipt.phoneTransferRequired',
        confirmed: 'rides.receipt.phoneTransferConfirmedByDriver',
      };
    default:
      return {
        body: 'rides.receipt.paymentReconciliationGenericBody',
        required: 'rides.receipt.paymentRequired',
        confirmed: 'rides.receipt.paymentConfirmed',
      };
  }
}
