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

async function startServer(): Promise<string> {
  const folder = `${files.documentDirectory}map-pack`;
  await files.makeDirectory(folder);
  const { default: Server } =
    require('@dr.pogodin/react-native-static-server') as typeof import('@dr.pogodin/react-native-static-server');
  return new Server({ fileDir: plainPath(folder), hostname: '127.0.0.1' }).start();
}

let starting: Promise<string> | null = null;

export const openTileServer: PackTools['openTileServer'] = () => {
  starting ??= startServer().catch((failure) => {
    starting = null;
    throw failure;
  });
  return starting;
};
