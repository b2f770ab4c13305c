import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { UNSEEN_MS } from '../platform/double_tap';
import { untouchable, useJustChanged } from '../toolkit/screen/just_changed';

/**
 * A button that sends the map to a place, by another `mode` or by a `choice`, has often gone from above the map then. The
 * second tap of a double tap would stop the map on its way. A finger that moves it takes the choice back, and goes on.
 */
export function MapUnderTap({ mode, choice, children }: { mode: string; choice: string; children: ReactNode }) {
  const isModeNew = useJustChanged(mode, false, UNSEEN_MS);
  const isChoiceNew = useJustChanged(choice, false, UNSEEN_MS) && choice !== '';
  return (
    <View collapsable={false} style={[StyleSheet.absoluteFill, (isModeNew || isChoiceNew) && untouchable]}>
      {children}
    </View>
  );
}
