import { useCallback } from 'react';
import { isBusy, readOf } from '../store/buyer_state';
import { openOrder, rootBack } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import type { BasketTab } from './basket_tab';
import { BasketFooter, BasketView } from './basket_view';

function useBasketTab(): BasketTab {
  const { workspace, language, t, openBuyerProfile } = useWorkspace();
  const { get, set } = workspace;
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
  }));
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
    onFailure: (failure) => set({ failure }),
    setChoices: (update) => set({ choices: update(get().choices) }),
    openCheckout: () => set({ checkout: true, addedNotice: false }),
    onContinueReady,
    openOrder: (id) => openOrder(workspace, id),
    onProfile: openBuyerProfile,
    onShopping: () => rootBack(workspace),
  };
}

export const BasketPage = () => <BasketView tab={useBasketTab()} />;
export const BasketButton = () => <BasketFooter tab={useBasketTab()} />;
