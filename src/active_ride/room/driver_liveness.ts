import { serverNow } from '../../core_api/server_clock';
import { CLOCK_TOLERANCE_S } from './frame_rules';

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
    const now = serverNow();
    const age = now - epochSeconds * 1000;
    if (!(age >= -CLOCK_TOLERANCE_S * 1000 && age <= this.graceMs)) return false;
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
