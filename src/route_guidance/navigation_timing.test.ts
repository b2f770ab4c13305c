/*
 * Feeds the timing functions fixed clock values under a production build and compares the one log
 * entry that a flush writes. A development build must leave the log empty. The module keeps its
 * record between tests, so each test ends with a flush, and the build flag is put back to
 * development after each one.
 */
import {
  flushPassengerProductionTiming,
  notePassengerNavigationRouteRevision,
  notePassengerReactDriverCommit,
  notePassengerRemoteDriverFrame,
  notePassengerRouteDecode,
  notePassengerVisualDriverCommit,
} from './navigation_timing';

const build = globalThis as unknown as { __DEV__: boolean };
const log = jest.spyOn(console, 'info').mockImplementation(() => undefined);

beforeEach(() => log.mockClear());
afterEach(() => {
  build.__DEV__ = true;
});

test('a production build sums up how fresh the frames are and how soon they show', () => {
  build.__DEV__ = false;
  notePassengerRemoteDriverFrame(1000, 1500);
  notePassengerReactDriverCommit(1000, 1520);
  // No frame was captured at 999, so this commit is ignored.
  notePassengerReactDriverCommit(999, 9000);
  notePassengerVisualDriverCommit(1540);
  notePassengerVisualDriverCommit(1800);
  // Captured after it arrived: the age of -5500 ms is dropped, but the 2000 ms since the last
  // arrival count.
  notePassengerRemoteDriverFrame(9000, 3500);
  notePassengerRouteDecode(4, 800);
  for (const revision of [3, 3, 4, 0, 2.5]) notePassengerNavigationRouteRevision(revision);
  flushPassengerProductionTiming();
  const once = (ms: number) => ({ n: 1, meanMs: ms, maxMs: ms, over500: 0, over1500: 0 });
  expect(log).toHaveBeenCalledWith('ORVA_PASSENGER_NAV_TIMING', {
    sourceAge: once(500),
    arrivalCadence: { ...once(2000), over500: 1, over1500: 1 },
    reactCommit: once(20),
    visualCommit: once(40),
    routeDecode: once(4),
    markerCommits: 1,
    routeRevisions: 1,
    routePointsMax: 800,
  });

  // A decode alone isn't worth an entry; the second flush discards it.
  notePassengerRouteDecode(4, 800);
  flushPassengerProductionTiming();
  expect(log).toHaveBeenCalledTimes(1);
});

test('a development build measures nothing', () => {
  notePassengerRemoteDriverFrame(1000, 1500);
  flushPassengerProductionTiming();
  build.__DEV__ = false;
  flushPassengerProductionTiming();
  expect(log).not.toHaveBeenCalled();
});
