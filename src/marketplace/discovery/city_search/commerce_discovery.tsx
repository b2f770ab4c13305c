import { type ComponentType, Fragment, useState } from 'react';
import { View } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { Notice } from '../../ui_kit/controls/notice';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { dotted } from '../../ui_kit/format/dotted';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import { Failure } from '../../ui_kit/frame/error_card';
import type { CommerceMapProps } from '../map/commerce_map_props';
import type { BrowsingProps } from '../reads/commerce_changes';
import { placeText } from '../shopping/place_copy';
import { ShoppingSearch } from '../shopping/shopping_search';
import { ShoppingState } from '../shopping/shopping_state';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { SourceType } from '../sources/source_binding';
import { type DiscoveredSource, type DiscoveredVenue, degraded } from './discovered_venue';
import { buyerMapText } from './discovery_copy';
import { type DiscoveryFilters, isApplied, setFilter } from './discovery_filters';
import { useCitySearch } from './use_city_search';
import { VenuePublicCard } from './venue_public_card';
import { VenueSources } from './venue_sources';

export type CommerceDiscoveryProps = BrowsingProps & {
  country: string;
  city: string;
  cityName?: string | null;
  MapComponent: ComponentType<CommerceMapProps>;
  destination?: object | null;
  initialVenue?: string | null;
  initialQuery?: string;
  onVenue: (venue: DiscoveredVenue) => void;
  onStorefront?: (venue: DiscoveredVenue, source: DiscoveredSource) => void;
  onSource: (venue: DiscoveredVenue, source: DiscoveredSource, kind: SourceType) => void;
};

type Filtering = Pick<BrowsingProps, 'language'> & {
  filters: DiscoveryFilters;
  onFilters: (filters: DiscoveryFilters) => void;
  disabled: boolean;
};

function KindChoices({ filters, onFilters, disabled, language }: Filtering) {
  const kind = (code: string, title: string) => (
    <Button
      compact
      title={title}
      checked={filters.venue_kind === code}
      disabled={disabled}
      onPress={() => onFilters(setFilter(filters, code))}
    />
  );
  return (
    <View role="radiogroup" style={kitStyles.row}>
      <Button
        compact
        title={shoppingCopy(language, 'all')}
        checked={!filters.venue_kind}
        disabled={disabled}
        onPress={() => onFilters({ ...filters, venue_kind: undefined })}
      />
      {kind('MARKET', shoppingCopy(language, 'market'))}
      {kind('STORE', shoppingCopy(language, 'store'))}
      <Button compact title={shoppingCopy(language, 'farmers')} checked={false} disabled />
    </View>
  );
}

function OfferedFilters({
  codes,
  filters,
  onFilters,
  disabled,
  language,
  t,
}: Filtering & Pick<BrowsingProps, 't'> & { codes: string[] }) {
  return (
    <View style={kitStyles.row}>
      {codes.map((code) => {
        const name =
          code === 'DELIVERY_AVAILABLE' ? buyerMapText(language, 'deliveryFilter') : t(`kelvo.map.filter.${code}`);
        const isOn = isApplied(filters, code);
        return (
          <Button
            key={code}
            compact
            title={dotted(name, isOn && t('kelvo.map.applied'))}
            secondary={!isOn}
            disabled={disabled}
            onPress={() => onFilters(setFilter(filters, code))}
          />
        );
      })}
    </View>
  );
}

/** A search over all the places of a city, with what each of them has on sale. */
export function CommerceDiscovery(props: CommerceDiscoveryProps) {
  const { api, country, city, enabled, language, t, MapComponent, destination, onStorefront } = props;
  const { initialVenue = null, initialQuery = '' } = props;
  const [draft, setDraft] = useState(initialQuery);
  const [query, setQuery] = useState(initialQuery);
  const [searches, setSearches] = useState(0);
  const [filters, onFilters] = useState<DiscoveryFilters>({});
  const [selected, select] = useState(initialVenue);
  const [isMap, setMap] = useState(true);
  const viewport = JSON.stringify([props.actor, props.generation, country, city]);
  const [panelFor, setPanelFor] = useState<string | null>(null);
  const start = JSON.stringify([initialVenue, country, city]);
  const [only, setOnly] = useState({ start, venue: initialVenue });
  if (only.start !== start) setOnly({ start, venue: initialVenue });

  const place = { country_code: country, city_id: city };
  const {
    value: page,
    loading,
    reading,
    stale,
    error,
    reader,
    paging,
    scopeKey,
  } = useCitySearch(
    { ...props, searches },
    {
      ...place,
      venue_id: only.venue ?? undefined,
      query,
      ...filters,
      recipient_destination: destination ?? undefined,
      limit: 20,
    },
  );
  const isDegraded = reading || stale || error !== null;
  const disabled = !enabled || isDegraded;
  const venues = (page?.results ?? []).map((venue) => ({ ...(isDegraded ? degraded(venue) : venue), ...place }));
  const chosen = venues.find(({ venue_id }) => venue_id === selected);
  const showsPanel = panelFor === viewport;
  const filtering = { filters, onFilters, disabled: loading || !enabled, language };

  function search(words: string) {
    setQuery(words.trim());
    setSearches(searches + 1);
  }
  function showAll() {
    setOnly({ start, venue: null });
    select(null);
    onFilters({});
    setDraft('');
    search('');
  }

  return (
    <View style={shoppingStyles.column}>
      <Card title={dotted(t('kelvo.map.discovery'), props.cityName)}>
        <View style={shoppingStyles.column}>
          <ShoppingSearch
            language={language}
            label={buyerMapText(language, 'search')}
            value={draft}
            onChange={setDraft}
            onSearch={() => search(draft)}
            disabled={loading || !enabled}
          />
          <KindChoices {...filtering} />
          <View style={kitStyles.row}>
            <Button compact title={t('kelvo.map.view')} checked={isMap} onPress={() => setMap(true)} />
            <Button compact title={t('kelvo.map.list')} checked={!isMap} onPress={() => setMap(false)} />
            <Button
              compact
              secondary
              title={showsPanel ? buyerMapText(language, 'hideFilters') : placeText(language, 'filters')}
              onPress={() => setPanelFor(showsPanel ? null : viewport)}
            />
          </View>
        </View>
        {isMap && (
          <MapComponent
            presentationHeight={230}
            country={country}
            venues={venues}
            selected={selected}
            onSelect={select}
            destination={destination}
            guidanceText={buyerMapText(language, 'guidance')}
            preserveReadViewport
            viewportBinding={viewport}
            onArea={(area) => onFilters({ ...filters, ...area })}
            t={t}
          />
        )}
        {reading && page !== null && <Notice text={buyerMapText(language, 'updating')} />}
        {isDegraded && !reading && page && <Notice text={buyerMapText(language, 'lastKnown')} />}
        {showsPanel && <OfferedFilters {...filtering} codes={page?.filters ?? []} t={t} />}
        {Object.keys(filters).length > 0 && (
          <Button secondary title={t('kelvo.map.clearFilters')} onPress={() => onFilters({})} />
        )}
        {error !== null && (
          <>
            <Failure error={error} language={language} t={t} onRead={reader.retry} />
            <AutomaticRead onRead={reader.refresh} blocked={!enabled} />
          </>
        )}
        {page?.partial === true && <Notice text={t('kelvo.scope.partial')} />}
        {page?.results.length === 0 && !isDegraded && !paging.onNext && (
          <ShoppingState language={language} state="empty" />
        )}
        {isDegraded && (page || loading) && <ShoppingState language={language} state={page ? 'stale' : 'loading'} />}
        <Button compact secondary title={t('kelvo.map.allVenues')} disabled={loading} onPress={showAll} />
        <PageTurns {...paging} t={t} disabled={!enabled || reading} endsHere={isDegraded} />
      </Card>
      {(isMap && chosen ? [chosen] : venues).map((venue) => (
        <Fragment key={venue.venue_id}>
          <VenuePublicCard
            venue={venue}
            language={language}
            t={t}
            onFocus={() => {
              select(venue.venue_id);
              setMap(true);
            }}
          >
            <Button
              title={t('kelvo.map.openVenue')}
              disabled={disabled}
              onPress={() => {
                select(venue.venue_id);
                props.onVenue(venue);
              }}
            />
          </VenuePublicCard>
          {venue === chosen && (
            <VenueSources
              venue={venue}
              api={api}
              scopeKey={scopeKey}
              disabled={disabled}
              onSource={(source, kind) => props.onSource(venue, source, kind)}
              onStorefront={onStorefront && ((source) => onStorefront(venue, source))}
              language={language}
              t={t}
            />
          )}
        </Fragment>
      ))}
    </View>
  );
}
