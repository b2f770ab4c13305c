import { createStore } from 'zustand';
import type { MapDownloadProgress, MapPackInstallStage } from './download/download_progress';

export type MapInstallActivity = { stage: MapPackInstallStage; progress?: MapDownloadProgress };

/** What is being installed now, by country, whoever asked for it. */
export const mapInstallActivity = createStore<Readonly<Record<string, MapInstallActivity | undefined>>>(() => ({}));
