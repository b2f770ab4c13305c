import { z } from 'zod';
import { manyOf, maybeText, readableOf } from '../../ui_kit/format/wire_values';
import { basketLineSchema, procurementTermsSchema, totalsSchema, venueSchema } from '../basket/basket_records';
import { recipientRolesSchema } from '../recipient/recipient_records';

export const orderDataSchema = z.looseObject({
  receipt_method: maybeText,
  payer_kind: maybeText,
  settlement: z.looseObject({ family: maybeText }).nullish(),
  delivery: z
    .looseObject({
      address: maybeText,
      instructions: maybeText,
      recipient: maybeText,
      country_code: maybeText,
      city_id: maybeText,
    })
    .nullish(),
  recipient_details: z.looseObject({ name: maybeText, phone: maybeText }).nullish(),
  lines: readableOf(basketLineSchema),
  totals: totalsSchema.nullish(),
  venue_groups: manyOf(z.looseObject({ id: maybeText, venue_id: maybeText, venue: venueSchema.nullish() })),
  procurement_agreement: procurementTermsSchema.nullish(),
});

/** What was agreed at the checkout. The fields of the order's later life are kept as they came. */
export const buyerOrderSchema = z.looseObject({
  id: z.string(),
  buyer_id: z.string(),
  basket_id: maybeText,
  market_id: maybeText,
  status: maybeText,
  current_revision: z.number(),
  context_generation: z.number().nullish(),
  created_at: maybeText,
  recipient_roles: recipientRolesSchema.nullish(),
  data: orderDataSchema,
});
export type BuyerOrder = z.infer<typeof buyerOrderSchema>;
