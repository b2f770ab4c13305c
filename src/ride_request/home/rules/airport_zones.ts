import type { FeatureCollection, MultiPolygon, Polygon, Position } from 'geojson';
import { z } from 'zod';
import { serverText } from '../../../core_api/reply';
import type { MapPoint } from '../../../platform/map.types';
import { fieldsOf, listOf, textOf } from '../../../toolkit/lenient_values';
import { type GeoPoint, isOnEarth, toLatLon } from '../../../toolkit/points';

const position = z
  .array(z.number())
  .min(2)
  .refine(([lon = Number.NaN, lat = Number.NaN]) => isOnEarth(lat, lon));
const rings = z.array(z.array(position));

const zoneReply = z.object({
  id: serverText,
  airport_code: serverText,
  zone_type: z.string().trim().toLowerCase(),
  polygon_geometry: z.discriminatedUnion('type', [
    z.object({ type: z.literal('Polygon'), coordinates: rings }),
    z.object({ type: z.literal('MultiPolygon'), coordinates: z.array(rings) }),
  ]),
});

export type AirportZone = z.infer<typeof zoneReply>;
export type AirportDropoff = GeoPoint & { name: string };

/** Zones that can't be drawn are left out. */
export function readAirportZones(reply: unknown): {
  airportZones: AirportZone[];
  airportDefaultDropoff: AirportDropoff | null;
} {
  const { items, default_dropoff_point, default_dropoff_points } = fieldsOf(reply);
  const point = fieldsOf(default_dropoff_point ?? listOf(default_dropoff_points)[0]);
  const place = toLatLon(point.lat, point.lon);
  return {
    airportZones: listOf(items).flatMap((zone) => zoneReply.safeParse(zone).data ?? []),
    airportDefaultDropoff: place && { ...place, name: textOf(point.name).trim() },
  };
}

const pickupZones = (zones: readonly AirportZone[]) => zones.filter(({ zone_type }) => zone_type === 'pickup');

export function airportPickupZonesToFeatureCollection(zones: readonly AirportZone[]): FeatureCollection | null {
  const features = pickupZones(zones).map(({ id, airport_code = null, polygon_geometry }) => ({
    type: 'Feature' as const,
    id: id ?? undefined,
    properties: { id, airport_code, zone_type: 'pickup' },
    geometry: polygon_geometry,
  }));
  return features.length > 0 ? { type: 'FeatureCollection', features } : null;
}

export const firstPolygonRing = (geometry: Polygon | MultiPolygon): Position[] =>
  (geometry.type === 'Polygon' ? geometry.coordinates[0] : geometry.coordinates[0]?.[0]) ?? [];

export function airportPickupZoneLabels(zones: readonly AirportZone[], label: string) {
  return pickupZones(zones).flatMap(({ id, polygon_geometry }) => {
    const ring = firstPolygonRing(polygon_geometry);
    if (ring.length === 0) return [];
    const sum = (axis: 0 | 1) => ring.reduce((total, position) => total + (position[axis] ?? 0), 0);
    const coordinate: MapPoint = [sum(0) / ring.length, sum(1) / ring.length];
    return { id: id ?? `${sum(0)}:${sum(1)}`, coordinate, label };
  });
}
