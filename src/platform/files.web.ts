import type { IDBPTransaction } from 'idb';
import { type DiskEntry, openDisk, type PhoneDisk } from './browser_phone/disk.web';
import { simulatedPhone } from './browser_phone/phone.web';
import type { DownloadRequest, DownloadResult, Files } from './files.types';

const documentDirectory = 'file:///data/user/0/files/';
const cacheDirectory = 'file:///data/user/0/cache/';
const pieceBytes = 256 * 1024;

type Change = IDBPTransaction<PhoneDisk, ['entries', 'chunks'], 'readwrite'>;

/** The key of a path: without the slash at the end, and only inside the app's own two directories. */
function keyOf(path: string): string {
  const key = path.replace(/\/+$/, '');
  const inside = [documentDirectory, cacheDirectory].some((root) => `${key}/`.startsWith(root));
  if (!inside || /\/(\.{0,2})\//.test(key.slice('file://'.length))) throw new Error(`file_not_permitted: ${path}`);
  return key;
}

const parentOf = (key: string) => key.slice(0, key.lastIndexOf('/'));
const isRoot = (key: string) => `${key}/` === documentDirectory || `${key}/` === cacheDirectory;
const below = (key: string) => IDBKeyRange.bound(`${key}/`, `${key}0`, false, true);
const piecesOf = (content: string, first = 0, last = Number.MAX_SAFE_INTEGER) =>
  IDBKeyRange.bound([content, first], [content, last]);
const newContent = () => `${Date.now().toString(36)}.${Math.random().toString(36).slice(2)}`;

/** Runs one transaction; a failure undoes all of it. */
async function change<Result>(work: (transaction: Change) => Promise<Result>): Promise<Result> {
  const transaction = (await openDisk()).transaction(['entries', 'chunks'], 'readwrite');
  try {
    const result = await work(transaction);
    await transaction.done;
    return result;
  } catch (failure) {
    transaction.done.catch(() => {});
    try {
      transaction.abort();
    } catch {
      // It ended by itself.
    }
    throw failure;
  }
}

async function findFile(path: string, key: string, find: (key: string) => Promise<DiskEntry | undefined>) {
  const entry = await find(key);
  if (!entry) throw new Error(`file_missing: ${path}`);
  if (entry.content === null) throw new Error(`file_is_folder: ${path}`);
  return { ...entry, content: entry.content };
}

async function assertParent(transaction: Change, key: string): Promise<void> {
  const parent = parentOf(key);
  if (isRoot(parent)) return;
  const entry = await transaction.objectStore('entries').get(parent);
  if (!entry?.isDirectory) throw new Error(`file_parent_missing: ${key}`);
}

/** Gives `key` this content, in place of the file that was there. */
async function place(transaction: Change, key: string, content: string, size: number): Promise<void> {
  await assertParent(transaction, key);
  const entries = transaction.objectStore('entries');
  const earlier = await entries.get(key);
  if (earlier?.isDirectory || isRoot(key)) throw new Error(`file_is_folder: ${key}`);
  if (earlier?.content) await transaction.objectStore('chunks').delete(piecesOf(earlier.content));
  await entries.put({ path: key, parent: parentOf(key), isDirectory: false, content, size, modifiedAtMs: Date.now() });
}

async function putPieces(transaction: Change, content: string, bytes: Uint8Array, firstPiece = 0): Promise<void> {
  const chunks = transaction.objectStore('chunks');
  for (let start = 0; start < bytes.length; start += pieceBytes) {
    await chunks.put(bytes.slice(start, start + pieceBytes), [content, firstPiece + start / pieceBytes]);
  }
}

async function writeBytes(path: string, bytes: Uint8Array): Promise<void> {
  const key = keyOf(path);
  const content = newContent();
  await change(async (transaction) => {
    await place(transaction, key, content, bytes.length);
    await putPieces(transaction, content, bytes);
  });
}

async function readBytes(path: string, range?: { position: number; length: number }): Promise<Uint8Array> {
  const transaction = (await openDisk()).transaction(['entries', 'chunks']);
  const entry = await findFile(path, keyOf(path), (key) => transaction.objectStore('entries').get(key));
  const start = Math.min(range?.position ?? 0, entry.size);
  const end = Math.min(start + (range?.length ?? entry.size), entry.size);
  const result = new Uint8Array(end - start);
  if (result.length === 0) return result;
  const firstPiece = Math.floor(start / pieceBytes);
  const pieces = await transaction
    .objectStore('chunks')
    .getAll(piecesOf(entry.content, firstPiece, Math.floor((end - 1) / pieceBytes)));
  pieces.forEach((piece, index) => {
    const pieceStart = (firstPiece + index) * pieceBytes;
    const from = Math.max(start - pieceStart, 0);
    result.set(piece.subarray(from, Math.min(end - pieceStart, piece.length)), pieceStart + from - start);
  });
  return result;
}

async function writeBytesAt(path: string, position: number, bytes: Uint8Array): Promise<void> {
  const key = keyOf(path);
  await change(async (transaction) => {
    const entries = transaction.objectStore('entries');
    const entry = await findFile(path, key, (wanted) => entries.get(wanted));
    if (position > entry.size) throw new Error(`file_position_past_end: ${path}`);
    if (bytes.length === 0) return;
    const firstPiece = Math.floor(position / pieceBytes);
    const end = position + bytes.length;
    const size = Math.max(entry.size, end);
    const lastPiece = Math.floor((end - 1) / pieceBytes);
    const touched = new Uint8Array(Math.min((lastPiece + 1) * pieceBytes, size) - firstPiece * pieceBytes);
    const chunks = transaction.objectStore('chunks');
    for (const edge of new Set([firstPiece, lastPiece])) {
      const piece = await chunks.get([entry.content, edge]);
      if (piece) touched.set(piece, (edge - firstPiece) * pieceBytes);
    }
    touched.set(bytes, position - firstPiece * pieceBytes);
    await putPieces(transaction, entry.content, touched, firstPiece);
    await entries.put({ ...entry, size, modifiedAtMs: Date.now() });
  });
}

async function removeAll(transaction: Change, key: string): Promise<void> {
  const entries = transaction.objectStore('entries');
  const going = [await entries.get(key), ...(await entries.getAll(below(key)))];
  for (const entry of going) {
    if (!entry) continue;
    if (entry.content) await transaction.objectStore('chunks').delete(piecesOf(entry.content));
    await entries.delete(entry.path);
  }
}

async function move(from: string, to: string): Promise<void> {
  const [source, target] = [keyOf(from), keyOf(to)];
  if (source === target) return;
  await change(async (transaction) => {
    const entries = transaction.objectStore('entries');
    const entry = await entries.get(source);
    if (!entry) throw new Error(`file_missing: ${from}`);
    await assertParent(transaction, target);
    const replaced = await entries.get(target);
    const holdsFiles = (await entries.count(below(target))) > 0;
    if (holdsFiles || (replaced && replaced.isDirectory !== entry.isDirectory) || target.startsWith(`${source}/`)) {
      throw new Error(`file_cannot_move: ${from} to ${to}`);
    }
    await removeAll(transaction, target);
    for (const moved of [entry, ...(await entries.getAll(below(source)))]) {
      const path = target + moved.path.slice(source.length);
      await entries.delete(moved.path);
      await entries.put({ ...moved, path, parent: parentOf(path) });
    }
  });
}

async function makeDirectory(path: string): Promise<void> {
  const key = keyOf(path);
  await change(async (transaction) => {
    const entries = transaction.objectStore('entries');
    for (let folder = key; !isRoot(folder); folder = parentOf(folder)) {
      const there = await entries.get(folder);
      if (there?.isDirectory) return;
      if (there) throw new Error(`folder_is_file: ${folder}`);
      const parent = parentOf(folder);
      await entries.put({ path: folder, parent, isDirectory: true, content: null, size: 0, modifiedAtMs: Date.now() });
    }
  });
}

/** Collects a body in whole pieces, each written as soon as it is full. */
async function keepBody(response: Response, content: string, onBytes: (written: number) => void): Promise<number> {
  const reader = response.body?.getReader();
  let piece = new Uint8Array(pieceBytes);
  let [filled, number, written] = [0, 0, 0];
  const flush = async () => {
    await (await openDisk()).put('chunks', piece.slice(0, filled), [content, number]);
    [filled, number, piece] = [0, number + 1, new Uint8Array(pieceBytes)];
  };
  for (;;) {
    const { done, value } = (await reader?.read()) ?? { done: true, value: undefined };
    if (done) break;
    for (let taken = 0; taken < value.length; ) {
      const part = value.subarray(taken, taken + pieceBytes - filled);
      piece.set(part, filled);
      filled += part.length;
      taken += part.length;
      if (filled === pieceBytes) await flush();
    }
    written += value.length;
    onBytes(written);
  }
  if (filled > 0) await flush();
  return written;
}

async function download({ url, to, headers, onProgress, signal }: DownloadRequest): Promise<DownloadResult> {
  const key = keyOf(to);
  await change((transaction) => assertParent(transaction, key));
  const content = newContent();
  try {
    const response = await simulatedPhone.network.fetch(url, { headers, signal, cache: 'no-store' });
    const length = response.headers.get('content-length');
    const expected = length !== null && !response.headers.has('content-encoding') ? Number(length) : -1;
    const bytes = await keepBody(response, content, (written) => onProgress?.(written, expected));
    signal?.throwIfAborted();
    await change((transaction) => place(transaction, key, content, bytes));
    return { status: response.status, headers: Object.fromEntries(response.headers), bytes };
  } catch (failure) {
    await (await openDisk()).delete('chunks', piecesOf(content));
    throw failure;
  }
}

export const files: Files = {
  documentDirectory,
  cacheDirectory,

  async info(path) {
    const key = keyOf(path);
    if (isRoot(key)) return { exists: true, isDirectory: true, size: 0, modifiedAtMs: 0 };
    const entry = await (await openDisk()).get('entries', key);
    if (!entry) return { exists: false, isDirectory: false, size: 0, modifiedAtMs: 0 };
    return { exists: true, isDirectory: entry.isDirectory, size: entry.size, modifiedAtMs: entry.modifiedAtMs };
  },
  readText: async (path) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(await readBytes(path)),
  writeText: (path, text) => writeBytes(path, new TextEncoder().encode(text)),
  readBytes,
  writeBytes,
  writeBytesAt,
  move,
  copy: async (from, to) => writeBytes(to, await readBytes(from)),
  async remove(path) {
    const key = keyOf(path);
    await change((transaction) => removeAll(transaction, key));
  },
  makeDirectory,
  async list(path) {
    const key = keyOf(path);
    const disk = await openDisk();
    if (!isRoot(key) && !(await disk.get('entries', key))?.isDirectory) throw new Error(`folder_missing: ${path}`);
    const paths = await disk.getAllKeysFromIndex('entries', 'parent', key);
    return paths.map((entry) => entry.slice(key.length + 1));
  },
  download,
  async freeBytes() {
    const estimate = await globalThis.navigator?.storage?.estimate?.();
    return (estimate?.quota ?? 8e9) - (estimate?.usage ?? 0);
  },
};
