import { createStore, type StoreApi } from 'zustand';
import { sleep } from '../../toolkit/back_off';
import { downloadBootstrapMapPack, downloadMissingMapPackParts } from '../download/map_pack_download';
import { mapInstallActivity } from '../install_activity';
import { requireConnectedOrThrow } from '../map_pack_catalog';
import { getActiveMapPackCountryCode } from '../map_pack_country';
import { isMapReady, type MapReadiness, readMapReadiness } from '../map_readiness';

export type MapPackGateState = {
  /** Null until the first check has finished. */
  readiness: MapReadiness | null;
  /** A download that this screen asked for. */
  downloading: boolean;
  /** An install that others asked for has ended, and `readiness` is still the answer from before it. */
  rechecking: boolean;
};

export type MapDownloadOutcome =
  | 'ready'
  /** The screen has moved on: nothing is to be said. */
  | 'dropped'
  | 'not_connected'
  | 'not_ready'
  | 'install_failed'
  | 'download_failed';

export type MapPackGate = {
  state: StoreApi<MapPackGateState>;
  /** Finds out what is installed, now and after every install that others ask for. Returns the function that ends it. */
  run: () => () => void;
  /** Installs the basic map, or with chunk ids a further region. */
  download: (chunkIds?: readonly string[]) => Promise<MapDownloadOutcome>;
};

/** Whose a check or a download is: nothing of an earlier one, or of another country, reaches the screen. */
type MapGateRequestOwner = { epoch: number; countryCode: string };

const isMapGateRequestOwnerCurrent = (owner: MapGateRequestOwner, epoch: number, countryCode: string | null) =>
  owner.epoch === epoch && owner.countryCode === countryCode;

/** Checks again after a moment: what was just written may take one to show among the phone's files. */
export async function retryMapPackReadiness(
  check: () => Promise<boolean>,
  { maxAttempts = 3, delayMs = 250 } = {},
): Promise<boolean> {
  const attempts = Math.max(1, Math.floor(maxAttempts));
  for (let attempt = 1; ; attempt += 1) {
    if (await check()) return true;
    if (attempt === attempts) return false;
    await sleep(Math.max(0, delayMs));
  }
}

/** The last answer for each country, so that a screen that comes back draws at once. */
const lastReadiness = new Map<string, MapReadiness>();

/** `isKnownMissing`: the caller has just looked at the files, so an earlier answer would be a wrong one. */
export function createMapPackGate(countryCode: string, { isKnownMissing }: { isKnownMissing: boolean }): MapPackGate {
  const state = createStore<MapPackGateState>(() => ({
    readiness: isKnownMissing ? null : (lastReadiness.get(countryCode) ?? null),
    downloading: false,
    rechecking: false,
  }));
  let epoch = 0;

  /** The newest check or download owns the screen, as long as the app is in its country. */
  function begin(): () => boolean {
    epoch += 1;
    const owner = { epoch, countryCode };
    return () => isMapGateRequestOwnerCurrent(owner, epoch, getActiveMapPackCountryCode());
  }

  function check(isCurrent: () => boolean): Promise<boolean> {
    return retryMapPackReadiness(async () => {
      if (!isCurrent()) return false;
      const readiness = await readMapReadiness(countryCode);
      if (!isCurrent()) return false;
      lastReadiness.set(countryCode, readiness);
      state.setState({ readiness, rechecking: false });
      return isMapReady(readiness);
    });
  }

  async function download(chunkIds?: readonly string[]): Promise<MapDownloadOutcome> {
    const isCurrent = begin();
    state.setState({ downloading: true, rechecking: false });
    try {
      await requireConnectedOrThrow();
      await (chunkIds
        ? downloadMissingMapPackParts({ countryCode, chunkIds })
        : downloadBootstrapMapPack({ countryCode }));
      const isReady = await check(isCurrent);
      if (!isCurrent()) return 'dropped';
      return isReady ? 'ready' : 'not_ready';
    } catch (failure) {
      if (!isCurrent()) return 'dropped';
      console.warn('[offline-map-pack] download failed', failure);
      return outcomeOf(failure);
    } finally {
      if (isCurrent()) state.setState({ downloading: false });
    }
  }

  return {
    state,
    run() {
      void check(begin());
      const stop = mapInstallActivity.subscribe((now, before) => {
        const hasEnded = before[countryCode] && !now[countryCode];
        if (!hasEnded || state.getState().downloading) return;
        state.setState({ rechecking: true });
        void check(begin());
      });
      return () => {
        stop();
        // A download goes on without the screen, and leaves its answer for the next one.
        if (!state.getState().downloading) epoch += 1;
      };
    },
    download,
  };
}

function outcomeOf(failure: unknown): MapDownloadOutcome {
  const code = failure instanceof Error ? failure.message : '';
  if (code === 'not_connected') return 'not_connected';
  return code === 'map_pack_install_failed' ? 'install_failed' : 'download_failed';
}
