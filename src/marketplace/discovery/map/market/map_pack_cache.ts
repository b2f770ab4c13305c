import { createTurns } from '../../../../toolkit/turns';
import {
  type MarketMapContent,
  type MarketMapPack,
  type MarketMapPackScope,
  mapPackSchema,
  utf8Size,
  validateMapPack,
} from './map_pack';

export const LARGEST_FILE_BYTES = 4_194_304;
export const ASSET_KEY = /^[0-9a-f]{64}-[0-9a-f]{64}$/;

/** Where packs are kept: a pointer for each scope, and a text for each asset key. */
export type MarketMapPackCacheIo = {
  /** SHA-256 in lower-case hexadecimal. */
  hash: (text: string) => Promise<string>;
  readPointer: (scopeKey: string) => Promise<string | null>;
  writePointer: (scopeKey: string, assetKey: string) => Promise<void>;
  removePointer: (scopeKey: string) => Promise<void>;
  readAsset: (assetKey: string) => Promise<string | null>;
  writeAsset: (assetKey: string, text: string) => Promise<void>;
  removeAsset: (assetKey: string) => Promise<void>;
};

export type MarketMapPackResult = {
  wire: MarketMapPack;
  content: MarketMapContent;
  /** The pack comes from the phone, not from the network. */
  last_known: boolean;
  /** No read of a map ever allows a handoff. */
  authoritative_handoff: false;
};

const ignore = () => {};
const belongsTo = (scopeKey: string, asset: string) => ASSET_KEY.test(asset) && asset.startsWith(`${scopeKey}-`);

// By scope, not by cache: a stopped cache must have undone its writes before the next one begins.
const takeTurn = createTurns();

/**
 * The one pack of a scope on this phone: a pointer names a file by its digest, and moves only when the new file is
 * proved. Each read of the map has a cache of its own, and stops it when it is overtaken.
 */
export class MarketMapPackCache {
  private active = true;
  private epoch = 0;

  constructor(
    private readonly scope: MarketMapPackScope,
    private readonly io: MarketMapPackCacheIo,
    /** Whether the owner still shows what this cache was made for. */
    private readonly isCurrent: () => boolean,
  ) {}

  guard(epoch = this.epoch): void {
    if (!this.active || !this.isCurrent() || epoch !== this.epoch) throw new Error('MAP_PACK_SCOPE_CHANGED');
  }

  /** Opens a read from the network, and closes the one before. Its pack is accepted under the number given here. */
  beginRead(): number {
    this.guard();
    this.epoch += 1;
    return this.epoch;
  }

  key(): Promise<string> {
    return this.io.hash(this.scopeText());
  }

  stop(): void {
    this.active = false;
    this.epoch += 1;
  }

  async accept(wire: unknown, epoch: number): Promise<MarketMapPackResult> {
    this.guard(epoch);
    const content = await validateMapPack(wire, this.scope, this.io.hash);
    this.guard(epoch);
    const text = JSON.stringify(wire);
    const digest = await this.io.hash(text);
    await this.inTurn((key) => this.commit(key, `${key}-${digest}`, text, epoch));
    return { wire: mapPackSchema.parse(wire), content, last_known: false, authoritative_handoff: false };
  }

  lastKnown(): Promise<MarketMapPackResult | null> {
    return this.inTurn(async (key) => {
      this.guard();
      const asset = await this.io.readPointer(key);
      this.guard();
      if (asset === null) return null;
      if (!belongsTo(key, asset)) throw new Error('MAP_PACK_CACHE_SCOPE_INVALID');
      const text = await this.io.readAsset(asset);
      if (text === null || utf8Size(text) > LARGEST_FILE_BYTES || asset !== `${key}-${await this.io.hash(text)}`) {
        throw new Error('MAP_PACK_CACHE_CORRUPTED');
      }
      const wire: unknown = JSON.parse(text);
      const content = await validateMapPack(wire, this.scope, this.io.hash);
      this.guard();
      return { wire: mapPackSchema.parse(wire), content, last_known: true, authoritative_handoff: false };
    });
  }

  revoke(): Promise<void> {
    this.stop();
    return this.inTurn(async (key) => {
      const asset = await this.io.readPointer(key);
      await this.io.removePointer(key);
      if (asset && belongsTo(key, asset)) await this.io.removeAsset(asset);
    });
  }

  private scopeText(): string {
    const { app, actor, generation, market, business } = this.scope;
    return JSON.stringify({ app, actor, generation, market, business });
  }

  private inTurn<Result>(work: (scopeKey: string) => Promise<Result>): Promise<Result> {
    return takeTurn(this.scopeText(), async () => work(await this.key()));
  }

  private async commit(key: string, asset: string, text: string, epoch: number): Promise<void> {
    const { io } = this;
    this.guard(epoch);
    const old = await io.readPointer(key);
    this.guard(epoch);
    try {
      await io.writeAsset(asset, text);
      this.guard(epoch);
      if ((await io.readAsset(asset)) !== text) throw new Error('MAP_PACK_ASSET_WRITE_CORRUPTED');
      this.guard(epoch);
      await io.writePointer(key, asset);
      this.guard(epoch);
    } catch (failure) {
      if (old === asset) throw failure;
      if ((await io.readPointer(key).catch(ignore)) === asset) {
        await (old === null ? io.removePointer(key) : io.writePointer(key, old));
      }
      await io.removeAsset(asset).catch(ignore);
      throw failure;
    }
    if (old && old !== asset && belongsTo(key, old)) await io.removeAsset(old).catch(ignore);
  }
}
