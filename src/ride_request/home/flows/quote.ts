/*
 * Gets the fare for the points on screen and keeps asking while a failure may pass. A change to
 * the trip or screen leads to a delayed request, while other flows call loadMapFare directly for
 * one without delay. The controller runs the load, which compares the home with the state it was
 * asked for after each wait and drops an outdated answer. Success goes to holdQuote; failure sets
 * the status and the flag that the repeating reactions watch.
 */
import { getActiveMobileAppContextCountryCode } from '../../../app_context/active_context';
import { mayWorkLater } from '../../../core_api/api_failure';
import { getApiBaseUrl, whileSamePerson } from '../../../core_api/core_client';
import { phoneClockErrorMs, serverNow } from '../../../core_api/server_clock';
import { useLocationPipelineStore } from '../../../location/location_store';
import { clock } from '../../../platform/clock';
import { network } from '../../../platform/network';
import { onceOnline, readAgain } from '../../../toolkit/once_online';
import { buildRequestLocationProof } from '../../places/pickup_proof';
import { isAuthoritativePreRideSessionAbsence, passengerMapFareRequestKey } from '../../quote/map_fare_quote';
import { MAP_FARE_SETTLE_MS } from '../../quote/settled_map_fare';
import type { PassengerMapFareQuote, PickupLocationProof, RideStop } from '../../records';
import type { Home } from '../home';
import { whenever } from '../home';
import type { HomeState } from '../home_state';
import { isLocalOrPrivateHost } from '../rules/addresses';
import {
  createRideRequestError,
  isPickupPolicyFailure,
  isRemotePickupFailure,
  isTokenFailure,
  pickupPolicyFailureKey,
  quoteFailureCode,
} from '../rules/failures';
import { fareScopeKey, isDestinationChosen, routePoints, routePointsKey, summaryScopeKey } from '../selectors';
import { stopName } from '../texts';
import { cancelSettledFare, clearPreRideQuote, holdQuote } from './held_quote';
import { notify } from './notices';
import { handleRemotePickupBlocked } from './pickup';

/**
 * A server on a local or private host is asked whatever the phone says of its connection.
 * Elsewhere a status that can't be read counts as offline.
 */
async function checkRoutingNetwork(): Promise<boolean> {
  if (isLocalOrPrivateHost(getApiBaseUrl())) return true;
  return network.read().then(
    ({ isConnected }) => isConnected,
    () => false,
  );
}

export const rideStop = (s: HomeState): RideStop | null =>
  s.stop && { ...s.stop, label: stopName(s), address: s.stopAddressLabel.trim() || undefined };

/** A proof ages, so every request that sends one takes it at that moment. */
export function requirePickupProof(): PickupLocationProof {
  // Throwing sends a missing proof down the same path as a refused quote: load catches it and
  // handleQuoteFailure picks the notice.
  const outcome = buildRequestLocationProof(useLocationPipelineStore.getState(), 'android', clock.now(), serverNow());
  if (!outcome.ok) throw createRideRequestError('pickup_location_proof_required');
  return outcome.proof;
}

function handleQuoteFailure(home: Home, failure: unknown): void {
  // Idle isn't awaited by isFareAwaited, so a token failure starts no round of repeated requests.
  if (isTokenFailure(failure)) {
    home.set({ mapFareStatus: 'idle' });
    return;
  }
  // isFareUnanswered is what separates a failure worth repeating from a final one; both show as
  // unavailable.
  home.set({
    mapFareStatus: 'unavailable',
    isFareUnanswered: mayWorkLater(failure),
    routeErrorCode: quoteFailureCode(failure),
  });
  if (isAuthoritativePreRideSessionAbsence(failure)) clearPreRideQuote(home);
  // Tested before the general pickup failures, because this one also moves the pickup back to the
  // phone and gives its own notice.
  if (isRemotePickupFailure(failure)) handleRemotePickupBlocked(home);
  else if (isPickupPolicyFailure(failure)) notify(home, pickupPolicyFailureKey(failure, phoneClockErrorMs()));
}

/** The price of the points on screen; null when there is none or it is no longer wanted. Never rejects. */
export async function loadMapFare(
  home: Home,
  { delayMs = 0, restoreExact = false } = {},
): Promise<PassengerMapFareQuote | null> {
  // The snapshot that stillCurrent compares with. Reading the home anew there is what reveals an
  // edit made during a wait.
  const asked = home.get();
  const isSamePerson = whileSamePerson();
  const points = routePoints(asked);
  const countryCode = getActiveMobileAppContextCountryCode();
  if (!points || !countryCode || !asked.screenVisible || !isDestinationChosen(asked)) return null;
  // Kept without the generation for lastLoadedFareScopeKey, while the request adds it: scope "a"
  // at generation 3 is sent as "a|3", and as "a|4" after the next raise.
  const scope = fareScopeKey(asked);
  const request = {
    ...points,
    scopeKey: `${scope}|${asked.fareGeneration}`,
    passengerId: asked.passengerId,
    countryCode,
    stop: rideStop(asked),
    precisionMode: asked.precisionMode,
    zoom: asked.mapZoom ?? undefined,
  };

  async function load(isLatest: () => boolean): Promise<PassengerMapFareQuote | null> {
    const stillCurrent = () => {
      const s = home.get();
      return (
        isLatest() &&
        s.screenVisible &&
        !s.ownershipTransferred &&
        isSamePerson() &&
        getActiveMobileAppContextCountryCode() === countryCode &&
        s.fareGeneration === asked.fareGeneration &&
        routePointsKey(s) === routePointsKey(asked)
      );
    };
    // The load may start after a delay, so it checks before it touches the state. Points are
    // tested again because a function declaration doesn't keep the narrowing done outside it.
    if (!points || !stillCurrent()) return null;
    home.set({ mapFareStatus: 'loading', routeLoading: true, pricingLoading: true, routeErrorCode: null });
    try {
      const isOnline = await checkRoutingNetwork();
      if (!stillCurrent()) return null;
      if (!isOnline) throw createRideRequestError('routing_unavailable');
      // Session and pricing are read after the network check, so they are the ones held when the
      // request goes out.
      const s = home.get();
      const quote = await home.mapFareClient.load({ ...request, locationProof: requirePickupProof() }, stillCurrent, {
        session: s.preRideSession,
        pricing: s.pricingSnapshot,
        allowReuse: s.lastLoadedFareScopeKey === scope && !restoreExact && !s.quoteRefreshRequired,
      });
      // An answer for points that have since changed must not reach holdQuote, or an old price
      // would stand beside the new trip.
      if (!quote || !stillCurrent()) return null;
      holdQuote(home, quote, points);
      home.set({ lastLoadedFareScopeKey: scope, mapFareStatus: 'ready', isFareUnanswered: false });
      return quote;
    } catch (failure) {
      if (stillCurrent()) handleQuoteFailure(home, failure);
      return null;
    } finally {
      // A load that was overtaken leaves both flags alone, since they now belong to the newer one.
      if (stillCurrent()) home.set({ routeLoading: false, pricingLoading: false });
    }
  }

  // An exact restore forgets what was loaded before, in the client as well as in the state, so
  // that the new answer can't rest on reuse.
  if (restoreExact) {
    home.mapFareController.cancel();
    home.mapFareClient.reset();
    home.set({ lastLoadedFareScopeKey: null });
  }
  // Only a press waits for nothing.
  home.set(delayMs > 0 ? { mapFareStatus: 'waiting' } : { mapFareStatus: 'loading', isFareUnanswered: false });
  return home.mapFareController.request(passengerMapFareRequestKey(request), load, delayMs);
}

/**
 * Lowering the flag ends the running round of repeats, so a changed trip starts again with short
 * pauses. The repeats call askOnceSettled themselves, which leaves the flag up.
 */
function askAnew(home: Home): void {
  home.set({ isFareUnanswered: false });
  askOnceSettled(home);
}

function askOnceSettled(home: Home): void {
  const s = home.get();
  cancelSettledFare(home);
  // Leaving the screen or changing the scope rules out reuse and marks a held price as due for
  // renewal. With nothing loaded yet, a null key doesn't count as a changed scope.
  if (!s.screenVisible || (s.lastLoadedFareScopeKey !== null && s.lastLoadedFareScopeKey !== fareScopeKey(s))) {
    home.mapFareClient.reset();
    home.set({ lastLoadedFareScopeKey: null, quoteRefreshRequired: true });
  }
  // Outside the choice of a destination nothing is asked for here; the route preview makes its own
  // requests.
  if (s.homeState === 'ADJUST_LOCATION' && s.adjustMode === 'destination' && summaryScopeKey(s)) {
    void loadMapFare(home, { delayMs: MAP_FARE_SETTLE_MS });
  }
}

/**
 * A repeated request passes through waiting and loading, and the flag stays up meanwhile; testing
 * for unavailable instead would end the round at each attempt.
 */
const isFareAwaited = (s: HomeState) =>
  s.homeState === 'ADJUST_LOCATION' && s.isFareUnanswered && s.mapFareStatus !== 'idle';

const askAgain = (home: Home) =>
  readAgain(async () => {
    // A request that is waiting or loading is left to finish. False is returned even after asking,
    // since the round ends through isFareAwaited and not through this result.
    if (home.get().mapFareStatus === 'unavailable') askOnceSettled(home);
    return false;
  });

export const quoteReactions = [
  whenever(
    (s) => [
      fareScopeKey(s),
      routePointsKey(s),
      s.screenVisible,
      s.homeState,
      s.stage,
      s.adjustMode,
      s.mapRegionChangeCount,
    ],
    askAnew,
  ),
  whenever(
    (s) => [s.mapFareStatus === 'unavailable'],
    (home) => (home.get().mapFareStatus === 'unavailable' ? onceOnline(() => askOnceSettled(home)) : undefined),
  ),
  // Goes on while a price is asked for again, so that the pauses grow.
  whenever(
    (s) => [isFareAwaited(s)],
    (home) => (isFareAwaited(home.get()) ? askAgain(home) : undefined),
  ),
];
