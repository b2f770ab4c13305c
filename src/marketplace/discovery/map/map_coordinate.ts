import type { MapPoint } from '../../../platform/map.types';
import { fieldsOf, numberOrNull } from '../../../toolkit/lenient_values';
import { isOnEarth } from '../../../toolkit/points';
import type { MapVenue } from './commerce_map_props';

/** The position of a record that has `latitude` and `longitude`, or `lat` and `lon`, as numbers or texts. */
export function mapCoordinate(record: unknown): MapPoint | null {
  const fields = fieldsOf(record);
  const lat = numberOrNull(fields.latitude ?? fields.lat);
  const lon = numberOrNull(fields.longitude ?? fields.lon);
  return lat !== null && lon !== null && isOnEarth(lat, lon) ? [lon, lat] : null;
}

export const firstVenuePoint = (venues: readonly MapVenue[]): MapPoint | null =>
  venues
    .map(
      ({ position, venue_facts }) => mapCoordinate(position) ?? mapCoordinate(fieldsOf(venue_facts).physical_location),
    )
    .find(Boolean) ?? null;
