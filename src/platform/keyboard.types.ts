export interface KeyboardEvents {
  dismiss(): void;
  /** Without the navigation bar beneath it, as Android measures it. 0 means hidden. */
  height(): number;
  subscribe(listener: (height: number) => void): () => void;
}
