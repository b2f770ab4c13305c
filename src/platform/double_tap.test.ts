import { clock } from './clock';
import { beginTap, endTap, forgetTap, onFirstTap } from './double_tap';

const view = (textContent: string, ...inside: object[]) => ({
  textContent,
  contains(other: object | null): boolean {
    return other === this || inside.includes(other ?? {});
  },
});

function tap(atMs: number, on: ReturnType<typeof view>, x = 100): 'pressed' | 'ignored' {
  const isBlind = beginTap({ atMs, x, y: 100, view: on });
  endTap({ atMs: atMs + 50, x, y: 100 });
  return isBlind ? 'ignored' : 'pressed';
}

beforeEach(forgetTap);

test('“+” counts each tap of a quick finger', () => {
  const sign = view('+');
  const plus = view('+', sign);
  expect([tap(0, sign), tap(80, plus), tap(160, sign, 110)]).toEqual(['pressed', 'pressed', 'pressed']);
});

test('what stands in a pressed button’s place waits until it was seen, however often it is tapped', () => {
  const button = view('Confirm');
  expect(tap(0, button)).toBe('pressed');
  // React has made the next button of the same view.
  Object.assign(button, { textContent: 'Cancel' });
  expect([tap(200, button), tap(400, button), tap(600, button)]).toEqual(['ignored', 'ignored', 'pressed']);
  expect(tap(700, view('Menu'), 200)).toBe('pressed');
});

test('a known sign waits only for the end of a double tap, what has moved into its place until it was seen', () => {
  const press = jest.fn();
  const thrice = (text: string) => {
    forgetTap();
    return [0, 200, 350].map((atMs) => tap(atMs, view(text)));
  };
  expect(thrice('×')).toEqual(['pressed', 'ignored', 'pressed']);
  // Words, and a drawn bin, which has no text.
  for (const text of ['Delete', '']) expect(thrice(text)).toEqual(['pressed', 'ignored', 'ignored']);

  // The shop's "Back" stays where it is, and has no text either.
  const back = view('');
  forgetTap();
  for (const atMs of [0, 200, 350]) {
    tap(atMs, back);
    onFirstTap(press)(atMs);
  }
  expect(press.mock.calls).toEqual([[0], [350]]);
});

test('what a slow phone draws late is unseen until then', () => {
  jest.useFakeTimers();
  const time = jest.spyOn(clock, 'monotonic');
  tap(0, view('Next'));
  for (const doneMs of [100, 700]) {
    time.mockReturnValue(doneMs);
    jest.runOnlyPendingTimers();
  }
  jest.useRealTimers();
  expect([tap(550, view('Pay')), tap(1150, view('Pay'))]).toEqual(['ignored', 'pressed']);
});

test('a finger that draws presses nothing, and is heard where it began', () => {
  const card = { atMs: 0, x: 100, y: 100, view: view('Driver') };
  beginTap(card);
  endTap({ ...card, atMs: 200, y: 300 });
  expect(tap(300, view('Cancel'))).toBe('pressed');
});
