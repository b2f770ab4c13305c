import { useEffect, useState } from 'react';
import { failureStatus } from '../../../core_api/api_failure';
import type { CurrentUser } from '../../../core_api/endpoints/users_api';
import { useCommerceRegion } from '../../../localisation/commerce_region';
import { steadyAppState } from '../../../platform/system_dialogs';
import { wheneverBack } from '../../../toolkit/once_online';
import { CONNECTION_FAILURE } from '../core/read_trace';
import { isWorkContext, type KelvoContext, type KelvoScope } from '../core/scope';
import type { KelvoOwner } from '../owner';

export type KelvoSessionState = {
  actor: string | null;
  generation: number | null;
  error: 'kelvo.denied' | typeof CONNECTION_FAILURE | null;
  active: boolean;
  /** Rises with every binding, so that the pages read again. */
  revision: number;
  account?: Pick<CurrentUser, 'full_name' | 'phone' | 'country_code'>;
};

type Change = (change: (state: KelvoSessionState) => KelvoSessionState) => void;

const RETRY = { firstMs: 3000, longestMs: 30_000 };
const ROLE_REFUSED = 'KELVO_ACTOR_SCOPE_DENIED';

const mayEnter = (role: unknown, context: KelvoContext) =>
  role === 'driver' || (role === 'passenger' && !isWorkContext(context));

const isDenial = (failure: unknown) =>
  (failure instanceof Error && failure.message === ROLE_REFUSED) || [401, 403].includes(failureStatus(failure) ?? 0);

/** Keeps the runtime bound to whoever is signed in while the app is in front, until the returned function is called. */
function bindSession(
  owner: KelvoOwner,
  context: KelvoContext,
  country: string | undefined,
  change: Change,
): () => void {
  const { runtime } = owner;
  const set = (fields: Partial<KelvoSessionState>) => change((state) => ({ ...state, ...fields }));
  const isInFront = () => steadyAppState.current() === 'active';
  let attempt = 0;
  let ownEpoch: number | null = null;
  let bound: KelvoScope | null = null;
  let retryMs = RETRY.firstMs;
  let endWait = () => {};

  function dropAttempt(): number {
    endWait();
    attempt += 1;
    return attempt;
  }

  function enter(scope: KelvoScope): void {
    const isEntered = runtime.visible && runtime.epoch === ownEpoch && bound?.actor === scope.actor;
    bound = scope;
    // Entered anew, the runtime would call the result of a write that is on its way unknown.
    if (isEntered) return;
    runtime.enter(scope);
    ownEpoch = runtime.epoch;
  }

  async function bind(): Promise<void> {
    const own = dropAttempt();
    if (!isInFront()) return;
    const generation = owner.authGeneration();
    const isCurrent = () => own === attempt && isInFront() && generation === owner.authGeneration();
    try {
      const { id: actor, role, full_name, phone, country_code } = await owner.currentUser();
      if (!isCurrent()) return;
      if (!actor || !mayEnter(role, context)) throw new Error(ROLE_REFUSED);
      enter({ actor, authGeneration: generation, context, ...(country && { country }) });
      retryMs = RETRY.firstMs;
      const account = { full_name, phone, country_code };
      change(({ revision }) => ({ actor, generation, error: null, active: true, revision: revision + 1, account }));
    } catch (failure) {
      if (!isCurrent()) return;
      if (isDenial(failure)) {
        bound = null;
        if (runtime.epoch === ownEpoch) runtime.leave();
        // A page that was kept without a connection must read again, to find itself closed.
        change((state) => ({ ...state, error: 'kelvo.denied', active: true, revision: state.revision + 1 }));
        return;
      }
      if (bound?.authGeneration === generation) {
        // Still the same sign-in: the pages keep what they show, and tell themselves what can't be read.
        enter(bound);
        change((state) =>
          state.active ? state : { ...state, error: null, active: true, revision: state.revision + 1 },
        );
      } else {
        set({ error: CONNECTION_FAILURE, active: true });
      }
      const timer = setTimeout(bind, retryMs);
      const endListening = wheneverBack(bind);
      endWait = () => {
        clearTimeout(timer);
        endListening();
      };
      retryMs = Math.min(retryMs * 2, RETRY.longestMs);
    }
  }

  runtime.leave();
  set({ actor: null, generation: null, active: isInFront() });
  void bind();
  const endAuthListening = owner.subscribeAuth(() => {
    runtime.leave();
    set({ actor: null, generation: null, active: false });
    void bind();
  });
  const endStateListening = steadyAppState.subscribe(() => {
    runtime.foreground(false);
    set({ active: false });
    void bind();
  });

  return () => {
    dropAttempt();
    endAuthListening();
    endStateListening();
    // Else a page that closes would switch off the one that has just opened.
    if (runtime.epoch === ownEpoch) runtime.leave();
  };
}

/** `callback` is never called: another function binds afresh. */
export function useKelvoSession(
  owner: KelvoOwner,
  context: KelvoContext,
  callback?: unknown,
  country?: string,
): KelvoSessionState {
  const [state, change] = useState<KelvoSessionState>(() => ({
    actor: null,
    generation: null,
    error: null,
    active: steadyAppState.current() === 'active',
    revision: 0,
  }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the callback is part of the binding's identity.
  useEffect(() => bindSession(owner, context, country, change), [owner, context, callback, country]);

  const { bindWorkViewer } = useCommerceRegion();
  const { active, actor, generation } = state;
  useEffect(() => {
    const isAtWork = isWorkContext(context) && active && actor !== null && generation !== null;
    if (isAtWork && generation === owner.authGeneration()) bindWorkViewer?.(actor, generation);
  }, [owner, context, active, actor, generation, bindWorkViewer]);
  return state;
}
