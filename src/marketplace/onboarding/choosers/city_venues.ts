import { useEffect, useState } from 'react';
import type { MapVenue } from '../../discovery/map/commerce_map_props';
import type { KelvoOwner } from '../../runtime/owner';
import { PAGE_SIZE, readListPage } from '../records/list_page';

/** A city has no position of its own; its venues tell where it lies. Empty until they are read, or when that fails. */
export function useCityVenues(api: KelvoOwner['api'], country_code: string, city_id: string): MapVenue[] {
  const [read, setRead] = useState<{ city_id: string; venues: MapVenue[] }>();
  useEffect(() => {
    if (!city_id) return;
    let isWanted = true;
    api
      .markets({ country_code, city_id, limit: PAGE_SIZE, offset: 0 })
      .then((reply) => {
        const venues = readListPage(reply).items.map(({ id, position, venue_facts }) => ({
          venue_id: id,
          position,
          venue_facts,
        }));
        if (isWanted) setRead({ city_id, venues });
      })
      .catch(() => undefined);
    return () => {
      isWanted = false;
    };
  }, [api, country_code, city_id]);
  return read?.city_id === city_id ? read.venues : [];
}
