/*
 * Narrows the places of one market's map pack in two steps and shows them on a map and in paged
 * cards. The chosen layer feeds both the map and the list, while the submitted search narrows the
 * list alone. The component keeps no state of its own: presses and typing go through the session's
 * `set`, and the values to show arrive in `state`. Setting a new search or layer also returns to
 * page 0, since the old page number may lie past the end of a shorter list.
 */
import { type ComponentType, useContext, useMemo, useRef } from 'react';
import { View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { textOf } from '../../../../toolkit/lenient_values';
import { Button } from '../../../ui_kit/controls/button';
import { Card } from '../../../ui_kit/controls/card';
import { Field } from '../../../ui_kit/controls/field';
import { Notice } from '../../../ui_kit/controls/notice';
import { Value } from '../../../ui_kit/controls/value';
import { VisibleActions } from '../../../ui_kit/controls/visible_actions';
import type { Translate } from '../../../ui_kit/copy/language_from_t';
import { FrameRevealContext } from '../../../ui_kit/frame/frame_scroll';
import type { CommerceMapProps } from '../commerce_map_props';
import type { MarketMapFeature } from './map_pack';
import type { MarketMapPackResult } from './map_pack_cache';
import { Heading, Pager, pageOf } from './market_lists';
import { MARKET_MAP_KINDS, marketMapKind } from './market_map_kinds';
import type { MarketMapSession, MarketMapState } from './market_map_session';
import { marketMapText } from './market_map_text';

/**
 * Longer input is cut, not refused: of 120 typed characters the first 100 stay.
 */
const LONGEST_SEARCH = 100;
/**
 * A place's state is looked up only in a confirmed pack. With `confirmed` false, even a place
 * marked OPEN_VERIFIED falls to UNKNOWN and reads as accessUnknown, as does a place without a
 * state.
 */
const ACCESS = { OPEN_VERIFIED: 'accessOpen', CLOSED: 'accessClosed', UNKNOWN: 'accessUnknown' } as const;

/**
 * Looks through the names in all languages at once, so a place is also found by a name that its
 * card doesn't show. Without a search every place matches, because any string includes the empty
 * one.
 */
const mentions = ({ label, display_names, address_text }: MarketMapFeature, search: string) =>
  [label, ...Object.values(display_names), address_text]
    .join(' ')
    .toLocaleLowerCase()
    .includes(search.toLocaleLowerCase());

/** The search, the layers, the map and the list of a market's places. */
export function MarketPlaces({
  pack: { wire, content },
  state: { confirmed, typedSearch, search, kind, placePage, selected, route },
  session: { set },
  language,
  country,
  t,
  MapComponent,
}: {
  pack: MarketMapPackResult;
  state: MarketMapState;
  session: MarketMapSession;
  language: AppLanguage;
  /**
   * Used only when the pack names no market country.
   */
  country: string;
  t: Translate;
  MapComponent?: ComponentType<CommerceMapProps>;
}) {
  const text = (key: Parameters<typeof marketMapText>[1]) => marketMapText(language, key);
  // Memoised so that the map gets the same array while a search is typed; a new one comes only
  // with new content or another layer.
  const layer = useMemo(() => content.features.filter((feature) => !kind || feature.kind === kind), [content, kind]);
  const places = layer.filter((feature) => mentions(feature, search));
  // Taken from the whole content, not from `layer`: otherwise choosing one layer would remove the
  // buttons of the others.
  const kinds = MARKET_MAP_KINDS.filter((each) => content.features.some((feature) => feature.kind === each));
  const map = useRef<View>(null);
  const reveal = useContext(FrameRevealContext);
  /** The map may lie many places above. */
  function show(id: string) {
    set({ selected: id });
    reveal(map.current);
  }
  return (
    <>
      <Field
        title={text('search')}
        value={typedSearch}
        onChange={(typed) => set({ typedSearch: typed.slice(0, LONGEST_SEARCH) })}
      />
      <Button title={text('search')} onPress={() => set({ search: typedSearch.trim(), placePage: 0 })} />
      <Button title={text('clear')} secondary onPress={() => set({ typedSearch: '', search: '', placePage: 0 })} />
      <Heading text={text('layers')} />
      <VisibleActions accessibilityLabel={text('layers')}>
        {['', ...kinds].map((each) => (
          <Button
            key={each}
            title={each ? marketMapKind(language, each) : text('all')}
            compact
            checked={each === kind}
            onPress={() => set({ kind: each, placePage: 0 })}
          />
        ))}
      </VisibleActions>
      {MapComponent && (
        <View ref={map} collapsable={false}>
          <MapComponent
            country={wire.market?.country_code ?? country}
            venues={[]}
            t={t}
            marketFeatures={layer}
            selectedFeature={selected}
            onSelectFeature={(id) => set({ selected: id })}
            marketRoute={confirmed ? route : null}
          />
        </View>
      )}
      <Heading text={text('objects')} />
      {pageOf(places, placePage).map((place) => (
        <Card key={place.id} title={textOf(place.display_names[language]) || place.label}>
          <Value title={marketMapKind(language, place.kind)} value={place.address_text || place.public_direction} />
          <Notice text={text(ACCESS[(confirmed && wire.feature_states?.[place.id]?.state) || 'UNKNOWN'])} />
          {!place.source?.field_verified && <Notice text={text('unverified')} />}
          <Value title={text('source')} value={place.source?.attribution || text('unverified')} />
          <Button title={text('show')} secondary={place.id !== selected} onPress={() => show(place.id)} />
        </Card>
      ))}
      <Pager language={language} count={places.length} page={placePage} onPage={(page) => set({ placePage: page })} />
    </>
  );
}
