import { createContext, useCallback, useContext, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { steadyAppState } from '../../../platform/system_dialogs';

export type SurfaceAction = {
  title: string;
  intent?: string;
  disabled?: boolean;
  /** Only leads about the page: the yellow buttons are for what is to be done. */
  secondary?: boolean;
  onPress: () => void;
};

export type Presentation = {
  identity: string;
  owner: string;
  title?: string;
  action?: { title: string; disabled: boolean; secondary?: boolean; onPress: () => void };
};

type Surface = {
  identity: string;
  allowed: readonly string[];
  enabled: boolean;
  /** Another one after each change of identity, of `enabled` and of the app's state: older presses are void. */
  epoch: object;
  register(presentation: Presentation): () => void;
  isLive(epoch: object): boolean;
};

/** A window whose buttons must stay inside it hands down null. */
export const BuyerOrderSurfaceContext = createContext<Surface | null>(null);

/** The page's side: one of the `allowed` owners inside it may give the page its title and its bottom button. */
export function useBuyerOrderSurface(identity: string, allowed: readonly string[], enabled: boolean) {
  const [registered, setRegistered] = useState<Presentation | null>(null);
  const [appChanges, setAppChanges] = useState(0);
  const epoch = useMemo(() => ({ identity, enabled, appChanges }), [identity, enabled, appChanges]);
  const live = useRef<object | null>(null);

  useLayoutEffect(() => {
    live.current = epoch.enabled ? epoch : null;
    return () => {
      live.current = null;
    };
  }, [epoch]);
  useLayoutEffect(
    () =>
      steadyAppState.subscribe(() => {
        live.current = null;
        setAppChanges((count) => count + 1);
      }),
    [],
  );

  const register = useCallback((presentation: Presentation) => {
    setRegistered(presentation);
    return () => setRegistered((current) => (current === presentation ? null : current));
  }, []);
  const isLive = useCallback((asked: object) => live.current === asked && steadyAppState.current() === 'active', []);
  const owners = JSON.stringify(allowed);
  const context = useMemo<Surface>(
    () => ({ identity, allowed: JSON.parse(owners), enabled, epoch, register, isLive }),
    [identity, owners, enabled, epoch, register, isLive],
  );

  const isDrawn = enabled && steadyAppState.current() === 'active' && registered?.identity === identity;
  return { context, presentation: isDrawn && allowed.includes(registered.owner) ? registered : null };
}

/** A view's side. True when the page draws the action, so that the view leaves out its own button. */
export function useBuyerOrderPresentation(owner: string, title: string | undefined, action?: SurfaceAction): boolean {
  const surface = useContext(BuyerOrderSurfaceContext);
  const taken = surface?.enabled === true && surface.allowed.includes(owner);
  const latest = useRef(action);
  useLayoutEffect(() => {
    latest.current = action;
  });

  const [label, intent] = [action?.title, action?.intent];
  const [disabled, secondary] = [action?.disabled === true, action?.secondary === true];
  useLayoutEffect(() => {
    if (!surface || !taken) return;
    let isOffered = true;
    const onPress = () => {
      const now = latest.current;
      if (isOffered && surface.isLive(surface.epoch) && now && now.intent === intent && !now.disabled) now.onPress();
    };
    const offered = label === undefined ? undefined : { title: label, disabled, secondary, onPress };
    const release = surface.register({ identity: surface.identity, owner, title, action: offered });
    return () => {
      isOffered = false;
      release();
    };
  }, [surface, taken, owner, title, label, intent, disabled, secondary]);
  return taken;
}
