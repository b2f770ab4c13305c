// What the phone's file packages offer, over a folder of this machine.
import { createHash } from 'node:crypto';
import * as fs from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { unzipSync } from 'fflate';

const root = fs.mkdtempSync(join(tmpdir(), 'vesk-phone-'));
for (const name of ['files', 'cache']) fs.mkdirSync(join(root, name));
const clear = () => fs.rmSync(root, { recursive: true, force: true });
if (typeof afterAll === 'function') afterAll(clear);
else process.once('exit', clear);

const pathOf = (uri: string) => decodeURIComponent(uri.replace(/^file:\/\//, ''));
const statOf = (uri: string) => fs.statSync(pathOf(uri), { throwIfNoEntry: false });

export const FileMode = { ReadOnly: 'r', ReadWrite: 'rw' };

export const Paths = {
  document: { uri: `file://${root}/files/` },
  cache: { uri: `file://${root}/cache/` },
  availableDiskSpace: 2 ** 33,
  info: (uri: string) => ({ exists: statOf(uri) !== undefined, isDirectory: statOf(uri)?.isDirectory() ?? null }),
};

export class File {
  constructor(readonly uri: string) {}
  get exists() {
    return statOf(this.uri)?.isFile() ?? false;
  }
  get size() {
    return statOf(this.uri)?.size ?? 0;
  }
  get lastModified() {
    return statOf(this.uri)?.mtimeMs ?? null;
  }
  text = async () => fs.readFileSync(pathOf(this.uri), 'utf8');
  bytes = async () => new Uint8Array(fs.readFileSync(pathOf(this.uri)));
  write = (content: string | Uint8Array) => fs.writeFileSync(pathOf(this.uri), content);
  copy = async (target: File) => fs.copyFileSync(pathOf(this.uri), pathOf(target.uri));
  open(mode: string) {
    const file = fs.openSync(pathOf(this.uri), mode === FileMode.ReadWrite ? 'r+' : mode);
    return {
      offset: 0,
      readBytes(length: number) {
        const bytes = new Uint8Array(length);
        return bytes.subarray(0, fs.readSync(file, bytes, 0, length, this.offset));
      },
      writeBytes(bytes: Uint8Array) {
        fs.writeSync(file, bytes, 0, bytes.length, this.offset);
      },
      close: () => fs.closeSync(file),
    };
  }
}

export class Directory {
  constructor(readonly uri: string) {}
  get exists() {
    return statOf(this.uri)?.isDirectory() ?? false;
  }
  create = () => fs.mkdirSync(pathOf(this.uri), { recursive: true });
}

export const moveAsync = async ({ from, to }: { from: string; to: string }) => fs.renameSync(pathOf(from), pathOf(to));
export const deleteAsync = async (uri: string) => fs.rmSync(pathOf(uri), { recursive: true, force: true });

export const readDirectoryAsync = async (uri: string) => fs.readdirSync(pathOf(uri));

export const createDownloadResumable = (url: string, to: string, { headers }: RequestInit) => ({
  async downloadAsync() {
    const reply = await fetch(url, { headers });
    fs.writeFileSync(pathOf(to), new Uint8Array(await reply.arrayBuffer()));
    return { status: reply.status, headers: Object.fromEntries(reply.headers) };
  },
  cancelAsync: async () => {},
});

export const hash = async (path: string, name: string) => createHash(name).update(fs.readFileSync(path)).digest('hex');

export async function unzip(archive: string, folder: string): Promise<void> {
  for (const [name, bytes] of Object.entries(unzipSync(new Uint8Array(fs.readFileSync(archive))))) {
    if (name.endsWith('/')) continue;
    fs.mkdirSync(dirname(join(folder, name)), { recursive: true });
    fs.writeFileSync(join(folder, name), bytes);
  }
}
