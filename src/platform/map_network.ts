import type { TreatMapAsConnected } from './map_network.types';

export const treatMapAsConnected: TreatMapAsConnected = () => {
  const { NetworkManager } =
    require('@maplibre/maplibre-react-native') as typeof import('@maplibre/maplibre-react-native');
  NetworkManager.setConnected(true);
};
