import { type Fields, textOf } from '../../../toolkit/lenient_values';
import { type QuantityTerms, validCartQuantity } from '../basket/quantities';

export const termsOf = (source: Fields): QuantityTerms => source;

/** One, where the offer allows it: from a quantity that it refuses, neither step button leads anywhere. */
export function startingQuantity(source: Fields): string {
  const terms = termsOf(source);
  return validCartQuantity(terms, '1') ? '1' : textOf(terms.quantity_rules?.minimum) || '1';
}
