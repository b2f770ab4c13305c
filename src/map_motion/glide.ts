import { clock } from '../platform/clock';

/** Calls `present` frame by frame with the share of the time that has passed, last with 1. The answer stops it. */
export function startGlide(durationMs: number, frameMs: number, present: (share: number) => void): () => void {
  const startedAt = clock.monotonic();
  let timer = setTimeout(frame, Math.min(frameMs, durationMs));
  function frame(): void {
    const elapsed = clock.monotonic() - startedAt;
    if (elapsed < durationMs) timer = setTimeout(frame, Math.min(frameMs, Math.ceil(durationMs - elapsed)));
    present(Math.min(1, elapsed / durationMs));
  }
  return () => clearTimeout(timer);
}
