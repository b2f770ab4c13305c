/*
 * Draws the driver's car and the route ahead as map layers over two sources, a near one with the
 * car and the adjoining stretch and a far one with the rest. The marker creates a glide on
 * mounting, and the glide writes shapes straight into the sources through their refs. React
 * renders only what changes the look: zoom sizes, the overview's arrow alignment and the style's
 * readiness.
 */
import { useEffect, useRef } from 'react';
import { orvaSoftNavigationMapTheme } from '../../../map_clients/style/map_palette';
import { CircleLayer, LineLayer, MapImage, MapSource, SymbolLayer } from '../../../platform/map';
import type { LineLayerProps, MapSourceHandle } from '../../../platform/map.types';
import {
  ACTIVE_GUIDANCE_ROUTE_CASING_COLOR,
  ACTIVE_GUIDANCE_ROUTE_CASING_WIDTH,
  ACTIVE_GUIDANCE_ROUTE_COLOR,
  ACTIVE_GUIDANCE_ROUTE_WIDTH,
} from '../../../route_guidance/presentation/guidance_line';
import { useActiveRide, useRideValue } from '../../ride_context';
import { isMapSeen } from '../../selectors';
import { createDriverGlide, NO_SHAPE } from '../driver_glide';
import { driverMarkerSizes, driverTarget } from '../map_selectors';

const ARROW = 'passenger-canonical-driver-direction';
/**
 * The arrow is scaled against this width, so a car of 18 px gives an icon size of 0.18; a new
 * picture of another width needs a new number here.
 */
const ARROW_PICTURE_PX = 100;
/**
 * The far layers are placed below these two ids. From the bottom up the order is far casing, near
 * casing, far line, near line.
 */
const ROUTE_CASING = 'passenger-active-ride-route-casing-line';
const ROUTE_LINE = 'passenger-active-ride-route-line';
const ROUTE_FADE_IN_MS = 220;

const arrowPicture = require('../../../../assets/navigation/canonical-driver-direction.png');

/**
 * The near source mixes the route and the car in one shape, and the kind of each feature decides
 * which layer draws it.
 */
const isKind = (kind: string): LineLayerProps['filter'] => ['==', ['get', 'kind'], kind];
const [onlyRoute, onlyMarker] = [isKind('route'), isKind('marker')];
export const ROUNDED_LINE = { 'line-cap': 'round', 'line-join': 'round' } as const;

const strokes = {
  casing: { color: ACTIVE_GUIDANCE_ROUTE_CASING_COLOR, width: ACTIVE_GUIDANCE_ROUTE_CASING_WIDTH, opacity: 0.86 },
  line: { color: ACTIVE_GUIDANCE_ROUTE_COLOR, width: ACTIVE_GUIDANCE_ROUTE_WIDTH, opacity: 0.95 },
};

/** The car and the line ahead of it. Their shapes come from the glide, so a new position draws nothing here. */
export function PassengerRemoteDriverMarker({ belowLayerId }: { belowLayerId?: string }) {
  const ride = useActiveRide();
  const near = useRef<MapSourceHandle>(null);
  const far = useRef<MapSourceHandle>(null);
  // Runs after mounting, when the refs already hold their sources. The optional calls let a late
  // shape fall away once a source is gone.
  useEffect(() => {
    const glide = createDriverGlide({
      near: (shape) => near.current?.setData(shape),
      far: (shape) => far.current?.setData(shape),
    });
    // Shared through the ride's work so that code outside this component can move the car; it is
    // null while no marker is mounted.
    ride.work.driverGlide = glide;
    // The sources start empty, so the glide needs the present target at once and not only with the
    // next fix.
    glide.moveTo(driverTarget(ride.get()), isMapSeen(ride.get()));
    return () => {
      // Stopped before it is let go, or its motion could run on with nobody left holding it.
      glide.stop();
      ride.work.driverGlide = null;
    };
  }, [ride]);
  return (
    <>
      <MapImage name={ARROW} source={arrowPicture} />
      <MapSource id="passenger-remote-driver" ref={near} data={NO_SHAPE}>
        <RouteStroke id={ROUTE_CASING} of="casing" filter={onlyRoute} belowLayerId={belowLayerId} />
        <RouteStroke id={ROUTE_LINE} of="line" filter={onlyRoute} belowLayerId={belowLayerId} />
        <CarCircle />
        <CarArrow />
      </MapSource>
      {/* Both lines lie above both casings, so that no seam shows where the far stretch meets the near one. */}
      <MapSource id="passenger-active-ride-route" ref={far} data={NO_SHAPE}>
        <RouteStroke id="passenger-active-ride-far-route-casing-line" of="casing" belowLayerId={ROUTE_CASING} />
        <RouteStroke id="passenger-active-ride-far-route-line" of="line" belowLayerId={ROUTE_LINE} />
      </MapSource>
    </>
  );
}

function RouteStroke({ of, ...layer }: LineLayerProps & { of: keyof typeof strokes }) {
  const { color, width, opacity } = strokes[of];
  // Until the map has its first style the lines are fully transparent; then the transition fades
  // them in over 220 ms.
  const routeOpacity = useRideValue((s) => (s.mapStyleEpoch === 0 ? 0 : 1));
  const paint = {
    'line-color': color,
    'line-width': width,
    'line-opacity': routeOpacity * opacity,
    'line-opacity-transition': { duration: ROUTE_FADE_IN_MS, delay: 0 },
  };
  return <LineLayer {...layer} paint={paint} layout={ROUNDED_LINE} />;
}

function CarCircle() {
  // The map draws a circle's stroke outside its radius. A car of 18 px with a border of 1 has a
  // radius of 8.5 and a stroke of 1.5, the least allowed.
  const { sizePx, borderPx } = useRideValue(driverMarkerSizes);
  return (
    <CircleLayer
      id="passenger-remote-driver-circle"
      filter={onlyMarker}
      paint={{
        'circle-radius': Math.max(1, (sizePx - borderPx) / 2),
        'circle-color': orvaSoftNavigationMapTheme.markerFill,
        'circle-stroke-color': orvaSoftNavigationMapTheme.markerStroke,
        'circle-stroke-width': Math.max(1.5, borderPx),
        'circle-pitch-alignment': 'viewport',
      }}
    />
  );
}

function CarArrow() {
  const { sizePx, arrowOffsetTopPx } = useRideValue(driverMarkerSizes);
  // The overview's bearing is one of the compass, however the map is turned.
  const alignment = useRideValue((s) => (s.routeOverviewActive ? 'map' : 'viewport'));
  // Overlap is allowed and placement ignored, so labels can neither hide the arrow nor be pushed
  // away by it.
  return (
    <SymbolLayer
      id="passenger-remote-driver-direction"
      filter={onlyMarker}
      layout={{
        'icon-image': ARROW,
        'icon-size': sizePx / ARROW_PICTURE_PX,
        'icon-rotate': ['get', 'bearing'],
        'icon-offset': [0, arrowOffsetTopPx],
        'icon-pitch-alignment': 'viewport',
        'icon-rotation-alignment': alignment,
        'icon-allow-overlap': true,
        'icon-ignore-placement': true,
      }}
    />
  );
}
