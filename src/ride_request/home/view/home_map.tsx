/*
 * Draws the ride-request map: camera, airport pickup zones, previewed route, the passenger's live
 * position and the pins. The layers read what they need from the home store themselves, while
 * touches and region changes go to the flows that handle map gestures. One set of pin animations
 * is made here and given both to the pins standing on the map and to the held pin above it, so
 * that the two move alike. The route and its alternatives are placed by the style's first label
 * layer.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLanguagePreference } from '../../../localisation/language_preference';
import { orvaSoftNavigationMapTheme } from '../../../map_clients/style/map_palette';
import { firstLabelLayerId } from '../../../map_clients/style/style_layers';
import { MapUnderTap } from '../../../map_motion/map_under_tap';
import { RouteAlternativesLayer } from '../../../map_motion/route_alternatives_layer';
import { FillLayer, LineLayer, MapCamera, MapMarker, MapSource, MapView } from '../../../platform/map';
import type { MapCameraHandle, MapStyle } from '../../../platform/map.types';
import { toMapPoint } from '../../../toolkit/points';
import { orvaTheme } from '../../../visual_kit/theme';
import { INITIAL_CAMERA } from '../../overlays/initial_camera';
import { attachCamera } from '../flows/camera';
import { readOpeningPoint } from '../flows/location';
import {
  cancelRecenterTimer,
  handleMapRegionChange,
  handleMapRegionWillChange,
  scheduleRecenterOnPickup,
} from '../flows/map_gestures';
import { airportPickupZoneLabels, airportPickupZonesToFeatureCollection } from '../rules/airport_zones';
import { extractRouteFromRouteResult, formatDistanceMeters, formatDurationSeconds } from '../rules/route_geometry';
import { isPreview, previewRouteVisible } from '../selectors';
import { distanceUnit } from '../texts';
import { useHome, useHomeValue } from './home_context';
import { usePinMotion } from './pin_motion';
import { HeldPin, LiveMarker, StandingPins } from './pins';

const rounded = { 'line-cap': 'round', 'line-join': 'round' } as const;
const zoneFill = { 'fill-color': '#16a34a', 'fill-opacity': 0.14 };
const zoneLine = { 'line-color': '#16a34a', 'line-width': 3, 'line-opacity': 0.92 };
const routeGlow = { 'line-color': orvaSoftNavigationMapTheme.routeCasing, 'line-width': 9, 'line-opacity': 0.18 };
/**
 * The paint carries its own fade time for the opacity, so swapping one paint for another animates
 * the line without a timer here.
 */
const routeLine = (opacity: number, fadeMs: number) => ({
  'line-color': orvaSoftNavigationMapTheme.route,
  'line-width': 5.5,
  'line-opacity': opacity,
  'line-opacity-transition': { duration: fadeMs, delay: 0 },
});
/**
 * Both pairs use the same opacities, 0.95 and 0; only the fade differs, 200 ms here and none in
 * the steady pair.
 */
const fadingRoute = { shown: routeLine(0.95, 200), hidden: routeLine(0, 200) };
const steadyRoute = { shown: routeLine(0.95, 0), hidden: routeLine(0, 0) };

export function HomeMap({ mapStyle }: { mapStyle: MapStyle | string }) {
  const home = useHome();
  const { t } = useLanguagePreference();
  // The hint about moving the map is offered only while a destination is being set and no ride is
  // previewed.
  const placesDestination = useHomeValue((s) => s.stage === 'destination' && !isPreview(s));
  // Empty unless the query came from a choice, so typing alone doesn't count as one for
  // MapUnderTap.
  const chosen = useHomeValue((s) => (s.searchQueryFromChoice ? s.destinationQuery : ''));
  // Three fields in one string: a change in any of them gives MapUnderTap a new mode.
  const mode = useHomeValue((s) => `${s.screenVisible} ${s.homeState} ${s.adjustMode}`);
  const motion = usePinMotion(home);
  // Read once, at the first render, so a later position doesn't replace the opening camera. With a
  // point at hand only the centre differs from the default.
  const [initial] = useState(() => {
    const here = readOpeningPoint();
    return here ? { ...INITIAL_CAMERA, center: toMapPoint(here) } : INITIAL_CAMERA;
  });
  // React passes null to the old ref function and the handle to the new one whenever the function
  // changes, so an unstable one would detach and attach the camera at each render.
  const camera = useCallback((handle: MapCameraHandle | null) => attachCamera(home, handle), [home]);
  // A touch cancels the pending recentre on the pickup, and its end or cancellation schedules it
  // again. The load event sets mapLoaded only while camera commands are enabled.
  return (
    <>
      <MapUnderTap mode={mode} choice={chosen}>
        <MapView
          mapStyle={mapStyle}
          style={StyleSheet.absoluteFill}
          testID="passenger-map"
          accessibilityHint={placesDestination ? t('home.destinationMoveMapHint') : undefined}
          rotateEnabled={false}
          pitchEnabled={false}
          onTouchStart={() => cancelRecenterTimer(home)}
          onTouchEnd={() => scheduleRecenterOnPickup(home)}
          onTouchCancel={() => scheduleRecenterOnPickup(home)}
          onRegionWillChange={(region) => handleMapRegionWillChange(home, region)}
          onRegionDidChange={(region) => handleMapRegionChange(home, region)}
          onDidFinishLoadingMap={() => home.get().cameraCommandsEnabled && home.set({ mapLoaded: true })}
        >
          <MapCamera ref={camera} initial={initial} />
          <AirportZones />
          <PreviewRoute belowLayerId={firstLabelLayerId(mapStyle)} />
          <LiveMarker />
          <StandingPins motion={motion} />
        </MapView>
      </MapUnderTap>
      <HeldPin motion={motion} />
    </>
  );
}

function AirportZones() {
  const { t } = useLanguagePreference();
  const zones = useHomeValue((s) => s.airportZones);
  const shape = useMemo(() => airportPickupZonesToFeatureCollection(zones), [zones]);
  // Without a shape the labels are left out too, not only the fill and the outline.
  if (!shape) return null;
  return (
    <>
      <MapSource id="passenger-airport-pickup-zones" data={shape}>
        <FillLayer id="passenger-airport-pickup-zones-fill" paint={zoneFill} />
        <LineLayer id="passenger-airport-pickup-zones-line" paint={zoneLine} layout={rounded} />
      </MapSource>
      {airportPickupZoneLabels(zones, t('home.airportPickupZone')).map(({ id, coordinate, label }) => (
        <MapMarker key={id} id={`airport-pickup-zone-label-${id}`} coordinate={coordinate} anchor="center">
          <View style={styles.zoneLabel}>
            <Text numberOfLines={1} style={styles.zoneText}>
              {label}
            </Text>
          </View>
        </MapMarker>
      ))}
    </>
  );
}

/**
 * The route's source stays on the map as long as there is a shape, visible or not; the
 * alternatives get a null route instead while it is hidden.
 */
function PreviewRoute({ belowLayerId }: { belowLayerId?: string }) {
  const { route, isVisible, unit } = useHomeValue((s) => ({
    route: s.previewRoute,
    isVisible: previewRouteVisible(s),
    unit: distanceUnit(s),
  }));
  // Depends on the route alone, so a change of unit or visibility doesn't build the geometry
  // again.
  const shape = useMemo(() => extractRouteFromRouteResult(route)?.geoJson, [route]);
  const formatDistance = useCallback((meters: number) => formatDistanceMeters(meters, unit), [unit]);
  // The first line is drawn unseen for a frame, so that it fades in; later ones are there at once.
  const [isRevealed, setRevealed] = useState(false);
  // Starts with the fading pair and changes for good to the steady one when the first showing
  // ends.
  const [line, setLine] = useState(fadingRoute);
  // At the first showing the line is rendered at 0, the next frame sets isRevealed, and the
  // opacity goes to 0.95 over 200 ms. isRevealed is never set back, so once revealed, a later
  // showing starts at 0.95 straight away with the steady pair. Cancelling the frame keeps a route
  // that is hidden before it from counting as revealed.
  useEffect(() => {
    if (!isVisible) return;
    const frame = requestAnimationFrame(() => setRevealed(true));
    return () => {
      cancelAnimationFrame(frame);
      setLine(steadyRoute);
    };
  }, [isVisible]);
  return (
    <>
      <RouteAlternativesLayer
        id="preview-route-alternatives"
        belowLayerId={belowLayerId}
        route={isVisible ? route : null}
        progressMeters={0}
        formatDuration={formatDurationSeconds}
        formatDistance={formatDistance}
      />
      {shape && (
        <MapSource id="pre-ride-route" data={shape}>
          <LineLayer id="pre-ride-route-line-glow" belowLayerId={belowLayerId} paint={routeGlow} layout={rounded} />
          <LineLayer
            id="pre-ride-route-line"
            belowLayerId={belowLayerId}
            paint={isVisible && isRevealed ? line.shown : line.hidden}
            layout={rounded}
          />
        </MapSource>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  zoneLabel: { paddingHorizontal: 8, paddingVertical: 3, borderRadius: 999, backgroundColor: 'rgba(22,163,74,0.92)' },
  zoneText: { color: orvaTheme.textStrong, fontSize: 10, lineHeight: 13, fontWeight: '800' },
});
