import { type CommerceRegionHint, commerceCityMatches } from '../../../localisation/commerce_coverage';
import type { Fields } from '../../../toolkit/lenient_values';
import type { BuyerState } from './buyer_state';
import type { BuyerStore, Workspace } from './buyer_store';
import { isShoppingCountry, readCities } from './cities';

export function choosePlace({ owner, get, set }: BuyerStore, country: string, city: (Fields & { id: string }) | null) {
  const city_id = city?.id ?? null;
  const manualEpoch = get().manualEpoch + 1;
  set({ manualEpoch, country_code: country, city_id, cityLabel: city, shopping: null, selected: null, offset: 0 });
  owner.runtime.saveBuyerBrowsing({ country, city: city_id }).catch(() => undefined);
}

/** Puts the buyer where they were last, or where the hint says. Answers whether the information window was seen. */
export async function restoreBrowsing(
  { owner, get, set }: Workspace,
  hint: CommerceRegionHint | null,
  isCurrent: () => boolean,
): Promise<boolean> {
  const saved = await owner.runtime.loadBuyerBrowsing().catch(() => null);
  const country = saved?.country ?? hint?.country;
  const isOpen = () => isCurrent() && get().manualEpoch === 0 && !get().city_id;
  if (isShoppingCountry(country) && isOpen()) {
    const cities = await readCities(owner.api, country).catch(() => null);
    const city = cities?.find((one) =>
      saved?.country ? one.id === saved.city : hint && commerceCityMatches(one, hint),
    );
    // Without a connection the stored city holds, though its name isn't known.
    const city_id = cities ? (city?.id ?? null) : (saved?.city ?? null);
    const place: Partial<BuyerState> = { country_code: country, city_id, cityLabel: city ?? null };
    if (isOpen()) set({ ...place, choosingCity: !city_id });
  }
  return saved?.infoSeen === true;
}
