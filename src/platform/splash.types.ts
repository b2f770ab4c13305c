export interface Splash {
  /** Leaves the start picture up until `hide`. Call it before the first drawing. */
  keep(): void;
  hide(): void;
}
