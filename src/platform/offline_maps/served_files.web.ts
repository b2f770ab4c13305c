import { files } from '../files.web';

/** The port under which installed styles name the phone's tile server. No page can open one, so none is open here. */
export const tileServerPort = 8791;

const root = `${files.documentDirectory}map-pack/`;
const serverAddress = new RegExp(`^http://(?:127\\.0\\.0\\.1|localhost):${tileServerPort}/`, 'i');

/** The path on the tile server that `url` asks for; null for every other address. */
export function servedPath(url: string): string | null {
  const found = serverAddress.exec(url);
  return found && url.slice(found[0].length);
}

/** The bytes that the tile server would answer with; rejects where it would say "not found". */
export function readServedFile(path: string): Promise<Uint8Array> {
  return files.readBytes(root + path.replace(/[?#].*$/, ''));
}
