/*
 * Brings a ride screen to life and shuts it down again. It gathers the reactions of the ride's
 * parts into one ordered list, adds a few of its own for the country lock, connectivity and
 * timings, and starts them after the first state is filled in. Subscriptions keep sign-in state
 * and app activity up to date in the ride's state, which the reactions watch. The returned
 * function undoes all of it and has to be called when the screen goes.
 */
import {
  lockPassengerCountryForActiveRide,
  unlockPassengerCountryForActiveRide,
} from '../app_context/ride_country_lock';
import {
  getAuthGeneration,
  getSignInGeneration,
  subscribeAuthGeneration,
  subscribeSignInGeneration,
} from '../core_api/core_client';
import { appState } from '../platform/app_state';
import { getEffectiveConnectivityMode } from '../route_guidance/connectivity';
import { flushPassengerProductionTiming } from '../route_guidance/navigation_timing';
import { trimmed } from '../toolkit/lenient_values';
import { startReactions } from '../toolkit/screen/reactions';
import { type ActiveRide, whenever } from './active_ride';
import { fareReactions, fareScopeReactions } from './fare/fare_reactions';
import { runtimeRouteRestoreReaction } from './files/runtime_route';
import { rideFilesReaction } from './files/saved_ride';
import { voiceReactions } from './guidance/voice';
import { handoffReactions } from './handoff';
import { sheetHeightReaction } from './layout';
import { mapReactions } from './map/map_reactions';
import type { RideState } from './ride_state';
import { driverPositionReactions } from './room/driver_position';
import { ownPositionReactions } from './room/own_position';
import { rideRoomReaction } from './room/ride_room';
import { routeReactions } from './route/route_reactions';
import { safetyReactions } from './safety/safety_reactions';
import { countryCode } from './selectors';
import { continuationReactions } from './truth/continuation';
import { earlyCompleteReaction } from './truth/early_complete';
import { exitReactions } from './truth/exits';
import { passengerExitReaction } from './truth/passenger_exit';
import { pickupWaitReaction } from './truth/pickup_wait';
import { pollReactions } from './truth/poll';
import { profileReaction } from './truth/profile';
import { stopsReaction } from './truth/stops';
import { unreadOfferReaction } from './truth/unread_offer';

/**
 * The longest that collected timings wait while the screen is open.
 */
const TIMING_FLUSH_MS = 15_000;

/** Only a record that names none leaves it to the phone: near a border a rough fix would shut the right country out. */
const countryOfRide = (s: RideState) => (s.rideRecord ? trimmed(s.rideRecord.country_code) || countryCode(s) : '');

function lockCountry(ride: ActiveRide) {
  // The state is read once and kept, so the unlock names the same ride as the lock even if the
  // screen's ride has changed since.
  const s = ride.get();
  lockPassengerCountryForActiveRide(s.screenRideId, countryOfRide(s));
  return () => unlockPassengerCountryForActiveRide(s.screenRideId);
}

async function probeConnectivity(ride: ActiveRide, isCurrent: () => boolean): Promise<void> {
  const connectivityMode = await getEffectiveConnectivityMode();
  // The probe may finish after its reaction is outdated, and its result is then dropped.
  if (isCurrent()) ride.set({ connectivityMode });
}

/**
 * The last flush on ending sends what has gathered since the latest tick, up to 15 seconds of
 * timings.
 */
function flushTimings() {
  const timer = setInterval(flushPassengerProductionTiming, TIMING_FLUSH_MS);
  return () => {
    clearInterval(timer);
    flushPassengerProductionTiming();
  };
}

/** Everything that the screen does by itself. The order matters: a reset comes before what binds or leaves. */
const reactions = [
  whenever((s) => [countryOfRide(s)], lockCountry),
  profileReaction,
  ...fareScopeReactions,
  whenever(() => [], flushTimings),
  ...pollReactions,
  sheetHeightReaction,
  ...continuationReactions,
  whenever(() => [], probeConnectivity),
  rideFilesReaction,
  ...exitReactions,
  ...driverPositionReactions,
  earlyCompleteReaction,
  passengerExitReaction,
  unreadOfferReaction,
  stopsReaction,
  pickupWaitReaction,
  rideRoomReaction,
  ...ownPositionReactions,
  runtimeRouteRestoreReaction,
  ...routeReactions,
  ...voiceReactions,
  ...fareReactions,
  ...safetyReactions,
  ...mapReactions,
  ...handoffReactions,
];

/** Lets the screen listen and react until the returned function is called. */
export function runActiveRide(ride: ActiveRide): () => void {
  // Set before the reactions start, so that what they run already finds the screen mounted.
  ride.work.screenMounted = true;
  // The present values are read here because the subscriptions below serve later changes. Without
  // this the reactions would start from whatever the state held before.
  ride.set({
    authGeneration: getAuthGeneration(),
    signInGeneration: getSignInGeneration(),
    appActive: appState.current() === 'active',
  });
  // The reactions come last in the list, so they start with the subscriptions in place.
  const endings = [
    subscribeAuthGeneration((authGeneration) => ride.set({ authGeneration })),
    subscribeSignInGeneration((signInGeneration) => ride.set({ signInGeneration })),
    appState.subscribe((state) => ride.set({ appActive: state === 'active' })),
    startReactions(ride, reactions),
  ];
  return () => {
    // Cleared first, so that work run by the endings already sees the screen as gone.
    ride.work.screenMounted = false;
    for (const end of endings) end();
    // Comes after the reactions have ended, so a timer set during their ending is cancelled too.
    ride.timers.cancelAll();
    ride.driverLocationLiveness.clear(false);
  };
}
