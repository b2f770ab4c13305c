/*
 * Runs the real store, queue and filter against a simulated phone under fake timers, so minutes
 * pass at once and polls and restarts fall on exact milliseconds. Single calls of the location
 * service are replaced where a test needs silence, a lost answer or a chosen time. The tests share
 * one store, so each must end with its session stopped and its pending calls run out.
 */
import { render } from '@testing-library/react-native';
import { simulatedPhone } from '../platform/browser_phone/phone.web';
import { clock } from '../platform/clock';
import { locationService } from '../platform/location';
import type { PhonePosition } from '../platform/location.types';
import { LocationPipelineProvider } from './location_pipeline_provider';
import { useLocationPipelineStore } from './location_store';

const { getState, setState } = useLocationPipelineStore;
const { position: receiver, permissions } = simulatedPhone;
const START_MS = 1_750_000_000_000;
const elapsed = () => Date.now() - START_MS;

const positionAt = (timestamp: number): PhonePosition => {
  const unknown = { accuracy: 8, altitude: null, altitudeAccuracy: null, heading: null, speed: null };
  return { coords: { latitude: 41.9, longitude: -85.6, ...unknown }, timestamp };
};

beforeEach(() => {
  jest.useFakeTimers({ now: START_MS });
  receiver.reset();
  permissions.allow('location');
  jest.spyOn(locationService, 'getLastKnownPosition').mockResolvedValue(null);
});

afterEach(async () => {
  getState().stop();
  // A stop leaves this switch as it is, and the provider's test turns it off. The 30 s that follow
  // let pending calls reach their 10 s limit.
  setState({ publishRawLocation: true });
  await jest.advanceTimersByTimeAsync(30_000);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('one start finds the phone and follows it; a stop leaves nothing running', async () => {
  const watch = jest.spyOn(locationService, 'watchPosition');
  // The second call comes while the first is still starting and shares its promise; the third
  // finds the watch open.
  const starts = [getState().start(), getState().start()];
  await jest.advanceTimersByTimeAsync(10);
  await Promise.all(starts);
  await getState().start();
  expect(watch).toHaveBeenCalledTimes(1);
  expect(getState()).toMatchObject({ status: 'watching', source: 'watcher', location: { latitude: 30.332 } });

  getState().stop();
  expect(getState()).toMatchObject({ status: 'idle', location: null, rawLocation: null });
  await jest.advanceTimersByTimeAsync(60_000);
  expect(getState().status).toBe('idle');
  expect(jest.getTimerCount()).toBe(0);
});

test.each([
  ['a refused question', { asked: false, refusals: 0 }, 1],
  ['a question refused for good', { asked: true, refusals: 2 }, 0],
])('%s ends without a position call', async (_, { refusals }, questions) => {
  permissions.forget('location');
  permissions.refuse('location');
  for (let refusal = 0; refusal < refusals; refusal += 1) permissions.request('location');
  const question = jest.spyOn(locationService, 'requestForegroundPermission');
  const current = jest.spyOn(locationService, 'getCurrentPosition');
  // Awaited without moving the fake clock: the failed status must end the wait, not its time
  // limit.
  expect(await getState().ensureFix()).toBeNull();
  expect(getState().status).toBe('permission_denied');
  expect(question).toHaveBeenCalledTimes(questions);
  expect(current).not.toHaveBeenCalled();
});

test('location switched on again is found by the next request', async () => {
  receiver.setServices(false);
  expect(await getState().ensureFix()).toBeNull();
  expect(getState().status).toBe('services_off');
  receiver.setServices(true);
  expect(await getState().ensureFix()).toMatchObject({ latitude: 30.332 });
});

test.each([
  ['a fresh last known position', START_MS - 119_000, START_MS - 119_000],
  ['none from the future', START_MS + 500_000, null],
  ['none that is too old', START_MS - 121_000, null],
])('starts from %s', async (_, timestamp, recorded) => {
  // Without a signal, the last known position is what can fill the record here. Its age limit is
  // 120 s, so 119 s passes and 121 s doesn't.
  receiver.set({ signal: false });
  jest.mocked(locationService.getLastKnownPosition).mockResolvedValue(positionAt(timestamp));
  void getState().start();
  await jest.advanceTimersByTimeAsync(1);
  expect(getState().rawUpdatedAtMs).toBe(recorded);
});

test('a position without a time counts as of now, and a mock flag also when it stands among the coordinates', async () => {
  receiver.set({ signal: false });
  jest
    .mocked(locationService.getLastKnownPosition)
    .mockResolvedValue({ coords: { ...positionAt(0).coords, mocked: true } });
  void getState().start();
  await jest.advanceTimersByTimeAsync(1);
  expect(getState()).toMatchObject({ rawUpdatedAtMs: START_MS, mocked: true });
});

test('a silent watch is polled, and restarted at growing intervals until it speaks', async () => {
  const watches: number[] = [];
  const polls: number[] = [];
  let speak: (position: PhonePosition) => void = () => undefined;
  jest.spyOn(locationService, 'watchPosition').mockImplementation(async (_, onPosition) => {
    watches.push(elapsed());
    speak = onPosition;
    return { remove: () => undefined };
  });
  jest.spyOn(locationService, 'getCurrentPosition').mockImplementation(async ({ accuracy }) => {
    // The start and the poll for the first fix ask with 'balanced'; the health check asks with
    // 'high'.
    if (accuracy === 'high') polls.push(elapsed());
    throw new Error('no position');
  });
  // However the phone's clock is set meanwhile.
  jest.spyOn(clock, 'now').mockImplementation(() => START_MS - elapsed());
  await getState().start();
  await jest.advanceTimersByTimeAsync(270_000);
  // Silence must exceed 6 s at a 2 s tick, so the first poll comes at 8 s, and others follow every
  // 6 s. A restart comes right after a poll: at 20 s, then 40 s later at the earliest (58 s is too
  // soon, so 64 s), then after 80 s (144 s), then after the cap of 120 s (264 s, so the poll at
  // 266 s).
  expect(watches).toEqual([0, 20_000, 64_000, 144_000, 266_000]);
  expect(polls.slice(0, 5)).toEqual([8_000, 14_000, 20_000, 28_000, 34_000]);

  // The signal at 270 s brings the wait back to 20 s, counted from the restart at 266 s: the poll
  // at 284 s is too soon, the one at 290 s isn't.
  speak(positionAt(Date.now()));
  await jest.advanceTimersByTimeAsync(30_000);
  expect(watches.at(-1)).toBe(290_000);
});

test('lost answers of the phone block neither the start nor the first fix', async () => {
  const lost = new Promise<never>(() => undefined);
  const remove = jest.fn();
  const current = jest.spyOn(locationService, 'getCurrentPosition').mockReturnValue(lost);
  jest.spyOn(locationService, 'watchPosition').mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 15_000));
    return { remove };
  });
  // The current position is given up at 10 s and the watch at 20 s, which ends the start. The
  // watch that still arrives at 25 s is removed. The poll begun at 24 s is given up at 34 s, and
  // the one at 36 s gets an answer.
  const started = getState().start();
  await jest.advanceTimersByTimeAsync(20_000);
  await started;
  expect(getState().status).toBe('watching');
  await jest.advanceTimersByTimeAsync(6_000);
  expect(remove).toHaveBeenCalledTimes(1);

  current.mockImplementation(async () => positionAt(Date.now()));
  await jest.advanceTimersByTimeAsync(15_000);
  expect(getState().location).toMatchObject({ latitude: 41.9 });
});

test('the provider publishes filtered positions and keeps the record while the phone stands still', async () => {
  const screen = render(<LocationPipelineProvider>{null}</LocationPipelineProvider>);
  await jest.advanceTimersByTimeAsync(3_000);
  const held = getState();
  expect(held.location).toMatchObject({ latitude: 30.332, accuracy: 8 });
  await jest.advanceTimersByTimeAsync(2_000);
  expect(getState().location).toBe(held.location);
  expect(getState().updatedAtMs).toBe((held.updatedAtMs ?? 0) + 2_000);

  // 400 m is over the filter's accuracy limit of 50 m: the raw fix moves, the published one stays.
  receiver.set({ accuracy: 400 });
  receiver.moveTo({ lat: 30.338, lon: -81.6557 });
  await jest.advanceTimersByTimeAsync(2_000);
  expect(getState().rawLocation?.latitude).toBe(30.338);
  expect(getState().location).toBe(held.location);

  receiver.set({ accuracy: 8, mocked: true });
  // The new place is over 600 m away. The filter accepts it once a second accurate fix repeats it
  // and the stable one is at least 10 s old.
  await jest.advanceTimersByTimeAsync(15_000);
  receiver.set({ accuracy: 400, mocked: false });
  await jest.advanceTimersByTimeAsync(2_000);
  // The record's flag follows the newest raw fix, while the location keeps the flag it was
  // published with.
  expect(getState()).toMatchObject({ mocked: false, location: { latitude: 30.338, mocked: true } });
  screen.unmount();
  expect(getState().status).toBe('idle');
});
