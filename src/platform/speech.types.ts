export type Voice = { id: string; language: string };

/** The phone's text-to-speech engine. It says one thing at a time. */
export interface SpeechEngine {
  /** The installed voices that need no network. */
  voices(): Promise<Voice[]>;
  /** Settles when the voice begins, not when it has ended. */
  say(text: string, voice: Voice): Promise<void>;
  stop(): Promise<void>;
}
