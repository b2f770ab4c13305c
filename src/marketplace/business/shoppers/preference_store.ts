/*
 * Keeps one page of a point's shoppers and changes who is preferred. createPointPage works on the
 * same store and runs the reads and commands; what a read returns becomes page. A null page means
 * that there is nothing to choose from, which is how paging, closing and an unsuccessful write
 * keep old entries from being used.
 */
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { createPointPage, IDLE, isBusy, NOTHING_FAILED, type PointPageState } from '../point_page/point_page';
import {
  PAGE_SIZE,
  type PreferenceEntry,
  type PreferencePage,
  preferencePage,
  shopperId,
  toggleBody,
} from './preference_page';

/** A write with an unknown outcome hides the list, whichever page sent it. */
export type PreferenceState = PointPageState & { page: PreferencePage | null; offset: number };

/** Nothing is chosen from a list that may be out of date. */
export const mayChoose = (state: PreferenceState): boolean =>
  !isBusy(state) && !state.unresolved && state.readFailure === null && state.page !== null;

export function createPreferences(api: KelvoAPI, business: string, point: string) {
  const store = createScreenStore<PreferenceState>({ ...IDLE, page: null, offset: 0 });
  const { get, set } = store;

  // The read gives null instead of a list while a write is unsettled. It takes the offset from the
  // store, so turnTo has to set that first.
  const page = createPointPage(api, store, {
    async read() {
      if (await api.unsettled()) return null;
      const query = { limit: PAGE_SIZE, offset: get().offset };
      return preferencePage(await api.sellerPreferredZemra(business, point, query), business, point);
    },
    onRead: (read) => set({ page: read }),
  });

  return {
    ...store,
    ...page,
    /** A pause takes the list away. */
    open(): () => void {
      const close = page.open();
      return () => {
        close();
        set({ ...NOTHING_FAILED, page: null, unresolved: false });
      };
    },
    // A negative offset becomes 0. The old list goes before the read starts, so its entries cannot
    // be chosen meanwhile.
    turnTo(offset: number): Promise<void> {
      set({ offset: Math.max(0, offset), page: null });
      return page.readAgain();
    },
    // The list is loaded again inside the command, so the next choice carries the new revision. If
    // the command does not succeed, the list is dropped.
    async toggle(entry: PreferenceEntry): Promise<void> {
      if (!mayChoose(get())) return;
      const write = () => api.setSellerPreferredZemra(business, point, shopperId(entry), toggleBody(entry));
      if (!(await page.command(() => write().then(page.load)))) set({ page: null });
    },
  };
}
