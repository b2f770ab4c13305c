/*
 * Gives the map pack cache its reads and writes on the phone. A pointer per scope names an asset,
 * and the asset's text lies in one JSON file named after its key. The size limit is checked both
 * before a file is read and before one is written.
 */
import { phoneCrypto } from '../../../../platform/crypto';
import { files } from '../../../../platform/files';
import { secureStore } from '../../../../platform/secure_store';
import { type MarketMapPackScope, utf8Size } from './map_pack';
import { ASSET_KEY, LARGEST_FILE_BYTES, MarketMapPackCache, type MarketMapPackCacheIo } from './map_pack_cache';

const folder = () => `${files.cacheDirectory}orva-directory-maps/`;
const pointerOf = (scopeKey: string) => `orva_map_${scopeKey}`;

function pathOf(asset: string): string {
  // Checked before the path is built, so that no other text can name a file.
  if (!ASSET_KEY.test(asset)) throw new Error('MAP_PACK_FILE_KEY_REQUIRED');
  return `${folder()}${asset}.json`;
}

async function readAsset(asset: string): Promise<string | null> {
  const { exists, isDirectory, size } = await files.info(pathOf(asset));
  // A cleared file is an ordinary miss, not an error.
  if (!exists) return null;
  if (isDirectory || size > LARGEST_FILE_BYTES) throw new Error('MAP_PACK_CACHE_SIZE_INVALID');
  return files.readText(pathOf(asset));
}

const phoneIo: MarketMapPackCacheIo = {
  hash: (text) => phoneCrypto.sha256(text),
  readPointer: (scopeKey) => secureStore.getItem(pointerOf(scopeKey)),
  writePointer: (scopeKey, asset) => secureStore.setItem(pointerOf(scopeKey), asset),
  removePointer: (scopeKey) => secureStore.deleteItem(pointerOf(scopeKey)),
  readAsset,
  async writeAsset(asset, text) {
    if (utf8Size(text) > LARGEST_FILE_BYTES) throw new Error('MAP_PACK_CACHE_SIZE_INVALID');
    await files.makeDirectory(folder());
    // An existing asset is not overwritten: the same text is left as it is, and different text
    // under the same key is an error.
    const existing = await readAsset(asset);
    if (existing === null) await files.writeText(pathOf(asset), text);
    else if (existing !== text) throw new Error('MAP_PACK_EXISTING_ASSET_CORRUPTED');
  },
  removeAsset: async (asset) => files.remove(pathOf(asset)),
};

/** Keeps its pointer in the secure store and its file in the cache directory, where the system may clear it. */
export const nativeMapPackCache = (scope: MarketMapPackScope, isCurrent: () => boolean): MarketMapPackCache =>
  new MarketMapPackCache(scope, phoneIo, isCurrent);
