/*
 * Draws the map of a ride and ties it to the ride's state. Touches, region changes, style loading
 * and rendered frames go out to handlers that are given the ride, while the markers and lines
 * inside read their own values from it. The camera is handed to the ride through a ref, so that it
 * can be moved from outside this component. Walk lines, route alternatives and the driver marker
 * are given the style's first label layer as the one to stay below.
 */
import { useCallback, useState } from 'react';
import { StyleSheet } from 'react-native';
import { firstLabelLayerId } from '../../../map_clients/style/style_layers';
import { MapUnderTap } from '../../../map_motion/map_under_tap';
import { RouteAlternativesLayer } from '../../../map_motion/route_alternatives_layer';
import { LineLayer, MapCamera, MapSource, MapView } from '../../../platform/map';
import type { MapCameraHandle, MapShape, MapStyle } from '../../../platform/map.types';
import { onMapFrameRendered } from '../../handoff';
import { onMapStyleLoaded, onMapWillStartLoading } from '../../layout';
import { useActiveRide, useRideValue } from '../../ride_context';
import type { RideState } from '../../ride_state';
import { selectAirportWalkLine, selectRendezvousWalkLine } from '../../route/walk';
import { formatDistance, formatDuration } from '../../texts';
import { onMapRegionDidChange, onMapRegionWillChange, onMapTouchEnd, onMapTouchStart } from '../camera/gestures';
import { attachCamera } from '../camera/modes';
import { ACTIVE_RIDE_FRAMES_PER_SECOND } from '../driver_glide';
import { defaultCamera, shownAlternatives } from '../map_selectors';
import { PassengerRemoteDriverMarker, ROUNDED_LINE } from './driver_marker';
import { DestinationPin, PassengerStopMarker, PickupPin, RouteEditMarker, RouteEndMarker } from './pins';
import { PassengerSelfMarker } from './self_marker';

export function RideMap({ mapStyle }: { mapStyle: MapStyle | string }) {
  const ride = useActiveRide();
  // Frames are reported only while a handoff is armed; at other times the handler is undefined, so
  // that drawing doesn't call into the ride for each frame.
  const awaitsFrame = useRideValue((s) => s.activeMapHandoffArmed);
  // Worked out once, on the first render. Later changes of the ride state don't touch this value;
  // they have to move the camera through its handle.
  const [initial] = useState(() => defaultCamera(ride.get()));
  // The callback must stay the same between renders: React calls a changed ref callback with null
  // and then with the handle again, which would detach and reattach the camera. Null also arrives
  // when the map unmounts.
  const camera = useCallback((handle: MapCameraHandle | null) => attachCamera(ride, handle), [ride]);
  const labels = firstLabelLayerId(mapStyle);
  // No mode and no chosen place both become an empty string, so MapUnderTap gets text in either
  // case.
  const mode = useRideValue((s) => s.routeEditMode ?? '');
  const chosen = useRideValue((s) => s.chosenPlaceDisplayLabel ?? '');
  // A cancelled touch goes to the same handler as an ended one, so a touch that the system takes
  // over is still closed for the ride.
  return (
    <MapUnderTap mode={mode} choice={chosen}>
      <MapView
        mapStyle={mapStyle}
        style={StyleSheet.absoluteFill}
        testID="active-ride-map"
        onTexture
        framesPerSecond={ACTIVE_RIDE_FRAMES_PER_SECOND}
        onTouchStart={() => onMapTouchStart(ride)}
        onTouchEnd={() => onMapTouchEnd(ride)}
        onTouchCancel={() => onMapTouchEnd(ride)}
        onRegionWillChange={(region) => onMapRegionWillChange(ride, region)}
        onRegionDidChange={(region) => onMapRegionDidChange(ride, region)}
        onWillStartLoadingMap={() => onMapWillStartLoading(ride)}
        onDidFinishLoadingStyle={() => onMapStyleLoaded(ride)}
        onDidFinishRenderingFrame={awaitsFrame ? () => onMapFrameRendered(ride) : undefined}
      >
        <MapCamera ref={camera} initial={initial} />
        <WalkRoute
          id="passenger-vehicle-rendezvous-walk-route"
          line={selectRendezvousWalkLine}
          look={toCar}
          belowLayerId={labels}
        />
        <WalkRoute
          id="passenger-airport-pickup-walk-route"
          line={selectAirportWalkLine}
          look={toAirportPickup}
          belowLayerId={labels}
        />
        <RouteEndMarker />
        <PickupPin />
        <PassengerSelfMarker />
        <Alternatives belowLayerId={labels} />
        <PassengerRemoteDriverMarker belowLayerId={labels} />
        <DestinationPin />
        <PassengerStopMarker />
        <RouteEditMarker />
      </MapView>
    </MapUnderTap>
  );
}

/**
 * The casing is the wider line underneath: with 8 and 4.5 it shows 1.75 px on each side. Dashes
 * are measured in line widths, so that casing has dashes of 1.6 × 8 = 12.8 px and its line dashes
 * of 1.2 × 4.5 = 5.4 px; changing a width changes its dashes too.
 */
const walkLook = (casingWidth: number, width: number, color: string) => ({
  casing: { 'line-color': '#14532D', 'line-width': casingWidth, 'line-opacity': 0.85, 'line-dasharray': [1.6, 1.1] },
  line: { 'line-color': color, 'line-width': width, 'line-dasharray': [1.2, 1.1] },
});
const toCar = walkLook(8, 4.5, '#86EFAC');
const toAirportPickup = walkLook(7, 4, '#22C55E');

type WalkRouteProps = {
  id: string;
  /**
   * A selector instead of a shape, so that each walk route follows its own line and a new line
   * doesn't render the whole map component again.
   */
  line: (s: RideState) => MapShape | null;
  look: typeof toCar;
  belowLayerId?: string;
};

function WalkRoute({ id, line, look, belowLayerId }: WalkRouteProps) {
  const shape = useRideValue(line);
  if (!shape) return null;
  // The casing comes first because both layers go below the same label layer, and the later one
  // lies on top. The other way round, the casing would cover the line.
  return (
    <MapSource id={id} data={shape}>
      <LineLayer id={`${id}-casing-line`} belowLayerId={belowLayerId} paint={look.casing} layout={ROUNDED_LINE} />
      <LineLayer id={`${id}-line`} belowLayerId={belowLayerId} paint={look.line} layout={ROUNDED_LINE} />
    </MapSource>
  );
}

function Alternatives({ belowLayerId }: { belowLayerId?: string }) {
  const ride = useActiveRide();
  const shown = useRideValue(shownAlternatives);
  if (!shown) return null;
  // Both formatters read the ride state when they are called, so they work with its values at that
  // moment, not with those of this render.
  return (
    <RouteAlternativesLayer
      id="passenger-route-alternatives"
      belowLayerId={belowLayerId}
      {...shown}
      formatDuration={(seconds) => formatDuration(ride.get(), seconds)}
      formatDistance={(meters) => formatDistance(ride.get(), meters)}
    />
  );
}
