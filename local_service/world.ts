import { WorldClock } from './clock';
import { Operations } from './operations';
import { type SeededRandom, seededRandom } from './seeded_random';
import { Switches } from './switches';

export type SeenRequest = { at: string; method: string; path: string; status: number };

const REQUESTS_KEPT = 500;

/** Everything the service knows. It lives as long as the process. */
export class World {
  readonly clock = new WorldClock();
  readonly switches = new Switches();
  readonly operations = new Operations();
  readonly random: SeededRandom;
  /** The answered requests, oldest first, for a test that counts them. */
  readonly requests: SeenRequest[] = [];
  private parts = new Map<(world: World) => unknown, unknown>();

  constructor(seed = 1) {
    this.random = seededRandom(seed);
  }

  /** The state that `make` describes, made when first asked for: each subject keeps its own beside its endpoints. */
  part<T>(make: (world: World) => T): T {
    if (!this.parts.has(make)) this.parts.set(make, make(this));
    return this.parts.get(make) as T;
  }

  seen(request: Omit<SeenRequest, 'at'>): void {
    this.requests.push({ at: this.clock.iso(), ...request });
    if (this.requests.length > REQUESTS_KEPT) this.requests.shift();
  }
}
