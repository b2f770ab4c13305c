import { whileSamePerson } from '../../../../core_api/core_client';
import { ridesAPI } from '../../../../core_api/endpoints/rides_api';
import { resolvePassengerActiveRideRoute, rideIdOf } from '../../../../navigation/active_ride_lookup';
import { LOCAL_STORAGE_LOAD, passengerRideCreateLoadDecision } from '../../../create/ride_create_controls';
import {
  loadPassengerRideCreateIntent,
  retireSettledRideCreateIntents,
} from '../../../create/ride_create_intent_store';
import { type Home, raise, whenever } from '../../home';
import { noRideCreate } from '../../home_state';
import { summaryReady, summaryScopeKey } from '../../selectors';
import { notify } from '../notices';
import { bindRideCreateOperation, canCommitRideCreateOperation } from './create_binding';
import { giveUpScreenTo, reconcileRideCreateIntentOnce } from './create_send';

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

/** What was under way under another token stops taking effect; its file is found again. */
function restartLifecycle(home: Home, isCurrent: () => boolean) {
  const { work } = home;
  const sending = work.createOperation?.promise;
  work.createOperation = null;
  home.set(noRideCreate);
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

function recoverOnReturn(home: Home): void {
  const { intentState, persistedIntent } = home.get();
  if (intentState !== 'UNKNOWN') return;
  if (persistedIntent) void reconcileRideCreateIntentOnce(home, persistedIntent);
  else void reloadRideCreateIntent(home, 'return');
}

async function findRide(passengerId: string) {
  const ride = await ridesAPI.getPassengerActiveRide(passengerId);
  return ride && { rideId: rideIdOf(ride), route: await resolvePassengerActiveRideRoute(ride, passengerId) };
}

async function recoverActiveRide(home: Home): Promise<void> {
  const { work, navigation } = home;
  const s = home.get();
  const isSamePerson = whileSamePerson();
  if (work.activeRideCheckRunning || s.intentState !== 'NONE' || s.creatingRide || s.createdRideId) return;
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
  whenever((s) => [summaryScopeKey(s), summaryReady(s), s.authGeneration], restartLifecycle),
  whenever((s) => [s.returnCount], recoverOnReturn),
  whenever((s) => [s.intentState, s.creatingRide, s.createdRideId, s.returnCount], recoverActiveRide),
];
