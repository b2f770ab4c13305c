import { simulatedPhone } from './browser_phone/phone.web';
import { locationService } from './location';
import type { PhonePosition } from './location.types';

const { position, permissions } = simulatedPhone;
const everySecond = { accuracy: 'high', timeIntervalMs: 500, distanceIntervalM: 0 } as const;

beforeEach(() => {
  jest.useFakeTimers({ now: 1_750_000_000_000 });
  permissions.forget('location');
  position.reset();
});
afterEach(() => jest.useRealTimers());

test('the permission is open until asked for, and after two refusals only the settings help', async () => {
  expect(await locationService.getForegroundPermission()).toMatchObject({ status: 'undetermined', canAskAgain: true });
  await expect(locationService.getCurrentPosition({ accuracy: 'high' })).rejects.toThrow('Not authorized');
  permissions.refuse('location');
  expect(await locationService.requestForegroundPermission()).toMatchObject({ status: 'denied', canAskAgain: true });
  expect(await locationService.requestForegroundPermission()).toMatchObject({ status: 'denied', canAskAgain: false });
  permissions.allow('location');
  expect(await locationService.getForegroundPermission()).toMatchObject({ status: 'granted', canAskAgain: true });
});

test('a watch gives a good satellite fix each second, follows a drive and falls silent with the services', async () => {
  permissions.allow('location');
  const fixes: PhonePosition[] = [];
  const watch = await locationService.watchPosition(everySecond, (fix) => fixes.push(fix));
  jest.advanceTimersByTime(3000);
  expect(fixes.map((fix) => (fix.timestamp ?? 0) - 1_750_000_000_000)).toEqual([0, 1000, 2000, 3000]);
  expect(fixes[3]).toMatchObject({ mocked: false, coords: { latitude: 30.332, longitude: -81.6557, accuracy: 8 } });

  position.drive([{ lat: 30.332, lon: -81.6437 }], 36);
  jest.advanceTimersByTime(10_000);
  const moving = fixes.at(-1)?.coords;
  expect(moving).toMatchObject({ heading: 90, speed: 10 });
  const east = ((moving?.longitude ?? 0) + 81.6557) * 111_320 * Math.cos((30.332 * Math.PI) / 180);
  expect(east).toBeCloseTo(100, 0);

  position.setServices(false);
  const before = fixes.length;
  jest.advanceTimersByTime(5000);
  expect(fixes).toHaveLength(before);
  expect(await locationService.areServicesEnabled()).toBe(false);
  position.setServices(true);
  expect(fixes).toHaveLength(before + 1);
  watch.remove();
  jest.advanceTimersByTime(5000);
  expect(fixes).toHaveLength(before + 1);
});

test('without a signal the current position waits for one', async () => {
  permissions.allow('location');
  position.set({ signal: false });
  const answered = jest.fn();
  const current = locationService.getCurrentPosition({ accuracy: 'balanced' }).then(answered);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(answered).not.toHaveBeenCalled();
  position.set({ signal: true, accuracy: 900, mocked: true });
  await current;
  expect(answered.mock.calls[0][0]).toMatchObject({ mocked: true, coords: { accuracy: 900 } });
});
