import { createStore, type StoreApi } from 'zustand';
import { steadyAppState } from '../../platform/system_dialogs';
import { isPhoneAlmostFull } from '../../toolkit/phone_room';
import type { MapPackInstallStage } from '../download/download_progress';
import { mapInstallActivity } from '../install_activity';

export type MapInstallReport = { stage: MapPackInstallStage; written?: number; expected?: number };

/** What a screen that needs the offline map knows of it. */
export interface MapBootstrapAdapter {
  /** `isCurrentOwner` lets it stop what it does on the side for a screen that has gone. */
  read(
    country: string,
    onStage: (stage: string) => void,
    isCurrentOwner: () => boolean,
  ): Promise<{ available: boolean; mapReady: boolean; graphReady: boolean }>;
  install(country: string, onProgress: (report: Partial<MapInstallReport>) => void): Promise<unknown>;
}

export type MapBootstrapStatus =
  'checking' | 'installing' | 'failed' | 'failedOnFullPhone' | 'checkFailed' | 'missing' | 'unavailable' | 'ready';

export type MapBootstrapState = { status: MapBootstrapStatus; phase: string; progress: MapInstallReport };

export type MapBootstrap = {
  state: StoreApi<MapBootstrapState>;
  /**
   * Checks now, at every return to the app (but not after one of its own system dialogs) and after every install that
   * others asked for. Returns the function that ends it.
   */
  run: (isCurrentOwner: () => boolean) => () => void;
  install: () => Promise<void>;
  retry: () => void;
};

const READ_LIMIT_MS = 15_000;
const start: MapBootstrapState = { status: 'checking', phase: 'catalog', progress: { stage: 'catalog' } };

/** Finds out whether one country's map and routes are on the phone, and installs them on request. */
export function createMapBootstrap(country: string, adapter: MapBootstrapAdapter): MapBootstrap {
  const state = createStore<MapBootstrapState>(() => start);
  let isOwner = () => false;
  let isActive = false;
  let installing = false;
  /** Moves on at every new start, so that answers to earlier questions are dropped. */
  let epoch = 0;
  let reading: ReturnType<MapBootstrapAdapter['read']> | null = null;
  const limits = new Set<ReturnType<typeof setTimeout>>();

  const isShown = () => isActive && isOwner();

  /** A second question joins the first while that is still open. */
  function askAdapter() {
    const onStage = (phase: string) => {
      if (isShown()) state.setState({ phase });
    };
    if (reading) return reading;
    const own = Promise.resolve()
      .then(() => adapter.read(country, onStage, isShown))
      .finally(() => {
        if (reading === own) reading = null;
      });
    reading = own;
    return own;
  }

  function read(): void {
    const own = epoch;
    const isCurrent = () => own === epoch && isShown();
    if (!isCurrent()) return;
    // Content that shows stays, with all that is typed into it, until the files are found to be gone.
    const wasReady = state.getState().status === 'ready';
    if (!wasReady) state.setState({ status: 'checking' });
    const fail = () => {
      if (isCurrent() && !wasReady) state.setState({ status: 'checkFailed' });
    };
    const limit = setTimeout(fail, READ_LIMIT_MS);
    limits.add(limit);
    askAdapter()
      .then(({ available, mapReady, graphReady }) => {
        // An answer that comes after the limit still counts.
        const status = mapReady && graphReady ? 'ready' : available ? 'missing' : 'unavailable';
        if (isCurrent()) state.setState({ status });
      }, fail)
      .finally(() => {
        clearTimeout(limit);
        limits.delete(limit);
      });
  }

  function handleAppState(isNowActive: boolean): void {
    isActive = isNowActive;
    epoch += 1;
    if (!isActive) return;
    if (installing) state.setState({ status: 'installing' });
    else read();
  }

  /** A question that is still open may have looked at the files before they were all there. */
  function readAnew(): void {
    epoch += 1;
    reading = null;
    read();
  }

  return {
    state,
    run(isCurrentOwner) {
      let isMounted = true;
      isOwner = () => isMounted && isCurrentOwner();
      const stop = steadyAppState.subscribe((value) => handleAppState(value === 'active'));
      handleAppState(steadyAppState.current() === 'active');
      const stopWatching = mapInstallActivity.subscribe((now, before) => {
        const hasEnded = before[country] && !now[country];
        const isOpen = state.getState().status === 'ready' && !reading;
        if (hasEnded && !installing && !isOpen) readAnew();
      });
      return () => {
        isMounted = false;
        epoch += 1;
        stop();
        stopWatching();
        for (const limit of limits) clearTimeout(limit);
        limits.clear();
      };
    },
    async install() {
      if (installing || !isShown()) return;
      installing = true;
      state.setState({ status: 'installing', progress: start.progress });
      const failure = await adapter
        .install(country, (report) => {
          if (isShown()) state.setState((all) => ({ progress: { ...all.progress, ...report } }));
        })
        .then(
          () => null,
          async () => ((await isPhoneAlmostFull()) ? 'failedOnFullPhone' : 'failed'),
        );
      installing = false;
      if (!isShown()) return;
      if (failure) state.setState({ status: failure });
      else readAnew();
    },
    retry() {
      if (installing || !isShown()) return;
      epoch += 1;
      read();
    },
  };
}
