import { z } from 'zod';
import { blockerCodes, manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';
import { commerceVenueSchema, hoursSchema } from '../places/commerce_search';
import { titledSchema } from '../sources/public_offer';

/** An offer, an observation or a product to be found; the last has only its `product_id`. */
const sourceSchema = titledSchema.extend({
  id: maybeText,
  product_id: maybeText,
  unit_price: maybeText,
  observed_price: maybeText,
  currency_code: maybeText,
  unit: maybeText,
  seller_name: maybeText,
  point_label: maybeText,
  business_id: maybeText,
  trading_point_id: maybeText,
  observer_name: maybeText,
  observed_at: maybeText,
  orderable: maybeFlag,
  usable_source: maybeFlag,
  blockers: blockerCodes,
});
export type DiscoveredSource = z.infer<typeof sourceSchema>;

export const discoveredVenueSchema = commerceVenueSchema.extend({
  brand: maybeText,
  fulfillment_hours: hoursSchema,
  partner_approved: maybeFlag,
  delivery_estimate: z.looseObject({ road_minutes: z.number().nullish() }).nullish(),
  payment_methods: manyOf(z.looseObject({ method: z.string() })),
  cash_at_handoff: z.looseObject({ state: maybeText }).nullish(),
  has_current_source: maybeFlag,
  current_orderable_result_count: z.int().min(0).nullish().catch(null),
  serviceability: z.looseObject({ blockers: blockerCodes }).nullish(),
  registered: manyOf(sourceSchema),
  observations: manyOf(sourceSchema),
  find_for_me: manyOf(sourceSchema),
  catalogue_preview_partial: maybeFlag,
});
export type DiscoveredVenue = z.infer<typeof discoveredVenueSchema>;

/** A venue of an answer that isn't current claims nothing: neither that it is open nor that anything is on sale. */
export const degraded = (venue: DiscoveredVenue): DiscoveredVenue => ({
  ...venue,
  availability: { state: 'UNKNOWN', blockers: [] },
  has_current_source: undefined,
  current_orderable_result_count: undefined,
  registered: venue.registered.map((offer) => ({ ...offer, orderable: false })),
  observations: venue.observations.map((find) => ({ ...find, usable_source: false })),
});
