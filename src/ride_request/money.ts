import { formatExactDecimalAmount } from '../marketplace/ui_kit/exact_money';

/** The passenger's screens write money through this module only. */
export {
  currencyNotConfirmed,
  formatCurrencyAmount,
  formatExactDecimalAmount,
  normalizeCurrencyCode,
  resolveRecordCurrency,
} from '../marketplace/ui_kit/exact_money';

export function formatBonusAmount(amount: unknown): string {
  const text = formatExactDecimalAmount(amount);
  return text === null ? '—' : `${text} Bonus`;
}
