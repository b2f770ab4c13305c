export type PassengerRidePollTicket = { bindingId: number; requestId: number };

/** Schedules the ride's poll so that two reads are never under way at once. The interval is asked at each arming. */
export class PassengerRideTruthPollCoordinator {
  private nextBindingId = 0;
  private nextRequestId = 0;
  private activeBinding: { id: number; runner: () => void } | null = null;
  private inFlight: PassengerRidePollTicket | null = null;
  private immediateSuccessorPending = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly getPollIntervalMs: () => number) {}

  /** Takes the place of any earlier binding, whose read may still be under way. */
  bind(runner: () => void): number {
    this.clearScheduledPoll();
    this.activeBinding = { id: ++this.nextBindingId, runner };
    return this.activeBinding.id;
  }

  /** Polls now, or right after the read under way. */
  start(bindingId: number | null): void {
    if (this.activeBinding?.id !== bindingId) return;
    this.clearScheduledPoll();
    if (this.inFlight) this.immediateSuccessorPending = true;
    else this.activeBinding.runner();
  }

  begin(bindingId: number): PassengerRidePollTicket | null {
    if (this.activeBinding?.id !== bindingId || this.inFlight) return null;
    this.inFlight = { bindingId, requestId: ++this.nextRequestId };
    return this.inFlight;
  }

  isCurrent(ticket: PassengerRidePollTicket): boolean {
    return this.inFlight === ticket && this.activeBinding?.id === ticket.bindingId;
  }

  finish(ticket: PassengerRidePollTicket): void {
    if (this.inFlight !== ticket) return;
    const binding = this.activeBinding;
    const runsAtOnce = this.immediateSuccessorPending || binding?.id !== ticket.bindingId;
    this.inFlight = null;
    this.immediateSuccessorPending = false;
    if (!binding) return;
    if (runsAtOnce) binding.runner();
    else this.timer = setTimeout(binding.runner, this.getPollIntervalMs());
  }

  unbind(bindingId: number): void {
    if (this.activeBinding?.id !== bindingId) return;
    this.activeBinding = null;
    this.clearScheduledPoll();
  }

  terminate(): void {
    this.activeBinding = null;
    this.immediateSuccessorPending = false;
    this.clearScheduledPoll();
  }

  private clearScheduledPoll(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
