/*
 * Turns a loosely typed compensation record into the text keys and figures of an alert. An
 * uncollected charge is told whatever the bonus; otherwise a message needs the status
 * 'compensated' and a bonus above zero.
 */
import type { PassengerTextKey } from '../../localisation/text_keys';
import { fieldsOf, numberOrNull, trimmed } from '../../toolkit/lenient_values';
import { formatBonusAlertAmount, formatChargeAlertAmount } from '../record/formatters';

type Message = { title: PassengerTextKey; body: PassengerTextKey; values: Record<string, string> };

/** What a passenger who cancelled during the paid wait is told; null when it cost nothing. */
export function waitCompensationMessage(compensation: unknown): Message | null {
  const told = fieldsOf(compensation);
  const status = trimmed(told.status).toLowerCase();
  // Amount and currency fall back separately, so either may come from its second field.
  const amount = formatChargeAlertAmount(
    told.charged_amount ?? told.paid_wait_fee,
    told.charged_currency ?? told.currency,
  );
  if (status === 'uncollected') {
    const values = { amount };
    return { title: 'activeRide.waitCancelUncollectedTitle', body: 'activeRide.waitCancelUncollectedBody', values };
  }
  // A bonus without a readable number counts as 0, so the status alone yields null.
  if (status !== 'compensated' || (numberOrNull(told.amount_bonus) ?? 0) <= 0) return null;
  const bonus = formatBonusAlertAmount(told.amount_bonus);
  if (trimmed(told.collection_source).toLowerCase() === 'card') {
    const values = { amount, bonus };
    return { title: 'activeRide.waitCancelCardChargedTitle', body: 'activeRide.waitCancelCardChargedBody', values };
  }
  // Here `amount` carries the bonus, not the charge formatted above.
  const values = { amount: bonus, bonus };
  return { title: 'activeRide.waitCancelBonusChargedTitle', body: 'activeRide.waitCancelBonusChargedBody', values };
}
