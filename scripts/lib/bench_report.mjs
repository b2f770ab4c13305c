import { availableParallelism, loadavg } from 'node:os';

export const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

/** Prints a figure; one beyond its limit makes the process end with 1. */
export function report(holds, text) {
  console.log(`${holds ? 'ok    ' : 'FAILED'} ${text}`);
  if (!holds) process.exitCode = 1;
}

export function warnWhenBusy() {
  if (loadavg()[0] > availableParallelism()) console.log('The machine is busy: the times will be too long.');
}
