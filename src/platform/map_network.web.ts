import type { TreatMapAsConnected } from './map_network.types';

/** The browser's map reads the tiles from files and asks no network first. */
export const treatMapAsConnected: TreatMapAsConnected = () => {};
