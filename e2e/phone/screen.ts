import { setTimeout as wait } from 'node:timers/promises';
import type { Engine } from './engine';
import type { NativeView } from './fabric';

const TEXT = 'RCTRawText';

function* viewsOf(views: NativeView[], above: NativeView[] = []): Generator<NativeView[]> {
  for (const view of views) {
    const path = [...above, view];
    yield path;
    yield* viewsOf(view.children, path);
  }
}

const textOf = ({ name, props, children }: NativeView): string =>
  name === TEXT ? String(props.text) : children.map(textOf).join('');

/** What a screen reader would say of a view. */
const nameOf = (view: NativeView) => String(view.props.accessibilityLabel ?? textOf(view));

/** Presses and types as the phone's native side would tell it, and waits for what the app needs first. */
export function screenOf(engine: Engine, patienceMs = 30_000) {
  const shown = () => [...viewsOf(engine.views())];
  const texts = () =>
    shown()
      .filter(([...path]) => path.at(-1)?.name === TEXT)
      .map((path) => String(path.at(-1)?.props.text))
      .filter((text) => text.trim() !== '');

  async function until<Found>(what: string, find: () => Found | undefined): Promise<Found> {
    for (const end = Date.now() + patienceMs; ; await wait(50)) {
      const found = find();
      if (found !== undefined) return found;
      if (Date.now() > end) throw new Error(`${what} isn't there. The screen says:\n${texts().join('\n')}`);
    }
  }

  const viewNamed = (name: string | RegExp, isMeant: (view: NativeView) => boolean) =>
    until(String(name), () => {
      const views = shown().map((path) => path.at(-1) as NativeView);
      return views
        .filter((view) => isMeant(view) && (typeof name === 'string' ? nameOf(view) === name : name.test(nameOf(view))))
        .at(-1);
    });

  return {
    texts,
    see: (text: string | RegExp) =>
      until(String(text), () =>
        texts().find((shown) => (typeof text === 'string' ? shown === text : text.test(shown))),
      ),
    async press(name: string | RegExp): Promise<void> {
      // A button that has just changed its meaning ignores a press.
      await wait(500);
      const isButton = ({ props }: NativeView) =>
        props.onClick === true && !(props.accessibilityState as { disabled?: boolean })?.disabled;
      engine.dispatch(await viewNamed(name, isButton), 'topClick', {});
    },
    async type(name: string | RegExp, text: string): Promise<void> {
      const field = await viewNamed(name, (view) => /TextInput/.test(view.name));
      engine.dispatch(field, 'topFocus', {});
      engine.dispatch(field, 'topChange', { text, eventCount: 1 });
    },
  };
}
