/*
 * Puts the map on a web page by having React components feed one `BrowserMap` object, which the
 * view creates and shares through a context. Sources, layers and pictures draw nothing themselves:
 * they write records into its `drawing` and call `changed`. Children register in layout effects,
 * which on a shared first mount run before the view's passive effect opens the map. Where there is
 * no document, plain components stand in for all of these.
 */
import { createContext, use, useEffect, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { StyleSheet, View } from 'react-native';

import { BrowserMap } from './map/browser_map.web';
import type { DrawnLayer } from './map/drawing.web';
import { InDrawingOrder, useDrawingPlace } from './map/drawing_order';
import { PlainLayer, PlainMapCamera, PlainMapMarker, PlainMapSource, PlainMapView } from './map/plain_map';
import { mapStyleText } from './map/style_text';
import type {
  CircleLayerProps,
  FillLayerProps,
  LineLayerProps,
  MapCameraProps,
  MapImageProps,
  MapMarkerProps,
  MapSourceProps,
  MapViewProps,
  SymbolLayerProps,
} from './map.types';

const CurrentMap = createContext<BrowserMap | null>(null);
const CurrentSource = createContext('');

/**
 * Fails loudly for a component used outside a view, since it would otherwise register nowhere and
 * just not show.
 */
function useMap(): BrowserMap {
  const map = use(CurrentMap);
  if (!map) throw new Error('map_component_outside_map_view');
  return map;
}

function BrowserMapView(props: MapViewProps) {
  const { mapStyle, style, testID, accessibilityLabel, accessibilityHint, children } = props;
  const { scrollEnabled = true, zoomEnabled = true, rotateEnabled = true, pitchEnabled = true } = props;
  // The object outlives every drawing; only its contents change, through the effects below.
  const [map] = useState(() => new BrowserMap());
  const frame = useRef<View>(null);
  const ground = useRef<View>(null);
  const latest = useRef(props);
  // Without a dependency list this runs after every commit, so listeners set up once still call
  // the newest handlers.
  useLayoutEffect(() => {
    latest.current = props;
  });
  const styleText = useMemo(() => mapStyleText(mapStyle), [mapStyle]);

  // `open` returns its own teardown, which React runs when the view goes. It gets a function for
  // the props, so new handlers never reopen the map.
  useEffect(() => map.open(ground.current as unknown as HTMLElement, () => latest.current), [map]);
  // Runs before the library has loaded; the map remembers the style and applies it when built. The
  // same holds for the gestures.
  useEffect(() => map.setStyle(styleText), [map, styleText]);
  useEffect(
    () => map.setGestures({ scrollEnabled, zoomEnabled, rotateEnabled, pitchEnabled }),
    [map, scrollEnabled, zoomEnabled, rotateEnabled, pitchEnabled],
  );
  useEffect(() => {
    const element = frame.current as unknown as HTMLElement;
    const ending = new AbortController();
    const { signal } = ending;
    // Holds the pointers that went down on this map and are still down.
    const fingers = new Set<number>();
    const start = ({ pointerId }: PointerEvent) => {
      fingers.add(pointerId);
      latest.current.onTouchStart?.();
    };
    // The mouse counts as the finger, and a finger may leave the map before it lifts.
    const stop =
      (handler: 'onTouchEnd' | 'onTouchCancel') =>
      ({ pointerId }: PointerEvent) => {
        // `delete` is false for a pointer that went down elsewhere, so its lift is ignored. With
        // pointers 1 and 2 down, lifting 1 leaves one and stays silent; lifting 2 empties the set
        // and calls the handler.
        if (fingers.delete(pointerId) && fingers.size === 0) latest.current[handler]?.();
      };
    // Listens in the capture phase, so a child that stops the event can't hide it from the count.
    element.addEventListener('pointerdown', start, { capture: true, signal });
    window.addEventListener('pointerup', stop('onTouchEnd'), { capture: true, signal });
    window.addEventListener('pointercancel', stop('onTouchCancel'), { capture: true, signal });
    // One abort removes all three listeners, including the two on the window, which would
    // otherwise outlive the view.
    return () => ending.abort();
  }, []);

  return (
    <View
      ref={frame}
      style={[styles.frame, style]}
      testID={testID}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
    >
      <View ref={ground} style={StyleSheet.absoluteFill} />
      <CurrentMap value={map}>
        <InDrawingOrder>{children}</InDrawingOrder>
      </CurrentMap>
    </View>
  );
}

function BrowserMapCamera({ ref, initial, minZoom, maxZoom }: MapCameraProps) {
  const { camera } = useMap();
  const [first] = useState(initial);
  // The caller gets the camera object itself. It exists as soon as the map object does, so
  // commands can be given before the library has come.
  useImperativeHandle(ref, () => camera, [camera]);
  // A layout effect, so that on a shared first mount the camera has its start before the view
  // opens the map.
  useLayoutEffect(() => camera.begin(first), [camera, first]);
  useLayoutEffect(() => camera.limitZoom(minZoom, maxZoom), [camera, minZoom, maxZoom]);
  return null;
}

function BrowserMapSource(props: MapSourceProps) {
  const { ref, id, data, cluster, clusterRadius, clusterMaxZoom, lineMetrics, onPress, children } = props;
  const { drawing } = useMap();
  // Bound to the id: when that changes, callers get a new handle for the new source.
  useImperativeHandle(
    ref,
    () => ({
      setData: (shape) => drawing.setData(id, shape),
      clusterExpansionZoom: (cluster) => drawing.clusterExpansionZoom(id, cluster),
    }),
    [drawing, id],
  );
  useLayoutEffect(() => {
    // Options left undefined are omitted, so the definition has no keys with an undefined value.
    const options = {
      ...(cluster !== undefined && { cluster }),
      ...(clusterRadius !== undefined && { clusterRadius }),
      ...(clusterMaxZoom !== undefined && { clusterMaxZoom }),
      ...(lineMetrics !== undefined && { lineMetrics }),
    };
    // Replaces the whole record, handler included. An `onPress` written inline is new at each
    // drawing and so causes a `changed` each time.
    drawing.sources.set(id, { definition: { type: 'geojson', data, ...options }, onPress });
    drawing.changed();
  }, [drawing, id, data, cluster, clusterRadius, clusterMaxZoom, lineMetrics, onPress]);
  // Removal has its own effect that depends on the id alone, so new data overwrites the record
  // without deleting it first. When the id changes, React runs this cleanup before the effect
  // above sets the new one.
  useLayoutEffect(
    () => () => {
      drawing.sources.delete(id);
      drawing.changed();
    },
    [drawing, id],
  );
  return (
    <CurrentSource value={id}>
      <InDrawingOrder ownStep>{children}</InDrawingOrder>
    </CurrentSource>
  );
}

type LayerType = DrawnLayer['definition']['type'];
type LayerProps = FillLayerProps | LineLayerProps | CircleLayerProps | SymbolLayerProps;

/**
 * Registers a layer in the drawing under its id. It returns null so that the layer components can
 * hand its result to React as their output.
 */
function useLayer(type: LayerType, { id, paint, layout, filter, minZoom, maxZoom, belowLayerId }: LayerProps): null {
  const { drawing } = useMap();
  const source = use(CurrentSource);
  const place = useDrawingPlace();
  useLayoutEffect(() => {
    const definition = {
      id,
      type,
      source,
      paint: paint ?? {},
      layout: layout ?? {},
      ...(filter && { filter }),
      ...(minZoom !== undefined && { minzoom: minZoom }),
      ...(maxZoom !== undefined && { maxzoom: maxZoom }),
    } as DrawnLayer['definition'];
    // The place goes along because the order of setting isn't that of the tree: a layer mounted
    // late is set last even if it stands lowest.
    drawing.layers.set(id, { place, belowLayerId, definition });
    drawing.changed();
  }, [drawing, type, source, place, id, paint, layout, filter, minZoom, maxZoom, belowLayerId]);
  // Apart from the effect above for the same reason as with sources: a new paint must not take the
  // layer out first.
  useLayoutEffect(
    () => () => {
      drawing.layers.delete(id);
      drawing.changed();
    },
    [drawing, id],
  );
  return null;
}

const BrowserFillLayer = (props: FillLayerProps) => useLayer('fill', props);
const BrowserLineLayer = (props: LineLayerProps) => useLayer('line', props);
const BrowserCircleLayer = (props: CircleLayerProps) => useLayer('circle', props);
const BrowserSymbolLayer = (props: SymbolLayerProps) => useLayer('symbol', props);

function BrowserMapImage({ name, source }: MapImageProps) {
  const { drawing } = useMap();
  useEffect(() => {
    const image = new Image();
    // The picture is registered only when it has loaded. One that fails never enters the drawing.
    image.onload = () => {
      drawing.images.set(name, image);
      drawing.changed();
    };
    // In the browser's build a required picture is a record with its address.
    image.src = (source as unknown as { uri: string }).uri;
    return () => {
      // A load that finishes after the cleanup would otherwise put the picture back under a name
      // already given up.
      image.onload = null;
      drawing.images.delete(name);
    };
  }, [drawing, name, source]);
  return null;
}

function BrowserMapMarker({ ref, id, coordinate, anchor, zIndex, interactive, children }: MapMarkerProps) {
  const { markers } = useMap();
  // One element for the life of the marker: the map library positions it, while React fills it
  // through the portal below.
  const [element] = useState(() => {
    const created = document.createElement('div');
    created.dataset.testid = id;
    // Else the library calls it a button named "Map marker".
    created.setAttribute('role', 'group');
    created.setAttribute('aria-label', '');
    return created;
  });
  // Taken apart so that the effect depends on two numbers. A caller's fresh [69, 38] at each
  // drawing then doesn't pull back a marker that `moveTo` has carried on.
  const [longitude, latitude] = coordinate;
  useImperativeHandle(ref, () => ({ moveTo: (point) => markers.move(element, point) }), [markers, element]);
  useLayoutEffect(() => markers.move(element, [longitude, latitude]), [markers, element, longitude, latitude]);
  useLayoutEffect(
    () => markers.place(element, { anchor, zIndex, interactive }),
    [markers, element, anchor, zIndex, interactive],
  );
  // Kept apart from placing, so a new anchor or zIndex doesn't remove the marker.
  useLayoutEffect(() => () => markers.remove(element), [markers, element]);
  // Through the portal the children keep their React contexts, though their elements live inside
  // the map's.
  return createPortal(children, element);
}

/**
 * Decided once, when the module loads, so a component keeps its type between drawings and React
 * never remounts it for this.
 */
const inBrowser = typeof document !== 'undefined';

export const MapView = inBrowser ? BrowserMapView : PlainMapView;
export const MapCamera = inBrowser ? BrowserMapCamera : PlainMapCamera;
export const MapSource = inBrowser ? BrowserMapSource : PlainMapSource;
export const FillLayer = inBrowser ? BrowserFillLayer : PlainLayer;
export const LineLayer = inBrowser ? BrowserLineLayer : PlainLayer;
export const CircleLayer = inBrowser ? BrowserCircleLayer : PlainLayer;
export const SymbolLayer = inBrowser ? BrowserSymbolLayer : PlainLayer;
export const MapImage = inBrowser ? BrowserMapImage : PlainLayer;
export const MapMarker = inBrowser ? BrowserMapMarker : PlainMapMarker;

const styles = StyleSheet.create({ frame: { flex: 1, overflow: 'hidden' } });
