import type { NavigationUtterance } from './speech_planner';

export type SpeechPort = {
  stop: () => Promise<void>;
  speak: (utterance: NavigationUtterance, generation: number) => Promise<void>;
};

/** Hands utterances to the voice one at a time. Each request takes the place of those before it. */
export class NavigationSpeechDispatcher {
  private generation = 0;
  private disposed = false;
  private chain: Promise<void> = Promise.resolve();

  constructor(
    private readonly port: SpeechPort,
    private readonly now: () => number,
  ) {}

  /** Null only cuts the voice off. Never rejects. */
  replace(utterance: NavigationUtterance | null): Promise<void> {
    const generation = ++this.generation;
    const step = async () => {
      if (generation !== this.generation) return;
      await this.port.stop();
      if (this.disposed || generation !== this.generation || !utterance) return;
      if (this.now() < utterance.expiresAtMs) await this.port.speak(utterance, generation);
    };
    this.chain = this.chain.then(step).catch(() => undefined);
    return this.chain;
  }

  dispose(): void {
    this.disposed = true;
    void this.replace(null);
  }
}
