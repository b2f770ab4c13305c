import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Animated, type LayoutChangeEvent, PanResponder, ScrollView, StyleSheet, View } from 'react-native';
import { forgetTap, onFirstTap } from '../../../platform/double_tap';
import {
  ACTIVE_RIDE_BOTTOM_SHEET_POINTER_EVENTS,
  ACTIVE_RIDE_BOTTOM_SHEET_Z_INDEX,
} from '../../../route_guidance/presentation/active_map_layout';
import { trimmed } from '../../../toolkit/lenient_values';
import { useScreenValue } from '../../../toolkit/screen/screen_context';
import { orvaTheme, rideColors } from '../../../visual_kit/theme';
import { standingFareNotice } from '../../fare/fare_selectors';
import { reportHeight } from '../../layout';
import { hasPassengerStop } from '../../places';
import { useActiveRide, useRideValue } from '../../ride_context';
import type { RideState } from '../../ride_state';
import { airportPickupWalkVisible, vehicleRendezvousVisible } from '../../room/presence';
import { shownRideCheckChannel } from '../../safety/ride_check_rules';
import { earlyCompletePrompt } from '../../truth/early_complete';
import { passengerExitEligible } from '../../truth/passenger_exit';
import { ButtonsPlace } from '../ride_button';
import { layer } from '../ride_look';
import { stopDone, stopKey, stopWaitRunning } from '../trip/trip_stops';
import { SheetContent } from './sheet_content';
import { SheetHeader } from './sheet_header';
import {
  createRideSheet,
  drag,
  endDrag,
  noteSheetTouch,
  type RideSheet,
  runRideSheet,
  type SheetCues,
  startDrag,
  toggleCollapsed,
} from './sheet_position';

const DRAG_START_PX = 2;

const sheetCues = (s: RideState): SheetCues => ({
  phase: s.phase,
  stopKey: stopKey(s),
  hasStops: hasPassengerStop(s),
  stopWaitRunning: stopWaitRunning(s),
  stopDone: stopDone(s),
  notice: standingFareNotice(s)?.body ?? null,
  dropoffArrivalKey: passengerExitEligible(s) ? trimmed(s.rideRecord?.dropoff_completion?.id) : null,
  rideCheckShown: shownRideCheckChannel(s) !== null,
  bottomInset: s.bottomInset,
  foldsToHeader: vehicleRendezvousVisible(s) || airportPickupWalkVisible(s) || earlyCompletePrompt(s) !== null,
});

/** Claims a vertical move before the button under the finger does. */
const dragHandlers = (sheet: RideSheet, mayStart: () => boolean) =>
  PanResponder.create({
    onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
      Math.abs(dy) > Math.max(DRAG_START_PX, Math.abs(dx)) && mayStart(),
    onPanResponderGrant: () => {
      // A hand that shakes drags by a little, and presses nothing.
      forgetTap();
      startDrag(sheet);
    },
    onPanResponderMove: (_, { dy }) => drag(sheet, dy),
    onPanResponderTerminationRequest: () => false,
    onPanResponderRelease: (_, { dy }) => endDrag(sheet, dy),
    onPanResponderTerminate: (_, { dy }) => endDrag(sheet, dy),
  }).panHandlers;

const heightOf = (event: LayoutChangeEvent) => Math.round(event.nativeEvent.layout.height);

/** Grows no higher than `topPx` from the top. Content that doesn't fit then scrolls, and the header drags the sheet. */
export function ActiveRideBottomSheet({ topPx }: { topPx: number }) {
  const ride = useActiveRide();
  const cues = useRideValue(sheetCues);
  const { bottomInset } = cues;
  const [sheet] = useState(() =>
    createRideSheet(cues, (px, foldedPx) => {
      reportHeight(ride, 'bottomSheetHeightPx', px);
      reportHeight(ride, 'foldedSheetHeightPx', foldedPx);
    }),
  );
  useLayoutEffect(() => sheet.set(cues), [sheet, cues]);
  useEffect(() => runRideSheet(sheet), [sheet]);

  const collapsed = useScreenValue(sheet, (s) => s.collapsed);
  const scroller = useRef<ScrollView>(null);
  // The car and its plate stand at the top, and stay in sight.
  useEffect(() => {
    if (collapsed) scroller.current?.scrollTo({ y: 0, animated: false });
  }, [collapsed]);
  const [room, setRoom] = useState(0);
  const [needed, setNeeded] = useState(0);
  const scrolls = !collapsed && needed > room + 1;
  const [touch] = useState({ beganInScroller: false });
  const { handlers, place, contentPlace } = useMemo(
    () => ({
      handlers: dragHandlers(sheet, () => !touch.beganInScroller),
      place: { transform: [{ translateY: Animated.add(sheet.offset, sheet.lift) }] },
      contentPlace: { transform: [{ translateY: Animated.multiply(sheet.lift, -1) }] },
    }),
    [sheet, touch],
  );
  const noteTouch = (inScroller: boolean) => () => {
    noteSheetTouch(sheet);
    touch.beganInScroller = inScroller;
    return false;
  };

  return (
    <View style={[styles.place, { top: topPx }]} onStartShouldSetResponderCapture={noteTouch(false)}>
      <Animated.View
        {...handlers}
        testID="ride-sheet"
        style={[styles.sheet, place]}
        onLayout={(event) => sheet.set({ panelHeight: heightOf(event) })}
      >
        <View style={styles.skirt} />
        <View onLayout={(event) => sheet.set({ headerHeight: heightOf(event) })}>
          <SheetHeader collapsed={collapsed} onToggle={onFirstTap(() => toggleCollapsed(sheet))} />
        </View>
        <Animated.View
          style={[styles.content, contentPlace, collapsed && styles.untouchable]}
          onStartShouldSetResponderCapture={noteTouch(scrolls)}
        >
          <ScrollView
            ref={scroller}
            scrollEnabled={scrolls}
            persistentScrollbar={scrolls}
            keyboardShouldPersistTaps="handled"
            onLayout={(event) => setRoom(heightOf(event))}
            onContentSizeChange={(_, height) => setNeeded(height)}
            contentContainerStyle={[styles.column, { paddingBottom: Math.max(0, bottomInset) + 12 }]}
          >
            <ButtonsPlace value={`${collapsed} ${cues.phase}`}>
              <SheetContent sheet={sheet} />
            </ButtonsPlace>
          </ScrollView>
        </Animated.View>
        <DragCover sheet={sheet} />
      </Animated.View>
    </View>
  );
}

/** A browser ends a drag with a click on the button that travelled along under the mouse. */
function DragCover({ sheet }: { sheet: RideSheet }) {
  return useScreenValue(sheet, (s) => s.isDragged) && <View style={StyleSheet.absoluteFill} />;
}

const styles = StyleSheet.create({
  place: { ...layer(ACTIVE_RIDE_BOTTOM_SHEET_Z_INDEX), left: 0, right: 0, bottom: 0, justifyContent: 'flex-end' },
  sheet: {
    flexShrink: 1,
    borderTopLeftRadius: orvaTheme.radius.lg,
    borderTopRightRadius: orvaTheme.radius.lg,
    backgroundColor: rideColors.surface,
    boxShadow: '0px -4px 16px rgba(0, 0, 0, 0.3)',
    pointerEvents: ACTIVE_RIDE_BOTTOM_SHEET_POINTER_EVENTS,
    userSelect: 'none',
  },
  // Fills the gap under a lifted sheet that is dragged to its top.
  skirt: { position: 'absolute', left: 0, right: 0, bottom: -39, height: 40, backgroundColor: rideColors.surface },
  content: { flexShrink: 1 },
  untouchable: { pointerEvents: 'none' },
  column: { gap: 8, paddingHorizontal: 14 },
});
