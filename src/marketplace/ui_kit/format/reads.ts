/*
 * Reads loosely shaped server answers for display, accepting records both with and without a
 * `data` wrapper.
 */
import { type Fields, fieldsOf, listOf } from '../../../toolkit/lenient_values';
import { MISSING } from './labels';

export const rows = (read: unknown): readonly unknown[] => (Array.isArray(read) ? read : listOf(fieldsOf(read).items));

export const data = (record: unknown): Fields => fieldsOf(fieldsOf(record).data || record);

export function label(record: unknown): string {
  // The first filled-in value wins: the record's own name beats the one inside `data`, and the id
  // is the last resort.
  const own = fieldsOf(record);
  const inner = fieldsOf(own.data);
  return String(own.name || own.label || inner.name || inner.label || own.destination_label || own.id || '');
}

export function amount(value: unknown, unit?: unknown): string {
  // Only null and undefined are missing; an amount of 0 is shown as "0".
  if (value === undefined || value === null) return MISSING;
  return unit ? `${value} ${unit}` : String(value);
}

const linesOf = (read: unknown) => fieldsOf(fieldsOf(read).data).lines;

export const basketLines = (basket: unknown): readonly unknown[] => listOf(linesOf(basket));

/** Undefined until a basket has been read. */
export function shoppingBasketCount(basket: unknown): number | undefined {
  const lines = linesOf(basket);
  return Array.isArray(lines) ? lines.length : undefined;
}
