/*
 * Turns raw portion data into the short texts that the order list, the product table and the forms
 * show. The functions are pure and share no state; the language and the translator come in as
 * arguments. A reference or total that can't be given comes back as null, which lets the callers
 * leave it out, while a missing quantity becomes the MISSING label.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { sumCartMoney } from '../../buyer/basket/quantities';
import { idInAnyCase } from '../../runtime/core/path_forms';
import { businessReviewText } from '../../ui_kit/copy/business/business_review_copy';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { buyerAmount, quantityNumber, quantityUnit } from '../../ui_kit/format/amounts';
import { MISSING } from '../../ui_kit/format/labels';
import { publicProductName } from '../../ui_kit/format/product_name';
import { statusText } from '../../ui_kit/format/status_text';
import type { PortionLine } from './portion_records';

export function businessOrderReference(record: { order_id?: string | null; id?: string | null }): string | null {
  // An empty order_id falls through to id as a missing one does.
  const id = record.order_id || record.id;
  if (!id) return null;
  // An id in the tested form keeps its last eight characters: one ending in 56abcdef shows as
  // #56ABCDEF. Others, such as p-7, stay whole.
  return idInAnyCase.test(id) ? `#${id.slice(-8).toUpperCase()}` : id;
}

export const businessFulfillmentState = (state: string | null | undefined, language: AppLanguage, t: Translate) =>
  state === 'READY' ? businessReviewText(language, 'ready') : statusText(state, t);

type Share = { amount: unknown; currency: string | null | undefined };

/** None rather than a rounded sum, or one over several currencies. */
export function exactTotal(shares: readonly Share[], language: AppLanguage): string | null {
  const currencies = new Set(shares.map(({ currency }) => currency ?? null));
  const amounts = shares.map(({ amount }) => amount);
  // No shares give a set of size 0, so they end here, before Math.max without arguments could
  // return -Infinity.
  if (currencies.size !== 1 || !amounts.every((amount) => typeof amount === 'string')) return null;
  // The scale is the longest fraction present: 10.5 and 2.25 are added at two places to give
  // 12.75.
  const sum = sumCartMoney(amounts, Math.max(...amounts.map((amount) => amount.split('.')[1]?.length ?? 0)));
  return sum && buyerAmount(sum, shares[0]?.currency, language);
}

export function quantityText(quantity: unknown, unit: string | null | undefined, language: AppLanguage): string {
  if (quantity === undefined || quantity === null) return MISSING;
  return `${quantityNumber(quantity, language)} ${quantityUnit(quantity, unit?.toLowerCase(), language)}`;
}

export const lineTitle = ({ snapshot, name }: PortionLine, language: AppLanguage, t: Translate): string =>
  publicProductName(snapshot?.snapshot, language) || snapshot?.snapshot?.title || name || t('kelvo.product');
