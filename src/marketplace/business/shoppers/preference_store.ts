import { createStore } from 'zustand/vanilla';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import type { KelvoPendingIntent } from '../../runtime/core/scope';
import { LIFECYCLE_RETRY_AVAILABLE } from '../../runtime/settlement/families';
import { preferredZemraCommand } from '../../runtime/settlement/recognisers';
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
  /** A write of any page whose outcome is unknown. It hides the list. */
  intent: KelvoPendingIntent | null;
  /** What the last attempt to settle it came to. "absent": it is this point's own, and the server never got it. */
  settling: 'incomplete' | 'absent' | null;
};

export type SettleAction = 'read' | 'retry' | 'close';

const BLANK = { page: null, loading: false, failed: false, busy: false, intent: null, settling: null };

export const isHeld = ({ loading, busy, intent }: PreferenceState): boolean => loading || busy || intent !== null;

export function createPreferences(api: KelvoAPI, business: string, point: string) {
  const store = createStore<PreferenceState>(() => ({ ...BLANK, offset: 0 }));
  const { getState, setState } = store;
  let isOpen = false;
  let turn = 0;

  /** The returned function changes the state until something newer begins. */
  function begin(first: Partial<PreferenceState>): (changes: Partial<PreferenceState>) => boolean {
    const own = ++turn;
    setState(first);
    return (changes) => {
      if (own === turn) setState(changes);
      return own === turn;
    };
  }

  async function refresh(): Promise<void> {
    if (!isOpen) return;
    const set = begin({ loading: true, failed: false, busy: false });
    try {
      const intent = await api.pending();
      if (!set({ intent, settling: null })) return;
      const query = { limit: PAGE_SIZE, offset: getState().offset };
      set({
        page: intent ? null : preferencePage(await api.sellerPreferredZemra(business, point, query), business, point),
      });
    } catch {
      set({ failed: true });
    }
    set({ loading: false });
  }

  const leftBehind = () => api.pending().catch(() => null);

  function isOwn(intent: KelvoPendingIntent | null): boolean {
    const ids = intent?.method === 'PUT' ? preferredZemraCommand(intent.path) : null;
    return ids?.business_id === business && ids.point_id === point;
  }

  const settlers = {
    read: api.reconcile,
    retry: () => api.retrySellerPreferredZemra(business, point),
    close: () => api.closeAbsentSellerPreferredZemra(business, point),
  };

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
      if (!isOpen || isHeld(getState()) || getState().failed) return;
      const set = begin({ busy: true });
      try {
        const intent = await api.pending();
        if (!intent && set({})) await api.setSellerPreferredZemra(business, point, shopperId(entry), toggleBody(entry));
        if (set({})) await refresh();
      } catch {
        set({ intent: await leftBehind(), busy: false, failed: true, page: null });
      }
    },
    async settle(action: SettleAction): Promise<void> {
      const { intent: shown, settling, busy, loading } = getState();
      if (!shown || busy || loading || (action !== 'read' && settling !== 'absent')) return;
      const set = begin({ busy: true, settling: null });
      try {
        const isStillIt = (await api.pending())?.key === shown.key;
        if (isStillIt && set({})) await settlers[action]();
        if (set({})) await refresh();
      } catch (error) {
        const intent = await leftBehind();
        const isAbsent = action === 'read' && error instanceof Error && error.message === LIFECYCLE_RETRY_AVAILABLE;
        set({ intent, busy: false, settling: isAbsent && isOwn(intent) ? 'absent' : 'incomplete' });
      }
    },
  };
}
