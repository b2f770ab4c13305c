import type { MapRegion } from '../map.types';

const LONGEST_FLING_MS = 1500;

/**
 * Android's half tells of a move as soon as a finger slides, but of its end only if the map has really moved. The end that
 * it keeps to itself is told here, once no fling can be under way any more.
 */
export class FingerMove {
  private begun: MapRegion | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;

  begin(region: MapRegion): void {
    if (region.isUserInteraction) this.begun = region;
  }

  end(): void {
    this.begun = null;
    clearTimeout(this.timer);
  }

  /** The last finger has left the map. */
  lift(tellEnd: (region: MapRegion) => void): void {
    const { begun } = this;
    clearTimeout(this.timer);
    if (!begun) return;
    this.timer = setTimeout(() => {
      if (this.begun !== begun) return;
      this.begun = null;
      tellEnd(begun);
    }, LONGEST_FLING_MS);
  }
}
