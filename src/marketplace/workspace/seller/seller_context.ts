/*
 * Carries the seller's workspace store, language and translator down the tree, and gives
 * components hooks to read them. Components pick out slices of the store's state with a selector.
 */
import { createContext } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { useScreen, useScreenValue } from '../../../toolkit/screen/screen_context';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import type { SellerState } from './store/seller_state';
import type { SellerWorkspaceStore } from './store/seller_store';

export const SellerContext = createContext<{
  workspace: SellerWorkspaceStore;
  language: AppLanguage;
  t: Translate;
} | null>(null);

export const useSeller = () => useScreen(SellerContext);

/**
 * The store comes from the context, so this hook works only below a `SellerContext` provider.
 */
export const useSellerState = <Value>(select: (state: SellerState) => Value): Value =>
  useScreenValue(useSeller().workspace, select);

/** While it holds, the workspace's own controls are off. */
export const isHeld = (state: SellerState): boolean =>
  state.loading || state.writing || state.pending || !state.session.active;
