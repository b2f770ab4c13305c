import type { CommerceSearchQuery } from '../places/commerce_search';

export type DiscoveryFilters = Omit<
  CommerceSearchQuery,
  | 'country_code'
  | 'city_id'
  | 'venue_id'
  | 'search_mode'
  | 'search_epoch'
  | 'query'
  | 'recipient_destination'
  | 'limit'
  | 'cursor'
>;

const KINDS = ['MARKET', 'SUPERMARKET', 'STORE', 'PARTNER_VENUE'];
const PAYMENTS = ['CASH_AT_PICKUP', 'PARTICIPANT_PHONE_TRANSFER', 'EXTERNAL_POS_AT_VENUE', 'MODE_B_CASH_AT_HANDOFF'];
const SWITCHES = new Map<string, keyof DiscoveryFilters>([
  ['OPEN_NOW', 'open_now'],
  ['APPROVED_PARTNER', 'approved_partner'],
  ['DELIVERY_AVAILABLE', 'delivery_available'],
  ['CURRENT_SOURCES', 'current_sources_only'],
]);

export function isApplied(filters: DiscoveryFilters, code: string): boolean {
  const member = SWITCHES.get(code);
  return member ? filters[member] === true : filters.venue_kind === code || filters.payment_method === code;
}

/** Applies a code, or lifts it when it is applied. */
export function setFilter(filters: DiscoveryFilters, code: string): DiscoveryFilters {
  const isOn = isApplied(filters, code);
  if (KINDS.includes(code)) return { ...filters, venue_kind: isOn ? undefined : code };
  if (PAYMENTS.includes(code)) return { ...filters, payment_method: isOn ? undefined : code };
  const member = SWITCHES.get(code);
  return member ? { ...filters, [member]: !isOn } : filters;
}
