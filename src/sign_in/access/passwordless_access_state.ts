import { createStore, type StoreApi } from 'zustand';
import { appState } from '../../platform/app_state';
import { normalizeAccessPhone } from '../phone_habits';
import type { PhoneIdentityProfile } from '../phone_identity';
import type { IdentityRole } from './account_access';
import type { AccessRequestStatus, MobileAccessClient } from './mobile_access_client';

const REFRESH_MS = 5000;

export type PasswordlessAccessState = {
  phone: string;
  /** That of the stored request, once one is known. */
  role: IdentityRole;
  status: AccessRequestStatus | null;
  hasIntent: boolean;
  loading: boolean;
  failed: boolean;
  active: boolean;
  /** Someone signed in or out since the panel was first drawn. */
  ownerChanged: boolean;
};

export type PasswordlessAction = 'start' | 'password' | 'finish' | 'cancel' | 'new';

/** What the panel knows of the stored request. It asks anew every few seconds while the app is in front. */
export class PasswordlessAccessPanel {
  readonly state: StoreApi<PasswordlessAccessState>;
  private readonly generation: number;
  /** Answers that left in an earlier epoch are dropped. */
  private epoch = 0;
  private refreshing = false;
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly client: MobileAccessClient,
    role: IdentityRole,
    readonly phoneProfile: PhoneIdentityProfile | null,
  ) {
    this.generation = client.currentGeneration();
    this.state = createStore<PasswordlessAccessState>()(() => ({
      phone: '',
      role,
      status: null,
      hasIntent: false,
      loading: false,
      failed: false,
      active: appState.current() === 'active',
      ownerChanged: false,
    }));
  }

  run(): () => void {
    const follow = (active: boolean) => {
      this.epoch += 1;
      clearInterval(this.timer);
      this.state.setState({ active });
      if (!active) return;
      this.timer = setInterval(() => void this.refresh(), REFRESH_MS);
      void this.refresh();
    };
    follow(appState.current() === 'active');
    const unsubscribe = appState.subscribe((now) => follow(now === 'active'));
    return () => {
      unsubscribe();
      this.epoch += 1;
      clearInterval(this.timer);
    };
  }

  private async refresh(): Promise<void> {
    if (this.refreshing || this.state.getState().loading) return;
    if (this.client.currentGeneration() !== this.generation) {
      this.state.setState({ phone: '', status: null, ownerChanged: true });
      return;
    }
    const { epoch } = this;
    const isCurrent = () => epoch === this.epoch;
    this.refreshing = true;
    try {
      const intent = await this.client.load();
      if (!isCurrent()) return;
      // An action that ended while the app was away may have settled the request.
      if (!intent) return this.forget();
      this.state.setState({ ...intent, hasIntent: true });
      const status = await this.client.status();
      if (isCurrent()) this.state.setState({ status, failed: false });
    } catch {
      if (isCurrent()) this.state.setState({ failed: true });
    } finally {
      this.refreshing = false;
    }
  }

  /** True when the action has succeeded and the panel is still the one that asked. `role` is for a new request. */
  async act(action: PasswordlessAction, role: IdentityRole): Promise<boolean> {
    const { loading, active, hasIntent, role: storedRole, ...typed } = this.state.getState();
    const phone = normalizeAccessPhone(typed.phone, this.phoneProfile);
    if (loading || !active || this.client.currentGeneration() !== this.generation) return false;
    if (action === 'start' && !phone) return false;

    // A refresh under way tells what was before the action.
    this.epoch += 1;
    const { epoch } = this;
    const isCurrent = () => epoch === this.epoch;
    this.state.setState({ loading: true, failed: false });
    try {
      if (action === 'start' && phone) {
        const shownRole = hasIntent ? storedRole : role;
        const status = await this.client.start(phone, shownRole);
        if (isCurrent()) this.state.setState({ status, phone, role: shownRole, hasIntent: true });
      } else if (action === 'password') {
        // biome-ignore lint/correctness/useHookAtTopLevel: a client's operation, no hook.
        await this.client.usePassword();
      } else if (action === 'finish') {
        await this.client.finish();
      } else {
        await (action === 'cancel' ? this.client.cancel() : this.client.clearTerminal());
        if (isCurrent()) this.forget();
      }
      return isCurrent();
    } catch {
      if (isCurrent()) {
        this.state.setState({ failed: true });
        await this.readIntentAgain(isCurrent);
      }
      return false;
    } finally {
      this.state.setState({ loading: false });
    }
  }

  private async readIntentAgain(isCurrent: () => boolean): Promise<void> {
    const intent = await this.client.load().catch(() => null);
    if (!isCurrent() || this.client.currentGeneration() !== this.generation) return;
    if (intent) this.state.setState({ ...intent, hasIntent: true });
    else this.forget();
  }

  private forget(): void {
    if (this.state.getState().hasIntent) this.state.setState({ hasIntent: false, status: null });
  }
}
