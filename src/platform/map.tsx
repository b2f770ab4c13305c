import {
  Camera,
  type CameraRef,
  GeoJSONSource,
  Layer,
  type LayerProps as LibraryLayerProps,
  Map as LibraryMap,
  type MapProps as LibraryMapProps,
  Marker,
  type ViewStateChangeEvent,
} from '@maplibre/maplibre-react-native';
import { createContext, use, useImperativeHandle, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { cameraOptions } from './map/camera_options';
import { InDrawingOrder } from './map/drawing_order';
import { CurrentLayerStack, LayerStack, useLayerAbove } from './map/layer_stack';
import type {
  CircleLayerProps,
  FillLayerProps,
  LineLayerProps,
  MapCameraHandle,
  MapCameraProps,
  MapMarkerProps,
  MapRegion,
  MapSourceProps,
  MapViewProps,
  SymbolLayerProps,
} from './map.types';

const CurrentSource = createContext('');
const MapPress = createContext<MapViewProps['onPress']>(undefined);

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
  const { onPress, onRegionWillChange, onRegionDidChange } = props;
  const [stack] = useState(() => new LayerStack());
  return (
    <LibraryMap
      // The same document; the library only brings its own edition of the types.
      mapStyle={mapStyle as LibraryMapProps['mapStyle']}
      style={[styles.frame, style]}
      testID={testID}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      dragPan={scrollEnabled}
      touchZoom={zoomEnabled}
      touchRotate={rotateEnabled}
      touchPitch={pitchEnabled}
      logo={false}
      attribution={false}
      compass={false}
      onPress={({ nativeEvent }) => onPress?.({ coordinate: nativeEvent.lngLat })}
      onTouchStart={props.onTouchStart}
      onTouchEnd={props.onTouchEnd}
      onTouchCancel={props.onTouchCancel}
      onRegionWillChange={({ nativeEvent }) => onRegionWillChange?.(regionOf(nativeEvent))}
      onRegionDidChange={({ nativeEvent }) => onRegionDidChange?.(regionOf(nativeEvent))}
      onWillStartLoadingMap={props.onWillStartLoadingMap}
      onDidFinishLoadingStyle={props.onDidFinishLoadingStyle}
      onDidFinishLoadingMap={props.onDidFinishLoadingMap}
      onDidFailLoadingMap={props.onDidFailLoadingMap}
      onDidFinishRenderingFrame={props.onDidFinishRenderingFrame}
    >
      <CurrentLayerStack value={stack}>
        <MapPress value={onPress}>
          <InDrawingOrder>{children}</InDrawingOrder>
        </MapPress>
      </CurrentLayerStack>
    </LibraryMap>
  );
}

export function MapCamera({ ref, initial, minZoom, maxZoom }: MapCameraProps) {
  const camera = useRef<CameraRef>(null);
  const [first] = useState(initial);
  useImperativeHandle(ref, (): MapCameraHandle => {
    // A command to a map that is just going has nothing left to do.
    const move = (stop: Parameters<CameraRef['setStop']>[0]) => void camera.current?.setStop(stop).catch(() => {});
    return {
      setCamera({ durationMs = 0, easing = 'ease', ...stop }) {
        move({ ...cameraOptions(stop), duration: durationMs, ...(durationMs > 0 && { easing }) });
      },
      fitBounds([east, north], [west, south], padding, durationMs) {
        const pace = { duration: durationMs, ...(durationMs > 0 && { easing: 'ease' as const }) };
        move({ bounds: [west, south, east, north], padding, ...pace });
      },
    };
  }, []);
  return <Camera ref={camera} initialViewState={first && cameraOptions(first)} minZoom={minZoom} maxZoom={maxZoom} />;
}

export function MapSource({ children, onPress, ...source }: MapSourceProps) {
  return (
    <GeoJSONSource
      {...source}
      onPress={
        onPress &&
        ((event) => {
          event.stopPropagation();
          onPress({ features: event.nativeEvent.features, coordinate: event.nativeEvent.lngLat });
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

function StackedLayer({ type, minZoom, maxZoom, belowLayerId, ...layer }: LayerProps & { type: string }) {
  const source = use(CurrentSource);
  const above = useLayerAbove(layer.id);
  const beforeId = belowLayerId ?? above;
  const place = { type, source, beforeId, minzoom: minZoom, maxzoom: maxZoom };
  // The library can't take a layer from below another back to the top, so it gets a new one.
  return <Layer key={beforeId ?? ''} {...({ ...layer, ...place } as LibraryLayerProps)} />;
}

export const FillLayer = (props: FillLayerProps) => <StackedLayer type="fill" {...props} />;
export const LineLayer = (props: LineLayerProps) => <StackedLayer type="line" {...props} />;
export const CircleLayer = (props: CircleLayerProps) => <StackedLayer type="circle" {...props} />;
export const SymbolLayer = (props: SymbolLayerProps) => <StackedLayer type="symbol" {...props} />;

export function MapMarker({ id, coordinate, anchor, zIndex, interactive = false, children }: MapMarkerProps) {
  const pressMap = use(MapPress);
  return (
    <Marker
      id={id}
      lngLat={coordinate}
      anchor={anchor}
      style={{ zIndex }}
      // The library gives a marker the presses on it, whether or not its child takes touches.
      onPress={({ nativeEvent }) => !interactive && pressMap?.({ coordinate: nativeEvent.lngLat })}
    >
      <View testID={id} pointerEvents={interactive ? 'auto' : 'none'} collapsable={false}>
        {children}
      </View>
    </Marker>
  );
}

const styles = StyleSheet.create({ frame: { flex: 1, overflow: 'hidden' } });
