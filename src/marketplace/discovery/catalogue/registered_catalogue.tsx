/*
 * Draws the browsing screen for a city, a venue or a storefront, showing one panel at a time with
 * the about section beneath it. The view and the page of offers come from `useOffers`;
 * `RegisteredCatalogue` derives from them the offers in scope, the venue and the price summary,
 * and passes these down to the list and the about section. Choices travel back up through
 * `change`, which merges them into the view and so decides what is read next. Which panel is open
 * is local state and has to be switched through `open`, since that also records in the view
 * whether the sources are showing.
 */
import { useContext, useState } from 'react';
import { View } from 'react-native';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { presentationText } from '../../../visual_kit/shop/presentation_texts';
import { Button } from '../../ui_kit/controls/button';
import { Card } from '../../ui_kit/controls/card';
import { DetailDisclosure } from '../../ui_kit/controls/detail_disclosure';
import { Notice } from '../../ui_kit/controls/notice';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { Value } from '../../ui_kit/controls/value';
import { businessName } from '../../ui_kit/copy/business_copy';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { uxText } from '../../ui_kit/copy/ux_text';
import { dotted } from '../../ui_kit/format/dotted';
import { shoppingLabel } from '../../ui_kit/format/labels';
import { FrameScrollContext, useRevealed } from '../../ui_kit/frame/frame_scroll';
import { useSteady } from '../../ui_kit/reading/use_part_read';
import { MarketInfrastructure } from '../map/market/market_infrastructure';
import { type VenueRecord, venueKind, venueName } from '../places/commerce_search';
import { PlaceIntroduction } from '../places/place_card';
import { BuyerCategoryPill, PillGroup } from '../shopping/pill';
import { ShoppingSearch } from '../shopping/shopping_search';
import { ShoppingState } from '../shopping/shopping_state';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { PublicOffer } from '../sources/public_offer';
import type { CatalogueProps, CatalogueView } from './catalogue_view';
import { NEW_SELECTION } from './catalogue_view';
import { MarketSources } from './market_sources';
import { itemsInScope, storefrontOf, venueOfPage } from './offers_query';
import { useArrivals } from './parts/arrivals';
import { BuyerCatalogueHeading } from './parts/catalogue_heading';
import { Categories } from './parts/categories';
import { ComparisonPanel, PriceSummaryCard } from './parts/comparison';
import { OfferTile, SellerRow } from './parts/product_tiles';
import { TileGrid } from './parts/tile_grid';
import { useOffers } from './use_offers';

/**
 * The screen starts on 'catalogue', and the back button of every other panel returns there. Of
 * these values only 'sources' leaves a trace in the view, as `showsSources`; the rest are
 * forgotten when the screen unmounts.
 */
type Panel = 'catalogue' | 'information' | 'comparison' | 'sources' | 'reviews';
type Catalogue = ReturnType<typeof useOffers>;

/**
 * Keyed by `scope.kind`, so a new kind of scope needs an entry here before the search field can be
 * labelled.
 */
const SEARCH_LABELS = { CITY: 'kelvo.scope.inCity', VENUE: 'kelvo.scope.inVenue', STOREFRONT: 'kelvo.scope.inPoint' };

/** Inside one of a centre's shops there is no shop left to choose. */
const SHOP_IN_CENTRE: VenueRecord = { venue_kind: 'STORE', operating_hours: [] };

/**
 * Draws the search field, the categories and the offers themselves, either as seller rows or as
 * product tiles depending on `view.collection`. It keeps no state: each control writes to the view
 * through `change`, and typing alters only the draft, which becomes the query when
 * `catalogue.search` runs.
 */
function OfferList({
  props,
  catalogue,
  inScope,
  venue,
}: {
  props: CatalogueProps;
  catalogue: Catalogue;
  /**
   * Already narrowed to the scope and collection by the caller; the arrival choice is not yet
   * applied.
   */
  inScope: PublicOffer[];
  venue: VenueRecord | null;
}) {
  const { api, scope, enabled, language, t, replacement } = props;
  const { view, change, offers, pageKey } = catalogue;
  const { value: page, loading, stale } = offers;
  // The arrival choice narrows the list a second time, so `items` may be empty while `inScope` is
  // not. That case gets its own notice under the heading, because the general empty state of the
  // screen looks at `inScope` alone.
  const items = useArrivals(inScope, view.arrival, offers.arrivedAt);
  const onOpen = useSteady(props.onOffer);
  // Offers of a stale or reloading page stay on view but count as not live: seller rows are
  // disabled and tiles receive `enabled` as false until a current page is there.
  const isLive = enabled && !loading && !stale;
  return (
    <>
      <ShoppingSearch
        language={language}
        label={t(SEARCH_LABELS[scope.kind])}
        value={view.draft}
        onChange={(draft) => change({ draft })}
        onSearch={catalogue.search}
        disabled={loading || !enabled}
      />
      <Categories facets={page?.facets} view={view} change={change} disabled={loading} language={language} t={t} />
      {page && !page.facets?.items.length && !loading && (
        <OrvaText style={kitStyles.muted}>{shoppingCopy(language, 'noCategories')}</OrvaText>
      )}
      {Boolean(view.query || view.category) && (
        <Button
          compact
          secondary
          title={t('kelvo.market.clearSearch')}
          onPress={() => change({ ...NEW_SELECTION, draft: '', query: '', category: null })}
        />
      )}
      <BuyerCatalogueHeading
        language={language}
        venue={scope.kind === 'STOREFRONT' && venueKind(venue) === 'SHOPPING_CENTER' ? SHOP_IN_CENTRE : venue}
        arrival={view.arrival}
        onArrival={(arrival) => change({ arrival })}
      />
      {view.arrival !== null && page !== null && !stale && items.length === 0 && (
        <Notice text={shoppingCopy(language, 'empty')} />
      )}
      {view.collection === 'SELLERS' ? (
        <View>
          {items.map((item) => (
            <SellerRow
              key={item.id}
              item={item}
              disabled={!isLive}
              onOpen={() =>
                props.onStorefront({
                  ...storefrontOf(item, scope),
                  venueName: venueName(venue, language) || item.venue_name,
                })
              }
              language={language}
              t={t}
            />
          ))}
        </View>
      ) : (
        <TileGrid>
          {items.map((item) => (
            <OfferTile
              key={item.id}
              item={item}
              api={api}
              scopeKey={pageKey}
              enabled={isLive}
              stale={stale}
              showSeller={scope.kind !== 'STOREFRONT'}
              replacement={replacement}
              onOpen={onOpen}
              language={language}
              t={t}
            />
          ))}
        </TileGrid>
      )}
    </>
  );
}

/**
 * Says whose offers these are and holds the pills that move between panels. It is rendered under
 * every panel, so the pills remain reachable from reviews or comparison as well as from the list.
 */
function About({
  props,
  catalogue,
  first,
  venue,
  panel,
  open,
}: {
  props: CatalogueProps;
  catalogue: Catalogue;
  /**
   * Undefined when the page is stale, failed or has nothing in scope; the storefront heading then
   * falls back to the general word for a seller.
   */
  first: PublicOffer | undefined;
  venue: VenueRecord | null;
  panel: Panel;
  open: (panel: Panel) => void;
}) {
  const { scope, language, t } = props;
  const { view, change } = catalogue;
  // A list pill is marked only when the catalogue panel is open and its collection is the current
  // one. With reviews open and 'OFFERS' in the view, neither list pill is marked, and pressing
  // either leads back to the list.
  const listPill = (collection: CatalogueView['collection'], title: string) => (
    <BuyerCategoryPill
      title={title}
      selected={panel === 'catalogue' && view.collection === collection}
      onPress={() => {
        // Both calls change the view: `open` sets `showsSources` to false, then `change` sets the
        // collection. Neither undoes the other, because `change` merges into the latest view. The
        // sort goes back to 'ID' so that an order picked while comparing prices does not carry
        // over into the list.
        open('catalogue');
        change({ collection, sort: 'ID' });
      }}
    />
  );
  // A storefront is introduced through its first offer, which carries the seller's name and point
  // label. Other scopes introduce the venue, and while that is null only the pills appear. The
  // information pill depends on `scope.venue` and not on the venue record, so it is there even
  // before a page has been read.
  return (
    <DetailDisclosure title={shoppingCopy(language, 'about')} identity={view.scopeKey}>
      <View style={shoppingStyles.column}>
        {scope.kind === 'STOREFRONT' ? (
          <View>
            <OrvaText role="heading" style={kitStyles.heading}>
              {businessName(first?.seller_name || t('kelvo.seller'), language)}
            </OrvaText>
            <OrvaText style={kitStyles.muted}>
              {dotted(first?.point_label, venueName(venue, language) || first?.venue_name)}
            </OrvaText>
          </View>
        ) : (
          venue && (
            <PlaceIntroduction
              venue={venue}
              title={shoppingLabel(venueName(venue, language), language, shoppingCopy(language, 'markets'), 'market')}
              language={language}
              t={t}
            />
          )
        )}
        <PillGroup label={shoppingCopy(language, 'about')}>
          {listPill('OFFERS', t('kelvo.market.products'))}
          {listPill('SELLERS', t('kelvo.market.sellers'))}
          {scope.venue && (
            <BuyerCategoryPill
              title={shoppingCopy(language, 'about')}
              selected={panel === 'information'}
              onPress={() => open('information')}
            />
          )}
          <BuyerCategoryPill
            title={shoppingCopy(language, 'reviews')}
            selected={panel === 'reviews'}
            onPress={() => open('reviews')}
          />
        </PillGroup>
      </View>
    </DetailDisclosure>
  );
}

/** The offers of a city, a venue or a storefront. Mounted anew for each view key. */
export function RegisteredCatalogue(props: CatalogueProps) {
  const { scope, enabled, language, t, replacement, onZemraProfiles } = props;
  const catalogue = useOffers(props);
  // This version also counts reported changes and retries, so it can run ahead of
  // `props.refreshVersion`. Where props are spread into a child below, it must come after the
  // spread, or the older number would win.
  const { view, change, offers, refreshVersion } = catalogue;
  const { value: page, loading, stale, error } = offers;
  const [panel, setPanel] = useState<Panel>('catalogue');
  const scrollToTop = useContext(FrameScrollContext);
  // Every switch writes `showsSources`, so leaving the sources clears it: `open('sources')` stores
  // true and a following `open('catalogue')` stores false. Scrolling up matters because the panels
  // share one scrolling frame and the next one would otherwise appear at the old offset.
  function open(wanted: Panel) {
    setPanel(wanted);
    change({ showsSources: wanted === 'sources' });
    scrollToTop();
  }
  // Taken from `page` and not from `current`, so the last known offers stay listed when the page
  // has gone stale. Without a page this is an empty list.
  const inScope = itemsInScope(page?.items ?? [], scope, view.collection);
  // Null as soon as the page is stale or its read has failed. The venue, the price summary and the
  // first offer are taken from here, so none of them is presented as present fact on the strength
  // of an outdated page.
  const current = stale || error ? null : page;
  const venue = venueOfPage(current, scope);
  // A summary counts only for the group now chosen. If the view holds group 'g2' while the page
  // still carries the summary of 'g1', the ids differ and this is null, so prices of one group
  // never stand under the choice of another.
  const summary = current?.price_summary?.value?.group_id === view.comparison ? current.price_summary.value : null;
  // True only once a group is chosen and some page is there to judge by; before the first page
  // arrives nothing is reported as lacking.
  const lacksSummary = panel === 'comparison' && view.comparison !== null && !summary && page !== null;
  // The answer stands under a long list of groups, which goes while a chosen one is read.
  const [comparisons, setComparisons] = useState(0);
  // Zero until there is a page, then the number of choices made so far: after a second choice it
  // is 2 as soon as a page is present. The count must grow with each choice, since repeating the
  // same number would give the hook nothing new to react to.
  const answer = useRevealed(page ? comparisons : 0);

  // Panels exclude one another, while the state notes further down show whichever panel is open.
  // The loading note needs a missing page, so a reload keeps the old content in place. The empty
  // note needs a page that is neither partial nor stale, nothing in scope and no next page;
  // otherwise offers could still exist that were not seen. With `replacement` set, the
  // infrastructure, the way to other sources and the way to other points are left out.
  return (
    <View style={shoppingStyles.column}>
      {panel === 'reviews' && (
        <Card title={shoppingCopy(language, 'reviews')}>
          <Notice text={shoppingCopy(language, 'noReviews')} />
        </Card>
      )}
      {panel === 'information' && (
        <>
          <Card title={shoppingCopy(language, 'about')}>
            <Value
              title={shoppingCopy(language, 'address')}
              value={venue?.address || venue?.description || t('kelvo.unknown')}
            />
          </Card>
          {scope.venue && !replacement ? (
            <MarketInfrastructure
              {...props}
              market={scope.venue}
              country={scope.country}
              refreshVersion={refreshVersion}
            />
          ) : null}
        </>
      )}
      {panel === 'catalogue' && (
        <>
          <OfferList props={props} catalogue={catalogue} inScope={inScope} venue={venue} />
          <View style={kitStyles.row}>
            <Button
              compact
              secondary
              title={presentationText(language, 'comparePrices')}
              onPress={() => open('comparison')}
            />
            {!replacement && scope.kind === 'VENUE' && (
              <Button
                compact
                secondary
                title={presentationText(language, 'otherSources')}
                onPress={() => open('sources')}
              />
            )}
          </View>
        </>
      )}
      <About
        props={props}
        catalogue={catalogue}
        first={current ? inScope[0] : undefined}
        venue={venue}
        panel={panel}
        open={open}
      />
      {panel === 'comparison' && (
        <ComparisonPanel
          page={page}
          stale={stale}
          loading={loading}
          view={view}
          change={(changed) => {
            // The view changes first, then the choice is counted. Only a change that carries a
            // sort counts, so other changes made in the panel leave the reveal count as it was.
            change(changed);
            if (changed.sort) setComparisons(comparisons + 1);
          }}
          language={language}
          t={t}
        />
      )}
      {(summary || lacksSummary) && (
        <View ref={answer} collapsable={false}>
          {summary ? (
            <PriceSummaryCard summary={summary} language={language} t={t} />
          ) : (
            <Notice text={t(stale ? 'kelvo.market.lastKnown' : 'kelvo.market.noComparisonData')} />
          )}
        </View>
      )}
      {panel === 'sources' && (
        <>
          {onZemraProfiles && <Button compact secondary title={uxText(language, 'zemra')} onPress={onZemraProfiles} />}
          <MarketSources
            {...props}
            query={view.query}
            category={view.category}
            refreshVersion={refreshVersion}
            initialView={view.sourceView?.kind === 'ALL' ? null : view.sourceView}
            onViewChange={(sourceView) => change({ sourceView })}
            onCategory={(category) => change({ ...NEW_SELECTION, category })}
            onSource={props.onOffer}
          />
        </>
      )}
      {loading && !page && <ShoppingState language={language} state="loading" />}
      {error !== null && <ShoppingState language={language} state="error" retry={catalogue.retry} />}
      {stale && <ShoppingState language={language} state="stale" retry={catalogue.retry} />}
      {page?.partial === true && <Notice text={t('kelvo.scope.partial')} />}
      {page !== null && !page.partial && !stale && inScope.length === 0 && !offers.paging.onNext && (
        <ShoppingState language={language} state="empty" />
      )}
      {panel !== 'catalogue' && <Button secondary title={t('kelvo.back')} onPress={() => open('catalogue')} />}
      {panel === 'catalogue' && <PageTurns {...offers.paging} t={t} disabled={loading || !enabled} endsHere={stale} />}
      {scope.kind === 'STOREFRONT' && <Button secondary title={t('kelvo.market.products')} onPress={props.onMarket} />}
      {!replacement && scope.venue && (
        <Button secondary title={t('kelvo.scope.otherPoints')} onPress={props.onGlobal} />
      )}
    </View>
  );
}
