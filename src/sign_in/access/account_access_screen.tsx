/*
 * Joins one `AccountAccess` to the navigator and chooses which set of pages draws its current
 * step. The access object holds the step and everything typed, so the passwordless page, the
 * buyer's pages and the general form can take turns without losing anything. Leaving is asked for
 * in two ways, by the device's back button and by the navigator's removal event, and both consult
 * the same rule. A finished sign-in ends in a reset of the stack to the login route.
 */
import { CommonActions } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { useMobileAppContext } from '../../app_context/mobile_app_context_provider';
import { isKelvoBuyer, kelvoProductionProfile } from '../../core_api/edition_profile';
import { useLanguagePreference } from '../../localisation/language_preference';
import type { PassengerScreenProps } from '../../navigation/routes';
import { onBackButton } from '../../platform/back_button';
import { showAlert } from '../../platform/dialogs';
import { OrvaAuthScaffold } from '../../visual_kit/entry/auth_scaffold';
import { OrvaSystemPanel, OrvaSystemText } from '../../visual_kit/entry/system_controls';
import { BuyerAuthAccountChoice } from '../buyer_auth_pages';
import { buyerAuthText } from '../buyer_auth_text';
import { useCommercePhoneProfile } from '../commerce_phone_profile';
import { mobileAccountAccessCopy } from './account_access_copy';
import { AccountAccess } from './account_access_state';
import { AccountAccessForm } from './account_access_steps';
import { BuyerAccountAccess, buyerPageSteps } from './buyer_account_access';
import { passwordlessAccess } from './mobile_access_client';
import { PasswordlessAccess } from './passwordless_access';

type Props = (PassengerScreenProps<'AccountAccess'> | PassengerScreenProps<'AccountSecurity'>) & {
  /** Called when the person is signed in, just before the start screen takes over. */
  onSignedIn?: () => void;
};

/** Every password matter of an account that exists: signing in, coming back, and, signed in, the password itself. */
export function AccountAccessScreen({ navigation, route, onSignedIn }: Props) {
  const manage = route.params?.mode === 'manage';
  // The initialiser runs once, so step and typed text outlive each redraw. A later change of
  // `manage` would not reach this object.
  const [access] = useState(() => new AccountAccess(manage));
  const { language } = useLanguagePreference();
  const { context } = useMobileAppContext();
  const profile = useCommercePhoneProfile(context);
  const { step, role, active } = useStore(access.state);
  // Nothing sets this back to false: after choosing a password, a person who returns to the
  // `login` step gets the password page again.
  const [passwordChosen, setPasswordChosen] = useState(false);
  const copy = mobileAccountAccessCopy[language];

  // `run` returns its own cleanup, which ends the app state subscription and marks the access
  // object as closed.
  useEffect(() => access.run(), [access]);

  /** The login route takes the new session from there. */
  const enter = () => navigation.dispatch(CommonActions.reset({ index: 0, routes: [{ name: 'Login' }] }));
  // The callback comes first because the reset takes this screen off the stack.
  const enterSignedIn = () => {
    onSignedIn?.();
    enter();
  };
  /** An answer that came while the app was away may have signed the person in: no way back to registering then. */
  const hasEntered = () => !manage && access.sessionHasMoved();
  const leave = () => (hasEntered() ? enter() : navigation.goBack());

  // Reads the store directly, since an event can arrive before the latest step is drawn. Only the
  // code page explains itself with an alert; during a save the request to leave is refused
  // silently.
  const stay = useEffectEvent(() => {
    if (!access.mustStay()) return false;
    if (access.state.getState().step === 'code') showAlert(copy.saveCode, copy.codeHelp);
    return true;
  });
  // True means the press is used up here. False hands it on: an unfocused screen must not swallow
  // presses meant for the one above it, and an ordinary step back is left to the navigator.
  const pressBack = useEffectEvent(() => {
    if (!navigation.isFocused()) return false;
    if (stay()) return true;
    if (!hasEntered()) return false;
    enter();
    return true;
  });
  useEffect(() => {
    // As the only screen of the stack it isn't removed: the app itself would close.
    const stopAsking = onBackButton(() => pressBack());
    // The reset in `enter` raises this event too. It passes after a sign-in because `signIn`
    // clears `busy` before its caller goes on.
    const stopGuarding = navigation.addListener('beforeRemove', (event) => {
      if (stay()) event.preventDefault();
    });
    return () => {
      stopAsking();
      stopGuarding();
    };
  }, [navigation]);

  if (!manage && step === 'login' && !passwordChosen && kelvoProductionProfile()) {
    return (
      <OrvaAuthScaffold title={copy.login}>
        <PasswordlessAccess
          client={passwordlessAccess}
          language={language}
          role={role}
          phoneProfile={profile}
          choice={(disabled) => (
            <BuyerAuthAccountChoice
              label={buyerAuthText(language, 'account')}
              personal={buyerAuthText(language, 'personal')}
              work={buyerAuthText(language, 'work')}
              value={role}
              onChange={(chosen) => access.chooseRole(chosen)}
              disabled={disabled}
            />
          )}
          onPassword={() => setPasswordChosen(true)}
          onBack={leave}
          onSignedIn={enterSignedIn}
        />
      </OrvaAuthScaffold>
    );
  }
  // `find` both tests the step and narrows its type. With `recover` it yields `recover`; with
  // `confirm` it yields undefined, and the general form below draws that step. An app that is not
  // in front gets undefined as well, which leads to the protected panel.
  const buyerStep = isKelvoBuyer() && active ? buyerPageSteps.find((name) => name === step) : undefined;
  if (buyerStep) {
    return (
      <BuyerAccountAccess
        step={buyerStep}
        access={access}
        profile={profile}
        onSignedIn={enterSignedIn}
        onLeave={leave}
      />
    );
  }
  // Only the drawing is replaced while the app is away. The typed values stay in the store and are
  // there when the form returns.
  return (
    <OrvaAuthScaffold title={copy.title}>
      {active ? (
        <AccountAccessForm access={access} copy={copy} profile={profile} onSignedIn={enterSignedIn} onLeave={leave} />
      ) : (
        <OrvaSystemPanel>
          <OrvaSystemText>{copy.protected}</OrvaSystemText>
        </OrvaSystemPanel>
      )}
    </OrvaAuthScaffold>
  );
}
