import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { simulatedPhone } from './browser_phone/phone.web';
import { files } from './files';

const folder = `${files.documentDirectory}trial/`;

beforeEach(async () => {
  await files.remove(folder);
  await files.makeDirectory(folder);
});

test('text comes back exactly, over many pieces and with a byte order mark', async () => {
  const text = `\uFEFF{"name":"Тоҷикистон 🚕\r\n"}${'ў'.repeat(300_000)}`;
  await files.writeText(`${folder}a.json`, text);
  expect((await files.readText(`${folder}a.json`)) === text).toBe(true);
  await files.writeText(`${folder}a.json`, '');
  expect(await files.readText(`${folder}a.json`)).toBe('');
  expect(await files.info(`${folder}a.json`)).toMatchObject({ exists: true, isDirectory: false, size: 0 });
});

test('a move takes the place of the file that was there, and folders move with what they hold', async () => {
  await files.writeText(`${folder}old`, 'old');
  await files.writeText(`${folder}new.tmp`, 'new');
  await files.move(`${folder}new.tmp`, `${folder}old`);
  expect(await files.readText(`${folder}old`)).toBe('new');
  expect(await files.list(folder)).toEqual(['old']);

  await files.makeDirectory(`${folder}a/b`);
  await files.writeText(`${folder}a/b/c`, 'deep');
  await files.writeText(`${folder}a0`, 'beside');
  await files.move(`${folder}a/`, `${folder}z`);
  expect(await files.readText(`${folder}z/b/c`)).toBe('deep');
  expect((await files.list(folder)).sort()).toEqual(['a0', 'old', 'z']);
  await files.remove(`${folder}z/`);
  expect((await files.info(`${folder}z/b/c`)).exists).toBe(false);
});

test('what is missing rejects, and a failed write changes nothing', async () => {
  await files.writeText(`${folder}file`, 'kept');
  const failing = [
    files.readText(`${folder}none`),
    files.readBytes(`${folder}none`),
    files.writeText(`${folder}none/file`, 'x'),
    files.writeText(`${folder}file/below`, 'x'),
    files.move(`${folder}none`, `${folder}file`),
    files.move(`${folder}file`, `${folder}none/file`),
    files.list(`${folder}none`),
    files.download({ url: 'http://127.0.0.1:9/', to: `${folder}none/file` }),
    files.writeBytesAt(`${folder}file`, 5, new Uint8Array(1)),
    files.writeText('file:///data/user/0/files/../secrets', 'x'),
  ];
  const results = await Promise.allSettled(failing);
  expect(results.map((result) => result.status)).toEqual(failing.map(() => 'rejected'));
  expect(await files.readText(`${folder}file`)).toBe('kept');
  await files.remove(`${folder}none`);
});

test('ranges are read and written across the pieces of a large file', async () => {
  const whole = Uint8Array.from({ length: 700_001 }, (_, index) => (index * 31) % 251);
  const path = `${folder}large`;
  await files.writeBytes(path, whole);
  const same = (left: Uint8Array, right: Uint8Array) => Buffer.compare(left, right) === 0;
  for (const [position, length] of [
    [0, 1],
    [262_143, 2],
    [262_144, 262_144],
    [100, 600_000],
    [700_000, 50],
    [800_000, 5],
  ] as const) {
    const range = await files.readBytes(path, { position, length });
    expect(same(range, whole.slice(position, position + length))).toBe(true);
  }

  const patch = new Uint8Array(300_000).fill(255);
  await files.writeBytesAt(path, 250_000, patch);
  whole.set(patch, 250_000);
  await files.writeBytesAt(path, 700_001, patch);
  const expected = new Uint8Array(1_000_001);
  expected.set(whole);
  expected.set(patch, 700_001);
  expect(same(await files.readBytes(path), expected)).toBe(true);
  expect((await files.info(path)).size).toBe(1_000_001);
});

describe('downloads', () => {
  const body = Buffer.alloc(600_000, 'vesk');
  const server = createServer((request, response) => {
    const range = /bytes=(\d+)-(\d+)/.exec(request.headers.range ?? '');
    if (request.url === '/stuck') {
      response.writeHead(200, { 'content-length': body.length });
      response.write(body.subarray(0, 300_000));
    } else if (range) {
      response.writeHead(206, { 'content-range': `bytes ${range[1]}-${range[2]}/${body.length}`, etag: '"one"' });
      response.end(body.subarray(Number(range[1]), Number(range[2]) + 1));
    } else if (request.url === '/whole') {
      response.writeHead(200, { 'content-length': body.length });
      response.end(body);
    } else {
      response.writeHead(404);
      response.end('gone');
    }
  });
  let origin = '';
  beforeAll(async () => {
    await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
    origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  afterAll(() => {
    server.closeAllConnections();
    server.close();
  });

  test('a whole file, a range and an error page are kept as they came', async () => {
    const to = `${folder}got`;
    const progress: [number, number][] = [];
    const whole = await files.download({
      url: `${origin}/whole`,
      to,
      onProgress: (written, expected) => progress.push([written, expected]),
    });
    expect(whole).toMatchObject({ status: 200, bytes: body.length });
    expect(progress.at(-1)).toEqual([body.length, body.length]);
    expect(Buffer.compare(await files.readBytes(to), body)).toBe(0);

    const part = await files.download({ url: `${origin}/whole`, to, headers: { Range: 'bytes=2-5' } });
    expect(part).toMatchObject({
      status: 206,
      bytes: 4,
      headers: { 'content-range': 'bytes 2-5/600000', etag: '"one"' },
    });
    expect(await files.readText(to)).toBe('skve');

    expect(await files.download({ url: `${origin}/none`, to })).toMatchObject({ status: 404, bytes: 4 });
  });

  test.each(['abort', 'lost connection'])(
    '%s in the middle leaves the earlier file and nothing else',
    async (cause) => {
      const to = `${folder}kept`;
      await files.writeText(to, 'earlier');
      const abort = new AbortController();
      const download = files.download({
        url: `${origin}/stuck`,
        to,
        signal: abort.signal,
        onProgress: (written) => {
          if (written < 300_000) return;
          if (cause === 'abort') abort.abort();
          else simulatedPhone.network.off();
        },
      });
      await expect(download).rejects.toBeTruthy();
      simulatedPhone.network.on();
      expect(await files.readText(to)).toBe('earlier');
      expect(await files.list(folder)).toEqual(['kept']);
    },
  );
});
