/*
 * Keeps an application form in step with the server: it loads the stored state, saves unsent edits
 * as a draft, and submits. One store holds what the screen shows, `busy` lets one press run at a
 * time, and a counter tells current reads from outdated ones. open has to run before follow, since
 * the page isn't live without its draft writer. After a write the page first learns what the
 * server took, then frees itself and loads again.
 */
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import { mayHoldWrite } from '../../runtime/api/kelvo_api';
import type { KelvoOwner } from '../../runtime/owner';
import { settleLost } from '../../runtime/pages/send_again';
import type { KelvoSessionState } from '../../runtime/pages/session';
import { startDraftWriter } from '../../runtime/records/draft_writer';
import type { CameraPhotoPayload } from '../../ui_kit/camera/photo_payload';
import { errorCode, pressFailure } from '../../ui_kit/format/error_code';
import { isInFront, isOwnSession } from '../page/own_session';
import { PAGE_SIZE } from '../records/list_page';
import { type PersonOnboarding, readPersonOnboarding } from '../records/person_onboarding';
import { BLANK_PROFILE, personProfileSchema } from '../records/person_profile';
import {
  type ApplicationForm,
  applicationFor,
  isUnderReview,
  joinedMarkets,
  type Market,
  type PhotoPurpose,
  readMarkets,
  storedForm,
  submissionOf,
} from './application_form';
import { submitSimpleZemra } from './submit_application';

export const STORAGE_FAILED = 'WORK_APPLICATION_DRAFT_STORAGE_FAILED';

export type ApplicationState = {
  projection: PersonOnboarding | null;
  country: string;
  markets: Market[];
  hasMoreMarkets: boolean;
  form: ApplicationForm;
  /** The form holds what wasn't submitted, and is kept as a draft. */
  dirty: boolean;
  /**
   * The photo being taken; null while the camera is closed.
   */
  cameraPurpose: PhotoPurpose | null;
  busy: boolean;
  /**
   * A write sent earlier may still be unsettled. Submitting is refused until it is.
   */
  pending: boolean;
  error: string | null;
  /** Counts the presses that ended in a failure. */
  refusals: number;
};

const INITIAL_STATE: ApplicationState = {
  projection: null,
  country: '',
  markets: [],
  hasMoreMarkets: false,
  form: { profile: BLANK_PROFILE, market_id: '', photos: {} },
  dirty: false,
  cameraPurpose: null,
  busy: false,
  pending: false,
  error: null,
  refusals: 0,
};

/** The market shopper's application of one sign-in. */
export class ApplicationPage {
  private readonly screen = createScreenStore(INITIAL_STATE);
  readonly store = this.screen.store;
  readonly get = this.screen.get;
  readonly set = this.screen.set;

  /**
   * Also marks the page as open: isLive is false while this is null.
   */
  private drafts: ReturnType<typeof startDraftWriter<ApplicationForm>> | null = null;
  /**
   * Number of the latest read. Raising it is enough to make the reads under way outdated.
   */
  private loads = 0;

  constructor(
    private readonly owner: KelvoOwner,
    private session: KelvoSessionState,
  ) {}

  /** Until the returned function is called. */
  open(): () => void {
    const drafts = startDraftWriter<ApplicationForm>(
      async (form) => {
        // A save may come due after the sign-in has changed; the draft must not be stored under
        // another session.
        if (!isOwnSession(this.owner, this.session)) return;
        await this.owner.runtime.saveWorkApplicationDraft(form);
        // A successful save clears its own failure only, not the error of a press.
        if (this.get().error === STORAGE_FAILED) this.set({ error: null });
      },
      () => this.set({ error: STORAGE_FAILED }),
    );
    this.drafts = drafts;
    return () => {
      drafts.end();
      this.drafts = null;
    };
  }

  /**
   * Raises the counter before loading, because load may be held back by a dirty or busy form, and
   * replies asked for under the former session must be dropped even then.
   */
  follow(session: KelvoSessionState): void {
    this.session = session;
    this.loads += 1;
    void this.load();
  }

  /**
   * An arrow field, because submitSimpleZemra receives it as a bare function.
   */
  private isLive = () => this.drafts !== null && isInFront(this.owner, this.session);

  private async readProjection(): Promise<PersonOnboarding> {
    return readPersonOnboarding(await this.owner.api.personOnboarding(), this.session.actor ?? '');
  }

  private async readMarkets(country_code: string, offset: number) {
    return readMarkets(await this.owner.api.markets({ country_code, limit: PAGE_SIZE, offset }));
  }

  /** Held while the form is dirty. `keepsError` lets the failure of a press outlast it. */
  async load(keepsError = false): Promise<void> {
    // Asked again after each wait: someone may have started typing meanwhile, and the reply would
    // overwrite the form.
    const mayLoad = () => this.isLive() && !this.get().busy && !this.get().dirty;
    if (!mayLoad()) return;
    const own = ++this.loads;
    const isWanted = () => own === this.loads && mayLoad();
    const { api, runtime } = this.owner;
    try {
      const [projection, context, intent] = await Promise.all([
        this.readProjection(),
        api.applicationContexts(),
        api.unsettled(),
      ]);
      if (!isWanted()) return;
      const country = textOf(fieldsOf(context).country_code);
      // The reply must name a country and the signed-in actor. Otherwise nothing from this load
      // reaches the store, and the catch below shows the error.
      if (!country || fieldsOf(context).actor_user_id !== this.session.actor)
        throw new Error('ONBOARDING_OWNER_CHANGED');
      // Markets are asked for by country, so this read can't join the first three.
      const [first, draft] = await Promise.all([this.readMarkets(country, 0), runtime.loadWorkApplicationDraft()]);
      if (!isWanted()) return;
      const before = this.get();
      // A reload fetches only the first page. Further pages already opened are kept if the country
      // is the same and the first page still has more after it; hasMoreMarkets then has to
      // describe the end of those kept pages.
      const later = before.country === country && first.hasMoreMarkets ? before.markets.slice(PAGE_SIZE) : [];
      // A stored draft wins over the server's form and makes the page dirty, which holds back
      // later loads until the draft is dropped.
      this.set({
        projection,
        country,
        markets: joinedMarkets(first.markets, later),
        hasMoreMarkets: later.length > 0 ? before.hasMoreMarkets : first.hasMoreMarkets,
        pending: intent !== null,
        error: keepsError ? before.error : null,
        form: draft
          ? { ...draft, profile: personProfileSchema.parse(draft.profile) }
          : storedForm(projection, before.form.market_id),
        dirty: draft !== null,
      });
      await this.dropSentDraft(projection);
    } catch (failure) {
      // Doesn't ask isWanted: a failure is shown even if the form has become dirty, unless the
      // counter has moved on or the page is no longer live.
      if (own === this.loads && this.isLive()) this.set({ error: errorCode(failure) });
    }
  }

  /**
   * Covers a submission that the server took although the page never learned of it: the draft is
   * still there, but its market's application is already under review.
   */
  private async dropSentDraft(projection: PersonOnboarding): Promise<void> {
    const { dirty, form } = this.get();
    if (!dirty || !isUnderReview(applicationFor(projection, form.market_id))) return;
    // Has to come first, since dropDraft empties only the photos and would leave the draft's other
    // fields on show.
    this.set({ form: storedForm(projection, form.market_id) });
    await this.dropDraft();
  }

  private dropDraft(): Promise<void> {
    // Discards before clearing, as a save that ran after the clear would bring the draft back.
    this.drafts?.discard();
    this.set({ dirty: false, form: { ...this.get().form, photos: {} } });
    return this.owner.runtime.clearWorkApplicationDraft();
  }

  /**
   * Typing, market and photos all pass through here. Changes during a running press are ignored,
   * so the form stays as it was when the press began.
   */
  private change(fields: Partial<ApplicationForm>): void {
    if (!this.isLive() || this.get().busy) return;
    const form = { ...this.get().form, ...fields };
    this.set({ form, dirty: true });
    this.drafts?.change(form);
  }

  /** The photos go: they would stand for another revision of the profile. */
  edit(field: 'full_name' | 'phone' | 'birth_date', text: string): void {
    this.change({ profile: { ...this.get().form.profile, [field]: text }, photos: {} });
  }

  chooseMarket(market_id: string): void {
    this.change({ market_id });
  }

  /**
   * Closes the camera even when change ignores the photo. A photo that arrives with no purpose set
   * is not kept.
   */
  keepPhoto(photo: CameraPhotoPayload): void {
    const { cameraPurpose, form } = this.get();
    if (cameraPurpose) this.change({ photos: { ...form.photos, [cameraPurpose]: photo } });
    this.set({ cameraPurpose: null });
  }

  async moreMarkets(): Promise<void> {
    const { busy, country, markets } = this.get();
    if (!this.isLive() || busy) return;
    this.set({ busy: true, error: null });
    try {
      // The offset is the number of markets listed, and joinedMarkets leaves out those that come
      // twice.
      const next = await this.readMarkets(country, markets.length);
      if (this.isLive()) this.set({ ...next, markets: joinedMarkets(markets, next.markets) });
    } catch (failure) {
      this.refuse(failure);
    }
    this.set({ busy: false });
  }

  async submit(): Promise<void> {
    const { projection, form, markets, pending } = this.get();
    // Taken before any wait, so what is sent is the form as it stood at the press.
    const submission = submissionOf(projection, form, markets);
    if (!submission || pending || isUnderReview(applicationFor(projection, form.market_id))) return;
    const { api } = this.owner;
    await this.write(async () => {
      // Reads afresh right before sending. If an unsettled write turns up, nothing is sent, and
      // readOutcome brings `pending` up to date.
      const [current, intent] = await Promise.all([this.readProjection(), api.unsettled()]);
      if (!this.isLive() || intent) return;
      this.set({ projection: current });
      await submitSimpleZemra({ ...submission, api, current, isCurrent: this.isLive });
      // Reached only if the submission didn't throw; after a failure the draft and photos remain
      // for another try.
      if (this.isLive()) await this.dropDraft();
    });
  }

  private settle = (wayOut: () => Promise<unknown>) => this.write(() => settleLost(this.owner.api, wayOut));

  reconcile = (): Promise<void> => this.settle(this.owner.api.reconcile);

  abandon = (): Promise<void> => this.settle(this.owner.api.abandonUnsettledOriginal);

  /**
   * The count goes up even if the same error comes twice, so the screen can tell a new failure
   * from the old one.
   */
  private refuse(failure: unknown): void {
    if (!this.isLive()) return;
    this.set({ error: pressFailure(this.owner.api, failure), refusals: this.get().refusals + 1 });
  }

  private async write(action: () => Promise<unknown>): Promise<void> {
    if (!this.isLive() || this.get().busy) return;
    // Reads begun before the write could bring back the state from before it.
    this.loads += 1;
    this.set({ busy: true, error: null });
    try {
      await action();
    } catch (failure) {
      this.refuse(failure);
    }
    // Runs while `busy` still holds, so no other press can start before `pending` is known. The
    // load at the end runs only if the form is no longer dirty.
    if (this.isLive()) await this.readOutcome();
    this.set({ busy: false });
    await this.load(true);
  }

  /** No load runs over a dirty form, yet the page must know what the server took. */
  private async readOutcome(): Promise<void> {
    const pending = await mayHoldWrite(this.owner.api);
    this.set({ pending });
    // A failed read is swallowed and leaves the earlier projection, so it can't replace the error
    // of the press itself.
    const projection = pending ? null : await this.readProjection().catch(() => null);
    if (!projection || !this.isLive()) return;
    this.set({ projection });
    await this.dropSentDraft(projection).catch(() => this.set({ error: STORAGE_FAILED }));
  }
}
