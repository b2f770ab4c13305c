/*
 * Joins the buyer's state, its owner and the page engine into one workspace.
 */
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoOwner } from '../../runtime/owner';
import { createPageEngine } from '../engine/page_engine';
import { readTab } from './buyer_read';
import { type BuyerRead, initialBuyerState, viewOf } from './buyer_state';
import type { Workspace } from './buyer_store';
import { showSettled } from './settled_write';

/** One for each sign-in: nothing of another person is ever in it. */
export function createWorkspace(owner: KelvoOwner): Workspace {
  const store = { ...createScreenStore(initialBuyerState()), owner };
  const engine = createPageEngine<BuyerRead>({
    ...store,
    context: 'BUYER',
    // This callback and the read below name workspace before it exists. They work because they
    // look it up when called, so the engine must not call them while it is being created.
    react: () => workspace.react(),
    view: () => viewOf(store.get()),
    read: (reading) => readTab(workspace, reading),
    // Clearing the selected source leaves the offer page and its button empty.
    onDenied: () => store.set({ selected: null }),
    onSettled: (write) => showSettled(store, write),
  });
  const workspace: Workspace = { ...store, ...engine };
  return workspace;
}
