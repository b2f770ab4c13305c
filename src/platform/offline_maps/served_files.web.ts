import { files } from '../files.web';

/** No page can open a port. Whatever asks for this one is answered from the phone's files before it leaves the page. */
export const tileServerOrigin = 'http://127.0.0.1:8791';

const root = `${files.documentDirectory}map-pack/`;

/** What `url` asks of the tile server; null for every other address. */
export function servedPath(url: string): string | null {
  return url.startsWith(`${tileServerOrigin}/`) ? url.slice(tileServerOrigin.length + 1) : null;
}

/** The tile server's status for what is no file: a missing tile is refused, for the reason given in `pack_tools.ts`. */
export const missingStatus = (path: string): number => (path.includes('/tiles/') ? 403 : 404);

/** The bytes that the tile server would answer with; rejects where it has no file. */
export function readServedFile(path: string): Promise<Uint8Array> {
  return files.readBytes(root + decodeURIComponent(path.replace(/[?#].*$/, '')));
}
