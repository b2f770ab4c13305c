import type { MapInsets } from '../../../platform/map.types';
import { computeSnapHeights, routePreviewCover } from '../../sheets/sheet_geometry';

const LONGEST_SHORT_NOTICE = 80;
/** Room for a notice of two lines. */
const NOTICE_HEIGHT = 64;
/** Half of a pin's address bubble. */
const BESIDE_ROUTE = 96;

export const isLongNotice = (text: string): boolean => text.length > LONGEST_SHORT_NOTICE;

export const searchPanelTop = (topInset: number): number => Math.max(12, topInset + 10);

/** Leaves room for the pins' addresses above and beside the route, and for the sheet below it. */
export const routeFrameInsets = (sheetHeight: number, topInset: number): MapInsets => ({
  top: Math.round(Math.max(220, topInset + 190)),
  right: BESIDE_ROUTE,
  bottom: Math.round(Math.min(sheetHeight + 24, 360)),
  left: BESIDE_ROUTE,
});

export function noticePlace(screen: {
  isLong: boolean;
  isPreview: boolean;
  searchPanelVisible: boolean;
  sheetHeight: number;
  viewportHeight: number;
  insets: { top: number; bottom: number };
}): { top: number } | { bottom: number } {
  const { viewportHeight: height, insets } = screen;
  if (screen.isLong) return { top: Math.max(insets.top + 96, Math.round(0.24 * height)) };
  if (screen.searchPanelVisible) return { top: searchPanelTop(insets.top) + 76 };

  const minimumSheetOcclusion = Math.max(
    computeSnapHeights(height).collapsed,
    148 + insets.bottom,
    Math.round(0.22 * height),
  );
  const mapBottomOcclusion = screen.isPreview
    ? routePreviewCover(height, insets, screen.sheetHeight)
    : Math.max(screen.sheetHeight, minimumSheetOcclusion);
  const top = Math.max(16, insets.top + 16);
  const low = Math.round(mapBottomOcclusion + 56);
  const wanted = Math.round(mapBottomOcclusion + Math.max(insets.bottom + 18, 56));
  const cap = Math.max(low, Math.min(Math.round(0.58 * height), Math.round(height - top - 140)));
  const noticeBottomOffset = Math.min(wanted, cap);
  // Above an open sheet there is no room left: the notice would leave the screen.
  return noticeBottomOffset + NOTICE_HEIGHT > height - top ? { top: insets.top + 8 } : { bottom: noticeBottomOffset };
}
