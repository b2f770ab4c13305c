import type { Map as LibraryMap } from 'maplibre-gl';

import type { MapCameraHandle, MapCameraProps, MapCameraStop, MapInsets } from '../map.types';
import { cameraOptions } from './camera_options';

/** The library would refuse insets that leave no room; the phone's map shrinks them. */
function withinHeight(insets: MapInsets, height: number): MapInsets {
  const share = Math.min(1, (height - 1) / (insets.top + insets.bottom));
  return { ...insets, top: insets.top * share, bottom: insets.bottom * share };
}

/** Moves the map, or remembers the move until the map stands and has a size. */
export class BrowserCamera implements MapCameraHandle {
  initial: MapCameraProps['initial'];
  private zooms: { least?: number; most?: number } = {};
  private map: LibraryMap | null = null;
  private waiting: ((map: LibraryMap) => void)[] = [];

  begin(initial: MapCameraProps['initial']): void {
    this.initial = initial;
  }

  attach(map: LibraryMap | null): void {
    this.map = map;
    this.limitZoom(this.zooms.least, this.zooms.most);
    this.catchUp();
  }

  limitZoom(least?: number, most?: number): void {
    this.zooms = { least, most };
    this.map?.setMinZoom(least ?? null).setMaxZoom(most ?? null);
  }

  catchUp(): void {
    const map = this.map;
    if (!map?.getContainer().clientWidth || !map.getContainer().clientHeight) return;
    for (const move of this.waiting.splice(0)) move(map);
  }

  private move(move: (map: LibraryMap) => void): void {
    this.waiting.push(move);
    this.catchUp();
  }

  setCamera = (stop: MapCameraStop): void => {
    const { durationMs: duration = 0, easing = 'ease' } = stop;
    const options = cameraOptions(stop);
    this.move((map) => {
      if (duration <= 0) map.jumpTo(options);
      else if (easing === 'fly') map.flyTo({ ...options, duration, essential: true });
      else map.easeTo({ ...options, duration, essential: true, ...(easing === 'linear' && { easing: (t) => t }) });
    });
  };

  fitBounds: MapCameraHandle['fitBounds'] = (northEast, southWest, wanted, durationMs, facing = {}) => {
    this.move((map) => {
      const insets = withinHeight(wanted, map.getContainer().clientHeight);
      // The library adds its own padding to what it is given.
      const own = map.getPadding();
      const padding = {
        top: insets.top - (own.top ?? 0),
        right: insets.right - (own.right ?? 0),
        bottom: insets.bottom - (own.bottom ?? 0),
        left: insets.left - (own.left ?? 0),
      };
      const heading = { bearing: map.getBearing(), pitch: map.getPitch(), ...cameraOptions(facing) };
      const pace = durationMs > 0 ? { duration: durationMs, essential: true } : { animate: false };
      map.fitBounds([southWest, northEast], { ...heading, padding, linear: true, ...pace });
    });
  };
}
