/*
 * Reads, rewrites and judges the addresses in a map style, so that a pack can be drawn from a
 * server on the phone. The port search and the rewrite touch one source, `openmaptiles`, while the
 * search for remote hosts reads the addresses of every source. Malformed parts of a style count as
 * absent and raise no error.
 */
import { isRecord, type StyleDocument } from './style_layers';

/**
 * Needs plain http, an explicit port and a slash after it; an https loopback address doesn't
 * match.
 */
const loopback = /^http:\/\/(?:127\.0\.0\.1|localhost):(\d+)\//i;

function portIn(address: unknown): number | null {
  const port = typeof address === 'string' ? Number(loopback.exec(address)?.[1] ?? 0) : 0;
  return port > 0 ? port : null;
}

const sourcesOf = (style: StyleDocument): Record<string, unknown>[] =>
  isRecord(style.sources) ? Object.values(style.sources).filter(isRecord) : [];

const packSourceOf = (style: StyleDocument): Record<string, unknown> | null =>
  isRecord(style.sources) && isRecord(style.sources.openmaptiles) ? style.sources.openmaptiles : null;

const tilesOf = (source: Record<string, unknown> | null): unknown[] =>
  Array.isArray(source?.tiles) ? source.tiles : [];

/** The port of the phone that a style names for tiles, glyphs or sprites. */
export function extractLocalhostPortFromStyle(style: StyleDocument): number | null {
  const source = packSourceOf(style);
  // The order decides: glyphs, sprite, source url, then tiles, and the first port above 0 is
  // returned.
  for (const address of [style.glyphs, style.sprite, source?.url, ...tilesOf(source)]) {
    const port = portIn(address);
    if (port !== null) return port;
  }
  return null;
}

export function toLocalHttpUrl(address: string, port: number): string {
  const text = address.trim();
  if (!text) return '';
  const server = `http://127.0.0.1:${port}/`;
  if (loopback.test(text)) return text.replace(loopback, server);
  return text.includes('://') ? text : server + text.replace(/^\/+/, '');
}

/** A copy of the style whose tiles, glyphs and sprites come from this port of the phone. */
export function pointStyleAtPort(style: StyleDocument, port: number): StyleDocument {
  const copy = structuredClone(style);
  const source = packSourceOf(copy);
  // Replaces the whole tile list but leaves `url` alone, so a remote `url` still counts in
  // `styleContainsHttp`.
  if (source) source.tiles = [`http://127.0.0.1:${port}/tiles/{z}/{x}/{y}.pbf`];
  for (const name of ['glyphs', 'sprite']) {
    const address = copy[name];
    if (typeof address === 'string') copy[name] = toLocalHttpUrl(address, port);
  }
  return copy;
}

function isRemote(address: unknown): boolean {
  if (typeof address !== 'string') return false;
  const text = address.trim().toLowerCase();
  return /^https?:\/\//.test(text) && !/^http:\/\/(127\.0\.0\.1|localhost):/.test(text);
}

/** Whether the map would need the internet to draw this style. */
export function styleContainsHttp(style: StyleDocument): boolean {
  const addresses = sourcesOf(style).flatMap((source) => [source.url, ...tilesOf(source)]);
  return [style.glyphs, style.sprite, ...addresses].some(isRemote);
}
