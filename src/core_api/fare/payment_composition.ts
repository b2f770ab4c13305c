import { z } from 'zod';
import { contractFailure } from '../contract_failure';
import {
  isPassengerContinuationCurrencyAmount,
  isPassengerContinuationSignedCurrencyAmount,
  isPassengerFareExactNonnegativeDecimal,
  isPassengerFareExactPositiveDecimal,
  isPassengerFareExactZero,
  passengerFareExactEquationMatches,
  passengerFareNetBonusProductMatches,
} from './exact_decimal';
import {
  fareFields,
  isPassengerFareCurrencyCode,
  isPassengerFareNonemptyIdentity,
  isPassengerFareUuid,
  passengerFarePaymentMethods,
} from './fare_forms';
import { assertPassengerFarePreparedQuote } from './fare_identity';

const uuid = z.custom<string>(isPassengerFareUuid);
const identity = z.custom<string>(isPassengerFareNonemptyIdentity);
const amount = z.custom<string>(isPassengerContinuationCurrencyAmount);
const units = z.custom<string>(isPassengerFareExactNonnegativeDecimal);
const rate = z.custom<string>(isPassengerFareExactPositiveDecimal);

const pilotBlock = z.object({
  schema: z.literal('pilot_successor_composition_v2'),
  admission_intent_id: uuid,
  policy_revision_id: uuid,
  passenger_fiat: z.literal('0.00'),
  non_bonus_payer: z.literal('ORVA'),
});

const paymentComposition = z.object({
  payment_method: z.enum(passengerFarePaymentMethods),
  payment_id: uuid,
  currency_code: z.custom<string>(isPassengerFareCurrencyCode),
  previous_amount_exact: amount,
  next_amount_exact: amount,
  previous_bonus_units_exact: units,
  next_bonus_units_exact: units,
  previous_bonus_platform_fee_units_exact: units,
  next_bonus_platform_fee_units_exact: units,
  bonus_unit_code: z.literal('BONUS'),
  previous_bonus_fiat_contribution_exact: amount,
  next_bonus_fiat_contribution_exact: amount,
  previous_bonus_conversion_rate: rate,
  next_bonus_conversion_rate: rate,
  previous_bonus_conversion_revision: identity,
  next_bonus_conversion_revision: identity,
  previous_bonus_hold_id: uuid.nullable(),
  next_bonus_hold_id: uuid.nullable(),
  previous_bonus_composition_revision: identity,
  next_bonus_composition_revision: identity,
  non_bonus_delta_exact: z.custom<string>(isPassengerContinuationSignedCurrencyAmount),
  bonus_mode: z.enum(['REPLACED_PRE_LOCK', 'FROZEN_POST_LOCK']),
  pilot: pilotBlock.optional(),
});

export type PassengerFarePaymentComposition = z.infer<typeof paymentComposition>;

export function assertPilotSuccessorComposition(composition: unknown): void {
  const fields = fareFields(composition);
  if ('pilot' in fields && !pilotBlock.safeParse(fields.pilot).success) {
    throw contractFailure('pilot_successor_composition_mismatch');
  }
}

/** The presentation is that of a route change as soon as it has a field `mutation_type`, even a null one. */
export function assertPassengerFarePreparePresentation(presentation: unknown): void {
  const fields = fareFields(presentation);
  const payment = fields.payment_composition;
  const previousQuote = fields.previous_quote;
  const proposedQuote = fareFields(fields.proposed_quote);
  assertPilotSuccessorComposition(payment);
  assertPassengerFarePreparedQuote(previousQuote, { requireEconomicTerms: false, requireExpiry: false });
  const frozen = 'mutation_type' in fields;
  const valid =
    isPaymentComposition(payment) &&
    payment.currency_code === previousQuote.currency_code &&
    payment.currency_code === proposedQuote.currency_code &&
    payment.bonus_mode === (frozen ? 'FROZEN_POST_LOCK' : 'REPLACED_PRE_LOCK') &&
    (!frozen || bonusIsUnchanged(payment)) &&
    compositionAddsUp(payment, previousQuote.total_exact, proposedQuote.total_exact);
  if (!valid) throw contractFailure('fare_reconsent_payment_composition_mismatch');
}

export function assertPassengerContinuationPaymentComposition({
  payment,
  previousTotal,
  proposedTotal,
  currencyCode,
}: {
  payment: unknown;
  previousTotal: unknown;
  proposedTotal: unknown;
  currencyCode: unknown;
}): void {
  assertPilotSuccessorComposition(payment);
  const valid =
    isPassengerContinuationCurrencyAmount(previousTotal) &&
    isPassengerContinuationCurrencyAmount(proposedTotal) &&
    isPaymentComposition(payment) &&
    payment.currency_code === currencyCode &&
    payment.bonus_mode === 'REPLACED_PRE_LOCK' &&
    compositionAddsUp(payment, previousTotal, proposedTotal);
  if (!valid) throw contractFailure('dispatch_continuation_payment_composition_mismatch');
}

function isPaymentComposition(value: unknown): value is PassengerFarePaymentComposition {
  return paymentComposition.safeParse(value).success;
}

function bonusIsUnchanged(payment: PassengerFarePaymentComposition): boolean {
  return (
    payment.previous_bonus_units_exact === payment.next_bonus_units_exact &&
    payment.previous_bonus_platform_fee_units_exact === payment.next_bonus_platform_fee_units_exact &&
    payment.previous_bonus_fiat_contribution_exact === payment.next_bonus_fiat_contribution_exact &&
    payment.previous_bonus_conversion_revision === payment.next_bonus_conversion_revision &&
    payment.previous_bonus_conversion_rate === payment.next_bonus_conversion_rate &&
    payment.previous_bonus_hold_id === payment.next_bonus_hold_id &&
    payment.previous_bonus_composition_revision === payment.next_bonus_composition_revision
  );
}

function compositionAddsUp(
  payment: PassengerFarePaymentComposition,
  previousTotal: unknown,
  proposedTotal: unknown,
): boolean {
  return (
    sideAddsUp(
      {
        amount: payment.previous_amount_exact,
        bonusUnits: payment.previous_bonus_units_exact,
        platformFeeUnits: payment.previous_bonus_platform_fee_units_exact,
        rate: payment.previous_bonus_conversion_rate,
        bonusFiat: payment.previous_bonus_fiat_contribution_exact,
        holdId: payment.previous_bonus_hold_id,
      },
      previousTotal,
    ) &&
    sideAddsUp(
      {
        amount: payment.next_amount_exact,
        bonusUnits: payment.next_bonus_units_exact,
        platformFeeUnits: payment.next_bonus_platform_fee_units_exact,
        rate: payment.next_bonus_conversion_rate,
        bonusFiat: payment.next_bonus_fiat_contribution_exact,
        holdId: payment.next_bonus_hold_id,
      },
      proposedTotal,
    ) &&
    passengerFareExactEquationMatches(
      [{ value: payment.next_amount_exact }, { value: payment.previous_amount_exact, subtract: true }],
      payment.non_bonus_delta_exact,
    )
  );
}

type CompositionSide = {
  amount: string;
  bonusUnits: string;
  platformFeeUnits: string;
  rate: string;
  bonusFiat: string;
  holdId: string | null;
};

function sideAddsUp(side: CompositionSide, total: unknown): boolean {
  return (
    isPassengerFareExactZero(side.bonusUnits) === (side.holdId === null) &&
    passengerFareExactEquationMatches([{ value: side.amount }, { value: side.bonusFiat }], total) &&
    passengerFareNetBonusProductMatches({
      units: side.bonusUnits,
      platformFeeUnits: side.platformFeeUnits,
      rate: side.rate,
      expected: side.bonusFiat,
    })
  );
}
