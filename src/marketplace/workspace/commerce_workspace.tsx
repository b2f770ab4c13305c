import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { useCommerceRegion } from '../../localisation/commerce_region';
import { MapBootstrapBoundary } from '../../map_packs/gate/map_bootstrap_boundary';
import { isMapPackGateEnabled } from '../../map_packs/map_readiness';
import { onBackButton } from '../../platform/back_button';
import { useSplashCover } from '../../toolkit/screen/splash_cover';
import { kelvoMapBootstrap } from '../discovery/map/buyer_map_bootstrap';
import { Button } from '../ui_kit/controls/button';
import { shoppingCopy } from '../ui_kit/copy/shopping_copy';
import { PageFooter } from './chrome/page_footer';
import { PageHeader } from './chrome/page_header';
import { WorkspaceFrame } from './engine/workspace_frame';
import { useWorkspaceSession } from './engine/workspace_session';
import { showsReceipt } from './order/order_tab_read';
import { PAGES } from './pages';
import { restoreBrowsing } from './store/browsing';
import { changeCity, rootBack } from './store/tabs';
import { useBuyerState, useWorkspace } from './workspace_context';

function Page() {
  const { workspace, language, t } = useWorkspace();
  const { tab, isReady, pageKey } = useBuyerState((state) => ({
    tab: state.tab,
    isReady: state.restored && state.session.actor !== null,
    pageKey: JSON.stringify([
      state.tab,
      state.choosingCity,
      state.selected?.id,
      state.shopping?.venue,
      state.shopping?.point,
      state.checkout,
      state.orderID,
      showsReceipt(state),
      state.historyFilter,
      state.offset,
    ]),
  }));
  const { Content, Buttons } = PAGES[tab];

  return (
    <WorkspaceFrame
      workspace={workspace}
      t={t}
      title="ORVA Kelvo"
      language={language}
      shoppingLanguage={language}
      pageKey={pageKey}
      waiting={!isReady}
      header={<PageHeader />}
      footer={<PageFooter>{isReady && Buttons && <Buttons />}</PageFooter>}
    >
      <Content />
    </WorkspaceFrame>
  );
}

function MapFound({ onFound }: { onFound: () => void }) {
  const tell = useEffectEvent(onFound);
  useEffect(() => tell(), []);
  return null;
}

/** The choice of a city never waits for a map. */
function MapBoundary({ children }: { children: ReactNode }) {
  const { workspace, language } = useWorkspace();
  const { country, city } = useBuyerState((state) => ({
    country: state.country_code,
    city: state.session.actor && !(state.tab === 'markets' && state.choosingCity) ? state.city_id : null,
  }));
  const place = JSON.stringify([country, city]);
  // Asked once: a look into the profile unmounts the shop, and the check takes seconds on a slow network.
  const [placeWithMap] = useState(() => workspace.get().placeWithMap);
  if (!city || !isMapPackGateEnabled() || place === placeWithMap) return children;
  return (
    <MapBootstrapBoundary
      country={country}
      scope={city}
      language={language}
      adapter={kelvoMapBootstrap}
      isCurrentOwner={() => workspace.ownership()()}
      recovery={(installing) =>
        !installing && (
          <Button secondary title={shoppingCopy(language, 'chooseCity')} onPress={() => changeCity(workspace)} />
        )
      }
    >
      <MapFound onFound={() => workspace.set({ placeWithMap: place })} />
      {children}
    </MapBootstrapBoundary>
  );
}

export function CommerceWorkspace({ onBrowsingReady }: { onBrowsingReady: (infoSeen: boolean) => void }) {
  const { workspace } = useWorkspace();
  const { hint } = useCommerceRegion();
  const session = useWorkspaceSession(workspace);
  const isBound = session.active && session.actor !== null;
  // Which page it opens on, and whether that needs a map, is known in a moment.
  useSplashCover(useBuyerState((state) => !state.browsingReady) && isBound);
  useEffect(() => onBackButton(() => rootBack(workspace)), [workspace]);

  const reportReady = useEffectEvent(onBrowsingReady);
  useEffect(() => {
    if (!isBound || workspace.get().browsingReady) return;
    let isCurrent = true;
    void restoreBrowsing(workspace, hint, () => isCurrent).then((infoSeen) => {
      if (!isCurrent) return;
      workspace.set({ browsingReady: true });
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
