import type { Map as LibraryMap, Marker } from 'maplibre-gl';

import type { MapMarkerProps } from '../map.types';
import type { MapLibrary } from './library.web';

type Placement = Omit<MapMarkerProps, 'children' | 'id'>;

/** Elements that stand on coordinates; each is drawn by its component. */
export class Markers {
  private readonly placements = new Map<HTMLElement, Placement>();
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

  place(element: HTMLElement, placement: Placement): void {
    this.placements.set(element, placement);
    const { coordinate, anchor = 'center', zIndex = 0, interactive = false } = placement;
    element.style.zIndex = String(zIndex);
    element.style.pointerEvents = interactive ? 'auto' : 'none';
    if (this.standing.get(element)?.anchor !== anchor) this.lift(element);
    const standing = this.standing.get(element);
    if (standing) standing.marker.setLngLat(coordinate);
    else if (this.library && this.map) {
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
