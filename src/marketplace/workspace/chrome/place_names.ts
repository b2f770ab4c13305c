import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import type { BuyerBasket } from '../../buyer/basket/basket_records';
import { venueName } from '../../discovery/places/commerce_search';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { uxText } from '../../ui_kit/copy/ux_text';
import { dotted } from '../../ui_kit/format/dotted';
import { basketLines } from '../../ui_kit/format/reads';
import type { BuyerState } from '../store/buyer_state';

export function cityNameOf(state: BuyerState, language: AppLanguage): string | null {
  return state.cityLabel ? territoryCityName(state.cityLabel, state.country_code, language) : null;
}

export function basketOriginLabel(basket: BuyerBasket | null, language: AppLanguage): string {
  const grouped = (basket?.validation?.venue_groups ?? [])
    .map(({ venue }) => venueName(venue, language))
    .filter(Boolean);
  const ofLines = (basket?.data.lines ?? []).map(
    ({ snapshot }) => venueName(snapshot.venue, language) || snapshot.market_name || snapshot.country_code,
  );
  return dotted(uxText(language, 'origin'), ...new Set(grouped.length ? grouped : ofLines));
}

/** Where the goods of a basket or an order lie; null unless all lie in one city. */
export function buyerGoodsContext(goods: unknown) {
  const snapshots = basketLines(goods).map((line) => fieldsOf(fieldsOf(line).snapshot));
  const country = textOf(snapshots[0]?.country_code);
  const city = textOf(snapshots[0]?.city_id);
  const isOneCity = snapshots.every((one) => one.country_code === country && one.city_id === city);
  if (!/^[A-Z]{2}$/.test(country) || !city || !isOneCity) return null;
  return { country, city };
}

export function basketMatchesBrowse(basket: BuyerBasket | null, country: string, city: string | null): boolean {
  const goods = buyerGoodsContext(basket);
  return goods?.country === country && goods.city === city;
}
