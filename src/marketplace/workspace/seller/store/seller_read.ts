/*
 * Reads from the server what the current view of the seller workspace shows, and writes back to
 * the store the choices that follow from it. `readSeller` asks for businesses and memberships
 * first, then for what the tab needs, and last for what belongs to the chosen business. Replies
 * pass through record parsers before they are used. Each write to the store is made only while the
 * reading is current, so a slow reply can't undo a later choice.
 */
import { fieldsOf } from '../../../../toolkit/lenient_values';
import type { ScreenStore } from '../../../../toolkit/screen/screen_store';
import {
  type Business,
  type BusinessMembership,
  businessRecord,
  membershipRecord,
  pointRecord,
} from '../../../business/business_records';
import { draftRecord, readPage } from '../../../business/drafts/draft_families';
import { portionRow } from '../../../business/portions/portion_records';
import { type Market, marketRecord } from '../../../business/storefront/offer_records';
import { workOffersOf } from '../../../collection/work_offers/work_offer';
import type { KelvoAPI } from '../../../runtime/api/kelvo_api';
import type { KelvoOwner } from '../../../runtime/owner';
import { rows } from '../../../ui_kit/format/reads';
import type { Reading } from '../../engine/page_engine';
import { readPortion } from '../portion/portion_read';
import { mayRead, mayReadPortions, soleActiveNavigationChoice } from './seller_access';
import {
  emptied,
  PLACE_STATES,
  type PlaceState,
  readOf,
  type SellerRead,
  type SellerStart,
  type SellerState,
  showsProducts,
} from './seller_state';

export type SellerStore = ScreenStore<SellerState> & SellerStart & { owner: KelvoOwner; hasBusinessLook: boolean };

/**
 * `readPoints` names no limit in its request, so the size of a full page is told to
 * `soleActiveNavigationChoice` here: a full page can't prove that its point is the only one.
 */
const POINTS_IN_A_PAGE = 100;

/**
 * Takes the business from the list just read and asks the server only for one that isn't listed.
 */
async function chooseInitialBusiness(store: SellerStore, id: string, listed: Business[], { isCurrent }: Reading) {
  try {
    const business = listed.find((one) => one.id === id) ?? businessRecord.parse(await store.owner.api.business(id));
    // A record with another id must not be opened in place of the one that was asked for.
    if (business.id !== id) throw new Error('KELVO_CURRENT_BINDING_REQUIRED');
    if (isCurrent()) store.set({ business });
  } catch (failure) {
    // Else every read would fail, and no other business could be chosen.
    if (isCurrent()) store.set({ initialBusinessId: null });
    // The wish is gone but this read still fails, so the page reports it; the next read passes
    // without the wish.
    throw failure;
  }
}

/** Those that the person isn't in yet. One that the server keeps from them stays without a name. */
async function readInviting(api: KelvoAPI, memberships: BusinessMembership[]): Promise<Business[]> {
  // An invitation without a business id becomes an empty string here, and `filter(Boolean)` below
  // drops it before a request is made. A failed request turns into null, which doesn't parse and
  // is left out, so one refusal doesn't spoil the whole read.
  const ids = memberships.filter(({ status }) => status === 'INVITED').map(({ business_id }) => business_id ?? '');
  const replies = await Promise.all(ids.filter(Boolean).map((id) => api.business(id).catch(() => null)));
  return replies.flatMap((reply) => businessRecord.safeParse(reply).data ?? []);
}

/** The markets that an open invitation is for, so that it can name them. */
async function readInvitedMarkets(api: KelvoAPI, memberships: BusinessMembership[]): Promise<Market[]> {
  const scopes = memberships.filter(({ status }) => status === 'INVITED').map(({ grant_scope }) => grant_scope);
  // Several invitations may name one market: ids 'a', null and 'a' lead to a single request.
  const ids = new Set(scopes.flatMap((scope) => scope?.market_id || []));
  const replies = await Promise.all([...ids].map((id) => api.market(id).catch(() => null)));
  return replies.flatMap((reply) => marketRecord.safeParse(reply).data ?? []);
}

/** `business` is the chosen one as just read. */
async function readPoints(store: SellerStore, business: Business, { isCurrent }: Reading) {
  const state = store.get();
  const reply = await store.owner.api.points(business.id);
  const points = pointRecord.array().parse(rows(reply));
  // A point is chosen unasked only in the business look, on a tab that shows products, and for an
  // active business.
  const mayChoose = store.hasBusinessLook && showsProducts(state) && business.status === 'ACTIVE';
  const sole =
    mayChoose && soleActiveNavigationChoice(reply, business.country_code, business.city_id, POINTS_IN_A_PAGE);
  // The host's point goes before the sole one. If that id isn't among the points of this business,
  // nothing is chosen, not even the sole point.
  const automaticId = store.initialPointId ?? fieldsOf(sole).id;
  const automatic = points.find(({ id }) => id === automaticId);
  if (!state.point && automatic && isCurrent()) store.set({ point: automatic });
  return points;
}

/** What a business without a point waits for. The rest of the page doesn't need it. */
async function readPlaceState(api: KelvoAPI, business_id: string): Promise<PlaceState | undefined> {
  // A failed request counts as no requests at all, since the page can do without this state.
  const reply = await api.placeRequests(business_id, {}).catch(() => []);
  const states = readPage(draftRecord, reply).items.map(({ state }) => state);
  // The order of `PLACE_STATES` decides, not that of the reply: REJECTED followed by SUBMITTED
  // gives SUBMITTED.
  return PLACE_STATES.find((state) => states.includes(state));
}

/** The business of the form, whose creation had arrived without an answer: pressed again, it would be there twice. */
function createdFrom(state: SellerState, businesses: Business[]): Business | undefined {
  // With ' Bahor ' typed and only business 1 read before, a list that now holds 1 and 2, both
  // named 'Bahor', gives 2. Without an earlier read there is nothing to compare with, so no
  // business is taken for the new one.
  const name = state.newBusiness.name.trim();
  const known = state.tab === 'businessForm' && name !== '' ? readOf(state).businesses : undefined;
  return known && businesses.find((one) => one.name === name && !known.some(({ id }) => id === one.id));
}

/** A business or point that it chooses makes another view, whose own read follows. */
export async function readSeller(store: SellerStore, reading: Reading): Promise<SellerRead> {
  const { api } = store.owner;
  // Fixed for the whole read: a business that is set further down doesn't change `chosen`, so its
  // points wait for the next read.
  const { tab, business: chosen, initialBusinessId, newBusiness, portionID } = store.get();
  const replies = await Promise.all([api.businesses(), api.memberships()]);
  const businesses = businessRecord.array().parse(rows(replies[0]));
  const memberships = membershipRecord.array().parse(rows(replies[1]));
  const read: SellerRead = { businesses, memberships };
  if (!reading.isCurrent()) return read;
  store.set({ memberships });
  const created = createdFrom(store.get(), businesses);
  if (created) {
    // The form is emptied along with the move to the new business, so the same name isn't found
    // again as just created.
    store.set({ newBusiness: emptied(newBusiness), business: created, point: null, portionID: null, tab: 'seller' });
    return read;
  }
  [read.inviting, read.invitedMarkets] = await Promise.all([
    readInviting(api, memberships),
    readInvitedMarkets(api, memberships),
  ]);
  if (!chosen && initialBusinessId) await chooseInitialBusiness(store, initialBusinessId, businesses, reading);
  if (tab === 'workOffers' || tab === 'portion') {
    read.workOffers = workOffersOf(await api.workOffers()).filter(
      ({ family }) => family === 'SELLER' || family === 'MERCHANT_FULFILLMENT_STAFF',
    );
  }
  if (tab === 'businessForm' && newBusiness.country) {
    read.markets = rows(await api.markets({ country_code: newBusiness.country, limit: 20, offset: 0 })).map(fieldsOf);
  }
  if (!chosen || !reading.isCurrent()) return read;

  // A business that isn't in the list, such as one asked for by its id, goes on with the record
  // already chosen.
  const business = businesses.find(({ id }) => id === chosen.id) ?? chosen;
  // It may have a new name, which its heading shows.
  if (JSON.stringify(business) !== JSON.stringify(chosen)) store.set({ business });
  read.points = await readPoints(store, business, reading);
  // Without a point, because the requests that depend on this standing are made for the whole
  // business.
  const standing = { actor: reading.actor, business, point: null, memberships };
  if (tab === 'seller' && read.points.length === 0 && mayRead(standing, 'business_manage')) {
    read.placeState = await readPlaceState(api, business.id);
  }
  if (mayReadPortions(standing) && ['seller', 'portions', 'portion'].includes(tab)) {
    read.portions = portionRow.array().parse(rows(await api.portions(business.id)));
  }
  // When `open` is missing on this tab, the workspace keeps showing a refusal; see `keepsRefusal`
  // in its store.
  if (tab === 'portion' && portionID) read.open = await readPortion(api, business.id, portionID);
  return read;
}
