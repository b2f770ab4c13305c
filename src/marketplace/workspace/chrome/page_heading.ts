import type { AppLanguage } from '../../../localisation/languages';
import { buyerCartHeader } from '../../buyer/basket/cart_rules';
import { orderCopy } from '../../buyer/checkout/order_copy';
import { expensePresentationText } from '../../buyer/history/history_copy';
import { buyerFindText, offerDetailText } from '../../buyer/offer/offer_copy';
import { buyerIssueTitle } from '../../buyer/problems/problem_copy';
import { buyerCollectorText } from '../../collection/shoppers/collection_copy';
import { catalogueViewKey } from '../../discovery/catalogue/offers_query';
import { buyerCatalogueCityTitle } from '../../discovery/catalogue/parts/catalogue_copy';
import { venueName } from '../../discovery/places/commerce_search';
import { buyerPlacesHeading } from '../../discovery/shopping/place_copy';
import { sourceTypeOf } from '../../discovery/sources/source_binding';
import { completionText } from '../../ui_kit/copy/completion_text';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { territoryCountryName } from '../../ui_kit/copy/territory_names';
import { dotted } from '../../ui_kit/format/dotted';
import { shoppingLabel } from '../../ui_kit/format/labels';
import { buyerOrderHeaderLocation } from '../../ui_kit/format/order_presentation';
import { publicProductName } from '../../ui_kit/format/product_name';
import { type BuyerState, basketOf, readOf } from '../store/buyer_state';
import { buyerHomeText } from './home_copy';
import { buyerGoodsContext, cityNameOf } from './place_names';

export function catalogueViewOf({ shopping, session, catalogueViews }: BuyerState) {
  const key = shopping && catalogueViewKey(shopping, session.actor, session.generation);
  return catalogueViews.find(({ scopeKey }) => scopeKey === key);
}

/** The scope keeps the name of the language in which it was opened. */
function shoppingVenueName({ shopping, market, markets }: BuyerState, language: AppLanguage): string {
  const venue = market?.venue_id === shopping?.venue ? market : markets.find(({ id }) => id === shopping?.venue);
  return venueName(venue, language) || shopping?.venueName || shoppingCopy(language, 'offers');
}

function catalogueTitle(state: BuyerState, language: AppLanguage): string {
  const { shopping } = state;
  const view = catalogueViewOf(state);
  if (view?.arrival) return buyerHomeText(language, 'arrivals');
  if (shopping?.kind === 'CITY') {
    // The scope keeps the name of the language in which it was opened.
    const chosen = shopping.city === state.city_id && cityNameOf(state, language);
    return buyerCatalogueCityTitle(language, chosen || shopping.cityName || cityNameOf(state, language) || '');
  }
  if (view?.showsSources && view.sourceView?.kind === 'ZEMRA_OBSERVED') return buyerHomeText(language, 'observed');
  if (shopping?.kind === 'STOREFRONT' && shopping.sellerName)
    return shoppingLabel(shopping.sellerName, language, null, 'seller');
  return shoppingVenueName(state, language);
}

function catalogueLocation(state: BuyerState, language: AppLanguage, city: string): string | undefined {
  const { shopping } = state;
  if (shopping?.kind === 'CITY') return undefined;
  if (shopping?.kind !== 'STOREFRONT') return city;
  const point = shopping.pointName && shoppingLabel(shopping.pointName, language, null, 'point');
  return dotted(point, shoppingVenueName(state, language));
}

function offerTitle(state: BuyerState, language: AppLanguage, t: Translate): string {
  const { selected } = state;
  if (!selected) return shoppingVenueName(state, language);
  const type = sourceTypeOf(selected);
  if (type === 'FIND_FOR_ME') return buyerFindText(language, 'title');
  if (type === 'ZEMRA_OBSERVED') return offerDetailText(language, 'observationTitle');
  return shoppingLabel(publicProductName(selected, language) || t('kelvo.product'), language);
}

function basketLocation(state: BuyerState, language: AppLanguage): string {
  const basket = basketOf(state);
  const goods = buyerGoodsContext(basket);
  const country = goods && territoryCountryName(goods.country, language);
  return dotted(country, buyerCartHeader(basket, language)) || shoppingCopy(language, 'basket');
}

function orderLocation(state: BuyerState, language: AppLanguage): string {
  const order = readOf(state).orderFamily?.order;
  return order ? buyerOrderHeaderLocation(order, language) : shoppingCopy(language, 'orders');
}

/** Without a title the brand shows; without a location, no line. */
export function pageHeading(
  state: BuyerState,
  language: AppLanguage,
  t: Translate,
): { title?: string; location?: string } {
  const city = cityNameOf(state, language);
  const place = city || territoryCountryName(state.country_code, language) || shoppingCopy(language, 'chooseCity');
  switch (state.tab) {
    case 'markets':
      if (!state.choosingCity) return { location: place };
      return state.changingCity ? { title: buyerHomeText(language, 'countryAndCity') } : {};
    case 'commerce':
      return { title: buyerPlacesHeading(language, city) };
    case 'browse':
    case 'storefront':
      return { title: catalogueTitle(state, language), location: catalogueLocation(state, language, place) };
    case 'zemraBrowse':
      return {
        title: state.collectorTitle ?? buyerCollectorText(language, 'title'),
        location: dotted(venueName(state.market, language), city),
      };
    case 'offer':
      return { title: offerTitle(state, language, t) };
    case 'basket':
      if (state.checkout) return { title: orderCopy(language, 'checkout') };
      return { title: orderCopy(language, 'cart'), location: basketLocation(state, language) };
    case 'orders':
      return { title: orderCopy(language, 'myOrders'), location: shoppingCopy(language, 'orders') };
    case 'order':
      return {
        title: state.orderPresentation?.title ?? orderCopy(language, 'yourOrder'),
        location: orderLocation(state, language),
      };
    case 'resolution': {
      const problem = state.step > 0 ? 'description' : 'problem';
      return { title: buyerIssueTitle(language, state.replacement?.offer ? 'terms' : problem) };
    }
    case 'replace':
      return { title: buyerIssueTitle(language, 'replacement') };
    case 'expenses':
      return { title: completionText(language, 'expenses') };
    case 'orderExpenses':
      return { title: expensePresentationText(language, 'orderExpenses') };
  }
}
