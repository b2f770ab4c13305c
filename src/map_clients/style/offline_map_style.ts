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

async function resolveNativeOfflineMapStyle(countryCode: string): Promise<StyleDocument | null> {
  const style: unknown = await offlineMaps.getInstalledMapStyle(countryCode);
  return isRecord(style) ? applyTheme(style) : null;
}

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse(await files.readText(path));
  } catch {
    return null;
  }
}

async function readStoredTileHttpPort(folder: string): Promise<number | null> {
  const record = await readJson(`${folder}.post_process.json`);
  const port = isRecord(record) ? record.tilesHttpPort : null;
  return typeof port === 'number' && Number.isFinite(port) && port > 0 ? port : null;
}

async function resolveFileStyle(folder: string): Promise<StyleDocument | null> {
  const style = await readJson(`${folder}style.json`);
  if (!isRecord(style)) return null;
  const port = (await readStoredTileHttpPort(folder)) ?? extractLocalhostPortFromStyle(style);
  const usable = port === null ? style : applyTheme(pointStyleAtPort(style, port));
  return styleContainsHttp(usable) ? null : usable;
}

/**
 * The installed map of a country (the active one without an argument), ready to be drawn; null without one. Rejects when
 * there is one that can't be served.
 */
export async function resolveOfflineMapStyle(countryCode?: string): Promise<MapStyle | null> {
  const country = normalizeMapPackCountryCode(countryCode ?? getActiveMobileAppContextCountryCode());
  if (!country) return null;
  const version = await secureStore.getItem(`offline_map_pack_version.${country}`).catch(() => null);
  if (!version) return null;
  await repairInstalledOrvaGlyphs(country, version);
  const folder = packFolder(country, version);
  const style = (await resolveNativeOfflineMapStyle(country)) ?? (await resolveFileStyle(folder));
  // The map itself judges the rest of the document and reports a style that it can't draw.
  return style as MapStyle | null;
}
