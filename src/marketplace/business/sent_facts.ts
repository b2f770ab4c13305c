import { instantOf } from '../../localisation/dates';
import { fieldsOf, isRecord, trimmed } from '../../toolkit/lenient_values';
import { quantityValue } from '../buyer/basket/quantities';

const DECIMALS = ['unit_price', 'stock_quantity'];
const INSTANTS = ['validFrom', 'validUntil'];

/** One form for all that means the same: the server trims, sorts, writes other zeros, and has many ways to write "none". */
function plain(value: unknown, name = ''): string {
  const isList = Array.isArray(value);
  if (isList || isRecord(value)) {
    const parts = Object.entries(value).map(([key, one]) => [isList ? '' : key, plain(one, key)]);
    const held = parts.filter(([, text]) => text !== '').map((part) => JSON.stringify(part));
    return held.sort().join();
  }
  const text = trimmed(value);
  if (DECIMALS.includes(name)) return String(quantityValue(text, false) ?? text);
  return INSTANTS.includes(name) ? String(instantOf(text) || text) : text;
}

/** Whether the server's record has what a write was sent with, whose answer was lost. Not for text that is being typed. */
export const holdsSent = (record: unknown, sent: object): boolean =>
  Object.entries(sent).every(([name, value]) => plain(fieldsOf(record)[name], name) === plain(value, name));
