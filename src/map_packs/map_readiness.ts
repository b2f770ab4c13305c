import { switchSetting } from '../core_api/build_settings';
import { mapInstallActivity } from './install_activity';
import {
  getInstalledMapPackChunks,
  getInstalledMapPackInfo,
  isBootstrapMapPackInstalledForManifest,
  readSavedCatalogue,
  reconcileVerifiedMapPackInstall,
  setInstalledMapPackInfo,
} from './installed_packs';
import { getKelvoBootstrapMapPackManifest } from './map_pack_catalog';
import { writeManifest } from './map_pack_install';
import type { MapPackManifest } from './map_pack_manifest';
import { pickRoutingGraphArtifacts } from './routing/routing_graph_choice';
import {
  activateRoutingGraph,
  getRoutingGraphPathParts,
  isRoutingGraphInstalledForManifest,
  shouldActivateRoutingGraphForCountry,
} from './routing/routing_graphs';

export type MapReadiness = {
  /** Null while the catalogue can't be read. */
  manifest: MapPackManifest | null;
  mapPackReady: boolean;
  routingGraphReady: boolean;
  installedChunkIds: string[];
};

const NOTHING_OFFERED: MapReadiness = {
  manifest: null,
  mapPackReady: false,
  routingGraphReady: false,
  installedChunkIds: [],
};

const CATALOGUE_UNREADABLE = /^country_catalog_(fetch_failed|http_(408|425|429|5\d\d))$/;

/** No answer, or one of a server that is overloaded or broken: neither says anything of the map. */
export const isUnreadable = (manifest: MapPackManifest | null): boolean =>
  CATALOGUE_UNREADABLE.test(manifest?.error ?? '');

/** Whether this build holds the home screen back until the country's map is on the phone. */
export const isMapPackGateEnabled = (): boolean => switchSetting('offlineMapGate') !== false;

export const isMapReady = ({ mapPackReady, routingGraphReady }: MapReadiness): boolean =>
  mapPackReady && routingGraphReady;

/** Proves from the phone's files which maps of the country are there, against what the catalogue offers now. */
export async function readMapReadiness(countryCode: string): Promise<MapReadiness> {
  const manifest = await getKelvoBootstrapMapPackManifest(countryCode);
  if (isUnreadable(manifest)) return readWithoutCatalogue(countryCode);
  // A catalogue that doesn't say whether its map is offered takes away none that is there.
  if (!manifest || manifest.available === false || manifest.country_code !== countryCode) return NOTHING_OFFERED;
  const version = manifest.version ?? '';
  const isInstalled = await isBootstrapMapPackInstalledForManifest(manifest);
  const routingGraphReady = await isRoutingGraphInstalledForManifest(manifest, { countryCode, version });
  const installedChunkIds = await getInstalledMapPackChunks(version, countryCode);
  const mapPackReady =
    isInstalled && (!routingGraphReady || (await reconcileVerifiedMapPackInstall({ countryCode, version })));
  if (mapPackReady && routingGraphReady) await finishGraphInstall(manifest, countryCode);
  return { manifest, mapPackReady, routingGraphReady, installedChunkIds };
}

/** Whether the map that was installed before an offered one is still there whole, by the proof that it passed then. */
export async function isEarlierMapReady(
  countryCode: string,
  offered: MapPackManifest | null,
  isCurrentBuyerMap?: () => boolean,
): Promise<boolean> {
  if (!offered) return false;
  const info = await getInstalledMapPackInfo(countryCode);
  // What is on record is drawn. After an install that was cut short, the saved catalogue may be of another edition.
  if (!info.installed) return false;
  const earlier = await readSavedCatalogue(info).catch(() => null);
  return (
    earlier !== null &&
    (await isBootstrapMapPackInstalledForManifest(earlier)) &&
    (await isRoutingGraphInstalledForManifest(earlier, { countryCode, isCurrentBuyerMap }))
  );
}

/** The app may have ended between the download of a graph and its handing to the engine; no install would follow. */
async function finishGraphInstall(manifest: MapPackManifest, countryCode: string): Promise<void> {
  const [graph] = pickRoutingGraphArtifacts(manifest);
  // Among the graphs of single regions it is the install of a region that chooses.
  if (!graph || graph !== manifest.routing_graph || !shouldActivateRoutingGraphForCountry(countryCode)) return;
  const { targetPath, version } = getRoutingGraphPathParts(countryCode, graph, manifest.version);
  const info = await getInstalledMapPackInfo(countryCode);
  // A start without the server proves the graph by the saved catalogue. A renewed one lies under the same name.
  const isSaved = (await readSavedCatalogue(info).catch(() => null))?.routing_graph?.sha256 === graph.sha256;
  // A running install does it by itself.
  if ((info.routingGraphLocalPath === targetPath && isSaved) || mapInstallActivity.getState()[countryCode]) return;
  await activateRoutingGraph(countryCode, { localPath: targetPath, version }).catch(() => undefined);
  const manifestLocalPath = await writeManifest({
    manifest,
    country: countryCode,
    version: manifest.version ?? version,
  });
  await setInstalledMapPackInfo({ ...info, countryCode, manifestLocalPath, routingGraphLocalPath: targetPath });
}

/** Without a connection the map that was installed is the one to use: nobody could fetch another. */
async function readWithoutCatalogue(countryCode: string): Promise<MapReadiness> {
  const info = await getInstalledMapPackInfo(countryCode);
  const { installed, version } = info;
  const saved = await readSavedCatalogue(info).catch(() => null);
  return {
    manifest: null,
    mapPackReady: installed,
    routingGraphReady: saved !== null && (await isRoutingGraphInstalledForManifest(saved, { countryCode })),
    installedChunkIds: await getInstalledMapPackChunks(version, countryCode),
  };
}
