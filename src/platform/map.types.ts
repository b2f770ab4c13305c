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
import type { ImageRequireSource, StyleProp, ViewStyle } from 'react-native';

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
  /** The phone draws it on a texture, which fades and slides with its screen, and not on a surface of its own. */
  onTexture?: boolean;
  /** The phone's map shows its compass, logo and attribution. */
  ornaments?: boolean;
  /** Spares the phone's battery; the browser keeps its own pace. */
  framesPerSecond?: number;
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
  /** Without `facing` the camera stays turned and tilted as it is. */
  fitBounds(
    northEast: MapPoint,
    southWest: MapPoint,
    insets: MapInsets,
    durationMs: number,
    facing?: Pick<MapCameraStop, 'heading' | 'pitch'>,
  ): void;
}

export type MapCameraProps = {
  /** On the phone it arrives only after the map's layout. Commands wait until the map stands. */
  ref?: Ref<MapCameraHandle>;
  /** Read once, when the map is built. */
  initial?: { center: MapPoint; zoom: number; heading?: number; pitch?: number };
  minZoom?: number;
  maxZoom?: number;
};

export type MapShape = FeatureCollection | Feature | Geometry;

export interface MapSourceHandle {
  /** For the frames of a motion: no component is drawn. It holds until `data` changes. */
  setData(data: MapShape): void;
  /** The zoom at which a cluster falls apart. */
  clusterExpansionZoom(clusterId: number): Promise<number>;
}

export type MapSourceProps = {
  ref?: Ref<MapSourceHandle>;
  id: string;
  data: MapShape;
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
  /** Read when the layer is added. Layers below the same one stand in the order of the tree. */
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

/** A picture that symbol layers can name as their `icon-image`; a pixel of it is a point. */
export type MapImageProps = { name: string; source: ImageRequireSource };

export interface MapMarkerHandle {
  /** For the frames of a motion: no component is drawn. It holds until `coordinate` changes. */
  moveTo(coordinate: MapPoint): void;
}

export type MapMarkerProps = {
  ref?: Ref<MapMarkerHandle>;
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
