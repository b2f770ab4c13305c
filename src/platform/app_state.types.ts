export type AppStateValue = 'active' | 'inactive' | 'background';

export interface AppStateEvents {
  current(): AppStateValue;
  /** Returns the function that ends the subscription. */
  subscribe(listener: (state: AppStateValue) => void): () => void;
}
