/*
 * Decides whether a settlement from the server may be shown to a passenger, and gives the words
 * for its state. A value first has to fit a strict schema, then belong to the expected ride and
 * country, and last agree with itself about what its state means. One miss in this chain rejects
 * the whole record. A separate check tells from a failed read whether a settlement already on
 * screen has to go.
 */
import { z } from 'zod';
import { failureDetail, isDefiniteStatus } from '../../core_api/api_failure';
import { UUID_PATTERN } from '../../core_api/uuid';
import type { PassengerTextKey } from '../../localisation/text_keys';
import { fieldsOf, isRecord } from '../../toolkit/lenient_values';
import { filledText, positiveAmount, storedMoney } from '../exact_money_text';
import { upperWord } from '../ride_words';

/**
 * Adding a state here makes the compiler ask for its entries in both tables below.
 */
export const transferState = z.enum([
  'AWAITING_TRANSFER',
  'PASSENGER_REPORTED_SENT',
  'DRIVER_CONFIRMED_RECEIVED',
  'PROBLEM_REPORTED',
]);
export type PhoneTransferState = z.infer<typeof transferState>;

export const problemCode = z.enum(['NOT_RECEIVED', 'LESS_THAN_EXPECTED', 'AMOUNT_MISMATCH', 'OTHER']);

export const uuid = z.string().regex(UUID_PATTERN);
/**
 * Capitals are required, which is why the country it is compared with goes through `upperWord`
 * first.
 */
export const countryCode = z.string().regex(/^[A-Z]{2}$/);

/** What the record says whether its recipient is revealed or withheld. */
export const settlementFrame = {
  schema: z.literal('ride_phone_transfer_settlement_v1'),
  version: z.literal(1),
  revision: z.int().min(1),
  terminal: z.boolean(),
  party_confirmed: z.boolean(),
  terminal_truth_ready: z.literal(true),
  terminal_truth_blocker_code: z.null(),
};

/**
 * Unknown extra fields are let through, but the listed ones must fit exactly. The literals are
 * promises of the record: a settlement that claims a confirmation by the bank, for example, is
 * refused.
 */
const revealedSettlement = z.looseObject({
  ...settlementFrame,
  ride_id: uuid,
  payment_method: z.literal('PHONE_TRANSFER'),
  settlement_id: uuid,
  state: transferState,
  problem_code: problemCode.nullable(),
  country_code: countryCode,
  currency_code: z.string().regex(/^[A-Z]{3}$/),
  expected_amount: storedMoney.refine(positiveAmount),
  recipient: z.looseObject({
    identifier_type: z.literal('PHONE_NUMBER'),
    identifier: z.string().regex(/^\+[1-9]\d{7,14}$/),
    mask: filledText,
  }),
  public_ride_reference: filledText,
  transfer_comment: filledText,
  instruction_template_version: filledText,
  requires_passenger_action: z.boolean(),
  requires_driver_action: z.boolean(),
  passenger_safe_next_action: z.string(),
  driver_safe_next_action: z.string(),
  unresolved_settlement_must_remain_reachable: z.boolean(),
  rating_available: z.literal(true),
  frontend_calculation_allowed: z.literal(false),
  bank_confirmed: z.literal(false),
  provider_confirmed: z.literal(false),
  orva_verified_bank_recipient: z.literal(false),
  no_automatic_refund: z.literal(true),
  recipient_revealed_for_exact_settlement: z.literal(true),
});

export type PhoneTransferSettlement = z.infer<typeof revealedSettlement>;

/**
 * The pair that the server must send with each state; another wording makes the record
 * unacceptable.
 */
const NEXT_ACTIONS: Record<PhoneTransferState, [passenger: string, driver: string]> = {
  AWAITING_TRANSFER: ['REPORT_TRANSFER_SENT', 'WAIT_FOR_PASSENGER_REPORT'],
  PASSENGER_REPORTED_SENT: ['WAIT_FOR_DRIVER_CONFIRMATION', 'CONFIRM_RECEIVED_OR_REPORT_PROBLEM'],
  DRIVER_CONFIRMED_RECEIVED: ['NONE_REQUIRED', 'NONE_REQUIRED'],
  PROBLEM_REPORTED: ['CONTACT_SUPPORT', 'WAIT_FOR_GOVERNED_REVIEW'],
};

/**
 * Compares the fields that follow from the state with that state. For AWAITING_TRANSFER there must
 * be no problem code, the passenger and not the driver must act, the record must be neither
 * terminal nor confirmed, and it must remain reachable.
 */
function agreesWithItsState(record: PhoneTransferSettlement): boolean {
  const { state } = record;
  const [passengerAction, driverAction] = NEXT_ACTIONS[state];
  // A reported problem isn't an end: such a record still has to be open and reachable.
  const isOver = state === 'DRIVER_CONFIRMED_RECEIVED';
  return (
    (record.problem_code !== null) === (state === 'PROBLEM_REPORTED') &&
    record.requires_passenger_action === (state === 'AWAITING_TRANSFER') &&
    record.requires_driver_action === (state === 'PASSENGER_REPORTED_SENT') &&
    record.passenger_safe_next_action === passengerAction &&
    record.driver_safe_next_action === driverAction &&
    record.terminal === isOver &&
    record.party_confirmed === isOver &&
    record.unresolved_settlement_must_remain_reachable === !isOver
  );
}

/** The record itself when every rule holds. People send money by what it says, so anything less is not shown. */
export function normalizePassengerPhoneTransferSettlement(
  value: unknown,
  rideId: string,
  country: unknown,
): PhoneTransferSettlement | null {
  // A value that doesn't fit gives undefined here instead of throwing.
  const record = revealedSettlement.safeParse(value).data;
  // The ride is compared first: undefined never equals a string, so the later checks run with a
  // parsed record.
  const isAccepted =
    record?.ride_id === rideId && record.country_code === upperWord(country) && agreesWithItsState(record);
  // Hands back the caller's own object, not the parsed copy, so its identity is kept.
  return isAccepted ? (value as PhoneTransferSettlement) : null;
}

/** Whether a failed read means that the settlement on screen is no longer this passenger's to see. */
export function shouldInvalidatePassengerPhoneTransferReadFailure(failure: unknown): boolean {
  // The status of the response goes before the failure's own.
  const { response, status: ownStatus, code, message } = fieldsOf(failure);
  const status = Number(fieldsOf(response).status ?? ownStatus);
  // A real HTTP status settles the matter alone. With none, or with 0, the words of the failure
  // are searched instead.
  if (Number.isInteger(status) && status >= 100 && status <= 599) return isDefiniteStatus(status);
  const detail = failureDetail(failure);
  // A structured detail is judged by its `error_code` alone; otherwise the first of detail, code
  // and message that isn't empty counts.
  const word = upperWord(isRecord(detail) ? detail.error_code : detail || code || message);
  return /WRONG_RIDE|SCOPE_MISMATCH|COUNTRY_STALE|AUTH_GENERATION_CHANGED/.test(word);
}

const STATE_TEXTS: Record<PhoneTransferState, PassengerTextKey> = {
  AWAITING_TRANSFER: 'phoneTransfer.state.awaiting',
  PASSENGER_REPORTED_SENT: 'phoneTransfer.state.reported',
  DRIVER_CONFIRMED_RECEIVED: 'phoneTransfer.state.confirmed',
  PROBLEM_REPORTED: 'phoneTransfer.state.problem',
};

export const stateTranslationKey = (state: PhoneTransferState): PassengerTextKey => STATE_TEXTS[state];
