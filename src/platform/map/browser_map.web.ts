/*
 * Runs one MapLibre GL map for the web view, whose library loads asynchronously. Style, gestures,
 * camera and markers may therefore be told of first: they are held here and applied when the map
 * is built. Two counters mark the current opening and the current style, and asynchronous work
 * that finds its number outdated stops without effect. Map events are turned into the caller's
 * handlers, which are asked for anew at each event. Each new style ends the drawing of sources and
 * layers, which begins again when that style has loaded.
 */
import type { Feature } from 'geojson';
import type { Map as LibraryMap, MapMouseEvent, StyleSpecification } from 'maplibre-gl';

import { files } from '../files';
import type { MapPoint, MapRegion, MapViewProps } from '../map.types';
import { BrowserCamera } from './camera.web';
import { Drawing } from './drawing.web';
import { loadMapLibrary, type MapLibrary, toReachableAddress } from './library.web';
import { Markers } from './markers.web';

export type Gestures = Required<Pick<MapViewProps, 'scrollEnabled' | 'zoomEnabled' | 'rotateEnabled' | 'pitchEnabled'>>;

/** Half the side of the square around a press in which a feature counts as hit, as wide as on the phone. */
const touchRadius = 22;

/** Marks what the map's own resizing fires, which is no move of the region. */
const resizing = { resizing: true };

/**
 * `originalEvent` is there when an input event caused the move, and missing for a move made by
 * code.
 */
type MoveEvent = { originalEvent?: unknown; resizing?: true };

/**
 * Takes JSON text, a local file or an address. The first two are parsed here, and broken JSON
 * rejects; an address is handed on for the library to fetch.
 */
async function readStyle(style: string): Promise<string | StyleSpecification> {
  if (style.startsWith('{')) return JSON.parse(style);
  return style.startsWith('file://') ? JSON.parse(await files.readText(style)) : style;
}

function regionOf(map: LibraryMap, event: MoveEvent): MapRegion {
  const bounds = map.getBounds();
  return {
    center: map.getCenter().toArray() as MapPoint,
    zoom: map.getZoom(),
    heading: (map.getBearing() + 360) % 360,
    pitch: map.getPitch(),
    bounds: [bounds.getSouthWest().toArray() as MapPoint, bounds.getNorthEast().toArray() as MapPoint],
    isUserInteraction: event.originalEvent !== undefined,
  };
}

/** One map of the page, from before its library has come until after its view has gone. */
export class BrowserMap {
  readonly drawing = new Drawing();
  readonly camera = new BrowserCamera();
  readonly markers = new Markers();
  /**
   * Null before the library has come and after the teardown, so each method must allow for its
   * absence.
   */
  private map: LibraryMap | null = null;
  /** Ends what an earlier opening or style still has under way. */
  private opening = 0;
  /**
   * Raised by each new style and by the teardown.
   */
  private styling = 0;
  private style = '';
  /**
   * Tells an error that spoils the loading from one that comes later.
   */
  private styleStands = false;
  private gestures: Gestures | null = null;
  private handlers: () => Partial<MapViewProps> = () => ({});

  /** Builds the map in `container`; the answer takes it down again. */
  open(container: HTMLElement, handlers: () => Partial<MapViewProps>): () => void {
    this.handlers = handlers;
    const opening = ++this.opening;
    const observer = new ResizeObserver(() => {
      // A hidden screen has no size; the map keeps its own until it shows again.
      if (!container.clientWidth || !container.clientHeight) return;
      // The tag comes back on the move events that resizing fires, and the listeners skip those.
      this.map?.resize(resizing);
      // After the resize, when the map already has its new size.
      this.camera.catchUp();
    });
    loadMapLibrary()
      .then((library) => {
        // The view may have gone, or opened again, while the library was loading; a map built now
        // would never be taken down.
        if (opening !== this.opening) return;
        this.build(library, container);
        // Observing only starts once there is a map. An observer reports once at the start, so the
        // map takes the container's present size right away.
        observer.observe(container);
      })
      .catch(() => {
        // Also catches a throw from `build`, so a browser without WebGL ends here as a failed
        // loading.
        if (opening === this.opening) this.handlers().onDidFailLoadingMap?.();
      });
    return () => {
      // The counters go first, so whatever is still under way is outdated. The parts let go of the
      // map before it is removed, and `map` is null last.
      this.opening++;
      this.styling++;
      observer.disconnect();
      this.drawing.end();
      this.markers.detach();
      this.camera.attach(null);
      this.map?.remove();
      this.map = null;
    };
  }

  setStyle(style: string): void {
    // Remembered even without a map; `build` applies it later.
    this.style = style;
    void this.applyStyle();
  }

  setGestures(gestures: Gestures): void {
    this.gestures = gestures;
    const map = this.map;
    if (!map) return;
    const set = (handler: { enable(): void; disable(): void }, on: boolean) =>
      on ? handler.enable() : handler.disable();
    set(map.dragPan, gestures.scrollEnabled);
    // Zoom has three handlers: wheel, double click and pinch. The pinch handler also turns the
    // map, so its rotation is set separately below.
    for (const handler of [map.scrollZoom, map.doubleClickZoom, map.touchZoomRotate])
      set(handler, gestures.zoomEnabled);
    set(map.dragRotate, gestures.rotateEnabled);
    if (gestures.rotateEnabled) map.touchZoomRotate.enableRotation();
    else map.touchZoomRotate.disableRotation();
    set(map.touchPitch, gestures.pitchEnabled);
  }

  /** Throws where the browser has no WebGL. */
  private build(library: MapLibrary, container: HTMLElement): void {
    // Without an initial camera the map starts at [0, 0] with zoom, heading and pitch 0.
    const { center = [0, 0], zoom = 0, heading = 0, pitch = 0 } = this.camera.initial ?? {};
    const map = new library.Map({
      container,
      center,
      zoom,
      bearing: heading,
      pitch,
      transformRequest: toReachableAddress,
      attributionControl: false,
      // The observer above does it, for it knows a hidden screen.
      trackResize: false,
      keyboard: false,
      boxZoom: false,
    });
    // Must be set before the calls below, since `setGestures` and `applyStyle` return at once
    // without a map. Listening comes before the style, so that its load event isn't missed.
    this.map = map;
    this.listen(map);
    if (this.gestures) this.setGestures(this.gestures);
    this.markers.attach(library, map);
    this.camera.attach(map);
    void this.applyStyle();
  }

  private async applyStyle(): Promise<void> {
    const map = this.map;
    // Called by `setStyle` and by `build`; whichever comes when both map and style are there does
    // the work.
    if (!map || !this.style) return;
    const styling = ++this.styling;
    // The old style takes its sources and layers with it, so the drawing stops before the new one
    // is set.
    this.drawing.end();
    this.styleStands = false;
    this.handlers().onWillStartLoadingMap?.();
    try {
      const style = await readStyle(this.style);
      // A newer style may have come during the reading, and then this one is dropped. Without
      // diffing the style is built whole, so `style.load` fires each time and the drawing begins
      // again.
      if (styling === this.styling) map.setStyle(style, { diff: false });
    } catch {
      if (styling === this.styling) this.handlers().onDidFailLoadingMap?.();
    }
  }

  private listen(map: LibraryMap): void {
    // Starts as true so that frames before the first style don't count. Each style sets it to
    // false, and the first frame with everything loaded reports once and sets it back.
    let drawn = true;
    map.on('style.load', () => {
      this.styleStands = true;
      drawn = false;
      // Before the handler, so the caller hears of the style when the drawing is already under
      // way.
      this.drawing.begin(map);
      this.handlers().onDidFinishLoadingStyle?.();
    });
    map.on('render', () => {
      this.handlers().onDidFinishRenderingFrame?.();
      if (drawn || !map.loaded()) return;
      drawn = true;
      this.handlers().onDidFinishLoadingMap?.();
    });
    // A missing tile leaves a gap and nothing else.
    map.on('error', () => {
      if (!this.styleStands) this.handlers().onDidFailLoadingMap?.();
    });
    map.on('movestart', (event: MoveEvent) => {
      if (!event.resizing) this.handlers().onRegionWillChange?.(regionOf(map, event));
    });
    map.on('moveend', (event: MoveEvent) => {
      if (!event.resizing) this.handlers().onRegionDidChange?.(regionOf(map, event));
    });
    map.on('click', (event) => this.press(map, event));
  }

  private press(map: LibraryMap, event: MapMouseEvent): void {
    const target = event.originalEvent.target;
    // Markers lie inside the map's element, so clicks on them arrive here too; they are not
    // presses on the map.
    if (target instanceof Element && target.closest('.maplibregl-marker')) return;
    const coordinate = event.lngLat.toArray() as MapPoint;
    // A press goes to one handler: that of the source hit, or else the map's.
    const hit = this.pressedSource(map, event);
    if (hit) hit.onPress({ features: hit.features, coordinate });
    else this.handlers().onPress?.({ coordinate });
  }

  private pressedSource(map: LibraryMap, { point }: MapMouseEvent) {
    // Keeps layers whose source listens for presses and which the map already has, for the query
    // reports an error for an unknown layer.
    const layers = [...this.drawing.layers.values()]
      .map(({ definition }) => definition)
      .filter(({ id, source }) => this.drawing.sources.get(source)?.onPress && map.getLayer(id))
      .map(({ id }) => id);
    if (layers.length === 0) return null;
    // A press at (100, 50) searches the square from (78, 28) to (122, 72).
    const features = map.queryRenderedFeatures(
      [
        [point.x - touchRadius, point.y - touchRadius],
        [point.x + touchRadius, point.y + touchRadius],
      ],
      { layers },
    );
    // The library lists the topmost feature first, so its source takes the press. Features of
    // other sources in the square are left out.
    const source = features[0]?.source ?? '';
    const onPress = this.drawing.sources.get(source)?.onPress;
    if (!onPress) return null;
    const pressed = features.filter((feature) => feature.source === source);
    // `toJSON` gives plain features in place of the library's own objects.
    return { onPress, features: pressed.map((feature) => feature.toJSON() as unknown as Feature) };
  }
}
