import { phoneCrypto } from '../../../../platform/crypto';
import { files } from '../../../../platform/files';
import { secureStore } from '../../../../platform/secure_store';
import { createTurns } from '../../../../toolkit/turns';
import { type MarketMap, type MarketMapPackScope, utf8Size, validateMapPack } from './map_pack';

const LARGEST_FILE_BYTES = 4_194_304;
const ASSET_KEY = /^[0-9a-f]{64}-[0-9a-f]{64}$/;

const hash = (text: string) => phoneCrypto.sha256(text);
const ignore = () => {};
const folder = () => `${files.cacheDirectory}orva-directory-maps/`;
const pointerOf = (scopeKey: string) => `orva_map_${scopeKey}`;
const belongsTo = (scopeKey: string, asset: string) => ASSET_KEY.test(asset) && asset.startsWith(`${scopeKey}-`);

// By scope, not by cache: a stopped cache must have undone its writes before the next one begins.
const takeTurn = createTurns();

function pathOf(asset: string): string {
  if (!ASSET_KEY.test(asset)) throw new Error('MAP_PACK_FILE_KEY_REQUIRED');
  return `${folder()}${asset}.json`;
}

async function readAsset(asset: string): Promise<string | null> {
  const { exists, isDirectory, size } = await files.info(pathOf(asset));
  if (!exists) return null;
  if (isDirectory || size > LARGEST_FILE_BYTES) throw new Error('MAP_PACK_CACHE_SIZE_INVALID');
  return files.readText(pathOf(asset));
}

async function writeAsset(asset: string, text: string): Promise<void> {
  if (utf8Size(text) > LARGEST_FILE_BYTES) throw new Error('MAP_PACK_CACHE_SIZE_INVALID');
  await files.makeDirectory(folder());
  const existing = await readAsset(asset);
  if (existing === null) await files.writeText(pathOf(asset), text);
  else if (existing !== text) throw new Error('MAP_PACK_EXISTING_ASSET_CORRUPTED');
}

const removeAsset = async (asset: string) => files.remove(pathOf(asset));

/**
 * The one pack of a scope on this phone: a pointer in the secure store names a file by its digest, and moves only when
 * the new file is proved. Each read of the map has a cache of its own, and stops it when it is overtaken.
 */
export class MarketMapPackCache {
  private active = true;

  constructor(private readonly scope: MarketMapPackScope) {}

  stop(): void {
    this.active = false;
  }

  async accept(wire: unknown): Promise<MarketMap> {
    const map = await validateMapPack(wire, this.scope, hash);
    const text = JSON.stringify(wire);
    const asset = await hash(text);
    await this.inTurn((key) => this.commit(key, `${key}-${asset}`, text));
    return map;
  }

  lastKnown(): Promise<MarketMap | null> {
    return this.inTurn(async (key) => {
      const asset = await secureStore.getItem(pointerOf(key));
      this.guard();
      if (asset === null) return null;
      if (!belongsTo(key, asset)) throw new Error('MAP_PACK_CACHE_SCOPE_INVALID');
      const text = await readAsset(asset);
      if (text === null || asset !== `${key}-${await hash(text)}`) throw new Error('MAP_PACK_CACHE_CORRUPTED');
      const map = await validateMapPack(JSON.parse(text), this.scope, hash);
      this.guard();
      return map;
    });
  }

  revoke(): Promise<void> {
    this.stop();
    return this.inTurn(async (key) => {
      const asset = await secureStore.getItem(pointerOf(key));
      await secureStore.deleteItem(pointerOf(key));
      if (asset && belongsTo(key, asset)) await removeAsset(asset);
    });
  }

  private guard(): void {
    if (!this.active) throw new Error('MAP_PACK_SCOPE_CHANGED');
  }

  private inTurn<Result>(work: (scopeKey: string) => Promise<Result>): Promise<Result> {
    const { app, actor, generation, market, business } = this.scope;
    const scope = JSON.stringify({ app, actor, generation, market, business });
    return takeTurn(scope, async () => work(await hash(scope)));
  }

  private async commit(key: string, asset: string, text: string): Promise<void> {
    const pointer = pointerOf(key);
    const old = await secureStore.getItem(pointer);
    this.guard();
    try {
      await writeAsset(asset, text);
      if ((await readAsset(asset)) !== text) throw new Error('MAP_PACK_ASSET_WRITE_CORRUPTED');
      this.guard();
      await secureStore.setItem(pointer, asset);
      this.guard();
    } catch (failure) {
      if (old === asset) throw failure;
      if ((await secureStore.getItem(pointer).catch(ignore)) === asset) {
        await (old === null ? secureStore.deleteItem(pointer) : secureStore.setItem(pointer, old));
      }
      await removeAsset(asset).catch(ignore);
      throw failure;
    }
    if (old && old !== asset && belongsTo(key, old)) await removeAsset(old).catch(ignore);
  }
}
