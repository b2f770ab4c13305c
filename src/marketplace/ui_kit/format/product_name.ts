/*
 * Picks a product's public name, trying translations in the requested language before plain names,
 * and gives empty text when none is filled in.
 */
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';

export function publicProductName(product: unknown, language: string): string {
  const item = fieldsOf(product);
  const terms = fieldsOf(item.source_terms ?? fieldsOf(item.snapshot).snapshot);
  const names = [fieldsOf(item.names)[language], fieldsOf(terms.names)[language], item.product_name, item.name];
  return [...names, terms.name].map(textOf).find(Boolean) ?? '';
}
