import { z } from 'zod';
import type { AppLanguage } from '../../localisation/languages';
import { fieldsOf } from '../../toolkit/lenient_values';
import type { Translate } from '../ui_kit/copy/language_from_t';
import { label } from '../ui_kit/format/reads';
import { localNames, manyOf, maybeText } from '../ui_kit/format/wire_values';

export const businessRecord = z.looseObject({
  id: z.string(),
  name: maybeText,
  names: localNames,
  owner_user_id: maybeText,
  status: maybeText,
  country_code: maybeText,
  city_id: maybeText,
  verification_status: maybeText,
});
export type Business = z.infer<typeof businessRecord>;

export const pointRecord = z.looseObject({
  id: z.string(),
  label: maybeText,
  names: localNames,
  market_id: maybeText,
  /** The point that offers and portions name, where this one stands for it at a market. */
  source_point_id: maybeText,
  market_name: maybeText,
  pickup: z.object({ id: z.string(), label: maybeText }).nullish(),
  current_location: z.looseObject({ market_name: maybeText }).nullish(),
  status: maybeText,
  country_code: maybeText,
  city_id: maybeText,
});
export type TradingPoint = z.infer<typeof pointRecord>;

const grantScope = z.object({
  mode: z.string(),
  valid_from: maybeText,
  valid_until: maybeText,
  market_id: maybeText,
  facility_ids: z.array(z.string()).nullish(),
  actions: manyOf(z.string()),
});
export type GrantScope = z.infer<typeof grantScope>;

/** The list of a person's own memberships names person and business; a business's list of members has `display_name`. */
export const membershipRecord = z.object({
  id: z.string(),
  user_id: maybeText,
  business_id: maybeText,
  display_name: maybeText,
  status: z.string(),
  role: maybeText,
  permissions: manyOf(z.string()),
  trading_point_id: maybeText,
  current_revision: z.number(),
  grant_scope: grantScope.nullish(),
});
export type BusinessMembership = z.infer<typeof membershipRecord>;

/** Of a business, a point or a market. */
export function displayName(record: unknown, language: AppLanguage, t: Translate): string {
  const { names, data, product_name, title } = fieldsOf(record);
  const name =
    fieldsOf(names)[language] || fieldsOf(fieldsOf(data).names)[language] || product_name || title || label(record);
  return typeof name === 'string' ? name : t('kelvo.product');
}
