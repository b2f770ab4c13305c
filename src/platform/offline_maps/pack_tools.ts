import { files } from '../files';
import type { PackTools } from './pack_tools.types';

const plainPath = (path: string) => path.replace(/^file:\/\//, '').replace(/\/+$/, '');

export const sha256File: PackTools['sha256File'] = async (path) => {
  const { hash } = require('@dr.pogodin/react-native-fs') as typeof import('@dr.pogodin/react-native-fs');
  return (await hash(plainPath(path), 'sha256')).toLowerCase();
};

export const unpackZip: PackTools['unpackZip'] = async (archivePath, folder) => {
  const { unzip } = require('react-native-zip-archive') as typeof import('react-native-zip-archive');
  await unzip(plainPath(archivePath), plainPath(folder));
};

/**
 * The map takes "not found" for an empty tile and draws nothing there. At any other refusal it draws the wider tile in
 * its place.
 */
const refuseMissingTiles = `
server.modules += ("mod_rewrite", "mod_access")
url.rewrite-if-not-file = ("/tiles/" => "/missing-tile")
url.access-deny = ("/missing-tile")
`;

/** A development build's reload leaves the server running, and no second one may start: it must be found again. */
const DEVELOPMENT_PORT = 8099;

async function startServer(): Promise<string> {
  const folder = `${files.documentDirectory}map-pack`;
  await files.makeDirectory(folder);
  const { default: Server } =
    require('@dr.pogodin/react-native-static-server') as typeof import('@dr.pogodin/react-native-static-server');
  const port = __DEV__ ? DEVELOPMENT_PORT : 0;
  const settings = { fileDir: plainPath(folder), hostname: '127.0.0.1', port, extraConfig: refuseMissingTiles };
  return new Server(settings).start().catch((refusal: Error) => {
    if (__DEV__ && /another server instance/i.test(refusal.message)) return `http://127.0.0.1:${port}`;
    throw refusal;
  });
}

let starting: Promise<string> | null = null;

export const openTileServer: PackTools['openTileServer'] = () => {
  starting ??= startServer().catch((failure) => {
    starting = null;
    throw failure;
  });
  return starting;
};
