import { render } from '@testing-library/react-native';
import type { MapMarkerProps, MapPoint } from '../platform/map.types';
import { ConfirmedMotionMarker } from './confirmed_motion_marker';

const mockMap = { moves: [] as MapPoint[], drawings: 0 };
jest.mock('../platform/map', () => ({
  MapMarker({ ref }: MapMarkerProps) {
    mockMap.drawings += 1;
    require('react').useImperativeHandle(ref, () => ({ moveTo: (point: MapPoint) => mockMap.moves.push(point) }));
    return null;
  },
}));

const DEGREE_M = 111_195;
const marker = (meters: number, visible = true) => (
  <ConfirmedMotionMarker id="passenger" coordinate={[0, meters / DEGREE_M]} visible={visible}>
    {null}
  </ConfirmedMotionMarker>
);
const movesAfter = (ms: number) => {
  jest.advanceTimersByTime(ms);
  return mockMap.moves.splice(0).map(([, latitude]) => Math.round(latitude * DEGREE_M));
};

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('the marker glides without being drawn, turns from where it is, and jumps when hidden or far away', () => {
  const view = render(marker(0));
  view.rerender(marker(100));
  expect(movesAfter(1000)).toEqual([53, 83, 96, 100, 100]);
  expect(mockMap.drawings).toBe(2);

  view.rerender(marker(200));
  expect(movesAfter(200)).toEqual([153, 183]);
  view.rerender(marker(0));
  expect(movesAfter(100)).toEqual([86]);
  view.rerender(marker(0, false));
  expect(movesAfter(1000)).toEqual([0]);

  view.rerender(marker(2100));
  expect(movesAfter(1000)).toEqual([2100]);
  view.rerender(marker(2200));
  view.unmount();
  expect(movesAfter(1000)).toEqual([]);
});
