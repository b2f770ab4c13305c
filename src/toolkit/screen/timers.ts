/** Starting a timer ends the one of the same name. */
export function createTimers<Name extends string>() {
  const running = new Map<Name, ReturnType<typeof setTimeout>>();
  function cancel(name: Name): void {
    const timer = running.get(name);
    if (timer !== undefined) clearTimeout(timer);
    running.delete(name);
  }
  return {
    cancel,
    isPending: (name: Name): boolean => running.has(name),
    start(name: Name, delayMs: number, fire: () => void): void {
      cancel(name);
      const timer = setTimeout(() => {
        running.delete(name);
        fire();
      }, delayMs);
      running.set(name, timer);
    },
    cancelAll(): void {
      for (const name of running.keys()) cancel(name);
    },
  };
}
