/*
 * Decides which facts a listing must have confirmed and in which unit it is sold, and answers
 * searches over products and categories. policyOf derives the rules from a category's position;
 * product policies are built once at load, those of category templates on request. policyAskedFor
 * picks the policy for an offer, while catalogue serves the same policies to clients.
 */
import type { Fields } from '../../../../src/toolkit/lenient_values';
import { Refusal } from '../../../refusal';
import { CATEGORIES, mentions, onSigns, PRODUCTS } from '../../goods/products';
import { SHOPPING_TOWNS } from '../../goods/venues';

export const DIMENSIONS = ['PHOTO', 'PRICE', 'AVAILABILITY', 'BATCH', 'EXPIRY_SAFETY'] as const;
export type Dimension = (typeof DIMENSIONS)[number];

const TEMPLATES: Record<string, string> = { BY_WEIGHT: 'kg', BY_PIECE: 'piece' };
/** By the shelf of `products.ts`. */
const ALSO_REQUIRED: Record<number, Dimension> = { 2: 'BATCH', 3: 'EXPIRY_SAFETY' };

/**
 * The position in CATEGORIES matters, so reordering them changes the rules. Position 2 adds BATCH
 * to the three common facts and leaves EXPIRY_SAFETY as NOT_REQUIRED; an unknown category gives -1
 * and so just the common three.
 */
function policyOf(categoryId: string, unit: string) {
  const shelf = CATEGORIES.findIndex(({ id }) => id === categoryId);
  const required = ['PHOTO', 'PRICE', 'AVAILABILITY', ALSO_REQUIRED[shelf]];
  const rule = (dimension: Dimension) => ({ requirement: required.includes(dimension) ? 'REQUIRED' : 'NOT_REQUIRED' });
  return {
    category_id: categoryId,
    unit,
    attributes: shelf === 2 ? { Ø: { values: ['S', 'M', 'L'] } } : {},
    freshness: Object.fromEntries(DIMENSIONS.map((dimension) => [dimension, rule(dimension)])),
    supplemental_photo_limit: 3,
  };
}

/** What a listing is of, and which rules follow from that. A category's template has no product. */
export type Policy = ReturnType<typeof policyOf> & { id?: string; name?: string; names?: Record<string, string> };

const PRODUCT_POLICIES = PRODUCTS.map(({ id, names, categoryId, unit }) => ({
  ...policyOf(categoryId, unit),
  id,
  name: names.ru,
  names,
}));

export function policyAskedFor({ product_id, category_id, template_key }: Fields): Policy {
  const category = CATEGORIES.find(({ id }) => id === category_id);
  const unit = TEMPLATES[String(template_key)];
  // A known product wins. Otherwise both the category and the template key must be found: a
  // category with BY_WEIGHT gives a policy in kg without id or name.
  const policy =
    PRODUCT_POLICIES.find(({ id }) => id === product_id) ?? (category && unit && policyOf(category.id, unit));
  if (!policy) throw new Refusal(422, { code: 'CATALOG_PRODUCT_OR_TEMPLATE_REQUIRED' });
  return policy;
}

export function catalogue({ collection, country_code, q, id }: Fields): Fields[] {
  // An unknown country is no error: the currency stays undefined and categories fall back to their
  // Russian names.
  const town = SHOPPING_TOWNS.find(({ countryCode }) => countryCode === country_code);
  const currency_code = town?.currency.code;
  if (collection === 'products') {
    // Without an id, a product is compared with itself and passes, so the words alone decide.
    return PRODUCT_POLICIES.filter((one) => (id ?? one.id) === one.id && mentions(Object.values(one.names), q)).map(
      (product) => ({ ...product, currency_code }),
    );
  }
  return CATEGORIES.filter(({ names }) => mentions(Object.values(names), q)).map((category) => ({
    ...category,
    name: town ? onSigns(category.names, town) : category.names.ru,
    currency_code,
    listing_templates: Object.fromEntries(
      Object.entries(TEMPLATES).map(([key, unit]) => [key, policyOf(category.id, unit)]),
    ),
  }));
}
