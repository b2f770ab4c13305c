import type { Feature, FeatureCollection, Geometry } from 'geojson';
import type {
  CircleLayerSpecification,
  ExpressionSpecification,
  FillLayerSpecification,
  LineLayerSpecification,
  StyleSpecification,
  SymbolLayerSpecification,
} from 'maplibre-gl';
import type { ReactNode, Ref } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

/** A style document in the common JSON format. */
export type MapStyle = StyleSpecification;

/** Longitude first, as in map geometries. */
export type MapPoint = [longitude: number, latitude: number];

export type MapInsets = { top: number; right: number; bottom: number; left: number };

export type MapRegion = {
  center: MapPoint;
  zoom: number;
  heading: number;
  pitch: number;
  /** South-west and north-east corners of what shows. */
  bounds: [southWest: MapPoint, northEast: MapPoint];
  /** True only while a finger (or the mouse) moves the map, never for a camera command. */
  isUserInteraction: boolean;
};

export type MapViewProps = {
  /** Address of a style document, or the document itself. */
  mapStyle: string | MapStyle;
  style?: StyleProp<ViewStyle>;
  testID?: string;
  accessibilityLabel?: string;
  accessibilityHint?: string;
  scrollEnabled?: boolean;
  zoomEnabled?: boolean;
  rotateEnabled?: boolean;
  pitchEnabled?: boolean;
  onPress?: (event: { coordinate: MapPoint }) => void;
  onTouchStart?: () => void;
  /** When the last finger lifts. */
  onTouchEnd?: () => void;
  onTouchCancel?: () => void;
  onRegionWillChange?: (region: MapRegion) => void;
  onRegionDidChange?: (region: MapRegion) => void;
  onWillStartLoadingMap?: () => void;
  onDidFinishLoadingStyle?: () => void;
  onDidFinishLoadingMap?: () => void;
  onDidFailLoadingMap?: () => void;
  onDidFinishRenderingFrame?: () => void;
  children?: ReactNode;
};

export type MapCameraStop = {
  center?: MapPoint;
  zoom?: number;
  heading?: number;
  pitch?: number;
  padding?: MapInsets;
  /** 0 or absent moves at once. */
  durationMs?: number;
  easing?: 'ease' | 'linear' | 'fly';
};

export interface MapCameraHandle {
  setCamera(stop: MapCameraStop): void;
  fitBounds(northEast: MapPoint, southWest: MapPoint, insets: MapInsets, durationMs: number): void;
}

export type MapCameraProps = {
  /** On the phone it arrives only after the map's layout. Commands wait until the map stands. */
  ref?: Ref<MapCameraHandle>;
  /** Read once, when the map is built. */
  initial?: { center: MapPoint; zoom: number; heading?: number; pitch?: number };
  minZoom?: number;
  maxZoom?: number;
};

export type MapSourceProps = {
  id: string;
  data: FeatureCollection | Feature | Geometry;
  cluster?: boolean;
  clusterRadius?: number;
  clusterMaxZoom?: number;
  /** Draws gradients along lines (`line-progress`). */
  lineMetrics?: boolean;
  onPress?: (event: { features: Feature[]; coordinate: MapPoint }) => void;
  /** The layers that draw this source, bottom first. */
  children?: ReactNode;
};

type LayerBase = {
  id: string;
  filter?: ExpressionSpecification;
  minZoom?: number;
  maxZoom?: number;
  belowLayerId?: string;
};

type LayerOf<Definition extends { paint?: unknown; layout?: unknown }> = LayerBase & {
  paint?: Definition['paint'];
  layout?: Definition['layout'];
};

/** Paint and layout are written as in a style document. */
export type FillLayerProps = LayerOf<FillLayerSpecification>;
export type LineLayerProps = LayerOf<LineLayerSpecification>;
export type CircleLayerProps = LayerOf<CircleLayerSpecification>;
export type SymbolLayerProps = LayerOf<SymbolLayerSpecification>;

export type MapMarkerProps = {
  id: string;
  coordinate: MapPoint;
  /** The place of the drawn child that stands on the coordinate. */
  anchor?: 'center' | 'bottom' | 'top' | 'left' | 'right';
  /** Markers with a higher one stand in front. */
  zIndex?: number;
  /** Whether the child takes touches; else they reach the map. */
  interactive?: boolean;
  children: ReactNode;
};
