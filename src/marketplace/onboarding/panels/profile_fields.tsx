/*
 * Ties single values of the onboarding form to a text box or a country picker. What is shown comes
 * from state.form and a change goes to page.edit, so nothing is stored here.
 */
import { Field } from '../../ui_kit/controls/field';
import { CountryPicker } from '../choosers/country_picker';
import type { ProfileView } from './profile_view';

type Of<Name> = { view: ProfileView; field: Name; title: string };

export function FormField({ view: { page, state }, field, title }: Of<'full_name' | 'phone' | 'birth_date'>) {
  return <Field title={title} value={state.form[field]} onChange={(text) => page.edit(field, text)} />;
}

type CountryProps = Of<'person_country_code' | 'phone_country_code'> & {
  /** The choice also becomes the phone's country while that is empty. */
  fillsPhoneCountry?: boolean;
};

export function FormCountry({ view, field, title, fillsPhoneCountry = false }: CountryProps) {
  const { page, state, t, language } = view;
  function choose(code: string) {
    page.edit(field, code);
    // Reads the page itself, not the state of this drawing. A phone country chosen earlier stays:
    // with RU there, choosing TJ for the person leaves RU.
    if (fillsPhoneCountry && !page.get().form.phone_country_code) page.edit('phone_country_code', code);
  }
  return (
    <CountryPicker
      title={title}
      countries={state.countries}
      value={state.form[field]}
      t={t}
      language={language}
      onChange={choose}
    />
  );
}
