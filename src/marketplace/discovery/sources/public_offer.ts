/*
 * Defines the tolerant shapes in which shop data arrives and derives an offer's title,
 * availability and status wording from them. The schemas build on one another, from titles to
 * common source fields to the public offer, and are loose, so keys they don't name survive
 * parsing. Availability is decided in one function, which the status text reuses once it has dealt
 * with the more specific states.
 */
import { z } from 'zod';
import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { blockerCodes, localNames, manyOf, maybeFlag, maybeText } from '../../ui_kit/format/wire_values';

export const titledSchema = z.looseObject({
  listing: z.looseObject({ title: maybeText, variant: maybeText, pack_description: maybeText }).nullish(),
  names: localNames,
  name: maybeText,
  title: maybeText,
  product_name: maybeText,
});
type Titled = z.infer<typeof titledSchema>;

/** What offers, observations and find-for-me items have in common. */
export const sourceItemSchema = titledSchema.extend({
  id: z.string(),
  revision: z.number().nullish(),
  source_type: maybeText,
  product_id: maybeText,
  category_id: maybeText,
  market_id: maybeText,
  venue_id: maybeText,
  venue_revision: z.unknown().optional(),
  venue_name: maybeText,
  country_code: maybeText,
  city_id: maybeText,
  currency_code: maybeText,
  unit: maybeText,
  blockers: blockerCodes,
  server_time: maybeText,
  discovery_labels: manyOf(z.looseObject({ kind: maybeText, at: maybeText, expires_at: maybeText })),
});
export type SourceItem = z.infer<typeof sourceItemSchema>;

export const publicOfferSchema = sourceItemSchema.extend({
  status: maybeText,
  availability: maybeText,
  orderable: maybeFlag,
  business_id: maybeText,
  trading_point_id: maybeText,
  physical_trading_point_id: maybeText,
  seller_name: maybeText,
  point_label: maybeText,
  unit_price: maybeText,
  family: maybeText,
  quantity_rules: z.looseObject({ minimum: maybeText, step: maybeText, maximum: maybeText }).nullish(),
  synthetic: maybeFlag,
});
export type PublicOffer = z.infer<typeof publicOfferSchema>;

/**
 * Because of `||`, an empty string falls through just like null. A listing's own title beats the
 * localized names, so it shows in whatever language it was written.
 */
export const publicOfferTitle = (offer: Titled, language: AppLanguage, t: Translate): string =>
  offer.listing?.title || offer.names?.[language] || offer.name || offer.title || t('kelvo.product');

/**
 * Looks at neither `listing` nor `title`: an item with just `title: 'Apples'` gets the generic
 * product word here, while publicOfferTitle returns 'Apples'.
 */
export const sourceName = (item: Titled, language: AppLanguage, t: Translate): string =>
  item.names?.[language] || item.name || item.product_name || t('kelvo.product');

/**
 * A missing `orderable` counts as not available, since the check wants exactly true. A missing
 * status or availability blocks nothing, but a single blocker does.
 */
export const publicOfferAvailable = (offer: PublicOffer, stale = false): boolean =>
  !stale &&
  offer.orderable === true &&
  offer.status !== 'PAUSED' &&
  offer.availability !== 'UNAVAILABLE' &&
  offer.availability !== 'SOLD_OUT' &&
  offer.blockers.length === 0;

/**
 * A paused offer keeps its picture though it can't be ordered. Number.isInteger turns away null
 * and undefined too, so a revision of 0, 1.5 or none gives null.
 */
export const sellerOfferImageSource = (offer: PublicOffer): PublicOffer | null =>
  offer.source_type === 'REGISTERED_SELLER' &&
  (offer.status === 'PUBLISHED' || offer.status === 'PAUSED') &&
  Number.isInteger(offer.revision) &&
  Number(offer.revision) >= 1
    ? offer
    : null;

/**
 * Each row holds its words in the order English, Russian, Tajik, Spanish, Uzbek; a new row must
 * keep it.
 */
export const offerCopy = copyTable({
  details: ['Details', 'Подробнее', 'Тафсилот', 'Detalles', 'Batafsil'],
  paused: ['Sales paused', 'Продажи приостановлены', 'Фурӯш боздошта шудааст', 'Ventas en pausa', 'Savdo to‘xtatilgan'],
  soldOut: ['Sold out', 'Распродано', 'Тамом шуд', 'Agotado', 'Sotilib ketgan'],
  unavailable: [
    'Unavailable for order',
    'Недоступно для заказа',
    'Барои фармоиш дастрас нест',
    'No disponible para pedir',
    'Buyurtma qilib bo‘lmaydi',
  ],
  demo: ['DEMO', 'DEMO', 'DEMO', 'DEMO', 'DEMO'],
});

/**
 * The order of the checks picks the wording: a paused offer that is also sold out reads as paused.
 */
export function offerStatusText(offer: PublicOffer, stale: boolean, language: AppLanguage): string {
  if (stale) return shoppingCopy(language, 'stale');
  if (offer.status === 'PAUSED') return offerCopy(language, 'paused');
  if (offer.availability === 'SOLD_OUT') return offerCopy(language, 'soldOut');
  return publicOfferAvailable(offer) ? shoppingCopy(language, 'available') : offerCopy(language, 'unavailable');
}
