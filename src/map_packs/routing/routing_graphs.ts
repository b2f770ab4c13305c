import { isKelvoBuyer } from '../../core_api/edition_profile';
import { files } from '../../platform/files';
import { getOfflineRoutingEngine } from '../../route_guidance/engines/engine_slot';
import { downloadVerifiedMapArtifact, isArtifactOnPhone } from '../download/artifact_trust';
import type { MapDownloadProgress } from '../download/download_progress';
import { isRoutingGraphInstalled } from '../installed_packs';
import { getMapPackManifestForVersion } from '../map_pack_catalog';
import { getActiveMapPackCountryCode, normalizeMapPackCountryCode } from '../map_pack_country';
import type { MapPackManifest, RoutingGraphArtifact } from '../map_pack_manifest';
import { downloadFolder, safeFileToken } from '../pack_files';
import { pickRoutingGraphArtifacts } from './routing_graph_choice';

/** A graph on the phone. "legacy" stands for one that is recorded but that no catalogue offers any more. */
export type ExistingRoutingGraph = { localPath: string; version: string };

type GraphScope = { chunkIds?: readonly string[]; countryCode?: string; version?: string };

export const shouldActivateRoutingGraphForCountry = (countryCode: string): boolean =>
  getActiveMapPackCountryCode() === countryCode.trim().toUpperCase();

export function getRoutingGraphPathParts(country: string, graph: RoutingGraphArtifact, fallbackVersion?: string) {
  const version = graph.version || fallbackVersion?.trim() || 'latest';
  const identity = graph.id || graph.region;
  const name = ['routing_graph', version, ...(identity ? [identity] : [])].map(safeFileToken).join('_');
  const folder = downloadFolder(country);
  return { targetPath: `${folder}${name}.bin`, tmpPath: `${folder}.tmp_${name}.bin`, version };
}

/** The graphs for the chunks, from the country's current catalogue when the given one has none. */
export async function resolveRoutingGraphArtifacts(
  manifest: MapPackManifest,
  chunkIds?: readonly string[],
): Promise<{ manifest: MapPackManifest; artifacts: RoutingGraphArtifact[] }> {
  const artifacts = pickRoutingGraphArtifacts(manifest, chunkIds);
  if (artifacts.length > 0) return { manifest, artifacts };
  const current = await getMapPackManifestForVersion({ countryCode: manifest.country_code });
  const others = pickRoutingGraphArtifacts(current, chunkIds);
  if (others.length === 0) throw new Error('routing_graph_unavailable');
  return { manifest: current, artifacts: others };
}

/** The files of every graph that the chunks need; null when one is missing or isn't what the catalogue says. */
export async function findExistingRoutingGraphsForManifest(
  manifest: MapPackManifest,
  { chunkIds, countryCode, version }: GraphScope,
): Promise<ExistingRoutingGraph[] | null> {
  try {
    const country = normalizeMapPackCountryCode(countryCode) ?? normalizeMapPackCountryCode(manifest.country_code);
    const graphs = pickRoutingGraphArtifacts(manifest, chunkIds);
    if (graphs.length === 0) {
      const isRecorded = await isRoutingGraphInstalled(country ?? undefined);
      return isRecorded ? [{ localPath: 'legacy', version: version || 'latest' }] : null;
    }
    if (!country) return null;
    const existing: ExistingRoutingGraph[] = [];
    for (const graph of graphs) {
      const parts = getRoutingGraphPathParts(country, graph, version || manifest.version);
      if (!(await isArtifactOnPhone(parts.targetPath, manifest, graph))) return null;
      existing.push({ localPath: parts.targetPath, version: parts.version });
    }
    return existing;
  } catch {
    return null;
  }
}

/**
 * Whether routes can be computed for the chunks. In Russia nothing but the phone's own engine may answer, so there
 * "yes" also means that the engine has just taken the graph.
 */
export async function isRoutingGraphInstalledForManifest(
  manifest: MapPackManifest,
  scope: GraphScope & { isCurrentBuyerMap?: () => boolean },
): Promise<boolean> {
  if (pickRoutingGraphArtifacts(manifest, scope.chunkIds).length > 1) return false;
  const graph = (await findExistingRoutingGraphsForManifest(manifest, scope))?.[0];
  if (!graph) return false;
  const country = normalizeMapPackCountryCode(scope.countryCode) ?? normalizeMapPackCountryCode(manifest.country_code);
  if (country !== 'RU') return true;

  const { isCurrentBuyerMap } = scope;
  const isWanted = isCurrentBuyerMap
    ? () => scope.countryCode === 'RU' && manifest.country_code === 'RU' && isKelvoBuyer() && isCurrentBuyerMap()
    : isInRussia;
  if (graph.localPath === 'legacy' || !isWanted()) return false;
  return activateRussianGraph(graph, isWanted).then(
    () => true,
    () => false,
  );
}

const isInRussia = () => getActiveMapPackCountryCode() === 'RU';

async function activateRussianGraph(
  { localPath, version }: ExistingRoutingGraph,
  isWanted: () => boolean = isInRussia,
): Promise<void> {
  const engine = getOfflineRoutingEngine();
  if (!engine?.installGraph || !engine.isReady || !isWanted()) throw new Error('native_offline_routing_unavailable');
  await engine.installGraph(localPath, { version });
  if (!(await engine.isReady('RU')) || !isWanted()) throw new Error('native_offline_graph_not_ready');
}

/** Hands the graph to the engine while the phone is in its country. Elsewhere than in Russia routes do without it. */
export async function activateRoutingGraph(country: string, graph: ExistingRoutingGraph): Promise<void> {
  if (!shouldActivateRoutingGraphForCountry(country)) return;
  if (country === 'RU') {
    if (graph.localPath === 'legacy') throw new Error('native_offline_graph_not_ready');
    await activateRussianGraph(graph);
    return;
  }
  if (graph.localPath === 'legacy') return;
  try {
    await getOfflineRoutingEngine()?.installGraph?.(graph.localPath, { version: graph.version });
  } catch (failure) {
    console.warn('[offline-map-pack] routing graph not activated', failure);
  }
}

/** The engine takes one graph; a choice of several is refused before anything is fetched. */
export async function downloadAndActivateRoutingGraphArtifacts({
  manifest,
  artifacts,
  country,
  fallbackVersion,
  isUnasked,
  onProgress,
}: {
  manifest: MapPackManifest;
  artifacts: readonly RoutingGraphArtifact[];
  country: string;
  fallbackVersion: string;
  isUnasked?: boolean;
  onProgress?: (progress: MapDownloadProgress) => void;
}): Promise<{ localPath: string; bytes: number }> {
  const [artifact, ...others] = artifacts;
  if (!artifact) throw new Error('routing_graph_unavailable');
  if (others.length > 0) throw new Error('native_multi_region_routing_graph_set_unavailable');
  await files.makeDirectory(downloadFolder(country));
  const { targetPath, tmpPath } = getRoutingGraphPathParts(country, artifact, fallbackVersion);
  const fetched = await downloadVerifiedMapArtifact({
    target: targetPath,
    partial: tmpPath,
    manifest,
    artifact,
    isUnasked,
    onProgress,
  });
  const size = artifact.size_bytes ?? 0;
  onProgress?.({ totalBytesWritten: size, totalBytesExpectedToWrite: size });
  await activateRoutingGraph(country, { localPath: targetPath, version: fallbackVersion });
  return fetched;
}
