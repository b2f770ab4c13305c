import { useState } from 'react';
import { Field } from '../../ui_kit/controls/field';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { CountryPicker } from '../choosers/country_picker';
import { PagedSelector } from '../choosers/paged_selector';
import { itemName, PAGE_SIZE } from '../records/list_page';
import type { SavedAddress } from '../records/saved_address';
import type { ProfileView } from './profile_view';

type PlaceProps = {
  view: ProfileView;
  value: SavedAddress;
  cityTitle: string;
  onCountry: (code: string) => void;
  onCity: (id: string) => void;
};

export function CountryAndCity({ view, value: { country_code, city_id }, cityTitle, onCountry, onCity }: PlaceProps) {
  const { page, state, t, language, enabled } = view;
  return (
    <>
      <CountryPicker
        title={t('och.country')}
        countries={state.countries}
        value={country_code}
        t={t}
        language={language}
        onChange={onCountry}
      />
      <PagedSelector
        key={country_code}
        title={cityTitle}
        searchTitle={t('och.searchCity')}
        scope={enabled ? country_code : ''}
        selected={[city_id]}
        load={(q, after) => page.owner.api.onboardingCities({ country_code, q, after, limit: PAGE_SIZE })}
        onSelect={onCity}
        nameOf={(city) => territoryCityName({ city_name: itemName(city), ...city }, country_code, language)}
        t={t}
      />
    </>
  );
}

/** Keeps the text as typed while it says the floor: an empty field or a lone sign is 0, and doesn't turn into "0". */
export function FloorField({
  title,
  floor,
  onChange,
}: {
  title: string;
  floor: number;
  onChange: (floor: number) => void;
}) {
  const [text, setText] = useState('');
  const floorOf = (typed: string) => Number(typed) || 0;
  function type(typed: string) {
    if (!/^-?\d*$/.test(typed)) return;
    setText(typed);
    onChange(floorOf(typed));
  }
  return <Field title={title} number value={floorOf(text) === floor ? text : floor} onChange={type} />;
}
