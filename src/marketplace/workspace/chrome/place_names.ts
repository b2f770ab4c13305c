import type { AppLanguage } from '../../../localisation/languages';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import type { BuyerBasket } from '../../buyer/basket/basket_records';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { uxText } from '../../ui_kit/copy/ux_text';
import type { BuyerState } from '../store/buyer_state';

export function cityNameOf(state: BuyerState, language: AppLanguage): string | null {
  const record = state.cityLabel ?? state.projection?.read.cities?.find(({ id }) => id === state.city_id);
  return record ? territoryCityName(record, state.country_code, language) : null;
}

export function basketOriginLabel(basket: BuyerBasket | null, language: AppLanguage): string {
  const grouped = (basket?.validation?.venue_groups ?? []).map(({ venue }) => venue?.name).filter(Boolean);
  const ofLines = (basket?.data.lines ?? []).map(
    ({ snapshot }) => textOf(fieldsOf(snapshot.venue).name) || snapshot.market_name || snapshot.country_code,
  );
  return [uxText(language, 'origin'), ...new Set(grouped.length ? grouped : ofLines)].filter(Boolean).join(' · ');
}

export function basketMatchesBrowse(basket: BuyerBasket | null, country: string, city: string | null): boolean {
  const lines = basket?.data.lines ?? [];
  return (
    lines.length > 0 && lines.every(({ snapshot }) => snapshot.country_code === country && snapshot.city_id === city)
  );
}
