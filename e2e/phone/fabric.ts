/** A native view as React Native asked for it; `handle` is what it wants back with an event. */
export interface NativeView {
  name: string;
  props: Record<string, unknown>;
  children: NativeView[];
  handle: unknown;
}

const TEXT = 'RCTRawText';

export const isText = ({ name }: NativeView): boolean => name === TEXT;

export const allOf = (views: NativeView[]): NativeView[] => views.flatMap((view) => [view, ...allOf(view.children)]);

export const textOf = (view: NativeView): string =>
  isText(view) ? String(view.props.text) : view.children.map(textOf).join('');

type EventHandler = (handle: unknown, event: string, body: object) => void;

const copy = (view: NativeView, children: NativeView[], props?: object): NativeView => ({
  ...view,
  props: { ...view.props, ...props },
  children,
});

/** Android's side of React Native's renderer, which only remembers what was drawn. */
export function createFabric() {
  let [views, handleEvent]: [NativeView[], EventHandler] = [[], () => {}];
  const laidOut = new WeakSet<object>();
  let tellDrawn = () => {};

  /** Nothing is really laid out: every view that asks is told that it fills the window. */
  function tellLayout(): void {
    const walk = (view: NativeView) => {
      const handle = view.handle as object;
      if (view.props.onLayout === true && !laidOut.has(handle)) {
        laidOut.add(handle);
        handleEvent(handle, 'topLayout', { layout: { x: 0, y: 0, width: 360, height: 740 } });
      }
      view.children.forEach(walk);
    };
    views.forEach(walk);
  }

  const manager = {
    createNode: (_tag: number, name: string, _root: number, props: NativeView['props'] | null, handle: unknown) =>
      ({ name, props: props ?? {}, handle, children: [] }) satisfies NativeView,
    cloneNode: (view: NativeView) => copy(view, view.children),
    cloneNodeWithNewChildren: (view: NativeView, children: NativeView[] = []) => copy(view, children),
    cloneNodeWithNewProps: (view: NativeView, props: object) => copy(view, view.children, props),
    cloneNodeWithNewChildrenAndProps: (view: NativeView, first: object, second: object) =>
      Array.isArray(first) ? copy(view, first, second) : copy(view, [], first),
    appendChild(view: NativeView, child: NativeView) {
      view.children.push(child);
      return view;
    },
    createChildSet: () => [],
    appendChildToSet: (set: NativeView[], child: NativeView) => void set.push(child),
    completeRoot(_root: number, drawn: NativeView[]) {
      views = drawn;
      tellDrawn();
      queueMicrotask(tellLayout);
    },
    registerEventHandler(handler: EventHandler) {
      handleEvent = handler;
    },
    unstable_getCurrentEventPriority: () => 32,
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268435456,
  };
  const current = ({ handle }: NativeView) => allOf(views).find((view) => view.handle === handle);
  const holds = (outer: NativeView, inner: NativeView) =>
    allOf(current(outer)?.children ?? []).some(({ handle }) => handle === inner.handle);
  return {
    /** What React Native's own elements ask. */
    dom: {
      getTextContent(view: NativeView) {
        const shown = current(view);
        return shown ? textOf(shown) : '';
      },
      compareDocumentPosition: (one: NativeView, other: NativeView) =>
        (holds(one, other) && 16 + 4) || (holds(other, one) && 8 + 2) || 1,
    },
    manager: new Proxy(manager, { get: (target, name) => target[name as keyof typeof target] ?? (() => undefined) }),
    views: () => views,
    onDraw(listener: () => void) {
      tellDrawn = listener;
    },
    dispatch: (view: NativeView, event: string, body: object) => handleEvent(view.handle, event, body),
  };
}
