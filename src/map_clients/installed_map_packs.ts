type BootstrapManifest = { available?: boolean; country_code?: string | null; version?: string | null };

/** What the map style asks of the map packs. */
export interface InstalledMapPacks {
  onOfflineMapsChanged(listener: () => void): () => void;
  getInstalledMapPackStyleUri(version: string | undefined, countryCode: string): Promise<string | null>;
  getKelvoBootstrapMapPackManifest(countryCode: string): Promise<BootstrapManifest | null>;
  isBootstrapMapPackInstalledForManifest(manifest: BootstrapManifest | null): Promise<boolean>;
}

let mapPacks: InstalledMapPacks | null = null;

/** Called once at the start, before a map is drawn. */
export function registerInstalledMapPacks(packs: InstalledMapPacks | null): void {
  mapPacks = packs;
}

export const installedMapPacks = (): InstalledMapPacks | null => mapPacks;
