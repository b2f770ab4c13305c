/** Long work that can pause wherever it says `yield`. */
export type Steps<Result> = Generator<undefined, Result, undefined>;

/** Leaves half of each frame to the screen. */
const SLICE_MS = 8;

/** For long work to call as often as it can: `isDue` tells when its slice is over, and `pause` gives the screen a turn. */
export function createSlices() {
  let end = performance.now() + SLICE_MS;
  return {
    isDue: () => performance.now() >= end,
    async pause(): Promise<void> {
      await new Promise<void>((resolve) => setTimeout(resolve, 0));
      end = performance.now() + SLICE_MS;
    },
  };
}

/** Does the work in slices between which the screen draws and takes touches. Rejects with "aborted" on the signal. */
export async function runInSlices<Result>(steps: Steps<Result>, signal?: { aborted: boolean }): Promise<Result> {
  const slices = createSlices();
  for (;;) {
    if (signal?.aborted) throw new Error('aborted');
    const { done, value } = steps.next();
    if (slices.isDue()) await slices.pause();
    if (done) return value;
  }
}

/** Does it at once, for a caller without a screen. */
export function runAtOnce<Result>(steps: Steps<Result>): Result {
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}
