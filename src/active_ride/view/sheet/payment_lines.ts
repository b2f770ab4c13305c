import {
  formatCurrencyAmount,
  formatExactDecimalAmount,
  resolveRecordCurrency,
} from '../../../localisation/exact_money';
import { fillText } from '../../../localisation/fill_text';
import type { AppLanguage } from '../../../localisation/languages';
import type { TextKey } from '../../../localisation/text_keys';
import { translate } from '../../../localisation/translate';
import { fieldsOf, isRecord, numberOrNull, trimmed } from '../../../toolkit/lenient_values';
import { pendingSplitPaymentInstructionKey } from '../pilot/split_instruction';

const METHODS = new Map<string, { name: TextKey; remainder: TextKey }>([
  ['cash', { name: 'payments.cash', remainder: 'payments.cashToPayDriver' }],
  ['phone_transfer', { name: 'phoneTransfer.method', remainder: 'rides.receipt.phoneTransferRemainder' }],
  ['card', { name: 'payments.card', remainder: 'payments.cardRemainder' }],
]);

const firstRecord = (...values: unknown[]) => values.find(isRecord);
const positiveAmount = (amount: unknown) => (numberOrNull(amount) ?? 0) > 0;

function formatPaymentAmount(amount: unknown): string | null {
  const text = formatExactDecimalAmount(amount ?? 0);
  return text && `${text} Bonus`;
}

/** What the sheet says of a ride that is paid partly in Bonus; null for any other ride. */
export function splitPaymentTexts(paymentState: unknown, language: AppLanguage) {
  const t = (key: TextKey) => translate(language, key);
  const state = fieldsOf(paymentState);
  const bonus = fieldsOf(state.bonus_payment);
  const remainder = firstRecord(state.non_bonus_fiat_remainder, state.cash_card_remainder);
  const adjustment = firstRecord(bonus.final_fare_adjustment, state.final_adjustment);
  const method = trimmed(state.payment_method);
  const statuses = [state.user_facing_status, fieldsOf(bonus.hold).status, fieldsOf(bonus.capture).capture_status];
  const status = [...statuses, state.status, state.phase].map(trimmed).find(Boolean)?.toLowerCase();

  const captured = firstRecord(bonus.capture, state.capture)?.captured_bonus_amount ?? state.passenger_bonus_debit;
  const released =
    firstRecord(bonus.release, state.release)?.released_bonus_amount ?? state.released_unused_bonus_hold_amount;
  const required = remainder?.required_amount ?? adjustment?.final_cash_card_amount ?? state.required_cash_card_amount;
  const authorised =
    firstRecord(bonus.authorization, state.authorization)?.authorized_bonus_amount ?? state.authorized_bonus_amount;

  const isSplit = state.is_split_ride === true && [authorised, captured, required].some(positiveAmount);
  if (!isSplit || !(status || method || remainder)) return null;

  const isSettled = status === 'captured' || status === 'adjusted';
  const known = METHODS.get(method.toLowerCase());
  const currency = resolveRecordCurrency(remainder?.currency, adjustment?.currency, state.currency);
  const unsettledLabel = status === 'released' ? 'payments.bonusReleased' : 'payments.bonusHeld';
  return {
    methodLine: method ? fillText(t('payments.methodLine'), { method: known ? t(known.name) : method }) : null,
    isPilotFunded: fieldsOf(state.pilot_funding).approved === true,
    reconsentRequired: state.reconsent_required === true,
    instruction: t(isSettled ? 'payments.finalSplitComplete' : pendingSplitPaymentInstructionKey(method)),
    remainderLabel: t(known?.remainder ?? 'payments.amountToPay'),
    remainderText: formatCurrencyAmount(required, currency, { language, invalidText: '' }) || null,
    bonusLabel: t(isSettled ? 'payments.bonusUsed' : unsettledLabel),
    bonusText: formatPaymentAmount(isSettled ? captured : authorised),
    releasedLine: positiveAmount(released)
      ? fillText(t('payments.unusedBonusReleased'), { amount: formatPaymentAmount(released) ?? '' })
      : null,
  };
}
