export type Task = (...given: unknown[]) => unknown;

/** The app's timers, which end with it. */
export function createTimers() {
  const running = new Set<NodeJS.Timeout>();
  let isOpen = true;

  const start =
    (begin: typeof setTimeout | typeof setInterval) =>
    (task: Task, ms?: number, ...given: unknown[]) => {
      const timer = begin(() => {
        if (begin === setTimeout) running.delete(timer);
        if (isOpen) task(...given);
      }, ms);
      running.add(timer);
      return timer;
    };
  const stop = (timer?: NodeJS.Timeout) => {
    clearTimeout(timer);
    if (timer) running.delete(timer);
  };
  const once = start(setTimeout);
  const again = start(setInterval);

  return {
    globals: {
      setTimeout: once,
      setInterval: again,
      clearTimeout: stop,
      clearInterval: stop,
      requestAnimationFrame: (task: Task) => once(() => task(performance.now()), 16),
      cancelAnimationFrame: stop,
      requestIdleCallback: (task: Task) => once(() => task({ didTimeout: false, timeRemaining: () => 10 }), 1),
      cancelIdleCallback: stop,
    },
    every(ms: number, task: () => void) {
      const timer = again(task, ms);
      return () => stop(timer);
    },
    close() {
      isOpen = false;
      for (const timer of running) clearTimeout(timer);
    },
  };
}
