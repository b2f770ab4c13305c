/*
 * Names the buyer's store in two shapes: with its owner, and with the page engine's methods added.
 */
import type { ScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoOwner } from '../../runtime/owner';
import type { PageEngine } from '../engine/page_engine';
import type { BuyerState } from './buyer_state';

export type BuyerStore = ScreenStore<BuyerState> & { owner: KelvoOwner };

/** The store with its `refresh` and `run`. */
export type Workspace = BuyerStore & PageEngine;
