import { type Fields, textOf } from '../../../toolkit/lenient_values';
import { type QuantityTerms, quantityValue, validCartQuantity } from '../basket/quantities';

export const termsOf = (source: Fields): QuantityTerms => source;

/** What a market shopper saw may come without its family: the server then judges a fraction. */
export function isQuantityPossible(source: Fields, quantity: string): boolean {
  const terms = termsOf(source);
  return validCartQuantity(terms.family ? terms : { ...terms, family: 'WEIGHT' }, quantity);
}

export const isPricePossible = (price: string): boolean => Boolean(quantityValue(price, false));

/** One, where the offer allows it: from a quantity that it refuses, neither step button leads anywhere. */
export function startingQuantity(source: Fields): string {
  const terms = termsOf(source);
  return validCartQuantity(terms, '1') ? '1' : textOf(terms.quantity_rules?.minimum) || '1';
}
