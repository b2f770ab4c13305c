/** Bytes. An expected count of 0 means that the total isn't known. */
export type MapDownloadProgress = { totalBytesWritten: number; totalBytesExpectedToWrite: number };

/** "verify" unpacks and records what was fetched, and looks for the routing graph. */
export type MapPackInstallStage = 'catalog' | 'map' | 'verify' | 'graph';

export type MapInstallListener = {
  onStage?: (stage: MapPackInstallStage) => void;
  onProgress?: (progress: MapDownloadProgress) => void;
};

/** The size of several files together; 0 when that of one isn't known. */
export function mapBundleSize(items: readonly { size_bytes?: unknown }[]): number {
  let total = 0;
  for (const { size_bytes: size } of items) {
    if (typeof size !== 'number' || !Number.isFinite(size) || size <= 0) return 0;
    total += size;
  }
  return total;
}

/** Turns the progress of one file into that of the bundle; `before` are the bytes of the files already done. */
export function mapBundleProgress(progress: MapDownloadProgress, before: number, total: number): MapDownloadProgress {
  const written = Math.max(0, before + Math.max(0, progress.totalBytesWritten));
  return { totalBytesWritten: total > 0 ? Math.min(written, total) : written, totalBytesExpectedToWrite: total };
}
