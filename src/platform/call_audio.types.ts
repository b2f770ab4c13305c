export interface CallAudio {
  /** Puts the phone's sound into a call, on the loudspeaker or at the ear. Again during a call, it only switches. */
  start(options: { speakerOn: boolean }): void;
  stop(): void;
}
