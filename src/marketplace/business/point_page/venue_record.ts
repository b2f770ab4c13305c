/*
 * Describes the venue reply and derives its type from the same schema. `venue_facts` and
 * `fulfillment_hours` may be null or absent, so readers must handle both.
 */
import { z } from 'zod';
import { localNames, manyOf, maybeFigure, maybeText } from '../../ui_kit/format/wire_values';
import { dayHours } from './hours';

export const venueRecord = z.object({
  id: z.string(),
  name: maybeText,
  names: localNames,
  display_names: localNames,
  address: maybeText,
  revision: z.int(),
  venue_facts: z
    .object({
      physical_location: z.object({ latitude: maybeFigure, longitude: maybeFigure }).nullish(),
      operating_hours: manyOf(dayHours),
      fulfillment_hours: z.array(dayHours).nullish(),
      access_facts: maybeText,
    })
    .nullish(),
});
export type VenueRecord = z.infer<typeof venueRecord>;
