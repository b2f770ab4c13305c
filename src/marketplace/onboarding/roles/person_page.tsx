import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { addAddress } from '../page/address_edits';
import { hasEdits, isBusy, isWriteBarred } from '../page/onboarding_state';
import { retryBuyerProfileSave, saveProfile } from '../page/profile_writes';
import { AddressCard } from '../panels/address_card';
import { PhotoPanel, RoleEvidence } from '../panels/evidence_panels';
import { OnboardingFrame } from '../panels/onboarding_frame';
import { PersonPanel } from '../panels/person_panel';
import { PhonePanel } from '../panels/phone_panel';
import { buyerFormText } from '../panels/profile_copy';
import { FormCountry, FormField } from '../panels/profile_fields';
import type { ProfileView } from '../panels/profile_view';
import { namesPerson } from '../records/person_profile';
import { MOST_ADDRESSES } from '../records/saved_address';

/** The profile of a seller, a courier or a market shopper, as cards. */
export function PersonPage({ view, onBack }: { view: ProfileView; onBack: () => void }) {
  const { page, state, t, language } = view;
  const { form, unresolved } = state;
  const businessLook = useBusinessVisual() !== null && page.context === 'SELLER';
  const save = unresolved ? (
    <Button
      title={buyerFormText(language, unresolved.mode === 'waiting' ? 'checkingSave' : 'retrySave')}
      disabled={unresolved.mode === 'waiting' || isBusy(state)}
      onPress={() => retryBuyerProfileSave(page)}
    />
  ) : (
    <Button
      title={t('och.save')}
      disabled={isWriteBarred(state) || !namesPerson(form)}
      onPress={() => saveProfile(page, { businessLook })}
    />
  );
  return (
    <OnboardingFrame view={view} title={t('och.title')} back={onBack}>
      {!businessLook && state.savedOnServer && <Notice text={t('och.saved')} />}
      {!businessLook && hasEdits(state) && <Notice text={t('och.unsaved')} />}
      <Card title={t('och.profile')}>
        <FormField view={view} field="full_name" title={t('och.fullName')} />
        <FormCountry view={view} field="person_country_code" title={t('och.country')} />
        <FormField view={view} field="phone" title={t('och.phone')} />
        <FormCountry view={view} field="phone_country_code" title={t('och.phoneCountry')} />
        <FormField view={view} field="birth_date" title={t('och.birth')} />
        <Notice text={t('och.phoneHelp')} />
        {save}
      </Card>
      <PhonePanel {...view} />
      {!businessLook && (
        <PersonPanel title={t('och.addresses')}>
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
        </PersonPanel>
      )}
      <PhotoPanel {...view} />
      {state.role !== null && <RoleEvidence {...view} />}
    </OnboardingFrame>
  );
}
