import { type ActiveRide, whenever } from './active_ride';
import type { RideState } from './ride_state';

const UNMEASURED_SHEET_PX = 170;
const UNMEASURED_BANNER_PX = 150;
const SMALLEST_CONTROLS_INSET_PX = 26;
/** The controls over the map float 148 px above their inset: ten more than the folded sheet may reach. */
const FOLDED_SHEET_WITHOUT_INSET_PX = 138;

/** With a smaller inset the folded sheet would cut into the controls over the map. */
export const mapControlsInsetPx = (s: RideState): number =>
  Math.max(s.bottomInset, SMALLEST_CONTROLS_INSET_PX, s.foldedSheetHeightPx - FOLDED_SHEET_WITHOUT_INSET_PX);

/** The walk card with the gap between it and the sheet. */
export const walkCardRoomPx = (s: RideState): number => s.walkCardHeightPx && s.walkCardHeightPx + 16;

/** The sheet's upper edge, from the bottom of the screen: the phone's own buttons lie within. */
export const sheetLinePx = (s: RideState): number =>
  s.bottomSheetHeightPx || UNMEASURED_SHEET_PX + Math.max(0, s.bottomInset);

/** What the camera keeps free at the bottom. */
export const mapBottomInsetPx = (s: RideState): number =>
  Math.round(Math.max(200, sheetLinePx(s) + walkCardRoomPx(s) + 20));

/** Over the sheet there is room for the controls of the map. */
export const toastBottomPx = (s: RideState): number => Math.round(sheetLinePx(s) + 24 + 44);

export const toastTopPx = (s: RideState): number =>
  Math.round(s.topInset + 10 + (s.navigationBannerHeightPx || UNMEASURED_BANNER_PX) + 12);

export const routeEditPanelTopPx = (s: RideState): number => Math.max(0, s.topInset) + 8;

type Measured =
  | 'bottomSheetHeightPx'
  | 'foldedSheetHeightPx'
  | 'navigationBannerHeightPx'
  | 'searchWindowCardHeightPx'
  | 'searchFootHeightPx'
  | 'walkCardHeightPx'
  | 'rideCheckPanelHeightPx'
  | 'toastHeightPx'
  | 'routeEditPanelHeightPx';

export function reportHeight(ride: ActiveRide, of: Measured, heightPx: number): void {
  ride.set({ [of]: Math.max(0, Math.round(heightPx) || 0) });
}

export function reportRootLayout(ride: ActiveRide, { width, height }: { width: number; height: number }): void {
  const known = ride.get().rootLayout;
  if (known?.width !== width || known.height !== height) ride.set({ rootLayout: { width, height } });
}

export function onMapWillStartLoading(ride: ActiveRide): void {
  const epoch = ride.get().mapStyleEpoch;
  if (epoch > 0) ride.set({ mapStyleEpoch: -epoch });
}

export function onMapStyleLoaded(ride: ActiveRide): void {
  ride.set({ mapStyleEpoch: Math.abs(ride.get().mapStyleEpoch) + 1 });
}

/** The sheet gives way to the panel of a route edit, and reports again when it returns. */
export const sheetHeightReaction = whenever(
  (s) => [s.routeEditMode !== null],
  (ride) => ride.get().routeEditMode && ride.set({ bottomSheetHeightPx: 0 }),
);
