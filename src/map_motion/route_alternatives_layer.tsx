import type { Feature, FeatureCollection } from 'geojson';
import { useMemo } from 'react';
import { LineLayer, MapSource, SymbolLayer } from '../platform/map';
import type { LineLayerProps, SymbolLayerProps } from '../platform/map.types';
import type { RouteResult } from '../route_guidance/route_result';
import { remainingRouteAlternatives } from './route_alternatives';

type Format = (value: number) => string | null | undefined;

const paths: Omit<LineLayerProps, 'id'> = {
  filter: ['==', ['get', 'kind'], 'path'],
  paint: { 'line-color': '#6E93AC', 'line-width': 4, 'line-opacity': 0.8 },
  layout: { 'line-join': 'round', 'line-cap': 'round' },
};

const labels: Omit<SymbolLayerProps, 'id'> = {
  filter: ['==', ['get', 'kind'], 'label'],
  paint: { 'text-color': '#294C66', 'text-halo-color': '#FFFFFF', 'text-halo-width': 3 },
  layout: { 'text-field': ['get', 'label'], 'text-size': 13, 'text-font': ['Noto Sans Regular'] },
};

export function RouteAlternativesLayer({
  id,
  belowLayerId,
  route,
  progressMeters,
  formatDuration,
  formatDistance,
}: {
  id: string;
  /** For the lines; their labels stay on top. */
  belowLayerId?: string;
  route: RouteResult | null | undefined;
  progressMeters: number | null | undefined;
  formatDuration: Format;
  formatDistance: Format;
}) {
  const ways = remainingRouteAlternatives(route, progressMeters).map((way) => ({
    ...way,
    label: `≈ ${formatDuration(way.durationSeconds) || '—'} · ${formatDistance(way.distanceMeters) || '—'}`,
  }));
  const whatShows = ways.map((way) => `${way.id} ${way.label}`).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the map gets the lines again only when a label changes.
  const data = useMemo((): FeatureCollection => {
    const features = ways.flatMap(({ coordinates, label }): Feature[] => {
      const middle = coordinates[Math.floor(coordinates.length / 2)] ?? [];
      return [
        { type: 'Feature', properties: { kind: 'path' }, geometry: { type: 'LineString', coordinates } },
        { type: 'Feature', properties: { kind: 'label', label }, geometry: { type: 'Point', coordinates: middle } },
      ];
    });
    return { type: 'FeatureCollection', features };
  }, [route, whatShows]);
  if (data.features.length === 0) return null;
  return (
    <MapSource id={id} data={data}>
      <LineLayer id={`${id}-line`} belowLayerId={belowLayerId} {...paths} />
      <SymbolLayer id={`${id}-label`} {...labels} />
    </MapSource>
  );
}
