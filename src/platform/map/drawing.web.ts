import type {
  CircleLayerSpecification,
  FillLayerSpecification,
  GeoJSONSource,
  GeoJSONSourceSpecification,
  Map as LibraryMap,
  LineLayerSpecification,
  SymbolLayerSpecification,
} from 'maplibre-gl';

import type { MapShape, MapSourceProps } from '../map.types';
import { nextAbove } from './drawing_order';

export type DrawnSource = {
  definition: GeoJSONSourceSpecification;
  onPress?: MapSourceProps['onPress'];
};

export type DrawnLayer = {
  place: string;
  belowLayerId?: string;
  definition: FillLayerSpecification | LineLayerSpecification | CircleLayerSpecification | SymbolLayerSpecification;
};

const optionsOf = ({ definition: { data: _, ...options } }: DrawnSource) => JSON.stringify(options);

/**
 * The sources and layers that the components ask for, and what of them stands on the map. Components change the first;
 * `update` brings the map in line, once for all changes of a moment.
 */
export class Drawing {
  readonly sources = new Map<string, DrawnSource>();
  readonly layers = new Map<string, DrawnLayer>();
  readonly images = new Map<string, HTMLImageElement>();
  private map: LibraryMap | null = null;
  private shownSources = new Map<string, DrawnSource>();
  private shownLayers = new Map<string, DrawnLayer>();
  private updating = false;

  /** A new style has come, with nothing of ours in it. */
  begin(map: LibraryMap): void {
    this.map = map;
    this.shownSources = new Map();
    this.shownLayers = new Map();
    this.update();
  }

  /** The style is going; nothing may be drawn until the next one stands. */
  end(): void {
    this.map = null;
  }

  setData(id: string, data: MapShape): void {
    const source = this.sources.get(id);
    if (!source) return;
    this.sources.set(id, { ...source, definition: { ...source.definition, data } });
    this.changed();
  }

  async clusterExpansionZoom(id: string, cluster: number): Promise<number> {
    return this.map?.getSource<GeoJSONSource>(id)?.getClusterExpansionZoom(cluster) ?? Number.NaN;
  }

  changed(): void {
    if (this.updating) return;
    this.updating = true;
    queueMicrotask(() => {
      this.updating = false;
      this.update();
    });
  }

  private update(): void {
    const map = this.map;
    if (!map) return;
    for (const [name, image] of this.images) if (!map.hasImage(name)) map.addImage(name, image);
    const rebuilt = new Set<string>();
    for (const [id, shown] of this.shownSources) {
      const source = this.sources.get(id);
      if (!source || optionsOf(source) !== optionsOf(shown)) rebuilt.add(id);
    }
    for (const [id, { definition: shown }] of this.shownLayers) {
      const layer = this.layers.get(id)?.definition;
      if (layer?.type === shown.type && layer.source === shown.source && !rebuilt.has(shown.source)) continue;
      map.removeLayer(id);
      this.shownLayers.delete(id);
    }
    for (const id of rebuilt) {
      map.removeSource(id);
      this.shownSources.delete(id);
    }
    for (const [id, source] of this.sources) this.updateSource(map, id, source);
    // From the top down, so that the layer above already stands.
    const downwards = [...this.layers].sort(([, one], [, other]) => (one.place < other.place ? 1 : -1));
    const isBelowOurs = ({ belowLayerId = '' }: DrawnLayer) => this.layers.has(belowLayerId);
    for (const [id, layer] of downwards) if (!isBelowOurs(layer)) this.updateLayer(map, id, layer);
    for (const [id, layer] of downwards) if (isBelowOurs(layer)) this.updateLayer(map, id, layer);
  }

  private updateSource(map: LibraryMap, id: string, source: DrawnSource): void {
    const shown = this.shownSources.get(id);
    if (!shown) map.addSource(id, source.definition);
    else if (shown.definition.data !== source.definition.data) {
      map.getSource<GeoJSONSource>(id)?.setData(source.definition.data);
    }
    this.shownSources.set(id, source);
  }

  private updateLayer(map: LibraryMap, id: string, layer: DrawnLayer): void {
    const { definition } = layer;
    const shown = this.shownLayers.get(id);
    if (shown === layer || !this.shownSources.has(definition.source)) return;
    if (!shown) map.addLayer(definition, this.layerAbove(map, layer));
    else {
      if (shown.place !== layer.place || shown.belowLayerId !== layer.belowLayerId) {
        map.moveLayer(id, this.layerAbove(map, layer));
      }
      // The map itself skips values that stay the same.
      for (const name of Object.keys({ ...shown.definition.paint, ...definition.paint })) {
        map.setPaintProperty(id, name, (definition.paint as Record<string, unknown> | undefined)?.[name]);
      }
      for (const name of Object.keys({ ...shown.definition.layout, ...definition.layout })) {
        map.setLayoutProperty(id, name, (definition.layout as Record<string, unknown> | undefined)?.[name]);
      }
      map.setFilter(id, definition.filter ?? null);
      map.setLayerZoomRange(id, definition.minzoom ?? 0, definition.maxzoom ?? 24);
    }
    this.shownLayers.set(id, layer);
  }

  private layerAbove(map: LibraryMap, layer: DrawnLayer): string | undefined {
    const id = nextAbove(this.shownLayers.values(), layer)?.definition.id ?? layer.belowLayerId;
    return id && map.getLayer(id) ? id : undefined;
  }
}
