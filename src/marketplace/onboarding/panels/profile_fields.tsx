import { Field } from '../../ui_kit/controls/field';
import { CountryPicker } from '../choosers/country_picker';
import type { ProfileView } from './profile_view';

type Of<Name> = { view: ProfileView; field: Name; title: string };

export function FormField({ view: { page, state }, field, title }: Of<'full_name' | 'phone' | 'birth_date'>) {
  return <Field title={title} value={state.form[field]} onChange={(text) => page.edit(field, text)} />;
}

export function FormCountry({ view, field, title }: Of<'person_country_code' | 'phone_country_code'>) {
  const { page, state, t, language } = view;
  return (
    <CountryPicker
      title={title}
      countries={state.countries}
      value={state.form[field]}
      t={t}
      language={language}
      onChange={(code) => page.edit(field, code)}
    />
  );
}
