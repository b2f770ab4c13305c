import { files } from '../files';
import { GRAPH_ENTRIES, GRAPH_FORMAT, type GraphDescription } from './graph_format';
import { runInSlices, type Steps } from './steps';
import { openStreetGraph, type Street, type StreetGraph } from './street_graph';

type Entry = { position: number; length: number };

const TAR_BLOCK = 512;
const READ_BYTES = 1024 * 1024;
const LINE_FEED = 10;
const LINES_BETWEEN_PAUSES = 200;

/** Reads a country's streets out of a tar file; rejects with "routing_graph_invalid" when anything in it is amiss. */
export async function openGraphArchive(path: string): Promise<{ description: GraphDescription; graph: StreetGraph }> {
  const entries = await listEntries(path);
  const find = (name: string) => {
    const entry = entries.get(name);
    if (!entry) throw new Error('routing_graph_invalid');
    return entry;
  };
  const read = (name: string) => readEntry(path, find(name));
  const description = readDescription(await read(GRAPH_ENTRIES.description));
  const points = new Int32Array((await read(GRAPH_ENTRIES.points)).buffer);
  const pieces = new Uint32Array((await read(GRAPH_ENTRIES.pieces)).buffer);
  const streets = await readStreets(path, find(GRAPH_ENTRIES.streets));
  return { description, graph: await runInSlices(openStreetGraph({ points, pieces, streets })) };
}

async function listEntries(path: string): Promise<Map<string, Entry>> {
  const { size } = await files.info(path);
  const entries = new Map<string, Entry>();
  for (let position = 0; position + TAR_BLOCK <= size; ) {
    const header = await files.readBytes(path, { position, length: TAR_BLOCK });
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

async function readEntry(path: string, { position, length }: Entry): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = new Uint8Array(length);
  for (let done = 0; done < length; done += READ_BYTES) {
    const wanted = Math.min(READ_BYTES, length - done);
    bytes.set(await files.readBytes(path, { position: position + done, length: wanted }), done);
  }
  return bytes;
}

function readDescription(bytes: Uint8Array): GraphDescription {
  const { format, countryCode, version } = parse(new TextDecoder().decode(bytes)) as Partial<GraphDescription>;
  const isRead = format === GRAPH_FORMAT && /^[A-Z]{2}$/.test(countryCode ?? '') && typeof version === 'string';
  if (!isRead) throw new Error('routing_graph_invalid');
  return { format, countryCode: countryCode as string, version };
}

/** Takes whole lines from each read: a country's streets are too many for one text. */
async function readStreets(path: string, { position, length }: Entry): Promise<Street[]> {
  const streets: Street[] = [];
  for (let done = 0; done < length; ) {
    const bytes = await files.readBytes(path, {
      position: position + done,
      length: Math.min(READ_BYTES, length - done),
    });
    const end = done + bytes.length === length ? bytes.length : bytes.lastIndexOf(LINE_FEED) + 1;
    if (end === 0) throw new Error('routing_graph_invalid');
    await runInSlices(parseLines(new TextDecoder().decode(bytes.subarray(0, end)), streets));
    done += end;
  }
  return streets;
}

function* parseLines(text: string, streets: Street[]): Steps<void> {
  for (let start = 0; start < text.length; ) {
    const found = text.indexOf('\n', start);
    const end = found < 0 ? text.length : found;
    const street = parse(text.slice(start, end)) as Street;
    if (typeof street.name !== 'string' || typeof street.kind !== 'string') throw new Error('routing_graph_invalid');
    streets.push(street);
    start = end + 1;
    if (streets.length % LINES_BETWEEN_PAUSES === 0) yield;
  }
}

function parse(text: string): object {
  try {
    const value: unknown = JSON.parse(text);
    if (typeof value === 'object' && value !== null) return value;
  } catch {}
  throw new Error('routing_graph_invalid');
}
