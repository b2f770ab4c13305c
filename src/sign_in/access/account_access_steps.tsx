import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useStore } from 'zustand';
import { ORVA_AUTH_COLORS } from '../auth_colors';
import { accessPhonePlaceholder, type PhoneIdentityProfile } from '../phone_identity';
import { OrvaSystemButton, OrvaSystemPanel, OrvaSystemText, OrvaSystemTitle } from '../system_controls';
import type { AccountAccessCopy } from './account_access_copy';
import { PlainField, SecretField } from './account_access_fields';
import type { AccountAccess, AccountAccessStep } from './account_access_state';

type FormProps = {
  access: AccountAccess;
  copy: AccountAccessCopy;
  profile: PhoneIdentityProfile | null;
  onSignedIn: () => void;
  onLeave: () => void;
};

type StepProps = Omit<FormProps, 'onLeave'>;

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
  const { step, message, busy } = useStore(access.state);
  const Step = steps[step];
  const hasHelp = step !== 'code' && step !== 'loading' && step !== 'help';
  return (
    <>
      <OrvaSystemPanel>
        <Step {...props} />
      </OrvaSystemPanel>
      {step !== 'code' && (
        <View style={styles.ways}>
          <View style={styles.way}>
            <OrvaSystemButton
              label={copy.back}
              icon="arrow-back"
              disabled={busy}
              onPress={() => {
                if (!access.back()) onLeave();
              }}
            />
          </View>
          {hasHelp && (
            <View style={styles.way}>
              <OrvaSystemButton
                label={copy.help}
                icon="help-outline"
                disabled={busy}
                onPress={() => access.go('help')}
              />
            </View>
          )}
        </View>
      )}
      {/* Stays drawn while it is empty: screen readers announce what changes in it. */}
      <View role="alert">{message && <OrvaSystemText tone="error">{copy[message]}</OrvaSystemText>}</View>
    </>
  );
}

/** The one button that leads on. */
function Onward({ access, label, onPress }: { access: AccountAccess; label: string; onPress: () => void }) {
  const busy = useStore(access.state, (state) => state.busy);
  return <OrvaSystemButton variant="primary" label={label} loading={busy} disabled={busy} onPress={onPress} />;
}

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
  const submit = async () => {
    if (await access.signIn(profile)) onSignedIn();
  };
  return (
    <>
      <OrvaSystemTitle>{copy.login}</OrvaSystemTitle>
      <OrvaSystemText tone="muted">{copy.phoneHint}</OrvaSystemText>
      <PhoneField access={access} copy={copy} profile={profile} />
      <SecretField
        access={access}
        copy={copy}
        field="password"
        label={copy.password}
        autoComplete="current-password"
        onSubmitEditing={submit}
      />
      <Onward access={access} label={copy.login} onPress={submit} />
      <OrvaSystemButton label={copy.forgot} disabled={busy} onPress={() => access.forgot()} />
    </>
  );
}

function Recover({ access, copy, profile }: StepProps) {
  const next = () => access.leaveRecover();
  return (
    <>
      <OrvaSystemTitle>{copy.forgot}</OrvaSystemTitle>
      <OrvaSystemText>{copy.recoveryHelp}</OrvaSystemText>
      <PhoneField access={access} copy={copy} profile={profile} />
      <SecretField
        access={access}
        copy={copy}
        field="enteredCode"
        label={copy.enterCode}
        autoComplete="off"
        onSubmitEditing={next}
      />
      <Onward access={access} label={copy.next} onPress={next} />
    </>
  );
}

function Loading({ copy }: StepProps) {
  return (
    <View style={styles.loading}>
      <ActivityIndicator color={ORVA_AUTH_COLORS.emeraldBright} />
      <OrvaSystemText>{copy.loading}</OrvaSystemText>
    </View>
  );
}

function LoadError({ access, copy }: StepProps) {
  return <Onward access={access} label={copy.retry} onPress={() => access.load()} />;
}

function Ready({ access, copy }: StepProps) {
  const phone = useStore(access.state, (state) => state.phone);
  return (
    <>
      <OrvaSystemTitle>{copy.ready}</OrvaSystemTitle>
      <OrvaSystemText>{phone}</OrvaSystemText>
      <OrvaSystemText tone="muted">{copy.changeHelp}</OrvaSystemText>
      <Onward access={access} label={copy.change} onPress={() => access.change()} />
    </>
  );
}

function Current({ access, copy }: StepProps) {
  const next = () => access.leaveCurrent();
  return (
    <>
      <OrvaSystemText>{copy.changeHelp}</OrvaSystemText>
      <SecretField
        access={access}
        copy={copy}
        field="currentPassword"
        label={copy.current}
        autoComplete="current-password"
        onSubmitEditing={next}
      />
      <Onward access={access} label={copy.next} onPress={next} />
    </>
  );
}

function NewPassword({ access, copy }: StepProps) {
  const { flow, phone } = useStore(access.state);
  const next = () => access.nextPassword();
  return (
    <>
      <OrvaSystemText>{flow === 'setup' ? copy.intro : copy.changeHelp}</OrvaSystemText>
      {phone !== '' && <OrvaSystemText>{phone}</OrvaSystemText>}
      <SecretField
        access={access}
        copy={copy}
        field="password"
        label={copy.create}
        autoComplete="new-password"
        onSubmitEditing={next}
      />
      <OrvaSystemText tone="muted">{copy.requirements}</OrvaSystemText>
      <Onward access={access} label={copy.next} onPress={next} />
    </>
  );
}

function Confirm({ access, copy, profile }: StepProps) {
  const busy = useStore(access.state, (state) => state.busy);
  const save = () => access.save(profile);
  return (
    <>
      <SecretField
        access={access}
        copy={copy}
        field="confirmation"
        label={copy.confirm}
        autoComplete="new-password"
        onSubmitEditing={save}
      />
      <Onward access={access} label={busy ? copy.preparing : copy.save} onPress={save} />
    </>
  );
}

function Code({ access, copy }: StepProps) {
  const { flow, issuedCode, copied } = useStore(access.state);
  return (
    <>
      <OrvaSystemTitle>{copy.saveCode}</OrvaSystemTitle>
      <OrvaSystemText>{copy.codeHelp}</OrvaSystemText>
      {flow !== 'setup' && <OrvaSystemText>{copy.replacement}</OrvaSystemText>}
      <View style={styles.codeFrame}>
        <Text aria-label={`${copy.code}: ${issuedCode}`} selectable style={styles.code}>
          {issuedCode}
        </Text>
      </View>
      <OrvaSystemButton
        label={copied ? copy.copied : copy.copy}
        icon={copied ? 'check' : 'content-copy'}
        onPress={() => access.copyCode()}
      />
      <Onward access={access} label={copy.saved} onPress={() => access.codeIsSaved()} />
    </>
  );
}

function Help({ copy }: StepProps) {
  return (
    <>
      <OrvaSystemTitle>{copy.help}</OrvaSystemTitle>
      <OrvaSystemText>{copy.supportHelp}</OrvaSystemText>
    </>
  );
}

function Uncertain({ access, copy }: StepProps) {
  return <Onward access={access} label={copy.login} onPress={() => access.startSignIn()} />;
}

const styles = StyleSheet.create({
  loading: { alignItems: 'center', gap: 12, paddingVertical: 12 },
  codeFrame: {
    padding: 14,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: 'rgba(168, 255, 62, 0.34)',
    backgroundColor: ORVA_AUTH_COLORS.graphiteDeep,
  },
  // Four groups fill a line of a small phone.
  code: {
    color: ORVA_AUTH_COLORS.white,
    fontFamily: 'monospace',
    fontSize: 18,
    lineHeight: 30,
    fontWeight: '700',
    textAlign: 'center',
  },
  ways: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  way: { flexGrow: 1, flexBasis: 130 },
});
