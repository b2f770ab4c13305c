/*
 * Draws the heading over a venue's goods and the pills that choose an arrival filter. It keeps no
 * state: the chosen filter comes in as a prop, and a press hands the new one to the parent. For
 * observed finds the pills stand above the collection's heading at all times. Otherwise the title
 * and its link to new arrivals give way to a scrolling row of pills once a filter is chosen.
 */
import { Pressable, ScrollView, View } from 'react-native';
import type { AppLanguage } from '../../../../localisation/languages';
import { kitStyles } from '../../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../../visual_kit/shop/orva_text';
import { dotted } from '../../../ui_kit/format/dotted';
import type { VenueRecord } from '../../places/commerce_search';
import { venueKind, venueName } from '../../places/commerce_search';
import { foodText } from '../../shopping/food_text';
import { BuyerCategoryPill, PillGroup } from '../../shopping/pill';
import { shoppingStyles } from '../../shopping/shopping_styles';
import type { Arrival } from './arrivals';
import { cataloguePresentationText, catalogueUnknownText } from './catalogue_copy';

/**
 * A kind not listed here, or a venue not yet known, gets the market title.
 */
const TITLES: Readonly<Record<string, 'chooseShop' | 'branch' | 'shop'>> = {
  SHOPPING_CENTER: 'chooseShop',
  SUPERMARKET: 'branch',
  STORE: 'shop',
};

export function BuyerCatalogueHeading({
  language,
  venue,
  arrival,
  onArrival,
  observed = false,
}: {
  language: AppLanguage;
  venue: VenueRecord | null;
  arrival: Arrival;
  /**
   * Receives null when "all" is pressed; outside the observed layout that brings the title back.
   */
  onArrival: (arrival: Arrival) => void;
  observed?: boolean;
}) {
  // The key's type is taken from the copy table's own function, so a key the table doesn't have
  // fails to compile.
  const text = (key: Parameters<typeof cataloguePresentationText>[1]) => cataloguePresentationText(language, key);
  const kind = venueKind(venue) ?? '';
  // Selection is an exact match: with ANY_NEW chosen, the pills for the two narrower labels stay
  // unselected, although items with those labels pass the filter.
  const pill = (filter: Arrival, title: string) => (
    <BuyerCategoryPill title={title} selected={arrival === filter} onPress={() => onArrival(filter)} />
  );
  // Both layouts use this one element, which works because they exclude each other through
  // observed.
  const all = pill(null, foodText(language, 'all'));
  // The preparation notice depends on the kind and the missing mode alone, so it can appear in
  // either layout and under any filter.
  return (
    <View style={shoppingStyles.column}>
      {observed && (
        <>
          <View style={shoppingStyles.touchRow}>
            <View style={shoppingStyles.badge}>
              <OrvaIcon name="user-round" size={20} />
            </View>
            <OrvaText style={[shoppingStyles.name, shoppingStyles.fill]}>
              {dotted(text('observed'), venueName(venue, language))}
            </OrvaText>
          </View>
          <PillGroup label={text('newArrivals')}>
            {all}
            {pill('NEW_IN_ORVA', text('newInOrva'))}
            {pill('NEW_ARRIVAL', text('arrivals'))}
          </PillGroup>
        </>
      )}
      {(observed || !arrival) && (
        <View style={shoppingStyles.touchRow}>
          <OrvaText role="heading" style={[kitStyles.heading, shoppingStyles.fill]}>
            {text(observed ? 'inCollection' : (TITLES[kind] ?? 'market'))}
          </OrvaText>
          {!observed && (
            <Pressable role="button" onPress={() => onArrival('ANY_NEW')} style={shoppingStyles.touchRow}>
              <OrvaText style={shoppingStyles.name}>{text('new')}</OrvaText>
              <OrvaIcon name="arrow-right" size={18} />
            </Pressable>
          )}
        </View>
      )}
      {kind === 'SUPERMARKET' && !venue?.preparation_mode && (
        <OrvaText style={kitStyles.muted}>{catalogueUnknownText(language, 'preparation')}</OrvaText>
      )}
      {arrival !== null && !observed && (
        <ScrollView keyboardShouldPersistTaps="handled" horizontal showsHorizontalScrollIndicator={false}>
          <PillGroup label={text('newArrivals')}>
            {all}
            {pill('ANY_NEW', text('arrivals'))}
            {pill('NEW_IN_ORVA', text('newInOrva'))}
            {pill('NEW_ARRIVAL', text('arrived'))}
          </PillGroup>
        </ScrollView>
      )}
    </View>
  );
}
