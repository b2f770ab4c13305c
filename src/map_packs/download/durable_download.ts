import { clock } from '../../platform/clock';
import { files } from '../../platform/files';
import { offlineMaps } from '../../platform/offline_maps';
import { backOffMs, sleep } from '../../toolkit/back_off';
import type { MapDownloadProgress } from './download_progress';

export const MAP_DOWNLOAD_BLOCK_BYTES = 1024 * 1024;
const WATCH_EVERY_MS = 1000;
const LONGEST_SILENCE_MS = 30_000;
const LONGEST_ATTEMPT_MS = 90_000;
const ATTEMPTS = 4;

export type DurableDownload = {
  url: string;
  /** Holds the first part of the file until the download is whole. */
  path: string;
  size: number;
  sha256: string;
  /** Asked anew for every request. */
  headers?: () => Promise<Record<string, string>>;
  onProgress?: (progress: MapDownloadProgress) => void;
  /** Rejects when the whole file isn't the wanted one. */
  verify: () => Promise<void>;
};

type ProgressListener = NonNullable<DurableDownload['onProgress']>;
type Flight = { identity: string; listeners: Set<ProgressListener>; done: Promise<void> };

const flights = new Map<string, Flight>();

/**
 * Fetches one file in blocks, each checked before it is added. What was added stays when the download breaks off or
 * the app ends, and the next request for the same file goes on from there.
 */
export async function downloadMapArtifactDurably(request: DurableDownload): Promise<void> {
  const { url, path, size, sha256, onProgress } = request;
  if (!Number.isSafeInteger(size) || size <= 0 || !/^[0-9a-f]{64}$/i.test(sha256)) {
    throw new Error('map_download_identity_invalid');
  }
  const identity = JSON.stringify([url, size, sha256.toLowerCase()]);
  const running = flights.get(path);
  if (running) {
    if (running.identity !== identity) throw new Error('map_download_identity_busy');
    if (onProgress) running.listeners.add(onProgress);
    return running.done.finally(() => onProgress && running.listeners.delete(onProgress));
  }

  const listeners = new Set<ProgressListener>(onProgress ? [onProgress] : []);
  const report = (written: number) => {
    for (const listener of listeners) {
      try {
        listener({ totalBytesWritten: written, totalBytesExpectedToWrite: size });
      } catch {
        // A screen that fails at a report must not stop the download.
      }
    }
  };
  const done = fetchFile(request, identity, report).finally(() => {
    flights.delete(path);
    listeners.clear();
  });
  flights.set(path, { identity, listeners, done });
  return done;
}

const blockFile = (path: string) => `${path}.range`;
const sizeOf = async (path: string) => (await files.info(path)).size;
const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : '');

async function fetchFile(request: DurableDownload, identity: string, report: (written: number) => void): Promise<void> {
  const { path, size, verify } = request;
  const record = `${path}.resume.json`;
  try {
    const begun = await files.readText(record).catch(() => null);
    // Only when it has changed: a full phone empties the record that it has no room to write anew.
    if (begun !== identity) {
      if (begun !== null) await files.remove(path);
      await files.writeText(record, identity);
    }

    let committed = await sizeOf(path);
    if (committed > size) {
      await files.remove(path);
      committed = 0;
    }
    report(committed);
    while (committed < size) {
      committed = await fetchBlock(request, committed, report);
      report(committed);
    }

    try {
      await verify();
    } catch (failure) {
      if (/(sha256|size)_mismatch/.test(messageOf(failure))) {
        await files.remove(path);
        await files.remove(record);
      }
      throw failure;
    }
    await files.remove(record);
  } finally {
    await files.remove(blockFile(path)).catch(() => undefined);
  }
}

/** Adds the block at `start` and answers with the new size. */
async function fetchBlock(request: DurableDownload, start: number, report: (written: number) => void): Promise<number> {
  const { path, size } = request;
  const block = blockFile(path);
  const end = Math.min(size, start + MAP_DOWNLOAD_BLOCK_BYTES);
  for (let attempt = 1; ; attempt += 1) {
    await files.remove(block);
    const headers = { ...(await request.headers?.()) };
    try {
      await fetchRange(request, { start, end, headers, report });
      if ((await sizeOf(block)) !== end - start) throw new Error('map_download_range_size_mismatch');
      await offlineMaps.appendMapDownloadPart(path, block, start, end - start);
      if ((await sizeOf(path)) !== end) throw new Error('map_download_prefix_mismatch');
      return end;
    } catch (failure) {
      const isUntouched = (await sizeOf(path)) === start;
      const isRefused = messageOf(failure) === 'map_download_range_mismatch';
      if (!isUntouched || isRefused || attempt === ATTEMPTS) throw failure;
      await sleep(backOffMs(attempt - 1, 1000));
    }
  }
}

type Range = { start: number; end: number; headers: Record<string, string>; report: (written: number) => void };

async function fetchRange({ url, path, size }: DurableDownload, { start, end, headers, report }: Range): Promise<void> {
  const length = end - start;
  const abort = new AbortController();
  const startedAt = clock.monotonic();
  let grewAt = startedAt;
  let received = 0;
  const watchdog = setInterval(() => {
    const now = clock.monotonic();
    const isStuck = now - grewAt >= LONGEST_SILENCE_MS || now - startedAt >= LONGEST_ATTEMPT_MS;
    if (isStuck || received > length) abort.abort();
  }, WATCH_EVERY_MS);
  try {
    const answer = await files.download({
      url,
      to: blockFile(path),
      headers: { ...headers, Range: `bytes=${start}-${end - 1}`, 'Accept-Encoding': 'identity' },
      signal: abort.signal,
      onProgress(written) {
        if (written <= received) return;
        received = written;
        grewAt = clock.monotonic();
        report(start + Math.min(written, length));
      },
    });
    const isRange = answer.status === 206 && answer.headers['content-range'] === `bytes ${start}-${end - 1}/${size}`;
    const isWhole = answer.status === 200 && length === size;
    if (!isRange && !isWhole) throw new Error('map_download_range_mismatch');
  } catch (failure) {
    throw abort.signal.aborted ? new Error('map_download_interrupted') : failure;
  } finally {
    clearInterval(watchdog);
  }
}
