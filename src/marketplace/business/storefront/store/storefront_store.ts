/*
 * Holds the storefront state of one place and decides when a reply may change it. Reads that a
 * person asks for count as busy, while a wake only notes that a read is owed and lets it run once
 * nobody is typing, sending or using the camera. Commands pass through one runner that won't start
 * beside other work. Callers run `open` first and at the end call the function it returns, after
 * which late replies are dropped.
 */
import type { AppLanguage } from '../../../../localisation/languages';
import { createScreenStore } from '../../../../toolkit/screen/screen_store';
import { type KelvoAPI, mayHoldWrite } from '../../../runtime/api/kelvo_api';
import { errorCode, writeFailure } from '../../../ui_kit/format/error_code';
import { rows } from '../../../ui_kit/format/reads';
import { recoveryKind } from '../../../ui_kit/recovery/recovery_kind';
import { draftOf } from '../listing_draft';
import { offerRecord, previewRecord, type SellerOffer, subscriptionRecord } from '../offer_records';
import type { Place } from './storefront_place';
import { initialStorefront, isBusy, nothingRead, PAGE_SIZE, type StorefrontState } from './storefront_state';

type IsCurrent = () => boolean;

/** The reads of one place's storefront, and the runner that all its commands go through. */
export function createStorefront(api: KelvoAPI, place: Place, language: () => AppLanguage, scanReady = true) {
  const screen = createScreenStore(initialStorefront(scanReady));
  const { get, set } = screen;
  const { businessId, pointId } = place;
  /** Of all offers that this page has read. */
  const knownIds = new Set<string>();
  /** Rises when the page closes. */
  let generation = 0;
  // Numbers the loads, so that a slow reply to an earlier filter or page can't replace the list of
  // a later one.
  let listRead = 0;
  /** Rises with whatever the person does, which overtakes a read that nobody asked for. */
  let turn = 0;
  // Set by a wake and kept while work is going on, so that a read put off is made up for and not
  // lost.
  let isReadOwed = false;
  let isCatchingUp = false;
  let isPaused = false;

  function liveness(): IsCurrent {
    const own = generation;
    return () => own === generation;
  }

  function rejectPrivateAccess(failure: unknown, told: Partial<Pick<StorefrontState, 'error' | 'readError'>>): void {
    const kind = recoveryKind(failure);
    set(told);
    // During a pause the runtime refuses everything, which says nothing about the person's rights.
    if (!isPaused && (kind === 'auth' || kind === 'privacy')) set({ ...nothingRead(), accessLost: true });
  }

  /** For a read that the person waits for. */
  async function whileBusy(read: () => Promise<void>): Promise<void> {
    set({ reading: get().reading + 1, error: null, readError: null });
    try {
      await read();
    } finally {
      set({ reading: get().reading - 1 });
    }
  }

  async function read(isCurrent: IsCurrent, withOpened: boolean): Promise<void> {
    const { listOffset: offset, listQuery, statusFilter } = get();
    const query = { limit: PAGE_SIZE, offset, q: listQuery || undefined, status: statusFilter ?? undefined };
    try {
      const [list, terms] = await Promise.all([
        api.sellerOffers(businessId, { ...query, ...place.named }),
        pointId && !place.assisted ? api.sellerSubscription(businessId, pointId) : null,
      ]);
      const offers = offerRecord.array().parse(rows(list));
      // One foreign row fails the whole reply before anything is set, so the earlier list stays in
      // place beside the new `readError`.
      if (!offers.every(place.own)) throw new Error('SELLER_LISTING_SCOPE_CHANGED');
      const subscription = subscriptionRecord.nullable().parse(terms);
      const unresolved = await mayHoldWrite(api);
      if (!isCurrent()) return;
      // Only a write that has just settled takes its error along; otherwise a background read
      // would wipe out the reason for a refused press.
      const isSettled = get().unresolved && !unresolved;
      set({ offers, subscription, unresolved, accessLost: false, readError: null, ...(isSettled && { error: null }) });
      for (const { id } of offers) knownIds.add(id);
      const { offer } = get();
      // This replaces the draft in the editor. A plain `load` passes false, so a change of filter
      // leaves typed text alone.
      if (withOpened && offer) await detail(offer.id, false, isCurrent);
    } catch (failure) {
      if (isCurrent()) rejectPrivateAccess(failure, { readError: errorCode(failure) });
    }
  }

  function load(query: Partial<Pick<StorefrontState, 'listOffset' | 'listQuery' | 'statusFilter'>> = {}) {
    const isOpen = liveness();
    const own = ++listRead;
    set(query);
    return whileBusy(() => read(() => isOpen() && own === listRead, false));
  }

  function install(offer: SellerOffer, keepDraft = false): void {
    if (!place.own(offer)) throw new Error('SELLER_LISTING_SCOPE_CHANGED');
    knownIds.add(offer.id);
    const { offer: before, history, preview } = get();
    const isSame = before?.id === offer.id;
    // History holds only for the same offer at the same revision: a step from 3 to 4 empties it,
    // while the preview stays until `detail` has read its successor.
    set({
      offer,
      choosing: false,
      editorOpen: true,
      sent: null,
      preview: isSame ? preview : null,
      history: isSame && before.current_revision === offer.current_revision ? history : [],
      ...(!keepDraft && { draft: draftOf(offer, language()), dirty: false }),
    });
  }

  async function detail(id: string, keepDraft = false, isCurrent = liveness()): Promise<void> {
    const offer = offerRecord.parse(await api.sellerOffer(businessId, id));
    // An offer installed after access was lost would bring back what `rejectPrivateAccess` has
    // cleared.
    if (!isCurrent() || get().accessLost) return;
    install(offer, keepDraft);
    try {
      const preview = previewRecord.parse(await api.sellerPreview(businessId, id));
      if (!place.own(preview) || preview.revision !== offer.current_revision) {
        throw new Error('SELLER_LISTING_REVISION_CHANGED');
      }
      if (isCurrent()) set({ preview });
    } catch (failure) {
      if (!isCurrent()) return;
      set({ preview: null });
      rejectPrivateAccess(failure, { readError: errorCode(failure) });
    }
  }

  /** One at a time. Only what sends nothing new may run while a result is unknown. */
  async function command<Reply>(
    work: () => Promise<Reply>,
    followUp?: (reply: Reply) => unknown,
    allowUnresolved = false,
  ): Promise<boolean> {
    const state = get();
    if (state.accessLost || isBusy(state) || (state.unresolved && !allowUnresolved)) return false;
    const isOpen = liveness();
    set({ commandInFlight: true, error: null, readError: null });
    try {
      const reply = await work();
      if (isOpen()) await followUp?.(reply);
      return isOpen();
    } catch (failure) {
      // A write that was already pending before this command must not be told as this command's
      // own loss.
      const isOwnLoss = !state.unresolved && (await mayHoldWrite(api));
      if (isOpen()) rejectPrivateAccess(failure, { error: writeFailure(failure, isOwnLoss) });
      set({ refusals: get().refusals + 1 });
      return false;
    } finally {
      // The await ends before `set` runs, so both fields change together and writing can't open
      // for a moment on an outdated `unresolved`.
      set({ unresolved: await mayHoldWrite(api), commandInFlight: false });
    }
  }

  const isAtWork = (state: StorefrontState) => isBusy(state) || state.dirty || state.cameraOpen;

  /** Turns nothing off, and yields to whatever the person begins meanwhile. */
  async function catchUp(): Promise<void> {
    if (!isReadOwed || isCatchingUp || isPaused || isAtWork(get())) return;
    isReadOwed = false;
    isCatchingUp = true;
    const isOpen = liveness();
    const own = turn;
    const isCurrent = () => isOpen() && own === turn;
    await read(isCurrent, true);
    isCatchingUp = false;
    // What overtook this read also made its result void, so it is owed again. The call below runs
    // it, or returns at once if the person is still at work; the subscription in `open` then tries
    // later.
    isReadOwed ||= own !== turn;
    if (isOpen()) await catchUp();
  }

  async function wake(): Promise<void> {
    isReadOwed = true;
    // Another page may have settled the write, and unsaved edits must not stay locked by it.
    if (get().unresolved && get().dirty && !isBusy(get())) set({ unresolved: await mayHoldWrite(api) });
    await catchUp();
  }

  return {
    ...screen,
    api,
    place,
    language,
    knownIds,
    liveness,
    whileBusy,
    load,
    readAgain: () => whileBusy(() => read(liveness(), true)),
    install,
    detail,
    command,
    wake,
    /** Reads until the returned function is called. */
    open(): () => void {
      const stop = screen.store.subscribe((state, before) => {
        // The closing of an offer counts as a turn too, or a catch-up already on its way could
        // open it again.
        if (isAtWork(state) || (before.offer && !state.offer)) turn += 1;
        else if (isAtWork(before)) queueMicrotask(catchUp);
      });
      void load();
      return () => {
        stop();
        generation += 1;
        isReadOwed = false;
      };
    },
    /** Reads nothing by itself until the returned function is called. */
    pause(): () => void {
      isPaused = true;
      // This overtakes a catch-up under way: its reply is dropped and the read is owed until the
      // resume.
      turn += 1;
      return () => {
        isPaused = false;
        void catchUp();
      };
    },
    async mayLeave(): Promise<boolean> {
      const mayLeave = !get().commandInFlight && !get().dirty;
      if (!mayLeave) set({ error: 'SELLER_UNSAVED_LISTING', refusals: get().refusals + 1 });
      return mayLeave;
    },
  };
}

export type Storefront = ReturnType<typeof createStorefront>;
