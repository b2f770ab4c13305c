import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { readUntilAnswered } from '../../../core_api/read_until_answered';
import { COMMERCE_COUNTRIES } from '../../../localisation/commerce_coverage';
import { CompactSelect } from '../../../visual_kit/shop/compact_select';
import { buyerLocationText } from '../../discovery/places/location_text';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { territoryCityName, territoryCountryName } from '../../ui_kit/copy/territory_names';
import { cityNameOf } from '../chrome/place_names';
import { choosePlace } from '../store/browsing';
import { readOf } from '../store/buyer_state';
import { type City, isShoppingCountry, readCities } from '../store/cities';
import { continueFromHome } from '../store/tabs';
import { useBuyerState, useWorkspace } from '../workspace_context';
import { BuyerCountryCitySelection, BuyerShoppingLocationChoice } from './city_choice';

/** The city where the phone is, if it can be shopped in. Its country may not be the one whose cities are listed. */
function useCityHere(): City | null {
  const { workspace, shoppingLocation } = useWorkspace();
  const isBound = useBuyerState(({ session }) => session.active && session.actor !== null);
  const [cities, setCities] = useState<readonly City[]>([]);
  const country = shoppingLocation?.country_code;
  useEffect(() => {
    if (!isBound || !isShoppingCountry(country)) return;
    return readUntilAnswered(async () => {
      setCities(await readCities(workspace.owner.api, country));
      return true;
    });
  }, [workspace, isBound, country]);
  return cities.find(({ id }) => id === shoppingLocation?.city_id) ?? null;
}

/** The home while the buyer says where to shop. */
export function HomeCityChoice() {
  const { workspace, language, t } = useWorkspace();
  const here = useCityHere();
  const { code, city, changing, read, isRead, active, cityName } = useBuyerState((state) => ({
    code: state.country_code,
    city: state.city_id,
    changing: state.changingCity,
    read: state.projection?.read.cities,
    isRead: readOf(state).cities !== undefined,
    active: state.session.active,
    cityName: cityNameOf(state, language),
  }));
  const found = (read ?? []).filter((one) => one.country_code === code);
  const countries = COMMERCE_COUNTRIES.map((value) => ({ value, label: territoryCountryName(value, language) }));
  const cities = found.map((one) => ({ value: one.id, label: territoryCityName(one, code, language) }));
  const onCountry = (value: string) => choosePlace(workspace, value, null);
  const onCity = (id: string) => choosePlace(workspace, code, found.find((one) => one.id === id) ?? null);
  return (
    <BuyerShoppingLocationChoice
      footerManaged
      language={language}
      changing={changing}
      selectedCityName={cityName}
      canUseLocation={here !== null}
      onUseLocation={() => here?.country_code && choosePlace(workspace, here.country_code, here)}
      canContinue={city !== null}
      onContinue={() => continueFromHome(workspace)}
      selectors={
        changing ? (
          <BuyerCountryCitySelection
            {...{ language, city, countries, onCountry, onCity }}
            cities={isRead || cities.length > 0 ? cities : undefined}
            country={code}
            identity={code}
            enabled={active}
          />
        ) : (
          <>
            <CompactSelect
              style={styles.select}
              title={t('kelvo.destinationCountry')}
              placeholder={buyerLocationText(language, 'chooseCountry')}
              value={code}
              options={countries}
              onChange={onCountry}
            />
            <CompactSelect
              style={styles.select}
              identity={code}
              title={shoppingCopy(language, 'city')}
              placeholder={shoppingCopy(language, 'chooseCity')}
              value={city}
              options={cities}
              onChange={onCity}
            />
          </>
        )
      }
    />
  );
}

const styles = StyleSheet.create({ select: { minHeight: 52, paddingHorizontal: 14 } });
