import { act, renderHook } from '@testing-library/react-native';
import { useCompletedActiveNavigationRouteTrimProgress } from './route_trim';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

const motion = (targetProgressMeters: number, identityKey = 'first') => ({
  identityKey,
  targetProgressMeters,
  motionDurationMs: 2000,
});

test('the cut follows each finished glide, never goes back, and jumps with a new route', async () => {
  const { result, rerender } = await renderHook(useCompletedActiveNavigationRouteTrimProgress, {
    initialProps: motion(100),
  });
  const cutAfter = async (ms: number, next?: ReturnType<typeof motion>) => {
    if (next) await rerender(next);
    await act(async () => jest.advanceTimersByTime(ms));
    return result.current;
  };
  expect(await cutAfter(1000, motion(150))).toBe(100);
  expect(await cutAfter(1000, motion(180))).toBe(150);
  expect(await cutAfter(1000)).toBe(180);
  expect(await cutAfter(2000, motion(120))).toBe(180);

  await rerender(motion(300));
  expect(await cutAfter(0, motion(20, 'second'))).toBe(20);
  expect(await cutAfter(2000, motion(30, 'second'))).toBe(30);
});
