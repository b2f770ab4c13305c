/*
 * Holds the sellers' offers and keeps them in step with the sources that buyers see. A seller's
 * change enters through revise, which raises the revision, records history, sets or removes the
 * source and wakes the business's active members. The other direction is offersOf, which turns
 * sources into offers and copies back newer prices and availability. Equal revisions on both sides
 * mean there is nothing to take in.
 */
import type { Fields } from '../../../../src/toolkit/lenient_values';
import type { World } from '../../../world';
import { type Source, sources } from '../../baskets/sources';
import { saleRules } from '../../goods/stock';
import { changes } from '../../ground/changes';
import { businesses } from '../businesses';
import { DIMENSIONS, type Dimension, type Policy, policyAskedFor } from './catalogue';

export type OfferData = {
  listing: Fields & { title?: string };
  unit_price: string;
  currency_code: string;
  availability: string;
  attributes?: unknown;
  batch_reference?: string | null;
  expiry_date?: string | null;
  supplemental_photo_ids: string[];
  moderation: { state: string };
};

/** The seller's side of a source. While buyers may see it, `sources` holds it under the same id and revision. */
export type Offer = {
  id: string;
  revision: number;
  /**
   * The last revision that buyers could see. It stays when the offer leaves their view and is null
   * before the first.
   */
  publishedRevision: number | null;
  businessId: string;
  pointId: string | null;
  /**
   * The venue a draft was made for while it has no point.
   */
  draftMarketId: string | null;
  policy: Policy;
  status: string;
  data: OfferData;
  photoId: string | null;
  /** What isn't named here has never been confirmed. */
  freshness: Partial<Record<Dimension, 'CURRENT' | 'EXPIRED'>>;
  labels: unknown;
  /**
   * Newest first, with the current revision at the head.
   */
  history: Array<{ revision: number; status: string; data: OfferData }>;
};

const create = () => new Map<string, Offer>();
export const offers = (world: World): Map<string, Offer> => world.part(create);

/**
 * Paused offers remain in view, though isOrderable turns them down.
 */
export const isListed = ({ status }: Offer): boolean => status === 'PUBLISHED' || status === 'PAUSED';

export const freshnessOf = (offer: Offer) =>
  Object.fromEntries(
    DIMENSIONS.map((dimension) => [
      dimension,
      offer.policy.freshness[dimension]?.requirement === 'REQUIRED'
        ? (offer.freshness[dimension] ?? 'MISSING')
        : 'NOT_REQUIRED',
    ]),
  );

/**
 * Empty when nothing stands in the way. A new draft at a point, in a category with no extra
 * requirement, yields just FRESHNESS_PHOTO_STALE, because saving has confirmed its price and
 * availability.
 */
export const blockersOf = (offer: Offer): string[] => [
  ...(offer.pointId ? [] : ['REVIEWED_POINT_REQUIRED_FOR_PUBLICATION']),
  ...(offer.data.moderation.state === 'ACTIVE' ? [] : ['OFFER_MODERATION_RESTRICTED']),
  ...Object.entries(freshnessOf(offer))
    .filter(([, state]) => state === 'MISSING' || state === 'EXPIRED')
    .map(([dimension]) => `FRESHNESS_${dimension}_STALE`),
];

export const isOrderable = (offer: Offer): boolean =>
  offer.status === 'PUBLISHED' && offer.data.availability === 'AVAILABLE' && blockersOf(offer).length === 0;

function sourceOf(world: World, offer: Offer): Source | null {
  const { id, revision, businessId, policy, data } = offer;
  const point = businesses(world).points.get(offer.pointId ?? '');
  // Null takes the offer out of the buyers' view. Stale facts don't: they leave it visible with
  // orderable false.
  if (!point || !isListed(offer) || data.moderation.state !== 'ACTIVE') return null;
  // The tolerance sits on the source itself, so it is split off before the other rules are spread
  // into the terms.
  const { tolerancePercent, ...rules } = saleRules(policy.unit);
  const sellerName = businesses(world).all.get(businessId)?.name ?? '';
  return {
    id,
    revision,
    type: 'REGISTERED_SELLER',
    productId: policy.id ?? id,
    venue: point.venue,
    point: { id: point.id, label: point.label, businessId, sellerName },
    orderable: isOrderable(offer),
    standing: { status: offer.status, availability: data.availability },
    tolerancePercent,
    terms: {
      ...rules,
      name: policy.name ?? data.listing.title ?? '',
      names: policy.names,
      listing: data.listing,
      category_id: policy.category_id,
      unit_price: data.unit_price,
      photo_evidence_id: offer.photoId,
      primary_photo_current: offer.freshness.PHOTO === 'CURRENT',
      discovery_labels: offer.labels,
    },
  };
}

function record(offer: Offer): Offer {
  // The data is copied because offersOf writes price and availability into it in place, which
  // would otherwise rewrite past entries.
  offer.history.unshift({ revision: offer.revision, status: offer.status, data: structuredClone(offer.data) });
  return offer;
}

/** A new revision, which the buyers see at once if they see the offer at all. */
export function revise(world: World, offer: Offer, change: Partial<Offer> = {}): Offer {
  // The offer is changed in place, so whoever holds it sees the new state. The revision comes
  // last, so a change can't set its own.
  record(Object.assign(offer, change, { revision: offer.revision + 1 }));
  offers(world).set(offer.id, offer);
  const source = sourceOf(world, offer);
  if (source) {
    sources(world).set(offer.id, source);
    offer.publishedRevision = offer.revision;
  }
  // delete tells whether there was something to remove, so editing an offer that buyers saw
  // neither before nor after doesn't report a map change.
  if (source || sources(world).delete(offer.id)) changes(world).mapChanged();
  for (const { businessId, personId, status } of businesses(world).memberships.values()) {
    if (businessId === offer.businessId && status === 'ACTIVE') changes(world).wake(personId, offer.id, offer.revision);
  }
  return offer;
}

/**
 * Starts at revision 0, below that of a source already in use, so that offersOf doesn't take the
 * new offer for one in step. All five dimensions count as confirmed.
 */
function offerOf({ id, productId, point, venue, terms }: Source): Offer {
  return {
    id,
    revision: 0,
    publishedRevision: null,
    businessId: point?.businessId ?? '',
    pointId: point?.id ?? null,
    draftMarketId: null,
    policy: policyAskedFor({ product_id: productId }),
    status: 'PUBLISHED',
    data: {
      listing: {},
      unit_price: terms.unit_price,
      currency_code: venue.town.currency.code,
      availability: 'AVAILABLE',
      batch_reference: `B-${id.slice(0, 4)}`,
      supplemental_photo_ids: [],
      moderation: { state: 'ACTIVE' },
    },
    photoId: String(terms.photo_evidence_id),
    freshness: Object.fromEntries(DIMENSIONS.map((dimension) => [dimension, 'CURRENT'])),
    labels: terms.discovery_labels,
    history: [],
  };
}

/** Newest first. Takes in the goods that were there from the start, and what "the other side" has done to them. */
export function offersOf(world: World, businessId: string): Offer[] {
  for (const source of sources(world).values()) {
    if (source.point?.businessId !== businessId) continue;
    // offerOf is reached just for sources without an offer. One made from a category template
    // carries its own id as productId, which policyAskedFor would refuse, but revise has stored
    // its offer already.
    const offer = offers(world).get(source.id) ?? offerOf(source);
    // Sources written by revise carry the offer's revision and are passed over; a difference means
    // the source was changed elsewhere.
    if (offer.revision === source.revision) continue;
    Object.assign(offer, { revision: source.revision, publishedRevision: source.revision });
    offer.data.unit_price = source.terms.unit_price;
    offer.data.availability = source.orderable ? 'AVAILABLE' : 'SOLD_OUT';
    offers(world).set(offer.id, record(offer));
  }
  // A Map keeps the order of first insertion, and setting a known id doesn't move it, so reversing
  // puts the latest added first, not the latest edited.
  return [...offers(world).values()].filter((offer) => offer.businessId === businessId).reverse();
}
