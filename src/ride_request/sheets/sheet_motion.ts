import { Animated } from 'react-native';
import { createStore } from 'zustand';
import { clock } from '../../platform/clock';
import { haptics } from '../../platform/haptics';
import {
  resolveNearestSnap,
  resolveReleaseSnap,
  type SheetLengths,
  type SheetSnap,
  snapOffsets,
} from './sheet_geometry';

export type SheetReports = {
  /** While the sheet moves, a few times a second. */
  onHeightChange?: (height: number) => void;
  onSnapWillChange?: (height: number, snap: SheetSnap) => void;
  onSnapHeightChange?: (height: number, snap: SheetSnap) => void;
};

type SheetForm = SheetReports & {
  heights: SheetLengths;
  /** The height to report whatever the position, of a sheet that doesn't move. */
  fixedHeight: number | null;
};

const SPRING = { tension: 140, friction: 22, restDisplacementThreshold: 0.5, restSpeedThreshold: 10 } as const;
const REPORT_EVERY_MS = 50;
const REPORT_SAME_EVERY_MS = 80;
/** The click that ends a drag in a browser comes within this time. */
const CLICK_AFTER_DRAG_MS = 60;

/**
 * Moves the home sheet. Its two values live in the phone's animation driver, so that neither a drag nor a spring waits
 * for the script: `offset` is where the sheet rests or springs to, `travel` how far the finger has taken it from there.
 */
export class SheetMotion {
  readonly offset: Animated.Value;
  readonly travel = new Animated.Value(0);
  readonly position: Animated.AnimatedAddition<number>;
  readonly handleDrag = Animated.event([{ nativeEvent: { translationY: this.travel } }], { useNativeDriver: true });
  /** What the handle draws of the sheet's place. */
  readonly place = createStore<{ isOpen: boolean; snap: SheetSnap }>(() => ({ isOpen: false, snap: 'collapsed' }));

  #form: SheetForm;
  #offset: number;
  #travel = 0;
  #isShown = false;
  #isDragging = false;
  #releasedAt = Number.NEGATIVE_INFINITY;
  #settled: SheetSnap | null = null;
  #reported = { at: Number.NEGATIVE_INFINITY, height: Number.NaN };

  constructor(heights: SheetLengths, snap: SheetSnap) {
    this.#form = { heights, fixedHeight: null };
    this.#offset = snapOffsets(heights)[snap];
    this.offset = new Animated.Value(this.#offset);
    this.position = Animated.add(this.offset, this.travel);
    this.place.setState({ isOpen: this.#isOpen, snap });
  }

  /** Listens to the two values until the returned function is called. */
  run(): () => void {
    this.#isShown = true;
    this.offset.addListener(({ value }) => {
      this.#offset = value;
      this.#handleMove();
    });
    this.travel.addListener(({ value }) => {
      this.#travel = value;
      if (this.#isDragging) this.#handleMove();
    });
    return () => {
      this.#isShown = false;
      this.offset.removeAllListeners();
      this.travel.removeAllListeners();
      this.offset.stopAnimation();
    };
  }

  setForm(form: SheetForm): void {
    this.#form = form;
  }

  moveTo(snap: SheetSnap, velocity = 0): void {
    this.#form.onSnapWillChange?.(this.#heightOf(snap), snap);
    this.offset.stopAnimation();
    Animated.spring(this.offset, {
      ...SPRING,
      toValue: snapOffsets(this.#form.heights)[snap],
      velocity,
      useNativeDriver: true,
    }).start(() => this.#settle(snap));
  }

  startDrag(): void {
    this.#isDragging = true;
    this.offset.stopAnimation((value) => {
      this.#offset = value;
    });
  }

  /** `velocity` is in points per second, downwards. */
  endDrag(velocity: number): void {
    const from = this.#position;
    this.#isDragging = false;
    this.#releasedAt = clock.monotonic();
    this.#travel = 0;
    this.offset.setValue(from);
    this.travel.setValue(0);
    this.moveTo(resolveReleaseSnap(from, velocity / 1000, snapOffsets(this.#form.heights)), velocity);
  }

  /** A tap closes a sheet that is anywhere above its peek, and opens one that isn't. */
  toggle(): void {
    if (this.#isDragging || clock.monotonic() - this.#releasedAt < CLICK_AFTER_DRAG_MS) return;
    const isDown = resolveNearestSnap(this.#position, snapOffsets(this.#form.heights)) === 'collapsed';
    this.moveTo(isDown ? 'expanded' : 'collapsed');
  }

  get #position(): number {
    return Math.min(Math.max(this.#offset + this.#travel, 0), snapOffsets(this.#form.heights).collapsed);
  }

  get #isOpen(): boolean {
    return this.#position <= 2;
  }

  #heightOf(snap: SheetSnap): number {
    return this.#form.fixedHeight ?? this.#form.heights[snap];
  }

  #handleMove(): void {
    // A drag that reaches the top goes on: the handle mustn't be told to let go of it.
    if (!this.#isDragging && this.#isOpen !== this.place.getState().isOpen) {
      this.place.setState({ isOpen: this.#isOpen });
    }
    const { heights, fixedHeight, onHeightChange } = this.#form;
    const height = fixedHeight ?? heights.expanded - this.#position;
    const now = clock.monotonic();
    const since = now - this.#reported.at;
    if (since < REPORT_EVERY_MS) return;
    if (Math.abs(height - this.#reported.height) < 1 && since < REPORT_SAME_EVERY_MS) return;
    this.#reported = { at: now, height };
    onHeightChange?.(height);
  }

  #settle(snap: SheetSnap): void {
    if (!this.#isShown || this.#settled === snap) return;
    if (this.#settled !== null) haptics.selection();
    this.#settled = snap;
    this.place.setState({ isOpen: this.#isOpen, snap });
    this.#form.onSnapHeightChange?.(this.#heightOf(snap), snap);
  }
}
