import { z } from 'zod';
import { fieldsOf, trimmed } from '../toolkit/lenient_values';

/** An amount with exactly four decimals, so that two of them are equal when their texts are. */
export type ExactMoneyText = string;

export const ZERO_MONEY: ExactMoneyText = '0.0000';

/** Only plain decimal text is an amount: a number has been through a float and is refused. */
export function moneyText(value: unknown): ExactMoneyText | null {
  const match = typeof value === 'string' ? /^(0|[1-9]\d*)(?:\.(\d{1,4}))?$/.exec(value.trim()) : null;
  return match && `${match[1]}.${(match[2] ?? '').padEnd(4, '0')}`;
}

export const positiveAmount = (amount: ExactMoneyText | null): boolean => amount !== null && amount !== ZERO_MONEY;

/** An absent amount equals nothing, not even another absent one. */
export const sameAmount = (a: ExactMoneyText | null, b: ExactMoneyText | null): boolean => a !== null && a === b;

export const money = z.unknown().transform(moneyText).pipe(z.string());

/** For amounts that the server must send as it stores them: four decimals and nothing around them. */
export const storedMoney = z.string().refine((text) => moneyText(text) === text);

export const filledText = z.string().regex(/\S/);

export const lineItems = z.array(z.looseObject({ code: filledText, amount: money }));

export const REMAINDER_CODES = ['non_bonus_fiat_remainder', 'cash_card_remainder'];
export const RELEASED_BONUS_CODES = ['bonus_released_unused', 'unused_bonus_authorization_released'];

export const linesWith = (items: readonly unknown[], codes: readonly string[]) =>
  items.map(fieldsOf).filter(({ code }) => codes.includes(trimmed(code)));

/** The amount of the one line with one of these codes; two such lines prove as little as none. */
export function lineItemAmount(items: readonly unknown[], codes: readonly string[]): ExactMoneyText | null {
  const lines = linesWith(items, codes);
  return lines.length === 1 ? moneyText(lines[0]?.amount) : null;
}
