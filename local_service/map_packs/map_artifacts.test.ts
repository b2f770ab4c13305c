/*
 * Runs the real service on a port of its own and checks over HTTP that catalogues, files and
 * ranges agree. One service is shared by all tests, and the last one renews its maps, so its
 * effects would reach tests added after it.
 */
import { type LocalService, startLocalService } from '../server';
import { sha256 } from '../sha256';

type Artifact = { download_url: string; size_bytes: number; sha256: string };
type Catalogue = Artifact & { version: string; chunks: Artifact[]; routing_graph: Artifact & { version: string } };

let service: LocalService;
beforeAll(async () => {
  // Port 0 lets the system choose a free one.
  service = await startLocalService({ port: 0 });
});
afterAll(() => service.close());

const catalogue = async (country: string): Promise<Catalogue> =>
  (await fetch(`${service.url}/api/map-pack/countries/${country}/catalog`)).json();
const ask = (url: string, range?: string) => fetch(url, { headers: range ? { range: `bytes=${range}` } : {} });

test('every country offers a map and a graph of one version, as large and with the digest that it says', async () => {
  for (const country of ['US', 'TJ', 'UZ', 'RU']) {
    const offer = await catalogue(country);
    expect(offer.routing_graph.version).toBe(offer.version);
    // A map in one piece has no chunks; the catalogue itself then carries the download fields.
    const maps = offer.chunks.length > 0 ? offer.chunks : [offer];
    for (const { download_url, size_bytes, sha256: digest } of [...maps, offer.routing_graph]) {
      const bytes = new Uint8Array(await (await ask(download_url)).arrayBuffer());
      expect([bytes.length, sha256(bytes)]).toEqual([size_bytes, digest]);
    }
  }
});

test('ranges hold what they name, unless a fault is wanted', async () => {
  const { download_url: url, size_bytes: size } = (await catalogue('TJ')).chunks[0] as Artifact;
  const whole = new Uint8Array(await (await ask(url)).arrayBuffer());
  // The end lies beyond the file and has to be cut back to its last byte, size - 1, which leaves
  // five bytes.
  const rest = await ask(url, `${size - 5}-${size + 100}`);
  expect([rest.status, rest.headers.get('content-range')]).toEqual([206, `bytes ${size - 5}-${size - 1}/${size}`]);
  expect(new Uint8Array(await rest.arrayBuffer())).toEqual(whole.subarray(size - 5));
  // Positions count from 0, so the byte at size is already past the end.
  expect((await ask(url, `${size}-${size}`)).status).toBe(416);

  // Each fault lasts for one request, so the next ask must be the one meant to suffer it. An
  // additional request in between would use it up.
  const fail = (kind: string) => service.world.operations.run('map_download_fault', { kind, times: 1 });
  fail('break_off');
  await expect(ask(url, '0-99999').then((reply) => reply.arrayBuffer())).rejects.toThrow();
  fail('wrong_range');
  expect((await ask(url, '0-9')).headers.get('content-range')).toBe(`bytes 1-10/${size}`);
  fail('whole_file');
  const unranged = await ask(url, '0-9');
  expect([unranged.status, (await unranged.arrayBuffer()).byteLength]).toEqual([200, size]);
  fail('too_long');
  expect((await (await ask(url, '0-9')).arrayBuffer()).byteLength).toBeGreaterThan(10);
  fail('other_bytes');
  expect(new Uint8Array(await (await ask(url, '0-9')).arrayBuffer())).not.toEqual(whole.subarray(0, 10));
  // The same request again gets the right bytes, which shows that the fault has passed.
  expect(new Uint8Array(await (await ask(url, '0-9')).arrayBuffer())).toEqual(whole.subarray(0, 10));
});

test('maps can change under their addresses or under a new version', async () => {
  const [first] = (await catalogue('TJ')).chunks as [Artifact];
  service.world.operations.run('renew_maps', { keepVersion: true });
  const [changed] = (await catalogue('TJ')).chunks as [Artifact];
  expect(changed.download_url).toBe(first.download_url);
  // Same address, other digest: the stamp has changed though the version hasn't.
  expect(changed.sha256).not.toBe(first.sha256);
  service.world.operations.run('renew_maps', { keepVersion: false });
  // The release has gone up, so the address with the old version is no longer answered.
  expect((await ask(first.download_url)).status).toBe(404);
});
