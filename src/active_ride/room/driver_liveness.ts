import { clock } from '../../platform/clock';

const MOST_AHEAD_MS = 30_000;

/** Says that the driver's position is live until `graceMs` after the newest time it was refreshed with. */
export class PassengerDriverLocationLiveness {
  private deadlineMs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly graceMs: number,
    private readonly changed: (isLive: boolean) => void,
  ) {}

  /** False, and nothing changes, for a time that is too old or lies well ahead of the clock. */
  refresh(epochSeconds: number): boolean {
    const now = clock.now();
    const age = now - epochSeconds * 1000;
    if (!(age >= -MOST_AHEAD_MS && age <= this.graceMs)) return false;
    const deadlineMs = now + this.graceMs - Math.max(0, age);
    this.changed(true);
    if (deadlineMs <= this.deadlineMs) return true;
    clearTimeout(this.timer);
    this.deadlineMs = deadlineMs;
    this.timer = setTimeout(() => this.clear(), deadlineMs - now + 1);
    return true;
  }

  clear(notify = true): void {
    clearTimeout(this.timer);
    this.deadlineMs = 0;
    if (notify) this.changed(false);
  }
}
