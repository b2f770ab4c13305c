/*
 * Shows one market's goods from its other sources, or in unified form from all sources together, a
 * page at a time. `useMarketSources` turns the props and the buyer's choices into keys and a
 * question, reads pages through `useViewRead`, and reports the position so that the list can be
 * reopened there. `MarketSources` draws the result in one of three forms: separate sources in a
 * titled card, a plain unified list, or coloured tiles when `colored` is given. Choosing a source
 * or author changes the hook's state, which changes the key and so the read.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { Blockers } from '../../ui_kit/controls/blockers';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../ui_kit/controls/notice';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { Value } from '../../ui_kit/controls/value';
import type { Translate } from '../../ui_kit/copy/language_from_t';
import { uxText } from '../../ui_kit/copy/ux_text';
import { businessDate } from '../../ui_kit/format/business_dates';
import { Failure } from '../../ui_kit/frame/error_card';
import { useSteady, useViewRead } from '../../ui_kit/reading/use_part_read';
import type { BrowsingProps } from '../reads/commerce_changes';
import { foodText } from '../shopping/food_text';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { SourceItem } from '../sources/public_offer';
import { sourceName } from '../sources/public_offer';
import type { ShoppingScope } from './offers_query';
import { venueOfPage } from './offers_query';
import type { Arrival } from './parts/arrivals';
import { hasNothingNew, useArrivals } from './parts/arrivals';
import { BuyerCatalogueHeading } from './parts/catalogue_heading';
import { FilterPaging } from './parts/categories';
import { ObservedTile, OfferTile, SourceItemCard } from './parts/product_tiles';
import { TileGrid } from './parts/tile_grid';
import type { MarketSourcesPage, MarketSourcesView, SourceCollection } from './sources_query';
import { acceptedSources, marketSourcesQuery } from './sources_query';

export type MarketSourcesProps = BrowsingProps & {
  scope: ShoppingScope;
  query: string;
  category: string | null;
  onCategory: (category: string) => void;
  onSource: (item: SourceItem) => void;
  /** Counts the searches in the catalogue. */
  searches?: number;
  initialView: MarketSourcesView | null;
  onViewChange: (view: MarketSourcesView) => void;
  /** Makes this the market's one list of goods, with the sellers' offers among the other sources. */
  unified?: boolean;
  /** The unified list as a grid of tiles, under the heading with its filter of new arrivals. */
  colored?: { arrival: Arrival; onArrival: (arrival: Arrival) => void };
};

/**
 * Also the order of the choice buttons; in the unified list "ALL" is put before them.
 */
const OTHER_SOURCES = ['ZEMRA_OBSERVED', 'FIND_FOR_ME'] as const;

function collectionTitle(kind: SourceCollection, language: AppLanguage, t: Translate): string {
  if (kind === 'ALL') return foodText(language, 'unified');
  return kind === 'ZEMRA_OBSERVED' ? uxText(language, 'found') : t('kelvo.source.FIND_FOR_ME');
}

function useMarketSources(props: MarketSourcesProps) {
  const { api, scope, actor, generation, query, category, initialView, unified = false } = props;
  // Tells whether a kept view belongs to this list. Searching for other words or taking another
  // category makes a different key, so the view kept under the old one is not restored.
  const scopeKey = JSON.stringify([scope.country, scope.city, scope.venue, actor, generation, query, category]);
  // Decided once, on the first render. The views reported below may come back as `initialView`,
  // and reading them again would let an old position compete with the current one.
  const [restored] = useState(initialView?.scopeKey === scopeKey ? initialView : null);
  // The separate form starts with no kind and reads nothing until one is chosen; the unified form
  // starts with all of them.
  const [choice, choose] = useState({
    kind: restored?.kind ?? (unified ? ('ALL' as const) : null),
    observerId: restored?.observerId ?? null,
  });
  const { kind, observerId } = choice;
  const filterKey = JSON.stringify([scopeKey, kind, observerId]);
  const [facetPage, setFacetPage] = useState({ filterKey, after: restored?.facetAfter ?? null });
  // The page of categories counts only for the filters it was opened under. If the buyer opens a
  // later page and then chooses another author, `filterKey` differs at once and this is null in
  // the same render, so no request mixes the old page with the new filters.
  const facetAfter = facetPage.filterKey === filterKey ? facetPage.after : null;
  const filters = { collection: kind ?? 'ALL', query, category, observerId, facetAfter, unified };
  const asked = { scope, ...filters };
  // The filter of new arrivals is not part of the key: it works on goods already read, and
  // changing it does not make this a different list.
  const loadKey = JSON.stringify([scopeKey, filters]);
  // While no kind is chosen, `filters` says "ALL" only to have a value; this condition keeps that
  // question from being sent.
  const enabled = props.enabled && actor !== null && kind !== null && scope.kind === 'VENUE';
  const read = useViewRead({
    key: loadKey,
    enabled,
    refreshVersion: props.refreshVersion,
    searches: props.searches,
    resume: { cursor: restored?.cursor ?? null, generation: restored?.pageGeneration ?? null },
    // An answer is checked against the same `asked` that formed the question, so a reply for
    // another scope or filter is refused rather than shown.
    read: async (cursor) => acceptedSources(await api.marketSources(marketSourcesQuery(asked, cursor)), asked),
    passesOver: ({ items }) => hasNothingNew(items, props.colored?.arrival ?? null),
  });

  const report = useSteady(props.onViewChange);
  const { cursor, generation: pageGeneration } = read.position;
  useEffect(() => {
    // Silent while the list is paused or has no kind, so that such a state does not replace the
    // last useful view kept by the parent.
    if (enabled && kind) report({ scopeKey, kind, cursor, pageGeneration, facetAfter, observerId });
  }, [report, enabled, scopeKey, kind, cursor, pageGeneration, facetAfter, observerId]);
  return {
    ...read,
    ...choice,
    choose,
    loadKey,
    facetAfter,
    // Stored together with the current `filterKey`, which is what later makes it void.
    setFacetAfter: (after: string | null) => setFacetPage({ filterKey, after }),
  };
}

/** `choices` are those of the unified list, which keeps them folded away here. */
function SourceNotes({
  page,
  choices,
  language,
  t,
}: {
  page: MarketSourcesPage;
  choices: ReactNode;
  language: AppLanguage;
  t: Translate;
}) {
  // With `choices` the list mixes sources, and a note about the missing total takes the place of
  // the count. Otherwise the count is shown, with 0 as 0; only a missing count reads as unknown.
  return (
    <>
      <DetailDisclosure title={uxText(language, 'details')} identity={page.source_type}>
        {page.source_type !== 'ALL' && (
          <Notice
            text={t(page.source_type === 'FIND_FOR_ME' ? 'kelvo.map.findHonesty' : 'kelvo.map.observationHonesty')}
          />
        )}
        <Notice text={t('kelvo.market.separateSources')} />
      </DetailDisclosure>
      {choices ? (
        <DetailDisclosure title={t('kelvo.market.separateSources')} identity={page.source_type}>
          {choices}
        </DetailDisclosure>
      ) : null}
      <DetailDisclosure title={t('kelvo.map.updated')} identity={page.source_type}>
        {choices ? (
          <Notice text={foodText(language, 'noTotal')} />
        ) : (
          <Value title={t('kelvo.market.observationCount')} value={page.total_count ?? t('kelvo.unknown')} />
        )}
        <Value title={t('kelvo.map.updated')} value={businessDate(page.server_time, language)} />
      </DetailDisclosure>
    </>
  );
}

/** Mounted anew for each market and person. */
export function MarketSources(props: MarketSourcesProps) {
  const { api, scope, enabled, language, t, unified, colored } = props;
  const list = useMarketSources(props);
  const { value: page, kind, loading, stale } = list;
  const arrival = colored?.arrival ?? null;
  const items = useArrivals(page?.items ?? [], arrival, list.arrivedAt);
  const onOpen = useSteady(props.onSource);
  // Sets the kind along with the author: from the unified list this leaves only observed finds, as
  // sellers' offers have no such author.
  const onAuthor = useSteady((observerId: string | null) => list.choose({ kind: 'ZEMRA_OBSERVED', observerId }));
  // Stands after the hooks, which React needs in the same number and order on each render.
  if (scope.kind !== 'VENUE') return null;

  const venue = venueOfPage(page, scope);
  // The unified list offers only the kinds this venue has. The chosen kind stays even if the
  // venue's facts are not there, for instance before the first page arrives, so the buyer still
  // sees what is selected.
  const offered = OTHER_SOURCES.filter(
    (other) => !unified || other === kind || venue?.venue_facts?.source_types.includes(other),
  );
  const isHeld = loading || stale;
  const tile = { api, language, t, onOpen, scopeKey: list.loadKey, enabled: enabled && !loading, stale };
  // Goods that are merely out of date are not called empty. With the filter of new arrivals on, no
  // items is enough; without it the page must also be complete, not partial and the last one,
  // since goods could otherwise still follow.
  const isEmpty =
    !stale &&
    items.length === 0 &&
    (arrival !== null || (page?.state === 'COMPLETE' && !page.partial && !list.paging.onNext));

  // Another kind also drops the chosen author. These buttons stay usable on stale goods, unlike
  // the category buttons, which wait for a fresh page.
  const choices = (
    <View role="radiogroup" style={kitStyles.row}>
      {(unified ? (['ALL', ...offered] as const) : offered).map((choice) => (
        <Button
          key={choice}
          compact
          title={collectionTitle(choice, language, t)}
          checked={choice === kind}
          disabled={loading || !enabled}
          onPress={() => list.choose({ kind: choice, observerId: null })}
        />
      ))}
    </View>
  );
  // A failure does not replace the page: goods read earlier stay below it, marked as last known.
  const section = (
    <>
      {loading && <Notice text={t('kelvo.loading')} />}
      {list.error !== null && <Failure error={list.error} language={language} t={t} onRead={list.reader.retry} />}
      {page && (
        <>
          <Blockers values={page.blockers} t={t} />
          {stale && <Notice text={t('kelvo.market.lastKnown')} />}
          {page.partial === true && <Notice text={t('kelvo.scope.partial')} />}
          {colored && (
            <BuyerCatalogueHeading
              {...colored}
              language={language}
              venue={venue}
              observed={kind === 'ZEMRA_OBSERVED'}
            />
          )}
          {!unified && (
            <>
              {page.facets?.items.map((facet) => (
                <Button
                  key={facet.id}
                  title={sourceName(facet, language, t)}
                  checked={facet.id === props.category}
                  disabled={isHeld}
                  onPress={() => props.onCategory(facet.id)}
                />
              ))}
              <FilterPaging
                next={page.facets?.next_after}
                after={list.facetAfter}
                onAfter={list.setFacetAfter}
                disabled={isHeld}
                t={t}
              />
            </>
          )}
          {isEmpty && <Notice text={t('kelvo.empty')} />}
          <TileGrid>
            {items.map((item) => {
              // Only the coloured form has tiles, and only for these two types; any other item,
              // and every item of the plain forms, falls through to the card.
              if (colored && item.source_type === 'REGISTERED_SELLER')
                return <OfferTile key={item.id} {...tile} item={item} showSeller />;
              if (colored && item.source_type === 'ZEMRA_OBSERVED')
                return <ObservedTile key={item.id} {...tile} item={item} />;
              return <SourceItemCard key={item.id} {...tile} item={item} onAuthor={unified ? onAuthor : undefined} />;
            })}
          </TileGrid>
          {!colored && <SourceNotes page={page} choices={unified && choices} language={language} t={t} />}
          <PageTurns {...list.paging} t={t} disabled={loading || !enabled} endsHere={stale} />
        </>
      )}
    </>
  );

  // The choices stand on top in the separate and coloured forms; the plain unified list has them
  // folded into its notes. With no kind chosen they are all that is drawn.
  return (
    <View style={shoppingStyles.column}>
      {list.observerId !== null && (
        <Button
          secondary
          title={foodText(language, 'clearAuthor')}
          disabled={loading || !enabled}
          onPress={() => list.choose({ kind, observerId: null })}
        />
      )}
      {(colored || !unified) && choices}
      {kind !== null &&
        (colored ? section : <Card title={unified ? null : collectionTitle(kind, language, t)}>{section}</Card>)}
    </View>
  );
}
