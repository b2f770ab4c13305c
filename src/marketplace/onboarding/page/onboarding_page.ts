import { mayWorkLater } from '../../../core_api/api_failure';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoContext } from '../../runtime/core/scope';
import type { KelvoOwner } from '../../runtime/owner';
import { settleLost } from '../../runtime/pages/send_again';
import type { KelvoSessionState } from '../../runtime/pages/session';
import { startDraftWriter } from '../../runtime/records/draft_writer';
import { errorCode, pressFailure } from '../../ui_kit/format/error_code';
import { validityMs } from '../records/person_onboarding';
import type { PersonProfile, ProfileDraft } from '../records/person_profile';
import { type RoleForm, roleFormOf } from '../records/role_form';
import { hasEdits, INITIAL_STATE, isBusy, isOutdated, type OnboardingState } from './onboarding_state';
import { isInFront, isOwnSession } from './own_session';
import { isProfileSave, readPage } from './page_read';
import { type ProfileKeeping, profileKeeping } from './profile_keeping';

const LONGEST_TIMER_MS = 2_147_483_646;

/** The profile page of one sign-in: its state, its reads and the gate of its writes. */
export class OnboardingPage {
  private readonly screen = createScreenStore(INITIAL_STATE);
  readonly store = this.screen.store;
  readonly get = this.screen.get;
  readonly set = this.screen.set;
  readonly isBuyer: boolean;
  /** Sent with every write. */
  readonly reason: string;
  readonly keeping: ProfileKeeping;
  /** By address, the last one of this visit. */
  readonly typedStreets = new Map<string, string>();
  /** By address: the last pin of this visit was tapped, and isn't just where the phone stands. */
  readonly tappedPins = new Map<string, boolean>();

  /** Hears of each write whose lost answer was found from here. */
  onSettled: ((write: { path: string; reply: unknown }) => void) | undefined;

  private drafts: ReturnType<typeof startDraftWriter<OnboardingState>> | null = null;
  private reads = 0;
  private isReadOwed = false;
  /** False from the loss of the wake connection until it tells of something again. */
  private hearsWakes = true;
  private validity: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly owner: KelvoOwner,
    readonly context: KelvoContext,
    private session: KelvoSessionState,
    initialRole: string | null = null,
  ) {
    this.isBuyer = context === 'BUYER';
    this.reason = this.isBuyer
      ? 'Buyer explicitly requested own profile/contact update'
      : 'User explicitly requested own profile or role update';
    this.keeping = profileKeeping(owner, context);
    this.set({ role: initialRole });
  }

  /** Until the returned function is called. */
  open(): () => void {
    const drafts = startDraftWriter<OnboardingState>(
      async ({ baseRevision, form, section, editedAddress }) => {
        if (!isOwnSession(this.owner, this.session)) return;
        const draft = { base_revision: baseRevision, profile: form, section, edit_address: editedAddress };
        await this.keeping.saveDraft(draft);
      },
      () => this.set({ notice: 'storage' }),
    );
    this.drafts = drafts;
    const endWatching = this.store.subscribe((now, before) => {
      const kept = ['form', 'dirty', 'baseRevision', 'section', 'editedAddress'] as const;
      if (now.dirty && kept.some((name) => now[name] !== before[name])) drafts.change(now);
    });
    return () => {
      endWatching();
      drafts.end();
      this.drafts = null;
      this.reads += 1;
      clearTimeout(this.validity);
    };
  }

  follow(session: KelvoSessionState): void {
    this.session = session;
    if (session.active) {
      void this.read();
      return;
    }
    this.reads += 1;
    this.set({ loading: false, savedOnServer: false, code: '', challenge: null, cameraPurpose: null, preview: null });
  }

  get actor(): string {
    return this.session.actor ?? '';
  }

  isLive = (): boolean => this.drafts !== null && isInFront(this.owner, this.session);

  /** While a write runs or the camera is open a read is only owed. */
  async read(keepsError = false): Promise<void> {
    if (!this.isLive()) return;
    this.isReadOwed = this.get().running || this.get().cameraPurpose !== null;
    if (this.isReadOwed) return;
    const own = ++this.reads;
    const isCurrent = () => own === this.reads && this.isLive();
    this.set({ loading: true, ...(!keepsError && { error: null }) });
    try {
      const commit = await readPage(this, this.session.account, isCurrent);
      if (!isCurrent()) return;
      this.set(commit());
      this.watchValidity();
    } catch (failure) {
      if (isCurrent()) this.set({ stale: true, error: errorCode(failure) });
    } finally {
      if (own === this.reads) this.set({ loading: false });
    }
  }

  /**
   * For a press in a window above the page, under which that may have gone stale or begun to read: a write needs what a
   * read brings, and the next one makes up for a lost one. Whoever opens or types something else meanwhile presses anew.
   */
  async afterRead(press: () => unknown): Promise<void> {
    const { section, editedAddress, form, stale, loading } = this.get();
    if (stale && !loading) void this.read();
    const isRead = () => {
      const state = this.get();
      return !state.loading && (!state.stale || isOutdated(state)) && this.isLive();
    };
    if (!isRead()) {
      await new Promise<void>((resolve) => {
        const stop = this.store.subscribe(() => {
          if (!isRead()) return;
          stop();
          resolve();
        });
      });
    }
    const now = this.get();
    if (now.section === section && now.editedAddress === editedAddress && now.form === form) await press();
  }

  private watchValidity(): void {
    clearTimeout(this.validity);
    const { projection } = this.get();
    const ms = projection ? validityMs(projection) : Number.POSITIVE_INFINITY;
    if (ms > LONGEST_TIMER_MS) return;
    this.validity = setTimeout(() => {
      this.set({ stale: true });
      if (!hasEdits(this.get())) void this.read();
    }, ms + 1);
  }

  /** Every write passes here. `settles` lets through the ones that end a pending write. */
  async run(action: () => Promise<unknown>, { settles = false, readsAfter = true } = {}): Promise<void> {
    const state = this.get();
    if (!this.isLive() || isBusy(state) || !state.projection) return;
    if (!settles && (state.pending || state.stale)) return;
    this.set({ running: true, error: null, savedOnServer: false });
    try {
      await action();
      this.isReadOwed ||= readsAfter;
      this.set({ savedOnServer: readsAfter && !settles && !hasEdits(this.get()) });
    } catch (failure) {
      // A journal that can't be read may hold the write.
      const intent = await this.owner.api.unsettled().catch(() => undefined);
      const unresolved =
        intent && isProfileSave(intent) ? ({ key: intent.key, body: intent.body, mode: 'waiting' } as const) : null;
      this.set({
        error: pressFailure(this.owner.api, failure),
        pending: intent !== null,
        unresolved,
        refusals: this.get().refusals + 1,
      });
      this.isReadOwed ||= unresolved !== null;
    }
    this.set({ running: false });
    // The footer tells of an unresolved save; any other failure must outlast the read.
    if (this.isReadOwed) await this.read(this.get().unresolved === null);
  }

  /** Runs a way out of a lost write, which may be one of the shop's. */
  async settle(wayOut: () => Promise<unknown>): Promise<void> {
    const { api } = this.owner;
    const path = api.openWrite.getState().lost?.path ?? '';
    const found = await settleLost(api, async () => ({ reply: await wayOut() }));
    if (found) this.onSettled?.({ path, reply: found.reply });
  }

  /** Unseen, what became of a lost write; only the person has it sent again. False as long as no answer can be had. */
  async askAfterLostWrite(): Promise<boolean> {
    if (!this.isLive() || isBusy(this.get())) return false;
    try {
      await this.settle(this.owner.api.reconcile);
    } catch (failure) {
      return !mayWorkLater(failure);
    }
    await this.read();
    return !this.get().pending;
  }

  edit<Name extends keyof PersonProfile>(field: Name, value: PersonProfile[Name]): void {
    this.set({
      form: { ...this.get().form, [field]: value },
      dirty: true,
      savedOnServer: false,
      notice: null,
      challenge: null,
      code: '',
    });
  }

  editRole(fields: Partial<RoleForm>): void {
    this.set({ roleForm: { ...this.get().roleForm, ...fields }, roleDirty: true, savedOnServer: false, notice: null });
  }

  /** Each choice empties those after it. */
  moveWork(place: { country_code: string } | { city_id: string }): void {
    const { roleForm } = this.get();
    const isSame =
      'city_id' in place ? place.city_id === roleForm.city_id : place.country_code === roleForm.country_code;
    if (!isSame) this.editRole({ city_id: '', ...place, market_ids: [], category_ids: [] });
  }

  selectRole(role: string): void {
    const { projection, form, role: chosen } = this.get();
    if (role === chosen) return;
    this.set({ role, roleForm: roleFormOf(projection, role, form.person_country_code), roleDirty: false });
  }

  /** The form's unsaved edits. */
  draft(): ProfileDraft | null {
    const { dirty, baseRevision, form } = this.get();
    return dirty ? { base_revision: baseRevision, profile: form } : null;
  }

  /** Null deletes the stored draft; the runtime's record chain puts that ahead of any later load of it. */
  keepDraft(draft: ProfileDraft | null): void {
    if (draft) {
      this.set({ dirty: true, form: draft.profile, baseRevision: draft.base_revision });
      return;
    }
    this.drafts?.discard();
    this.set({ dirty: false });
    this.keeping.clearDraft().catch(() => this.set({ notice: 'storage' }));
  }

  discard(): Promise<void> {
    this.keepDraft(null);
    this.set({ editedAddress: null, notice: null });
    return this.read();
  }

  /** Each attempt to connect that fails is told, too. One read makes up for them all: the form is locked during it. */
  wakesLost(): void {
    if (this.hearsWakes) this.set({ stale: true });
    this.hearsWakes = false;
  }

  serverChanged(): void {
    this.hearsWakes = true;
    if (hasEdits(this.get())) this.set({ stale: true });
    void this.read();
  }

  closeCamera(): void {
    this.set({ cameraPurpose: null });
    if (this.isReadOwed) void this.read();
  }
}
