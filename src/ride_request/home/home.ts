import { createStore, type StoreApi } from 'zustand/vanilla';
import { api, getAuthGeneration } from '../../core_api/core_client';
import type { GeoPoint } from '../../location/distance';
import type { HomeRouteParams, PassengerRouteName, PassengerRoutes } from '../../navigation/routes';
import { clock } from '../../platform/clock';
import type { MapCameraHandle } from '../../platform/map.types';
import { createPassengerMapFareClient } from '../map_fare_client';
import type { PassengerMapFareQuote } from '../records';
import type { PassengerRideCreateOperationBinding } from '../ride_create_controls';
import { createSettledMapFareController } from '../settled_map_fare';
import { type HomeInputs, type HomeState, initialHomeState } from './home_state';

type Opening = <Name extends PassengerRouteName>(name: Name, params?: PassengerRoutes[Name]) => void;

/** What the screen needs of the navigator. */
export type HomeNavigation = {
  navigate: Opening;
  replace: Opening;
  setParams(params: HomeRouteParams): void;
  isFocused(): boolean;
  onFocusChange(listener: (isFocused: boolean) => void): () => void;
};

export type RideCreateStepResult =
  | { status: 'CREATED' }
  /** Refused for good: another request needs another key. */
  | { status: 'TERMINAL'; errorCode: string }
  | { status: 'TERMINAL_RIDE'; rideId: string; rideStatus: string }
  | { status: 'UNKNOWN'; reason: string };

type TimerName = 'notice' | 'hint' | 'recenter' | 'mapEditingEnd' | 'searchBlur' | 'liveRoute' | 'draftSave';

/** Starting a timer ends the one of the same name. */
function createTimers() {
  const running = new Map<TimerName, ReturnType<typeof setTimeout>>();
  const cancel = (name: TimerName) => clearTimeout(running.get(name));
  return {
    cancel,
    start(name: TimerName, delayMs: number, fire: () => void): void {
      cancel(name);
      running.set(name, setTimeout(fire, delayMs));
    },
    cancelAll(): void {
      for (const name of running.keys()) cancel(name);
    },
  };
}

/** Handles and marks of work under way. Nothing draws them and no reaction hangs on them. */
type HomeWork = {
  isRunning: boolean;
  camera: MapCameraHandle | null;
  followZoomApplied: boolean;
  lastFollow: { point: GeoPoint; atMs: number } | null;
  summaryLoadEpoch: number;
  summaryLoading: boolean;
  paymentCatalogEpoch: number;
  liveRoute: { pointsKey: string; abort: AbortController } | null;
  createOperation: { binding: PassengerRideCreateOperationBinding; promise: Promise<RideCreateStepResult> } | null;
  intentReloadInFlight: PassengerRideCreateOperationBinding | null;
  activeRideCheckRunning: boolean;
  /** Lets the reactions take what has changed now, and not after the present step. */
  react: () => void;
};

/** One home screen: its store and what it holds open. The flows are functions over it; `runHome` brings it to life. */
export function createHome(inputs: HomeInputs, navigation: HomeNavigation) {
  const store: StoreApi<HomeState> = createStore(() => initialHomeState(inputs, getAuthGeneration(), clock.now()));
  const work: HomeWork = {
    isRunning: false,
    camera: null,
    followZoomApplied: false,
    lastFollow: null,
    summaryLoadEpoch: 0,
    summaryLoading: false,
    paymentCatalogEpoch: 0,
    liveRoute: null,
    createOperation: null,
    intentReloadInFlight: null,
    activeRideCheckRunning: false,
    react: () => {},
  };
  return {
    store,
    get: store.getState,
    /** What changes nothing wakes nobody. */
    set(change: Partial<HomeState>): void {
      const state = store.getState();
      const names = Object.keys(change) as (keyof HomeState)[];
      if (names.some((name) => !Object.is(change[name], state[name]))) store.setState(change);
    },
    navigation,
    work,
    timers: createTimers(),
    mapFareClient: createPassengerMapFareClient(api),
    mapFareController: createSettledMapFareController<PassengerMapFareQuote>(),
  };
}

export type Home = ReturnType<typeof createHome>;

type Counter =
  | 'focusCount'
  | 'returnCount'
  | 'mapRegionChangeCount'
  | 'routeEditGeneration'
  | 'fareGeneration'
  | 'bonusPreviewRetryCount'
  | 'lifecycleGeneration';

export function raise(home: Home, counter: Counter): number {
  const next = home.get()[counter] + 1;
  home.set({ [counter]: next });
  return next;
}

export function setHomeState(home: Home, homeState: HomeState['homeState'], reason: string): void {
  if (home.get().homeState !== homeState) home.set({ homeState, homeStateReason: reason });
}
