/** Lengths of the home sheet in layout points. A position is the way down from fully open. */

export type SheetSnap = 'collapsed' | 'mid' | 'expanded';
export type SheetLengths = Readonly<Record<SheetSnap, number>>;

const LOCATION_SELECT_BASE = 176;
const MESSAGE_HEIGHT = 44;
/** Points per millisecond from which a release counts as a fling. */
const FLING = 0.7;

/** The home screen lays its map and overlays out by the same heights. */
export function computeSnapHeights(viewportHeight: number): SheetLengths {
  const mid = Math.max(360, Math.round(0.62 * viewportHeight));
  return {
    collapsed: Math.max(150, Math.round(0.2 * viewportHeight)),
    mid,
    expanded: Math.max(mid, Math.round(0.85 * viewportHeight)),
  };
}

export const snapOffsets = (heights: SheetLengths): SheetLengths => ({
  collapsed: heights.expanded - heights.collapsed,
  mid: heights.expanded - heights.mid,
  expanded: 0,
});

/** The sheet as drawn is taller than its snap heights say: open it reaches up to the gap below the status bar. */
export function routePreviewFrame(viewportHeight: number, insets: { top: number; bottom: number }) {
  const peek = Math.max(132, Math.round(0.16 * viewportHeight), insets.bottom + 116);
  const topGap = Math.max(12, insets.top + 8);
  return { peek, height: Math.max(peek + 1, viewportHeight - topGap) };
}

/** How much of the screen the sheet covers when it reports `height`. */
export function routePreviewCover(viewportHeight: number, insets: { top: number; bottom: number }, height: number) {
  const { collapsed, expanded } = computeSnapHeights(viewportHeight);
  const frame = routePreviewFrame(viewportHeight, insets);
  return frame.peek + ((height - collapsed) / (expanded - collapsed)) * (frame.height - frame.peek);
}

export function locationSelectHeight(sheet: {
  viewportHeight: number;
  bottomInset: number;
  stage: 'pickup' | 'destination';
  hasMessage: boolean;
}): number {
  const isDestination = sheet.stage === 'destination';
  const base = LOCATION_SELECT_BASE + (isDestination && sheet.hasMessage ? MESSAGE_HEIGHT : 0);
  return Math.max(
    computeSnapHeights(sheet.viewportHeight).collapsed,
    base + Math.max(sheet.bottomInset, 28),
    isDestination ? Math.round(0.22 * sheet.viewportHeight) : 0,
  );
}

/** In a tie the middle wins, then the higher one. */
export function resolveNearestSnap(offset: number, offsets: SheetLengths): SheetSnap {
  let nearest: SheetSnap = 'mid';
  for (const snap of ['expanded', 'mid', 'collapsed'] as const) {
    if (Math.abs(offsets[snap] - offset) < Math.abs(offsets[nearest] - offset)) nearest = snap;
  }
  return nearest;
}

/** Where a released sheet goes. `velocity` is in points per millisecond, downwards. */
export function resolveReleaseSnap(offset: number, velocity: number, offsets: SheetLengths): SheetSnap {
  if (velocity < -FLING) return 'expanded';
  if (velocity > FLING) return 'collapsed';
  return offset <= offsets.mid ? 'expanded' : 'collapsed';
}
