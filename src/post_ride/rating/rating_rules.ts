import { normalizedRideStatus, type Ride, rideDriver } from '../../core_api/endpoints/ride';
import type {
  TrustedDriverRelationship,
  TrustedDriverRelationshipList,
} from '../../core_api/endpoints/trusted_driver_api';
import { formatCurrencyAmount, normalizeCurrencyCode } from '../../localisation/exact_money';
import type { PassengerTextKey, TranslateText } from '../../localisation/text_keys';
import { findCurrentTrustedDriverRelationship } from '../../ride_request/trusted_drivers/trusted_driver_rules';
import { fieldsOf, isRecord, trimmed } from '../../toolkit/lenient_values';
import { lowerWord, upperWord } from '../ride_words';
import type { PhoneTransferSettlement } from '../transfer/settlement_record';
import { resolvePassengerExactCashRemainderAmount } from './cash_handover';

const TRUSTED_SLOTS = 3;
const READS_BEFORE_WAY_OUT = 3;

export type RatingState = {
  rideId: string;
  openedFromCompletedRide: boolean;
  ride: Ride | null;
  loading: boolean;
  /** Reads of the ride that have ended, well or badly. */
  reads: number;
  /** The last of them came to nothing. A refusal is an answer. */
  readFailed: boolean;
  stars: number;
  submitting: boolean;
  rated: boolean;
  /** A rating or a confirmation of the cash has failed. */
  hasFailed: boolean;
  /** A rating went out whose answer was lost. */
  mayBeRated: boolean;
  confirmingCash: boolean;
  error: ((t: TranslateText) => string) | null;
  trustedList: TrustedDriverRelationshipList | null;
  trustedListLoading: boolean;
  addTicked: boolean;
  replacementId: string | null;
  relationshipResult: PassengerTextKey | null;
};

/** The read wins; what it lacks of the payment is kept from before. */
export function mergeCompletedRidePaymentSnapshot(fresh: Ride | null, prior: Ride | null): Ride | null {
  if (!fresh || !prior) return fresh ?? prior;
  const merged: Ride = { ...fresh };
  for (const name of ['payment_state', 'payment_method', 'payment_status', 'status']) {
    if (!merged[name] && prior[name]) merged[name] = prior[name];
  }
  if (prior.passenger_cash_acknowledged != null)
    merged.passenger_cash_acknowledged ??= prior.passenger_cash_acknowledged;
  if (lowerWord(prior.status) === 'completed' && !merged.payment_state) merged.status = 'completed';
  return merged;
}

export function rideStage({ ride: record, rideId, openedFromCompletedRide, rated }: RatingState) {
  const ride = fieldsOf(record);
  const payment = fieldsOf(ride.payment_state);
  const status = normalizedRideStatus(ride.status || payment.ride_status);
  const method = lowerWord(ride.payment_method || payment.payment_method);
  const cancelled = status === 'cancelled';
  const completed = status === 'completed' || (openedFromCompletedRide && !cancelled);
  return {
    cancelled,
    completed,
    isPaymentKnown: method !== '',
    transferMode: completed && method === 'phone_transfer',
    cashGate: !!rideId && completed && method === 'cash' && ride.passenger_cash_acknowledged !== true && !rated,
  };
}

export function cashDue({ ride }: RatingState) {
  const payment = fieldsOf(ride?.payment_state);
  const remainder = fieldsOf(payment.cash_card_remainder);
  const { final_fare_adjustment, capture } = fieldsOf(payment.bonus_payment);
  const final = fieldsOf(final_fare_adjustment);
  const amount = resolvePassengerExactCashRemainderAmount(remainder.required_amount, final.final_cash_card_amount);
  const currency = normalizeCurrencyCode(payment.currency_code || payment.currency);
  const ready = remainder.terminal_truth_ready === true && amount !== null && currency !== null;
  const bonus = Number(
    final.final_passenger_bonus_debit ?? fieldsOf(capture).captured_bonus_amount ?? final.final_driver_bonus_portion,
  );
  const hasBonus = payment.is_split_ride === true && Number.isFinite(bonus) && bonus > 0;
  return {
    ready,
    amount,
    currency,
    amountText: ready ? formatCurrencyAmount(amount, currency) : '-',
    bonusText: hasBonus ? `${bonus.toFixed(2)} Bonus` : null,
  };
}

export const occupiedSlots = ({ trustedList }: RatingState): TrustedDriverRelationship[] =>
  trustedList?.items?.filter(({ slot_occupying }) => slot_occupying) ?? [];

export function trustChoice(s: RatingState) {
  const relationshipId = trimmed(s.ride?.trusted_driver_relationship_id);
  const slots = occupiedSlots(s);
  const alreadyTrusted =
    findCurrentTrustedDriverRelationship(s.trustedList, rideDriver(s.ride ?? {}).id ?? '') !== null ||
    (relationshipId !== '' && slots.some(({ id }) => id === relationshipId));
  const mayAdd = !alreadyTrusted && s.stars === 5;
  const adding = mayAdd && s.addTicked;
  return {
    alreadyTrusted,
    mayAdd,
    adding,
    replacementRequired: adding && slots.length >= TRUSTED_SLOTS,
    replacement: slots.find(({ id }) => id === s.replacementId),
  };
}

export function canSubmit(s: RatingState): boolean {
  const { completed, cashGate } = rideStage(s);
  const { replacementRequired, replacement } = trustChoice(s);
  const isBusy = s.submitting || s.loading;
  return !!s.rideId && completed && !cashGate && !s.rated && !isBusy && (!replacementRequired || !!replacement);
}

export type TrustedDriverRatingDecision = {
  trusted_decision: 'add';
  replace_relationship_id: string | null;
  expected_relationship_revision: number | null;
  expected_scope_revision: unknown;
  idempotency_key: string;
};

export function ratingDecision(s: RatingState, key: string): TrustedDriverRatingDecision | undefined {
  const { adding, replacement } = trustChoice(s);
  if (!adding) return undefined;
  return {
    trusted_decision: 'add',
    replace_relationship_id: replacement?.id ?? null,
    expected_relationship_revision: replacement?.relationship_revision ?? null,
    expected_scope_revision: (replacement && s.trustedList?.scope_revision) ?? null,
    idempotency_key: key,
  };
}

export function addRequestDetails(ride: Ride) {
  const oneOf = (value: unknown, words: string[]) => words.find((word) => word === lowerWord(value));
  return {
    country_code: upperWord(ride.country_code),
    city_id: trimmed(ride.city_id),
    vehicle_class: oneOf(ride.ride_type, ['economy', 'xl', 'premium']),
    currency_code: upperWord(ride.currency_code),
    payment_method: oneOf(ride.payment_method, ['cash', 'phone_transfer', 'card', 'bonus', 'split']) ?? 'other',
    policy_revision: trimmed(ride.pricing_policy_version_id),
  };
}

export function relationshipResultKey(reply: unknown, hasDecided: boolean): PassengerTextKey | null {
  const result = fieldsOf(reply).trusted_relationship_result;
  if (!isRecord(result) || result.status === 'no_change') return null;
  if (result.status !== 'applied') return 'trusted_driver.rating.saved_relationship_refresh';
  return hasDecided ? 'trusted_driver.rating.added' : null;
}

const lacksCashTruth = (s: RatingState) => rideStage(s).cashGate && !cashDue(s).ready;

/** What the screen holds may lack the payment, or what a press has changed. */
export const needsAnotherRead = (s: RatingState): boolean => s.readFailed || lacksCashTruth(s);

/** This screen is the whole stack and comes back after a restart, so whatever can't be finished here offers the way home. */
export function offersWayHome(s: RatingState): boolean {
  const { cancelled, transferMode } = rideStage(s);
  if (s.rated) return transferMode;
  const hasNoRide = !s.ride && !s.loading;
  return cancelled || s.hasFailed || hasNoRide || (lacksCashTruth(s) && s.reads >= READS_BEFORE_WAY_OUT);
}

/** When the screen leaves by itself; null while the passenger still has something to do or to read. */
export function returnDelayMs(s: RatingState, transfer: PhoneTransferSettlement | null): number | null {
  if (!s.rated) return null;
  if (!rideStage(s).transferMode) return 5000;
  return transfer?.state === 'PASSENGER_REPORTED_SENT' || transfer?.state === 'DRIVER_CONFIRMED_RECEIVED' ? 1800 : null;
}
