/*
 * Draws a person's own details in three arrangements, one for each look, over the same profile
 * form. The inputs name a field of that form and get the whole view, so nothing typed is kept
 * here. The plain look brings its own save buttons, while the business and the work look leave
 * saving to the page's footer. The looks also differ in what they fold away and in how they treat
 * the phone's country, which may differ from the person's.
 */
import { isWorkContext } from '../../runtime/core/scope';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { territoryCountryName } from '../../ui_kit/copy/territory_names';
import { WorkListRow } from '../../ui_kit/looks/work_page/work_rows';
import { addAddress } from '../page/address_edits';
import { requestCapture } from '../page/evidence_writes';
import { isReady } from '../page/onboarding_state';
import { AddressCard } from '../panels/address_card';
import { PhotoPanel } from '../panels/evidence_panels';
import { PhonePanel } from '../panels/phone_panel';
import { FormCountry, FormField } from '../panels/profile_fields';
import type { ProfileView } from '../panels/profile_view';
import { PORTRAIT } from '../records/evidence_purposes';
import { workPhoneExpired, workPhoneTrouble } from '../records/person_onboarding';
import { MOST_ADDRESSES } from '../records/saved_address';
import { businessPersonText } from './business_person_copy';
import { OwnProfileReference } from './own_profile_reference';
import { profileAction } from './person_actions';
import { PersonDetailsFold, PersonFold } from './person_fold';
import { workPersonText } from './work_person_copy';

/**
 * `fillsPhoneCountry` is handed on to the country field. The business and the work look set it,
 * because there the phone's country may be hidden or folded away; the plain look shows that field
 * at all times and leaves it out.
 */
function NameAndCountry({ view, fillsPhoneCountry }: { view: ProfileView; fillsPhoneCountry?: boolean }) {
  return (
    <>
      <FormField view={view} field="full_name" title={view.t('och.fullName')} />
      <FormCountry
        view={view}
        field="person_country_code"
        title={view.t('och.country')}
        fillsPhoneCountry={fillsPhoneCountry}
      />
    </>
  );
}

/**
 * Kept apart from the name and country because each look places it differently: in the open, under
 * a condition, or in an inner fold.
 */
function PhoneCountry({ view }: { view: ProfileView }) {
  return <FormCountry view={view} field="phone_country_code" title={view.t('och.phoneCountry')} />;
}

/**
 * The only arrangement of the three with saved addresses. Another can be added until the form
 * holds MOST_ADDRESSES of them.
 */
export function PlainOwnPerson({ view, cameForRole }: { view: ProfileView; cameForRole: boolean }) {
  const { page, state, t, enabled } = view;
  const { form } = state;
  // One element drawn in two places: under the profile fields, and again under the addresses while
  // there are unsaved changes, so that nobody has to scroll back up to save an address. Both run
  // the same action.
  const save = <Button {...profileAction({ view, look: 'plain' })} />;
  // Outside the work contexts the details are never folded. Within them they fold when the page
  // was opened for a role or the phone's verification has expired, since then something else on
  // the page comes first.
  const folds = isWorkContext(page.context) && (cameForRole || workPhoneExpired(state.projection));
  return (
    <PersonDetailsFold enabled={folds} title={t('och.profile')} summary={form.full_name}>
      <Card title={t('och.profile')}>
        <NameAndCountry view={view} />
        <FormField view={view} field="phone" title={t('och.phone')} />
        <PhoneCountry view={view} />
        <FormField view={view} field="birth_date" title={t('och.birth')} />
        <Notice text={t('och.phoneHelp')} />
        {save}
        <OwnProfileReference actor={page.actor} enabled={enabled} t={t} />
      </Card>
      <PhonePanel {...view} />
      <Card title={t('och.addresses')}>
        <Notice text={t('och.addressHelp')} />
        {form.saved_addresses.map((address) => (
          <AddressCard key={address.id} view={view} value={address} />
        ))}
        <Button
          title={t('och.addAddress')}
          secondary
          disabled={form.saved_addresses.length >= MOST_ADDRESSES}
          onPress={() => addAddress(page, null, null)}
        />
        {state.dirty && save}
      </Card>
      <PhotoPanel {...view} />
    </PersonDetailsFold>
  );
}

/**
 * Asks for neither a birth date nor addresses. The phone's country appears only when it differs
 * from the person's: with 'ES' in both the field is hidden, with 'ES' and 'UZ' it is shown so that
 * the difference can be seen and changed.
 */
export function BusinessOwnPerson({ view }: { view: ProfileView }) {
  const { state, t, language } = view;
  return (
    <>
      <PersonFold photo title={businessPersonText(language, 'addPhoto')}>
        <PhotoPanel {...view} />
      </PersonFold>
      <NameAndCountry view={view} fillsPhoneCountry />
      <FormField view={view} field="phone" title={t('och.phone')} />
      {state.form.phone_country_code !== state.form.person_country_code && <PhoneCountry view={view} />}
      <PhonePanel {...view} />
    </>
  );
}

/**
 * Has two folds, an outer one around everything and an inner one around the lesser details, and at
 * most one of them is in use.
 */
export function WorkOwnPerson({ view }: { view: ProfileView }) {
  const { page, state, t, language, enabled } = view;
  const { form } = state;
  const trouble = workPhoneTrouble(state.projection);
  // `folds` needs a role or an expired phone, `isBrief` needs neither a role nor any trouble, so
  // the two are never true together and no fold lies within the other. With no role and a trouble
  // other than 'expired' both are false, and everything is drawn open.
  const folds = state.role !== null || trouble === 'expired';
  const isBrief = state.role === null && trouble === null;
  // The country stands in the title because its own field may be in the closed inner fold. An
  // empty country name is filtered out, so the title has no dot left at its end.
  const phoneTitle = [t('och.phone'), territoryCountryName(form.phone_country_code, language)]
    .filter(Boolean)
    .join(' · ');
  // When brief, the photo panel is in the closed inner fold, so the camera row offers the portrait
  // directly. It stays disabled until isReady(state) holds.
  return (
    <PersonDetailsFold enabled={folds} title={t('och.profile')} summary={form.full_name}>
      <NameAndCountry view={view} fillsPhoneCountry />
      <FormField view={view} field="phone" title={phoneTitle} />
      <FormField view={view} field="birth_date" title={t('och.birth')} />
      {folds && <Notice text={t('och.phoneHelp')} />}
      {isBrief && (
        <WorkListRow
          icon="camera"
          title={workPersonText(language, 'photo')}
          detail={workPersonText(language, 'photoHint')}
          disabled={!isReady(state)}
          onPress={() => requestCapture(page, PORTRAIT)}
        />
      )}
      <PersonDetailsFold enabled={isBrief} title={workPersonText(language, 'other')}>
        <PhoneCountry view={view} />
        <OwnProfileReference actor={page.actor} enabled={enabled} t={t} />
        <PhonePanel {...view} />
        <PhotoPanel {...view} />
      </PersonDetailsFold>
    </PersonDetailsFold>
  );
}
