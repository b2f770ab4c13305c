/*
 * Loads the passenger's profile on mount and either moves on to RequestRide or lets the person
 * fill in what is missing. The form store holds the name, the phone and the loading and saving
 * flags; the component adds only whether it is already leaving. Loading and saving both end in
 * settle, which replaces the screen if the outcome has a passenger id and otherwise shows an
 * alert.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, type TextInput, View } from 'react-native';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { LocationRecovery } from '../gates/location_recovery';
import { useLanguagePreference } from '../localisation/language_preference';
import { replaceScreen } from '../navigation/replace_screen';
import type { PassengerScreenProps } from '../navigation/routes';
import { showAlert } from '../platform/dialogs';
import { ORVA_AUTH_COLORS } from '../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../visual_kit/entry/auth_scaffold';
import {
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
  OrvaSystemTitle,
} from '../visual_kit/entry/system_controls';
import { OrvaIconInput } from '../visual_kit/entry/system_inputs';
import { resolveAuthoritativePhoneIdentityProfile } from './phone_identity';
import {
  changeProfilePhone,
  createProfileForm,
  loadProfile,
  type ProfileOutcome,
  profilePhone,
  saveProfile,
} from './profile_form';

/** Asks for the name and the phone without which nobody can request a ride; whoever has both passes through. */
export function CompleteProfileScreen(screen: PassengerScreenProps<'CompleteProfile'>) {
  const { t } = useLanguagePreference();
  const { context, refresh } = useMobileAppContext();
  // Created once per mount by the initialiser, so typed text survives each new render.
  const [form] = useState(createProfileForm);
  const state = useStore(form);
  // Set on the way to RequestRide. It keeps the loading panel up, so the form doesn't flash before
  // the next screen appears, and makes settle ignore later outcomes.
  const [left, setLeft] = useState(false);
  // Lets the "next" key of the name field move the focus to the phone.
  const phoneField = useRef<TextInput>(null);

  // Null if the context settles no country. The phone field is then locked, and LocationRecovery
  // is offered unless the form has a usable phone all the same.
  const profile = resolveAuthoritativePhoneIdentityProfile(context);
  const phone = profilePhone(state, profile);
  // A name of spaces alone trims to nothing and doesn't count. The saving flag keeps a second
  // press from starting another save.
  const canSave = state.fullName.trim() !== '' && phone !== null && !state.saving;

  // Ends both the load and the save. An empty outcome changes nothing, so the form simply stays
  // open.
  function settle(outcome: ProfileOutcome): void {
    // A running ride or the end of the session may have taken the screen meanwhile.
    if (!outcome || left || !screen.navigation.isFocused()) return;
    if ('passengerId' in outcome) {
      setLeft(true);
      // The whole outcome becomes the route's params, so its fields have to match what RequestRide
      // expects. Replacing leaves no way back to a form that is done.
      replaceScreen(screen, 'RequestRide', outcome);
    } else {
      showAlert(outcome.title, outcome.message);
    }
  }

  // The load may answer many renders after the mount. As an effect event, settle then sees the
  // latest value of left and not the one from the first render.
  const settleLoad = useEffectEvent(settle);
  const load = useEffectEvent(() => loadProfile(form, refresh, t, (outcome) => settleLoad(outcome)));
  // The empty list makes it load once per mount; a change of language or context doesn't load
  // again and overwrite what was typed. What loadProfile returns serves as the cleanup on unmount.
  useEffect(() => load(), []);

  // Goes through the same checks as the load, so a save that ends after another screen has taken
  // over doesn't pull the person away from it.
  const save = async () => settle(await saveProfile(form, context, refresh, t));

  // The form waits for the load, so whoever passes straight through never gets to see it.
  if (state.loading || left) {
    return (
      <OrvaAuthScaffold title={t('auth.passenger.title')} scroll={false}>
        <OrvaSystemPanel style={styles.loading}>
          <ActivityIndicator color={ORVA_AUTH_COLORS.emeraldBright} aria-hidden />
          <OrvaSystemText>{t('profile.complete.loading')}</OrvaSystemText>
        </OrvaSystemPanel>
      </OrvaAuthScaffold>
    );
  }
  return (
    <OrvaAuthScaffold title={t('auth.passenger.title')}>
      <View style={styles.heading}>
        <OrvaSystemTitle>{t('profile.complete.title')}</OrvaSystemTitle>
        <OrvaSystemText>{t('profile.complete.subtitle')}</OrvaSystemText>
      </View>
      <OrvaSystemPanel>
        <View style={styles.field}>
          <Text style={styles.label}>{t('profile.complete.fullName')}</Text>
          <OrvaIconInput
            icon="person-outline"
            aria-label={t('profile.complete.fullName')}
            placeholder={t('profile.complete.fullNamePlaceholder')}
            value={state.fullName}
            onChangeText={(fullName) => form.setState({ fullName })}
            autoComplete="name"
            autoCapitalize="words"
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => phoneField.current?.focus()}
            editable={!state.saving}
          />
        </View>
        <View style={styles.field}>
          <Text style={styles.label}>{t('profile.complete.phone')}</Text>
          <OrvaIconInput
            ref={phoneField}
            icon="phone"
            aria-label={t('profile.complete.phone')}
            placeholder={t('auth.phonePlaceholder')}
            value={state.phone}
            onChangeText={(text) => changeProfilePhone(form, text, profile)}
            keyboardType="phone-pad"
            autoComplete="tel"
            autoCapitalize="none"
            editable={!state.saving && profile !== null}
          />
        </View>
        <OrvaSystemButton
          variant="primary"
          icon="check"
          label={t('profile.complete.saveProfile')}
          loading={state.saving}
          disabled={!canSave}
          onPress={save}
        />
      </OrvaSystemPanel>
      {!profile && !phone && <LocationRecovery embedded contextIncomplete />}
      <OrvaSystemPanel>
        <Text style={styles.why}>{t('profile.complete.whyMatters')}</Text>
        <OrvaSystemText tone="muted">{t('profile.complete.whyMattersBody')}</OrvaSystemText>
      </OrvaSystemPanel>
    </OrvaAuthScaffold>
  );
}

const styles = StyleSheet.create({
  loading: { alignItems: 'center', paddingVertical: 24 },
  heading: { gap: 4 },
  field: { gap: 6 },
  label: { color: ORVA_AUTH_COLORS.silver, fontSize: 14, lineHeight: 19, fontWeight: '600' },
  why: { color: ORVA_AUTH_COLORS.white, fontSize: 15, lineHeight: 20, fontWeight: '700' },
});
