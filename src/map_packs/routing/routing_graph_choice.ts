import { type MapPackManifest, normalizeChunkIdList, type RoutingGraphArtifact } from '../map_pack_manifest';

const isEligible = (graph: RoutingGraphArtifact | undefined): graph is RoutingGraphArtifact =>
  graph?.available === true && Boolean(graph.download_url);

/** The graphs of single regions, each named after its region where it has no name of its own. */
export function getRegionalRoutingGraphArtifacts(manifest: MapPackManifest): RoutingGraphArtifact[] {
  const ofPacks = (manifest.regional_packs ?? []).flatMap(({ id, chunk_ids, order, routing_graph: graph }) =>
    graph
      ? {
          ...graph,
          id: graph.id || id,
          region: graph.region || id,
          chunk_ids: graph.chunk_ids.length > 0 ? graph.chunk_ids : chunk_ids,
          order: graph.order ?? order,
        }
      : [],
  );
  const graphs = new Map<string, RoutingGraphArtifact>();
  const sorted = [...ofPacks, ...(manifest.routing_graph?.regions ?? [])].sort(
    (a, b) => (a.order ?? 0) - (b.order ?? 0),
  );
  for (const graph of sorted) {
    const key = `${graph.version || 'latest'}:${graph.id || graph.region || graph.download_url}`;
    if (!graphs.has(key)) graphs.set(key, graph);
  }
  return [...graphs.values()];
}

/** The country's own graph, else those of the regions that the chunks belong to. */
export function pickRoutingGraphArtifacts(manifest: MapPackManifest, chunkIds?: readonly string[]) {
  const { routing_graph: own } = manifest;
  if (isEligible(own)) return [own];
  const graphs = getRegionalRoutingGraphArtifacts(manifest).filter(isEligible);
  const wanted = new Set(normalizeChunkIdList(chunkIds));
  const matching = graphs.filter((graph) =>
    wanted.size === 0 ? graph.required_for_bootstrap : graph.chunk_ids.some((id) => wanted.has(id)),
  );
  if (matching.length > 0) return matching;
  const fallback = graphs.find((graph) => graph.required_for_bootstrap) ?? graphs[0];
  return fallback ? [fallback] : [];
}
