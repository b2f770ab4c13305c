import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';

export const isAppPage = (request: { method?: string; url?: string }): boolean =>
  request.method === 'GET' && !/^\/(api|ws|control|updates)(\/|$|\?)/.test(request.url ?? '');

const script = "globalThis.phoneEdition = 'marketplace'; document.documentElement.className = 'market'";

const opensApp = (request: IncomingMessage) => isAppPage(request) && request.headers.accept?.includes('text/html');

/**
 * A second door to the same service and the same build, at which the app runs as the marketplace's edition. Another
 * port is another origin, so the browser gives it a phone of its own.
 */
export async function openMarketplaceFront(service: Server, staticFolder: string, host: string, port: number) {
  const front = createServer(async (request, reply) => {
    const page = opensApp(request) && (await readFile(join(staticFolder, 'index.html'), 'utf8').catch(() => null));
    if (!page) return void service.emit('request', request, reply);
    reply.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
    reply.end(page.replace('</head>', `<script>${script}</script></head>`));
  });
  front.on('upgrade', (...upgrade) => service.emit('upgrade', ...upgrade));
  await new Promise<void>((listening, failed) => front.once('error', failed).listen(port, host, listening));
  return {
    url: `http://${host}:${(front.address() as AddressInfo).port}`,
    close(): void {
      front.close();
      front.closeAllConnections();
    },
  };
}
