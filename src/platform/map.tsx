/*
 * Draws the map on the phone with MapLibre's React Native library, behind the same props the
 * browser's half takes. The view shares a layer stack, its press handler and whether a style has
 * loaded with its children through contexts; a source adds its id for the layers inside it. Camera
 * commands are queued until the first style has loaded, and a layer is drawn once the stack has
 * given it a position. Events travel the other way, reshaped into the app's regions and
 * coordinates before the caller's handlers see them. Handles for motion set native props directly
 * and so cause no drawing.
 */
import {
  Camera,
  type CameraRef,
  type CameraStop,
  GeoJSONSource,
  type GeoJSONSourceRef,
  Images,
  Layer,
  type LayerProps as LibraryLayerProps,
  Map as LibraryMap,
  Marker,
  type MarkerRef,
  type PressEventWithFeatures,
  type ViewStateChangeEvent,
} from '@maplibre/maplibre-react-native';
import { createContext, use, useEffect, useEffectEvent, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { type GestureResponderEvent, type NativeSyntheticEvent, StyleSheet, View } from 'react-native';

import { onFirstTap } from './double_tap';
import { cameraOptions } from './map/camera_options';
import { InDrawingOrder } from './map/drawing_order';
import { FingerMove } from './map/finger_move';
import { CurrentLayerStack, LayerStack, useStackPosition } from './map/layer_stack';
import { mapStyleText } from './map/style_text';
import type {
  CircleLayerProps,
  FillLayerProps,
  LineLayerProps,
  MapCameraHandle,
  MapCameraProps,
  MapImageProps,
  MapMarkerProps,
  MapRegion,
  MapSourceProps,
  MapViewProps,
  SymbolLayerProps,
} from './map.types';

/**
 * Carries the id of the enclosing source down to its layers, which don't take it as a prop.
 */
const CurrentSource = createContext('');
/** The map takes in its camera only when its first style has loaded, and drops what the camera was told before. */
const MapStands = createContext(false);
/**
 * Lets a marker pass a press on to the map's handler, because the library gives that press to the
 * marker.
 */
const MapPress = createContext<MapViewProps['onPress']>(undefined);

/**
 * The flat bounds [68, 37, 70, 39] become the corners [68, 37] and [70, 39]. The rest, `cause`,
 * holds what tells who moved the map.
 */
function regionOf({ center, zoom, bearing, pitch, bounds, ...cause }: ViewStateChangeEvent): MapRegion {
  const [west, south, east, north] = bounds;
  return {
    center,
    zoom,
    heading: bearing,
    pitch,
    bounds: [
      [west, south],
      [east, north],
    ],
    // Android's half calls a camera command an interaction too; only the animation tells them apart.
    isUserInteraction: cause.userInteraction && !cause.animated,
  };
}

export function MapView(props: MapViewProps) {
  const { mapStyle, style, testID, accessibilityLabel, accessibilityHint, children } = props;
  const { scrollEnabled = true, zoomEnabled = true, rotateEnabled = true, pitchEnabled = true } = props;
  const { onPress, onRegionWillChange, onRegionDidChange, ornaments = false } = props;
  // Made once for the life of the view, since layers register in it and a second stack would lose
  // their order.
  const [stack] = useState(() => new LayerStack());
  // Goes to true with the first style and never back, so a later change of style doesn't hold up
  // camera commands.
  const [stands, setStands] = useState(false);
  // The library would write the document out again at every drawing.
  const styleText = useMemo(() => mapStyleText(mapStyle), [mapStyle]);
  // Android's half has this event but never listens for it.
  const reportLoading = useEffectEvent((_style: string) => props.onWillStartLoadingMap?.());
  // Runs at mounting and at each new style text. The effect event reads the latest handler, so a
  // new handler alone doesn't report a loading.
  useEffect(() => void reportLoading(styleText), [styleText]);
  const fingers = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.touches.length;
  const [move] = useState(() => new FingerMove());
  // Drops a report that is still pending when the view goes, so no handler is called after it.
  useEffect(() => () => move.end(), [move]);
  // A slide that moved nothing may never get its end from the library. If none arrives soon after
  // the lift, the region the move began with is reported as its end.
  const lift = () => move.lift((region) => onRegionDidChange?.(region));
  return (
    <LibraryMap
      mapStyle={styleText}
      style={[styles.frame, style]}
      testID={testID}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      dragPan={scrollEnabled}
      touchZoom={zoomEnabled}
      touchRotate={rotateEnabled}
      touchPitch={pitchEnabled}
      androidView={props.onTexture ? 'texture' : 'surface'}
      preferredFramesPerSecond={props.framesPerSecond}
      logo={ornaments}
      attribution={ornaments}
      compass={ornaments}
      onPress={onFirstTap(({ nativeEvent }) => onPress?.({ coordinate: nativeEvent.lngLat }))}
      onTouchStart={() => props.onTouchStart?.()}
      onTouchEnd={(event) => {
        // The touches listed are those still down: with two fingers, the first lift leaves 1 and
        // returns here, the second leaves 0 and goes on.
        if (fingers(event) > 0) return;
        lift();
        props.onTouchEnd?.();
      }}
      onTouchCancel={() => {
        // A cancelled touch can also leave a move without its end, so it is treated like a lift.
        lift();
        props.onTouchCancel?.();
      }}
      onRegionWillChange={({ nativeEvent }) => {
        const region = regionOf(nativeEvent);
        move.begin(region);
        onRegionWillChange?.(region);
      }}
      onRegionDidChange={({ nativeEvent }) => {
        // Comes before the report, so a pending one from the lift can't tell of the same move a
        // second time.
        move.end();
        onRegionDidChange?.(regionOf(nativeEvent));
      }}
      onDidFinishLoadingStyle={() => {
        // Camera commands given inside the caller's handler are still queued, for the queue
        // empties only in an effect after the next drawing. Their order holds.
        setStands(true);
        props.onDidFinishLoadingStyle?.();
      }}
      onDidFinishLoadingMap={props.onDidFinishLoadingMap}
      onDidFailLoadingMap={props.onDidFailLoadingMap}
      // A frame comes as one or the other, according to whether all its tiles were there.
      onDidFinishRenderingFrame={props.onDidFinishRenderingFrame}
      onDidFinishRenderingFrameFully={props.onDidFinishRenderingFrame}
    >
      <CurrentLayerStack value={stack}>
        <MapPress value={onPress}>
          <MapStands value={stands}>
            <InDrawingOrder>{children}</InDrawingOrder>
          </MapStands>
        </MapPress>
      </CurrentLayerStack>
    </LibraryMap>
  );
}

/**
 * Never rejects, which is why callers may drop its promise. Being async, it catches a synchronous
 * throw as well as a rejection, and a null camera simply does nothing.
 */
async function moveCamera(camera: CameraRef | null, stop: CameraStop): Promise<void> {
  try {
    await camera?.setStop(stop);
  } catch {
    // The library throws or rejects when the map is just going, and then there is nothing left to move.
  }
}

export function MapCamera({ ref, initial, minZoom, maxZoom }: MapCameraProps) {
  const camera = useRef<CameraRef>(null);
  // Keeps the first value, so a caller may pass a new `initial` object at each drawing without
  // effect.
  const [first] = useState(initial);
  const stands = use(MapStands);
  // An array means that commands are being collected; null means that the queue is done and
  // commands go straight through.
  const waiting = useRef<CameraStop[] | null>([]);
  useEffect(() => {
    if (!stands) return;
    // Sent in the order given and without waiting for one another, so a later command may overtake
    // the motion of an earlier one.
    for (const stop of waiting.current ?? []) void moveCamera(camera.current, stop);
    waiting.current = null;
  }, [stands]);
  // The handle works through refs alone, so it needs no dependencies and stays the same object
  // while the camera is mounted.
  useImperativeHandle(ref, (): MapCameraHandle => {
    const move = (stop: CameraStop) => {
      if (waiting.current) waiting.current.push(stop);
      else void moveCamera(camera.current, stop);
    };
    return {
      setCamera({ durationMs = 0, easing = 'ease', ...stop }) {
        // A duration of 0 sends no easing at all; 300 sends `duration: 300` with the easing,
        // `ease` unless told otherwise.
        move({ ...cameraOptions(stop), duration: durationMs, ...(durationMs > 0 && { easing }) });
      },
      fitBounds([east, north], [west, south], padding, durationMs, facing = {}) {
        const pace = { duration: durationMs, ...(durationMs > 0 && { easing: 'ease' as const }) };
        // The corners come north-east first but the library wants west, south, east, north: ([69,
        // 39], [68, 38]) gives [68, 38, 69, 39]. The padding travels with the facing through
        // `cameraOptions`.
        move({ bounds: [west, south, east, north], ...cameraOptions({ ...facing, padding }), ...pace });
      },
    };
  }, []);
  return <Camera ref={camera} initialViewState={first && cameraOptions(first)} minZoom={minZoom} maxZoom={maxZoom} />;
}

/**
 * What remains in `source` is the id and the options, and it forms the key below. Data and
 * `onPress` are taken out first, so that changing them updates the source and doesn't build it
 * anew.
 */
export function MapSource({ ref, children, onPress, data, ...source }: MapSourceProps) {
  // Written out again only for a new `data` object; a change made inside the same object goes
  // unnoticed.
  const dataText = useMemo(() => JSON.stringify(data), [data]);
  const library = useRef<GeoJSONSourceRef>(null);
  useImperativeHandle(
    ref,
    () => ({
      // Goes around React to the native view. While no source is mounted the call does nothing.
      setData: (shape) => library.current?.getAnimatableRef()?.setNativeProps({ data: JSON.stringify(shape) }),
      // The `??` looks at the promise and not at its result, so NaN is the answer only when no
      // source is mounted.
      clusterExpansionZoom: async (cluster) => library.current?.getClusterExpansionZoom(cluster) ?? Number.NaN,
    }),
    [],
  );
  const pressFeatures = onFirstTap(({ nativeEvent }: NativeSyntheticEvent<PressEventWithFeatures>) =>
    onPress?.({ features: nativeEvent.features, coordinate: nativeEvent.lngLat }),
  );
  return (
    <GeoJSONSource
      ref={library}
      // The library throws when an id changes, and reads the options only once.
      key={JSON.stringify(source)}
      {...source}
      data={dataText}
      onPress={
        onPress &&
        ((event) => {
          // Keeps the press from going on to the map's own `onPress`. It stands outside
          // `pressFeatures`, so it holds even for a tap that the wrapper doesn't pass on. A source
          // without a handler gets none, and its presses are left to the map.
          event.stopPropagation();
          pressFeatures(event);
        })
      }
    >
      <CurrentSource value={source.id}>
        <InDrawingOrder ownStep>{children}</InDrawingOrder>
      </CurrentSource>
    </GeoJSONSource>
  );
}

type LayerProps = FillLayerProps | LineLayerProps | CircleLayerProps | SymbolLayerProps;

/**
 * Turns the app's layer props into the library's. The source comes from the context and the place
 * among the layers from the stack, so the order of mounting doesn't decide what lies on top.
 */
function StackedLayer({ type, minZoom, maxZoom, belowLayerId, ...layer }: LayerProps & { type: string }) {
  const source = use(CurrentSource);
  const position = useStackPosition(layer.id, belowLayerId);
  // Without a position the layer stays undrawn, rather than being added at a place it would have
  // to leave.
  if (!position) return null;
  // The key below includes this id. When the layer above leaves, "bottom-line top-line" becomes
  // "bottom-line undefined" and React mounts a fresh layer.
  const beforeId = position.belowId;
  // Spread after the caller's props, so these values win over them.
  const place = { type, source, beforeId, minzoom: minZoom, maxzoom: maxZoom };
  // The library can't take a layer from below another back to the top, so it gets a new one.
  return <Layer key={`${layer.id} ${beforeId}`} {...({ ...layer, ...place } as LibraryLayerProps)} />;
}

export const FillLayer = (props: FillLayerProps) => <StackedLayer type="fill" {...props} />;
export const LineLayer = (props: LineLayerProps) => <StackedLayer type="line" {...props} />;
export const CircleLayer = (props: CircleLayerProps) => <StackedLayer type="circle" {...props} />;
export const SymbolLayer = (props: SymbolLayerProps) => <StackedLayer type="symbol" {...props} />;

export function MapImage({ name, source }: MapImageProps) {
  // Keeps the same record between drawings, so the library sees a change only when the name or the
  // picture changes.
  const images = useMemo(() => ({ [name]: source }), [name, source]);
  return <Images images={images} />;
}

/**
 * A marker that isn't interactive acts as part of the map: its child takes no touches and a press
 * on it goes to the map's handler. An interactive one keeps the press from the map and leaves
 * touches to its child. A new id makes a new marker through the key.
 */
export function MapMarker({ ref, id, coordinate, anchor, zIndex, interactive = false, children }: MapMarkerProps) {
  const pressMap = use(MapPress);
  const library = useRef<MarkerRef>(null);
  useImperativeHandle(
    ref,
    () => ({ moveTo: (lngLat) => library.current?.getAnimatableRef()?.setNativeProps({ lngLat }) }),
    [],
  );
  return (
    <Marker
      ref={library}
      key={id}
      id={id}
      lngLat={coordinate}
      anchor={anchor}
      style={{ zIndex }}
      // The library gives a marker the presses on it, whether or not its child takes touches.
      onPress={onFirstTap(({ nativeEvent }) => !interactive && pressMap?.({ coordinate: nativeEvent.lngLat }))}
    >
      <View testID={id} pointerEvents={interactive ? 'auto' : 'none'} collapsable={false}>
        {children}
      </View>
    </Marker>
  );
}

const styles = StyleSheet.create({ frame: { flex: 1, overflow: 'hidden' } });
