import { useRef } from 'react';
import type { TextInput } from 'react-native';
import { useStore } from 'zustand';
import { useLanguagePreference } from '../localisation/language_preference';
import type { TranslateText } from '../localisation/text_keys';
import { showAlert } from '../platform/dialogs';
import { StartupUpdatePrompt } from '../startup_update/startup_update';
import { LanguageSelector } from '../visual_kit/entry/language_selector';
import { OrvaSystemButton, OrvaSystemPanel, OrvaSystemText } from '../visual_kit/entry/system_controls';
import { OrvaIconInput } from '../visual_kit/entry/system_inputs';
import { existingAccountEntryHint, existingAccountText } from './existing_account_copy';
import { passengerRegistrationCopy } from './login_copy';
import type { PhoneIdentityProfile } from './phone_identity';
import { changePhone, type RegistrationForm, type RegistrationRefusal, refusalMessage } from './registration';

/** Where a new passenger creates an account, or goes on to the one they have. */
export function PassengerRegistration({
  form,
  profile,
  onSubmit,
  onExistingAccount,
}: {
  form: RegistrationForm;
  profile: PhoneIdentityProfile;
  onSubmit: () => void;
  onExistingAccount: () => void;
}) {
  const { language, setLanguagePreference, t } = useLanguagePreference();
  const { fullName, phone, submitting } = useStore(form);
  const nameField = useRef<TextInput>(null);
  const copy = passengerRegistrationCopy[language];
  const existing = existingAccountText[language];

  return (
    <>
      {/* biome-ignore lint/a11y/useValidAriaRole: the app's role, not the element's. */}
      <StartupUpdatePrompt role="passenger" language={language} allowed={!submitting} />
      <OrvaSystemButton label={existing} icon="login" disabled={submitting} onPress={onExistingAccount} />
      <OrvaIconInput
        icon="phone"
        aria-label={t('auth.phoneShortLabel')}
        placeholder={t('auth.phonePlaceholder')}
        lockedPrefix={profile.dialCode}
        value={phone}
        onChangeText={(text) => {
          const refusal = changePhone(form, text, profile);
          if (refusal) showRefusal(refusal, t);
        }}
        keyboardType="phone-pad"
        autoComplete="tel"
        autoCapitalize="none"
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => nameField.current?.focus()}
        editable={!submitting}
      />
      <OrvaIconInput
        ref={nameField}
        icon="person-outline"
        // Not the label that calls the name optional: an account needs one.
        aria-label={t('auth.fullNamePlaceholder')}
        placeholder={t('auth.fullNamePlaceholder')}
        value={fullName}
        onChangeText={(text) => form.setState({ fullName: text })}
        autoComplete="name"
        autoCapitalize="words"
        returnKeyType="done"
        editable={!submitting}
      />
      <LanguageSelector
        value={language}
        onChange={setLanguagePreference}
        disabled={submitting}
        collapsible
        variant="orva"
      />
      <OrvaSystemPanel>
        <OrvaSystemText>{copy.promo}</OrvaSystemText>
      </OrvaSystemPanel>
      <OrvaSystemText>{existingAccountEntryHint[language]}</OrvaSystemText>
      <OrvaSystemButton
        variant="primary"
        icon="person-add"
        label={submitting ? t('auth.working') : copy.action}
        loading={submitting}
        disabled={submitting}
        onPress={onSubmit}
      />
    </>
  );
}

export function showRefusal(refusal: RegistrationRefusal, t: TranslateText): void {
  showAlert(t(refusal.titleKey), refusalMessage(refusal, t));
}
