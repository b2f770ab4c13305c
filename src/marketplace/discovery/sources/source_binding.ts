import type { Fields } from '../../../toolkit/lenient_values';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { basketBinding, required } from '../../ui_kit/format/bindings';
import { contextChanged } from '../../ui_kit/reading/validity';

export type SourceType = 'REGISTERED_SELLER' | 'ZEMRA_OBSERVED' | 'FIND_FOR_ME';

export const sourceTypeOf = (source: unknown): SourceType => {
  const { source_type } = fieldsOf(source);
  return source_type === 'ZEMRA_OBSERVED' || source_type === 'FIND_FOR_ME' ? source_type : 'REGISTERED_SELLER';
};

/** Puts the basket into the browse context of a venue, which a source of that venue is then bound to. */
export type BasketContextRequest = {
  reason: string;
  market_id: string;
  expected_generation: unknown;
  expected_revision: unknown;
  composition: 'MULTI_VENUE_V2';
};

/** Ties a chosen source to the basket as it is now, browsing this venue. The tie isn't renewed when the basket moves. */
export function browseSource<Source extends Fields>(
  basket: unknown,
  venue: unknown,
  source: Source,
  source_type: SourceType,
) {
  const held = fieldsOf(fieldsOf(basket).data);
  const { venue_id, venue_revision, country_code, city_id } = fieldsOf(venue);
  if (held.composition !== 'MULTI_VENUE_V2' || held.browse_venue_id !== venue_id) throw contextChanged();
  return {
    ...source,
    source_type,
    source_venue_id: required(venue_id),
    source_venue_revision: required(venue_revision),
    country_code: textOf(fieldsOf(basket).country_code || country_code),
    city_id: textOf(city_id),
    _browse_binding: { ...basketBinding(basket), browse_generation: required(held.browse_generation) },
  };
}
/** The goods that were chosen, bound to where they were found. @public */
export type BoundSource = ReturnType<typeof browseSource<Fields>>;

export type FindInput = { maximum?: string; description?: string; currency?: string | null };

function identityOf(source: Fields, { maximum = '', description = '', currency }: FindInput) {
  const { source_type, id, revision, product_id } = source;
  if (source_type === 'REGISTERED_SELLER') return { offer_id: required(id), offer_revision: required(revision) };
  if (source_type === 'ZEMRA_OBSERVED') {
    return {
      source_type,
      product_id: required(product_id),
      observation_id: required(id),
      source_revision: required(revision),
    };
  }
  if (source_type !== 'FIND_FOR_ME' || !description.trim() || !maximum.trim())
    throw new Error('KELVO_FIND_REQUIREMENTS_REQUIRED');
  return {
    source_type,
    product_id: required(product_id),
    maximum_unit_price: maximum,
    currency_code: required(currency),
    requirements: {
      description: description.trim(),
      attributes: {},
      substitution: 'NO_SUBSTITUTION_WITHOUT_EXPLICIT_BUYER_SUCCESSOR_APPROVAL',
    },
  };
}

/** The body of a basket add. It carries the revision at which the source was bound, not the basket's present one. */
export function sourceAdd(basket: unknown, source: Fields, requested_quantity: string, find: FindInput = {}) {
  const binding = fieldsOf(required(source._browse_binding));
  const now = fieldsOf(basket);
  if (
    binding.context_generation !== now.context_generation ||
    binding.browse_generation !== fieldsOf(now.data).browse_generation
  ) {
    throw contextChanged();
  }
  return {
    ...binding,
    requested_quantity,
    source_venue_id: required(source.source_venue_id),
    source_venue_revision: required(source.source_venue_revision),
    ...identityOf(source, find),
  };
}
/** What `api.add` and `api.addSource` send. @public */
export type BasketAddBody = ReturnType<typeof sourceAdd>;
