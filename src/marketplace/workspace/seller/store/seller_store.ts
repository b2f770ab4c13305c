/*
 * Builds the seller workspace: a screen store joined with a page engine that reads through
 * `readSeller`, plus the moves between tabs, businesses and points. Moves made by the person pass
 * through `guarded`, which lets a page with unsaved edits refuse; `choose` and `deny` act at once.
 * A change of state that alters `sellerView` makes another view, and what was read counts only for
 * its own view. The guard, the editor's closer and the last person live in variables beside the
 * state, shared by these methods.
 */
import { createScreenStore } from '../../../../toolkit/screen/screen_store';
import type { Business, TradingPoint } from '../../../business/business_records';
import type { LeaveGuard } from '../../../business/seller_page';
import type { KelvoOwner } from '../../../runtime/owner';
import type { KelvoSessionState } from '../../../runtime/pages/session';
import { AT_REST, createPageEngine, type PageEngine } from '../../engine/page_engine';
import { readSeller, type SellerStore } from './seller_read';
import {
  emptied,
  initialSellerState,
  type SellerRead,
  type SellerStart,
  type SellerState,
  type SellerTab,
  sellerView,
} from './seller_state';

/**
 * Cleared together, so that no point, portion or draft outlives the business it belongs to.
 */
const NOTHING_CHOSEN = { business: null, point: null, portionID: null, draft: {}, unavailableFor: null };

/** What is left of the workspace when its sign-in has ended. */
const forNextSignIn = ({ tab }: SellerState): Partial<SellerState> => ({
  ...AT_REST,
  ...NOTHING_CHOSEN,
  memberships: null,
  tab: tab === 'portion' ? 'portions' : tab,
});

export function createSellerWorkspace(owner: KelvoOwner, hasBusinessLook: boolean, start: SellerStart) {
  // `start` is spread in as well, because `readPoints` takes `initialPointId` from the store
  // itself and not from the state.
  const store: SellerStore = { ...createScreenStore(initialSellerState(start)), ...start, owner, hasBusinessLook };
  const { get, set } = store;
  const engine: PageEngine = createPageEngine<SellerRead>({
    ...store,
    context: 'SELLER',
    // `workspace` is declared further down, so it may be touched only when this is called, not
    // while the engine is being created.
    react: () => workspace.react(),
    view: () => sellerView(get()),
    read: (reading) => readSeller(store, reading),
    // With the host's business chosen again, the reason would go, and the page stay empty.
    onDenied: () => set({ ...NOTHING_CHOSEN, initialBusinessId: null }),
    keepsRefusal: (read) => get().tab === 'portion' && !read.open,
  });
  let leaveGuard: LeaveGuard | null = null;
  let closeEditor: (() => unknown) | null = null;
  // Kept through a sign-out, so that the same person finds the form for a new business as it was.
  let person: string | null = null;

  async function guarded(leave: () => void): Promise<void> {
    // Taken before the guard is asked: its answer may come late, and `leave` must not run if
    // ownership was lost meanwhile. Without a guard it runs at once.
    const isOwned = engine.ownership();
    if (!leaveGuard || ((await leaveGuard()) && isOwned())) leave();
  }

  /** Whatever was read, or is being read, belongs to the choice before. */
  function choose(choice: Partial<SellerState>): void {
    engine.dropReads();
    const before = engine.view();
    // Opening a portion empties the draft, unless `choice` brings one of its own, which is spread
    // later and wins.
    set({ ...(choice.portionID && { draft: {} }), ...choice, projection: null, unavailableFor: null });
    // Choosing the same point again leaves the view as it was, yet its projection has just been
    // dropped, so the read is asked for here.
    if (engine.view() === before) void engine.refresh();
  }

  function follow(session?: KelvoSessionState): void {
    const { actor, generation } = get().session;
    // Clears before the engine takes the new session. A new generation of the same actor is
    // enough; at the start there is no actor and nothing to clear.
    if (actor !== null && (session?.actor !== actor || session.generation !== generation)) set(forNextSignIn(get()));
    if (session?.actor && session.actor !== person) {
      if (person) set({ newBusiness: emptied(get().newBusiness) });
      person = session.actor;
    }
    engine.follow(session);
  }

  // `follow` and `choose` come after the spreads, so that this `follow` replaces the engine's.
  const workspace = {
    ...store,
    ...engine,
    follow,
    choose,
    registerLeaveGuard(guard: LeaveGuard | null): void {
      leaveGuard = guard;
    },
    registerEditor(close: (() => unknown) | null): void {
      closeEditor = close;
    },
    sellerTab: (tab: SellerTab) =>
      guarded(() => {
        // The editor can be open on this very tab, where setting the tab alone would change
        // nothing.
        if (tab === 'seller') closeEditor?.();
        set({ tab });
      }),
    chooseBusiness: (business: Business) => guarded(() => choose({ ...NOTHING_CHOSEN, business, tab: 'seller' })),
    choosePoint: (point: TradingPoint) => guarded(() => choose({ point })),
    leave: guarded,
    back: (close: () => void) =>
      guarded(() => {
        const { tab, business } = get();
        // One step at a time: an open editor uses up the press, and `close` is called only from
        // 'seller' with no editor open.
        if (closeEditor) {
          closeEditor();
          if (tab === 'offerForm') set({ tab: 'seller' });
        } else if (tab === 'seller') close();
        else set({ tab: tab === 'portion' && business ? 'portions' : 'seller' });
      }),
    deny(): void {
      engine.dropReads();
      set({ ...NOTHING_CHOSEN, projection: null, tab: 'seller', initialBusinessId: null });
      // After the reactions, whose read begins by clearing the last failure.
      workspace.react();
      set({ failure: 'BUSINESS_PERMISSION_DENIED' });
    },
  };
  return workspace;
}

export type SellerWorkspaceStore = ReturnType<typeof createSellerWorkspace>;
