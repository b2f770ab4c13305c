import { createHash } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { answerAsBackEnd } from './back_end';

/** Answers a request for a file in a way of its own; false leaves it to the server. */
export type MapServerFault = (request: IncomingMessage, response: ServerResponse) => boolean;

/** A small map service where this test process expects its back end: catalogues, and files that it serves in ranges. */
export async function startMapServer() {
  const files = new Map<string, Buffer>();
  const catalogues = new Map<string, object>();
  const requests: string[] = [];
  const state = { fault: null as MapServerFault | null, catalogueStatus: 200, answersAfterMs: 0 };

  const server = createServer(async (request, response) => {
    if (state.answersAfterMs > 0) await sleep(state.answersAfterMs);
    const path = request.url ?? '';
    const file = files.get(path);
    const catalogue = catalogues.get(path);
    if (path === '/health') return void response.end('{}');
    if (catalogue) {
      return void response
        .writeHead(state.catalogueStatus, { 'content-type': 'application/json' })
        .end(JSON.stringify(catalogue));
    }
    if (!file) return void response.writeHead(404, { 'content-type': 'application/json' }).end('{}');
    requests.push(`${path.slice(path.lastIndexOf('/') + 1)} ${request.headers.range}`);
    if (state.fault?.(request, response)) return;
    const [, from, to] = /^bytes=(\d+)-(\d+)$/.exec(request.headers.range ?? '') ?? [];
    const body = file.subarray(Number(from), Number(to) + 1);
    response.writeHead(206, { 'content-range': `bytes ${from}-${to}/${file.length}`, 'content-length': body.length });
    response.end(body);
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  const origin = answerAsBackEnd(server);

  return {
    /** What was asked for, as "name bytes=first-last". */
    requests,
    state,
    /** Puts a file there and answers with what a catalogue says of it. */
    offer(name: string, bytes: Uint8Array) {
      const path = `/api/map-pack/files/${name}`;
      files.set(path, Buffer.from(bytes));
      const sha256 = createHash('sha256').update(bytes).digest('hex');
      return { available: true, download_url: origin + path, size_bytes: bytes.length, sha256 };
    },
    publish(country: string, catalogue: object) {
      const trusted = { available: true, source_status: 'production_trusted', source_provenance: 'The town survey' };
      catalogues.set(`/api/map-pack/countries/${country}/catalog`, { ...trusted, country_code: country, ...catalogue });
    },
    close() {
      server.closeAllConnections();
      return new Promise((closed) => server.close(closed));
    },
  };
}
