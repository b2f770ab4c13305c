import type { Map as LibraryMap, Marker } from 'maplibre-gl';

import type { MapMarkerProps, MapPoint } from '../map.types';
import type { MapLibrary } from './library.web';

type Placement = Pick<MapMarkerProps, 'anchor' | 'zIndex' | 'interactive'>;

/** Elements that stand on coordinates; each is drawn by its component. */
export class Markers {
  private readonly placements = new Map<HTMLElement, Placement>();
  private readonly coordinates = new WeakMap<HTMLElement, MapPoint>();
  private readonly standing = new Map<HTMLElement, { marker: Marker; anchor: string }>();
  private map: LibraryMap | null = null;
  private library: MapLibrary | null = null;

  attach(library: MapLibrary, map: LibraryMap): void {
    this.library = library;
    this.map = map;
    for (const [element, placement] of this.placements) this.place(element, placement);
  }

  detach(): void {
    for (const element of [...this.standing.keys()]) this.lift(element);
    this.map = null;
  }

  /** Comes before the first `place`. */
  move(element: HTMLElement, coordinate: MapPoint): void {
    this.coordinates.set(element, coordinate);
    this.standing.get(element)?.marker.setLngLat(coordinate);
  }

  place(element: HTMLElement, placement: Placement): void {
    this.placements.set(element, placement);
    const { anchor = 'center', zIndex = 0, interactive = false } = placement;
    element.style.zIndex = String(zIndex);
    element.style.pointerEvents = interactive ? 'auto' : 'none';
    if (this.standing.get(element)?.anchor !== anchor) this.lift(element);
    const coordinate = this.coordinates.get(element);
    if (coordinate && !this.standing.has(element) && this.library && this.map) {
      const marker = new this.library.Marker({ element, anchor }).setLngLat(coordinate).addTo(this.map);
      this.standing.set(element, { marker, anchor });
    }
  }

  remove(element: HTMLElement): void {
    this.placements.delete(element);
    this.lift(element);
  }

  private lift(element: HTMLElement): void {
    this.standing.get(element)?.marker.remove();
    this.standing.delete(element);
  }
}
