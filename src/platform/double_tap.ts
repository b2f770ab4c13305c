import { clock } from './clock';

/** Longer than between the two taps of a double tap, and shorter than anyone needs to see a new button and press it. */
export const UNSEEN_MS = 400;
/** Android's own limit, from the end of the first tap to the second. */
const DOUBLE_TAP_MS = 300;
const SAME_PLACE_PX = 30;
const LONGEST_TAP_MS = 1000;

interface Pressed {
  readonly textContent: string | null;
  contains(other: Pressed | null): boolean;
}

interface Place {
  atMs: number;
  x: number;
  y: number;
}

interface Tap extends Place {
  view: Pressed;
}

interface Press extends Tap {
  text: string | null;
  endMs: number;
  /** When all that it has brought stood there. */
  drawnMs: number;
  /** The press that this one repeats. */
  first?: Press;
}

let last: Press | undefined;
let dialogEndMs = Number.NEGATIVE_INFINITY;
let secondMs = Number.NEGATIVE_INFINITY;

const isNear = (one: Place, other: Place) => Math.hypot(one.x - other.x, one.y - other.y) < SAME_PLACE_PX;
const isUnseen = (tap: Tap, sinceMs: number) => tap.atMs < sinceMs + UNSEEN_MS;
/** Enough for what is known by heart. */
const isDoubled = (tap: Tap, { endMs, drawnMs }: Press) => tap.atMs < Math.max(endMs + DOUBLE_TAP_MS, drawnMs);

/** Whether a finger taps on what has come under it since its last tap, and that it can't have meant. */
export function beginTap(tap: Tap): boolean {
  const text = tap.view.textContent;
  // As the next page's "×". A word isn't: when a list moves up, the next row's "Delete" says the same.
  const isKnownSign = text?.length === 1 && text === last?.text;
  const isSoon = last && (isKnownSign ? isDoubled(tap, last) : isUnseen(tap, last.drawnMs));
  const before = last && isSoon && isNear(tap, last) ? last : undefined;
  // React may make the next button of the last one's view. On "+" a finger meets the sign once and its ground then.
  const isSame = before?.text === text && (before.view.contains(tap.view) || tap.view.contains(before.view));
  const isBlind = (before && !isSame) || isUnseen(tap, dialogEndMs);
  let first = before?.first ?? before;
  if (first && !isDoubled(tap, first)) first = undefined;
  secondMs = isBlind || first ? clock.monotonic() : Number.NEGATIVE_INFINITY;
  // A blind tap isn't the next one's last: whoever taps "Back" all the way home, or in fear, is soon heard again.
  if (!isBlind) last = { ...tap, text, endMs: Number.NEGATIVE_INFINITY, drawnMs: Number.NEGATIVE_INFINITY, first };
  return isBlind;
}

/** A finger may rest on a button: what counts is when it left. One that leaves elsewhere has drawn, and pressed nothing. */
export function endTap(end: Place): void {
  if (!last || !isNear(end, last)) {
    last = undefined;
  } else if (last.endMs < last.atMs) {
    const press = last;
    press.endMs = end.atMs;
    press.drawnMs = end.atMs;
    // People tap again because nothing happened. On a slow phone the first timer waits until what the press has brought is
    // rendered, and the second until Android, which calls timers after a frame's new views, has made them.
    setTimeout(() =>
      setTimeout(() => {
        press.drawnMs = clock.monotonic();
      }),
    );
  }
}

/** For a tap that pressed nothing. It has brought nothing either: the next one is better aimed. */
export function forgetTap(): void {
  last = undefined;
}

/** The app hears nothing of the finger on a system dialog's button, and all of its next tap. */
export function noteDialogEnd(): void {
  dialogEndMs = clock.monotonic();
}

/**
 * For a press that a second one would undo or repeat, as a switch, a fold or a ready answer: of a double tap only the first
 * tap is heard. The map needs it because the phone presses it by itself, also where nothing else hears the tap.
 */
export const onFirstTap =
  <Given extends unknown[]>(press: (...given: Given) => unknown) =>
  (...given: Given): void => {
    // A keyboard and a screen reader press without a tap.
    if (clock.monotonic() - secondMs > LONGEST_TAP_MS) press(...given);
  };
