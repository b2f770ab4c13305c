/*
 * Holds the state of a business's staff page and the actions that invite, change or revoke a
 * membership. One screen store is shared by the general point page, which runs loads, commands and
 * consults, and by the functions here, which decide what may be sent and what the form keeps. A
 * write that succeeds clears the form and reloads the list. When its answer is lost, further
 * writes are barred until notePending finds that none is held; it then reloads and closes the form
 * if the list shows what was sent.
 */
import { createContext } from 'react';
import { z } from 'zod';
import { fieldsOf, textOrNull } from '../../../toolkit/lenient_values';
import { useScreen, useScreenValue } from '../../../toolkit/screen/screen_context';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import { profileReferenceActor } from '../../onboarding/roles/profile_reference';
import { type KelvoAPI, mayHoldWrite } from '../../runtime/api/kelvo_api';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { pressFailure } from '../../ui_kit/format/error_code';
import { rows } from '../../ui_kit/format/reads';
import { maybeText } from '../../ui_kit/format/wire_values';
import {
  type Business,
  type BusinessMembership,
  membershipRecord,
  pointRecord,
  type TradingPoint,
} from '../business_records';
import { createPointPage, IDLE, isBusy, NOTHING_FAILED, type PointPageState } from '../point_page/point_page';
import { holdsSent } from '../sent_facts';
import {
  boundsAreReady,
  editorOf,
  type Grant,
  type GrantEdit,
  type GrantEditor,
  grantOf,
  NEW_INVITATION,
} from './grant_editor';

/**
 * Both the limit asked for and the most that optionsOf accepts in one reply.
 */
const PAGE_SIZE = 20;

const historyEntry = z.object({ revision: z.number(), status: z.string(), reason: maybeText });
type MembershipHistoryEntry = z.infer<typeof historyEntry>;
const namedOption = z.object({ id: z.string(), name: maybeText });
type Option = z.infer<typeof namedOption>;

export type StaffState = PointPageState & {
  /** Null until they have been read. */
  members: BusinessMembership[] | null;
  points: TradingPoint[];
  /** Null for a new invitation. */
  open: BusinessMembership | null;
  history: MembershipHistoryEntry[];
  editor: GrantEditor;
  /**
   * Set by an edit and cleared with the form. While true it stops another member from being
   * selected and a failed read from emptying the page.
   */
  unsaved: boolean;
  facilities: { options: Option[]; next: string | null };
  markets: { options: Option[]; next: number | null };
};

/**
 * Applied as a patch over the state, so members, points and unresolved survive it. Discarding the
 * form therefore does not lift the bar on writing.
 */
const EMPTY_EDITOR = {
  open: null,
  history: [],
  editor: NEW_INVITATION,
  unsaved: false,
  facilities: { options: [], next: null },
  markets: { options: [], next: null },
  failure: null,
} satisfies Partial<StaffState>;

/**
 * Members return to null rather than to an empty list, so a failed read does not look like a
 * business without staff.
 */
const NOBODY = { members: null, points: [] } satisfies Partial<StaffState>;

export const mayWrite = (state: StaffState): boolean =>
  !isBusy(state) && !state.unresolved && state.editor.reason.trim() !== '';

/**
 * A revocation needs mayWrite alone. A save also needs ready bounds, at least one permission and,
 * for an invitation, a reference that yields a profile; an open member is already identified.
 */
export const maySave = (state: StaffState): boolean =>
  mayWrite(state) &&
  boundsAreReady(state.editor) &&
  state.editor.permissions.length > 0 &&
  (state.open !== null || profileReferenceActor(state.editor.reference) !== null);

/**
 * Throws the caller's code for a reply that is no array or is too long: 20 items pass, 21 do not.
 * One malformed item fails the whole reply.
 */
function optionsOf(items: unknown, refusal: string): Option[] {
  if (!Array.isArray(items) || items.length > PAGE_SIZE) throw new Error(refusal);
  return namedOption.array().parse(items);
}

/** `onUnsettled` tells the host, whose frame offers the ways out of a write with an unknown result. */
export function createStaffPage(api: KelvoAPI, business: Business, onUnsettled: () => unknown) {
  const store = createScreenStore<StaffState>({ ...IDLE, ...EMPTY_EDITOR, ...NOBODY });
  const { get, set } = store;
  /** What the last write was to leave, and the form that it came from. */
  let sent: { editor: GrantEditor; grant: Grant } | null = null;

  const page = createPointPage(api, store, {
    async read() {
      const [members, points] = await Promise.all([api.businessMembers(business.id), api.points(business.id)]);
      return {
        members: membershipRecord.array().parse(rows(members)),
        points: pointRecord.array().parse(rows(points)),
      };
    },
    onRead: set,
    // The person may have begun to type while it ran.
    onReadFailed: () => get().unsaved || set({ ...EMPTY_EDITOR, ...NOBODY, failure: get().failure }),
  });

  /** A save whose answer was lost leaves its edits in the form, where a second press could only be refused. */
  function closeIfSaved(): void {
    const { open, editor, members } = get();
    const invitee = profileReferenceActor(editor.reference);
    // For an open member the revision must have moved: if 4 was opened and the list still says 4,
    // the write has not landed. An invitation has no earlier revision, so it is found by user id,
    // passing over revoked memberships.
    const now = open
      ? members?.find(({ id, current_revision }) => id === open.id && current_revision !== open.current_revision)
      : members?.find(({ user_id, status }) => user_id && user_id === invitee && status !== 'REVOKED');
    // Editors are compared by identity, so anything typed since the send keeps the form open. Both
    // grants pass through editorOf to be compared in the same shape.
    if (now && editor === sent?.editor && holdsSent(editorOf(now), editorOf(sent.grant))) set(EMPTY_EDITOR);
  }

  async function notePending(): Promise<void> {
    const wasUnresolved = get().unresolved;
    const unresolved = await mayHoldWrite(api);
    // A write may have begun during the wait above, and the answer would then describe the moment
    // before it.
    if (get().writing) return;
    const isSettled = wasUnresolved && !unresolved;
    set({ unresolved, ...(isSettled && NOTHING_FAILED) });
    if (!isSettled) return;
    // Whoever has closed the wait looks here for what became of it.
    await page.load();
    // Has to follow the load, because it looks for the new revision in the list just read.
    closeIfSaved();
  }

  // The form is cleared only after send resolves. If it throws, the lines after it are skipped and
  // the edits stay for another try.
  async function write(send: () => Promise<unknown>): Promise<void> {
    await page.command(async () => {
      await send();
      // All of it: else the next person invited would inherit this one's rights.
      set(EMPTY_EDITOR);
      // Not awaited, so the command ends without the list, and a failed reload cannot make a
      // finished write look failed.
      void page.load();
    });
    if (get().unresolved) onUnsettled();
  }

  async function select(open: BusinessMembership): Promise<void> {
    if (get().writing || get().unsaved) return;
    set({ ...EMPTY_EDITOR, open, editor: editorOf(open) });
    try {
      const history = historyEntry.array().parse(rows(await api.memberHistory(business.id, open.id)));
      // Another member may have been opened while this was loading; a late history, or its
      // failure, is then dropped.
      if (get().open === open) set({ history });
    } catch (failure) {
      if (get().open === open) page.refuse(pressFailure(api, failure));
    }
  }

  async function save(): Promise<void> {
    const { editor, open } = get();
    if (!maySave(get())) return;
    await write(async () => {
      // Built inside the command, so a grant that breaks a rule becomes the failure of this press
      // and nothing is sent.
      const grant = grantOf(editor, open);
      // Recorded before the request goes out, since closeIfSaved needs it precisely when no answer
      // comes back.
      sent = { editor, grant };
      const body = { ...grant, reason: editor.reason };
      return open
        ? api.updateMember(business.id, open.id, { ...body, expected_revision: open.current_revision })
        : api.inviteMember(business.id, { ...body, user_id: profileReferenceActor(editor.reference) });
    });
  }

  /** What confirms it, for as long as the page stays as it is now. */
  function revocation(): () => Promise<void> {
    // The member, the form and the present stay on the page are captured when the question is
    // asked. The returned function checks them again and quietly does nothing if the member or the
    // stay has changed.
    const { open, editor } = get();
    const isSamePage = page.untilNext();
    return async () => {
      if (!open || get().open !== open || !isSamePage() || !mayWrite(get())) return;
      // Revoking leaves the grant as it was, so the member's own grant is what a later read is
      // compared with.
      sent = { editor, grant: open };
      const body = { reason: editor.reason, expected_revision: open.current_revision };
      await write(() => api.revokeMember(business.id, open.id, body));
    };
  }

  // Not a plain query: with unsaved edits it also raises a refusal, so call it only when someone
  // tries to leave. During a write it returns false without one.
  function mayLeave(): boolean {
    const { writing, unsaved } = get();
    if (unsaved && !writing) page.refuse('SELLER_UNSAVED_LISTING');
    return !writing && !unsaved;
  }

  return {
    ...store,
    ...page,
    notePending,
    select,
    save,
    revocation,
    mayLeave,
    // Makes a new editor object for each change, which closeIfSaved relies on to notice typing
    // after a send.
    edit: (change: GrantEdit) => set({ editor: { ...get().editor, ...change }, unsaved: true }),
    discard: () => set(EMPTY_EDITOR),
    beginInvitation: () => mayLeave() && set(EMPTY_EDITOR),
    readFacilities: (after?: string) =>
      page.consult(async () => {
        const query = { limit: PAGE_SIZE, ...(after && { after }) };
        const { items, next_after } = fieldsOf(await api.grantFacilities(business.id, query));
        const options = optionsOf(items, 'MEMBERSHIP_FACILITY_SCOPE_DENIED');
        return { facilities: { options, next: textOrNull(next_after) } };
      }, set),
    readMarkets: (offset: number) =>
      page.consult(async () => {
        const { country_code, city_id } = business;
        const reply = await api.markets({ country_code, city_id, limit: PAGE_SIZE, offset });
        const options = optionsOf(rows(reply), 'MEMBERSHIP_MARKET_SCOPE_DENIED');
        // A bare array cannot say whether more follows, so a full page is taken as a yes. From
        // offset 40, 20 options give 60 as the next offset and 19 give null; a last page that is
        // exactly full costs one more read.
        const hasMore = Array.isArray(reply) ? options.length === PAGE_SIZE : fieldsOf(reply).has_more === true;
        return { markets: { options, next: hasMore ? offset + PAGE_SIZE : null } };
      }, set),
  };
}

export const StaffContext = createContext<{ page: ReturnType<typeof createStaffPage>; t: Translate } | null>(null);
export const useStaff = () => useScreen(StaffContext);
export const useStaffState = <Value>(select: (state: StaffState) => Value): Value =>
  useScreenValue(useStaff().page, select);
