import type { MapStyle } from '../../platform/map.types';

/** A layer of an installed style. The document comes from outside, so nothing of it is certain. */
export type StyleLayer = Record<string, unknown>;

export type StyleDocument = Record<string, unknown>;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export function layersOf(style: unknown): StyleLayer[] {
  return isRecord(style) && Array.isArray(style.layers) ? style.layers.filter(isRecord) : [];
}

const lowerText = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : '');

export const idOf = (layer: StyleLayer): string => lowerText(layer.id);
export const sourceLayerOf = (layer: StyleLayer): string => lowerText(layer['source-layer']);

/** What a layer is about, told by its names: packs differ in their ids, hardly in the words. */
export function containsAny(text: string, words: readonly string[]): boolean {
  return words.some((word) => text.includes(word));
}

/** The object under `name`, made when it is missing. */
export function partOf(layer: StyleLayer, name: 'paint' | 'layout'): Record<string, unknown> {
  const part = layer[name];
  if (isRecord(part)) return part;
  const made = {};
  layer[name] = made;
  return made;
}

export type ZoomStops = readonly (readonly [zoom: number, value: number])[];

export const byZoom = (stops: ZoomStops): unknown[] => ['interpolate', ['linear'], ['zoom'], ...stops.flat()];

/** A line laid below this layer leaves the names of the streets readable. */
export const firstLabelLayerId = (style: MapStyle | string): string | undefined =>
  typeof style === 'string' ? undefined : style.layers?.find(({ type }) => type === 'symbol')?.id;
