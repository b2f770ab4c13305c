import { buyerText } from '../../../sign_in/buyer_text';
import { PhonePanel } from '../panels/phone_panel';
import { FormCountry, FormField } from '../panels/profile_fields';
import type { ProfileView } from '../panels/profile_view';

export function PersonalSection(view: ProfileView) {
  const { state, t, language } = view;
  const isNew = !state.projection?.profile;
  return (
    <>
      <FormField view={view} field="full_name" title={t('och.fullName')} />
      <FormCountry view={view} field="person_country_code" title={t('och.country')} />
      {isNew && <FormField view={view} field="phone" title={t('och.phone')} />}
      {isNew && state.form.phone_country_code !== state.form.person_country_code && (
        <FormCountry view={view} field="phone_country_code" title={t('och.phoneCountry')} />
      )}
      <FormField view={view} field="birth_date" title={buyerText(language, 'birth')} />
    </>
  );
}

export function ContactSection(view: ProfileView) {
  return (
    <>
      <FormField view={view} field="phone" title={view.t('och.phone')} />
      <FormCountry view={view} field="phone_country_code" title={view.t('och.phoneCountry')} />
      <PhonePanel {...view} />
    </>
  );
}
