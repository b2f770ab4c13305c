/*
 * Builds the object that one ride screen lives on. What is drawn or reacted to sits in the store;
 * handles and marks of running work sit beside it in `work`, whose starting values come from the
 * separate areas of the ride. Flows take the whole object, read and set the store, and open other
 * screens through `navigation`. Changes to `work` notify nobody, so anything the view depends on
 * has to go into the store.
 */
import { getAuthGeneration, getSignInGeneration } from '../core_api/core_client';
import type { PassengerRouteName, PassengerRoutes } from '../navigation/routes';
import { reactionsOf } from '../toolkit/screen/reactions';
import { createScreenStore } from '../toolkit/screen/screen_store';
import { createTimers } from '../toolkit/screen/timers';
import { initialCancellationWork } from './cancellation/cancellation_state';
import { initialFareWork } from './fare/fare_state';
import { initialGuidanceWork } from './guidance/guidance_state';
import { initialMapWork, type MapTimer } from './map/map_state';
import { initialRideState, type RideIdentity, type RideState, type RideSurroundings } from './ride_state';
import { PassengerDriverLocationLiveness } from './room/driver_liveness';
import { initialRoomWork } from './room/room_state';
import { initialRouteWork, type RouteTimer } from './route/route_state';
import { initialRouteEditWork } from './route_edit/route_edit_state';
import { initialSafetyWork } from './safety/safety_state';
import { PassengerRideTruthPollCoordinator } from './truth/poll_coordinator';
import { getPassengerRideTruthPollIntervalMs } from './truth/truth_rules';
import { initialTruthWork } from './truth/truth_state';

type Opening = <Name extends PassengerRouteName>(name: Name, params?: PassengerRoutes[Name]) => void;

export type ActiveMapHandoffResult = 'ready' | 'unavailable';

/** What the screen needs of the navigator and of the route that holds it. */
export type RideNavigation = {
  navigate: Opening;
  /**
   * Unlike `navigate`, this gives up the current route, so the ride is not left behind the new
   * screen.
   */
  replace: Opening;
  /** Leaves this one route on the stack. */
  reset: Opening;
  onActiveMapHandoffResolved(result: ActiveMapHandoffResult): void;
};

/**
 * Handed to the liveness watch, whose verdict reaches the view as `locationLive` in the store.
 */
const DRIVER_LIVE_GRACE_MS = 15_000;

/**
 * Kept outside the rides, so that each one created while the app runs starts with a number of its
 * own: the first gets 1, the next 2.
 */
let lastMapViewEpoch = 0;

/** One ride screen: its store and what it holds open. The flows are functions over it; `runActiveRide` starts it. */
export function createActiveRide(inputs: RideIdentity & RideSurroundings, navigation: RideNavigation) {
  // Both generations are read once, here. They record the session in which this ride was opened
  // and stay as they were unless a flow sets them.
  const screen = createScreenStore(
    initialRideState({
      ...inputs,
      authGeneration: getAuthGeneration(),
      signInGeneration: getSignInGeneration(),
      mapViewEpoch: ++lastMapViewEpoch,
    }),
  );
  /** Handles and marks of work under way. Nothing draws them and no reaction hangs on them. */
  const work = {
    screenMounted: false,
    committedHandoffCandidateKey: null as string | null,
    ...initialTruthWork(),
    ...initialRoomWork(),
    ...initialRouteWork(),
    ...initialGuidanceWork(),
    ...initialMapWork(),
    ...initialCancellationWork(),
    ...initialFareWork(),
    ...initialRouteEditWork(),
    ...initialSafetyWork(),
  };
  // The callbacks use `screen` and `work`, since the finished object does not exist yet while they
  // are made. The poll interval is worked out from the values at the moment it is asked for, so a
  // room that turns unhealthy or a catch-up that ends counts from the next question on.
  return {
    ...screen,
    navigation,
    work,
    timers: createTimers<'toast' | RouteTimer | MapTimer>(),
    driverLocationLiveness: new PassengerDriverLocationLiveness(DRIVER_LIVE_GRACE_MS, (locationLive) =>
      screen.set({ locationLive }),
    ),
    truthPollCoordinator: new PassengerRideTruthPollCoordinator(() =>
      getPassengerRideTruthPollIntervalMs({
        rideRoomHealthy: screen.get().rideRoomHealthy,
        searchProjectionCatchupActive: work.searchCatchupPollsLeft > 0,
      }),
    ),
  };
}

export type ActiveRide = ReturnType<typeof createActiveRide>;

/**
 * Binds the reaction helper to this ride and its state, so that reactions are checked against both
 * types.
 */
export const whenever = reactionsOf<ActiveRide, RideState>();

export type RideReaction = ReturnType<typeof whenever>;
