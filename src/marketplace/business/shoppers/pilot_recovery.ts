import { createStore, type StoreApi } from 'zustand/vanilla';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { KelvoPendingIntent } from '../../runtime/core/scope';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import { preferredZemraCommand, TABLETOP_PATH } from '../../runtime/settlement/recognisers';

/** Each piece of work changes the state until something newer begins. */
export function newestWins<State>({ setState }: StoreApi<State>) {
  let turn = 0;
  return (first: Partial<State>) => {
    const own = ++turn;
    setState(first);
    return (changes: Partial<State>): boolean => {
      if (own === turn) setState(changes);
      return own === turn;
    };
  };
}

/** The writes that can be sent again or given up here: a point's preference, and where a worker's table stands. */
export type PilotKind = 'SELLER_PREFERENCE' | 'TONDARI_TABLETOP';
export type PilotPlace = { business?: string; point?: string };
export type PilotAction = 'read' | 'retry' | 'close';

export type PilotState = {
  /** A write of any page whose outcome is unknown. */
  intent: KelvoPendingIntent | null;
  /** What the last attempt to settle it came to. "absent": it is of this kind, and the server never got it. */
  settling: 'incomplete' | 'absent' | null;
  busy: boolean;
};

type Host = { onPending: (isPending: boolean) => unknown; onSettled: () => unknown };

const NOTHING_FOUND: PilotState = { intent: null, settling: null, busy: false };

function pilotCommand(api: KelvoAPI, kind: PilotKind, { business = '', point = '' }: PilotPlace) {
  if (kind === 'TONDARI_TABLETOP') {
    return {
      owns: ({ method, path }: KelvoPendingIntent) => method === 'POST' && path === TABLETOP_PATH,
      retry: api.retryTondariTabletopSelect,
      close: api.closeAbsentTondariTabletopSelect,
    };
  }
  return {
    owns({ method, path }: KelvoPendingIntent): boolean {
      const ids = method === 'PUT' ? preferredZemraCommand(path) : null;
      return ids?.business_id === business && ids.point_id === point;
    },
    retry: () => api.retrySellerPreferredZemra(business, point),
    close: () => api.closeAbsentSellerPreferredZemra(business, point),
  };
}

const isSame = (one: KelvoPendingIntent, other: KelvoPendingIntent | null): boolean =>
  one.key === other?.key && one.path === other.path && one.method === other.method;

export function createPilotRecovery(api: KelvoAPI, kind: PilotKind, place: PilotPlace, host: Host) {
  const store = createStore<PilotState>(() => NOTHING_FOUND);
  const begin = newestWins(store);
  const { owns, ...commands } = pilotCommand(api, kind, place);
  const actions = { ...commands, read: api.reconcile };

  async function look(set: ReturnType<typeof begin>): Promise<KelvoPendingIntent | null> {
    const intent = await api.pending();
    if (set({ intent })) host.onPending(intent !== null);
    return intent;
  }

  return {
    store,
    /** Looks for a write that was left behind, and works until the returned function is called. */
    inspect(): () => void {
      const set = begin(NOTHING_FOUND);
      look(set).catch(() => set({ settling: 'incomplete' }) && host.onPending(true));
      return () => void begin(NOTHING_FOUND);
    },
    async act(action: PilotAction): Promise<void> {
      const { intent: shown, settling, busy } = store.getState();
      if (!shown || busy || (action !== 'read' && settling !== 'absent')) return;
      const set = begin({ busy: true, settling: null });
      try {
        const found = await look(set);
        if (!set({})) return;
        if (isSame(shown, found)) {
          await actions[action]();
          await look(set);
        }
        if (set({ busy: false })) host.onSettled();
      } catch (error) {
        const intent = await api.pending().catch(() => null);
        const isAbsent = action === 'read' && error instanceof Error && error.message === LIFECYCLE_RETRY_AVAILABLE;
        set({ intent, busy: false, settling: isAbsent && intent && owns(intent) ? 'absent' : 'incomplete' });
      }
    },
  };
}
