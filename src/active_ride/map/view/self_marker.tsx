/*
 * Draws the passenger on the map as a small figure in a circle with a tip below it. The marker
 * stays mounted whether or not there is a point; without one it rests at the initial camera's
 * center. The ride state decides separately whether the figure is hidden and whether the marker
 * counts as visible. The figure is a single shared element that reads its own sizes.
 */
import { StyleSheet, View } from 'react-native';
import { ConfirmedMotionMarker } from '../../../map_motion/confirmed_motion_marker';
import { INITIAL_CAMERA } from '../../../ride_request/overlays/initial_camera';
import { toMapPoint } from '../../../toolkit/points';
import { mapColors } from '../../../visual_kit/theme';
import { useRideValue } from '../../ride_context';
import { passengerSelfMarkerVisible, selfMarkerPoint } from '../../room/presence';
import { isMapSeen } from '../../selectors';
import { passengerMarkerSizes } from '../map_selectors';
import { Unseen } from './pins';

export function PassengerSelfMarker() {
  const visible = useRideValue(passengerSelfMarkerVisible);
  // Narrower than the line above: when the map is out of sight, the marker is told that it isn't
  // visible, but the figure isn't hidden and needs no change when the map comes back.
  const isSeen = useRideValue((s) => passengerSelfMarkerVisible(s) && isMapSeen(s));
  const coordinate = useRideValue((s) => {
    const point = selfMarkerPoint(s);
    return point ? toMapPoint(point) : INITIAL_CAMERA.center;
  });
  return (
    <ConfirmedMotionMarker id="passenger" coordinate={coordinate} visible={isSeen} anchor="bottom" zIndex={4}>
      <Unseen when={!visible}>{figure}</Unseen>
    </ConfirmedMotionMarker>
  );
}

function PassengerFigure() {
  // The sizes are read here and not passed as props; otherwise the shared element below couldn't
  // follow them.
  const { sizePx, headPx, bodyWidthPx, bodyHeightPx, tipHalfWidthPx, tipHeightPx } = useRideValue(passengerMarkerSizes);
  // The top corners are rounder than the bottom ones: a body 10 px high gets radii of 6 and 2.5.
  const [shoulders, hips] = [0.6 * bodyHeightPx, 0.25 * bodyHeightPx];
  return (
    <View style={styles.pin}>
      <View style={[styles.circle, { width: sizePx, height: sizePx, gap: Math.max(1, 0.04 * sizePx) }]}>
        <View style={[styles.head, { width: headPx, height: headPx }]} />
        <View
          style={{
            width: bodyWidthPx,
            height: bodyHeightPx,
            borderRadius: hips,
            borderTopLeftRadius: shoulders,
            borderTopRightRadius: shoulders,
            backgroundColor: mapColors.sign,
          }}
        />
      </View>
      <View
        style={[
          styles.tip,
          { borderLeftWidth: tipHalfWidthPx, borderRightWidth: tipHalfWidthPx, borderTopWidth: tipHeightPx },
        ]}
      />
    </View>
  );
}

/** The same element for every position, so that a move doesn't draw it again. */
const figure = <PassengerFigure />;

/**
 * The tip is an empty view made of borders: the colored top border between two transparent sides
 * shows as a triangle pointing down. Its margin of -1 tucks it under the circle so that no gap
 * shows.
 */
const styles = StyleSheet.create({
  pin: { alignItems: 'center' },
  circle: { alignItems: 'center', justifyContent: 'center', borderRadius: 999, backgroundColor: mapColors.passenger },
  head: { borderRadius: 999, backgroundColor: mapColors.sign },
  tip: {
    marginTop: -1,
    borderTopColor: mapColors.passenger,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
  },
});
