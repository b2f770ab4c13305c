import { z } from 'zod';
import { createStore } from 'zustand';
import { failureStatus } from '../../../core_api/api_failure';
import { verifiedPortraitUri } from '../../protocol/codes/portrait';
import type { KelvoAPI } from '../../runtime/api/kelvo_api';
import { errorCode } from '../../ui_kit/format/error_code';
import { maybeText } from '../../ui_kit/format/wire_values';
import { recoveryKind } from '../../ui_kit/recovery/recovery_kind';

const pageSchema = z.object({
  order_id: z.string(),
  order_revision: z.number().nullish(),
  items: z
    .array(
      z.object({
        slot_id: z.string(),
        role: maybeText,
        display_name: maybeText,
        business_name: maybeText,
        point_label: maybeText,
        assignment_state: maybeText,
        verification_state: maybeText,
        portrait_evidence_id: maybeText,
        portrait_revision: z.number().nullish(),
      }),
    )
    .max(40),
  partial: z.boolean().nullish(),
  next_after: maybeText,
});

export type OrderPeoplePage = z.infer<typeof pageSchema>;
export type AssignedPerson = OrderPeoplePage['items'][number];
export type PeopleAPI = Pick<KelvoAPI, 'orderPeople' | 'orderPersonPortrait'>;

type PeopleState = {
  page: OrderPeoplePage | null;
  /** Of the page that was asked for last: a read that nobody asked for stays there. */
  cursor: string | null;
  /** Data addresses by `portraitKey`. */
  portraits: Readonly<Record<string, string>>;
  current: boolean;
  /** Of the last read, while there is nothing from before it to show. */
  failure: string | null;
  loading: boolean;
};

/** Null for a person without an approved portrait. A picture is shown only under the key that it was accepted for. */
export const portraitKey = (person: AssignedPerson): string | null =>
  person.portrait_evidence_id && person.verification_state === 'CURRENT_APPROVED_WORKING_PROFILE'
    ? JSON.stringify([person.slot_id, person.portrait_evidence_id, person.portrait_revision])
    : null;

const NOBODY = { page: null, portraits: {}, current: false, failure: null };

/** Without an expected revision any revision of the order will do. */
export function createOrderPeople(api: PeopleAPI, order: string, expectedRevision: number | undefined) {
  const store = createStore<PeopleState>(() => ({ ...NOBODY, cursor: null, loading: false }));
  const { getState, setState } = store;
  let isVisible = false;
  let generation = 0;
  let isReading = false;
  let readsAgain = false;

  async function portraitOf(person: AssignedPerson): Promise<string | null> {
    try {
      const { slot_id, portrait_revision } = person;
      return verifiedPortraitUri(await api.orderPersonPortrait(order, slot_id), { slot_id, portrait_revision });
    } catch (error) {
      if ([401, 403].includes(failureStatus(error) ?? 0)) throw error;
      return null;
    }
  }

  async function load(isWanted: () => boolean): Promise<void> {
    const page = pageSchema.safeParse(await api.orderPeople(order, getState().cursor)).data;
    if (!isWanted()) return;
    const isMeant =
      page?.order_id === order && (expectedRevision === undefined || page.order_revision === expectedRevision);
    if (!isMeant) return setState(NOBODY);
    const keys = page.items.map(portraitKey);
    const kept = Object.entries(getState().portraits).filter(([key]) => keys.includes(key));
    setState({ page, current: true, failure: null, portraits: Object.fromEntries(kept) });
    for (const person of page.items) {
      const key = portraitKey(person);
      if (!key || getState().portraits[key]) continue;
      const address = await portraitOf(person);
      if (!isWanted()) return;
      if (address) setState({ portraits: { ...getState().portraits, [key]: address } });
    }
  }

  async function read(): Promise<void> {
    if (!isVisible) return;
    readsAgain = isReading;
    if (isReading) return;
    const own = generation;
    isReading = true;
    setState({ loading: true });
    try {
      await load(() => own === generation);
    } catch (error) {
      const isGone = ['auth', 'privacy', 'revision'].includes(recoveryKind(error));
      if (own === generation)
        setState(isGone ? NOBODY : { current: false, failure: getState().page ? null : errorCode(error) });
    }
    isReading = false;
    setState(({ page, cursor }) => ({ loading: false, cursor: page && cursor }));
    if (readsAgain) await read();
  }

  return {
    store,
    read,
    /** Null leads to the first page. */
    turn(cursor: string | null): Promise<void> {
      setState({ cursor });
      return read();
    },
    /** While the page may read and the app is in the foreground. */
    show(): () => void {
      isVisible = true;
      return () => {
        isVisible = false;
        generation += 1;
        setState({ current: false });
      };
    },
    lose(closeCode?: number): void {
      generation += 1;
      setState([4401, 4403, 1008].includes(closeCode ?? 0) ? NOBODY : { current: false });
    },
  };
}
