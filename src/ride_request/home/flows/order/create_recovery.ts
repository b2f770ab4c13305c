import { whileSamePerson } from '../../../../core_api/core_client';
import { ridesAPI } from '../../../../core_api/endpoints/rides_api';
import { resolvePassengerActiveRideRoute, rideIdOf } from '../../../../navigation/active_ride_lookup';
import { readAgain } from '../../../../toolkit/once_online';
import { LOCAL_STORAGE_LOAD, passengerRideCreateLoadDecision } from '../../../create/ride_create_controls';
import {
  isRideCreateIntentLost,
  loadPassengerRideCreateIntent,
  retireSettledRideCreateIntents,
} from '../../../create/ride_create_intent_store';
import { type Home, raise, setHomeState, whenever } from '../../home';
import { noRideCreate } from '../../home_state';
import { requestHintCopy } from '../../request_hint_copy';
import { isPreview, summaryFailed, summaryReady, summaryScopeKey } from '../../selectors';
import { notify, showNotice } from '../notices';
import { beginTripAnew, resetHomeRequest } from '../reset';
import { backFromRoutePreview } from '../route_preview';
import { bindRideCreateOperation, canCommitRideCreateOperation } from './create_binding';
import { giveUpScreenTo, keepUnknownReason, reconcileRideCreateIntentOnce } from './create_send';

/** Looks on the phone for a request whose outcome isn't proved, and asks the server about it. It never posts. */
async function reloadRideCreateIntent(home: Home, source: 'hydrate' | 'return' | 'manual'): Promise<void> {
  const binding = bindRideCreateOperation(home, LOCAL_STORAGE_LOAD);
  if (!binding) {
    home.set({ intentState: source === 'hydrate' ? 'HYDRATING' : 'UNKNOWN', recoveryReason: 'CONTEXT_NOT_READY' });
    return;
  }
  if (home.work.intentReloadInFlight) return;
  home.work.intentReloadInFlight = binding;
  home.set({ rideCreateRecoveryBusy: true, ...(source === 'hydrate' && { intentState: 'HYDRATING' }) });
  try {
    let load = await loadPassengerRideCreateIntent(binding);
    const isBlocked = load.status === 'UNREADABLE' && ['INVALID_INTENT', 'MULTIPLE_INTENTS'].includes(load.reason);
    if (isBlocked && source === 'manual' && canCommitRideCreateOperation(home, binding)) {
      load = await retireSettledRideCreateIntents(binding, ridesAPI.getRideCreateResult);
    }
    // A resend that was pressed meanwhile owns the state.
    if (!canCommitRideCreateOperation(home, binding) || home.work.createOperation || home.get().createdRideId) return;
    const { intentState, recoveryReason } = passengerRideCreateLoadDecision(load);
    if (load.status === 'PENDING') {
      home.set({ intentState, recoveryReason, persistedIntent: load.intent });
      await reconcileRideCreateIntentOnce(home, load.intent);
    } else {
      home.set({ ...noRideCreate, intentState, recoveryReason });
      if (load.status === 'UNREADABLE') notify(home, 'payments.requestRideFailed');
    }
  } finally {
    if (home.work.intentReloadInFlight === binding) {
      home.work.intentReloadInFlight = null;
      home.set({ rideCreateRecoveryBusy: false });
    }
  }
}

export const retryRideCreateRecovery = (home: Home): Promise<void> => reloadRideCreateIntent(home, 'manual');

/** A press that renews the token goes on: until its request lies on the phone there is nothing to find again. */
function followToken(home: Home): void {
  const { authGeneration, inFlight, persistedIntent } = home.get();
  if (!inFlight || persistedIntent) home.set({ lifecycleToken: authGeneration });
}

/** What was under way under another token stops taking effect; its file is found again. */
function restartLifecycle(home: Home, isCurrent: () => boolean) {
  const { work } = home;
  const sending = work.createOperation?.promise;
  work.createOperation = null;
  // A request that was found stays on view until its file has been read again.
  home.set({ ...noRideCreate, persistedIntent: home.get().persistedIntent });
  const reload = () => void reloadRideCreateIntent(home, 'hydrate');
  if (sending) {
    // The request itself may have renewed the token: before its answer nothing can be known of it.
    home.set({ intentState: 'HYDRATING' });
    void sending.finally(() => isCurrent() && reload());
  } else reload();
  return () => {
    raise(home, 'lifecycleGeneration');
    work.intentReloadInFlight = null;
  };
}

/** The only trip on the screen: another one planned beside it would not be what the button orders. */
function showHeldRequest(home: Home): void {
  const { persistedIntent, confirmedPickup, ownershipTransferred } = home.get();
  if (persistedIntent && !isPreview(home.get())) {
    beginTripAnew(home);
    // A place that another screen handed in comes back afterwards.
    home.set({ appliedPrefillNonce: '' });
    setHomeState(home, 'ROUTE_PREVIEW', 'held_request');
  } else if (!persistedIntent && isPreview(home.get()) && !confirmedPickup && !ownershipTransferred) {
    setHomeState(home, 'ADJUST_LOCATION', 'held_request_settled');
  }
}

/** Looks without taking the button away; only news is worth that. */
function watchHeldRequest(home: Home) {
  const { persistedIntent, screenVisible } = home.get();
  if (!persistedIntent || !screenVisible) return;
  return readAgain(async () => {
    const { persistedIntent: intent, intentState } = home.get();
    if (!intent || intentState !== 'UNKNOWN') return false;
    const result = await ridesAPI.getRideCreateResult(intent.ride_create_idempotency_key);
    const isOpen = result.result === 'UNKNOWN' && !(await isRideCreateIntentLost(intent, result.reason));
    const s = home.get();
    if (s.persistedIntent !== intent || s.intentState !== 'UNKNOWN') return false;
    if (isOpen) keepUnknownReason(home, intent, result.reason);
    else await reconcileRideCreateIntentOnce(home, intent);
    return false;
  });
}

/** The search that the server's reply told of has run out, and its card leads nowhere. */
export async function endSearchWindow(home: Home): Promise<void> {
  const { persistedIntent } = home.get();
  if (persistedIntent) await reconcileRideCreateIntentOnce(home, persistedIntent);
  if (home.get().intentState === 'UNKNOWN') home.set({ searchWindowRide: null });
}

async function lookAgain(home: Home): Promise<void> {
  const { intentState, persistedIntent } = home.get();
  if (intentState !== 'UNKNOWN') return;
  if (persistedIntent) await reconcileRideCreateIntentOnce(home, persistedIntent);
  else await reloadRideCreateIntent(home, 'return');
}

/** For "Cancel" and back: false, and the passenger is told, while the request may still become a ride. */
async function isRequestSettled(home: Home): Promise<boolean> {
  await lookAgain(home);
  const { intentState, language, unseenIntent, persistedIntent } = home.get();
  const copy = requestHintCopy[language];
  if (intentState === 'UNKNOWN') {
    showNotice(home, persistedIntent && unseenIntent === persistedIntent ? copy.may_arrive : copy.recovery);
  }
  return intentState === 'NONE';
}

export async function cancelRequest(home: Home): Promise<void> {
  if (home.get().intentState !== 'UNKNOWN' || (await isRequestSettled(home))) resetHomeRequest(home);
}

export async function leaveRoutePreview(home: Home): Promise<void> {
  if (home.get().intentState === 'UNKNOWN' && !(await isRequestSettled(home))) return;
  if (home.get().confirmedPickup) backFromRoutePreview(home);
  else resetHomeRequest(home);
}

async function findRide(passengerId: string) {
  const ride = await ridesAPI.getPassengerActiveRide(passengerId);
  return ride && { rideId: rideIdOf(ride), route: await resolvePassengerActiveRideRoute(ride, passengerId) };
}

async function recoverActiveRide(home: Home): Promise<void> {
  const { work, navigation } = home;
  const s = home.get();
  const isSamePerson = whileSamePerson();
  // Without the summary no request is looked for, but a driver may be on the way all the same.
  const mayAsk = s.intentState === 'NONE' || (s.intentState === 'HYDRATING' && summaryFailed(s));
  if (work.activeRideCheckRunning || !mayAsk || s.creatingRide || s.createdRideId) return;
  // That screen looks after the ride; a second one would only get in its way.
  if (navigation.isUnderRide()) return;
  work.activeRideCheckRunning = true;
  const found = await findRide(s.passengerId).catch(() => null);
  work.activeRideCheckRunning = false;
  if (!found?.route || !work.isRunning || !isSamePerson()) return;
  if (home.get().createdRideId || navigation.isUnderRide()) return;
  giveUpScreenTo(home, found.rideId);
  navigation.replace(found.route.name, found.route.params);
}

export const recoveryReactions = [
  whenever((s) => [s.authGeneration], followToken),
  whenever((s) => [summaryScopeKey(s), summaryReady(s), s.lifecycleToken], restartLifecycle),
  whenever((s) => [s.persistedIntent !== null, isPreview(s)], showHeldRequest),
  whenever((s) => [s.persistedIntent?.ride_create_idempotency_key, s.screenVisible], watchHeldRequest),
  whenever((s) => [s.returnCount], lookAgain),
  whenever((s) => [s.intentState, s.creatingRide, s.createdRideId, s.returnCount, summaryFailed(s)], recoverActiveRide),
];
