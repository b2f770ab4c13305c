/*
 * Words a Bonus amount for display, with a dash for null text.
 */
import { formatExactDecimalAmount } from '../../localisation/exact_money';

export function formatBonusAmount(amount: unknown): string {
  const text = formatExactDecimalAmount(amount);
  return text === null ? '—' : `${text} Bonus`;
}
