import { getWholeCountryMapPackChunkIds, type MapPackManifest, type MapPackRegionalPack } from './map_pack_manifest';

export type ExtraRegion = {
  id: string;
  /** Null stands for the whole country. */
  title: string | null;
  chunkIds: string[];
  available: boolean;
  installed: boolean;
};

/** What can be installed beside the basic map; the whole country comes last. */
export function listExtraRegions(manifest: MapPackManifest, installedChunkIds: readonly string[]): ExtraRegion[] {
  const entry = ({ id = '', title, chunk_ids: chunkIds, available }: Partial<MapPackRegionalPack>): ExtraRegion => ({
    id,
    title: title || id,
    chunkIds: chunkIds ?? [],
    available: available !== false,
    installed: Boolean(chunkIds?.length) && (chunkIds ?? []).every((chunk) => installedChunkIds.includes(chunk)),
  });
  const regions = (manifest.regional_packs ?? [])
    .filter((pack) => !pack.included_in_bootstrap)
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
    .map(entry);
  const id = manifest.whole_country_pack?.id;
  const wholeCountry = getWholeCountryMapPackChunkIds(manifest);
  if (id && wholeCountry.length > 0) regions.push({ ...entry({ id, chunk_ids: wholeCountry }), title: null });
  return regions;
}
