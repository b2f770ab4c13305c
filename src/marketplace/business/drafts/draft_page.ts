import type { z } from 'zod';
import { fieldsOf } from '../../../toolkit/lenient_values';
import { createScreenStore } from '../../../toolkit/screen/screen_store';
import type { KelvoPendingIntent } from '../../runtime/core/scope';
import { holds } from '../../runtime/settlement/families';
import { errorCode, writeFailure } from '../../ui_kit/format/error_code';
import type { BusinessPageProps } from '../seller_page';
import { holdsSent } from '../sent_facts';
import {
  type DraftFamily,
  type DraftRecord,
  originalId,
  PAGE_SIZE,
  type Revision,
  readPage,
  revisionRow,
} from './draft_families';

export type DraftState<Held extends DraftRecord = DraftRecord> = {
  /** The opened record, as the server has it. */
  record: Held | null;
  /** Of the record being edited, saved or not; empty when there is none. */
  draftId: string;
  history: Revision[];
  /** What the shown page of the history was read with. */
  historyCursor: number | null;
  nextRevision: number | null;
  /** The record's revision when its history was read. */
  historyAt: number | null;
  /** What the shown page of the list was read with. */
  cursor: string | null;
  nextCursor: string | null;
  /** Something that the person asked for is under way. An automatic read doesn't count. */
  busy: boolean;
  writing: boolean;
  dirty: boolean;
  /** Why the last press came to nothing. It stays until the next one. */
  error: string | null;
  /** Why the last automatic read failed. */
  readError: string | null;
  /** Counts the failures of what the person asked for. */
  refusals: number;
  pending: boolean;
  /** The record of the journaled write, when that is this page's. */
  original: string | null;
};

export const NOTHING_OPEN = {
  record: null,
  draftId: '',
  history: [] as Revision[],
  historyCursor: null,
  nextRevision: null,
  historyAt: null,
  dirty: false,
};

const NOTHING_FAILED = { error: null, readError: null };

export const AT_START = {
  ...NOTHING_OPEN,
  ...NOTHING_FAILED,
  cursor: null,
  nextCursor: null,
  busy: false,
  writing: false,
  refusals: 0,
  pending: false,
  original: null,
};

export const isBlocked = ({ busy, pending }: DraftState): boolean => busy || pending;

/** There is nothing to save, so that sending is what the page asks for next. */
export const awaitsSending = ({ record, dirty }: DraftState): boolean => record?.state === 'DRAFT' && !dirty;

export type DraftScope = Pick<BusinessPageProps, 'api' | 'business'>;

type Plan<Held extends DraftRecord, State> = {
  family: DraftFamily;
  schema: z.ZodType<Held>;
  initial: State;
  /** Reads what the page lists. */
  list: (state: State) => Promise<Partial<State>>;
  /** What is left of it after a read that failed. */
  emptied: (error: unknown, isAutomatic: boolean) => Partial<State>;
  /** The form for a record. */
  present: (record: Held) => Partial<State>;
  onWritten?: (record: Held) => void;
  /** For a page that is about less than the whole business: what its records and the bodies of its saves hold. */
  subject?: Record<string, string>;
};

/** The reads, the one write and the recovery of a page of drafts. The newest of them wins. */
export function createDraftPage<Held extends DraftRecord, State extends DraftState<Held>>(
  { api, business }: DraftScope,
  plan: Plan<Held, State>,
) {
  const { family, schema, subject = {} } = plan;
  const store = createScreenStore(plan.initial);
  const { get, set } = store;
  const mark = set as (change: Partial<DraftState<Held>>) => void;
  let sequence = 0;
  let isActive = false;
  let pauses = 0;

  const refuse = (error: string | null) => mark({ error, refusals: get().refusals + 1 });

  function begin(): () => boolean {
    const own = ++sequence;
    return () => own === sequence;
  }

  function notePending(intent: KelvoPendingIntent | null): void {
    const id = originalId(family, business.id, intent);
    const isOwn = id === get().record?.id || holds(fieldsOf(intent?.body), subject);
    mark({ pending: intent !== null, original: isOwn ? id : null });
  }

  async function readNow(
    task: () => Promise<Partial<State>>,
    failed?: (error: unknown) => Partial<State>,
    isAutomatic = false,
  ): Promise<void> {
    const isNewest = begin();
    // What the person has begun to type meanwhile rests on the facts before this read.
    const isWanted = () => isNewest() && !(isAutomatic && get().dirty);
    if (!isAutomatic) mark({ busy: true, ...NOTHING_FAILED });
    try {
      const [change, intent] = await Promise.all([task(), api.unsettled()]);
      if (!isWanted()) return;
      set({ ...change, readError: null });
      notePending(intent);
    } catch (error) {
      if (!isWanted()) return;
      set({ ...get(), ...failed?.(error) });
      if (isAutomatic) mark({ readError: errorCode(error) });
      else refuse(errorCode(error));
    } finally {
      if (isNewest()) mark({ busy: false });
    }
  }

  const mayRead = () => isActive && !get().writing;

  const read: typeof readNow = async (...given) => (mayRead() ? readNow(...given) : undefined);

  const list = (paging: Partial<State> = {}, isAutomatic = false) =>
    readNow(
      async () => ({ ...paging, ...(await plan.list({ ...get(), ...paging })) }),
      (error) => plan.emptied(error, isAutomatic),
      isAutomatic,
    );

  /** `paging` names another page of a list. */
  const load = async (paging?: Partial<State>) => (mayRead() ? list(paging) : undefined);

  function own(reply: unknown, id: string): Held {
    const isOwn = holds(fieldsOf(reply), { ...subject, id, business_id: business.id });
    if (!isOwn) throw new Error(family.wrongResult);
    return schema.parse(reply);
  }

  const presented = (record: Held): Partial<State> => ({
    ...plan.present(record),
    record,
    draftId: record.id,
    dirty: false,
  });

  async function readHistory(id: string, historyCursor: number | null = null) {
    const query = { limit: PAGE_SIZE, after_revision: historyCursor ?? undefined };
    const reply = await api[family.history](business.id, id, query);
    const { items, next_after_revision } = readPage(revisionRow, reply);
    if (!holds(fieldsOf(reply), family.historyNames(business.id, id)) || items.length > PAGE_SIZE) {
      throw new Error(family.wrongHistory);
    }
    return { history: items, historyCursor, nextRevision: next_after_revision ?? null };
  }

  /** Runs what ends in a record of the server's, shows that, and reads the lists again. */
  async function write(send: () => Promise<Held>, failed: (error: unknown, isNewest: () => boolean) => Promise<void>) {
    const isNewest = begin();
    const before = pauses;
    mark({ writing: true, busy: true, ...NOTHING_FAILED });
    try {
      const record = await send();
      if (!isNewest()) return;
      if (record.id !== get().draftId) mark(NOTHING_OPEN);
      set({ ...presented(record), pending: false, original: null });
      plan.onWritten?.(record);
      await list();
    } catch (error) {
      await failed(error, isNewest);
    } finally {
      mark({ writing: false, busy: false });
      if (before !== pauses) void resume();
    }
  }

  /** What was typed before a pause rests on the facts of that time; only a write without an answer is looked for. */
  async function resume(): Promise<void> {
    if (!mayRead()) return;
    if (get().dirty) await readNow(async () => ({}));
    else await list({}, pauses > 0);
  }

  async function command(send: (business: string, id: string) => Promise<unknown>): Promise<void> {
    const { draftId, pending } = get();
    if (!mayRead() || pending) return;
    await write(
      async () => own(await send(business.id, draftId), draftId),
      async (error, isNewest) => {
        const intent = await api.unsettled().catch(() => undefined);
        if (!isNewest()) return;
        refuse(writeFailure(error, intent !== null));
        // A journal that can't be read may hold the write.
        if (intent === undefined) mark({ pending: true, original: draftId });
        else notePending(intent);
      },
    );
  }

  async function settle(retry: boolean): Promise<Held> {
    const intent = await api.pending();
    const id = originalId(family, business.id, intent);
    if (!id || id !== get().original) throw new Error(`${family.word}_ORIGINAL_PENDING_INTENT_REQUIRED`);
    // A submission's body names no subject, so its record has to.
    if (!holds(fieldsOf(intent?.body), subject)) own(await api[family.read](business.id, id), id);
    const result = own(await (retry ? api[family.retry](business.id, id) : api.reconcile()), id);
    // The result is as old as the write. The write is settled even if the newer state can't be read.
    return api[family.read](business.id, id).then(
      (reply) => own(reply, id),
      () => result,
    );
  }

  return {
    ...store,
    family,
    read,
    load,
    command,
    presented,

    /** A record with the first page of its history. */
    async readOpened(id: string): Promise<Partial<State> & { record: Held }> {
      const [reply, history] = await Promise.all([api[family.read](business.id, id), readHistory(id)]);
      const record = own(reply, id);
      return { ...presented(record), ...history, record, historyAt: record.current_revision };
    },

    /** Null leads to the first page. */
    turnHistory: (after: number | null): Promise<void> =>
      read(() => readHistory(get().draftId, after) as Promise<Partial<State>>),

    async readAutomatically(): Promise<void> {
      if (mayRead() && !get().busy && !get().dirty) await list({}, true);
    },

    /** Rejects while the write stays unsettled. */
    async check(retry = false): Promise<void> {
      if (!mayRead()) throw new Error('KELVO_MUTATION_IN_PROGRESS');
      await write(
        () => settle(retry),
        (error) => Promise.reject(error),
      );
    },

    /** After the lost write was settled elsewhere, or its wait closed: what is still typed may be saved all the same. */
    async loadSettled(): Promise<void> {
      const { draftId, record, dirty } = get();
      const reply = dirty && mayRead() ? await api[family.read](business.id, draftId).catch(() => null) : null;
      const saved = reply && get().draftId === draftId ? own(reply, draftId) : null;
      const isNewer = saved && saved.current_revision !== record?.current_revision;
      if (isNewer && holdsSent(get(), plan.present(saved))) set(presented(saved));
      await load();
    },

    edit(change: Partial<State>): void {
      const state = get();
      const isNew = Object.entries(change).some(([name, value]) => fieldsOf(state)[name] !== value);
      if (isActive && isNew && !isBlocked(state)) set({ ...change, dirty: true });
    },

    /** Shows another form at once. Reads that are still running belong to the one before. */
    show(change: Partial<State>): void {
      if (get().writing) return;
      begin();
      set({ ...change, busy: false, ...NOTHING_FAILED });
    },

    mayLeave(): boolean {
      const { writing, dirty } = get();
      if (dirty && !writing) refuse('SELLER_UNSAVED_LISTING');
      return !writing && !dirty;
    },

    /** Reads and writes until the returned function is called, be it for a pause: all that is typed and shown stays. */
    start(): () => void {
      isActive = true;
      void resume();
      return () => {
        isActive = false;
        pauses += 1;
        begin();
        if (!get().writing) mark({ busy: false });
      };
    },
  };
}

export type DraftPage<Held extends DraftRecord, State extends DraftState<Held>> = ReturnType<
  typeof createDraftPage<Held, State>
>;
