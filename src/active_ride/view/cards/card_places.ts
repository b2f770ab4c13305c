import { resolveActiveRideFixedOverlayLayout } from '../../../route_guidance/presentation/active_map_layout';
import { searchWindowOwner } from '../../fare/fare_selectors';
import { mapControlsInsetPx, sheetLinePx, toastBottomPx, toastTopPx } from '../../layout';
import type { RideState } from '../../ride_state';
import { shownRideCheckChannel } from '../../safety/ride_check_rules';
import { navigationPhaseActive } from '../../selectors';
import { fallbackDispatchTimeoutShown } from '../../truth/continuation';
import { earlyCompletePrompt } from '../../truth/early_complete';

const ABOVE_SHEET_PX = 18;
/** Of the screen, above an open sheet. */
const RIDE_CHECK_PART = 0.4;
/** A heading, a message of two lines and the reply; a late driver's panel has a row of decisions too. */
const LEAST_RIDE_CHECK_PX = { usual: 184, withDecisions: 236 };
const RECOVERY_TOP_PX = 100;
const COMPASS_PX = 52;

/** Also for the ride's saved record, after a restart without a network: it names the car and holds SOS. */
export const isSheetShown = (s: RideState): boolean =>
  s.rideRecord !== null &&
  !s.routeEditMode &&
  !searchWindowOwner(s) &&
  (s.phase !== 'searching' || fallbackDispatchTimeoutShown(s));

/** Where the room below the banner begins. */
export const belowBannerPx = (s: RideState): number =>
  navigationPhaseActive(s) && !s.routeEditMode ? toastTopPx(s) : s.topInset + 12;

const belowSearchCardPx = (s: RideState): number =>
  searchWindowOwner(s) ? Math.max(s.topInset, 12) + 12 + s.searchWindowCardHeightPx + 12 : 0;

export const locationRecoveryTopPx = (s: RideState): number =>
  Math.max(RECOVERY_TOP_PX, belowBannerPx(s), belowSearchCardPx(s));

/** What the cards and the sheet leave of the screen. */
export const mapRoom = (s: RideState) => ({
  top: Math.max(belowBannerPx(s), belowSearchCardPx(s)),
  bottom:
    Math.max(s.bottomSheetHeightPx, s.searchFootHeightPx && s.searchFootHeightPx + s.bottomInset + 16) +
    s.walkCardHeightPx,
});

/** The controls of the map rise above it, so that it needn't keep clear of them. */
export function walkCardBottomPx(s: RideState): number {
  const footPx = s.searchFootHeightPx && s.searchFootHeightPx + 16;
  const basePx = s.bottomSheetHeightPx || Math.max(0, s.bottomInset) + footPx;
  return Math.round(basePx + 16);
}

/** The map's controls, which would lie on the card, leave while it asks. What it says afterwards stays above them. */
export function earlyCompleteBottomPx(s: RideState): number {
  const bottomPx = sheetLinePx(s) + ABOVE_SHEET_PX;
  if (earlyCompletePrompt(s) || !navigationPhaseActive(s)) return bottomPx;
  const { compassBottomPx } = resolveActiveRideFixedOverlayLayout(mapControlsInsetPx(s));
  return Math.max(bottomPx, compassBottomPx + (s.routeOverviewActive ? COMPASS_PX : 0));
}

/**
 * On a short screen the sheet gives way to the question of an early end, and else to what operations write. In large text
 * or half a screen these would push it off the foot, and with it the driver, the way out and SOS.
 */
export function sheetTopPx(s: RideState, questionPx: number): number {
  const underQuestionPx = earlyCompletePrompt(s) ? belowBannerPx(s) + questionPx + ABOVE_SHEET_PX : 0;
  const rideCheckPx = shownRideCheckChannel(s) ? s.windowHeight * RIDE_CHECK_PART : 0;
  const topPx = underQuestionPx || Math.max(belowBannerPx(s), rideCheckPx);
  return Math.round(Math.min(topPx, s.windowHeight / 2));
}

export const highestCardPx = (s: RideState): number => s.topInset + 8;

/** Any lower, and the panel would squeeze what operations write. */
function lowestRideCheckPx(s: RideState, bottomPx: number): number {
  const { usual, withDecisions } = LEAST_RIDE_CHECK_PX;
  const leastPx = shownRideCheckChannel(s) === 'operational_driver_delay' ? withDecisions : usual;
  return (s.rootLayout?.height ?? s.windowHeight) - bottomPx - Math.ceil(leastPx * Math.max(1, s.fontScale));
}

/**
 * Above the question of an early end: of its two answers, the one in sight would end the ride. During a route edit at the
 * foot of the screen, or the panel would lie on the pin, and on a short screen on the buttons of the edit.
 */
export function rideCheckBottomPx(s: RideState, questionPx: number): number {
  if (earlyCompletePrompt(s)) return earlyCompleteBottomPx(s) + questionPx + 8;
  if (s.routeEditMode) return Math.max(0, s.bottomInset) + 8;
  // An open sheet covers the map's buttons. In large text a small screen has no room to keep clear of them.
  const isOpen = sheetLinePx(s) > s.windowHeight / 2;
  const hasRoom = lowestRideCheckPx(s, toastBottomPx(s)) >= highestCardPx(s);
  return isOpen || !hasRoom ? sheetLinePx(s) + 8 : toastBottomPx(s);
}

/** A notice rises above the panel, and gets the room that the panel can spare. */
export function rideCheckTopPx(s: RideState, bottomPx: number): number {
  const highest = highestCardPx(s);
  if (!s.toast || s.toast.kind === 'auth') return highest;
  return Math.max(highest, Math.min(highest + s.toastHeightPx + 10, lowestRideCheckPx(s, bottomPx)));
}
