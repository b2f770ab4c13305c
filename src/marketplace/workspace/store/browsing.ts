import { type CommerceRegionHint, commerceCityMatches } from '../../../localisation/commerce_coverage';
import type { BuyerStore } from './buyer_store';
import { type City, isShoppingCountry, readCities } from './cities';
import { NO_SHOP, openTab } from './tabs';

export function choosePlace({ owner, get, set }: BuyerStore, country: string, city: City | null): void {
  const city_id = city?.id ?? null;
  set({ manualEpoch: get().manualEpoch + 1, country_code: country, city_id, cityLabel: city, offset: 0, ...NO_SHOP });
  owner.runtime.saveBuyerBrowsing({ country, city: city_id }).catch(() => undefined);
}

/**
 * Puts the buyer where they were last, or where the hint says, unless they choose meanwhile. Answers whether the
 * information window was seen.
 */
export async function restoreBrowsing(
  store: BuyerStore,
  hint: CommerceRegionHint | null,
  isCurrent: () => boolean,
): Promise<boolean> {
  const { owner, get, set } = store;
  const saved = await owner.runtime.loadBuyerBrowsing().catch(() => null);
  const infoSeen = saved?.infoSeen === true;
  if (!isCurrent()) return infoSeen;
  const isOpen = () => isCurrent() && get().manualEpoch === 0;
  const country = [saved?.country, hint?.country].find(isShoppingCountry);
  const storedCity = (country === saved?.country && saved?.city) || null;
  // The stored city holds until the server says otherwise, so that a bad connection keeps nobody out.
  if (country && isOpen())
    set({ country_code: country, ...(storedCity && { city_id: storedCity, choosingCity: false }) });
  set({ restored: true });

  const guess = !saved?.country && hint?.supported ? hint : null;
  if (!country || !(storedCity || guess)) return infoSeen;
  const cities = await readCities(owner.api, country).catch(() => null);
  if (!cities || !isOpen()) return infoSeen;
  const city = cities.find((one) => (guess ? commerceCityMatches(one, guess) : one.id === storedCity));
  if (city) set({ city_id: city.id, cityLabel: city, choosingCity: false });
  else if (storedCity) openTab(store, 'markets', { city_id: null, choosingCity: true, ...NO_SHOP });
  return infoSeen;
}
