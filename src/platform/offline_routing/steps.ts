/** Long work that can pause wherever it says `yield`. */
export type Steps<Result> = Generator<undefined, Result, undefined>;

/** Leaves half of each frame to the screen. */
const SLICE_MS = 8;

/** Does the work in slices between which the screen draws and takes touches. */
export async function runInSlices<Result>(steps: Steps<Result>): Promise<Result> {
  for (;;) {
    const end = performance.now() + SLICE_MS;
    do {
      const { done, value } = steps.next();
      if (done) return value;
    } while (performance.now() < end);
    await new Promise<void>((resolve) => setTimeout(resolve, 0));
  }
}

/** Does it at once, for a caller without a screen. */
export function runAtOnce<Result>(steps: Steps<Result>): Result {
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}
