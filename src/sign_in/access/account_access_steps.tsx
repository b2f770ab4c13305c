/*
 * Draws the general form for signing in, recovering, and setting or changing a password, one small
 * component per step. A component reads what it needs from the store of `AccountAccess` and calls
 * its methods; those move the step, and the form then draws the next component. Typed text lives
 * in that store, not in the components, so it survives their replacement. Errors travel the same
 * way: a method sets a message key, and the current step shows its text.
 */
import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';
import { ORVA_AUTH_COLORS } from '../../visual_kit/entry/auth_colors';
import {
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
  OrvaSystemTitle,
} from '../../visual_kit/entry/system_controls';
import { accessPhonePlaceholder, type PhoneIdentityProfile } from '../phone_identity';
import type { AccountAccessCopy } from './account_access_copy';
import { IdentityChoice, PlainField, SecretField } from './account_access_fields';
import type { AccountAccess, AccountAccessStep } from './account_access_state';

type FormProps = {
  access: AccountAccess;
  copy: AccountAccessCopy;
  profile: PhoneIdentityProfile | null;
  onSignedIn: () => void;
  onLeave: () => void;
};

/**
 * The steps can't leave the screen themselves; only the form's back button does that.
 */
type StepProps = Omit<FormProps, 'onLeave'>;

/**
 * Because the record is keyed by the whole step type, a new step doesn't compile until it has a
 * component here.
 */
const steps: Record<AccountAccessStep, (props: StepProps) => ReactNode> = {
  login: Login,
  recover: Recover,
  loading: Loading,
  'load-error': LoadError,
  ready: Ready,
  current: Current,
  new: NewPassword,
  confirm: Confirm,
  code: Code,
  help: Help,
  uncertain: Uncertain,
};

export function AccountAccessForm({ onLeave, ...props }: FormProps) {
  const { access, copy } = props;
  const { step, busy, showPasswords } = useStore(access.state);
  const Step = steps[step];
  // The steps that offer the switch for showing passwords. `go` turns `showPasswords` off, so the
  // choice doesn't carry over from one step to the next.
  const hasPassword = step === 'login' || step === 'current' || step === 'new' || step === 'confirm';
  // No help on the code page: back from help reloads the account or starts a sign-in, so there
  // would be no return to the code.
  const hasHelp = step !== 'code' && step !== 'loading' && step !== 'help';
  return (
    <>
      <OrvaSystemPanel>
        <Step {...props} />
      </OrvaSystemPanel>
      {hasPassword && (
        <OrvaSystemButton
          label={showPasswords ? copy.hide : copy.show}
          disabled={busy}
          onPress={() => access.state.setState({ showPasswords: !showPasswords })}
        />
      )}
      {hasHelp && (
        <OrvaSystemButton label={copy.help} icon="help-outline" disabled={busy} onPress={() => access.go('help')} />
      )}
      {step !== 'code' && (
        <OrvaSystemButton
          label={copy.back}
          icon="arrow-back"
          disabled={busy}
          onPress={() => {
            // `back` answers false where no earlier step exists. From `confirm` it goes to `new`;
            // from `new` it goes on to `current` in a change, but in a first setup it answers
            // false and the screen is left. While busy it answers true without moving.
            if (!access.back()) onLeave();
          }}
        />
      )}
    </>
  );
}

type CopyProps = Pick<StepProps, 'access' | 'copy'>;

/** Stays drawn while it is empty: screen readers announce what changes in it. */
function Message({ access, copy }: CopyProps) {
  // Selecting the message alone keeps this from redrawing at each typed character.
  const message = useStore(access.state, (state) => state.message);
  return (
    <View role="alert" aria-live="assertive" collapsable={false} style={!message && styles.silent}>
      {message && <OrvaSystemText tone="error">{copy[message]}</OrvaSystemText>}
    </View>
  );
}

/** The one button that leads on, below what stands in its way. */
function Onward({ access, copy, label, onPress }: CopyProps & { label: string; onPress: () => void }) {
  // The button locks for as long as a request runs. The methods that send requests also turn down
  // a second call through `begin`, which covers a submit from the keyboard.
  const busy = useStore(access.state, (state) => state.busy);
  return (
    <>
      <Message access={access} copy={copy} />
      <OrvaSystemButton variant="primary" label={label} loading={busy} disabled={busy} onPress={onPress} />
    </>
  );
}

/**
 * The phone number is what a person signs in with, hence the `username` hint for autofill.
 */
function PhoneField({ access, copy, profile, onDone }: Omit<StepProps, 'onSignedIn'> & { onDone?: () => void }) {
  return (
    <PlainField
      access={access}
      field="phone"
      label={copy.phone}
      icon="phone"
      placeholder={accessPhonePlaceholder(profile, copy.phone)}
      keyboardType="phone-pad"
      autoComplete="username"
      onSubmitEditing={onDone}
    />
  );
}

function Login({ access, copy, profile, onSignedIn }: StepProps) {
  const busy = useStore(access.state, (state) => state.busy);
  // Serves both the keyboard and the button. `signIn` answers false for missing input, a refused
  // login, a request already running, or a screen closed in the meantime, and the last of these
  // must not navigate.
  const submit = async () => {
    if (await access.signIn(profile)) onSignedIn();
  };
  return (
    <>
      <OrvaSystemTitle>{copy.login}</OrvaSystemTitle>
      <OrvaSystemText>{copy.phoneHint}</OrvaSystemText>
      <IdentityChoice access={access} />
      <PhoneField access={access} copy={copy} profile={profile} />
      <SecretField
        access={access}
        field="password"
        label={copy.password}
        autoComplete="current-password"
        onSubmitEditing={submit}
      />
      <Onward access={access} copy={copy} label={copy.login} onPress={submit} />
      <OrvaSystemButton label={copy.forgot} disabled={busy} onPress={() => access.forgot()} />
    </>
  );
}

function Recover({ access, copy, profile }: StepProps) {
  // Sends nothing: it only checks that phone and code aren't blank. The code goes out with the new
  // password two steps later, and if the server answers 401 then, the person is brought back here.
  const next = () => access.leaveRecover();
  return (
    <>
      <OrvaSystemTitle>{copy.forgot}</OrvaSystemTitle>
      <OrvaSystemText>{copy.recoveryHelp}</OrvaSystemText>
      <IdentityChoice access={access} />
      <PhoneField access={access} copy={copy} profile={profile} />
      <SecretField
        access={access}
        field="enteredCode"
        label={copy.enterCode}
        autoComplete="off"
        onSubmitEditing={next}
      />
      <Onward access={access} copy={copy} label={copy.next} onPress={next} />
    </>
  );
}

function Loading({ copy }: StepProps) {
  return (
    <View style={styles.loading}>
      <ActivityIndicator color={ORVA_AUTH_COLORS.emeraldBright} aria-hidden />
      <OrvaSystemText>{copy.loading}</OrvaSystemText>
    </View>
  );
}

function LoadError({ access, copy }: StepProps) {
  // `load` sets its message after moving to this step, because `go` clears messages. Retrying
  // passes through `loading` again.
  return <Onward access={access} copy={copy} label={copy.retry} onPress={() => access.load()} />;
}

function Ready({ access, copy }: StepProps) {
  // The number the server reported for this account, not one typed here.
  const phone = useStore(access.state, (state) => state.phone);
  return (
    <>
      <OrvaSystemTitle>{copy.ready}</OrvaSystemTitle>
      <OrvaSystemText>{phone}</OrvaSystemText>
      <OrvaSystemText>{copy.changeHelp}</OrvaSystemText>
      <Onward access={access} copy={copy} label={copy.change} onPress={() => access.change()} />
    </>
  );
}

function Current({ access, copy }: StepProps) {
  // Only an empty field is stopped here. A wrong password shows itself when the new one is saved:
  // a 401 in the `change` flow returns to this step.
  const next = () => access.leaveCurrent();
  return (
    <>
      <OrvaSystemText>{copy.changeHelp}</OrvaSystemText>
      <SecretField
        access={access}
        field="currentPassword"
        label={copy.current}
        autoComplete="current-password"
        onSubmitEditing={next}
      />
      <Onward access={access} copy={copy} label={copy.next} onPress={next} />
    </>
  );
}

function NewPassword({ access, copy }: StepProps) {
  // The flow tells a first password from a replacement. The number comes from the server when
  // signed in, and is the typed one during a recovery; an empty one draws no line.
  const { flow, phone } = useStore(access.state);
  // Applies the password rule, and on success empties the confirmation, so that a repeat typed for
  // an earlier choice can't linger.
  const next = () => access.nextPassword();
  return (
    <>
      <OrvaSystemText>{flow === 'setup' ? copy.intro : copy.changeHelp}</OrvaSystemText>
      {phone !== '' && <OrvaSystemText>{phone}</OrvaSystemText>}
      <SecretField
        access={access}
        field="password"
        label={copy.create}
        autoComplete="new-password"
        onSubmitEditing={next}
      />
      <OrvaSystemText tone="muted">{copy.requirements}</OrvaSystemText>
      <Onward access={access} copy={copy} label={copy.next} onPress={next} />
    </>
  );
}

function Confirm({ access, copy, profile }: StepProps) {
  // Compares the two entries before anything is sent. The profile is passed to read the typed
  // phone number, without which a recovery can't be sent; the other flows go by the session.
  const save = () => access.save(profile);
  return (
    <>
      <SecretField
        access={access}
        field="confirmation"
        label={copy.confirm}
        autoComplete="new-password"
        onSubmitEditing={save}
      />
      <Onward access={access} copy={copy} label={copy.save} onPress={save} />
    </>
  );
}

function Code({ access, copy }: StepProps) {
  // A first setup issues the account's first code; in the other flows the new code replaces an
  // earlier one, and the page says so. `codeIsSaved` then erases the code from the store and leads
  // to `login` after a recovery, otherwise to `ready`.
  const { flow, issuedCode, copied } = useStore(access.state);
  // The text grows with the system's font scale, so the width limit must grow with it to keep the
  // same line break: 230 at scale 1, 345 at scale 1.5.
  const { fontScale } = useWindowDimensions();
  return (
    <>
      <OrvaSystemTitle>{copy.saveCode}</OrvaSystemTitle>
      <OrvaSystemText>{copy.codeHelp}</OrvaSystemText>
      {flow !== 'setup' && <OrvaSystemText>{copy.replacement}</OrvaSystemText>}
      <View style={styles.codeFrame}>
        <Text
          aria-label={`${copy.code}: ${issuedCode}`}
          selectable
          style={[styles.code, { maxWidth: FOUR_GROUPS * fontScale }]}
        >
          {issuedCode}
        </Text>
      </View>
      <OrvaSystemButton
        label={copied ? copy.copied : copy.copy}
        icon={copied ? 'check' : 'content-copy'}
        onPress={() => access.copyCode()}
      />
      <Onward access={access} copy={copy} label={copy.saved} onPress={() => access.codeIsSaved()} />
    </>
  );
}

/**
 * Has no onward button; the form's back button is the way out.
 */
function Help({ access, copy }: StepProps) {
  return (
    <>
      <OrvaSystemText>{copy.supportHelp}</OrvaSystemText>
      <Message access={access} copy={copy} />
    </>
  );
}

/**
 * Trying to sign in is how the person finds out which password holds. `startSignIn` clears the
 * typed secrets but keeps the phone number.
 */
function Uncertain({ access, copy }: StepProps) {
  return <Onward access={access} copy={copy} label={copy.login} onPress={() => access.startSignIn()} />;
}

/** The width of half the code, so that it breaks in its middle. */
const FOUR_GROUPS = 230;

const styles = StyleSheet.create({
  loading: { alignItems: 'center', gap: 12, paddingVertical: 12 },
  codeFrame: {
    padding: 14,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: ORVA_AUTH_COLORS.brightBorder,
    backgroundColor: ORVA_AUTH_COLORS.graphiteDeep,
  },
  code: {
    alignSelf: 'center',
    color: ORVA_AUTH_COLORS.white,
    fontFamily: 'monospace',
    fontSize: 18,
    lineHeight: 30,
    fontWeight: '700',
    textAlign: 'center',
  },
  // Out of the row of gaps, whose size differs between the panels.
  silent: { position: 'absolute' },
});
