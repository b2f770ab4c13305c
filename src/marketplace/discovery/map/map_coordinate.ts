import type { MapPoint } from '../../../platform/map.types';
import { fieldsOf, numberOrNull } from '../../../toolkit/lenient_values';
import { isOnEarth } from '../../../toolkit/points';

/** The position of a record that has `latitude` and `longitude`, or `lat` and `lon`, as numbers or texts. */
export function mapCoordinate(record: unknown): MapPoint | null {
  const fields = fieldsOf(record);
  const lat = numberOrNull(fields.latitude ?? fields.lat);
  const lon = numberOrNull(fields.longitude ?? fields.lon);
  return lat !== null && lon !== null && isOnEarth(lat, lon) ? [lon, lat] : null;
}
