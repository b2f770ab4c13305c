import { Fragment, type ReactNode, useEffect, useImperativeHandle } from 'react';
import { View } from 'react-native';

import type { MapCameraProps, MapMarkerProps, MapSourceProps, MapViewProps } from '../map.types';

/** Stands in where nothing can draw a map, as in unit tests: the children show, and the map reports that it has loaded. */
export function PlainMapView(props: MapViewProps) {
  const { style, testID, accessibilityLabel, accessibilityHint, children } = props;
  const { onWillStartLoadingMap, onDidFinishLoadingStyle, onDidFinishLoadingMap } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it loads once.
  useEffect(() => {
    onWillStartLoadingMap?.();
    onDidFinishLoadingStyle?.();
    onDidFinishLoadingMap?.();
  }, []);
  return (
    <View style={style} testID={testID} accessibilityLabel={accessibilityLabel} accessibilityHint={accessibilityHint}>
      {children}
    </View>
  );
}

export function PlainMapCamera({ ref }: MapCameraProps) {
  useImperativeHandle(ref, () => ({ setCamera: () => {}, fitBounds: () => {} }), []);
  return null;
}

export const PlainMapSource = ({ children }: MapSourceProps) => <Fragment>{children}</Fragment>;

export const PlainLayer = (): ReactNode => null;

export const PlainMapMarker = ({ id, interactive = false, children }: MapMarkerProps) => (
  <View testID={id} pointerEvents={interactive ? 'auto' : 'none'}>
    {children}
  </View>
);
