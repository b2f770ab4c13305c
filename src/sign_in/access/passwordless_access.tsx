/*
 * Draws the form and the progress of a request for access without a password. A
 * PasswordlessAccessPanel, kept for the life of the component, polls the client and writes what it
 * learns to a zustand store; the component renders from that store and sends presses back through
 * `act`. `onPassword` and `onSignedIn` run only after the matching action has succeeded, while
 * `onBack` runs straight from its button.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { AppLanguage } from '../../localisation/languages';
import {
  OrvaSystemButton,
  OrvaSystemPanel,
  OrvaSystemText,
  OrvaSystemTitle,
} from '../../visual_kit/entry/system_controls';
import { OrvaIconInput } from '../../visual_kit/entry/system_inputs';
import { normalizeAccessPhone } from '../phone_habits';
import { accessPhonePlaceholder, type PhoneIdentityProfile, suggestedAccessPhoneProfile } from '../phone_identity';
import type { IdentityRole } from './account_access';
import { isTerminal, type MobileAccessClient } from './mobile_access_client';
import { passwordlessAccessCopy } from './passwordless_access_copy';
import {
  PasswordlessAccessPanel,
  type PasswordlessAccessState,
  type PasswordlessAction,
} from './passwordless_access_state';

/** Lets a person whose account has no password ask support to admit this phone. */
export function PasswordlessAccess({
  client,
  language,
  role,
  choice,
  backLabel,
  phoneProfile,
  onPassword,
  onBack,
  onSignedIn,
}: {
  client: MobileAccessClient;
  language: AppLanguage;
  /** The identity that a new request is for. */
  role: IdentityRole;
  /** Draws the choice of that identity. */
  choice?: (disabled: boolean) => ReactNode;
  backLabel?: string;
  /** Read once: it must not change under a number. */
  phoneProfile?: PhoneIdentityProfile | null;
  onPassword: () => void;
  /**
   * Leaves the request as it is: a stored one is loaded again when the panel is next drawn.
   */
  onBack: () => void;
  onSignedIn: () => void;
}) {
  // The initialiser runs once, so the client, profile and session generation of the first render
  // stay with the panel. A later `role` still counts, because `act` is given it with each press.
  const [panel] = useState(
    () => new PasswordlessAccessPanel(client, role, phoneProfile ?? suggestedAccessPhoneProfile()),
  );
  // `run` returns its own stop function, which React calls on unmount: it ends the polling and
  // makes late answers stale.
  useEffect(() => panel.run(), [panel]);
  const state = useStore(panel.state);
  const copy = passwordlessAccessCopy[language];
  const { loading, active, hasIntent } = state;

  // A failed or outdated action gives false, and the panel has already set `failed` where that
  // applies. 'start', 'cancel' and 'new' change only the store, so nothing follows them here.
  const act = async (action: PasswordlessAction) => {
    if (!(await panel.act(action, role))) return;
    if (action === 'password') onPassword();
    if (action === 'finish') onSignedIn();
  };
  const button = (label: string, action: PasswordlessAction) => (
    <OrvaSystemButton label={label} disabled={loading} onPress={() => act(action)} />
  );
  const onward = (label: string, action: PasswordlessAction, disabled = loading) => (
    <OrvaSystemButton
      variant="primary"
      label={label}
      loading={loading}
      disabled={disabled}
      onPress={() => act(action)}
    />
  );
  // The cover passes false, so a person can leave it even while an action is still running.
  const back = (disabled: boolean) => (
    <OrvaSystemButton label={backLabel ?? copy.back} disabled={disabled} onPress={onBack} />
  );

  // Hides the number and the code while the app isn't in front. `ownerChanged` is never set back,
  // so after a change of session this panel stays covered until it is mounted anew.
  if (!active || state.ownerChanged) {
    return (
      <OrvaSystemPanel>
        <OrvaSystemText>{copy.cover}</OrvaSystemText>
        {back(false)}
      </OrvaSystemPanel>
    );
  }
  // The number can't be edited while a request is stored: `start` refuses a phone or role that
  // differs from the stored one.
  return (
    <OrvaSystemPanel>
      {hasIntent ? (
        <>
          <Request state={state} language={language} />
          {mainAction(state) === 'finish' && onward(copy.signIn, 'finish')}
          {mainAction(state) === 'new' && onward(copy.newRequest, 'new')}
          {mainAction(state) === 'start' && onward(copy.send, 'start')}
        </>
      ) : (
        <>
          {choice?.(loading)}
          <OrvaSystemText>{copy.phone}</OrvaSystemText>
          <OrvaIconInput
            icon="phone"
            aria-label={copy.phone}
            placeholder={accessPhonePlaceholder(panel.phoneProfile, copy.phone)}
            value={state.phone}
            onChangeText={(phone) => panel.state.setState({ phone })}
            keyboardType="phone-pad"
            autoComplete="tel"
            autoCapitalize="none"
            autoCorrect={false}
            editable={!loading}
          />
          <OrvaSystemText tone="muted">{copy.hint}</OrvaSystemText>
          {onward(copy.start, 'start', loading || !normalizeAccessPhone(state.phone, panel.phoneProfile))}
        </>
      )}
      {button(copy.password, 'password')}
      {hasIntent && isOpen(state) && button(copy.cancel, 'cancel')}
      {back(loading)}
      {state.failed && <OrvaSystemText tone="error">{copy.failed}</OrvaSystemText>}
    </OrvaSystemPanel>
  );
}

const isOpen = ({ status }: PasswordlessAccessState) => status?.state === 'PENDING' || status?.state === 'APPROVED';

/**
 * Null only for PENDING, where the person can but wait for support.
 */
function mainAction({ status }: PasswordlessAccessState): PasswordlessAction | null {
  // A status not yet read counts as unsent. That is harmless, since `start` repeats the stored
  // request under its old id.
  if (!status || status.state === 'UNSENT') return 'start';
  // The stored request is removed only after `finish` succeeds, so a CONSUMED one that is still
  // stored can be tried again.
  if (status.state === 'APPROVED' || status.state === 'CONSUMED') return 'finish';
  // 'new' clears the ended request but leaves `phone` in the store, so the form returns with the
  // number filled in.
  return isTerminal(status) ? 'new' : null;
}

function Request({ state: { status, phone }, language }: { state: PasswordlessAccessState; language: AppLanguage }) {
  const copy = passwordlessAccessCopy[language];
  // Needs a key for each state. With no status yet, the lookup falls to UNSENT and gives
  // `copy.waiting`.
  const title = {
    PENDING: copy.waiting,
    UNSENT: copy.waiting,
    APPROVED: copy.confirmed,
    CONSUMED: copy.confirmed,
    EXPIRED: copy.expired,
    CANCELLED: copy.refused,
    REJECTED: copy.refused,
  }[status?.state ?? 'UNSENT'];
  return (
    <>
      <OrvaSystemTitle>{title}</OrvaSystemTitle>
      {/* The request outlives sign-ins: it may be another person's. */}
      <OrvaSystemText>{phone}</OrvaSystemText>
      {status?.state === 'PENDING' && (
        <>
          <OrvaSystemText>{copy.shareCode}</OrvaSystemText>
          <OrvaSystemTitle>{status.support_code}</OrvaSystemTitle>
        </>
      )}
    </>
  );
}
