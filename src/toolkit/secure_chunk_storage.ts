import type { SecureStore } from '../platform/secure_store.types';
import { createTurns } from './turns';

const PART_BYTES = 1800;
const MAX_PARTS = 2048;
const MARKER = 'ORVA_SECURE_CHUNKS_V1';
const INCOMPLETE = 'SECURE_RECORD_INCOMPLETE';
const INVALID = 'SECURE_RECORD_MANIFEST_INVALID';

type Manifest = { generation: string; parts: number };

export type SecureChunkWrite = {
  kind: 'BUYER_PUBLIC_LAST_KNOWN' | 'ORIGINAL_PENDING_INTENT' | 'KELVO_PROTECTED_RECORD';
  utf8Bytes: number;
  parts: number;
};

/**
 * Keeps values of any length in a store of short ones. A long value lies in parts under keys of their own; it replaces
 * the earlier value at the moment its manifest is written, so a write that breaks off leaves the earlier one whole.
 */
export function secureChunkStorage(
  store: SecureStore,
  newGeneration: () => string,
  /** Told of every value that has to be split, before anything is written. */
  observeWrite?: (write: SecureChunkWrite) => void,
): SecureStore {
  // By record: a short one that a press waits for must not stand behind the parts of a long one.
  const inTurn = createTurns();

  const deleteIfPossible = (key: string) => store.deleteItem(key).catch(() => undefined);

  async function deleteParts(key: string, manifest: Manifest): Promise<void> {
    for (let index = 0; index < manifest.parts; index += 1) await deleteIfPossible(partKey(key, manifest, index));
  }

  async function read(key: string): Promise<string | null> {
    const stored = await store.getItem(key);
    const manifest = readManifest(stored);
    if (!manifest) return stored;
    const parts: string[] = [];
    for (let index = 0; index < manifest.parts; index += 1) {
      const part = await store.getItem(partKey(key, manifest, index));
      if (part === null || utf8Bytes(part) > PART_BYTES) throw new Error(INCOMPLETE);
      parts.push(part);
    }
    return parts.join('');
  }

  async function write(key: string, value: string): Promise<void> {
    const replaced = partsNamedBy(await store.getItem(key));
    const parts = splitByBytes(value);
    if (parts.length > MAX_PARTS) throw new Error('SECURE_RECORD_SIZE_LIMIT');
    if (parts.length <= 1) await store.setItem(key, value);
    else await writeParts(key, parts);
    if (replaced) await deleteParts(key, replaced);
  }

  async function writeParts(key: string, parts: string[]): Promise<void> {
    const manifest = { generation: newGeneration(), parts: parts.length };
    const manifestText = JSON.stringify({ orvaSecureChunks: MARKER, ...manifest });
    observeWrite?.({ kind: kindOf(key), utf8Bytes: utf8Bytes(parts.join('')), parts: parts.length });
    readManifest(manifestText);
    let written = 0;
    try {
      for (const part of parts) {
        await store.setItem(partKey(key, manifest, written), part);
        written += 1;
      }
      await store.setItem(key, manifestText);
    } catch (failure) {
      await deleteParts(key, { ...manifest, parts: written });
      throw failure;
    }
  }

  async function remove(key: string): Promise<void> {
    const manifest = partsNamedBy(await store.getItem(key));
    await store.deleteItem(key).catch(async (failure) => {
      // On a full phone a deletion fails although it took effect.
      if ((await store.getItem(key)) !== null) throw failure;
    });
    if (manifest) await deleteParts(key, manifest);
  }

  return {
    getItem: (key) => inTurn(key, () => read(key)),
    setItem: (key, value) => inTurn(key, () => write(key, value)),
    deleteItem: (key) => inTurn(key, () => remove(key)),
  };
}

/** Null when there is no record; one that has lost a part reads as the empty text. A store that fails still rejects. */
export const readRecordText = (storage: SecureStore, key: string): Promise<string | null> =>
  storage.getItem(key).catch((failure) => {
    if (failure instanceof Error && [INCOMPLETE, INVALID].includes(failure.message)) return '';
    throw failure;
  });

function kindOf(key: string): SecureChunkWrite['kind'] {
  if (key.endsWith('_last_known_BUYER_PUBLIC')) return 'BUYER_PUBLIC_LAST_KNOWN';
  return key.endsWith('_pending') ? 'ORIGINAL_PENDING_INTENT' : 'KELVO_PROTECTED_RECORD';
}

const partKey = (key: string, { generation }: Manifest, index: number) => `${key}_secure_${generation}_${index}`;

/** Null for a plain value; a marked text that names no parts fails. */
function readManifest(stored: string | null): Manifest | null {
  if (!stored?.includes(MARKER)) return null;
  let fields: { orvaSecureChunks?: unknown; generation?: unknown; parts?: unknown } | null;
  try {
    fields = JSON.parse(stored);
  } catch {
    return null;
  }
  if (fields?.orvaSecureChunks !== MARKER) return null;
  const { generation, parts } = fields;
  const namesParts = typeof parts === 'number' && Number.isInteger(parts) && parts >= 1 && parts <= MAX_PARTS;
  if (typeof generation !== 'string' || !/^[A-Za-z0-9-]{1,80}$/.test(generation) || !namesParts) {
    throw new Error(INVALID);
  }
  return { generation, parts };
}

/** A damaged manifest names no parts, and must not keep its record from being replaced or deleted. */
function partsNamedBy(stored: string | null): Manifest | null {
  try {
    return readManifest(stored);
  } catch {
    return null;
  }
}

const encoder = new TextEncoder();

const utf8Bytes = (text: string): number => encoder.encode(text).length;

/** How much of a text fits into a part, in whole characters. Steps through bytes only where a character needs several. */
function fittingLength(text: string): number {
  const bytes = encoder.encode(text);
  if (bytes.length <= PART_BYTES) return text.length;
  const continues = (index: number) => ((bytes[index] ?? 0) & 0xc0) === 0x80;
  let end = PART_BYTES;
  while (continues(end)) end -= 1;
  let length = 0;
  for (let index = 0; index < end; index += 1) {
    // Four bytes are two places of a JavaScript text.
    if (!continues(index)) length += (bytes[index] ?? 0) >= 0xf0 ? 2 : 1;
  }
  return length;
}

function splitByBytes(text: string): string[] {
  const parts: string[] = [];
  for (let start = 0; start < text.length; ) {
    const end = start + fittingLength(text.slice(start, start + PART_BYTES));
    parts.push(text.slice(start, end));
    start = end;
  }
  return parts;
}
