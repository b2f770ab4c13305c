import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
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

/** Reads the archive piece by piece and writes each file as soon as it is whole, so that no archive is too large. */
export const unpackZip: PackTools['unpackZip'] = async (archivePath, folder) => {
  const root = `${folder.replace(/\/+$/, '')}/`;
  const { size } = await files.info(archivePath);
  const whole: { name: string; parts: Uint8Array[] }[] = [];
  const folders = new Set<string>();
  let unfinished = 0;
  let written = 0;
  const archive = new Unzip((entry) => {
    assertInside(entry.name);
    unfinished += 1;
    const parts: Uint8Array[] = [];
    entry.ondata = (failure, part, isLast) => {
      if (failure) throw failure;
      parts.push(part);
      if (!isLast) return;
      unfinished -= 1;
      whole.push({ name: entry.name, parts });
    };
    entry.start();
  });
  archive.register(UnzipInflate);
  for (let position = 0; position < size; position += pieceBytes) {
    const piece = await files.readBytes(archivePath, { position, length: pieceBytes });
    archive.push(piece, position + piece.length >= size);
    const complete = whole.splice(0);
    for (const { name } of complete) {
      const parent = root + name.slice(0, name.lastIndexOf('/') + 1);
      if (!folders.has(parent)) await files.makeDirectory(parent);
      folders.add(parent);
    }
    // One after another, thousands of small tiles would each wait for the disk.
    await Promise.all(
      complete.map(async ({ name, parts }) => {
        if (name.endsWith('/')) return;
        await files.writeBytes(root + name, new Uint8Array(await new Blob(parts as BlobPart[]).arrayBuffer()));
      }),
    );
    written += complete.length;
  }
  if (written === 0 || unfinished > 0) throw new Error('archive_incomplete');
};

export const openTileServer: PackTools['openTileServer'] = async () => tileServerOrigin;
