/*
 * Lets a new buyer enter a country, a phone and a name, and registers them. The texts and the
 * submitting flag live in a form store; the component itself keeps only the chosen country and the
 * last refusal. The country in effect gives the phone prefix and goes along with each change of
 * the phone and with the registration. A registration ends either in a refusal, shown above the
 * button, or in a passenger id handed to the caller. While it runs, the inputs and buttons are
 * locked.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { useLanguagePreference } from '../localisation/language_preference';
import { SUPPORTED_APP_LANGUAGES } from '../localisation/languages';
import { StartupUpdatePrompt } from '../startup_update/startup_update';
import { LanguagePicker } from '../visual_kit/entry/language_picker';
import { CompactSelect } from '../visual_kit/shop/compact_select';
import { orvaColors } from '../visual_kit/shop/design_tokens';
import { OrvaText } from '../visual_kit/shop/orva_text';
import { BuyerAuthButton, BuyerAuthField, BuyerAuthPage, buyerAuthStyles } from './buyer_auth_pages';
import { buyerAuthCountry, buyerAuthText } from './buyer_auth_text';
import { useCommercePhoneProfile } from './commerce_phone_profile';
import {
  registrationPhoneCountryCodes,
  registrationPhoneIdentityProfile,
  resolveAuthoritativePhoneIdentityProfile,
} from './phone_identity';
import {
  changePhone,
  createRegistrationForm,
  followPhoneCountry,
  type RegistrationRefusal,
  refusalMessage,
  registerBuyer,
} from './registration';

/** Where a new buyer creates an account, in a country of their choice. */
export function BuyerRegistration({
  onRegistered,
  onExistingAccount,
}: {
  /**
   * The page doesn't navigate by itself: it hands over the new id, and the caller decides what
   * comes next.
   */
  onRegistered: (passengerId: string) => void;
  onExistingAccount: () => void;
}) {
  const { language, setLanguagePreference, t } = useLanguagePreference();
  const { context } = useMobileAppContext();
  // Passed as a function, so React creates the store once and keeps it while the page is mounted.
  // A store made anew on each render would lose what was typed.
  const [form] = useState(createRegistrationForm);
  const { fullName, phone, submitting } = useStore(form);
  // Null as long as the person hasn't settled on a country; until then the page follows the
  // suggestion, and afterwards the suggestion no longer counts.
  const [chosenCountry, setChosenCountry] = useState<string | null>(null);
  // Kept as a refusal and turned into words while drawing, so a message on screen follows a change
  // of language.
  const [refusal, setRefusal] = useState<RegistrationRefusal | null>(null);

  const suggested = useCommercePhoneProfile(context) ?? resolveAuthoritativePhoneIdentityProfile(context);
  // The person's choice goes before the suggestion. There may be no profile at all; then the
  // select is empty, the phone has no prefix and the button stays disabled.
  const profile = registrationPhoneIdentityProfile(chosenCountry ?? suggested?.countryCode);
  // Runs again whenever the profile changes. What followPhoneCountry returns becomes the effect's
  // cleanup, so React calls it before the next run and on unmount.
  useEffect(() => followPhoneCountry(form, profile), [form, profile]);

  async function submit(): Promise<void> {
    // Cleared before the request, so that an old message doesn't stand beside a new attempt.
    setRefusal(null);
    const result = await registerBuyer(form, language, profile);
    // Without a result there is nothing to show and nowhere to go, so the page stays as it is.
    if (!result) return;
    if ('refused' in result) setRefusal(result.refused);
    else onRegistered(result.passengerId);
  }

  // The button needs a country, a phone that isn't blank and a name of at least two characters
  // after trimming: " A " counts as one and keeps it disabled, "Al" is enough.
  return (
    <BuyerAuthPage
      title={buyerAuthText(language, 'create')}
      toolbar={
        <LanguagePicker
          language={language}
          languages={SUPPORTED_APP_LANGUAGES}
          onChange={setLanguagePreference}
          disabled={submitting}
          mode="initial"
          iconOnly
        />
      }
    >
      {/* biome-ignore lint/a11y/useValidAriaRole: the app's role, not the element's. */}
      <StartupUpdatePrompt role="passenger" language={language} allowed={!submitting} />
      <View style={buyerAuthStyles.field}>
        <OrvaText style={buyerAuthStyles.label}>{buyerAuthText(language, 'country')}</OrvaText>
        <CompactSelect
          title={buyerAuthText(language, 'country')}
          placeholder={buyerAuthText(language, 'country')}
          value={profile?.countryCode ?? ''}
          options={registrationPhoneCountryCodes().map((code) => ({
            value: code,
            label: buyerAuthCountry(code, language),
          }))}
          identity="BUYER_REGISTRATION_COUNTRY"
          enabled={!submitting}
          onChange={(code) => {
            // The last refusal may have been about the former country, so it goes as soon as
            // another one is picked.
            setRefusal(null);
            setChosenCountry(code);
          }}
        />
      </View>
      <BuyerAuthField
        label={buyerAuthText(language, 'phone')}
        aria-label={t('auth.phoneShortLabel')}
        placeholder={buyerAuthText(language, 'phoneHint')}
        prefix={profile?.dialCode}
        value={phone}
        onChangeText={(text) => {
          // Returns a refusal if the text isn't accepted, else null, which also clears an earlier
          // message. A refused text doesn't fix the country.
          const refused = changePhone(form, text, profile);
          setRefusal(refused);
          // From the first digit on, the number's country is the person's own choice.
          if (!refused && profile) setChosenCountry(profile.countryCode);
        }}
        keyboardType="phone-pad"
        autoComplete="tel"
        autoCapitalize="none"
        editable={!submitting}
      />
      <BuyerAuthField
        label={buyerAuthText(language, 'name')}
        placeholder={buyerAuthText(language, 'nameHint')}
        value={fullName}
        onChangeText={(text) => {
          setRefusal(null);
          // The store merges this into its state, so the phone and the submitting flag stay as
          // they are.
          form.setState({ fullName: text });
        }}
        autoComplete="name"
        autoCapitalize="words"
        editable={!submitting}
      />
      {refusal && (
        <OrvaText
          role="alert"
          accessibilityLiveRegion="assertive"
          style={[buyerAuthStyles.hint, { marginBottom: 12, color: orvaColors.danger }]}
        >
          {refusalMessage(refusal, t)}
        </OrvaText>
      )}
      <OrvaText style={[buyerAuthStyles.hint, { marginBottom: 16 }]}>{buyerAuthText(language, 'accountHelp')}</OrvaText>
      <BuyerAuthButton
        label={buyerAuthText(language, 'create')}
        busy={submitting}
        disabled={submitting || !profile || phone.trim() === '' || fullName.trim().length < 2}
        onPress={submit}
      />
      <BuyerAuthButton
        link
        label={buyerAuthText(language, 'existing')}
        disabled={submitting}
        onPress={onExistingAccount}
      />
    </BuyerAuthPage>
  );
}
