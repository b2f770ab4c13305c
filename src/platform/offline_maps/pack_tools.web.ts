import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, concatBytes } from '@noble/hashes/utils.js';
import { Unzip, UnzipInflate } from 'fflate';

import { files } from '../files.web';
import type { PackTools } from './pack_tools.types';
import { tileServerOrigin } from './served_files.web';

/** Small enough that the screen keeps moving between two of them. */
const pieceBytes = 256 * 1024;

export const sha256File: PackTools['sha256File'] = async (path) => {
  const digest = sha256.create();
  const { exists, size } = await files.info(path);
  if (!exists) throw new Error(`file_missing: ${path}`);
  for (let position = 0; position < size; position += pieceBytes) {
    digest.update(await files.readBytes(path, { position, length: pieceBytes }));
  }
  return bytesToHex(digest.digest());
};

function assertInside(name: string): void {
  if (/^\/|\\|(^|\/)\.\.?(\/|$)/.test(name)) throw new Error(`archive_entry_outside: ${name}`);
}

/** A file of the archive: what has been inflated and not yet written, and how much of it lies on the disk. */
type Entry = { name: string; parts: Uint8Array[]; written: number; isWhole: boolean };

async function writeParts(path: string, entry: Entry): Promise<void> {
  const bytes = concatBytes(...entry.parts.splice(0));
  await (entry.written === 0 ? files.writeBytes(path, bytes) : files.writeBytesAt(path, entry.written, bytes));
  entry.written += bytes.length;
}

/** Writes what each piece of the archive holds before it reads the next, so that no archive or entry is too large. */
export const unpackZip: PackTools['unpackZip'] = async (archivePath, folder) => {
  const root = `${folder.replace(/\/+$/, '')}/`;
  const { size } = await files.info(archivePath);
  const folders = new Set<string>();
  let open: Entry[] = [];
  const archive = new Unzip((file) => {
    assertInside(file.name);
    const entry: Entry = { name: file.name, parts: [], written: 0, isWhole: false };
    open.push(entry);
    file.ondata = (failure, part, isLast) => {
      if (failure) throw failure;
      entry.parts.push(part);
      entry.isWhole = isLast;
    };
    file.start();
  });
  archive.register(UnzipInflate);
  for (let position = 0; position < size; position += pieceBytes) {
    const piece = await files.readBytes(archivePath, { position, length: pieceBytes });
    archive.push(piece, position + piece.length >= size);
    for (const { name } of open) {
      const parent = root + name.slice(0, name.lastIndexOf('/') + 1);
      if (!folders.has(parent)) await files.makeDirectory(parent);
      folders.add(parent);
    }
    // One after another, thousands of small tiles would each wait for the disk.
    await Promise.all(open.map((entry) => entry.name.endsWith('/') || writeParts(root + entry.name, entry)));
    open = open.filter((entry) => !entry.isWhole);
  }
  if (folders.size === 0 || open.length > 0) throw new Error('archive_incomplete');
};

export const openTileServer: PackTools['openTileServer'] = async () => tileServerOrigin;
