/*
 * Works out the title and the summary line at the head of the seller's pages from the store's
 * state. Both functions are pure, so they can run inside a state selector. For the title, the
 * status of the open portion goes before the tab, and under the business look an open editor goes
 * before either one's own title.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { isInPreparation } from '../../business/portions/portion_records';
import { businessPageTitle } from '../../ui_kit/copy/business/business_page_copy';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { dotted } from '../../ui_kit/format/dotted';
import { statusText } from '../../ui_kit/format/status_text';
import { portionOf } from './portion/portion_state';
import { openEditor, type SellerState, type SellerTab } from './store/seller_state';

/** The catalogue's key, and the business look's own title where it has one. */
type Titles = [plain: string, business?: Parameters<typeof businessPageTitle>[1]];

const TITLES: Record<SellerTab, Titles> = {
  seller: ['ops.products'],
  portions: ['ops.orders'],
  offerForm: ['kelvo.newOffer', 'addProduct'],
  portion: ['kelvo.fulfillment', 'prepare'],
  myVenue: ['kelvo.store.myVenue'],
  businessForm: ['kelvo.businessSetup', 'create'],
  staff: ['kelvo.business.staff', 'staff'],
  profileDrafts: ['kelvo.profile.title', 'drafts'],
  marketPlace: ['kelvo.place.title', 'marketPlace'],
  marketLocation: ['kelvo.location.title', 'location'],
  partnerOnboarding: ['kelvo.partner.title', 'partner'],
  unplacedOffers: ['kelvo.unplaced.title', 'unplaced'],
  workOffers: ['kelvo.business.myBusiness'],
  preferredZemra: ['kelvo.business.myBusiness'],
};

const PORTION_TITLES: Partial<Record<string, Titles>> = {
  AGREED_PENDING_FULFILLMENT: ['kelvo.fulfillment', 'newOrder'],
  READY: ['kelvo.sellerHandoff', 'handoff'],
  HANDED_OVER: ['kelvo.history', 'history'],
};

export function sellerTitle(state: SellerState, hasBusinessLook: boolean, language: AppLanguage, t: Translate): string {
  const portion = portionOf(state);
  const titles = portion && PORTION_TITLES[portion.status];
  // What has ended otherwise, as by a rejection.
  if (hasBusinessLook && portion && !titles && !isInPreparation(portion)) return statusText(portion.status, t);
  // A READY portion takes the handoff title whatever the tab's entry says; a status without an
  // entry falls back to the tab.
  const [plain, own] = titles ?? TITLES[state.tab];
  // Without the business look the key is false and the plain title is translated. The same happens
  // on a tab such as `portions`, which has no second title, unless an editor is open.
  const key = hasBusinessLook && (openEditor(state) ?? own);
  return key ? businessPageTitle(language, key) : t(plain);
}

export function sellerSummary({ tab, business, point }: SellerState): string {
  if (tab === 'unplacedOffers' || tab === 'profileDrafts') return business?.name ?? '';
  if (tab === 'businessForm' || tab === 'marketPlace') return '';
  if (tab === 'partnerOnboarding') return point?.market_name ?? '';
  // `||` rather than `??` lets an empty market name or label give way to the next source too.
  const market = point?.market_name || point?.current_location?.market_name;
  return dotted(market, point?.label || business?.name);
}
