/*
 * Keeps the state of a business's profile proposals and sends the writes that change them. Replies
 * are parsed and checked against the business id before they enter the state. createDraftPage runs
 * the reads and commands, while this code supplies the list, the form's contents and the bodies of
 * the writes. Those bodies take their revisions from the state, so what was read last decides what
 * a write claims to be based on.
 */
import { z } from 'zod';
import { failureStatus } from '../../../core_api/api_failure';
import { uuidv4 } from '../../../core_api/core_client';
import { maybeText } from '../../ui_kit/format/wire_values';
import { DRAFT_FAMILIES, draftRecord, PAGE_SIZE, readPage, WRONG_BINDING } from '../drafts/draft_families';
import { AT_START, createDraftPage, type DraftScope, type DraftState, NOTHING_OPEN } from '../drafts/draft_page';

const profileFacts = z.object({ name: maybeText, description: maybeText });
export type ProfileFacts = z.infer<typeof profileFacts>;

/**
 * A business without current_revision still parses. Every opened draft then counts as stale, since
 * its base_business_revision is a number and differs from undefined.
 */
const businessProfile = profileFacts.extend({ id: z.string(), current_revision: z.number().optional() });

/**
 * The proposed facts lie directly in data; the facts they started from lie beside them in
 * base_profile, which may be missing.
 */
const profileDraftRecord = draftRecord.extend({
  data: profileFacts.extend({
    base_profile: profileFacts.nullish(),
    base_business_revision: z.number(),
    assisted_by: z.object({ actor_id: maybeText }).nullish(),
  }),
});
export type ProfileDraft = z.infer<typeof profileDraftRecord>;

export type ProfileState = DraftState<ProfileDraft> & {
  /** The business as it was last read. */
  profile: z.infer<typeof businessProfile>;
  /** Null until they have been read. */
  drafts: ProfileDraft[] | null;
  /**
   * The form's text, kept apart from record.data and profile so that the saved and the current
   * facts stay available for comparison.
   */
  name: string;
  description: string;
};

/**
 * Missing text becomes '', so the fields hold strings: { name: 'Bakery', description: null } gives
 * 'Bakery' and ''. Called with {} it clears the form.
 */
const formOf = ({ name, description }: ProfileFacts) => ({ name: name ?? '', description: description ?? '' });

/** The business has changed since the opened draft was prepared. */
export const isStale = ({ record, profile }: ProfileState): boolean =>
  record !== null && record.data.base_business_revision !== profile.current_revision;

export function createProfilePage(scope: DraftScope, onApplied: () => unknown) {
  const { api, business } = scope;

  async function readProfile() {
    const profile = businessProfile.parse(await api.business(business.id));
    if (profile.id !== business.id) throw new Error(WRONG_BINDING);
    return profile;
  }

  // The profile is read together with the list, so staleness is judged against a fresh revision.
  // If either read fails, Promise.all rejects and neither result is used.
  async function list({ cursor }: ProfileState): Promise<Partial<ProfileState>> {
    const [reply, profile] = await Promise.all([
      api.profileDrafts(business.id, { limit: PAGE_SIZE, after: cursor ?? undefined }),
      readProfile(),
    ]);
    const listed = readPage(profileDraftRecord, reply);
    // The page itself is checked as well as its items, so an empty list for another business is
    // refused too. One foreign item rejects the whole page.
    const isOwn = [listed, ...listed.items].every(({ business_id }) => business_id === business.id);
    if (!isOwn || listed.items.length > PAGE_SIZE) throw new Error(WRONG_BINDING);
    return { profile, drafts: listed.items, nextCursor: listed.next };
  }

  const page = createDraftPage<ProfileDraft, ProfileState>(scope, {
    family: DRAFT_FAMILIES.profile,
    schema: profileDraftRecord,
    initial: { ...AT_START, ...formOf({}), profile: businessProfile.parse(business), drafts: null },
    list,
    // A 403 takes away the list, the opened draft and the form. After other failures an automatic
    // read changes nothing here, while a requested one sets just the list back to unread.
    emptied(error, isAutomatic) {
      if (failureStatus(error) === 403) return { ...NOTHING_OPEN, ...formOf({}), drafts: null };
      return isAutomatic ? {} : { drafts: null };
    },
    present: ({ data }) => formOf(data),
    // Saving and withdrawing also end up here, but just a record in state APPLIED has changed the
    // business.
    onWritten: ({ state }) => state === 'APPLIED' && onApplied(),
  });
  const { get } = page;

  // Read at the time of the call. A proposal that was never saved gives expected_revision 0; a
  // draft at 3 for a business at 7 gives 3 and 7.
  const revisions = () => ({
    expected_revision: get().record?.current_revision ?? 0,
    expected_business_revision: get().profile.current_revision,
  });
  // The id is made here, before the server knows the draft, and it is what opens the form. It has
  // to follow the NOTHING_OPEN spread to take effect.
  const propose = () => page.show({ ...NOTHING_OPEN, ...formOf(get().profile), draftId: uuidv4() });

  return {
    ...page,
    propose,

    // Returns without reading while there is unsaved text, whatever the button allows. The profile
    // comes with the draft so that isStale compares the two as of the same read.
    async open(id: string): Promise<void> {
      if (get().dirty) return;
      await page.read(async () => {
        const [opened, profile] = await Promise.all([page.readOpened(id), readProfile()]);
        return { ...opened, profile };
      });
    },

    // ' Bakery ' is sent as 'Bakery', and a blank description as null. A blank name is not refused
    // here; the Save button does that.
    save() {
      const facts = { name: get().name.trim(), description: get().description.trim() || null };
      const body = { ...revisions(), ...facts, reason: 'BUSINESS_PROFILE_DRAFT_PREPARATION' };
      return page.command((...ids) => api.saveProfileDraft(...ids, body));
    },

    apply: () =>
      page.command((...ids) =>
        api.applyProfileDraft(...ids, { ...revisions(), reason: 'OWNER_REVIEWED_PROFILE_DRAFT' }),
      ),

    // Leaves out the business revision: giving up a draft does not depend on what the business
    // looks like now.
    withdraw() {
      const body = { expected_revision: revisions().expected_revision, reason: 'OWNER_WITHDREW_PROFILE_DRAFT' };
      return page.command((...ids) => api.withdrawProfileDraft(...ids, body));
    },

    // A saved draft goes back to its record. An unsaved one has nothing to go back to, so a new
    // proposal starts from the current profile under a new id, and the form stays open.
    discard(): void {
      const { record } = get();
      if (record) page.show(page.presented(record));
      else propose();
    },
  };
}

export type ProfilePage = ReturnType<typeof createProfilePage>;
