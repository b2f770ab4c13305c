import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useCommerceRegion } from '../../localisation/commerce_region';
import { MapBootstrapBoundary } from '../../map_packs/gate/map_bootstrap_boundary';
import { isMapPackGateEnabled } from '../../map_packs/map_readiness';
import { onBackButton } from '../../platform/back_button';
import { fieldsOf } from '../../toolkit/lenient_values';
import { kelvoMapBootstrap } from '../discovery/map/buyer_map_bootstrap';
import { useKelvoSession } from '../runtime/pages/session';
import { useProtocolChanges } from '../runtime/wake/protocol_changes';
import { Button } from '../ui_kit/controls/button';
import { Notice } from '../ui_kit/controls/notice';
import { shoppingCopy } from '../ui_kit/copy/shopping_copy';
import { Frame } from '../ui_kit/frame/frame';
import { recoveryMessage } from '../ui_kit/recovery/recovery_copy';
import { PageFooter } from './chrome/page_footer';
import { ShoppingHeader } from './chrome/shopping_header';
import { PAGES } from './pages';
import { restoreBrowsing } from './store/browsing';
import { isBusy, projectionOf, recoveryOf } from './store/buyer_state';
import { startWorkspace } from './store/create_workspace';
import { openOrder, openTab, rootBack } from './store/tabs';
import { useBuyerState, useWorkspace } from './workspace_context';

function Page() {
  const { workspace, language, t } = useWorkspace();
  const { api } = workspace.owner;
  const { actor, generation, active, error } = useBuyerState((state) => state.session);
  const { tab, restored, ...frame } = useBuyerState((state) => ({
    tab: state.tab,
    restored: state.restored,
    busy: isBusy(state),
    pending: state.pending,
    error: state.failure,
    recovery: recoveryOf(state),
    lastReadAt: projectionOf(state)?.lastReadAt,
    pageKey: JSON.stringify([
      state.tab,
      state.choosingCity,
      state.selected?.id,
      state.shopping?.venue,
      state.checkout,
      state.orderID,
      state.historyFilter,
      state.offset,
    ]),
  }));
  const { Content, Buttons } = PAGES[tab];
  const isReady = actor !== null && restored;

  function settled(result: unknown): void {
    const { id, portions } = fieldsOf(result);
    if (typeof id === 'string' && portions) openOrder(workspace, id);
  }

  return (
    <Frame
      {...frame}
      t={t}
      title="ORVA Kelvo"
      shoppingLanguage={language}
      inactive={!error && !(active && isReady)}
      readIdentity={JSON.stringify([actor, generation])}
      header={<ShoppingHeader />}
      footer={<PageFooter>{isReady && Buttons && <Buttons />}</PageFooter>}
      onRefresh={workspace.refresh}
      onReconcile={() => workspace.run(api.reconcile, settled, true)}
      onRetryOriginal={() => workspace.run(() => api.retryLifecycleOriginal(), settled, true)}
    >
      {error && <Notice text={error === 'kelvo.denied' ? t(error) : recoveryMessage('connection', language)} />}
      {isReady && <Content />}
    </Frame>
  );
}

/** The choice of a city never waits for a map. */
function MapBoundary({ children }: { children: ReactNode }) {
  const { workspace, language } = useWorkspace();
  const { country, city } = useBuyerState((state) => ({
    country: state.country_code,
    city: state.session.actor && !(state.tab === 'markets' && state.choosingCity) ? state.city_id : null,
  }));
  if (!city || !isMapPackGateEnabled()) return children;
  const chooseCity = () => openTab(workspace, 'markets', { choosingCity: true, changingCity: true });
  return (
    <MapBootstrapBoundary
      country={country}
      scope={city}
      language={language}
      adapter={kelvoMapBootstrap}
      isCurrentOwner={() => workspace.ownership()()}
      recovery={(installing) =>
        !installing && <Button secondary title={shoppingCopy(language, 'chooseCity')} onPress={chooseCity} />
      }
    >
      {children}
    </MapBootstrapBoundary>
  );
}

/** Binds the workspace to the buyer's session for as long as it is drawn. */
export function CommerceWorkspace({ onBrowsingReady }: { onBrowsingReady: (infoSeen: boolean) => void }) {
  const { workspace } = useWorkspace();
  const { owner } = workspace;
  const { hint } = useCommerceRegion();
  const session = useKelvoSession(owner, 'BUYER');
  const isBound = session.active && session.actor !== null;
  useLayoutEffect(() => workspace.set({ session }), [workspace, session]);
  useEffect(() => startWorkspace(workspace), [workspace]);
  useEffect(() => onBackButton(() => rootBack(workspace)), [workspace]);
  useProtocolChanges(
    owner.watchProtocol,
    JSON.stringify([session.actor, session.generation]),
    isBound,
    workspace.refresh,
    workspace.lose,
  );

  const reportReady = useEffectEvent(onBrowsingReady);
  useEffect(() => {
    if (!isBound || workspace.get().restored) return;
    let isCurrent = true;
    void restoreBrowsing(workspace, hint, () => isCurrent).then((infoSeen) => {
      if (!isCurrent) return;
      workspace.set({ restored: true });
      reportReady(infoSeen);
    });
    return () => {
      isCurrent = false;
    };
  }, [workspace, hint, isBound]);

  return (
    <MapBoundary>
      <Page />
    </MapBoundary>
  );
}
