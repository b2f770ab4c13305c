/*
 * Builds the state holder behind a stepwise onboarding form for one business at one venue. Reads
 * fill `record` and `venue`; `change` collects edits of the present step, `save` sends them under
 * `baseRevision`, and the reply becomes the new record. `edits` holds what the form shows, while
 * `changed` holds the touched fields alone, with null meaning nothing is unsaved. `move` saves
 * first where needed and then switches the step. Uploads, invitations and recipient setup go
 * through `page.command`, and their results are merged into the same store.
 */
import { z } from 'zod';
import { clock } from '../../../platform/clock';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import { errorCode } from '../../ui_kit/format/error_code';
import { rows } from '../../ui_kit/format/reads';
import { membershipRecord } from '../business_records';
import { createPointPage, IDLE, NOTHING_FAILED } from '../point_page/point_page';
import { venueRecord } from '../point_page/venue_record';
import type { PointPageProps } from '../seller_page';
import { holdsSent } from '../sent_facts';
import { pickDocument } from './partner_document';
import { evidenceField, onboardingDefaults, rebasedChanges, switched } from './partner_edits';
import {
  type FieldStep,
  type PartnerStep,
  partnerRecord,
  receivingInstruction,
  type StepFields,
} from './partner_record';
import { invitedAccount, isRecipientComplete, type PartnerState, recipientOf } from './partner_state';

const DOUBLE_TAP_MS = 500;

const storedDocument = z.object({ id: z.string() });
const configuredRecipient = z.object({ instruction_id: z.string(), revision: z.int() });

export function createPartnerWizard({ api, business, point }: Pick<PointPageProps, 'api' | 'business' | 'point'>) {
  const venueId = point.market_id ?? '';
  const store = createScreenStore<PartnerState>({
    ...IDLE,
    step: 'BUSINESS',
    record: null,
    venue: null,
    edits: onboardingDefaults({ draft: {} }, point, null),
    baseRevision: 0,
    changed: null,
    saved: false,
    members: null,
    instruction: null,
    account: '',
  });
  const { get, set } = store;
  // Three values kept outside the store, since nothing is drawn from them: the number of the
  // latest step read, the moment the present step was opened, and the `changed` object of the last
  // save. Negative infinity lets the very first press of `advance` through.
  let stepVisit = 0;
  let openedAt = Number.NEGATIVE_INFINITY;
  let lastSent: StepFields | null = null;

  // Each onboarding reply passes here, so a record of another business or venue throws before it
  // reaches the store.
  function ownRecord(reply: unknown) {
    const record = partnerRecord.parse(reply);
    if (record.business_id !== business.id || record.venue_id !== venueId) throw new Error('ONBOARDING_SCOPE_STALE');
    return record;
  }

  /** Starts again from the saved record, with these changes on top of the present step. */
  function align(kept: StepFields | null): void {
    // Without a record there is nothing to build on, so the edits stay as they are. Otherwise they
    // are rebuilt for all steps, and `changed` must be null before `change` puts the kept fields
    // back, or old changes would mix with the rebased ones.
    const { record, venue, step } = get();
    if (!record) return;
    const edits = onboardingDefaults(record, point, venue);
    set({ edits, baseRevision: record.revision, changed: null });
    if (kept && step !== 'REVIEW') change(rebasedChanges(kept, edits[step]));
  }

  const page = createPointPage(api, store, {
    async read() {
      const [onboarding, market] = await Promise.all([api.onboarding(business.id, venueId), api.market(venueId)]);
      const venue = venueRecord.parse(market);
      if (venue.id !== venueId) throw new Error('ONBOARDING_SCOPE_STALE');
      return { record: ownRecord(onboarding), venue };
    },
    onRead(read) {
      set(read);
      // With unsaved changes the new record is stored, but `edits` and `baseRevision` stay behind.
      // If the edits began at revision 4 and the read brings 5, a save still names 4 until
      // `mergeEdits` or `discard` realigns them.
      const { changed, step } = get();
      // A save whose answer was lost has left nothing to save, nor anybody else's edit to look through.
      if (!changed || (changed === lastSent && holdsSent(read.record.draft[step], changed))) align(null);
    },
  });

  function change(fields: StepFields): void {
    // REVIEW has no fields of its own. A new `changed` object is made on each call, which `onRead`
    // relies on when it compares it with `lastSent` by identity: one more edit after a save makes
    // the two differ.
    const { step, edits, changed } = get();
    if (step === 'REVIEW') return;
    set({
      edits: { ...edits, [step]: { ...edits[step], ...fields } },
      changed: { ...changed, ...fields },
      saved: false,
    });
  }

  const readMembers = async () => ({
    members: z.array(membershipRecord).parse(rows(await api.businessMembers(business.id))),
  });
  const readInstruction = async () => ({
    instruction: receivingInstruction
      .nullable()
      .parse((await api.receivingInstructions(business.id, point.id)) || null),
  });

  async function readStep(): Promise<void> {
    // A slow answer must not land on a later step. If visit 3 is still waiting when visit 4
    // starts, `own` is 3 and `stepVisit` is 4, so the facts of visit 3 are dropped. A failed read
    // becomes `readFailure` instead of a rejection.
    const own = ++stepVisit;
    const { step } = get();
    const read = step === 'PAYMENT' ? readInstruction : step === 'BUSINESS' || step === 'STAFF' ? readMembers : null;
    const facts = await read?.().catch((error) => ({ readFailure: errorCode(error) }));
    if (facts && own === stepVisit && page.isOpen()) set(facts);
  }

  function takeSaved(reply: unknown): void {
    const record = ownRecord(reply);
    set({ record, baseRevision: record.revision, changed: null, saved: true });
  }

  async function save(): Promise<boolean> {
    const { record, step, edits, changed, baseRevision, unresolved } = get();
    // With no record, or on REVIEW, there is nothing to send, so the answer is true unless an
    // earlier command is still unresolved.
    if (!record || step === 'REVIEW') return !unresolved;
    // The first save of a step sends the whole form, so that defaults nobody touched are stored
    // too. Later saves send the touched fields alone: with a draft present and just the phone
    // edited, `fields` holds the phone and nothing else.
    const fields = baseRevision === 0 || !record.draft[step] ? edits[step] : { ...changed };
    const body = { expected_revision: baseRevision, fields, reason: 'PARTNER_EXPLICIT_SAVE_STEP' };
    lastSent = changed;
    return page.command(async () => takeSaved(await api.onboardingStep(business.id, venueId, step, body)));
  }

  /** Unsaved edits go with a save. While none can be sent, they must be discarded first. */
  async function mayLeave(): Promise<boolean> {
    // Nothing may leave during a write. With no changes the answer is true without a request;
    // otherwise it is the outcome of the save.
    const { writing, changed, unresolved } = get();
    if (writing) return false;
    if (changed && unresolved) page.refuse('SELLER_UNSAVED_LISTING');
    return !changed || save();
  }

  async function move(next: PartnerStep): Promise<void> {
    const { record, step, unresolved } = get();
    // Leaving a step that was never saved makes its draft of the defaults.
    const needsDraft = record && step !== 'REVIEW' && !record.draft[step] && !unresolved;
    // A false answer keeps the user on the present step with the edits intact.
    if (!(await (needsDraft ? save() : mayLeave()))) return;
    // Moving to the step already shown does not restart the double tap clock, and it keeps the
    // facts read for that step. A real change clears `members` and `instruction`, so the next step
    // starts without them until `readStep` fills them.
    if (next !== step) openedAt = clock.monotonic();
    set({ step: next, saved: false, ...NOTHING_FAILED, ...(next !== step && { members: null, instruction: null }) });
  }

  /** For a button that stands on the next step in the same place: a double tap would skip that step. */
  async function advance(next: PartnerStep): Promise<void> {
    // If a step opened at 1000 ms, a press at 1300 is ignored and one at 1500 goes through.
    if (clock.monotonic() - openedAt >= DOUBLE_TAP_MS) await move(next);
  }

  async function upload(document_kind: string, step: FieldStep): Promise<void> {
    const { record } = get();
    // Revision 0 counts as not saved yet, so a document can be added from revision 1 on.
    if (!record?.revision) return;
    await page.command(async () => {
      const picture = await pickDocument();
      // The user may pick nothing, or the page may close while the picker is open; either way
      // nothing is sent.
      if (!picture || !page.isOpen()) return;
      const body = { document_kind, ...picture, reason: 'PARTNER_SUBMITTED_PRIVATE_DOCUMENT' };
      const { id } = storedDocument.parse(await api.onboardingDocument(business.id, venueId, body));
      // The stored document is also switched on as evidence in the edits, which are read afresh
      // because time has passed since the press. That is an unsaved change until the next save.
      // The id is added to the record too, so the document can be listed without another read.
      const field = evidenceField(step);
      change({ [field]: switched(get().edits[step][field], id, true) });
      set({ record: { ...record, documents: [...record.documents, { id, document_kind }] } });
    });
  }

  function submit(): Promise<boolean> {
    const body = { expected_revision: get().record?.revision, reason: 'PARTNER_EXPLICIT_SUBMIT_CURRENT_FACTS' };
    return page.command(async () => takeSaved(await api.onboardingSubmit(business.id, venueId, body)));
  }

  async function invite(): Promise<void> {
    const user_id = invitedAccount(get());
    if (!user_id) return;
    await page.command(async () => {
      await api.inviteMember(business.id, {
        user_id,
        trading_point_id: point.id,
        permissions: ['business_view', 'points_view', 'fulfillment_manage'],
        reason: 'PARTNER_INVITE_OWN_VENUE_EMPLOYEE',
      });
      // The account is cleared before the members are read again: should that read fail, the
      // accepted invitation is not left in the field ready to be sent twice.
      set({ account: '' });
      set(await readMembers());
    });
  }

  async function configureRecipient(): Promise<void> {
    const state = get();
    if (!isRecipientComplete(state)) return;
    await page.command(async () => {
      // The expected revision is 0 when no instruction has been read for this point.
      const reply = await api.configureReceiving(business.id, point.id, {
        expected_revision: state.instruction?.current_revision ?? 0,
        enabled: true,
        currency: state.record?.requirements?.currency_code,
        method: 'PHONE_TRANSFER',
        ...recipientOf(state),
        evidence_class: 'NON_PRODUCTION',
        reason: 'PARTNER_CONFIGURE_EXACT_PAYMENT_RECIPIENT',
      });
      // The id and revision put into the step come from this reply, while the instruction on show
      // comes from the read that follows. Both land in `changed`, so the step still has to be
      // saved.
      const { instruction_id, revision } = configuredRecipient.parse(reply);
      set(await readInstruction());
      change({ instruction_id, instruction_revision: revision });
    });
  }

  /** The step's own facts may hold what was sent, too: without them a second press could only be refused. */
  async function recover<Reply>(settle: () => Promise<Reply>): Promise<Reply> {
    const reply = await page.recover(settle);
    // Not awaited, so the caller gets the settled reply without waiting for the step's facts. The
    // account field is emptied once the members include that user with a status other than
    // REVOKED.
    void readStep().then(() => {
      const user_id = invitedAccount(get());
      if (get().members?.some((one) => one.user_id === user_id && one.status !== 'REVOKED')) set({ account: '' });
    });
    return reply;
  }

  // Falls back to the saved record and clears the failure, but not during a write, whose answer
  // would still arrive.
  function discard(): void {
    if (get().writing) return;
    align(null);
    set(NOTHING_FAILED);
  }

  const refresh = () => Promise.all([page.load(), readStep()]);

  return {
    ...store,
    ...page,
    recover,
    business,
    point,
    change,
    readStep,
    refresh,
    readAgain() {
      set(NOTHING_FAILED);
      return refresh();
    },
    save,
    move,
    advance,
    mayLeave,
    // Puts the unsaved changes on top of the newest record and takes over its revision, so that
    // the next save is no longer based on the older one.
    mergeEdits: () => align(get().changed),
    discard,
    upload,
    submit,
    invite,
    configureRecipient,
  };
}

export type PartnerWizard = ReturnType<typeof createPartnerWizard>;
