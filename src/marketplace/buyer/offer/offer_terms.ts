import type { AppLanguage } from '../../../localisation/languages';
import { type Fields, fieldsOf, textOf } from '../../../toolkit/lenient_values';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { type QuantityTerms, quantityValue, validCartQuantity } from '../basket/quantities';

/** Of any source that was opened. */
export const productName = (source: Fields, language: AppLanguage, t: Translate): string =>
  [fieldsOf(source.names)[language], source.name, source.product_name].map(textOf).find(Boolean) ?? t('kelvo.product');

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
