import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import type { OfflineMapStyleState } from '../../../map_clients/style/offline_map_style_owner';
import { MapCamera, MapView } from '../../../platform/map';
import type { MapCameraHandle, MapPoint, MapRegion, MapViewProps } from '../../../platform/map.types';
import { decodeValhallaPolyline6ToGeoJson } from '../../../route_guidance/stored_route';
import { fieldsOf, textOf } from '../../../toolkit/lenient_values';
import { clamp } from '../../../toolkit/numbers';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { Button } from '../../ui_kit/controls/button';
import { Notice } from '../../ui_kit/controls/notice';
import { AutomaticRead } from '../../ui_kit/frame/automatic_read';
import type { CommerceMapProps, VisibleArea } from './commerce_map_props';
import { mapCoordinate } from './map_coordinate';
import { boxAround, frameBox, marketFeatureBounds } from './map_framing';
import { GUIDANCE_BLUE, Line, MarketDirectory, Venues } from './map_layers';
import { MapDot, MapFrame } from './map_parts';

function sceneOf({ venues, selected, destination, courier, marketFeatures = [], selectedFeature }: CommerceMapProps) {
  const placed = venues.flatMap((venue) => {
    const point = mapCoordinate(venue.position);
    return point ? [{ venue, point }] : [];
  });
  const { status, position } = fieldsOf(courier);
  return {
    placed,
    selectedAt: placed.find(({ venue }) => venue.venue_id === selected)?.point ?? null,
    destinationAt: mapCoordinate(destination),
    courierAt: status === 'CURRENT' ? mapCoordinate(position) : null,
    featureBox:
      marketFeatureBounds(marketFeatures.filter(({ id }) => id === selectedFeature)) ??
      marketFeatureBounds(marketFeatures),
  };
}

function areaOf({ bounds: [[west, south], [east, north]] }: MapRegion): VisibleArea | null {
  if (![west, south, east, north].every(Number.isFinite)) return null;
  return {
    min_lon: Math.min(west, east),
    max_lon: Math.max(west, east),
    min_lat: Math.min(south, north),
    max_lat: Math.max(south, north),
  };
}

export function CommerceMapRenderer({ style, ...map }: CommerceMapProps & { style: OfflineMapStyleState }) {
  const [failedStyle, setFailedStyle] = useState<unknown>();
  if (!style.ready) return <Notice text={map.t('kelvo.map.loading')} />;
  const scene = sceneOf(map);
  const centre = scene.selectedAt ?? scene.destinationAt ?? scene.placed[0]?.point ?? scene.featureBox?.center;
  const hasFailed = failedStyle === style.styleURL;
  if (!style.styleURL || hasFailed || !(centre || map.placePicker)) {
    return (
      <>
        <Notice text={map.t('kelvo.map.unavailable')} />
        {hasFailed && <AutomaticRead onRead={() => setFailedStyle(undefined)} />}
      </>
    );
  }
  return (
    <DrawnMap
      key={map.country}
      map={map}
      scene={scene}
      centre={centre}
      mapStyle={style.styleURL}
      onFailure={() => setFailedStyle(style.styleURL)}
    />
  );
}

function DrawnMap({
  map,
  scene: { placed, selectedAt, destinationAt, courierAt, featureBox },
  centre,
  mapStyle,
  onFailure,
}: {
  map: CommerceMapProps;
  scene: ReturnType<typeof sceneOf>;
  centre: MapPoint | undefined;
  mapStyle: MapViewProps['mapStyle'];
  onFailure: () => void;
}) {
  const { t, onArea, marketRoute, marketFeatures = [] } = map;
  const camera = useRef<MapCameraHandle>(null);
  const [loaded, setLoaded] = useState(false);
  const [area, setArea] = useState<VisibleArea | null>(null);

  // Keys are made of positions, so that a new list of the same places leaves the camera alone.
  const venuesKey = placed
    .map(({ point }) => String(point))
    .sort()
    .join(' ');
  const viewportKey = map.preserveReadViewport ? `binding ${map.viewportBinding}` : venuesKey;
  const aim = JSON.stringify([viewportKey, selectedAt, destinationAt]);
  const featureAim = JSON.stringify(featureBox);
  const framed = useRef({ aim: '', featureAim: '', fittedViewport: null as string | null });

  const positionCamera = useEffectEvent((_change: string) => {
    const before = framed.current;
    const now = { ...before, aim, featureAim };
    framed.current = now;
    if (!camera.current) return;
    const isFirstFit = before.fittedViewport !== viewportKey;
    if (selectedAt) {
      if (aim !== before.aim) camera.current.setCamera({ center: selectedAt, zoom: 15 });
    } else if (aim !== before.aim || isFirstFit) {
      const points = [...placed.map(({ point }) => point), destinationAt, isFirstFit ? courierAt : null];
      const box = boxAround(points.filter((point) => point !== null));
      if (box) {
        frameBox(camera.current, box, { edge: 32, zoom: 13 });
        now.fittedViewport = viewportKey;
      }
    }
    if (featureBox && featureAim !== before.featureAim) frameBox(camera.current, featureBox, { edge: 24, zoom: 17 });
  });
  useEffect(() => {
    if (loaded) positionCamera(aim + featureAim + venuesKey);
  }, [loaded, aim, featureAim, venuesKey]);

  async function openCluster(center: MapPoint, answer: Promise<number>) {
    const zoom = await answer.catch(() => Number.NaN);
    if (Number.isFinite(zoom) && framed.current.aim === aim)
      camera.current?.setCamera({ center, zoom, durationMs: 150 });
  }

  const route = fieldsOf(map.route);
  const road = route.source === 'server' ? decodeValhallaPolyline6ToGeoJson(textOf(route.polyline)) : null;
  const walk = marketRoute?.state === 'VERIFIED_PATH' ? marketRoute.coordinates : [];
  return (
    <>
      <MapFrame height={clamp(map.presentationHeight ?? 300, 200, 360)}>
        <MapView
          mapStyle={mapStyle}
          testID="commerce-map"
          accessibilityLabel={t('kelvo.map.view')}
          onTexture
          ornaments
          onDidFinishLoadingMap={() => setLoaded(true)}
          onDidFailLoadingMap={onFailure}
          onRegionDidChange={onArea && ((region) => setArea(areaOf(region)))}
        >
          <MapCamera ref={camera} initial={centre && { center: centre, zoom: 13 }} />
          {road && <Line id="kelvo-route" shape={road} color={orvaColors.accent} width={5} />}
          <MarketDirectory features={marketFeatures} onSelect={map.onSelectFeature} />
          {walk.length > 1 && (
            <Line
              id="market-walk-guidance"
              shape={{ type: 'LineString', coordinates: walk }}
              color={GUIDANCE_BLUE}
              width={4}
            />
          )}
          <Venues placed={placed} onSelect={map.onSelect} onCluster={openCluster} />
          {destinationAt && (
            <MapDot id="kelvo-recipient" at={destinationAt} label={t('kelvo.recipient')} style={styles.recipient} />
          )}
          {courierAt && (
            <MapDot id="kelvo-current-courier" at={courierAt} label={t('kelvo.map.courier')} style={styles.courier} />
          )}
        </MapView>
      </MapFrame>
      {onArea && (
        <Button title={t('kelvo.map.searchArea')} secondary disabled={!area} onPress={() => area && onArea(area)} />
      )}
      {map.guidanceText ? <Notice text={map.guidanceText} /> : null}
    </>
  );
}

const styles = StyleSheet.create({
  recipient: { borderRadius: 5, backgroundColor: orvaColors.text },
  courier: { width: 20, height: 20, borderRadius: 10, backgroundColor: GUIDANCE_BLUE },
});
