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
