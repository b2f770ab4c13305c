import type * as Library from 'maplibre-gl';

import { readServedFile, servedPath } from '../offline_maps/served_files.web';

export type MapLibrary = typeof Library;

/** The part of the library's style sheet that a map without controls needs. */
const styleSheet = `
.maplibregl-map{overflow:hidden;-webkit-tap-highlight-color:transparent}
.maplibregl-canvas{left:0;position:absolute;top:0;outline:none}
.maplibregl-canvas-container.maplibregl-interactive{cursor:grab;user-select:none;-webkit-user-select:none}
.maplibregl-canvas-container.maplibregl-interactive:active{cursor:grabbing}
.maplibregl-canvas-container,.maplibregl-canvas-container .maplibregl-canvas{touch-action:none}
.maplibregl-marker{display:flex;left:0;position:absolute;top:0;will-change:transform}
`;

const protocol = 'phone-files';

async function load(): Promise<MapLibrary> {
  const library = await import('maplibre-gl');
  const sheet = document.createElement('style');
  sheet.textContent = styleSheet;
  document.head.append(sheet);
  library.addProtocol(protocol, async ({ url, type }) => {
    const bytes = await readServedFile(url.slice(protocol.length + 3)).catch((failure) => {
      // At this status the map shows the wider tile in place of a missing one, as the phone's does at the server's refusal.
      throw Object.assign(new Error('tile_missing', { cause: failure }), { status: 404 });
    });
    return { data: type === 'json' ? JSON.parse(new TextDecoder().decode(bytes)) : bytes.slice().buffer };
  });
  return library;
}

let loading: Promise<MapLibrary> | null = null;

export function loadMapLibrary(): Promise<MapLibrary> {
  loading ??= load().catch((failure) => {
    loading = null;
    throw failure;
  });
  return loading;
}

/** No port of this machine is open to a page, so what a style asks of the phone's tile server comes from its files. */
export function toReachableAddress(url: string): { url: string } {
  const served = servedPath(url);
  return { url: served === null ? url : `${protocol}://${served}` };
}
