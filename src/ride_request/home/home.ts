import { api, getAuthGeneration, getSignInGeneration } from '../../core_api/core_client';
import { serverNow } from '../../core_api/server_clock';
import type { HomeRouteParams, PassengerRouteName, PassengerRoutes } from '../../navigation/routes';
import type { MapCameraHandle } from '../../platform/map.types';
import type { GeoPoint } from '../../toolkit/points';
import { reactionsOf } from '../../toolkit/screen/reactions';
import { createScreenStore } from '../../toolkit/screen/screen_store';
import { createTimers } from '../../toolkit/screen/timers';
import type { PassengerRideCreateOperationBinding } from '../create/ride_create_controls';
import { createPassengerMapFareClient } from '../quote/map_fare_client';
import { createSettledMapFareController } from '../quote/settled_map_fare';
import type { PassengerMapFareQuote } from '../records';
import { type HomeInputs, type HomeState, initialHomeState } from './home_state';

type Opening = <Name extends PassengerRouteName>(name: Name, params?: PassengerRoutes[Name]) => void;

/** What the screen needs of the navigator. */
export type HomeNavigation = {
  navigate: Opening;
  replace: Opening;
  setParams(params: HomeRouteParams): void;
  isFocused(): boolean;
  /** A ride's screen lies above this one. */
  isUnderRide(): boolean;
  onFocusChange(listener: (isFocused: boolean) => void): () => void;
};

export type RideCreateStepResult =
  | { status: 'CREATED' }
  /** Refused for good: another request needs another key. */
  | { status: 'TERMINAL'; errorCode: string }
  | { status: 'TERMINAL_RIDE'; rideId: string; rideStatus: string }
  | { status: 'UNKNOWN'; reason: string };

type TimerName =
  'notice' | 'hint' | 'recenter' | 'restedPin' | 'mapEditingEnd' | 'searchBlur' | 'liveRoute' | 'draftSave';

/** Handles and marks of work under way. Nothing draws them and no reaction hangs on them. */
type HomeWork = {
  isRunning: boolean;
  camera: MapCameraHandle | null;
  followZoomApplied: boolean;
  lastFollow: { point: GeoPoint; atMs: number } | null;
  /** The screen as it was when the sheet's button was pressed during a move of the map. */
  pressedInMove: HomeState | null;
  summaryLoadEpoch: number;
  summaryLoading: boolean;
  paymentCatalogEpoch: number;
  liveRoute: { pointsKey: string; abort: AbortController } | null;
  createOperation: { binding: PassengerRideCreateOperationBinding; promise: Promise<RideCreateStepResult> } | null;
  intentReloadInFlight: PassengerRideCreateOperationBinding | null;
  /** The request that was last sent from this screen. */
  sentKey: string | null;
  activeRideCheckRunning: boolean;
  /** When each throttled notice last showed. */
  noticeThrottle: Map<string, number>;
};

export const currentSession = () => ({ signIn: getSignInGeneration(), authGeneration: getAuthGeneration() });

/** One home screen: its store and what it holds open. The flows are functions over it; `runHome` brings it to life. */
export function createHome(inputs: HomeInputs, navigation: HomeNavigation) {
  const work: HomeWork = {
    isRunning: false,
    camera: null,
    followZoomApplied: false,
    lastFollow: null,
    pressedInMove: null,
    summaryLoadEpoch: 0,
    summaryLoading: false,
    paymentCatalogEpoch: 0,
    liveRoute: null,
    createOperation: null,
    intentReloadInFlight: null,
    sentKey: null,
    activeRideCheckRunning: false,
    noticeThrottle: new Map(),
  };
  return {
    ...createScreenStore(initialHomeState(inputs, currentSession(), serverNow())),
    navigation,
    work,
    timers: createTimers<TimerName>(),
    mapFareClient: createPassengerMapFareClient(api),
    mapFareController: createSettledMapFareController<PassengerMapFareQuote>(),
  };
}

export type Home = ReturnType<typeof createHome>;

export const whenever = reactionsOf<Home, HomeState>();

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
