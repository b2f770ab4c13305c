import { createStore, type StoreApi } from 'zustand';
import { mayWorkLater, toSafeApiFailureDiagnostic } from '../core_api/api_failure';
import { getAccessToken, subscribeSession } from '../core_api/core_client';
import { mobileAppContextAPI } from '../core_api/endpoints/mobile_app_context_api';
import { usersAPI } from '../core_api/endpoints/users_api';
import { serverNow } from '../core_api/server_clock';
import { type LocationFix, type LocationPipelineState, useLocationPipelineStore } from '../location/location_store';
import { appState } from '../platform/app_state';
import { clock } from '../platform/clock';
import { readAgain } from '../toolkit/once_online';
import { createQueue } from '../toolkit/turns';
import { setActiveMobileAppContext } from './active_context';
import {
  countryFix,
  type LocationReadiness,
  LocationReadinessError,
  requireMobileContextLocation,
  shouldRefreshCountryContextForLocation,
} from './context_location';
import { getMobileArtifactProfileRequest } from './context_request';
import { type MobileAppContext, type MobileCountry, normalizeMobileAppContext } from './mobile_app_context';
import { prepareRegionalMap } from './regional_preparation';
import { canCommitPassengerCountryContext } from './ride_country_lock';
import { loadStoredMobileAppContext, persistMobileAppContext } from './stored_context';

export type LocationIssue = 'locating' | LocationReadiness | 'unsupported' | 'context_error';

export type ResolvedLocation = Pick<LocationFix, 'latitude' | 'longitude' | 'accuracy'>;

export type MobileAppContextValue = {
  /** May come from an earlier start; `status` and `freshCountryCode` tell whether it is confirmed. */
  context: MobileAppContext | null;
  /** Whether the stored context has been read. */
  ready: boolean;
  status: 'loading' | 'ready' | 'blocked';
  initialResolutionComplete: boolean;
  /** The country confirmed by the latest resolution; null while one runs and after one failed. */
  freshCountryCode: MobileCountry | null;
  resolvedLocation: ResolvedLocation | null;
  /** Why no confirmed context is there. */
  locationIssue: LocationIssue | null;
  /** Resolves the context anew; null when that failed or was overtaken. */
  refresh: () => Promise<MobileAppContext | null>;
};

export function contextFailureState(failure: unknown): LocationIssue {
  if (failure instanceof LocationReadinessError) return failure.state;
  const { code } = toSafeApiFailureDiagnostic(failure);
  return code === 'country_context_unsupported' ? 'unsupported' : 'context_error';
}

/** A few wrong fixes in a row would else take away the screen that somebody types in. */
const LONGEST_STRAY_MS = 10_000;

/** How long the phone may take for a fix that the filter stands by. */
const BETTER_FIX_LIMIT_MS = 5_000;

/** Any after none. After one that the filter doesn't stand by, since it is rough or may be wrong, one that it does. */
type AwaitedFix = 'any' | 'filtered' | null;

export type MobileAppContextOwner = {
  value: StoreApi<MobileAppContextValue>;
  /** Keeps the context current until the returned function is called. */
  run: () => () => void;
};

/** Decides with the server in which country the passenger is. Only the newest resolution may change the value. */
export function createMobileAppContextOwner(): MobileAppContextOwner {
  let sequence = 0;
  const inTurn = createQueue();
  /** The fix that would be asked about at once. */
  let awaitedFix: AwaitedFix = null;
  let lastMoveAt = 0;
  /** Since when the newest fixes lie far from the confirmed place, and the filter doesn't stand by them. */
  let strayedAt: number | null = null;
  let endRetries: (() => void) | null = null;

  const value = createStore<MobileAppContextValue>()(() => ({
    context: null,
    ready: false,
    status: 'loading',
    initialResolutionComplete: false,
    freshCountryCode: null,
    resolvedLocation: null,
    locationIssue: 'locating',
    refresh,
  }));

  function refresh(): Promise<MobileAppContext | null> {
    stopRetrying();
    value.setState({ status: 'loading', locationIssue: 'locating', freshCountryCode: null });
    return resolve();
  }

  function stopRetrying(): void {
    endRetries?.();
    endRetries = null;
  }

  async function resolve(): Promise<MobileAppContext | null> {
    sequence += 1;
    const number = sequence;
    const isCurrent = () => sequence === number;
    awaitedFix = null;
    let betterFix: AwaitedFix = 'any';
    try {
      let fix = await requireMobileContextLocation();
      betterFix = fix === useLocationPipelineStore.getState().location ? null : 'filtered';
      if (!isCurrent()) return null;
      const ask = (from: LocationFix) => requestContext(from, `${clock.now()}-${number}`);
      // After a start the stored context may not have been read yet.
      const known = betterFix && (value.getState().context ?? (await loadStoredMobileAppContext()));
      let answer = ask(fix);
      // A rough fix may lie across a border from who sits near it.
      if (known && (await isElsewhere(answer, known)) && isCurrent()) {
        const better = await findFilteredFix();
        if (!isCurrent()) return null;
        if (better) {
          [fix, betterFix] = [better, null];
          answer = ask(better);
        }
      }
      const context = await answer;
      if (!isCurrent()) return null;
      if (!canCommitPassengerCountryContext(context.country_code)) {
        throw new Error('active_ride_country_snapshot_preserved');
      }
      if (getAccessToken()) await writeOperatingContext(context, isCurrent);
      if (!isCurrent()) return null;
      commit(context, fix);
      awaitedFix = betterFix;
      await persistMobileAppContext(context);
      if (sequence === number) {
        prepareRegionalMap({ countryCode: context.country_code, location: fix });
      }
      return context;
    } catch (failure) {
      if (!isCurrent()) return null;
      const issue = contextFailureState(failure);
      // After a mere move the known country holds until the server has answered.
      const holds = value.getState().status === 'ready' && (mayWorkLater(failure) || issue === 'unavailable');
      if (!holds) block(issue);
      // A visit to the settings ends in a refresh.
      awaitedFix = issue === 'approximate' ? null : betterFix;
      // The reason stays in view during these tries: it would flicker.
      if (mayWorkLater(failure)) endRetries ??= readAgain(async () => (await resolve()) !== null);
      else stopRetrying();
      return null;
    }
  }

  /** One write at a time and in order, so that the server ends up with the newest. */
  function writeOperatingContext(context: MobileAppContext, isCurrent: () => boolean): Promise<unknown> {
    return inTurn(async () => {
      if (!isCurrent()) return;
      await usersAPI.updateOperatingContext({ country_code: context.country_code, city_code: context.city_code });
    });
  }

  function commit(context: MobileAppContext, { latitude, longitude, accuracy }: LocationFix): void {
    stopRetrying();
    setActiveMobileAppContext(context);
    value.setState({
      context,
      status: 'ready',
      freshCountryCode: context.country_code,
      resolvedLocation: { latitude, longitude, accuracy },
      locationIssue: null,
    });
  }

  function block(issue: LocationIssue): void {
    value.setState({ status: 'blocked', locationIssue: issue, freshCountryCode: null });
  }

  function followLocation(state: LocationPipelineState): void {
    if (state.status === 'services_off' || state.status === 'permission_denied') {
      sequence += 1;
      stopRetrying();
      block(state.status);
      awaitedFix = 'any';
      return;
    }
    const fix = countryFix(state, clock.now(), serverNow());
    if (!fix) return;
    const { status, resolvedLocation: anchor } = value.getState();
    const now = clock.monotonic();
    const isFiltered = fix === state.location;
    const isAwaited = awaitedFix === 'any' || (awaitedFix === 'filtered' && isFiltered);
    const move = { coords: fix, anchor, now, lastTriggeredAt: lastMoveAt };
    const hasMoved = shouldRefreshCountryContextForLocation(move);
    strayedAt = hasMoved && !isFiltered ? (strayedAt ?? now) : null;
    const mayBeWrong = status === 'ready' && strayedAt !== null && now - strayedAt < LONGEST_STRAY_MS;
    if (!isAwaited && (!hasMoved || mayBeWrong)) return;
    lastMoveAt = now;
    // Whatever stands on the screen stays until there is an answer, except that no place was found.
    void (status === 'blocked' && awaitedFix === 'any' ? refresh() : resolve());
  }

  function run(): () => void {
    let ended = false;
    const begin = async () => {
      const stored = await loadStoredMobileAppContext();
      if (ended) return;
      if (stored && !value.getState().context) {
        setActiveMobileAppContext(stored);
        value.setState({ context: stored });
      }
      value.setState({ ready: true });
      await refresh();
      if (!ended) value.setState({ initialResolutionComplete: true });
    };
    const subscriptions = [
      subscribeSession(() => void refresh()),
      appState.subscribe((state) => state === 'active' && void refresh()),
      useLocationPipelineStore.subscribe(followLocation),
    ];
    void begin();
    return () => {
      ended = true;
      sequence += 1;
      stopRetrying();
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }

  return { value, run };
}

/** In another country than the known one, be it one without the service. */
const isElsewhere = (answer: Promise<MobileAppContext>, known: MobileAppContext): Promise<boolean> =>
  answer.then(
    ({ country_code }) => country_code !== known.country_code,
    (failure) => contextFailureState(failure) === 'unsupported',
  );

/** Null when the filter stands by none of this moment, and none comes soon. */
async function findFilteredFix(): Promise<LocationFix | null> {
  const { getState } = useLocationPipelineStore;
  const filtered = (state: LocationPipelineState) => {
    const fix = countryFix(state, clock.now(), serverNow());
    return fix === state.location ? fix : null;
  };
  await getState().ensureFix({ timeoutMs: BETTER_FIX_LIMIT_MS, isEnough: (state) => filtered(state) !== null });
  return filtered(getState());
}

/** How the server may have come to a country that counts as confirmed. */
const CONFIRMED_BY: ReadonlySet<string | null> = new Set(['gps', 'dev_location_preset']);

async function requestContext(fix: LocationFix, resolutionId: string): Promise<MobileAppContext> {
  const reply = await mobileAppContextAPI.get({
    ...getMobileArtifactProfileRequest(),
    latitude: fix.latitude,
    longitude: fix.longitude,
    location_accuracy_m: fix.accuracy,
    resolution_id: resolutionId,
  });
  const context = normalizeMobileAppContext(reply);
  if (context && context.resolution_id !== resolutionId) throw new Error('location_resolution_mismatch');
  if (!context || context.fallback_used || !CONFIRMED_BY.has(context.context_resolution)) {
    throw new Error('unconfirmed_location_context');
  }
  return context;
}
