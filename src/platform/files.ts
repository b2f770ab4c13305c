import { Directory, File, type FileHandle, FileMode, Paths } from 'expo-file-system';

import type { DownloadRequest, DownloadResult, FileInfo, Files } from './files.types';

// The current API removes an existing target before it renames, and its downloads tell neither status nor headers.
// The older half of the same package renames in one step and tells both.
const older = () => require('expo-file-system/legacy') as typeof import('expo-file-system/legacy');

/** Names are literal on this side of the platform, and escaped in what the system calls an address. */
const uriOf = (path: string) => encodeURI(path).replace(/[?#]/g, encodeURIComponent);
const fileAt = (path: string) => new File(uriOf(path));

const missing: FileInfo = { exists: false, isDirectory: false, size: 0, modifiedAtMs: 0 };

function parentOf(path: string): Directory {
  return new Directory(uriOf(path.replace(/\/+$/, '').replace(/[^/]+$/, '')));
}

/** A write would create the file, but says only "could not be created" when the folder isn't there. */
function assertParent(path: string): void {
  if (!parentOf(path).exists) throw new Error(`file_parent_missing: ${path}`);
}

function existingFile(path: string): File {
  const file = fileAt(path);
  if (!file.exists) throw new Error(`file_missing: ${path}`);
  return file;
}

function withHandle<Result>(file: File, mode: FileMode, use: (handle: FileHandle) => Result): Result {
  const handle = file.open(mode);
  try {
    return use(handle);
  } finally {
    handle.close();
  }
}

async function download({ url, to, headers, onProgress, signal }: DownloadRequest): Promise<DownloadResult> {
  // The phone's abort signal has neither `throwIfAborted` nor a reason.
  if (signal?.aborted) throw new Error('download_aborted');
  assertParent(to);
  // One name for one target, so that what a killed download left is written over.
  const partial = `${to}.part`;
  const task = older().createDownloadResumable(url, uriOf(partial), { headers }, (progress) =>
    onProgress?.(progress.totalBytesWritten, progress.totalBytesExpectedToWrite),
  );
  const cancel = () => void task.cancelAsync().catch(() => {});
  signal?.addEventListener('abort', cancel);
  try {
    const result = await task.downloadAsync();
    if (signal?.aborted || !result) throw new Error('download_aborted');
    const names = Object.entries(result.headers).map(([name, value]) => [name.toLowerCase(), value] as const);
    const bytes = fileAt(partial).size;
    await older().moveAsync({ from: uriOf(partial), to: uriOf(to) });
    return { status: result.status, headers: Object.fromEntries(names), bytes };
  } catch (failure) {
    await older()
      .deleteAsync(uriOf(partial), { idempotent: true })
      .catch(() => {});
    throw failure;
  } finally {
    signal?.removeEventListener('abort', cancel);
  }
}

export const files: Files = {
  documentDirectory: Paths.document.uri,
  cacheDirectory: Paths.cache.uri,

  async info(path) {
    const { exists, isDirectory } = Paths.info(uriOf(path));
    if (!exists) return missing;
    if (isDirectory) return { exists, isDirectory: true, size: 0, modifiedAtMs: 0 };
    const file = fileAt(path);
    return { exists, isDirectory: false, size: file.size, modifiedAtMs: file.lastModified ?? 0 };
  },
  readText: async (path) => existingFile(path).text(),
  async writeText(path, text) {
    assertParent(path);
    fileAt(path).write(text);
  },
  async readBytes(path, range) {
    const file = existingFile(path);
    if (!range) return file.bytes();
    return withHandle(file, FileMode.ReadOnly, (handle) => {
      handle.offset = range.position;
      return handle.readBytes(range.length);
    });
  },
  async writeBytes(path, bytes) {
    assertParent(path);
    fileAt(path).write(bytes);
  },
  async writeBytesAt(path, position, bytes) {
    const file = existingFile(path);
    if (position > file.size) throw new Error(`file_position_past_end: ${path}`);
    withHandle(file, FileMode.ReadWrite, (handle) => {
      handle.offset = position;
      handle.writeBytes(bytes);
    });
  },
  move: (from, to) => older().moveAsync({ from: uriOf(from), to: uriOf(to) }),
  async copy(from, to) {
    assertParent(to);
    await existingFile(from).copy(fileAt(to), { overwrite: true });
  },
  async remove(path) {
    // Each start removes a file that is seldom there: the older half isn't loaded for nothing.
    if (Paths.info(uriOf(path)).exists) await older().deleteAsync(uriOf(path), { idempotent: true });
  },
  async makeDirectory(path) {
    new Directory(uriOf(path)).create({ intermediates: true, idempotent: true });
  },
  async list(path) {
    if (!new Directory(uriOf(path)).exists) throw new Error(`folder_missing: ${path}`);
    // The current API makes an object of each entry on the app's own thread, and a country's map has thousands.
    return older().readDirectoryAsync(uriOf(path));
  },
  download,
  freeBytes: async () => Paths.availableDiskSpace,
};
