/*
 * Turns the map's zoom into pixel sizes for the car and the passenger marker, by straight lines
 * between fixed knots; the smaller parts follow from the whole size.
 */
import {
  ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_ZOOM_LEVEL,
  ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_ZOOM_LEVEL,
} from '../../../map_motion/motion_timing';
import { clamp } from '../../../toolkit/numbers';

type Knot = readonly [zoom: number, sizePx: number];

const DRIVER_SIZES: readonly Knot[] = [
  [13, 18],
  [16.4, 36],
  [ACTIVE_NAVIGATION_FOLLOW_NEAR_TURN_ZOOM_LEVEL, 48],
  [ACTIVE_NAVIGATION_FOLLOW_VERY_NEAR_TURN_ZOOM_LEVEL, 56],
];
const PASSENGER_SIZES: readonly Knot[] = [
  [13, 14],
  [16, 30],
  [18, 33],
];

/**
 * Adds up the share of each stretch between knots that the zoom has covered. For the passenger at
 * 14.5 that is 14 + 16 × 0.5 + 0 = 22. Knots must rise in zoom, since two equal ones would divide
 * by zero.
 */
function sizeAt(zoom: number, knots: readonly Knot[]): number {
  const size = knots.reduce((sum, [toZoom, toSize], index) => {
    const from = knots[index - 1];
    return from ? sum + (toSize - from[1]) * clamp((zoom - from[0]) / (toZoom - from[0]), 0, 1) : toSize;
  }, 0);
  return Math.round(size);
}

export function driverMarkerMetrics(zoom: number) {
  const sizePx = Math.round(sizeAt(zoom, DRIVER_SIZES) / 2);
  // A negative offset moves the arrow up.
  return { sizePx, borderPx: Math.max(1, Math.round(sizePx / 15)), arrowOffsetTopPx: Math.round(-sizePx / 15) };
}

export function passengerMarkerMetrics(zoom: number) {
  const sizePx = sizeAt(zoom, PASSENGER_SIZES);
  // The floors keep small parts visible when the marker shrinks.
  const part = (share: number, least: number) => Math.max(least, Math.round(share * sizePx));
  return {
    sizePx,
    headPx: part(0.22, 3),
    bodyWidthPx: part(0.34, 5),
    bodyHeightPx: part(0.26, 4),
    tipHalfWidthPx: part(0.18, 3),
    tipHeightPx: part(0.3, 3),
    pointPinPx: part(0.9, 8) / 2,
  };
}
