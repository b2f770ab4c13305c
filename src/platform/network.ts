import { addNetworkStateListener, getNetworkStateAsync, type NetworkState as SystemState } from 'expo-network';

import type { NetworkEvents, NetworkState } from './network.types';

function readState(state: SystemState): NetworkState {
  return { isConnected: state.isConnected ?? false, isInternetReachable: state.isInternetReachable ?? null };
}

export const network: NetworkEvents = {
  read: async () => readState(await getNetworkStateAsync()),
  subscribe(listener) {
    const subscription = addNetworkStateListener((state) => listener(readState(state)));
    return () => subscription.remove();
  },
};
