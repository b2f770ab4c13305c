import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import { MapMarker } from '../../../platform/map';
import type { MapPoint } from '../../../platform/map.types';
import { orvaColors } from '../../../visual_kit/shop/design_tokens';
import { kitStyles } from '../../../visual_kit/shop/kit_styles';
import { OrvaIcon } from '../../../visual_kit/shop/orva_icon';
import { OrvaText } from '../../../visual_kit/shop/orva_text';

/** Stands where a map would. */
export function MapPanel({ height, heading, children }: { height: number; heading?: string; children?: ReactNode }) {
  return (
    <View style={[styles.frame, styles.panel, { minHeight: height }]}>
      <OrvaIcon name="map" size={32} color={orvaColors.muted} />
      {heading ? (
        <OrvaText role="heading" style={[kitStyles.heading, styles.heading]}>
          {heading}
        </OrvaText>
      ) : null}
      {children}
    </View>
  );
}

export function MapFrame({ height, ...view }: Omit<ViewProps, 'style'> & { height: number }) {
  return <View {...view} style={[styles.frame, { height }]} />;
}

export function MapDot({
  id,
  at,
  label,
  style,
}: {
  id: string;
  at: MapPoint;
  label: string;
  style: StyleProp<ViewStyle>;
}) {
  return (
    <MapMarker id={id} coordinate={at}>
      <View accessible role="img" aria-label={label} style={[styles.dot, style]} />
    </MapMarker>
  );
}

const styles = StyleSheet.create({
  frame: { marginVertical: 6, borderRadius: 12, overflow: 'hidden', backgroundColor: orvaColors.pale },
  panel: { alignItems: 'center', justifyContent: 'center', gap: 6, padding: 16 },
  heading: { textAlign: 'center' },
  dot: { width: 18, height: 18, borderWidth: 2, borderColor: orvaColors.surface },
});
