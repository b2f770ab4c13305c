/*
 * Holds the state and the commands of a venue page: reading the workspace and payment
 * capabilities, collecting edits, and sending them as a correction or a declaration. Edits lie in
 * the store beside the records they were begun on, and a read doesn't replace those records until
 * the edits are sent or discarded. After a send whose result stayed unknown, `recover` reads the
 * service again to find out whether the edits were saved.
 */
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import { createPointPage, IDLE, isBusy, type PointPageState } from '../point_page/point_page';
import type { PointPageProps } from '../seller_page';
import {
  CAPABILITIES,
  type Capabilities,
  type CorrectionEdits,
  capabilityDeclaration,
  correctionProposal,
  type PaymentCapabilityRecord,
  paymentCapabilityRecord,
  type VenueWorkspaceRecord,
  venueWorkspaceRecord,
} from './venue_records';

export type VenueSection = 'summary' | 'correction' | 'payment';

export type VenueState = PointPageState & {
  section: VenueSection;
  workspace: VenueWorkspaceRecord | null;
  capabilities: PaymentCapabilityRecord | null;
  /** The two kinds of unsent edits, each null until it is touched. Only one kind is sent at a time. */
  toggles: Capabilities | null;
  edits: CorrectionEdits | null;
  asBuyer: boolean;
  submitted: boolean;
};

/**
 * Tests for null, not for emptiness: an address typed and then deleted leaves `{ address: '' }`,
 * which still counts as unsaved.
 */
export const isUnsaved = ({ toggles, edits }: VenueState): boolean => toggles !== null || edits !== null;

/**
 * Unsent toggles win over the declared ones. With neither, the empty set reads as everything off.
 */
export const shownToggles = ({ toggles, capabilities }: VenueState): Capabilities =>
  toggles ?? capabilities?.current?.data ?? {};

/**
 * Touched toggles block a proposal because a successful send clears both kinds of edits, and they
 * would be lost unsent.
 */
export const mayPropose = (state: VenueState): boolean =>
  !isBusy(state) && !state.unresolved && !state.toggles && state.workspace?.can_propose === true;

export const mayDeclare = (state: VenueState): boolean =>
  !isBusy(state) && !state.unresolved && !state.edits && state.capabilities?.policy?.data?.enabled === true;

type Inputs = Pick<PointPageProps, 'api' | 'business' | 'point'> & { canPayments: boolean };

export function createVenuePage({ api, business, point, canPayments }: Inputs) {
  const store = createScreenStore<VenueState>({
    ...IDLE,
    section: 'summary',
    workspace: null,
    capabilities: null,
    toggles: null,
    edits: null,
    asBuyer: false,
    submitted: false,
  });
  const { get, set } = store;
  /** As it was right before the last correction was sent, if that could be read. */
  let workspaceBefore: VenueWorkspaceRecord | undefined;

  // Gives the records back without touching the store, so it also serves to look at the service
  // while edits are open. If either request fails, the whole read fails.
  async function read() {
    const [workspace, capabilities] = await Promise.all([
      api.venueWorkspace(business.id, point.id).then((reply) => venueWorkspaceRecord.parse(reply)),
      canPayments
        ? api.venueCapabilities(business.id, point.id).then((reply) => paymentCapabilityRecord.parse(reply))
        : null,
    ]);
    // Both ids must match the point the page was made for, or its edits would be sent against
    // another venue's revisions.
    if (workspace.venue.id !== point.market_id || workspace.point.id !== point.id) {
      throw new Error('VENUE_WORKSPACE_SCOPE_CHANGED');
    }
    const declared = capabilities?.current;
    const isForeign =
      declared &&
      (declared.business_id !== business.id ||
        declared.trading_point_id !== point.id ||
        declared.venue_id !== point.market_id);
    if (isForeign) throw new Error('PAYMENT_CAPABILITY_VENUE_SCOPE_MISMATCH');
    return { workspace, capabilities };
  }

  /** An edit is sent against the revisions that were on screen when it began. */
  function show(records: Pick<VenueState, 'workspace' | 'capabilities'>): void {
    // Both records are replaced together or not at all. An empty pair after a failed read is held
    // back too, so the form doesn't vanish under someone typing.
    if (!isUnsaved(get())) set(records);
  }

  const page = createPointPage(api, store, {
    read,
    onRead: show,
    onReadFailed: () => show({ workspace: null, capabilities: null }),
    holdsReads: () => isUnsaved(get()),
    onSettled: () => set({ submitted: true }),
  });

  const send = (write: () => Promise<unknown>) =>
    page.command(async () => {
      await write();
      // Clearing comes before the read, since `show` ignores records while edits are there. If
      // `write` throws, this line isn't reached and the edits stay.
      set({ toggles: null, edits: null, submitted: true });
      void page.load();
    });

  /** What a lost save holds is no longer unsaved. Sent again, a correction is there twice, and a declaration refused. */
  async function dropSavedEdits(): Promise<void> {
    const before = get();
    const now = await read().catch(() => null);
    const { toggles, edits } = get();
    // Each edit makes a new object, so a changed reference means that something was typed during
    // the read. Clearing then would lose it.
    if (!now || toggles !== before.toggles || edits !== before.edits) return;
    const declared = now.capabilities?.current;
    // A first declaration counts as newer too: undefined before, 1 now.
    const isNewer = declared?.current_revision !== before.capabilities?.current?.current_revision;
    // Null, missing and false all count as off. Toggles `{ external_pos: true }` match a
    // declaration with `external_pos` true and the other two false.
    const isDeclared =
      toggles && isNewer && CAPABILITIES.every((name) => Boolean(declared?.data[name]) === Boolean(toggles[name]));
    const known = workspaceBefore?.corrections.map(({ id }) => id);
    // With ids ['a'] before and ['a', 'b'] now, 'b' is new and the correction counts as saved. If
    // the earlier read failed, `known` is undefined, the comparison with false doesn't hold, and
    // the edits stay.
    const isProposed = edits && now.workspace.corrections.some(({ id }) => known?.includes(id) === false);
    if (isDeclared || isProposed) set({ ...now, toggles: null, edits: null, submitted: true });
  }

  async function recover<Reply>(settle: () => Promise<Reply>): Promise<Reply> {
    const reply = await page.recover(settle);
    if (isUnsaved(get())) await dropSavedEdits();
    return reply;
  }

  function edit(change: Partial<VenueState>): void {
    // Typing stops while a write runs or is unresolved, so the edits remain those that were sent.
    // A read doesn't stop it.
    if (!get().writing && !get().unresolved) set(change);
  }

  // `recover` has to follow the spread of `page`, whose own `recover` it replaces.
  return {
    ...store,
    ...page,
    recover,
    /** What buyers don't see leaves their view: the page would be empty. */
    openSection: (section: VenueSection) =>
      set({ section, asBuyer: section === 'summary' && get().asBuyer, failure: null }),
    correct: (typed: CorrectionEdits) => edit({ edits: { ...get().edits, ...typed } }),
    // The first touch copies the declared values. With cash declared, switching on `external_pos`
    // gives both; without the copy, cash would be sent as false.
    toggle: (switched: Capabilities) => edit({ toggles: { ...shownToggles(get()), ...switched } }),
    async discard(): Promise<void> {
      if (get().writing) return;
      // The edits go first, otherwise the records read next would be held back.
      set({ toggles: null, edits: null });
      await page.readAgain();
    },
    async submitCorrection(): Promise<void> {
      const { workspace, edits } = get();
      if (!workspace || !mayPropose(get())) return;
      const proposal = correctionProposal(workspace, edits ?? {});
      // A string is the code of a refusal: nothing is sent and the edits stay.
      if (typeof proposal === 'string') return page.refuse(proposal);
      await send(async () => {
        // The proposal above already has the revisions that were on screen, so this read doesn't
        // alter them. Its failure doesn't stop the sending.
        workspaceBefore = (await read().catch(() => null))?.workspace;
        return api.proposeVenueCorrection(business.id, point.id, proposal);
      });
    },
    async declareCapabilities(): Promise<void> {
      const { capabilities } = get();
      // Without the right to payments the capabilities are null, and nothing is sent.
      if (!capabilities || !mayDeclare(get())) return;
      const declaration = capabilityDeclaration(capabilities, shownToggles(get()));
      await send(() => api.declareVenueCapabilities(business.id, point.id, declaration));
    },
    async mayLeave(): Promise<boolean> {
      const isHeld = get().writing || isUnsaved(get());
      if (isHeld) page.refuse('SELLER_UNSAVED_LISTING');
      return !isHeld;
    },
  };
}

export type VenuePage = ReturnType<typeof createVenuePage>;
