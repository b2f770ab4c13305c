import type { CatalogueView } from '../../discovery/catalogue/catalogue_view';
import { catalogueViewKey } from '../../discovery/catalogue/offers_query';
import { initialBuyerState } from '../store/buyer_state';
import { pageHeading } from './page_heading';

test('the title of a city’s catalogue follows a change of language', () => {
  const state = {
    ...initialBuyerState(),
    tab: 'browse' as const,
    country_code: 'TJ',
    city_id: 'city',
    cityLabel: { city_code: 'dushanbe' },
    shopping: { kind: 'CITY' as const, country: 'TJ', city: 'city', cityName: 'Душанбе' },
  };
  expect(pageHeading(state, 'en', String).title).toBe('Products in Dushanbe');
  expect(pageHeading({ ...state, city_id: 'another' }, 'en', String).title).toBe('Products in Душанбе');
});

test('a storefront says whose it is, and a look at the finds doesn’t stay in the title over sellers’ offers', () => {
  const place = { country: 'TJ', city: 'city', venue: 'venue', venueName: 'Green Bazaar' };
  const shopping = { ...place, kind: 'STOREFRONT' as const, sellerName: 'Bahor', pointName: 'A-1' };
  const state = { ...initialBuyerState(), tab: 'browse' as const, country_code: 'TJ' };
  expect(pageHeading({ ...state, shopping }, 'en', String)).toEqual({ title: 'Bahor', location: 'A-1 · Green Bazaar' });

  const market = { ...place, kind: 'VENUE' as const };
  const titleWhile = (showsSources: boolean) => {
    const view = {
      scopeKey: catalogueViewKey(market, null, null),
      sourceView: { kind: 'ZEMRA_OBSERVED' },
      showsSources,
    };
    return pageHeading({ ...state, shopping: market, catalogueViews: [view as CatalogueView] }, 'en', String).title;
  };
  expect([titleWhile(true), titleWhile(false)]).toEqual(['Market collection', 'Green Bazaar']);
});
