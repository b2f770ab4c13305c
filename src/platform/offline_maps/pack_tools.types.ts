/** What a platform does in its own way for the packs of `offline_maps`. */
export interface PackTools {
  sha256File(path: string): Promise<string>;
  /** Writes the archive's files below an existing folder; rejects for an entry that leads out of it. */
  unpackZip(archivePath: string, folder: string): Promise<void>;
  /** The origin that serves the folder "map-pack", on this phone alone. */
  openTileServer(): Promise<string>;
}
