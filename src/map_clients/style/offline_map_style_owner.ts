import { getInstalledMapPackStyleUri, isBootstrapMapPackInstalledForManifest } from '../../map_packs/installed_packs';
import { getKelvoBootstrapMapPackManifest } from '../../map_packs/map_pack_catalog';
import { appState } from '../../platform/app_state';
import { createHttpClient } from '../../platform/http';
import type { MapStyle } from '../../platform/map.types';
import { treatMapAsConnected } from '../../platform/map_network';
import { onOfflineMapsChanged } from '../../route_guidance/offline_maps_events';
import { readStyleFile, resolveOfflineMapStyle } from './offline_map_style';
import { extractLocalhostPortFromStyle } from './offline_style_addresses';
import type { StyleDocument } from './style_layers';

export type OfflineMapStyleState = {
  /** What the map view draws; null when the country has no map on this phone. */
  styleURL: MapStyle | string | null;
  /** False until the first answer for the country. */
  ready: boolean;
};

export const unresolvedMapStyle: OfflineMapStyleState = { styleURL: null, ready: false };

/** The last known style of each country, so that a screen that comes back draws at once. */
const OfflineMapStyleCache = new Map<string, OfflineMapStyleState>();
let lastProbedPort: number | null = null;

export const lastKnownMapStyle = (country: string | null): OfflineMapStyleState =>
  (country && OfflineMapStyleCache.get(country)) || unresolvedMapStyle;

/** Wakes the tile server before the map asks it for the first tiles. */
async function probeLocalTileServerHealthOnce(port: number): Promise<void> {
  if (port === lastProbedPort) return;
  lastProbedPort = port;
  await createHttpClient()
    .get(`http://127.0.0.1:${port}/health`, { timeout: 2000 })
    .catch(() => {});
}

function accept(style: MapStyle): OfflineMapStyleState {
  const port = extractLocalhostPortFromStyle(style as unknown as StyleDocument);
  if (port !== null) {
    try {
      treatMapAsConnected();
    } catch {
      // The map draws all the same while the phone is online.
    }
    void probeLocalTileServerHealthOnce(port);
  }
  return { styleURL: style, ready: true };
}

async function isBootstrapInstalled(country: string): Promise<boolean> {
  const manifest = await getKelvoBootstrapMapPackManifest(country);
  return manifest !== null && isBootstrapMapPackInstalledForManifest(manifest);
}

/** One failed question is asked again; only a clear "no" keeps an installed map from being drawn. */
async function countsAsInstalled(country: string): Promise<boolean> {
  return isBootstrapInstalled(country)
    .catch(() => isBootstrapInstalled(country))
    .catch(() => true);
}

/** For a style that the phone alone can't draw. A damaged file would keep the map loading for ever. */
async function ownStyleFile(country: string): Promise<string | null> {
  const uri = await getInstalledMapPackStyleUri(undefined, country);
  return uri && (await readStyleFile(uri)) ? uri : null;
}

async function findStyle(country: string): Promise<OfflineMapStyleState> {
  const none = { styleURL: null, ready: true };
  try {
    const style = await resolveOfflineMapStyle(country);
    if (style) return accept(style);
    const uri = await ownStyleFile(country);
    if (uri) return { styleURL: uri, ready: true };
    if (!(await countsAsInstalled(country))) return none;
    const later = await resolveOfflineMapStyle(country);
    if (later) return accept(later);
    return { styleURL: await ownStyleFile(country), ready: true };
  } catch (failure) {
    console.warn('[offline-map-style] the installed map can not be drawn', failure);
    return none;
  }
}

/** Tells the country's style now and whenever it may have changed, until the answer is called. */
export function followOfflineMapStyle(
  country: string | null,
  publish: (state: OfflineMapStyleState) => void,
): () => void {
  lastProbedPort = null;
  publish(lastKnownMapStyle(country));
  let latest = 0;
  const refresh = async () => {
    const refreshing = ++latest;
    const state = country ? await findStyle(country) : { styleURL: null, ready: true };
    // An older search may end last, and know less.
    if (refreshing !== latest) return;
    if (country) OfflineMapStyleCache.set(country, state);
    publish(state);
  };
  const endings = [
    onOfflineMapsChanged(() => void refresh()),
    appState.subscribe((state) => {
      if (state === 'active') void refresh();
    }),
  ];
  void refresh();
  return () => {
    latest = -1;
    for (const end of endings) end();
  };
}
