import { memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Polygon } from 'react-native-svg';
import { mapColors } from '../../visual_kit/theme';

const colors: Record<string, string> = { pickup: '#2e7d32', dropoff: mapColors.dropoff };
const OTHER_COLOR = mapColors.stop;
const BADGE_WIDTH = 244;

/** The point itself is at the foot of the stem. A map moves many frames a second: it draws again only when it must. */
export const OrvaPointPinImpl = memo(function OrvaPointPinImpl({
  variant,
  sizePx,
  addressBadge,
}: {
  variant: 'pickup' | 'dropoff' | 'stop' | (string & {});
  sizePx: number;
  addressBadge?: ReactNode;
}) {
  const color = colors[variant] ?? OTHER_COLOR;
  const stemWidth = Math.max(1, 0.12 * sizePx);
  return (
    <View style={styles.pin}>
      <View
        style={{
          width: sizePx,
          height: sizePx,
          borderRadius: Math.max(1, 0.22 * sizePx),
          backgroundColor: color,
        }}
      >
        {addressBadge != null && (
          <View style={[styles.badgeArea, { left: (sizePx - BADGE_WIDTH) / 2 }]}>
            {addressBadge}
            <View style={styles.connector} />
          </View>
        )}
        <Svg width={sizePx} height={sizePx} viewBox="0 0 100 100">
          <Polygon points="50,16 92,88 70,88 50,52 30,88 8,88" fill={mapColors.sign} />
          <Circle cx={50} cy={54} r={14} fill={color} />
          <Circle cx={50} cy={54} r={9} fill={mapColors.sign} fillOpacity={0.28} />
        </Svg>
      </View>
      <View
        style={{
          width: stemWidth,
          height: Math.max(1, 0.5 * sizePx),
          marginTop: -Math.max(0.5, 0.9 * stemWidth),
          backgroundColor: color,
        }}
      />
    </View>
  );
});

const styles = StyleSheet.create({
  pin: { alignItems: 'center' },
  badgeArea: { position: 'absolute', bottom: '100%', width: BADGE_WIDTH, alignItems: 'center', pointerEvents: 'none' },
  connector: { width: 3, height: 26, backgroundColor: mapColors.bubble },
});
