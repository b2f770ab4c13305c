import { serverNow } from '../../../../core_api/server_clock';
import type { Fields } from '../../../../toolkit/lenient_values';
import type { Business, BusinessMembership, TradingPoint } from '../../../business/business_records';
import type { PortionRow } from '../../../business/portions/portion_records';
import type { PreparationDraft } from '../../../business/portions/preparation';
import type { Market } from '../../../business/storefront/offer_records';
import type { StorefrontPage } from '../../../business/storefront/store/storefront_state';
import type { WorkOffer } from '../../../collection/work_offers/work_offer';
import { serviceCountryChoices } from '../../../discovery/places/service_countries';
import { AT_REST, type EngineState } from '../../engine/page_engine';
import type { SellerPortionEntry } from '../portion/portion_entry';
import type { OpenPortion } from '../portion/portion_read';
import { mayRead, type Standing, sellerGates } from './seller_access';

export type SellerTab =
  | 'seller'
  | 'portions'
  | 'portion'
  | 'offerForm'
  | 'businessForm'
  | 'profileDrafts'
  | 'unplacedOffers'
  | 'preferredZemra'
  | 'marketLocation'
  | 'marketPlace'
  | 'staff'
  | 'partnerOnboarding'
  | 'workOffers'
  | 'myVenue';

/** Of a request for a place at a market: what its seller has to know before there are products. */
export const PLACE_STATES = ['SUBMITTED', 'REJECTED'] as const;
export type PlaceState = (typeof PLACE_STATES)[number];

/** What a view hasn't read is absent. */
export type SellerRead = {
  businesses?: Business[];
  memberships?: BusinessMembership[];
  /** The businesses of the open invitations. */
  inviting?: Business[];
  /** The markets to which these invitations are limited. */
  invitedMarkets?: Market[];
  workOffers?: WorkOffer[];
  markets?: Fields[];
  points?: TradingPoint[];
  placeState?: PlaceState;
  portions?: PortionRow[];
  open?: OpenPortion;
};

export type SellerState = EngineState<SellerRead> & {
  tab: SellerTab;
  business: Business | null;
  point: TradingPoint | null;
  portionID: string | null;
  draft: PreparationDraft;
  /** The `portionIdentity` for which the cannot-fulfil form was opened. */
  unavailableFor: string | null;
  /** The host's wish or the business just joined, until it has failed once. */
  initialBusinessId: string | null;
  /** The person's own, as last read: a page that they open must not close for as long as the next view is being read. */
  memberships: BusinessMembership[] | null;
  newBusiness: { country: string; market: Fields | null; name: string; description: string };
  /** What the storefront last said that it shows, and for which `pageIdentity`. */
  storefront: { identity: string; key: StorefrontPage } | null;
};

/** What the host may ask the workspace to start with. */
export type SellerStart = {
  initialSellerTab?: SellerTab;
  initialBusinessId?: string;
  initialPointId?: string;
  initialShoppingCountry?: string;
  initialSellerPortionEntry?: SellerPortionEntry;
};

export function initialSellerState(start: SellerStart): SellerState {
  const { initialSellerTab = 'seller', initialBusinessId = null, initialShoppingCountry = 'TJ' } = start;
  const country = serviceCountryChoices.includes(initialShoppingCountry) ? initialShoppingCountry : '';
  return {
    ...AT_REST,
    tab: initialSellerTab,
    business: null,
    point: null,
    portionID: null,
    draft: {},
    unavailableFor: null,
    initialBusinessId,
    memberships: null,
    newBusiness: { country, market: null, name: '', description: '' },
    storefront: null,
  };
}

export const emptied = (form: SellerState['newBusiness']) => ({ ...form, market: null, name: '', description: '' });

export const pageIdentity = ({ session, business, point, tab }: SellerState): string =>
  JSON.stringify([session.actor, session.generation, business?.id, point?.id, tab]);

export const sellerView = (state: SellerState): string =>
  JSON.stringify([pageIdentity(state), state.portionID, state.newBusiness.country]);

const NOTHING_READ: SellerRead = {};

export const projectionOf = (state: SellerState) =>
  state.projection?.view === sellerView(state) ? state.projection : null;
export const readOf = (state: SellerState): SellerRead => projectionOf(state)?.read ?? NOTHING_READ;

export const standingOf = (state: SellerState): Standing => ({
  actor: state.session.actor,
  business: state.business,
  point: state.point,
  memberships: state.memberships ?? [],
});

export const gatesOf = (state: SellerState) => sellerGates(standingOf(state), serverNow());

/** What a seller has to do before there are products to show. */
export function firstStep(state: SellerState): 'business' | 'point' | 'place' | null {
  const { tab, business, point } = state;
  if (tab !== 'seller' || point) return null;
  const { businesses, memberships = [], points } = readOf(state);
  if (!business) {
    if (businesses?.length) return 'point';
    // Whoever is invited into a business sees the invitation here.
    return businesses && !memberships.some(({ status }) => status === 'INVITED') ? 'business' : null;
  }
  if (!points || !mayRead(standingOf(state), 'offers_manage')) return null;
  return points.length > 0 ? 'point' : 'place';
}

export const showsProducts = ({ tab }: SellerState): boolean => tab === 'seller' || tab === 'offerForm';

/** The storefront's editor, which in the business look has the page to itself. */
export function openEditor(state: SellerState): Exclude<StorefrontPage, 'products'> | null {
  const { storefront } = state;
  if (!showsProducts(state) || storefront?.identity !== pageIdentity(state)) return null;
  return storefront.key === 'products' ? null : storefront.key;
}
