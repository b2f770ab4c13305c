/*
 * Shows the goods of a scope, either as a registered catalogue or, for a venue, as one list that
 * mixes sellers' offers with finds and requests. The unified catalogue keeps the search, category
 * and arrival filter in one view, from which both the list of sources and a small side read for
 * categories and venue follow. The list's position is kept in a ref, to spare renders, and must be
 * copied into the view before the list is taken down. While the unified list is active, changes of
 * the view are reported to the parent.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { Button } from '../../ui_kit/controls/button';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../ui_kit/controls/notice';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { uxText } from '../../ui_kit/copy/ux_text';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';
import { useSteady, useViewRead } from '../../ui_kit/reading/use_part_read';
import { venueKind, venueName } from '../places/commerce_search';
import { PlaceIntroduction } from '../places/place_card';
import { useCommerceChanges } from '../reads/commerce_changes';
import { foodText } from '../shopping/food_text';
import { ShoppingSearch } from '../shopping/shopping_search';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { CatalogueProps, CatalogueView, ChangeView } from './catalogue_view';
import { NO_COMPARISON, startingView } from './catalogue_view';
import { MarketSources } from './market_sources';
import { acceptedMetadata, catalogueQuery, catalogueViewKey, venueOfPage } from './offers_query';
import { Categories } from './parts/categories';
import { RegisteredCatalogue } from './registered_catalogue';
import type { MarketSourcesView } from './sources_query';

/**
 * A replacement is always chosen from the registered catalogue, even inside a venue.
 */
export function PublicCatalogue(props: CatalogueProps) {
  const Catalogue = props.scope.kind === 'VENUE' && !props.replacement ? UnifiedMarketCatalogue : RegisteredCatalogue;
  // A new scope, actor or generation mounts the catalogue afresh, so the state it once took from
  // its props starts over and no filter carries across.
  return <Catalogue key={catalogueViewKey(props.scope, props.actor, props.generation)} {...props} />;
}

/** One offer is read for what the list of sources doesn't give: the categories and the venue's record. */
function useVenueCatalogueMetadata(
  { api, scope }: CatalogueProps,
  view: CatalogueView,
  refreshVersion: number,
  enabled: boolean,
  isRefused: boolean,
) {
  const { scopeKey, query, category, facetAfter } = view;
  // The key holds each value the query below is built from, with scopeKey standing for the scope.
  // A filter added to the query has to be added here too.
  const read = useViewRead({
    key: JSON.stringify([scopeKey, query, category, facetAfter, isRefused]),
    enabled: enabled && !isRefused,
    refreshVersion,
    async read() {
      // The limit comes after the spread so that 1 replaces PAGE_SIZE. The acceptance check
      // doesn't compare the limit, so the same object serves for asking and checking.
      const asked = { ...catalogueQuery(scope, category, query, null, { facetAfter }), limit: 1 };
      return acceptedMetadata(await api.offers(asked), scope, asked);
    },
  });
  // A stale value with no read under way counts as a failure even when no error was recorded.
  const error = enabled && (read.error !== null || (read.stale && !read.reading));
  // A read that failed leaves the categories, and the chosen one among them, where they are.
  const facets = read.stale && !read.reading && read.error === null ? null : read.value?.facets;
  // The value is withheld as soon as it is stale, so the venue's record goes away during a new
  // read while the categories stay in place.
  return { value: read.stale ? null : read.value, facets, error, retry: read.reader.first };
}

/** Everything that a venue sells in one list: sellers' offers, market shoppers' finds and requests. */
function UnifiedMarketCatalogue(props: CatalogueProps) {
  const { api, scope, actor, generation, enabled, language, t, onZemraProfiles } = props;
  // The fields after the spread overrule what startingView took from the props: the unified list
  // has no comparison and doesn't use the offers' cursor.
  const [view, setView] = useState<CatalogueView>(() => ({
    ...startingView(props),
    ...NO_COMPARISON,
    collection: 'OFFERS',
    cursor: null,
    pageGeneration: null,
    showsSources: true,
  }));
  // Merges into the latest state rather than the rendered one, so two changes made in one event
  // both take effect.
  const change: ChangeView = (changed) => setView((before) => ({ ...before, ...changed }));
  // "centre" is set below once the venue turns out to be a shopping centre, and nothing here leads
  // back from it; "registered" is the buyer's own choice and has a button for returning.
  const [mode, setMode] = useState<'unified' | 'registered' | 'centre'>('unified');
  const scrollToTop = useContext(FrameScrollContext);
  /** Where the list of sources stands draws nothing here: only another list, or the same one anew, begins from it. */
  const sourceView = useRef(view.sourceView);
  function switchTo(wanted: typeof mode) {
    // Must come before the mode changes the screen: the list that is mounted next takes its
    // starting point from the view, not from the ref.
    change({ sourceView: sourceView.current });
    setMode(wanted);
    scrollToTop();
  }
  // Added to the parent's refreshVersion, so a change noticed by the watch and a refresh from
  // above both give a new version.
  const [changeCount, setChangeCount] = useState(0);
  const [isRefused, setRefused] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refusal holds until the workspace reads again.
  useEffect(() => setRefused(false), [props.refreshVersion, enabled]);

  // The registered catalogue has a watch of its own, which ends this one.
  const isActive = enabled && actor !== null && mode === 'unified';
  // The watch runs only while the unified list is active and not refused. A refusal therefore ends
  // it, and it can start again after the effect above clears the flag.
  useCommerceChanges(
    api,
    { ...scope, actor, generation },
    isActive && !isRefused,
    () => setChangeCount((count) => count + 1),
    () => {
      // A refusal takes the list off the screen; this saves its position for when it is mounted
      // again.
      change({ sourceView: sourceView.current });
      setRefused(true);
    },
  );
  const refreshVersion = props.refreshVersion + changeCount;
  const [searches, setSearches] = useState(0);
  // The counters reach different reads: changeCount goes to both the metadata and the goods,
  // searches is added to the version for the metadata alone, and retries to the one for the goods.
  const metadata = useVenueCatalogueMetadata(props, view, refreshVersion + searches, isActive, isRefused);
  const [retries, setRetries] = useState(0);
  const venue = venueOfPage(metadata.value, scope);
  // Setting state while rendering makes React render again at once, before the unified list is
  // shown for a shopping centre. The check on mode keeps this from repeating.
  if (mode === 'unified' && venueKind(venue) === 'SHOPPING_CENTER') setMode('centre');

  /** Whatever kept the categories away has mostly kept the goods away too, and those have no such button. */
  function retry() {
    void metadata.retry();
    setRetries(retries + 1);
  }

  const report = useSteady(props.onViewChange);
  useEffect(() => {
    // The ref overrules view.sourceView, which may lag behind the list's real position.
    if (isActive) report({ ...view, sourceView: sourceView.current });
  }, [report, isActive, view]);
  // The ref takes each new position, but the view changes only with the kind, which decides
  // whether the controls are folded. Starting without a sourceView, kind ALL just sends a report,
  // as no render would do it; ZEMRA_OBSERVED changes the view, and the effect above reports that.
  function keepSourceView(kept: MarketSourcesView) {
    sourceView.current = kept;
    if (kept.kind !== (view.sourceView?.kind ?? 'ALL')) change({ sourceView: kept });
    else if (isActive) report({ ...view, sourceView: kept });
  }

  // A shopping centre opens on its sellers, with the other choices taken over from the view.
  if (mode === 'centre') return <RegisteredCatalogue {...props} initialView={{ ...view, collection: 'SELLERS' }} />;
  if (mode === 'registered') {
    return (
      <View style={shoppingStyles.column}>
        <RegisteredCatalogue {...props} initialView={view} />
        <Button
          compact
          secondary
          title={foodText(language, 'unified')}
          disabled={!enabled}
          onPress={() => switchTo('unified')}
        />
      </View>
    );
  }

  const controls = (
    <View style={shoppingStyles.column}>
      <ShoppingSearch
        language={language}
        label={foodText(language, 'search')}
        value={view.draft}
        onChange={(draft) => change({ draft })}
        onSearch={() => {
          // Typing changes the draft alone, and the query follows on search. The facet cursor
          // belongs to the previous query's categories, so it goes back to the first page.
          change({ query: view.draft.trim(), facetAfter: null });
          // Counts the press itself, so searching again for the same words still gives the reads a
          // new number.
          setSearches(searches + 1);
        }}
        disabled={!enabled}
      />
      <Categories facets={metadata.facets} view={view} change={change} disabled={!enabled} language={language} t={t} />
    </View>
  );
  // Observed finds and arrivals put the search and categories behind a disclosure; the same
  // controls element is used in either place.
  const isFolded = view.sourceView?.kind === 'ZEMRA_OBSERVED' || view.arrival !== null;
  return (
    <View style={shoppingStyles.column}>
      {isFolded ? (
        <DetailDisclosure title={foodText(language, 'search')} identity={view.scopeKey}>
          {controls}
        </DetailDisclosure>
      ) : (
        controls
      )}
      {metadata.error && (
        <View style={shoppingStyles.touchRow}>
          <OrvaText style={[kitStyles.muted, shoppingStyles.fill]}>{foodText(language, 'error')}</OrvaText>
          <Button compact secondary title={shoppingCopy(language, 'retry')} onPress={retry} />
        </View>
      )}
      {isRefused ? (
        <Notice text={foodText(language, 'error')} />
      ) : (
        <MarketSources
          {...props}
          unified
          colored={{ arrival: view.arrival, onArrival: (arrival) => change({ arrival }) }}
          query={view.query}
          category={view.category}
          refreshVersion={refreshVersion + retries}
          searches={searches}
          initialView={view.sourceView}
          onViewChange={keepSourceView}
          onCategory={(category) => change({ category, facetAfter: null })}
          onSource={props.onOffer}
        />
      )}
      {venue && (
        <DetailDisclosure title={shoppingCopy(language, 'about')} identity={view.scopeKey} keepMounted={false}>
          <PlaceIntroduction venue={venue} title={venueName(venue, language)} language={language} t={t} />
        </DetailDisclosure>
      )}
      <Button
        compact
        secondary
        title={foodText(language, 'sellers')}
        disabled={!enabled}
        onPress={() => switchTo('registered')}
      />
      {onZemraProfiles && <Button compact secondary title={uxText(language, 'zemra')} onPress={onZemraProfiles} />}
      <Button secondary title={t('kelvo.scope.otherPoints')} onPress={props.onGlobal} />
    </View>
  );
}
