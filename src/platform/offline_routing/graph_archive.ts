import { DESCRIPTION_ENTRY, GRAPH_FORMAT, GRAPH_TABLES, type GraphDescription, type GraphTables } from './graph_format';
import { createSlices } from './steps';
import { PIECE_FIELDS, type StreetGraph } from './street_graph';

export type ArchiveFile = { size: number; read(position: number, length: number): Promise<Uint8Array> };
type Entry = { position: number; length: number };

const TAR_BLOCK = 512;
const READ_BYTES = 1024 * 1024;

/** Reads a country's streets out of a tar file; rejects with "routing_graph_invalid" when its tables don't fit together. */
export async function openGraphArchive(
  file: ArchiveFile,
): Promise<{ description: GraphDescription; graph: StreetGraph }> {
  const entries = await listEntries(file);
  const slices = createSlices();
  async function read(name: string): Promise<ArrayBuffer> {
    const entry = entries.get(name);
    if (!entry) throw new Error('routing_graph_invalid');
    const bytes = new Uint8Array(entry.length);
    for (let done = 0; done < entry.length; done += READ_BYTES) {
      // The phone reads on the script's own thread, so waiting for a read gives the screen no turn.
      bytes.set(await file.read(entry.position + done, Math.min(READ_BYTES, entry.length - done)), done);
      if (slices.isDue()) await slices.pause();
    }
    return bytes.buffer;
  }

  const description = readDescription(await read(DESCRIPTION_ENTRY));
  const tables: Record<string, unknown> = {};
  for (const [name, Table] of Object.entries(GRAPH_TABLES)) {
    const bytes = await read(`${name}.bin`);
    if (name !== 'streetTexts' && bytes.byteLength % 4 !== 0) throw new Error('routing_graph_invalid');
    tables[name] = new Table(bytes);
  }
  const graph = { ...(tables as GraphTables), grid: description.grid };
  if (!fitsTogether(graph)) throw new Error('routing_graph_invalid');
  return { description, graph };
}

/** Only the sizes: that no byte has changed is proved by the digest of the download. */
function fitsTogether(graph: StreetGraph): boolean {
  const pointCount = graph.points.length / 2;
  const divides = (starts: Uint32Array, shares: number, table: { length: number }) =>
    starts.length === shares + 1 && starts[shares] === table.length;
  return (
    graph.lengthsM.length > 0 &&
    graph.lengthsM.length === graph.pieces.length / PIECE_FIELDS &&
    graph.carRegions.length === pointCount &&
    graph.walkRegions.length === pointCount &&
    divides(graph.pointStarts, pointCount, graph.pointPieces) &&
    divides(graph.cellStarts, graph.grid.columns * graph.grid.rows, graph.cellPieces) &&
    divides(graph.streetStarts, graph.streetFacts.length, graph.streetTexts)
  );
}

async function listEntries({ size, read }: ArchiveFile): Promise<Map<string, Entry>> {
  const entries = new Map<string, Entry>();
  for (let position = 0; position + TAR_BLOCK <= size; ) {
    const header = await read(position, TAR_BLOCK);
    // An empty block ends the archive.
    if (header.every((byte) => byte === 0)) return entries;
    const length = numberIn(header, 124, 12);
    const sum = header.reduce((total, byte, at) => total + (at >= 148 && at < 156 ? 32 : byte), 0);
    position += TAR_BLOCK;
    if (sum !== numberIn(header, 148, 8) || !(position + length <= size)) break;
    entries.set(textIn(header, 0, 100), { position, length });
    position += Math.ceil(length / TAR_BLOCK) * TAR_BLOCK;
  }
  throw new Error('routing_graph_invalid');
}

const textIn = (header: Uint8Array, start: number, length: number) =>
  String.fromCharCode(...header.subarray(start, start + length)).replace(/\0.*$/s, '');
const numberIn = (header: Uint8Array, start: number, length: number) =>
  Number.parseInt(textIn(header, start, length).trim(), 8);

function readDescription(bytes: ArrayBuffer): GraphDescription {
  try {
    const { format, countryCode, version, grid }: GraphDescription = JSON.parse(new TextDecoder().decode(bytes));
    const isFrame =
      [grid.west, grid.south, grid.columns, grid.rows, grid.cell].every(Number.isInteger) && grid.cell > 0;
    const isRead = format === GRAPH_FORMAT && /^[A-Z]{2}$/.test(countryCode) && typeof version === 'string';
    if (isRead && isFrame) return { format, countryCode, version, grid };
  } catch {}
  throw new Error('routing_graph_invalid');
}
