/** `isInternetReachable` is null while the system hasn't found out. */
export type NetworkState = { isConnected: boolean; isInternetReachable: boolean | null };

export interface NetworkEvents {
  read(): Promise<NetworkState>;
  subscribe(listener: (state: NetworkState) => void): () => void;
}
