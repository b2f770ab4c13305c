import { getActiveMobileAppContextCountryCode } from '../../app_context/active_context';
import { normalizeMapPackCountryCode } from '../../map_packs/map_pack_country';
import { packFolder } from '../../map_packs/pack_files';
import { files } from '../../platform/files';
import type { MapStyle } from '../../platform/map.types';
import { offlineMaps } from '../../platform/offline_maps';
import { secureStore } from '../../platform/secure_store';
import { repairInstalledOrvaGlyphs } from './glyph_repair';
import { extractLocalhostPortFromStyle, pointStyleAtPort, styleContainsHttp } from './offline_style_addresses';
import { applyPassengerSoftNavigationMapTheme } from './passenger_map_theme';
import { dedupePoiLabelLayers } from './poi_label_layers';
import { isRecord, type StyleDocument } from './style_layers';

function applyTheme(style: StyleDocument): StyleDocument {
  dedupePoiLabelLayers(style);
  applyPassengerSoftNavigationMapTheme(style);
  return style;
}

/** Where tiles, names and signs can't come from, pins and routes still find their ground. */
const plainGround = (): StyleDocument =>
  applyTheme({ version: 8, sources: {}, layers: [{ id: 'background', type: 'background' }] });

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse(await files.readText(path));
  } catch {
    return null;
  }
}

/** Null when there is none, or a damaged one. */
export async function readStyleFile(path: string): Promise<StyleDocument | null> {
  const style = await readJson(path);
  return isRecord(style) ? style : null;
}

/** The pack as the phone serves it. */
async function resolveNativeOfflineMapStyle(countryCode: string, version: string): Promise<StyleDocument | null> {
  try {
    const style: unknown = await offlineMaps.getInstalledMapStyle(countryCode, version);
    return isRecord(style) ? applyTheme(style) : null;
  } catch (failure) {
    console.warn('[offline-map-style] the installed map can not be served', failure);
    // A port that the pack's file names would lead nowhere either.
    return (await readStyleFile(`${packFolder(countryCode, version)}style.json`)) && plainGround();
  }
}

async function readStoredTileHttpPort(folder: string): Promise<number | null> {
  const record = await readJson(`${folder}.post_process.json`);
  const port = isRecord(record) ? record.tilesHttpPort : null;
  return typeof port === 'number' && Number.isFinite(port) && port > 0 ? port : null;
}

async function resolveFileStyle(folder: string): Promise<StyleDocument | null> {
  const style = await readStyleFile(`${folder}style.json`);
  if (!style) return null;
  const port = (await readStoredTileHttpPort(folder)) ?? extractLocalhostPortFromStyle(style);
  // Its own addresses are relative to nothing that a map could ask.
  if (port === null) return plainGround();
  const usable = applyTheme(pointStyleAtPort(style, port));
  return styleContainsHttp(usable) ? null : usable;
}

/** The installed map of a country (the active one without an argument), ready to be drawn; null without one. */
export async function resolveOfflineMapStyle(countryCode?: string): Promise<MapStyle | null> {
  const country = normalizeMapPackCountryCode(countryCode ?? getActiveMobileAppContextCountryCode());
  if (!country) return null;
  const version = await secureStore.getItem(`offline_map_pack_version.${country}`).catch(() => null);
  if (!version) return null;
  await repairInstalledOrvaGlyphs(country, version);
  const folder = packFolder(country, version);
  const style = (await resolveNativeOfflineMapStyle(country, version)) ?? (await resolveFileStyle(folder));
  // The map itself judges the rest of the document and reports a style that it can't draw.
  return style as MapStyle | null;
}
