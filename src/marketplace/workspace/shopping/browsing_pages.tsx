import { useCallback, useMemo } from 'react';
import { ZemraProfileDiscovery } from '../../collection/shoppers/profile_discovery';
import type { CatalogueView } from '../../discovery/catalogue/catalogue_view';
import type { ShoppingScope } from '../../discovery/catalogue/offers_query';
import { PublicCatalogue } from '../../discovery/catalogue/public_catalogue';
import { CommerceMap } from '../../discovery/map/commerce_map';
import { BuyerPlaces } from '../../discovery/places/buyer_places';
import type { SourceItem } from '../../discovery/sources/public_offer';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { catalogueViewOf } from '../chrome/page_heading';
import { cityNameOf } from '../chrome/place_names';
import { chooseMarket, chooseOffer, chooseSource, keepCatalogueView, openCatalogue } from '../store/shopping_actions';
import { openTab } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';

/** What every view gets that reads for itself: it reads again after each read of the workspace. */
export function useBrowsingProps() {
  const { workspace, language, t } = useWorkspace();
  const bound = useBuyerState(({ session: { actor, generation, active }, projection }) => ({
    actor,
    generation,
    enabled: active && actor !== null,
    refreshVersion: projection?.readEpoch ?? 0,
  }));
  return { ...bound, api: workspace.owner.api, language, t };
}

export function PlacesPage({ home = false }: { home?: boolean }) {
  const { workspace, language } = useWorkspace();
  const browsing = useBrowsingProps();
  const { country, city, cityName } = useBuyerState((state) => ({
    country: state.country_code,
    city: state.city_id,
    cityName: cityNameOf(state, language),
  }));
  if (!city) return null;
  const { initialKind, placesQuery } = workspace.get();
  return (
    <BuyerPlaces
      {...browsing}
      {...(!home && { initialKind, initialQuery: placesQuery, MapComponent: CommerceMap })}
      home={home}
      country={country}
      city={city}
      cityName={cityName}
      onVenue={(venue) => chooseMarket(workspace, venue)}
      onCatalogue={() => openCatalogue(workspace, { kind: 'CITY', country, city, cityName })}
    />
  );
}

/** With `onReplacement` an offer is chosen in place of refused goods, not for the basket. */
export function CataloguePage({ onReplacement }: { onReplacement?: (offer: SourceItem) => void }) {
  const { workspace, t } = useWorkspace();
  const browsing = useBrowsingProps();
  const scope = useBuyerState((state) => state.shopping);
  // Asked for once a place: what the catalogue reports of itself afterwards would only draw it again.
  const keptView = useMemo(() => catalogueViewOf({ ...workspace.get(), shopping: scope }), [workspace, scope]);
  // The market that was opened last may be another one, or that of an offer from the whole city's catalogue.
  const isInMarket = useBuyerState(({ market, shopping }) => market !== null && market.venue_id === shopping?.venue);
  const openCollectors = isInMarket && !onReplacement ? () => openTab(workspace, 'zemraBrowse') : undefined;
  const onViewChange = useCallback((view: CatalogueView) => keepCatalogueView(workspace, view), [workspace]);
  if (!scope) return <Notice text={t('kelvo.sellerScopeRequired')} />;
  const { country, city, cityName, venue, venueName } = scope;
  // Elsewhere an offer would go into the basket, and the refused goods would go on waiting.
  const open = (next: ShoppingScope) => openCatalogue(workspace, next, onReplacement && 'replace');
  return (
    <>
      <PublicCatalogue
        {...browsing}
        scope={scope}
        MapComponent={CommerceMap}
        initialView={keptView}
        onViewChange={onViewChange}
        onZemraProfiles={openCollectors}
        replacement={onReplacement !== undefined}
        onOffer={onReplacement ?? ((offer) => void chooseOffer(workspace, offer))}
        onStorefront={open}
        onMarket={() => open({ kind: 'VENUE', country, city, cityName, venue, venueName })}
        onGlobal={() => open({ kind: 'CITY', country, city })}
      />
      {openCollectors && <Button secondary title={t('kelvo.zemra.profiles')} onPress={openCollectors} />}
    </>
  );
}

export function CollectorsPage() {
  const { workspace, t } = useWorkspace();
  const browsing = useBrowsingProps();
  const market = useBuyerState((state) => state.market);
  if (!market) return <Notice text={t('kelvo.sellerScopeRequired')} />;
  return (
    <ZemraProfileDiscovery
      key={market.venue_id}
      {...browsing}
      venue={market}
      onSource={(venue, find, type) => void chooseSource(workspace, { ...market, ...venue }, find, type)}
      onPresentation={(collectorTitle) => workspace.set({ collectorTitle })}
    />
  );
}
