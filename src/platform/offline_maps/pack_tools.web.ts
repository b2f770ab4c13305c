import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { unzipSync } from 'fflate';

import { files } from '../files.web';
import type { PackTools } from './pack_tools.types';
import { tileServerOrigin } from './served_files.web';

const pieceBytes = 4 * 1024 * 1024;

export const sha256File: PackTools['sha256File'] = async (path) => {
  const digest = sha256.create();
  const { exists, size } = await files.info(path);
  if (!exists) throw new Error(`file_missing: ${path}`);
  for (let position = 0; position < size; position += pieceBytes) {
    digest.update(await files.readBytes(path, { position, length: pieceBytes }));
  }
  return bytesToHex(digest.digest());
};

export const unpackZip: PackTools['unpackZip'] = async (archivePath, folder) => {
  const entries = Object.entries(unzipSync(await files.readBytes(archivePath)));
  for (const [name] of entries) {
    if (/^\/|\\|(^|\/)\.\.?(\/|$)/.test(name)) throw new Error(`archive_entry_outside: ${name}`);
  }
  const made = new Set<string>();
  for (const [name, bytes] of entries) {
    const path = `${folder.replace(/\/+$/, '')}/${name}`;
    const parent = path.slice(0, path.lastIndexOf('/'));
    if (!made.has(parent)) await files.makeDirectory(parent);
    made.add(parent);
    if (!name.endsWith('/')) await files.writeBytes(path, bytes);
  }
};

export const openTileServer: PackTools['openTileServer'] = async () => tileServerOrigin;
