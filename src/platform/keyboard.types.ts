export interface KeyboardEvents {
  dismiss(): void;
  /** Height 0 means hidden. */
  subscribe(listener: (height: number) => void): () => void;
}
