/** The subscribers to one kind of event of the simulated phone. */
export class Listeners<Event> {
  private readonly all = new Set<(event: Event) => void>();

  add = (listener: (event: Event) => void): (() => void) => {
    // Wrapped, so that the same function can be added twice and removed once.
    const entry = (event: Event) => listener(event);
    this.all.add(entry);
    return () => {
      this.all.delete(entry);
    };
  };

  tell(event: Event): void {
    for (const listener of [...this.all]) if (this.all.has(listener)) listener(event);
  }

  clear(): void {
    this.all.clear();
  }
}
