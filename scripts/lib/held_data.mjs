/** Where the browser's map library keeps its cached tiles and the tile requests that it gave up. The phone's map is native. */
const MAP_LIBRARY_FIELDS = ['_outOfViewCache', 'resolveRejects'];

/** Megabytes of a heap snapshot that are the app's data: not the map library's, and not what the browser compiled. */
export function heldDataMb({ snapshot: { meta }, nodes, edges, strings }) {
  const width = meta.node_fields.length;
  const [size, edgeCount] = ['self_size', 'edge_count'].map((name) => meta.node_fields.indexOf(name));
  const firstEdge = new Map();
  for (let node = 0, edge = 0; node < nodes.length; node += width) {
    firstEdge.set(node, edge);
    edge += nodes[node + edgeCount] * 3;
  }
  const reached = new Set([0]);
  let bytes = 0;
  for (const node of reached) {
    if (!['code', 'native'].includes(meta.node_types[0][nodes[node]])) bytes += nodes[node + size];
    for (let count = 0, edge = firstEdge.get(node); count < nodes[node + edgeCount]; count += 1, edge += 3) {
      const kind = meta.edge_types[0][edges[edge]];
      const isLibrarys = kind === 'property' && MAP_LIBRARY_FIELDS.includes(strings[edges[edge + 1]]);
      if (kind !== 'weak' && !isLibrarys) reached.add(edges[edge + 2]);
    }
  }
  return bytes / 2 ** 20;
}
