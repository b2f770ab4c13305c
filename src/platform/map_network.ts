import { NetworkManager } from '@maplibre/maplibre-react-native';
import type { TreatMapAsConnected } from './map_network.types';

export const treatMapAsConnected: TreatMapAsConnected = () => NetworkManager.setConnected(true);
