/*
 * Puts the seller's workspace together: it creates the store, provides it through the context and
 * draws the frame, the navigation, the tools and the page of the current tab. `SellerWorkspace`
 * owns the store, `Page` reads state from it and passes presses back to it as calls. Leaving
 * always runs through the store's `back` or `leave` with the host's `onBack`, which lets the store
 * hold the person while changes are unsaved. `Page` has to be drawn below the provider, because
 * its hooks look for the store there.
 */
import { type ComponentType, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { AppLanguage } from '../../../localisation/languages';
import { onBackButton } from '../../../platform/back_button';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import type { CommerceMapProps } from '../../discovery/map/commerce_map_props';
import type { KelvoOwner } from '../../runtime/owner';
import type { KelvoSessionState } from '../../runtime/pages/session';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { BusinessNav } from '../../ui_kit/looks/business/business_nav';
import { BusinessFrame } from '../../ui_kit/looks/business_page/business_frame';
import { WorkspaceFrame } from '../engine/workspace_frame';
import { useWorkspaceSession } from '../engine/workspace_session';
import { useSellerPortionEntry } from './portion/portion_entry';
import { openPortion } from './portion/portion_flows';
import { portionIdentity, portionTrouble } from './portion/portion_state';
import { isHeld, SellerContext, useSeller, useSellerState } from './seller_context';
import { sellerSummary, sellerTitle } from './seller_heading';
import { SellerPage } from './seller_pages';
import { gatesOf, openEditor, pageIdentity, type SellerStart } from './store/seller_state';
import { createSellerWorkspace } from './store/seller_store';
import { FirstStepPanel } from './tools/first_step_panel';
import { Invitations } from './tools/invitations';
import { NewBusinessForm } from './tools/new_business_form';
import { SellerTools } from './tools/seller_tools';
import { SellerOfferInbox, WorkOffers } from './tools/work_offers';

type Host = {
  /** Leaves the workspace. */
  onBack: () => void;
  /** Draws the venue's map. */
  MapComponent?: ComponentType<CommerceMapProps>;
  /** A part of the host that watches the chosen business. */
  SellerSync?: ComponentType<{
    business: string;
    session: KelvoSessionState;
    refresh: () => unknown;
    /**
     * Called by the host's part when the business may no longer be shown; it runs the store's
     * `deny`.
     */
    denied: () => void;
  }>;
};

function SellerNav({ onBack }: Host) {
  const { workspace } = useSeller();
  const { fulfillment, offers } = useSellerState(gatesOf);
  const leave = () => workspace.leave(onBack);
  const { tab, hasBusiness, disabled } = useSellerState((state) => ({
    tab: state.tab,
    hasBusiness: state.business !== null,
    disabled: isHeld(state),
  }));
  // The bar belongs to the two main tabs; on the others only Back leads out.
  if (tab !== 'seller' && tab !== 'portions') return null;
  // Of the ids that the bar reports, only `inbox` as a selection and `products` as a route stay
  // within the workspace; any other one asks to leave it.
  return (
    <BusinessNav
      selected={tab === 'seller' ? 'products' : 'inbox'}
      withoutScanner
      ordersEnabled={fulfillment}
      toolsEnabled={hasBusiness}
      productsEnabled={offers}
      disabled={disabled}
      onSelect={(id) => (id === 'inbox' ? workspace.sellerTab('portions') : leave())}
      onRoute={(id) => (id === 'products' ? workspace.sellerTab('seller') : leave())}
    />
  );
}

function Page({ onBack, MapComponent, SellerSync }: Host) {
  const { workspace, language, t } = useSeller();
  const { hasBusinessLook } = workspace;
  const session = useWorkspaceSession(workspace);
  // An entry that names a portion opens it; the last callback falls back to the list of orders and
  // clears the chosen portion.
  useSellerPortionEntry(
    workspace.initialSellerPortionEntry,
    session.actor,
    session.generation,
    ({ portionId }) => openPortion(workspace, portionId),
    () => workspace.set({ tab: 'portions', portionID: null }),
  );
  // The named values are used here, the rest go to the `BusinessFrame` as `managed`. The title is
  // part of `pageKey`, so a portion that turns from READY to HANDED_OVER gives a new key even on
  // the same page. Options are off while an editor is open. A failure that the portion's own
  // trouble already explains is not passed on, or it would be told twice.
  const { tab, businessId, title, pageKey, ...managed } = useSellerState((state) => {
    const title = sellerTitle(state, hasBusinessLook, language, t);
    return {
      tab: state.tab,
      businessId: state.business?.id,
      title,
      pageKey: hasBusinessLook ? JSON.stringify([pageIdentity(state), title]) : undefined,
      summary: sellerSummary(state),
      optionsEnabled: openEditor(state) === null,
      actionIdentity: JSON.stringify([portionIdentity(state), state.draft, state.stale, state.pending]),
      readBlocked: state.cameraRequest !== null,
      error: portionTrouble(state, hasBusinessLook, language).explainsFailure ? null : state.failure,
    };
  });
  const back = () => void workspace.back(onBack);
  // The listener is registered once, on mounting, while the effect event makes it call the `back`
  // of the latest render, with the current `onBack`.
  const systemBack = useEffectEvent(back);
  useEffect(
    () =>
      onBackButton(() => {
        // True marks the press as handled, so the system does not also act on it while the store
        // decides whether to leave.
        systemBack();
        return true;
      }),
    [],
  );
  return (
    <WorkspaceFrame
      workspace={workspace}
      language={language}
      t={t}
      title={title}
      pageKey={pageKey}
      back={back}
      footer={<SellerNav onBack={onBack} />}
      draw={(frame) => <BusinessFrame {...frame} {...managed} />}
    >
      <SellerOfferInbox />
      {SellerSync && businessId && (
        <SellerSync business={businessId} session={session} refresh={workspace.refresh} denied={workspace.deny} />
      )}
      <SellerTools />
      <Invitations />
      {tab === 'businessForm' && <NewBusinessForm />}
      {tab === 'workOffers' && <WorkOffers />}
      <FirstStepPanel />
      <SellerPage MapComponent={MapComponent} />
    </WorkspaceFrame>
  );
}

type Props = Host & SellerStart & { owner: KelvoOwner; language: AppLanguage; t: Translate };

export function SellerWorkspace({ owner, language, t, onBack, MapComponent, SellerSync, ...start }: Props) {
  const hasBusinessLook = useBusinessVisual() !== null;
  // The initialiser runs once per mount, so a later change of owner, look or start values does not
  // build another store; a host that needs one has to mount the workspace anew.
  const [workspace] = useState(() => createSellerWorkspace(owner, hasBusinessLook, start));
  // Keeps the same object between renders, otherwise each render here would also redraw every
  // reader of the context.
  const seller = useMemo(() => ({ workspace, language, t }), [workspace, language, t]);
  return (
    <SellerContext value={seller}>
      <Page onBack={onBack} MapComponent={MapComponent} SellerSync={SellerSync} />
    </SellerContext>
  );
}
