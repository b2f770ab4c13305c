import type { MobileAppContext } from '../app_context/mobile_app_context';
import type { AppLanguage } from '../localisation/languages';
import type { ConnectivityMode } from '../route_guidance/connectivity';
import { derivedOf } from '../toolkit/screen/derived';
import { type CancellationState, initialCancellationState } from './cancellation/cancellation_state';
import { type FareState, initialFareState } from './fare/fare_state';
import { initialRuntimeRouteState, type RuntimeRouteState } from './files/runtime_route_state';
import { type GuidanceState, initialGuidanceState } from './guidance/guidance_state';
import { initialMapState, type MapState } from './map/map_state';
import { statusToPhase } from './record/phases';
import type { PassengerRideRecord } from './record/ride_record';
import { initialRoomState, type RoomState } from './room/room_state';
import { initialRouteState, type RouteState } from './route/route_state';
import { initialRouteEditState, type RouteEditState } from './route_edit/route_edit_state';
import { initialSafetyState, type SafetyState } from './safety/safety_state';
import { initialTruthState, type TruthState } from './truth/truth_state';

/** Fixed for the life of a store: another ride gets another screen. */
export type RideIdentity = { screenRideId: string; initialRide: PassengerRideRecord | null };

/** What the screen takes from the app around it. */
export type RideSurroundings = {
  context: MobileAppContext | null;
  language: AppLanguage;
  topInset: number;
  bottomInset: number;
  windowHeight: number;
  fontScale: number;
};

/** `id` names the event. */
export type ActiveRideToast = { id: string; kind: 'system' | 'auth' | 'chat'; title?: string; body: string };

type ShellState = {
  authGeneration: number;
  /** Unlike the other it stays when the token is only renewed. */
  signInGeneration: number;
  appActive: boolean;
  screenFocused: boolean;
  connectivityMode: ConnectivityMode;
  toast: ActiveRideToast | null;
  /** The toast is fading out. */
  toastLeaving: boolean;
  rootLayout: { width: number; height: number } | null;
  /** These are 0 until measured. */
  bottomSheetHeightPx: number;
  /** What the sheet covered when it was last folded. */
  foldedSheetHeightPx: number;
  navigationBannerHeightPx: number;
  searchWindowCardHeightPx: number;
  searchFootHeightPx: number;
  walkCardHeightPx: number;
  rideCheckPanelHeightPx: number;
  toastHeightPx: number;
  routeEditPanelHeightPx: number;
  /** No two screens share one. */
  mapViewEpoch: number;
  /** 0 before any style, negative while one loads, and higher with each that has loaded. */
  mapStyleEpoch: number;
  /** The map's finished frames are still wanted. */
  activeMapHandoffArmed: boolean;
};

export type RideState = RideIdentity &
  RideSurroundings &
  ShellState &
  TruthState &
  RoomState &
  RuntimeRouteState &
  RouteState &
  GuidanceState &
  MapState &
  CancellationState &
  FareState &
  RouteEditState &
  SafetyState;

export const derived = derivedOf<RideState>();

export function initialRideState(
  inputs: RideIdentity & RideSurroundings & Pick<ShellState, 'authGeneration' | 'signInGeneration' | 'mapViewEpoch'>,
): RideState {
  const { initialRide } = inputs;
  return {
    ...initialTruthState(),
    ...initialRoomState(),
    ...initialRuntimeRouteState(),
    ...initialRouteState(),
    ...initialGuidanceState(),
    ...initialMapState(),
    ...initialCancellationState(),
    ...initialFareState(),
    ...initialRouteEditState(),
    ...initialSafetyState(),
    ...inputs,
    rideRecord: initialRide,
    phase: statusToPhase(initialRide?.status, 'searching', initialRide),
    rideHydrated: initialRide !== null,
    rideTruthFresh: initialRide !== null,
    appActive: true,
    screenFocused: true,
    connectivityMode: 'online',
    toast: null,
    toastLeaving: false,
    rootLayout: null,
    bottomSheetHeightPx: 0,
    foldedSheetHeightPx: 0,
    navigationBannerHeightPx: 0,
    searchWindowCardHeightPx: 0,
    searchFootHeightPx: 0,
    walkCardHeightPx: 0,
    rideCheckPanelHeightPx: 0,
    toastHeightPx: 0,
    routeEditPanelHeightPx: 0,
    mapStyleEpoch: 0,
    activeMapHandoffArmed: true,
  };
}
