import { Pressable, StyleSheet, View } from 'react-native';
import { commerceCoverageText } from '../../../localisation/commerce_coverage';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';
import { mallLabel, placeRefineText, placeText } from '../../discovery/shopping/place_copy';
import { ShoppingSearch } from '../../discovery/shopping/shopping_search';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { buyerCitySelectionAction, buyerHomeText } from '../chrome/home_copy';
import { basketOriginLabel, cityNameOf } from '../chrome/place_names';
import { basketOf } from '../store/buyer_state';
import { openPlaces } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { PlacesPage } from './browsing_pages';
import { CityChange, FirstCityChoice } from './city_choice';

function SearchAndShortcuts({ disabled }: { disabled: boolean }) {
  const { workspace, language } = useWorkspace();
  const query = useBuyerState((state) => state.placesQuery);
  const tiles = [
    ['MARKET', 'store', placeText(language, 'markets')],
    ['STORE', 'shopping-bag', placeText(language, 'stores')],
    ['SUPERMARKET', 'shopping-basket', placeRefineText(language, 'supermarkets')],
    ['SHOPPING_CENTER', 'building2', mallLabel(language)],
  ] as const;
  return (
    <>
      <ShoppingSearch
        language={language}
        label={placeText(language, 'search')}
        value={query}
        disabled={disabled}
        onChange={(placesQuery) => workspace.set({ placesQuery })}
        onSearch={() => openPlaces(workspace)}
      />
      <View style={styles.tiles}>
        {tiles.map(([kind, icon, label]) => (
          <Pressable
            key={kind}
            role="button"
            aria-label={label}
            disabled={disabled}
            onPress={() => openPlaces(workspace, kind)}
            style={[styles.tile, disabled && styles.off]}
          >
            <OrvaIcon name={icon} size={22} />
            <OrvaText style={styles.name}>{label}</OrvaText>
          </Pressable>
        ))}
      </View>
    </>
  );
}

function BuyerHomeBasketNotice() {
  const { language } = useWorkspace();
  const basket = useBuyerState((state) => (basketOf(state)?.buyer_id === state.session.actor ? basketOf(state) : null));
  if (!basket?.data.lines.length) return null;
  return (
    <View style={styles.saved}>
      <OrvaIcon name="shopping-basket" />
      <View style={styles.savedText}>
        <OrvaText style={styles.name}>{buyerHomeText(language, 'cartSaved')}</OrvaText>
        <OrvaText>{[basketOriginLabel(basket, language), basket.data.lines.length].join(' · ')}</OrvaText>
      </View>
    </View>
  );
}

export function HomePage() {
  const { language } = useWorkspace();
  const { hasCity, choosingCity, changingCity } = useBuyerState(({ city_id, choosingCity, changingCity }) => ({
    hasCity: city_id !== null,
    choosingCity,
    changingCity,
  }));
  return (
    <View style={styles.page}>
      {!hasCity && <Notice text={commerceCoverageText(language)} />}
      {choosingCity && (changingCity ? <CityChange /> : <FirstCityChoice />)}
      {!choosingCity && (
        <>
          <SearchAndShortcuts disabled={!hasCity} />
          <PlacesPage home />
          <BuyerHomeBasketNotice />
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
  const disabled = useBuyerState((state) => !state.city_id || state.writing);
  function goOn() {
    const { choosingCity, changingCity } = workspace.get();
    workspace.set({ choosingCity: false });
    if (!(choosingCity && changingCity)) openPlaces(workspace);
  }
  return <Button presentation="primary" title={title} disabled={disabled} onPress={goOn} />;
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexGrow: 1,
    flexBasis: '45%',
    gap: 6,
    padding: 12,
    borderWidth: 1,
    borderColor: orvaColors.border,
    borderRadius: 14,
    backgroundColor: orvaColors.surface,
  },
  off: { opacity: 0.45 },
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
