import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { splash } from '../../platform/splash';
import { keepSplash, useSplashCover, useSplashEnd } from './splash_cover';

function Page({ wait }: { wait: string }) {
  const isCovered = useSplashCover(wait !== '');
  return !isCovered && <Text>{wait || 'Home'}</Text>;
}

function Screen({ wait, isOneOfMany }: { wait: string; isOneOfMany?: boolean }) {
  useSplashEnd(isOneOfMany);
  return <Page key={wait} wait={wait} />;
}

const hide = jest.spyOn(splash, 'hide');
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  jest.useFakeTimers();
  hide.mockClear();
  keepSplash();
});
afterEach(() => jest.useRealTimers());

/** Passes a moment with each wait, for as long as the picture is up. Returns how many it has covered. */
async function coveredWaits(waits: string[]): Promise<number> {
  await render(<Screen wait={waits[0] ?? ''} />);
  for (const [index, wait] of waits.entries()) {
    await screen.rerender(<Screen wait={wait} />);
    await pass(550);
    if (hide.mock.calls.length > 0) return index;
  }
  return waits.length;
}

test('the splash picture covers short waits one after the other, and goes with the last', async () => {
  expect(await coveredWaits(['Who is it?', 'Where are they?', 'Where is the map?'])).toBe(3);
  expect(screen.toJSON()).toBeNull();
  await screen.rerender(<Screen wait="" />);
  await pass(1);
  expect(hide).toHaveBeenCalledTimes(1);
  expect(screen.getByText('Home')).toBeVisible();
});

test('it goes also while timers stand still, as they do on Android behind a question for a permission', async () => {
  jest.useFakeTimers({ doNotFake: ['queueMicrotask'] });
  await render(<Screen wait="Who is it?" />);
  expect(hide).not.toHaveBeenCalled();
  await act(async () => void (await screen.rerender(<Screen wait="" />)));
  expect(hide).toHaveBeenCalledTimes(1);
});

test('it covers no more than three seconds of them', async () => {
  expect(await coveredWaits(['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'])).toBe(5);
});

test('a page in the place of another that has waited gets no time of its own', async () => {
  await render(<Screen key="sign-in" wait="Who is it?" />);
  await pass(650);
  for (const wait of ['a', 'b', 'c', 'd']) {
    await screen.rerender(<Screen key="home" wait={wait} />);
    await pass(600);
  }
  expect(hide).toHaveBeenCalledTimes(1);
});

test('a wait that lasts is shown, and from then on each', async () => {
  await render(<Screen wait="Who is it?" />);
  await pass(701);
  expect(hide).toHaveBeenCalledTimes(1);
  expect(screen.getByText('Who is it?')).toBeVisible();
  await screen.rerender(<Screen wait="Where is the map?" />);
  expect(screen.getByText('Where is the map?')).toBeVisible();
});

test('it goes when no page ever comes, and for a page that another one waits beside', async () => {
  await pass(2999);
  expect(hide).not.toHaveBeenCalled();
  await pass(2);
  expect(hide).toHaveBeenCalledTimes(1);

  keepSplash();
  await render(<Screen wait="Where is the map?" isOneOfMany />);
  await pass(1);
  expect(hide).toHaveBeenCalledTimes(2);
});
