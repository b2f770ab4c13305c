import { setTimeout as wait } from 'node:timers/promises';
import type { Engine } from './engine';
import { allOf, isText, type NativeView, textOf } from './fabric';

/** What a screen reader would say of a view. */
const nameOf = (view: NativeView) => String(view.props.accessibilityLabel ?? textOf(view));

const matches = (wanted: string | RegExp, text: string) =>
  typeof wanted === 'string' ? text === wanted : wanted.test(text);

/** Presses and types as the phone's native side would tell it, and waits for what the app needs first. */
export function screenOf(engine: Engine, patienceMs = 30_000) {
  const shown = () => allOf(engine.views());
  const texts = () =>
    shown()
      .filter(isText)
      .map(textOf)
      .filter((text) => text.trim() !== '');

  async function until<Found>(what: string, find: () => Found | undefined): Promise<Found> {
    for (const end = Date.now() + patienceMs; ; await wait(50)) {
      const found = find();
      if (found !== undefined) return found;
      if (Date.now() > end) throw new Error(`${what} isn't there. The screen says:\n${texts().join('\n')}`);
    }
  }

  const viewNamed = (name: string | RegExp, isMeant: (view: NativeView) => boolean) =>
    until(String(name), () => shown().findLast((view) => isMeant(view) && matches(name, nameOf(view))));

  const isMap = ({ name }: NativeView) => name === 'MLRNMapView';
  const mapView = () => until('the map', () => shown().find(isMap));

  return {
    texts,
    async finishMap(): Promise<void> {
      const map = await mapView();
      for (const event of ['topDidFinishLoadingStyle', 'topDidFinishLoadingMap']) engine.dispatch(map, event, {});
    },
    async dragMap(longitude: number, latitude: number): Promise<void> {
      const map = await mapView();
      const region = { center: [longitude, latitude], zoom: 15, bearing: 0, pitch: 0, userInteraction: true };
      const bounds = [longitude - 0.01, latitude - 0.01, longitude + 0.01, latitude + 0.01];
      engine.dispatch(map, 'topTouchStart', { touches: [{}], changedTouches: [] });
      for (const event of ['topRegionWillChange', 'topRegionDidChange']) {
        engine.dispatch(map, event, { ...region, bounds, animated: false });
      }
      engine.dispatch(map, 'topTouchEnd', { touches: [], changedTouches: [] });
    },
    see: (text: string | RegExp) => until(String(text), () => texts().find((shown) => matches(text, shown))),
    async press(name: string | RegExp): Promise<void> {
      // A button that has just changed its meaning ignores a press.
      await wait(500);
      const isButton = ({ props }: NativeView) =>
        props.onClick === true && !(props.accessibilityState as { disabled?: boolean })?.disabled;
      engine.dispatch(await viewNamed(name, isButton), 'topClick', {});
    },
    /** A finger's tap in the window's middle, dated by Android's clock. `press` is a screen reader's. */
    async tap(name: string | RegExp, timestamp = performance.now()): Promise<void> {
      const view = await viewNamed(name, (shown) => !isText(shown));
      const touch = { identifier: 0, target: 1, pageX: 180, pageY: 370, timestamp };
      engine.dispatch(view, 'topTouchStart', { ...touch, touches: [touch], changedTouches: [touch] });
      engine.dispatch(view, 'topTouchEnd', { ...touch, touches: [], changedTouches: [touch] });
    },
    /** Presses the main button of the system's dialog. */
    agree: async () => (await until('a dialog', engine.openDialog))(),
    async type(name: string | RegExp, text: string): Promise<void> {
      const field = await viewNamed(name, (view) => /TextInput/.test(view.name));
      engine.dispatch(field, 'topFocus', {});
      engine.dispatch(field, 'topChange', { text, eventCount: 1 });
    },
  };
}
