/*
 * Chains the pickers of a role form so that each choice narrows the next: the country scopes the
 * city search, and the city scopes the market and category lists. Nothing is kept here. Values
 * come from state.roleForm; country and city go back through page.moveWork, the two lists through
 * page.editRole.
 */
import { Fragment } from 'react';
import { presentationText } from '../../../visual_kit/shop/presentation_texts';
import { serviceCountryAvailable } from '../../discovery/places/service_countries';
import { Notice } from '../../ui_kit/controls/notice';
import { territoryCountryName } from '../../ui_kit/copy/territory_names';
import { CountryPicker } from '../choosers/country_picker';
import { PagedSelector } from '../choosers/paged_selector';
import { PAGE_SIZE } from '../records/list_page';
import { MOST_CATEGORIES, MOST_MARKETS, toggleId } from '../records/role_form';
import { businessPersonText } from './business_person_copy';
import { PersonFold } from './person_fold';
import type { PersonProps } from './person_look';

/** Where the person wants to work: country, city, markets and categories. */
export function WorkPlace({ view: { page, state, t, language, enabled }, look }: PersonProps) {
  const { api } = page.owner;
  const { country_code, city_id, market_ids, category_ids } = state.roleForm;
  // For a country that isn't served, the city selector gets an empty scope, and markets and
  // categories are hidden even if a city_id is still set.
  const isServed = serviceCountryAvailable(country_code);
  const countryName = territoryCountryName(country_code, language);
  // The country picker has three places that exclude one another: above the city for "plain", in
  // its own fold for a COURIER in the "work" look, and otherwise, when this is true, inside the
  // city selector as workLeading.
  const countryLeads = look === 'business' || (look === 'work' && state.role !== 'COURIER');
  // Markets and categories page by offset, while cities page by the `after` cursor. That is why
  // their load functions skip the second argument.
  const inCity = (q: string, offset: number) => ({ country_code, city_id, q, limit: PAGE_SIZE, offset });
  const country = (
    <CountryPicker
      title={t('och.country')}
      countries={state.countries.filter((one) => serviceCountryAvailable(one.country_code))}
      value={country_code}
      t={t}
      language={language}
      onChange={(code) => page.moveWork({ country_code: code })}
    />
  );
  // The keys matter: another country_code remounts the city selector, and another city_id remounts
  // both lists, so component state from the former place can't carry over. An empty scope is
  // passed while the view isn't enabled.
  return (
    <>
      {country_code === 'US' && <Notice text={presentationText(language, 'serviceCountryUnavailable')} />}
      {look === 'plain' && country}
      {look === 'work' && !countryLeads && (
        <PersonFold icon="map-pin" title={t('och.country')} summary={countryName}>
          {country}
        </PersonFold>
      )}
      <PagedSelector
        key={country_code}
        title={t('och.city')}
        businessTitle={businessPersonText(language, 'place')}
        searchTitle={t('och.searchCity')}
        workSubtitle={countryName}
        workLeading={countryLeads ? country : undefined}
        scope={enabled && isServed ? country_code : ''}
        single
        selected={[city_id]}
        load={(q, after) => api.onboardingCities({ country_code, q, after, limit: PAGE_SIZE })}
        onSelect={(id) => page.moveWork({ city_id: id })}
        t={t}
      />
      {isServed && city_id !== '' && (
        <Fragment key={city_id}>
          <PagedSelector
            title={t('och.markets')}
            businessTitle={businessPersonText(language, 'markets')}
            searchTitle={t('och.searchMarket')}
            workIcon="store"
            scope={enabled ? city_id : ''}
            selected={market_ids}
            load={(q, _, offset) => api.markets(inCity(q, offset))}
            onSelect={(id) => page.editRole({ market_ids: toggleId(market_ids, id, MOST_MARKETS) })}
            t={t}
          />
          <PagedSelector
            title={t('och.categories')}
            businessTitle={businessPersonText(language, 'categories')}
            searchTitle={t('och.searchCategory')}
            workIcon="layout-grid"
            scope={enabled ? city_id : ''}
            selected={category_ids}
            load={(q, _, offset) => api.catalog('categories', inCity(q, offset))}
            onSelect={(id) => page.editRole({ category_ids: toggleId(category_ids, id, MOST_CATEGORIES) })}
            t={t}
          />
        </Fragment>
      )}
    </>
  );
}
