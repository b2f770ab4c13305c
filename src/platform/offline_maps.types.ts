import type { MapStyle } from './map.types';

/** Installs downloaded map packs into "map-pack/{country}/{version}/" and serves them to the map. */
export interface OfflineMaps {
  /** Adds the block to the end of the target, whose size must be `offset`; afterwards it is `offset + length`. */
  appendMapDownloadPart(targetPath: string, blockPath: string, offset: number, length: number): Promise<void>;
  /** Lower-case hexadecimal digest of the whole file. */
  sha256File(path: string): Promise<string>;
  /** True when the pack's folder holds the archive's content afterwards, with ".archive_install.json" as its mark. */
  installMapPackFromZip(archivePath: string, countryCode: string, version: string): Promise<boolean>;
  /** Adds a part of the map to the same folder, with ".chunk_{id}_install.json" as its mark. */
  installMapPackChunkFromZip(
    archivePath: string,
    countryCode: string,
    version: string,
    chunkId: string,
  ): Promise<boolean>;
  /** The style of the country's pack of that version, pointing at the phone's tile server; null without one. */
  getInstalledMapStyle(countryCode: string, version: string): Promise<MapStyle | null>;
}
