/*
 * Lets a buyer look for places in one city, as a short list on the home or as a full view with
 * search words, kind filters and a map. The controls only change local state. That state is
 * gathered into one question, usePlaceSearch answers it, and the list, the map and the card of the
 * chosen place all draw from the same page. A view area reported by the map becomes part of the
 * question, so moving the map narrows the list as well.
 */
import type { ComponentType } from 'react';
import { useContext, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppLanguage } from '../../../localisation/languages';
import { onFirstTap } from '../../../platform/double_tap';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { PageTurns } from '../../ui_kit/controls/page_turns';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { FrameRevealContext } from '../../ui_kit/frame/frame_scroll';
import type { CommerceMapProps, VisibleArea } from '../map/commerce_map_props';
import type { BrowsingProps } from '../reads/commerce_changes';
import { BuyerCategoryPill, PillGroup } from '../shopping/pill';
import { buyerPlacesHeading, mallLabel, placeRefineText, placeText } from '../shopping/place_copy';
import { ShoppingSearch } from '../shopping/shopping_search';
import { ShoppingState } from '../shopping/shopping_state';
import { shoppingStyles } from '../shopping/shopping_styles';
import type { CommerceVenue, PlaceKind } from './commerce_search';
import { PlaceCard } from './place_card';
import { usePlaceSearch } from './use_place_search';

export type BuyerPlacesProps = BrowsingProps & {
  country: string;
  city: string;
  cityName?: string | null;
  MapComponent?: ComponentType<CommerceMapProps>;
  /** The short list of the shopping home. */
  home?: boolean;
  /**
   * This and initialKind only seed the state; a later change of either prop leaves the words and
   * the kind as the person has them.
   */
  initialQuery?: string;
  initialKind?: PlaceKind | null;
  onVenue: (venue: CommerceVenue) => void;
  onCatalogue?: () => void;
};

/**
 * Offers the kinds in one row and, once a store kind is chosen, a second row that splits stores.
 * With SUPERMARKET chosen, the first row marks stores through isStore, while the second marks
 * supermarkets because there the kind equals the pill's own.
 */
function KindFilters({
  kind,
  onKind,
  language,
}: {
  kind: PlaceKind | null;
  onKind: (kind: PlaceKind | null) => void;
  language: AppLanguage;
}) {
  const isStore = kind === 'STORE' || kind === 'SUPERMARKET';
  // Passing undefined for selected brings back the default comparison, which is how the malls pill
  // can give a label and still be marked by its own kind.
  const pill = (own: PlaceKind | null, title: string, selected = kind === own, label?: string) => (
    <BuyerCategoryPill title={title} label={label} selected={selected} onPress={() => onKind(own)} />
  );
  return (
    <>
      <PillGroup label={placeText(language, 'filters')}>
        {pill(null, shoppingCopy(language, 'all'))}
        {pill('MARKET', placeText(language, 'markets'))}
        {pill('STORE', placeText(language, 'stores'), isStore)}
        {pill('SHOPPING_CENTER', placeText(language, 'malls'), undefined, mallLabel(language))}
      </PillGroup>
      {isStore && (
        <PillGroup label={placeText(language, 'stores')}>
          {pill('STORE', placeRefineText(language, 'ordinaryStores'))}
          {pill('SUPERMARKET', placeRefineText(language, 'supermarkets'))}
        </PillGroup>
      )}
    </>
  );
}

export function BuyerPlaces(props: BuyerPlacesProps) {
  const {
    country,
    city,
    enabled,
    language,
    t,
    MapComponent,
    home = false,
    initialQuery = '',
    onVenue,
    onCatalogue,
  } = props;
  // Typing changes the draft alone. The query, and with it the question, changes only on
  // submitting, so no read starts for each letter.
  const [draft, setDraft] = useState(initialQuery);
  const [query, setQuery] = useState(initialQuery);
  // Goes up with every submitted search, so the same words sent twice still reach the read as a
  // new search.
  const [searches, setSearches] = useState(0);
  const [kind, setKind] = useState(props.initialKind ?? null);
  const [isMap, setMap] = useState(false);
  const [showsFilters, setShowsFilters] = useState(false);
  const [selected, setSelected] = useState<string | null>(null);
  // The area is kept with the key it was reported under. After a change of person, generation,
  // country or city the keys differ and the old area drops out of the question at once, without an
  // effect to reset it.
  const [searched, setSearched] = useState<{ areaKey: string; area: VisibleArea } | null>(null);
  const areaKey = JSON.stringify([props.actor, props.generation, country, city]);
  // Spreading false adds no fields, so without a matching area the question covers the whole city.
  // A kind of null turns into undefined, which JSON leaves out of the search key.
  const question = {
    country_code: country,
    city_id: city,
    search_mode: 'PLACES',
    query,
    venue_kind: kind ?? undefined,
    ...(searched?.areaKey === areaKey && searched.area),
    limit: home ? 6 : 12,
  } as const;
  // A refused read also clears the selection, so a place chosen before it doesn't reopen by itself
  // when results come back.
  const {
    value: page,
    loading,
    stale,
    error,
    reader,
    paging,
  } = usePlaceSearch({ ...props, searches }, question, () => setSelected(null));
  const venues = page?.results ?? [];
  // Looked up in the current page, so the card goes away when a page turn or a new search no
  // longer contains the selected place.
  const chosen = venues.find(({ venue_id }) => venue_id === selected);
  // While a read is running or after one has failed, the listed places stay visible but can't be
  // opened.
  const disabled = !enabled || loading || error !== null;
  // The home has more above the list than its heading.
  const list = useRef<View>(null);
  const reveal = useContext(FrameRevealContext);

  // With a page at hand a failure is told as stale and retried in place; with none it is an error,
  // and retrying begins at the first page. The empty message waits until nothing is loading or
  // stale, so it isn't shown for a list that is still in doubt.
  return (
    <View style={shoppingStyles.column}>
      {home ? (
        <View style={shoppingStyles.touchRow}>
          <OrvaText role="heading" style={[kitStyles.heading, shoppingStyles.fill]}>
            {buyerPlacesHeading(language, props.cityName)}
          </OrvaText>
          {onCatalogue && (
            <BuyerCategoryPill title={placeText(language, 'catalogue')} disabled={!enabled} onPress={onCatalogue} />
          )}
        </View>
      ) : (
        <>
          <ShoppingSearch
            language={language}
            label={placeText(language, 'search')}
            value={draft}
            onChange={setDraft}
            onSearch={() => {
              // Only the query is trimmed: for " rice " the search runs on "rice" while the field
              // keeps what was typed.
              setQuery(draft.trim());
              setSearches(searches + 1);
            }}
            disabled={!enabled}
          />
          <View style={shoppingStyles.touchRow}>
            <View style={shoppingStyles.fill}>
              <PillGroup>
                <BuyerCategoryPill
                  title={shoppingCopy(language, 'list')}
                  selected={!isMap}
                  onPress={() => {
                    setMap(false);
                    // Without this the list would stay limited to the area last seen on a map that
                    // is no longer there.
                    setSearched(null);
                  }}
                />
                <BuyerCategoryPill
                  title={shoppingCopy(language, 'map')}
                  selected={isMap}
                  onPress={() => setMap(true)}
                />
              </PillGroup>
            </View>
            <Pressable
              role="button"
              aria-label={placeText(language, 'filters')}
              aria-expanded={showsFilters}
              onPress={onFirstTap(() => setShowsFilters(!showsFilters))}
              style={[shoppingStyles.add, kind === null && styles.plain]}
            >
              <OrvaIcon name="sliders-horizontal" size={20} />
            </Pressable>
          </View>
          {showsFilters && <KindFilters kind={kind} onKind={setKind} language={language} />}
          {isMap && MapComponent && (
            <MapComponent
              placePicker
              presentationHeight={270}
              country={country}
              venues={venues}
              selected={selected}
              onSelect={setSelected}
              onArea={(area) => setSearched({ areaKey, area })}
              viewportBinding={areaKey}
              preserveReadViewport
              t={t}
            />
          )}
        </>
      )}
      {loading && !page && <ShoppingState language={language} state="loading" />}
      {(stale || error !== null) && (
        <ShoppingState
          language={language}
          state={page ? 'stale' : 'error'}
          retry={page ? reader.retry : reader.first}
        />
      )}
      {page?.results.length === 0 && !loading && !stale && <ShoppingState language={language} state="empty" />}
      {chosen && (
        <PlaceCard
          venue={chosen}
          openLabel={t('kelvo.map.openVenue')}
          disabled={disabled}
          onOpen={() => onVenue(chosen)}
          language={language}
          t={t}
        />
      )}
      <View ref={list} collapsable={false}>
        {venues.map((venue) => (
          <PlaceCard
            key={venue.venue_id}
            compact
            venue={venue}
            disabled={disabled}
            onOpen={() => onVenue(venue)}
            language={language}
            t={t}
          />
        ))}
      </View>
      <PageTurns
        {...paging}
        t={t}
        disabled={!enabled || loading}
        endsHere={stale || error !== null}
        onTurned={() => reveal(list.current)}
      />
    </View>
  );
}

/**
 * Worn by the filter button while no kind is chosen, so an active filter remains noticeable with
 * the pills folded away.
 */
const styles = StyleSheet.create({ plain: { backgroundColor: orvaColors.pale } });
