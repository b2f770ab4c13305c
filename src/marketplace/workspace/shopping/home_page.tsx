/*
 * Draws the buyer's home and the button that leads on from it, both out of the shared buyer state.
 * While a city is being chosen the page body is the city choice alone; otherwise it holds the
 * search, the shortcuts, the places and, once the buyer's own editable basket has lines, a notice
 * about it. Without a city the coverage notice stands on top, and search and shortcuts are
 * disabled. What is typed goes straight back into the state, so the search term is already there
 * when openPlaces is called.
 */
import { StyleSheet, View } from 'react-native';
import { commerceCoverageText } from '../../../localisation/commerce_coverage';
import type { AppLanguage } from '../../../localisation/languages';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { placeText } from '../../discovery/shopping/place_copy';
import { ShoppingSearch } from '../../discovery/shopping/shopping_search';
import { ShoppingShortcuts } from '../../discovery/shopping/shopping_shortcuts';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { buyerCitySelectionAction, buyerHomeText } from '../chrome/home_copy';
import { basketOriginLabel, cityNameOf } from '../chrome/place_names';
import { openBasketOf } from '../store/buyer_state';
import { continueFromHome, openPlaces } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { PlacesPage } from './browsing_pages';
import { HomeCityChoice } from './home_city';

/**
 * Checks nothing itself: the page decides whether there is a basket worth showing. An origin
 * "Bazaar" with a count of 3 gives the second line "Bazaar · 3".
 */
export function BuyerHomeBasketNotice({
  language,
  count,
  origin,
}: {
  language: AppLanguage;
  count: number;
  origin: string;
}) {
  return (
    <View style={styles.saved}>
      <OrvaIcon name="shopping-basket" />
      <View style={styles.savedText}>
        <OrvaText style={styles.name}>{buyerHomeText(language, 'cartSaved')}</OrvaText>
        <OrvaText>{[origin, count].join(' · ')}</OrvaText>
      </View>
    </View>
  );
}

export function HomePage() {
  const { workspace, language } = useWorkspace();
  // The two flags are independent. With a city set and choosingCity true, the city choice appears
  // without the coverage notice.
  const { hasCity, choosingCity, query } = useBuyerState((state) => ({
    hasCity: state.city_id !== null,
    choosingCity: state.choosingCity,
    query: state.placesQuery,
  }));
  // A basket that belongs to another actor, isn't editable or was read for another view comes out
  // as null here, which makes the count 0 and hides the notice.
  const basket = useBuyerState((state) =>
    openBasketOf(state)?.buyer_id === state.session.actor ? openBasketOf(state) : null,
  );
  // Counts lines, not pieces: two lines of five pieces each give 2.
  const count = basket?.data.lines.length ?? 0;
  return (
    <View style={styles.page}>
      {!hasCity && <Notice text={commerceCoverageText(language)} />}
      {choosingCity ? (
        <HomeCityChoice />
      ) : (
        <>
          <ShoppingSearch
            language={language}
            label={placeText(language, 'search')}
            value={query}
            disabled={!hasCity}
            onChange={(placesQuery) => workspace.set({ placesQuery })}
            onSearch={() => openPlaces(workspace)}
          />
          <ShoppingShortcuts
            catalogueInHeading
            language={language}
            disabled={!hasCity}
            onPlaces={(kind) => openPlaces(workspace, kind)}
          />
          <PlacesPage home />
          {count > 0 && (
            <BuyerHomeBasketNotice language={language} count={count} origin={basketOriginLabel(basket, language)} />
          )}
        </>
      )}
    </View>
  );
}

export function HomeButton() {
  const { workspace, language } = useWorkspace();
  const title = useBuyerState((state) =>
    state.choosingCity
      ? buyerCitySelectionAction(language, state.changingCity ? cityNameOf(state, language) : null)
      : buyerHomeText(language, 'continueShopping'),
  );
  // A running read doesn't disable the button, but a running write does, and so does a missing
  // city.
  const disabled = useBuyerState((state) => !state.city_id || state.writing);
  return (
    <Button presentation="primary" title={title} disabled={disabled} onPress={() => continueFromHome(workspace)} />
  );
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  name: { fontSize: 14, fontWeight: '600' },
  saved: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 14,
    backgroundColor: orvaColors.soft,
  },
  savedText: { flex: 1 },
});
