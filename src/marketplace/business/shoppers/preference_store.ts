import { createStore, type StoreApi } from 'zustand/vanilla';
import { type KelvoAPI, mayHoldWrite } from '../../runtime/api/kelvo_api';
import {
  PAGE_SIZE,
  type PreferenceEntry,
  type PreferencePage,
  preferencePage,
  shopperId,
  toggleBody,
} from './preference_page';

export type PreferenceState = {
  page: PreferencePage | null;
  offset: number;
  loading: boolean;
  failed: boolean;
  busy: boolean;
  /** A write of any page has an unknown outcome. It hides the list. */
  blocked: boolean;
};

/** Each piece of work changes the state until something newer begins. */
function newestWins<State>({ setState }: StoreApi<State>) {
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

const BLANK = { page: null, loading: false, failed: false, busy: false, blocked: false };

export const isWorking = ({ loading, busy }: PreferenceState): boolean => loading || busy;

export function createPreferences(api: KelvoAPI, business: string, point: string) {
  const store = createStore<PreferenceState>(() => ({ ...BLANK, offset: 0 }));
  const { getState, setState } = store;
  const begin = newestWins(store);
  let isOpen = false;

  async function refresh(): Promise<void> {
    if (!isOpen) return;
    const set = begin({ loading: true, failed: false, busy: false });
    try {
      const blocked = (await api.unsettled()) !== null;
      if (!set({ blocked, ...(blocked && { page: null }) })) return;
      const query = { limit: PAGE_SIZE, offset: getState().offset };
      if (!blocked) {
        set({ page: preferencePage(await api.sellerPreferredZemra(business, point, query), business, point) });
      }
    } catch {
      set({ failed: true });
    }
    set({ loading: false });
  }

  return {
    store,
    refresh,
    /** Reads, and works until the returned function is called. */
    open(): () => void {
      isOpen = true;
      void refresh();
      return () => {
        isOpen = false;
        begin(BLANK);
      };
    },
    turnTo(offset: number): Promise<void> {
      setState({ offset: Math.max(0, offset), page: null });
      return refresh();
    },
    async toggle(entry: PreferenceEntry): Promise<void> {
      const state = getState();
      if (!isOpen || isWorking(state) || state.blocked || state.failed) return;
      const set = begin({ busy: true });
      try {
        const intent = await api.unsettled();
        if (!intent && set({})) await api.setSellerPreferredZemra(business, point, shopperId(entry), toggleBody(entry));
        if (set({})) await refresh();
      } catch {
        const blocked = await mayHoldWrite(api);
        set({ busy: false, failed: !blocked, blocked, page: null });
      }
    },
  };
}
