/*
 * Joins the workspace's store to the basket tab: it selects the state the tab needs, adds the
 * actions that change it, and passes both on as one BasketTab. The page and the button each build
 * their own tab, so what the page reports, such as continueReady, reaches the button through the
 * store.
 */
import { useCallback } from 'react';
import { orderCopy } from '../../buyer/checkout/order_copy';
import { Notice } from '../../ui_kit/controls/notice';
import { isBusy, projectionOf, readOf } from '../store/buyer_state';
import { openOrder, rootBack } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import type { BasketTab } from './basket_tab';
import { BasketFooter, BasketView } from './basket_view';

function useBasketTab(): BasketTab {
  const { workspace, language, t, openBuyerProfile } = useWorkspace();
  const { get, set } = workspace;
  // A read-only order goes before a confirmed one, and a failure counts for the tab only while the
  // checkout is open.
  const state = useBuyerState((state) => ({
    actor: state.session.actor,
    generation: state.session.generation,
    active: state.session.active,
    basket: readOf(state).basket ?? null,
    profile: readOf(state).personProfile,
    order: state.readOnlyOrder ?? readOf(state).confirmedOrder ?? null,
    country: state.country_code,
    city: state.city_id,
    busy: isBusy(state),
    unsettled: state.pending || state.stale,
    choices: state.choices,
    checkout: state.checkout,
    continueReady: state.continueReady,
    wasAdded: state.addedNotice,
    hasFailed: state.checkout && state.failure !== null,
  }));
  // The scope is stored with the flag, so that the button can tell readiness for this basket from
  // readiness for an earlier one.
  const onContinueReady = useCallback(
    (scope: string, ready: boolean) => set({ continueReady: { scope, ready } }),
    [set],
  );
  return {
    ...state,
    api: workspace.owner.api,
    language,
    t,
    run: workspace.run,
    forgetFailure: () => set({ failure: null }),
    // Reads the choices at the moment of the call, not those of the last drawing, so two updates
    // in a row build on each other.
    setChoices: (update) => set({ choices: update(get().choices) }),
    openCheckout: () => set({ checkout: true, addedNotice: false, failure: null }),
    leaveCheckout: () => set({ checkout: false, failure: null }),
    onContinueReady,
    openOrder: (id) => openOrder(workspace, id),
    onProfile: openBuyerProfile,
    onShopping: () => rootBack(workspace),
  };
}

/** A basket that hasn't been read isn't called empty. */
export function BasketPage() {
  const tab = useBasketTab();
  // Without a projection the notice says that a read is running, or else that the details are
  // still awaited.
  const isRead = useBuyerState((state) => projectionOf(state) !== null);
  if (isRead) return <BasketView tab={tab} />;
  return <Notice text={orderCopy(tab.language, tab.busy ? 'refreshing' : 'detailsWaiting')} />;
}

export const BasketButton = () => <BasketFooter tab={useBasketTab()} />;
