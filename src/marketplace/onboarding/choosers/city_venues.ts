import type { MapVenue } from '../../discovery/map/commerce_map_props';
import type { KelvoOwner } from '../../runtime/owner';
import { useViewRead } from '../../ui_kit/reading/use_part_read';
import { PAGE_SIZE, readListPage } from '../records/list_page';

const NONE: MapVenue[] = [];

/** A city has no position of its own; its venues tell where it lies. Null until they are read, none if that fails. */
export function useCityVenues(
  api: KelvoOwner['api'],
  country_code: string,
  city_id: string,
  enabled: boolean,
): MapVenue[] | null {
  const { value, error } = useViewRead({
    key: JSON.stringify([country_code, city_id]),
    enabled: enabled && city_id !== '',
    async read(): Promise<MapVenue[]> {
      const reply = await api.markets({ country_code, city_id, limit: PAGE_SIZE, offset: 0 });
      return readListPage(reply).items.map(({ id, position, venue_facts }) => ({
        venue_id: id,
        position,
        venue_facts,
      }));
    },
  });
  return value ?? (error === null ? null : NONE);
}
