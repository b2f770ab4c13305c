import { createHash, randomBytes } from 'node:crypto';
import { clock } from '../../platform/clock';

import { files } from '../../platform/files';
import { fillDisk } from '../../test_kit/full_disk';
import { startMapServer } from '../../test_kit/map_server';
import { resetPhone } from '../../test_kit/phone';
import { MAP_DOWNLOAD_BLOCK_BYTES as BLOCK, downloadMapArtifactDurably } from './durable_download';

const folder = `${files.documentDirectory}map-packs/TJ/`;
const path = `${folder}.tmp_map.bin`;
const whole = randomBytes(2 * BLOCK + 1000);
const sha256 = createHash('sha256').update(whole).digest('hex');

let server: Awaited<ReturnType<typeof startMapServer>>;
let url = '';

beforeAll(async () => {
  server = await startMapServer();
});
afterAll(() => server.close());
beforeEach(async () => {
  await resetPhone();
  await files.makeDirectory(folder);
  url = server.offer('map.bin', whole).download_url;
  server.requests.length = 0;
  server.state.fault = null;
});

async function verify(): Promise<void> {
  const digest = createHash('sha256')
    .update(await files.readBytes(path))
    .digest('hex');
  if (digest !== sha256) throw new Error('map_artifact_sha256_mismatch');
}

const download = (onProgress?: (written: number) => void, change = {}) =>
  downloadMapArtifactDurably({
    url,
    path,
    size: whole.length,
    sha256,
    verify,
    onProgress: (progress) => onProgress?.(progress.totalBytesWritten),
    ...change,
  });

test('a download that breaks off goes on from its last whole block, in this process and after a restart', async () => {
  let answers = 0;
  server.state.fault = (_request, response) => {
    answers += 1;
    if (answers === 2) {
      response.writeHead(206, { 'content-range': `bytes ${BLOCK}-${2 * BLOCK - 1}/${whole.length}` });
      response.write(whole.subarray(BLOCK, BLOCK + 70_000), () => response.destroy());
      return true;
    }
    if (answers === 4) {
      response.writeHead(503).end('restarting');
      return true;
    }
    return false;
  };
  await expect(download()).rejects.toThrow('map_download_range_mismatch');
  expect((await files.info(path)).size).toBe(2 * BLOCK);
  expect((await files.list(folder)).sort()).toEqual(['.tmp_map.bin', '.tmp_map.bin.resume.json']);

  const written: number[] = [];
  await download((bytes) => written.push(bytes));
  expect(written[0]).toBe(2 * BLOCK);
  expect(written.at(-1)).toBe(whole.length);
  expect(server.requests).toEqual([
    `map.bin bytes=0-${BLOCK - 1}`,
    `map.bin bytes=${BLOCK}-${2 * BLOCK - 1}`,
    `map.bin bytes=${BLOCK}-${2 * BLOCK - 1}`,
    `map.bin bytes=${2 * BLOCK}-${whole.length - 1}`,
    `map.bin bytes=${2 * BLOCK}-${whole.length - 1}`,
  ]);
  expect(await files.list(folder)).toEqual(['.tmp_map.bin']);
});

test('tries on a full phone take nothing from what was fetched', async () => {
  server.state.fault = (request, response) => {
    if (request.headers.range?.startsWith('bytes=0-')) return false;
    response.writeHead(200).end();
    return true;
  };
  await expect(download()).rejects.toThrow();
  await fillDisk();
  for (let attempt = 0; attempt < 2; attempt += 1) await expect(download()).rejects.toThrow();
  expect((await files.info(path)).size).toBe(BLOCK);
});

test.each([
  ['names another range', 206, `bytes 1-${BLOCK}/${whole.length}`],
  ['names another size', 206, `bytes 0-${BLOCK - 1}/${whole.length + 1}`],
  ['sends the whole file for a part', 200, ''],
])('an answer that %s adds nothing to the file', async (_case, status, range) => {
  server.state.fault = (_request, response) => {
    response.writeHead(status, range ? { 'content-range': range } : {}).end(whole.subarray(0, BLOCK));
    return true;
  };
  await expect(download()).rejects.toThrow('map_download_range_mismatch');
  expect((await files.info(path)).size).toBe(0);
  expect(server.requests).toHaveLength(1);
});

test('a server that sends more than was asked for is cut off, and the block is asked for again', async () => {
  let isFirst = true;
  server.state.fault = (request, response) => {
    if (!isFirst) return false;
    isFirst = false;
    response.writeHead(206, { 'content-range': `bytes 0-${BLOCK - 1}/${whole.length}` });
    const flood = setInterval(() => response.write(whole.subarray(0, BLOCK)), 50);
    request.on('close', () => clearInterval(flood));
    response.on('close', () => clearInterval(flood));
    return true;
  };
  await download();
  expect(server.requests).toHaveLength(4);
}, 15_000);

test('a transfer that falls silent is given up after half a minute, and the block is asked for again', async () => {
  const { monotonic } = clock;
  const time = jest.spyOn(clock, 'monotonic');
  server.state.fault = () => {
    server.state.fault = null;
    time.mockImplementation(() => monotonic() + 30_000);
    return true;
  };
  await download();
  time.mockRestore();
  expect(server.requests).toHaveLength(4);
}, 15_000);

test('a file that changed on the server meanwhile is refused and then fetched from its start', async () => {
  server.state.fault = (request, response) => {
    if (request.headers.range?.startsWith('bytes=0-')) return false;
    response.writeHead(503).end();
    return true;
  };
  await expect(download()).rejects.toThrow();
  server.state.fault = null;
  server.offer('map.bin', randomBytes(whole.length));
  await expect(download()).rejects.toThrow('map_artifact_sha256_mismatch');
  expect(await files.list(folder)).toEqual([]);

  server.offer('map.bin', whole);
  await download();
  await verify();
});

test('another file for the same place discards what was begun; while one is fetched, another is refused', async () => {
  await files.writeText(path, 'the beginning of an older map');
  await files.writeText(`${path}.resume.json`, JSON.stringify(['https://maps.example/old', 99, sha256]));
  const first = download();
  const joined: number[] = [];
  const second = download((bytes) => joined.push(bytes));
  await expect(download(undefined, { size: 5 })).rejects.toThrow('map_download_identity_busy');
  await Promise.all([first, second]);
  expect(server.requests).toHaveLength(3);
  expect(joined.at(-1)).toBe(whole.length);
});
