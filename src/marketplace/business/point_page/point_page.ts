import { useContext, useEffect, useEffectEvent } from 'react';
import type { ScreenStore } from '../../../toolkit/screen/screen_store';
import { useBusinessVisual } from '../../../visual_kit/shop/looks';
import { type KelvoAPI, mayHoldWrite } from '../../runtime/api/kelvo_api';
import { errorCode, pressFailure, writeFailure } from '../../ui_kit/format/error_code';
import { FrameScrollContext } from '../../ui_kit/frame/frame_scroll';

export type PointPageState = {
  reading: boolean;
  writing: boolean;
  /** The runtime holds a write of this person whose result is unknown. */
  unresolved: boolean;
  /** Why the last press came to nothing. It stays until the next one, or until the write in its way is settled. */
  failure: string | null;
  /** Why the last read failed. */
  readFailure: string | null;
  /** Counts the failures that answered a press. */
  refusals: number;
  /** The unresolved write was sent from here, so that its ways out stand here and not in the frame too. */
  isOwnWrite: boolean;
};

export const IDLE: PointPageState = {
  reading: false,
  writing: false,
  unresolved: false,
  failure: null,
  readFailure: null,
  refusals: 0,
  isOwnWrite: false,
};

export const NOTHING_FAILED = { failure: null, readFailure: null };

export const shownFailure = ({ failure, readFailure }: PointPageState): string | null => failure ?? readFailure;

export const isBusy = ({ reading, writing }: PointPageState): boolean => reading || writing;

type Source<Reply> = {
  /** Rejects an answer that belongs to another business or point. */
  read(): Promise<Reply>;
  onRead(reply: Reply): void;
  onReadFailed?(): void;
  /** While this holds a read waits, as it does for the page's own write. */
  holdsReads?(): boolean;
  /** "Check" found the lost write applied. */
  onSettled?(): void;
};

/** The reads and the one write at a time of a page that sets a business or one of its points up. */
export function createPointPage<Reply>(
  api: KelvoAPI,
  { get, set }: { get: () => PointPageState; set: ScreenStore<PointPageState>['set'] },
  source: Source<Reply>,
) {
  let isOpen = false;
  let generation = 0;
  let isReadOwed = false;

  const refuse = (failure: string | null) => set({ failure, refusals: get().refusals + 1 });

  function dropRead(): void {
    generation += 1;
    set({ reading: false });
  }

  /** A test that holds until the page reads again, writes or closes. */
  function untilNext(): () => boolean {
    const own = generation;
    return () => own === generation;
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    set({ reading: true, readFailure: null });
    try {
      const reply = await source.read();
      if (isCurrent()) source.onRead(reply);
    } catch (error) {
      if (!isCurrent()) return;
      source.onReadFailed?.();
      set({ readFailure: errorCode(error) });
    }
  }

  async function load(): Promise<void> {
    isReadOwed = get().writing || Boolean(source.holdsReads?.());
    if (!isOpen || get().writing) return;
    dropRead();
    const isCurrent = untilNext();
    if (!isReadOwed) await read(isCurrent);
    const unresolved = await mayHoldWrite(api);
    if (!isCurrent()) return;
    // Settled elsewhere, a lost write takes with it why it was in the way.
    const isSettled = get().unresolved && !unresolved;
    set({ unresolved, reading: false, ...(isSettled && { failure: null }) });
  }

  async function catchUp(): Promise<void> {
    if (isReadOwed) await load();
  }

  async function alone<Reply>(work: () => Promise<Reply>): Promise<Reply> {
    // An answer from before the write mustn't land after it.
    isReadOwed ||= get().reading;
    dropRead();
    set({ writing: true, ...NOTHING_FAILED });
    try {
      return await work();
    } finally {
      set({ writing: false });
      void catchUp();
    }
  }

  const mayWrite = () => isOpen && !get().writing;

  return {
    /** Reads and writes are allowed until the returned function is called. */
    open(): () => void {
      isOpen = true;
      return () => {
        isOpen = false;
        dropRead();
      };
    },
    isOpen: () => isOpen,
    untilNext,
    load,
    /** For a press. */
    readAgain(): Promise<void> {
      set(NOTHING_FAILED);
      return load();
    },
    /** Reads something that the person asked to see beside it. */
    async consult<Facts>(ask: () => Promise<Facts>, onAnswer: (facts: Facts) => void): Promise<void> {
      dropRead();
      const isCurrent = untilNext();
      set({ reading: true, ...NOTHING_FAILED });
      try {
        const facts = await ask();
        if (isCurrent()) onAnswer(facts);
      } catch (error) {
        if (isCurrent()) refuse(pressFailure(api, error));
      }
      if (isCurrent()) set({ reading: false });
    },
    catchUp,
    refuse,
    /** Answers whether the write went through. */
    async command(write: () => Promise<unknown>): Promise<boolean> {
      if (!mayWrite() || get().unresolved) return false;
      return alone(() =>
        write().then(
          () => true,
          async (error) => {
            const unresolved = await mayHoldWrite(api);
            set({ unresolved, isOwnWrite: unresolved });
            refuse(writeFailure(error, unresolved));
            return false;
          },
        ),
      );
    },
    /** Runs what settles the lost write, and rejects while it stays. */
    async recover<Reply>(settle: () => Promise<Reply>): Promise<Reply> {
      if (!mayWrite()) throw new Error('KELVO_MUTATION_IN_PROGRESS');
      return alone(async () => {
        const reply = await settle();
        set({ unresolved: false, isOwnWrite: false });
        isReadOwed = true;
        if (reply !== undefined) source.onSettled?.();
        return reply;
      });
    },
  };
}

export type PointPage = ReturnType<typeof createPointPage>;

/** Keeps the page open while the session is active, and lets it read whenever the workspace has. */
export function usePointPage(page: Pick<PointPage, 'open' | 'load'>, enabled: boolean, refreshVersion = 0): void {
  useEffect(() => (enabled ? page.open() : undefined), [page, enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version asks for a read.
  useEffect(() => {
    if (enabled) void page.load();
  }, [page, enabled, refreshVersion]);
}

/** In the business look a page begins at the frame's top, with its notices; its main button is far below them. */
export function useScrollToTop(section: string, refusals: number): void {
  const look = useBusinessVisual();
  const scrollToTop = useContext(FrameScrollContext);
  const scroll = useEffectEvent(() => look && scrollToTop());
  // biome-ignore lint/correctness/useExhaustiveDependencies: these two alone ask for it.
  useEffect(() => void scroll(), [section, refusals]);
}
