import { useEffect, useState } from 'react';
import type { MapVenue } from '../../discovery/map/commerce_map_props';
import type { KelvoOwner } from '../../runtime/owner';
import { PAGE_SIZE, readListPage } from '../records/list_page';

/** A city has no position of its own; its venues tell where it lies. Null until they are read, none if that fails. */
export function useCityVenues(
  api: KelvoOwner['api'],
  country_code: string,
  city_id: string,
  enabled: boolean,
): MapVenue[] | null {
  const [read, setRead] = useState<{ city_id: string; venues: MapVenue[] }>();
  useEffect(() => {
    if (!city_id || !enabled) return;
    let isWanted = true;
    api
      .markets({ country_code, city_id, limit: PAGE_SIZE, offset: 0 })
      .then((reply) =>
        readListPage(reply).items.map((venue) => ({
          position: venue.position,
          venue_facts: venue.venue_facts,
          venue_id: venue.id,
        })),
      )
      .catch(() => [])
      .then((venues) => isWanted && setRead({ city_id, venues }));
    return () => {
      isWanted = false;
    };
  }, [api, country_code, city_id, enabled]);
  return read?.city_id === city_id ? read.venues : null;
}
