import { createStore, type StoreApi } from 'zustand';
import { failureStatus } from '../../core_api/api_failure';
import { getAuthGeneration, whileSamePerson } from '../../core_api/core_client';
import { kelvoProfile } from '../../core_api/edition_profile';
import { getPassengerMobileDeviceBinding } from '../../core_api/session/device_binding';
import { restoreOrResumeMobileSession } from '../../core_api/session/mobile_session';
import { appState } from '../../platform/app_state';
import { clipboard } from '../../platform/clipboard';
import { normalizeAccessPhone } from '../phone_habits';
import type { PhoneIdentityProfile } from '../phone_identity';
import { accountAccess, asIssued, type IdentityRole, type MobileCredentialsReceipt } from './account_access';
import { type AccountAccessCopy, accountAccessErrorKey } from './account_access_copy';
import { isNewPasswordAllowed } from './password_rule';

export type AccountAccessStep =
  | 'login'
  | 'recover'
  | 'loading'
  | 'load-error'
  | 'ready'
  | 'current'
  | 'new'
  | 'confirm'
  | 'code'
  | 'help'
  /** The new password may have been saved or not. */
  | 'uncertain';

/** Why a new password is being chosen: the account's first, in place of a known one, or in place of a lost one. */
export type AccountAccessFlow = 'setup' | 'change' | 'recover';

export type AccountAccessState = {
  step: AccountAccessStep;
  flow: AccountAccessFlow;
  role: IdentityRole;
  phone: string;
  /** The one to sign in with, or the new one. */
  password: string;
  currentPassword: string;
  confirmation: string;
  enteredCode: string;
  issuedCode: string;
  copied: boolean;
  showPasswords: boolean;
  message: keyof AccountAccessCopy | null;
  busy: boolean;
  /** Whether the app is in front: secrets show only then. */
  active: boolean;
};

const noSecrets = { password: '', currentPassword: '', confirmation: '', enteredCode: '', showPasswords: false };

/** The steps through which a person signs in, comes back, or changes their password. Nothing typed here is stored. */
export class AccountAccess {
  readonly state: StoreApi<AccountAccessState>;
  private open = true;
  /** The session that the screen last proved to be its own. */
  private confirmedGeneration = getAuthGeneration();
  private isConfirmedPerson = whileSamePerson();

  /** `manage` is for a person who is signed in. */
  constructor(private readonly manage: boolean) {
    this.state = createStore<AccountAccessState>()(() => ({
      ...noSecrets,
      step: manage ? 'loading' : 'login',
      flow: 'setup',
      role: 'passenger',
      phone: '',
      issuedCode: '',
      copied: false,
      message: null,
      busy: false,
      active: appState.current() === 'active',
    }));
  }

  /** From the first drawing until the returned function is called. */
  run(): () => void {
    this.open = true;
    const unsubscribe = appState.subscribe((now) => {
      this.state.setState({ active: now === 'active', showPasswords: false });
    });
    if (this.manage) void this.load();
    return () => {
      this.open = false;
      unsubscribe();
    };
  }

  go(step: AccountAccessStep): void {
    this.state.setState({ step, message: null, showPasswords: false });
  }

  tell(message: keyof AccountAccessCopy): void {
    this.state.setState({ message });
  }

  chooseRole(role: IdentityRole): void {
    this.state.setState({ ...noSecrets, role });
  }

  forgot(): void {
    this.state.setState({ ...noSecrets, flow: 'recover' });
    this.go('recover');
  }

  change(): void {
    this.state.setState({ ...noSecrets, flow: 'change' });
    this.go('current');
  }

  startSignIn(): void {
    this.state.setState(noSecrets);
    this.go('login');
  }

  leaveRecover(): void {
    const { phone, enteredCode } = this.state.getState();
    if (phone.trim() && enteredCode.trim()) {
      this.state.setState({ flow: 'recover', password: '' });
      this.go('new');
    } else this.tell('required');
  }

  leaveCurrent(): void {
    if (this.state.getState().currentPassword) this.go('new');
    else this.tell('required');
  }

  nextPassword(): void {
    if (isNewPasswordAllowed(this.state.getState().password)) {
      this.state.setState({ confirmation: '' });
      this.go('confirm');
    } else this.tell('requirements');
  }

  async copyCode(): Promise<void> {
    try {
      await clipboard.setText(this.state.getState().issuedCode);
      if (this.open) this.state.setState({ copied: true, message: null });
    } catch {
      if (this.open) this.tell('network');
    }
  }

  codeIsSaved(): void {
    const { flow } = this.state.getState();
    this.state.setState({ issuedCode: '', flow: 'change' });
    this.go(flow === 'recover' ? 'login' : 'ready');
  }

  /** One step back; false when that means leaving the screen. */
  back(): boolean {
    const { step, flow, busy } = this.state.getState();
    if (busy || step === 'code') return true;
    if (step === 'confirm') this.go('new');
    else if (step === 'new' && flow !== 'setup') this.go(flow === 'recover' ? 'recover' : 'current');
    else if (step === 'help' || step === 'recover' || step === 'uncertain') {
      if (this.manage) void this.load();
      else this.startSignIn();
    } else return false;
    return true;
  }

  /** Whether the screen must stay: a save is under way, or its only recovery code shows. */
  mustStay(): boolean {
    const { step, busy } = this.state.getState();
    // A sign-in under way lets go with its token. The code is lost for good, so only another person takes its page away.
    return step === 'code' ? this.isConfirmedPerson() : busy && !this.sessionHasMoved();
  }

  /** Whether someone signed in or out since, if only by an answer that came while the app was away. */
  sessionHasMoved(): boolean {
    return getAuthGeneration() !== this.confirmedGeneration;
  }

  /** Reads whether the account has a password. */
  async load(): Promise<void> {
    if (!this.begin()) return;
    this.go('loading');
    try {
      await this.holdSession();
      const { configured, phone } = await accountAccess.status();
      this.state.setState({ ...noSecrets, phone, flow: configured ? 'change' : 'setup' });
      this.go(configured ? 'ready' : 'new');
    } catch (error) {
      this.go('load-error');
      this.tell(accountAccessErrorKey(error));
    } finally {
      this.end();
    }
  }

  /** True when the person is signed in. */
  async signIn(profile: PhoneIdentityProfile | null): Promise<boolean> {
    const { password, role } = this.state.getState();
    const phone = this.phoneToSend(profile);
    if (!password || !phone) {
      this.tell('required');
      return false;
    }
    if (!this.begin()) return false;
    try {
      await accountAccess.login(phone, password, kelvoProfile() ? role : undefined);
      this.state.setState(noSecrets);
      return this.open;
    } catch (error) {
      this.tell(accountAccessErrorKey(error));
      return false;
    } finally {
      this.end();
    }
  }

  /** Saves the new password, whatever it is for. */
  async save(profile: PhoneIdentityProfile | null): Promise<void> {
    const { flow, password, confirmation } = this.state.getState();
    const phone = this.phoneToSend(profile);
    if (flow === 'recover' && !phone) return this.tell('required');
    if (confirmation !== password) return this.tell('mismatch');
    if (!this.begin()) return;
    let sent = false;
    try {
      if (flow !== 'recover') await this.holdSession();
      sent = true;
      const { recovery_code } = await this.sendPassword(phone);
      this.confirmSession();
      this.state.setState({ ...noSecrets, issuedCode: recovery_code, copied: false });
      this.go('code');
    } catch (error) {
      if (sent) this.explainUnsaved(error);
      else this.tell(accountAccessErrorKey(error));
    } finally {
      this.end();
    }
  }

  private sendPassword(phone: string): Promise<MobileCredentialsReceipt> {
    const { flow, role, password, currentPassword, enteredCode } = this.state.getState();
    if (flow !== 'recover') return accountAccess.save(password, flow === 'change' ? currentPassword : undefined);
    return accountAccess.recover(phone, asIssued(enteredCode), password, kelvoProfile() ? role : undefined);
  }

  private explainUnsaved(error: unknown): void {
    const { flow } = this.state.getState();
    const status = failureStatus(error);
    if (status === null || status >= 500) {
      this.go('uncertain');
      this.tell('uncertain');
    } else {
      // Back to where the refused secret was typed.
      if (status === 401) this.go(({ recover: 'recover', setup: 'help', change: 'current' } as const)[flow]);
      this.tell(accountAccessErrorKey(error, flow === 'recover'));
    }
  }

  /** Without an edition, a text that is no number of this country is the server's to judge. */
  private phoneToSend(profile: PhoneIdentityProfile | null): string {
    const { phone } = this.state.getState();
    return normalizeAccessPhone(phone, profile) ?? (kelvoProfile() ? '' : phone.trim());
  }

  /** An expired access token must not read as a wrong password. */
  private async holdSession(): Promise<void> {
    await restoreOrResumeMobileSession(await getPassengerMobileDeviceBinding());
    this.confirmSession();
  }

  private confirmSession(): void {
    this.confirmedGeneration = getAuthGeneration();
    this.isConfirmedPerson = whileSamePerson();
  }

  private begin(): boolean {
    if (this.state.getState().busy) return false;
    this.state.setState({ busy: true, message: null });
    return true;
  }

  private end(): void {
    this.state.setState({ busy: false });
  }
}
