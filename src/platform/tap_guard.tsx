import type { ReactNode } from 'react';
import { type GestureResponderEvent, type ModalProps, Modal as PlainModal, StyleSheet, View } from 'react-native';
import { beginTap, endTap, forgetTap } from './double_tap';

/** Android dates touches by the clock that `clock.monotonic()` reads: one that waited for a busy app is known, too. */
const placeOf = ({ nativeEvent: { timestamp, pageX, pageY } }: GestureResponderEvent) => ({
  atMs: timestamp,
  x: pageX,
  y: pageY,
});

/** Asked last, so nothing else has taken the touch. */
function noteMiss(): false {
  forgetTap();
  return false;
}

/**
 * Stands around the whole app, and keeps the second tap of a double tap from pressing what the first has brought under
 * the finger. Such a touch can still scroll, since nothing takes it: it only reaches no button.
 */
export const TapGuard = ({ children }: { children: ReactNode }) => (
  <View
    style={styles.fill}
    onStartShouldSetResponderCapture={(event) => {
      if (beginTap({ ...placeOf(event), view: event.target })) event.stopPropagation();
      return false;
    }}
    onStartShouldSetResponder={noteMiss}
    onTouchEndCapture={(event) => endTap(placeOf(event))}
  >
    {children}
  </View>
);

/** React Native's window takes each touch that nothing in it has taken, and the guard would count it as a press. */
export const Modal = ({ children, ...props }: ModalProps) => (
  <PlainModal {...props}>
    <View style={styles.fill} onStartShouldSetResponder={noteMiss}>
      {children}
    </View>
  </PlainModal>
);

const styles = StyleSheet.create({ fill: { flex: 1 } });
