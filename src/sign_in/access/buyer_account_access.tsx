/*
 * Draws a buyer's version of three steps of `AccountAccess`, with the same store and methods
 * behind it as the general form. Fields write straight into that store, and the main button hands
 * over to the method that fits the step. Steps that follow, such as choosing a password after a
 * recovery or repeating one, have no page here, so the screen switches to the general form for
 * them. The language can be changed on each of these pages.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { useLanguagePreference } from '../../localisation/language_preference';
import { type AppLanguage, SUPPORTED_APP_LANGUAGES } from '../../localisation/languages';
import { LanguagePicker } from '../../visual_kit/entry/language_picker';
import { sharedCopy } from '../../visual_kit/entry/shared_copy';
import { orvaColors } from '../../visual_kit/shop/design_tokens';
import { OrvaText } from '../../visual_kit/shop/orva_text';
import {
  BuyerAuthAccountChoice,
  BuyerAuthButton,
  BuyerAuthField,
  BuyerAuthPage,
  buyerAuthStyles,
} from '../buyer_auth_pages';
import { type BuyerAuthTextKey, buyerAuthText } from '../buyer_auth_text';
import { accessPhonePlaceholder, type PhoneIdentityProfile } from '../phone_identity';
import { syncProfileLanguage } from '../registration';
import { mobileAccountAccessCopy } from './account_access_copy';
import type { AccountAccess, AccountAccessState } from './account_access_state';

/**
 * This list is the source of both the type below and the screen's choice of pages: adding a step
 * here sends it to this component, which must then be able to draw it.
 */
export const buyerPageSteps = ['login', 'recover', 'current'] as const;
type BuyerPageStep = (typeof buyerPageSteps)[number];

const titles = { login: 'loginTitle', recover: 'recoverTitle', current: 'security' } as const;

type PageProps = { access: AccountAccess; profile: PhoneIdentityProfile | null };

/** The buyer's pages for signing in, for coming back with a recovery code, and for a change of the password. */
export function BuyerAccountAccess({
  step,
  access,
  profile,
  onSignedIn,
  onLeave,
}: PageProps & { step: BuyerPageStep; onSignedIn: () => void; onLeave: () => void }) {
  const { language, setLanguagePreference } = useLanguagePreference();
  // Takes the whole state, since whether the main button is enabled depends on what is being
  // typed.
  const state = useStore(access.state);
  const { busy, message } = state;
  const copy = mobileAccountAccessCopy[language];
  const text = (key: BuyerAuthTextKey) => buyerAuthText(language, key);
  // On `recover`, before sign-in, this returns to `login`. On `login` and `current` the access
  // object has no earlier step, so the screen is left; that is what the link for creating an
  // account does.
  const back = () => {
    if (!access.back()) onLeave();
  };
  // What gets passed on is the value the preference call returned, not the raw choice, so the sync
  // has to wait for it.
  const changeLanguage = async (choice: AppLanguage) => {
    const saved = await setLanguagePreference(choice);
    // The other pages are for people who aren't signed in.
    if (step === 'current') syncProfileLanguage(saved);
  };
  // `current` asks for the old and the new password on one page, so it skips `leaveCurrent` and
  // checks the old one itself. `nextPassword` then applies the password rule and moves to
  // `confirm`, which the general form draws. Nothing is sent to the server before the save there.
  const goOn = async () => {
    if (step === 'recover') access.leaveRecover();
    else if (step === 'login') {
      if (await access.signIn(profile)) onSignedIn();
    } else if (state.currentPassword) access.nextPassword();
    else access.tell('required');
  };

  // Only the password change gets a back control at the top; the other two steps have a link below
  // the main button for it.
  return (
    <BuyerAuthPage
      title={text(titles[step])}
      back={step === 'current' ? back : undefined}
      backLabel={copy.back}
      toolbar={
        <LanguagePicker
          language={language}
          languages={SUPPORTED_APP_LANGUAGES}
          onChange={changeLanguage}
          disabled={busy}
          mode={step === 'current' ? 'settings' : 'initial'}
          iconOnly
        />
      }
    >
      {step === 'current' ? (
        <PasswordChange access={access} />
      ) : (
        <Identification step={step} access={access} profile={profile} />
      )}
      <View role="alert" aria-live="assertive" collapsable={false}>
        {message && <OrvaText style={[buyerAuthStyles.hint, styles.message]}>{copy[message]}</OrvaText>}
      </View>
      <BuyerAuthButton
        label={step === 'login' ? copy.login : sharedCopy(language, 'continue')}
        busy={busy}
        disabled={busy || !isComplete(step, state)}
        onPress={goOn}
      />
      {step !== 'current' && (
        <BuyerAuthButton link label={text(step === 'login' ? 'create' : 'backLogin')} disabled={busy} onPress={back} />
      )}
      <BuyerAuthButton link label={copy.help} disabled={busy} onPress={() => access.go('help')} />
    </BuyerAuthPage>
  );
}

/**
 * Asks only whether the fields are filled, not whether their content is acceptable. Phone and code
 * are trimmed, so a lone space leaves the button disabled. Passwords are not, since a space can be
 * part of one.
 */
function isComplete(step: BuyerPageStep, state: AccountAccessState): boolean {
  if (step === 'current') return state.currentPassword !== '' && state.password !== '';
  return state.phone.trim() !== '' && (step === 'login' ? state.password !== '' : state.enteredCode.trim() !== '');
}

/** Whose account it is, and what proves it. */
function Identification({ step, access, profile }: PageProps & { step: 'login' | 'recover' }) {
  const { language } = useLanguagePreference();
  // Choosing another role empties the secrets typed so far, but the phone number stays.
  const { role, phone, busy } = useStore(access.state);
  const copy = mobileAccountAccessCopy[language];
  const text = (key: BuyerAuthTextKey) => buyerAuthText(language, key);
  return (
    <>
      <BuyerAuthAccountChoice
        label={text('account')}
        personal={text('personal')}
        work={text('work')}
        value={role}
        onChange={(chosen) => access.chooseRole(chosen)}
        disabled={busy}
      />
      <BuyerAuthField
        label={text('phone')}
        aria-label={copy.phone}
        placeholder={accessPhonePlaceholder(profile, copy.phone)}
        value={phone}
        onChangeText={(typed) => access.state.setState({ phone: typed })}
        keyboardType="phone-pad"
        autoComplete={step === 'login' ? 'username' : 'off'}
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={80}
        editable={!busy}
      />
      {step === 'login' ? (
        <>
          <Secret
            access={access}
            field="password"
            label={copy.password}
            name={copy.password}
            placeholder={text('passwordHint')}
            autoComplete="current-password"
            hasSwitch
          />
          <BuyerAuthButton link label={copy.forgot} disabled={busy} onPress={() => access.forgot()} />
        </>
      ) : (
        <>
          <Secret
            access={access}
            field="enteredCode"
            label={copy.code}
            name={copy.enterCode}
            placeholder={text('recoveryCodeHint')}
            autoComplete="off"
            hasSwitch
          />
          <OrvaText style={[buyerAuthStyles.hint, styles.hint]}>{text('recoverHint')}</OrvaText>
        </>
      )}
    </>
  );
}

/**
 * Both passwords stay in the store while the next step is open. Going back from `confirm` leads to
 * the general form's `new` step first, and only a second step back returns here, with the fields
 * still filled in. A 401 at the save leads here directly.
 */
function PasswordChange({ access }: { access: AccountAccess }) {
  const { language } = useLanguagePreference();
  const copy = mobileAccountAccessCopy[language];
  const text = (key: BuyerAuthTextKey) => buyerAuthText(language, key);
  return (
    <>
      <Secret
        access={access}
        field="currentPassword"
        label={text('current')}
        name={copy.current}
        placeholder={text('currentHint')}
        autoComplete="current-password"
      />
      <Secret
        access={access}
        field="password"
        label={text('newPassword')}
        name={copy.create}
        placeholder={text('newHint')}
        autoComplete="new-password"
        hasSwitch
      />
      <OrvaText style={buyerAuthStyles.label}>{text('length')}</OrvaText>
      <OrvaText style={[buyerAuthStyles.hint, styles.hint]}>{text('newCode')}</OrvaText>
    </>
  );
}

/**
 * Masks its text unless `showPasswords` is set. That flag belongs to the whole store, so one
 * switch governs every such field on the page: the password change puts it on the new password
 * alone, and it uncovers the current one too.
 */
function Secret({
  access,
  field,
  label,
  name,
  placeholder,
  autoComplete,
  hasSwitch = false,
}: {
  access: AccountAccess;
  /**
   * These are keys of the state, which lets one component read and write whichever secret it is
   * given.
   */
  field: 'password' | 'currentPassword' | 'enteredCode';
  /**
   * The visible caption, which may be shorter than or differ from the spoken `name`.
   */
  label: string;
  /** For screen readers. */
  name: string;
  placeholder: string;
  autoComplete: 'current-password' | 'new-password' | 'off';
  /** Shows or masks every secret of the page. */
  hasSwitch?: boolean;
}) {
  const { language } = useLanguagePreference();
  // The computed key picks the value: with `enteredCode` as the field, `value` is the recovery
  // code, and typing writes back under the same key.
  const { [field]: value, showPasswords, busy } = useStore(access.state);
  const { show, hide } = mobileAccountAccessCopy[language];
  return (
    <BuyerAuthField
      label={label}
      aria-label={name}
      placeholder={placeholder}
      value={value}
      onChangeText={(typed) => access.state.setState({ [field]: typed })}
      secureTextEntry={!showPasswords}
      autoComplete={autoComplete}
      autoCapitalize="none"
      autoCorrect={false}
      maxLength={256}
      editable={!busy}
      show={showPasswords}
      showLabel={showPasswords ? hide : show}
      onShow={hasSwitch ? () => access.state.setState({ showPasswords: !showPasswords }) : undefined}
    />
  );
}

/**
 * Both are laid over the shared hint style. Later entries of a style array win, so `message` turns
 * a hint into an error by its colour.
 */
const styles = StyleSheet.create({
  message: { marginBottom: 12, color: orvaColors.danger },
  hint: { marginBottom: 16 },
});
