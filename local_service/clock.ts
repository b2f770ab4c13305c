type Task = { dueAt: number; run: () => void };

/**
 * The world's time of day is the computer's own, so that its stamps make sense to the app beside it. `advance` moves
 * it ahead; `speed` only shortens the waits for what the world does by itself (a driver who arrives, an answer).
 */
export class WorldClock {
  private ahead = 0;
  private pace = 1;
  private tasks: Task[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;

  now(): number {
    return Date.now() + this.ahead;
  }

  /** The time `offsetMs` from now as the service writes it. */
  iso(offsetMs = 0): string {
    return new Date(this.now() + offsetMs).toISOString();
  }

  get speed(): number {
    return this.pace;
  }

  set speed(speed: number) {
    const now = this.now();
    for (const task of this.tasks) task.dueAt = now + ((task.dueAt - now) * this.pace) / speed;
    this.pace = speed;
    this.wait();
  }

  /** Runs `run` once, `delayMs` of unhurried time from now; the answer takes it back. */
  after(delayMs: number, run: () => void): () => void {
    const task = { dueAt: this.now() + delayMs / this.pace, run };
    this.tasks.push(task);
    this.wait();
    return () => {
      this.tasks = this.tasks.filter((other) => other !== task);
    };
  }

  /** Moves time ahead. What falls due on the way happens in its order, each at its own time. */
  advance(ms: number): void {
    const end = this.now() + ms;
    for (let next = this.next(); next && next.dueAt <= end; next = this.next()) {
      this.ahead += Math.max(0, next.dueAt - this.now());
      this.take(next);
    }
    this.ahead += Math.max(0, end - this.now());
    this.wait();
  }

  stop(): void {
    this.tasks = [];
    clearTimeout(this.timer);
  }

  private next(): Task | undefined {
    return this.tasks.reduce<Task | undefined>(
      (first, task) => (first && first.dueAt <= task.dueAt ? first : task),
      undefined,
    );
  }

  private take(task: Task): void {
    this.tasks = this.tasks.filter((other) => other !== task);
    task.run();
  }

  private wait(): void {
    clearTimeout(this.timer);
    const next = this.next();
    if (!next) return;
    this.timer = setTimeout(
      () => {
        for (let due = this.next(); due && due.dueAt <= this.now(); due = this.next()) this.take(due);
        this.wait();
      },
      Math.min(Math.max(0, next.dueAt - this.now()), 2 ** 31 - 1),
    );
  }
}
