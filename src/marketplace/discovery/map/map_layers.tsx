import type { Feature, FeatureCollection } from 'geojson';
import { useMemo, useRef } from 'react';
import { CircleLayer, FillLayer, LineLayer, MapSource, SymbolLayer } from '../../../platform/map';
import type { MapPoint, MapShape, MapSourceHandle } from '../../../platform/map.types';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import type { MapFeature, MapVenue } from './commerce_map_props';
import { MOST_FEATURES } from './map_framing';

export const GUIDANCE_BLUE = '#49B9FF';

const FONT = ['Noto Sans Regular'];

const collect = (features: Feature[]): FeatureCollection => ({ type: 'FeatureCollection', features });

export function Line({ id, shape, color, width }: { id: string; shape: MapShape; color: string; width: number }) {
  return (
    <MapSource id={id} data={shape}>
      <LineLayer id={`${id}-line`} paint={{ 'line-color': color, 'line-width': width }} />
    </MapSource>
  );
}

export function MarketDirectory({
  features,
  onSelect,
}: {
  features: readonly MapFeature[];
  onSelect?: (featureId: string) => void;
}) {
  const shapes = useMemo(
    () =>
      collect(
        features
          .slice(0, MOST_FEATURES)
          .flatMap(({ id, label, kind, geometry }): Feature[] =>
            geometry ? [{ type: 'Feature', geometry, properties: { map_feature_id: id, label, kind } }] : [],
          ),
      ),
    [features],
  );
  function press({ features: touched }: { features: Feature[] }) {
    // A stall stands inside its hall and the market's boundary.
    const id = (touched.find(({ geometry }) => geometry.type === 'Point') ?? touched[0])?.properties?.map_feature_id;
    if (typeof id === 'string') onSelect?.(id);
  }
  return (
    <MapSource id="market-directory" data={shapes} onPress={press}>
      <FillLayer
        id="market-directory-areas"
        filter={['==', ['geometry-type'], 'Polygon']}
        paint={{ 'fill-color': orvaColors.accent, 'fill-opacity': 0.15, 'fill-outline-color': orvaColors.accent }}
      />
      <LineLayer
        id="market-directory-paths"
        filter={['==', ['geometry-type'], 'LineString']}
        paint={{ 'line-color': orvaColors.accent, 'line-width': 3 }}
      />
      <CircleLayer
        id="market-directory-places"
        filter={['==', ['geometry-type'], 'Point']}
        paint={{
          'circle-color': orvaColors.accent,
          'circle-radius': 6,
          'circle-stroke-color': orvaColors.text,
          'circle-stroke-width': 2,
        }}
      />
    </MapSource>
  );
}

export type PlacedVenue = { venue: MapVenue; point: MapPoint };

export function Venues({
  placed,
  onSelect,
  onCluster,
}: {
  placed: readonly PlacedVenue[];
  onSelect?: (venueId: string) => void;
  /** Gets the cluster's position, and the coming answer at which zoom it falls apart. */
  onCluster: (center: MapPoint, zoom: Promise<number>) => void;
}) {
  const source = useRef<MapSourceHandle>(null);
  const shapes = placed.map(
    ({ venue: { venue_id, name, venue_kind }, point }): Feature => ({
      type: 'Feature',
      geometry: { type: 'Point', coordinates: point },
      properties: { venue_id, name, kind: venue_kind },
    }),
  );
  function press({ features: [touched] }: { features: Feature[] }) {
    const { venue_id, cluster_id } = touched?.properties ?? {};
    if (typeof venue_id === 'string') onSelect?.(venue_id);
    else if (typeof cluster_id === 'number' && touched?.geometry.type === 'Point' && source.current) {
      onCluster(touched.geometry.coordinates as MapPoint, source.current.clusterExpansionZoom(cluster_id));
    }
  }
  return (
    <MapSource ref={source} id="kelvo-venues" data={collect(shapes)} cluster clusterRadius={40} onPress={press}>
      <CircleLayer
        id="kelvo-venue-circles"
        paint={{
          'circle-radius': ['case', ['has', 'point_count'], 19, 10],
          'circle-color': [
            'match',
            ['get', 'kind'],
            'STORE',
            '#111111',
            'SUPERMARKET',
            '#26764B',
            'SHOPPING_CENTER',
            '#8D5708',
            orvaColors.accent,
          ],
          'circle-stroke-color': orvaColors.surface,
          'circle-stroke-width': 2,
        }}
      />
      <SymbolLayer
        id="kelvo-venue-kind"
        filter={['!', ['has', 'point_count']]}
        layout={{
          'text-field': [
            'match',
            ['get', 'kind'],
            'MARKET',
            'M',
            'STORE',
            'S',
            'SUPERMARKET',
            'S+',
            'SHOPPING_CENTER',
            'TC',
            'P',
          ],
          'text-font': FONT,
          'text-size': 10,
          'text-allow-overlap': true,
        }}
        paint={{ 'text-color': orvaColors.surface }}
      />
      <SymbolLayer
        id="kelvo-venue-count"
        filter={['has', 'point_count']}
        layout={{
          'text-field': ['to-string', ['get', 'point_count']],
          'text-font': FONT,
          'text-size': 14,
          'text-allow-overlap': true,
        }}
      />
    </MapSource>
  );
}
