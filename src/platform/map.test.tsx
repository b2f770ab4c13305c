/*
 * Checks the phone's map components against the real MapLibre library, with just the native
 * modules replaced. A test draws a tree, fires the events the native side would send, and then
 * reads either the props of the library's layers or the commands that reached the stubbed
 * `setStop`. The children need a layout event first, so a test that skips the `draw` helper must
 * fire it itself. The stubs are shared by all tests and set back before each one.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { createRef, type ReactNode } from 'react';
import { TurboModuleRegistry } from 'react-native';

import type { MapCameraHandle, MapViewProps } from './map.types';

// The phone's half with the real library above it; only Android's own code is missing.
const setStop = jest.fn(async (_camera: number, _stop: object) => {});
/**
 * Kept from before the spy, so that modules without the MLRN prefix still reach the true lookup;
 * calling the spied one inside the mock would recurse without end.
 */
const { getEnforcing } = TurboModuleRegistry;
const idle = () => ({ remove: () => {} });
jest
  .spyOn(TurboModuleRegistry, 'getEnforcing')
  .mockImplementation((name) => (name.startsWith('MLRN') ? ({ setStop, onLog: idle } as object) : getEnforcing(name)));
/**
 * The spy is on the getter, so `mockReturnValue` takes the function that a reader of
 * `findNodeHandle` receives, and not the handle itself.
 */
const findNodeHandle = jest.spyOn(require('react-native'), 'findNodeHandle', 'get');
/**
 * Required here and not imported, because imports are hoisted and would load the library before
 * the stubs above stand.
 */
const { MapView, MapCamera, MapSource, LineLayer, MapMarker } = require('./map.tsx') as typeof import('./map');

const map = (children: ReactNode, props?: Partial<MapViewProps>) => (
  <MapView mapStyle="style" testID="map" {...props}>
    {children}
  </MapView>
);

/**
 * Fires the layout by hand, since the test renderer measures nothing and the map's children wait
 * for it.
 */
function draw(children: ReactNode, props?: Partial<MapViewProps>) {
  render(map(children, props));
  fireEvent(screen.getByTestId('map-view'), 'layout');
}

const line = (id: string) => (
  <MapSource id={id} data={{ type: 'LineString', coordinates: [] }}>
    <LineLayer id={`${id}-line`} />
  </MapSource>
);
/**
 * Pairs each layer's id with the id it is put below, in tree order; undefined means the top. The
 * query throws when no layer is drawn.
 */
const layers = () => screen.getAllByTestId('mlrn-line-layer').map(({ props }) => [props.id, props.beforeId]);
/**
 * Each id has a fixed slot, and a null leaves its slot empty. React therefore keeps the other
 * sources mounted while one comes or goes, which makes the newcomer a late layer.
 */
const three = (...ids: Array<string | null>) => (
  <MapView mapStyle="style" testID="map">
    {ids[0] && line(ids[0])}
    {ids[1] && line(ids[1])}
    {ids[2] && line(ids[2])}
  </MapView>
);

beforeEach(() => {
  // Forgets the calls but keeps the implementation, so camera commands of one test don't show in
  // the next.
  setStop.mockClear();
  findNodeHandle.mockReturnValue(() => 1);
});

test('camera commands wait for the style, and do no harm to a map that is going', () => {
  const camera = createRef<MapCameraHandle>();
  draw(<MapCamera ref={camera} />);
  camera.current?.fitBounds([69, 39], [68, 38], { top: 1, right: 2, bottom: 3, left: 4 }, 300);
  expect(setStop).not.toHaveBeenCalled();
  fireEvent(screen.getByTestId('map'), 'didFinishLoadingStyle');
  camera.current?.setCamera({ heading: 90 });
  // The queued command comes first, then the direct one. Corners [69, 39] and [68, 38] arrive
  // flattened as west, south, east, north.
  expect(setStop.mock.calls.map(([, stop]) => stop)).toMatchObject([{ bounds: [68, 38, 69, 39] }, { bearing: 90 }]);

  // Without a native handle the library fails the command, and the handle given to callers must
  // swallow that.
  findNodeHandle.mockReturnValue(() => null);
  expect(() => camera.current?.setCamera({ zoom: 3 })).not.toThrow();
});

test('a late layer goes below those that follow it, but never waits for one that has left', () => {
  render(three(null, null, 'top'));
  fireEvent(screen.getByTestId('map-view'), 'layout');
  screen.rerender(three(null, 'middle', 'top'));
  expect(layers()).toEqual([
    ['middle-line', 'top-line'],
    ['top-line', undefined],
  ]);
  // One drawing removes middle and adds bottom, so bottom must name top and not the layer that
  // leaves at the same moment.
  screen.rerender(three('bottom', null, 'top'));
  expect(layers()[0]).toEqual(['bottom-line', 'top-line']);
  // With top gone, a `beforeId` that still named it would point at nothing.
  screen.rerender(three('bottom', null, null));
  expect(layers()).toEqual([['bottom-line', undefined]]);
});

test('a late layer below one of the style keeps its place among those there', () => {
  const route = (hasCasing: boolean) => (
    <MapSource id="route" data={{ type: 'LineString', coordinates: [] }}>
      {hasCasing && <LineLayer id="casing" belowLayerId="labels" />}
      <LineLayer id="over" />
      <LineLayer id="line" belowLayerId="labels" />
    </MapSource>
  );
  draw(route(false));
  // The casing arrives when line already stands below labels. It must name line, passing by over,
  // which belongs to the top group.
  screen.rerender(map(route(true)));
  expect(layers()).toEqual([
    ['casing', 'line'],
    ['over', undefined],
    ['line', 'labels'],
  ]);
});

test('sources, layers and markers may change their ids', () => {
  const named = (id: string) => (
    <>
      {line(id)}
      <MapMarker id={`${id}-pin`} coordinate={[69, 38]}>
        {null}
      </MapMarker>
    </>
  );
  draw(named('first'));
  screen.rerender(map(named('second')));
  expect(layers()).toEqual([['second-line', undefined]]);
  expect(screen.getByTestId('second-pin')).toBeTruthy();
});

test('the map tells of its loading, of complete frames, and of the last finger that lifts', () => {
  // The first handler has no event below: drawing the map is enough to call it.
  const handlers = { onWillStartLoadingMap: jest.fn(), onDidFinishRenderingFrame: jest.fn(), onTouchEnd: jest.fn() };
  draw(null, handlers);
  const view = screen.getByTestId('map');
  fireEvent(view, 'didFinishRenderingFrameFully');
  // One touch is still listed here, so this lift must not count; the empty list after it does.
  fireEvent(view, 'touchEnd', { nativeEvent: { touches: [{}] } });
  fireEvent(view, 'touchEnd', { nativeEvent: { touches: [] } });
  for (const handler of Object.values(handlers)) expect(handler).toHaveBeenCalledTimes(1);
});

test('a slide of the finger that moved nothing ends all the same, and a move that ended is told of once', () => {
  jest.useFakeTimers();
  const onRegionDidChange = jest.fn();
  draw(null, { onRegionDidChange });
  const view = screen.getByTestId('map');
  const nativeEvent = { center: [69, 38], zoom: 15, bounds: [68, 37, 70, 39], userInteraction: true, animated: false };
  const lift = () => fireEvent(view, 'touchEnd', { nativeEvent: { touches: [] } });
  fireEvent(view, 'regionWillChange', { nativeEvent });
  // No end of the move follows this lift, so the report has to come from a timer, and not at once.
  lift();
  expect(onRegionDidChange).not.toHaveBeenCalled();
  jest.advanceTimersByTime(2000);
  expect(onRegionDidChange).toHaveBeenCalledWith(
    expect.objectContaining({ center: [69, 38], isUserInteraction: true }),
  );

  // This time the end arrives after the lift. Two calls in all, one for each move, show that it
  // cancelled the pending report.
  fireEvent(view, 'regionWillChange', { nativeEvent });
  lift();
  fireEvent(view, 'regionDidChange', { nativeEvent });
  jest.advanceTimersByTime(2000);
  expect(onRegionDidChange).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});
