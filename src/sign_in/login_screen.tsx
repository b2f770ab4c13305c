import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../app_context/mobile_app_context_provider';
import { isKelvoBuyer, kelvoProfile } from '../core_api/edition_profile';
import { LocationRecovery } from '../gates/location_recovery';
import { useLanguagePreference } from '../localisation/language_preference';
import { replaceScreen } from '../navigation/replace_screen';
import type { PassengerScreenProps } from '../navigation/routes';
import { useSplashCover } from '../toolkit/screen/splash_cover';
import { ORVA_AUTH_COLORS } from '../visual_kit/entry/auth_colors';
import { OrvaAuthScaffold } from '../visual_kit/entry/auth_scaffold';
import { OrvaSystemButton, OrvaSystemPanel, OrvaSystemText } from '../visual_kit/entry/system_controls';
import { orvaColors } from '../visual_kit/shop/design_tokens';
import { buyerAuthText } from './buyer_auth_text';
import { BuyerRegistration } from './buyer_registration';
import { existingAccountText } from './existing_account_copy';
import { passengerRegistrationCopy, passengerSessionRecoveryCopy } from './login_copy';
import { PassengerRegistration, showRefusal } from './passenger_registration';
import { resolveAuthoritativePhoneIdentityProfile } from './phone_identity';
import { createRegistrationForm, followPhoneCountry, registerPassenger } from './registration';
import { type SessionExit, useSessionEntry } from './session_entry_state';

type Screen = PassengerScreenProps<'Login'>;

/** The first screen of a start without a session: it finds out where the person belongs, or lets them register. */
export function LoginScreen(screen: Screen) {
  const { navigation } = screen;
  const { language, t } = useLanguagePreference();
  const { status, refresh } = useMobileAppContext();
  // The start has asked already, and the home screen waits for the answer by itself.
  const mendContext = async () => status === 'blocked' && refresh();
  const entry = useSessionEntry(language, mendContext, (exit) => leaveTo(screen, exit));
  const title = kelvoProfile() ? 'ORVA Kelvo' : t('auth.passenger.title');
  const openExistingAccount = () => navigation.navigate('AccountAccess', { mode: 'entry' });

  if (entry.state === 'checking' || entry.state === 'left') return <Checking title={title} />;
  if (entry.state === 'registration' && isKelvoBuyer()) {
    return (
      <BuyerRegistration
        onRegistered={(passengerId) => leaveTo(screen, { kind: 'home', passengerId })}
        onExistingAccount={openExistingAccount}
      />
    );
  }
  if (entry.state === 'registration') {
    return <Registration title={title} screen={screen} onExistingAccount={openExistingAccount} />;
  }
  const copy = passengerSessionRecoveryCopy[language];
  return (
    <OrvaAuthScaffold title={title}>
      <OrvaSystemPanel>
        <View role="alert" aria-live="assertive" collapsable={false}>
          <OrvaSystemText>{copy[entry.state]}</OrvaSystemText>
        </View>
        <OrvaSystemButton label={copy.retry} icon="refresh" variant="primary" onPress={entry.retry} />
        <OrvaSystemButton label={existingAccountText[language]} icon="login" onPress={openExistingAccount} />
        {entry.state === 'unavailable' && (
          <OrvaSystemButton
            label={isKelvoBuyer() ? buyerAuthText(language, 'create') : passengerRegistrationCopy[language].action}
            icon="person-add"
            onPress={entry.register}
          />
        )}
      </OrvaSystemPanel>
    </OrvaAuthScaffold>
  );
}

function Checking({ title }: { title: string }) {
  const { t } = useLanguagePreference();
  if (useSplashCover()) return null;
  return (
    <OrvaAuthScaffold title={title} scroll={false}>
      <OrvaSystemPanel style={styles.checking}>
        <ActivityIndicator color={isKelvoBuyer() ? orvaColors.text : ORVA_AUTH_COLORS.emeraldBright} aria-hidden />
        <OrvaSystemText>{t('auth.working')}</OrvaSystemText>
      </OrvaSystemPanel>
    </OrvaAuthScaffold>
  );
}

function leaveTo(screen: Screen, exit: SessionExit): void {
  if (exit.kind === 'home') {
    replaceScreen(screen, 'RequestRide', { passengerId: exit.passengerId });
  } else if (exit.kind === 'ride') {
    replaceScreen(screen, exit.route.name, exit.route.params);
  } else {
    replaceScreen(screen, 'CompleteProfile');
  }
}

function Registration({
  title,
  screen,
  onExistingAccount,
}: {
  title: string;
  screen: Screen;
  onExistingAccount: () => void;
}) {
  const { language, t } = useLanguagePreference();
  const { context, status, refresh } = useMobileAppContext();
  const [form] = useState(createRegistrationForm);
  const submitting = useStore(form, (state) => state.submitting);
  const profile = resolveAuthoritativePhoneIdentityProfile(context);
  useEffect(() => followPhoneCountry(form, profile), [form, profile]);

  // Every return to the app resolves the context anew: a form in use stays until it is known to be lost.
  const [open, setOpen] = useState(false);
  if (status === 'ready' && !open) setOpen(true);
  if (status === 'blocked' && open && !submitting) setOpen(false);

  async function submit(): Promise<void> {
    const result = await registerPassenger(form, language, refresh);
    if (result?.refused) showRefusal(result.refused, t);
    else if (result) leaveTo(screen, { kind: 'profile' });
  }

  // One scaffold for both: drawing its pictures anew takes a cheap phone a while.
  return (
    <OrvaAuthScaffold title={title}>
      {open && profile ? (
        <PassengerRegistration form={form} profile={profile} onSubmit={submit} onExistingAccount={onExistingAccount} />
      ) : (
        <LocationRecovery embedded contextIncomplete={!profile}>
          <OrvaSystemButton label={existingAccountText[language]} icon="login" onPress={onExistingAccount} />
        </LocationRecovery>
      )}
    </OrvaAuthScaffold>
  );
}

const styles = StyleSheet.create({ checking: { alignItems: 'center', paddingVertical: 24 } });
