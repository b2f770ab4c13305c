export interface PhoneSystem {
  /** Closes the application. */
  exitApp(): void;
  /** Runs once the interface has finished its animations and touches; returns the function that cancels it. */
  afterInteractions(task: () => void): () => void;
  isReduceMotionEnabled(): Promise<boolean>;
  onReduceMotionChange(listener: (enabled: boolean) => void): () => void;
  announceForAccessibility(text: string): void;
}
