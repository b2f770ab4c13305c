/** What shall happen to the next requests that match, so that a test or a person can see how the app takes it. */
export type Switch = {
  /** Path with `*` for any text, with or without a method before it: "POST /api/rides/", "/api/rides/*\/status". */
  match: string;
  /** How many requests it holds for: 1 when left out. */
  times?: number;
  /** Waits before anything else happens. */
  delayMs?: number;
  /** Answers this, without applying anything. */
  refuse?: { status: number; body?: unknown };
  /** Applies the request, then closes the connection in place of an answer. */
  dropReply?: boolean;
  /** Every access token given out so far is refused from this request on. */
  expireTokens?: boolean;
  /** Waits for this before anything else happens; see `hold`. */
  wait?: () => Promise<void>;
};

export type HeldRequests = { arrived: Promise<void>; release(): void };

export class Switches {
  private held: Array<Switch & { pattern: RegExp; left: number }> = [];

  add(entry: Switch): void {
    const [path = '', method] = entry.match.trim().split(/\s+/).reverse();
    const text = path.split('*').map((part) => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'));
    const pattern = new RegExp(`^${method ? method.toUpperCase() : '\\S+'} ${text.join('.*').replace(/\/$/, '')}/?$`);
    this.held.push({ ...entry, pattern, left: entry.times ?? 1 });
  }

  /** Stops the matching requests until the test releases them, so that an order of events needs no guessed delay. */
  hold(entry: Switch): HeldRequests {
    let missing = entry.times ?? 1;
    let [arrive, release] = [() => {}, () => {}];
    const arrived = new Promise<void>((resolve) => {
      arrive = resolve;
    });
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    const wait = () => {
      if (--missing === 0) arrive();
      return released;
    };
    this.add({ ...entry, wait });
    return { arrived, release };
  }

  /** The first switch that holds for this request, counted down. */
  take(method: string, path: string): Switch | undefined {
    const found = this.held.find((entry) => entry.pattern.test(`${method} ${path}`));
    if (found && --found.left <= 0) this.held = this.held.filter((entry) => entry !== found);
    return found;
  }

  list(): Array<Switch> {
    return this.held.map(({ pattern: _, left, ...entry }) => ({ ...entry, times: left }));
  }

  clear(): void {
    this.held = [];
  }
}
