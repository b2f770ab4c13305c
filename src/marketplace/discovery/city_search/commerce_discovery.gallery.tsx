/*
 * Sets up sample scenes of the place search, fed from fixed data in place of a server.
 * `sampleSearch` answers each search from `VENUES`, `Scene` wraps it in an API object with just
 * the two methods defined here, and `scenes` varies the starting venue and the last-known flag.
 */
import { useState } from 'react';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { setEditionTexts } from '../../../localisation/translate';
import { OrvaFontsBoundary } from '../../../visual_kit/shop/fonts_boundary';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { readCatalogue } from '../../texts/catalogue';
import { shoppingCopy } from '../../ui_kit/copy/shopping_copy';
import { territoryCityName } from '../../ui_kit/copy/territory_names';
import { Frame } from '../../ui_kit/frame/frame';
import { CommerceMap } from '../map/commerce_map';
import type { CommerceSearchQuery } from '../places/commerce_search';
import { CommerceDiscovery } from './commerce_discovery';

// Runs on import, so the texts are registered before any scene renders.
setEditionTexts(readCatalogue);

const nothing = () => {};
const perKilo = { currency_code: 'TJS', unit: 'kg' };
const stall = { ...perKilo, business_id: 'bahor', trading_point_id: 'a1', seller_name: 'Bahor', point_label: 'A-1' };
const weekend = [6, 7].map((day) => ({ day, opens: '07:00', closes: '19:00' }));

/**
 * The first venue fills in position, hours, payments and all three kinds of source; the second has
 * none of these, so code reading a result must cope with their absence.
 */
const VENUES = [
  {
    venue_id: 'bazaar',
    display_names: { en: 'Green Bazaar', ru: 'Зелёный базар', tg: 'Бозори Сабз' },
    name: 'Green Bazaar',
    venue_kind: 'MARKET',
    address: 'Rudaki 12',
    position: { lat: 38.57, lon: 68.79 },
    distance_km: 1.4,
    availability: { state: 'OPEN', closing_soon: true },
    operating_hours: weekend,
    fulfillment_hours: weekend,
    payment_methods: [{ method: 'CASH_AT_PICKUP' }, { method: 'EXTERNAL_POS_AT_VENUE' }],
    current_orderable_result_count: 2,
    registered: [
      { ...stall, id: 'apples', name: 'Apples', unit_price: '12.00', orderable: true },
      { ...stall, id: 'pears', name: 'Pears', unit_price: '18.00', orderable: false },
    ],
    observations: [
      {
        ...perKilo,
        id: 'grapes',
        name: 'Grapes',
        observed_price: '24.00',
        observer_name: 'Madina',
        observed_at: '2026-05-02T05:00:00Z',
        usable_source: true,
      },
    ],
    find_for_me: [{ product_id: 'quince', name: 'Quince' }],
  },
  {
    venue_id: 'corner',
    name: 'Corner Shop',
    venue_kind: 'STORE',
    address: 'Rudaki 63',
    availability: { state: 'CLOSED' },
  },
];

/**
 * Epoch and scope are echoed from the question, so the answer fits whichever search was sent. A
 * filter left out compares a venue with itself and passes: kind 'STORE' alone gives only the
 * corner shop, while 'bazaar' with 'STORE' gives nothing.
 */
export const sampleSearch = ({ search_epoch, country_code, city_id, venue_id, venue_kind }: CommerceSearchQuery) => ({
  search_epoch,
  cache_request_epoch: search_epoch,
  scope: { country_code, city_id, venue_id },
  generation: 'first',
  map_and_list_share_results: true,
  filters: ['OPEN_NOW', 'DELIVERY_AVAILABLE', 'CASH_AT_PICKUP', 'SUPERMARKET'],
  results: VENUES.filter(
    (venue) => venue.venue_id === (venue_id ?? venue.venue_id) && venue.venue_kind === (venue_kind ?? venue.venue_kind),
  ),
});

function Scene({ initialVenue, last_known }: { initialVenue?: string; last_known?: boolean }) {
  const { language, t } = useLanguagePreference();
  // Held in state so the API object stays the same across renders. `last_known` is captured on the
  // first render, so changing the prop later has no effect on a mounted scene.
  const [api] = useState(() => ({
    commerceSearch: async (asked: CommerceSearchQuery) => ({ ...sampleSearch(asked), last_known }),
    // Subscribing hands back a function that does nothing, and no change is ever reported.
    watchCommerceChanges: () => nothing,
  }));
  // The cast hides that the object has only two methods; if the screen comes to call another, the
  // sample API needs it too, as the type checker will not say so.
  return (
    <OrvaFontsBoundary>
      <Frame t={t} title={shoppingCopy(language, 'places')} back={nothing} shoppingLanguage={language}>
        <CommerceDiscovery
          api={api as unknown as KelvoAPI}
          country="TJ"
          city="dushanbe"
          cityName={territoryCityName({ city_code: 'dushanbe' }, 'TJ', language)}
          actor="buyer"
          generation={1}
          enabled
          refreshVersion={0}
          MapComponent={CommerceMap}
          initialVenue={initialVenue}
          onVenue={nothing}
          onStorefront={nothing}
          onSource={nothing}
          language={language}
          t={t}
        />
      </Frame>
    </OrvaFontsBoundary>
  );
}

/**
 * Each entry is a function that returns a fresh element. Without `initialVenue` the city scene
 * starts with no venue chosen, while the other two start inside the bazaar.
 */
export const scenes = {
  city: () => <Scene />,
  venue: () => <Scene initialVenue="bazaar" />,
  last_known: () => <Scene initialVenue="bazaar" last_known />,
};
