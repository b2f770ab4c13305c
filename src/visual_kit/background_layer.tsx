/*
 * Draws a cover picture over the whole parent, a dark scrim above it and, unless `decorative` is
 * off, a faint tilted ribbon on top. The order of the siblings matters, since later ones paint
 * over earlier ones.
 */
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

const cover = require('../../assets/design/orva-passenger-v2/orva-midnight-background.png');
const ribbon = require('../../assets/design/orva-passenger-v2/energy-ribbon-wide.png');

/** The picture behind a passenger screen; it fills its parent and lets touches through. */
export function OrvaBackgroundLayer({
  decorative = true,
  style,
}: {
  decorative?: boolean;
  /**
   * Comes last in the style list, so it can replace the layer's own position or clipping.
   */
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <View
      style={[StyleSheet.absoluteFill, styles.layer, style]}
      aria-hidden
      importantForAccessibility="no-hide-descendants"
    >
      <Image source={cover} style={styles.cover} resizeMode="cover" accessible={false} />
      <View style={styles.scrim} />
      {decorative && <Image source={ribbon} style={styles.ribbon} resizeMode="contain" accessible={false} />}
    </View>
  );
}

/**
 * The ribbon starts 70 above the top and ends 170 past the right edge; the layer's hidden overflow
 * cuts off what sticks out.
 */
const styles = StyleSheet.create({
  layer: { overflow: 'hidden', pointerEvents: 'none' },
  cover: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  scrim: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(2, 8, 16, 0.70)' },
  ribbon: {
    position: 'absolute',
    top: -70,
    right: -170,
    width: 560,
    height: 360,
    opacity: 0.28,
    transform: [{ rotate: '-8deg' }],
  },
});
