/*
 * Checks a reply about a point's preferred shoppers and derives from its entries the id, the
 * preferred ones to list separately and the body that flips a preference.
 */
import { z } from 'zod';
import { maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

export const PAGE_SIZE = 20;

const entrySchema = z.object({
  id: maybeText,
  driver_id: maybeText,
  public_name: maybeText,
  preferred: maybeFlag,
  available: maybeFlag,
  preference_revision: z.number().nullish(),
  current_revision: z.number().nullish(),
});
export type PreferenceEntry = z.infer<typeof entrySchema>;

/**
 * Any dispatch_effect other than 'NONE' makes the whole reply invalid.
 */
const pageSchema = z.object({
  business_id: z.string(),
  point_id: z.string(),
  dispatch_effect: z.literal('NONE'),
  candidates: z.array(entrySchema),
  preferences: z.array(entrySchema),
  next_offset: z.number().nullish(),
});
export type PreferencePage = z.infer<typeof pageSchema>;

export function preferencePage(reply: unknown, business: string, point: string): PreferencePage {
  // A malformed reply leaves data undefined, which fails the comparison below, so it ends in the
  // same error as a reply for another point.
  const page = pageSchema.safeParse(reply).data;
  if (page?.business_id !== business || page.point_id !== point) throw new Error('SELLER_PREFERENCE_SCOPE_INVALID');
  return page;
}

/**
 * An empty id also falls through to driver_id, which ?? would not do.
 */
export const shopperId = ({ id, driver_id }: PreferenceEntry): string => id || driver_id || '';

/** The preferred ones who aren't among this page's candidates. */
export const preferredElsewhere = ({ candidates, preferences }: PreferencePage): PreferenceEntry[] =>
  preferences.filter((one) => one.preferred && !candidates.some((shown) => shopperId(shown) === one.driver_id));

/**
 * A preference_revision of 0 is kept: 0 beside a current_revision of 5 sends 0.
 */
export const toggleBody = (entry: PreferenceEntry) => ({
  expected_revision: entry.preference_revision ?? entry.current_revision,
  preferred: !entry.preferred,
  reason: 'SELLER_EXPLICIT_OWN_POINT_PREFERENCE',
});
