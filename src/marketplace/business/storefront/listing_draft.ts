/*
 * Turns a seller's offer into the text fields of a form, and the form back into the body of a
 * save. draftOf fills gaps with empty strings, and listingFacts turns several of these back into
 * null. Title, price, currency and stock are checked first, and a draft that fails throws without
 * a partial result.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { type Attributes, productName, type SellerOffer } from './offer_records';

/**
 * A function rather than a constant, so that each draft has its own attributes object.
 */
export const empty = () => ({
  title: '',
  description: '',
  variant: '',
  pack_description: '',
  stock_quantity: '',
  stock_confidence: '',
  unit_price: '',
  currency_code: '',
  batch_reference: '',
  expiry_date: '',
  availability: 'AVAILABLE',
  attributes: {} as Attributes,
});
export type ListingDraft = ReturnType<typeof empty>;

export const offerTitle = ({ data, current_policy, checklist }: SellerOffer, language: AppLanguage): string =>
  data.listing?.title || productName(current_policy, language) || checklist?.name || '';

/**
 * A title borrowed from the product or checklist becomes draft text, so the next save stores it as
 * the listing's own.
 */
export function draftOf(offer: SellerOffer, language: AppLanguage): ListingDraft {
  const { listing, ...data } = offer.data;
  return {
    title: offerTitle(offer, language),
    description: listing?.description ?? '',
    variant: listing?.variant ?? '',
    pack_description: listing?.pack_description ?? '',
    stock_quantity: String(listing?.stock_quantity ?? ''),
    stock_confidence: listing?.stock_confidence ?? '',
    unit_price: data.unit_price ?? '',
    currency_code: data.currency_code ?? '',
    batch_reference: data.batch_reference ?? '',
    expiry_date: data.expiry_date ?? '',
    availability: data.availability ?? 'AVAILABLE',
    attributes: data.attributes,
  };
}

/**
 * 12.50 fits, while 1., .5 and 1.1234567 do not. No sign is allowed, so a match cannot be
 * negative.
 */
const DECIMAL = /^\d+(\.\d{1,6})?$/;

type Described = 'title' | 'description' | 'variant' | 'pack_description' | 'stock_quantity' | 'stock_confidence';
/** Each field of the draft has its place in a save: a description's in `listing`. */
type ListingFacts = Record<'reason' | Exclude<keyof ListingDraft, Described>, unknown> & {
  listing: Record<Described, string | null>;
};

/** The listing's part of a save. */
export function listingFacts(draft: ListingDraft): ListingFacts {
  const price = draft.unit_price.trim();
  const stock = draft.stock_quantity.trim();
  const title = draft.title.trim();
  // DECIMAL alone would let 0.00 through, hence the search for a nonzero digit. Stock has no such
  // test: 0 is a valid quantity, and a blank is saved as null.
  const isPriced = DECIMAL.test(price) && /[1-9]/.test(price) && /^[A-Z]{3}$/.test(draft.currency_code);
  if (!isPriced || !title || (stock && !DECIMAL.test(stock))) throw new Error('SELLER_LISTING_FIELDS_REQUIRED');
  return {
    reason: 'SELLER_EXPLICIT_LISTING_CONTENT',
    unit_price: price,
    currency_code: draft.currency_code,
    availability: draft.availability,
    attributes: draft.attributes,
    batch_reference: draft.batch_reference || null,
    expiry_date: draft.expiry_date || null,
    listing: {
      title,
      description: draft.description,
      variant: draft.variant || null,
      pack_description: draft.pack_description || null,
      stock_quantity: stock || null,
      stock_confidence: draft.stock_confidence || null,
    },
  };
}
