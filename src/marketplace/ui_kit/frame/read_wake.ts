import { steadyAppState } from '../../../platform/system_dialogs';
import type { ProtocolWatch } from '../../runtime/wake/protocol_watch';

const COALESCING_MS = 200;
const WAKE_INTERVAL_MS = 30_000;

type Reader = { read: () => unknown; blocked: () => boolean; pending: boolean };

async function readQuietly({ read }: Reader): Promise<void> {
  try {
    await read();
  } catch {
    // A page shows its own failures; one that doesn't mustn't stop the other readers.
  }
}

/** One page's automatic reads: a burst of wakes costs each reader one read, and a blocked reader keeps what it is owed. */
export class ReadWake {
  private readonly readers = new Set<Reader>();
  private timer: ReturnType<typeof setTimeout> | null = null;
  private active = false;
  private blocked = false;

  bind(read: () => unknown, blocked: () => boolean): () => void {
    const reader = { read, blocked, pending: false };
    this.readers.add(reader);
    return () => void this.readers.delete(reader);
  }

  block(blocked: boolean): void {
    this.blocked = blocked;
    this.drain();
  }

  drain(): void {
    if ([...this.readers].some((reader) => reader.pending && !reader.blocked())) this.schedule();
  }

  /** Wakes the readers by the clock, by the socket and on return to the foreground. Returns its end. */
  run(watch: ProtocolWatch | undefined): () => void {
    let stop = steadyAppState.current() === 'active' ? this.start(watch) : undefined;
    const endListening = steadyAppState.subscribe((state) => {
      stop?.();
      stop = state === 'active' ? this.start(watch) : undefined;
      this.wake();
    });
    return () => {
      endListening();
      stop?.();
    };
  }

  private start(watch: ProtocolWatch | undefined): () => void {
    let running = true;
    const wake = () => {
      if (running) this.wake();
    };
    this.active = true;
    const interval = setInterval(wake, WAKE_INTERVAL_MS);
    let endWatch: (() => void) | undefined;
    try {
      endWatch = watch?.(wake, wake);
    } catch {
      wake();
    }
    return () => {
      running = false;
      this.pause();
      clearInterval(interval);
      endWatch?.();
    };
  }

  private wake(): void {
    if (!this.active) return;
    for (const reader of this.readers) reader.pending = true;
    this.schedule();
  }

  private schedule(): void {
    if (this.timer !== null || this.blocked) return;
    this.timer = setTimeout(() => {
      this.timer = null;
      if (this.blocked) return;
      for (const reader of this.readers) {
        if (!reader.pending || reader.blocked()) continue;
        reader.pending = false;
        void readQuietly(reader);
      }
    }, COALESCING_MS);
  }

  private pause(): void {
    this.active = false;
    if (this.timer !== null) clearTimeout(this.timer);
    this.timer = null;
    for (const reader of this.readers) reader.pending = false;
  }
}
