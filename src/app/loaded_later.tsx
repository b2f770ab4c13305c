import { type ComponentType, useLayoutEffect, useState } from 'react';

type Loadable<Props extends object> = ComponentType<Props> & { load: () => Promise<unknown> };

/**
 * A component whose module is loaded when it is first drawn, or before, by `load`. React's own `lazy` keeps its fallback
 * up for 300 ms, also on the phone, where the module is there at once.
 */
export function loadedLater<Props extends object>(
  read: () => Promise<{ default: ComponentType<Props> }>,
  Waiting?: ComponentType,
): Loadable<Props> {
  let held: ComponentType<Props> | null = null;
  async function load(): Promise<ComponentType<Props>> {
    held ??= (await read()).default;
    return held;
  }

  function LoadedLater(props: Props) {
    const [Loaded, setLoaded] = useState(() => held);
    const [failure, setFailure] = useState<{ reason: unknown } | null>(null);
    useLayoutEffect(() => {
      if (Loaded) return;
      load().then(
        (component) => setLoaded(() => component),
        (reason) => setFailure({ reason }),
      );
    }, [Loaded]);
    if (failure) throw failure.reason;
    if (Loaded) return <Loaded {...props} />;
    return Waiting ? <Waiting /> : null;
  }
  return Object.assign(LoadedLater, { load });
}
