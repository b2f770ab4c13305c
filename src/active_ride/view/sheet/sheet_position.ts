import { Animated, Easing } from 'react-native';
import { clamp } from '../../../toolkit/numbers';
import { reactionsOf, startReactions } from '../../../toolkit/screen/reactions';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import { createTimers } from '../../../toolkit/screen/timers';
import { isAcceptedOrActivePhase, type PassengerActiveRidePhase } from '../../record/phases';

const ACTIVE_RIDE_SHEET_COLLAPSED_LIFT_PX = 32;
const ACTIVE_RIDE_SHEET_AUTO_COLLAPSE_MS = 7000;
const COLLAPSED_MINIMUM_PX = { live: 132, otherwise: 96 };
const SNAP = { duration: 190, easing: Easing.out(Easing.cubic), useNativeDriver: true };

/** What of the ride moves the sheet. */
export type SheetCues = {
  phase: PassengerActiveRidePhase;
  stopKey: string;
  hasStops: boolean;
  stopWaitRunning: boolean;
  stopDone: boolean;
  /** Names the fare notice that stands in the header. */
  notice: string | null;
  dropoffArrivalKey: string | null;
  /** The panel of a ride check stands above the sheet, and needs the room. */
  rideCheckShown: boolean;
  bottomInset: number;
  /** Another card needs the room that the folded sheet gives to the car and its plate. */
  foldsToHeader: boolean;
};

type SheetState = SheetCues & {
  collapsed: boolean;
  isDragged: boolean;
  panelHeight: number;
  headerHeight: number;
  driverCardHeight: number;
};

export function createRideSheet(
  cues: SheetCues,
  onVisibleHeightPxChange: (heightPx: number, foldedPx: number) => void,
) {
  return {
    ...createScreenStore<SheetState>({
      ...cues,
      collapsed: false,
      isDragged: false,
      panelHeight: 0,
      headerHeight: 0,
      driverCardHeight: 0,
    }),
    /** Downwards from the expanded position. */
    offset: new Animated.Value(0),
    /** Negative while collapsed: the header rises by it and the content stays. */
    lift: new Animated.Value(0),
    timers: createTimers<'autoCollapse'>(),
    onVisibleHeightPxChange,
    work: {
      /** Where `offset` is or is heading. */
      offsetPx: 0,
      isSnapping: false,
      dragStartPx: 0,
      autoCollapsedKey: null as string | null,
      pickupWaitKey: null as string | null,
      dropoffArrivalKey: null as string | null,
      collapsedByNotice: false,
      opensAfterRideCheck: false,
      awaitsEndOfStopWait: false,
    },
  };
}

/** The position of the ride's bottom sheet: the finger moves it, and so do the events of the ride. */
export type RideSheet = ReturnType<typeof createRideSheet>;

/** Folded during a ride it still names the car and its plate, above the phone's own buttons. */
function collapsedHeight(s: SheetState, collapsed = s.collapsed): number {
  const { live, otherwise } = COLLAPSED_MINIMUM_PX;
  const isLive = collapsed && isAcceptedOrActivePhase(s.phase);
  const shown = s.headerHeight + (isLive && !s.foldsToHeader ? s.driverCardHeight : 0);
  return Math.max(shown, isLive ? live : otherwise) + Math.max(0, s.bottomInset);
}

const foldedHeight = (s: SheetState) => collapsedHeight(s, true) + ACTIVE_RIDE_SHEET_COLLAPSED_LIFT_PX;

/** None in a low window, where the folded sheet would cover more than the open one. */
const travel = (s: SheetState) =>
  s.panelHeight > foldedHeight(s) ? Math.max(0, s.panelHeight - collapsedHeight(s)) : 0;

const visibleHeightForSheetState = (s: SheetState) =>
  s.collapsed ? collapsedHeight(s) + ACTIVE_RIDE_SHEET_COLLAPSED_LIFT_PX : s.panelHeight;

const holdStill = (sheet: RideSheet) => sheet.timers.cancel('autoCollapse');

function snapTo(sheet: RideSheet, collapsed: boolean): void {
  const { work } = sheet;
  sheet.set({ collapsed });
  work.offsetPx = collapsed ? travel(sheet.get()) : 0;
  Animated.timing(sheet.lift, { ...SNAP, toValue: collapsed ? -ACTIVE_RIDE_SHEET_COLLAPSED_LIFT_PX : 0 }).start();
  Animated.timing(sheet.offset, { ...SNAP, toValue: work.offsetPx }).start(({ finished }) => {
    if (finished) work.isSnapping = false;
  });
  work.isSnapping = true;
}

function setSheetY(sheet: RideSheet, offsetPx: number): void {
  sheet.work.isSnapping = false;
  sheet.work.offsetPx = clamp(offsetPx, 0, travel(sheet.get()));
  sheet.offset.setValue(sheet.work.offsetPx);
}

function collapse(sheet: RideSheet): void {
  holdStill(sheet);
  sheet.work.opensAfterRideCheck = false;
  if (travel(sheet.get()) > 0) snapTo(sheet, true);
}

function expandIfDisplaced(sheet: RideSheet): void {
  if (!sheet.get().collapsed && sheet.work.offsetPx <= 1) return;
  holdStill(sheet);
  snapTo(sheet, false);
}

/** For what the passenger should see. While a ride check needs the room, it waits. */
function expandByItself(sheet: RideSheet): void {
  if (sheet.get().rideCheckShown) sheet.work.opensAfterRideCheck = true;
  else expandIfDisplaced(sheet);
}

export function toggleCollapsed(sheet: RideSheet): void {
  if (sheet.get().collapsed) expandIfDisplaced(sheet);
  else collapse(sheet);
}

/** Under a finger the sheet folds no more by itself, until the trip moves on. */
export function noteSheetTouch(sheet: RideSheet): void {
  holdStill(sheet);
  sheet.work.autoCollapsedKey = sheet.get().stopKey;
}

/** Before an action that needs the map. A wait that is being billed stays in view. */
export function makeRoomForAction(sheet: RideSheet): void {
  if (sheet.get().stopWaitRunning) holdStill(sheet);
  else collapse(sheet);
}

export function startDrag(sheet: RideSheet): void {
  const { work } = sheet;
  holdStill(sheet);
  sheet.set({ isDragged: true });
  work.dragStartPx = work.offsetPx;
  if (!work.isSnapping) return;
  // The phone's animation driver answers a moment later.
  sheet.offset.stopAnimation((offsetPx) => {
    work.dragStartPx = offsetPx;
  });
}

export const drag = (sheet: RideSheet, travelPx: number): void => setSheetY(sheet, sheet.work.dragStartPx + travelPx);

export function endDrag(sheet: RideSheet, travelPx: number): void {
  drag(sheet, travelPx);
  sheet.set({ isDragged: false });
  snapTo(sheet, sheet.work.offsetPx > travel(sheet.get()) / 2);
}

const whenever = reactionsOf<RideSheet, SheetState>();

const reactions = [
  // The header loses lines as it collapses, so the resting place moves while the sheet is on its way there.
  whenever(
    (s) => [travel(s), s.collapsed],
    (sheet) => {
      const s = sheet.get();
      if (!s.collapsed || s.isDragged || Math.abs(sheet.work.offsetPx - travel(s)) <= 1) return;
      if (sheet.work.isSnapping) snapTo(sheet, true);
      else setSheetY(sheet, travel(s));
    },
  ),
  whenever(
    (s) => [s.stopKey, travel(s), s.collapsed, s.phase, s.stopWaitRunning],
    (sheet) => {
      const s = sheet.get();
      const isDue = !s.collapsed && !s.stopWaitRunning && s.stopKey !== sheet.work.autoCollapsedKey;
      if (!isDue || travel(s) === 0 || !isAcceptedOrActivePhase(s.phase)) return;
      sheet.timers.start('autoCollapse', ACTIVE_RIDE_SHEET_AUTO_COLLAPSE_MS, () => {
        sheet.work.autoCollapsedKey = s.stopKey;
        collapse(sheet);
      });
      return () => holdStill(sheet);
    },
  ),
  whenever(
    (s) => [s.rideCheckShown, s.panelHeight > 0],
    (sheet) => {
      const { rideCheckShown, collapsed, stopWaitRunning, dropoffArrivalKey } = sheet.get();
      if (rideCheckShown) {
        // What opened it before is made up for as well.
        const wasDue = !collapsed && (stopWaitRunning || dropoffArrivalKey !== null);
        collapse(sheet);
        sheet.work.opensAfterRideCheck ||= wasDue;
      } else if (sheet.work.opensAfterRideCheck) {
        sheet.work.opensAfterRideCheck = false;
        expandIfDisplaced(sheet);
      }
    },
  ),
  whenever(
    (s) => [s.notice, travel(s)],
    (sheet) => {
      const { work } = sheet;
      const s = sheet.get();
      if (s.notice === null) {
        if (work.collapsedByNotice) expandByItself(sheet);
        work.collapsedByNotice = false;
      } else if (travel(s) > 0 && !s.collapsed && !work.collapsedByNotice) {
        work.collapsedByNotice = true;
        collapse(sheet);
      }
    },
  ),
  whenever(
    (s) => [s.stopWaitRunning, s.stopDone, s.hasStops],
    (sheet) => {
      const { work } = sheet;
      const s = sheet.get();
      if (s.stopWaitRunning && !work.awaitsEndOfStopWait) {
        work.awaitsEndOfStopWait = true;
        expandByItself(sheet);
      } else if (!s.stopWaitRunning && work.awaitsEndOfStopWait && (s.stopDone || !s.hasStops)) {
        work.awaitsEndOfStopWait = false;
        collapse(sheet);
      }
    },
  ),
  whenever(
    (s) => [s.stopKey, s.phase, s.stopWaitRunning],
    (sheet) => {
      const s = sheet.get();
      if (s.phase !== 'waiting' || s.stopWaitRunning || s.stopKey === sheet.work.pickupWaitKey) return;
      sheet.work.pickupWaitKey = s.stopKey;
      expandByItself(sheet);
    },
  ),
  whenever(
    (s) => [s.dropoffArrivalKey],
    (sheet) => {
      const key = sheet.get().dropoffArrivalKey;
      if (key === null || key === sheet.work.dropoffArrivalKey) return;
      sheet.work.dropoffArrivalKey = key;
      expandByItself(sheet);
    },
  ),
  whenever(
    (s) => [visibleHeightForSheetState(s), foldedHeight(s)],
    (sheet) => void sheet.onVisibleHeightPxChange(visibleHeightForSheetState(sheet.get()), foldedHeight(sheet.get())),
  ),
];

/** Returns the function that ends it; a sheet that has gone covers nothing. */
export function runRideSheet(sheet: RideSheet): () => void {
  const endReactions = startReactions(sheet, reactions);
  return () => {
    endReactions();
    sheet.offset.stopAnimation();
    sheet.lift.stopAnimation();
    sheet.onVisibleHeightPxChange(0, 0);
  };
}
