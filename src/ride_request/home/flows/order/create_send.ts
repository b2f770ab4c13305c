/*
 * Takes a ride request from the button press to a proved outcome. The request is saved on the
 * phone, posted under one idempotency key and then looked up by that key, and the lookup decides
 * whether the screen hands over to the ride, closes the request or leaves it UNKNOWN for a later
 * look. Sends, resends and lookups share one slot, home.work.createOperation, which runOnce fills
 * and empties. The binding made at the start of an operation is checked again after waiting, so
 * that an operation overtaken by another context stops writing to home.
 */
import { getAuthGeneration, uuidv4 } from '../../../../core_api/core_client';
import { ridesAPI } from '../../../../core_api/endpoints/rides_api';
import { type ServerRecord, serverRecord } from '../../../../core_api/reply';
import {
  isDefinitiveUnobservedRideCreateRejection,
  isPassengerRideCreateTerminalStatus,
  REQUEST_NOT_OBSERVED,
  reconcilePassengerRideCreateResult,
} from '../../../../core_api/ride_create_result';
import { clock } from '../../../../platform/clock';
import { textOf } from '../../../../toolkit/lenient_values';
import { isPhoneAlmostFull } from '../../../../toolkit/phone_room';
import { passengerDispatchSearchPresentation } from '../../../cards/dispatch_search';
import { clearPassengerRequestRideDraft } from '../../../create/request_ride_draft_file';
import {
  type PassengerRideCreateOperationBinding as Binding,
  passengerRideCreateFailureDiagnostic,
  passengerRideCreateTerminalRuntimeReset,
} from '../../../create/ride_create_controls';
import {
  buildPassengerRideCreateIntent,
  type PassengerRideCreateIntent as Intent,
} from '../../../create/ride_create_intent';
import {
  clearPassengerRideCreateIntent,
  clearPassengerTerminalRideCreateIntent,
  isRideCreateIntentLost,
  savePassengerRideCreateIntent,
} from '../../../create/ride_create_intent_store';
import { type Home, type RideCreateStepResult, raise } from '../../home';
import { noRideCreate, type RideCreateRecoveryReason } from '../../home_state';
import { createRideRequestError } from '../../rules/failures';
import { requestFailedText, stopText } from '../../texts';
import { releaseMapCamera } from '../camera';
import { notify, showNotice } from '../notices';
import {
  bindRideCreateOperation,
  canCommitRideCreateOperation as canCommit,
  canCommitPress,
  markUnknown,
} from './create_binding';
import { handleRideCreateFailure } from './create_failure';

/**
 * Returned when the binding no longer holds after a wait. Nothing more is written to home on that
 * path, because the state then belongs to whatever came after.
 */
const STALE: RideCreateStepResult = { status: 'UNKNOWN', reason: 'RIDE_CREATE_STALE_OPERATION' };
const SCOPE_CHANGED = 'RIDE_CREATE_RUNTIME_SCOPE_CHANGED';

/**
 * The two reasons go different ways: recoveryReason into the screen's state through markUnknown,
 * reason back to the caller in the step result.
 */
function unproved(home: Home, recoveryReason: RideCreateRecoveryReason, reason: string): RideCreateStepResult {
  markUnknown(home, recoveryReason);
  return { status: 'UNKNOWN', reason };
}

/** For a press that has sent nothing. */
function refuse(home: Home, recoveryReason: RideCreateRecoveryReason, reason: string): RideCreateStepResult {
  // The state comes first, because the notice's text is worked out from home as it stands
  // afterwards.
  const result = unproved(home, recoveryReason, reason);
  showNotice(home, requestFailedText(home.get()));
  return result;
}

/** Null once the request lies on the phone for good, else why it doesn't. */
async function saveIntent(intent: Intent): Promise<RideCreateRecoveryReason | null> {
  // Room on the phone is looked at only after a failed save, to tell PHONE_FULL from other storage
  // trouble.
  if (await savePassengerRideCreateIntent(intent)) return null;
  return (await isPhoneAlmostFull()) ? 'PHONE_FULL' : 'STORAGE_UNAVAILABLE';
}

/** The only place where a key is made. Nothing is sent before the request lies on the phone for good. */
export async function persistAndSendRideCreateIntent(
  home: Home,
  requestPayload: object,
): Promise<RideCreateStepResult> {
  // Withdrawn until send grants it again, so a press that ends before sending leaves it false.
  home.set({ presentationAuthorized: false });
  const idempotencyKey = uuidv4();
  const binding = bindRideCreateOperation(home, idempotencyKey);
  // Without a binding there is no intent either, and the press is refused before anything is saved
  // or sent.
  const intent =
    binding &&
    buildPassengerRideCreateIntent({ ...binding, idempotencyKey, requestPayload, stopText: stopText(home.get()) });
  if (!intent) return refuse(home, 'CONTEXT_NOT_READY', SCOPE_CHANGED);
  const fault = await saveIntent(intent);
  // Must come before the look at fault: a press that has been overtaken shows no failure notice,
  // even if its save failed.
  if (!canCommitPress(home, binding)) return STALE;
  if (fault) return refuse(home, fault, 'RIDE_CREATE_INTENT_SAVE_FAILED');
  // The generation is read anew because the token may have been renewed during the save. send
  // compares it with the binding that runOnce makes next and posts nothing if the two differ.
  const own = { ...intent, auth_generation: getAuthGeneration() };
  home.set({ searchWindowRide: null, persistedIntent: own, recoveryReason: 'PENDING_RECONCILIATION' });
  return runOnce(home, own, send);
}

/** One send or one reading for a key at a time: a second caller gets the result of the first. */
function runOnce(home: Home, intent: Intent, operate: typeof send): Promise<RideCreateStepResult> {
  // The binding is made afresh for each call, so it describes the context at this moment and not
  // the one in which the intent was first saved.
  const binding = bindRideCreateOperation(home, intent.ride_create_idempotency_key);
  if (!binding) return Promise.resolve(unproved(home, 'CONTEXT_NOT_READY', SCOPE_CHANGED));
  const running = home.work.createOperation;
  // Sharing goes by key, not by kind of work: a resend pressed while a lookup for the same key is
  // running gets the lookup's promise and posts nothing. A running operation whose binding can't
  // commit any more is not shared but replaced.
  if (running?.binding.intentKey === binding.intentKey && canCommit(home, running.binding)) return running.promise;
  const promise = operate(home, intent, binding).finally(() => {
    // The slot may meanwhile hold a newer operation, or null after a lifecycle restart. An old
    // operation that ends late must not empty it or lower flags that the newer one has raised.
    if (home.work.createOperation?.binding !== binding) return;
    home.work.createOperation = null;
    if (canCommit(home, binding)) home.set({ creatingRide: false, inFlight: false });
  });
  // operate has already run up to its first wait here, but the finally callback can't run before
  // this assignment, since promise callbacks run only after the current code is done.
  home.work.createOperation = { binding, promise };
  return promise;
}

export const resendRideCreateIntent = (home: Home, intent: Intent) => runOnce(home, intent, resend);

/** Reads what became of the request and never posts. */
export const reconcileRideCreateIntentOnce = (home: Home, intent: Intent) =>
  runOnce(home, intent, reconcileRideCreateIntent);

/**
 * Decides whether the post's reply may be kept as searchWindowRide. It needs an id, the class and
 * country of the intent, and a dispatch projection that can be presented as a search; a reply that
 * fails this is merely not kept, and the lookup goes on regardless.
 */
function isExactInitialSearchRideForIntent(ride: ServerRecord, intent: Intent): boolean {
  // Makes server words comparable: " economy " becomes "ECONOMY". The intent's own values are
  // compared as they stand.
  const word = (value: unknown) => textOf(value).trim().toUpperCase();
  const rideId = textOf(ride.id).trim();
  const nowMs = clock.now();
  // Both times are the same instant, so the projection counts as observed just now.
  const search = passengerDispatchSearchPresentation({
    projection: ride.dispatch_continuation,
    rideId,
    rideVersion: Number.isInteger(ride.version) ? Number(ride.version) : null,
    rideType: intent.ride_type,
    observedAtMs: nowMs,
    nowMs,
  });
  const isOfIntent =
    word(ride.ride_type) === intent.ride_type && word(ride.country_code ?? ride.region) === intent.country_code;
  return rideId !== '' && isOfIntent && search !== null;
}

async function resend(home: Home, intent: Intent, binding: Binding): Promise<RideCreateStepResult> {
  // Raised before the save, so the button shows work from the start. If the save fails, runOnce
  // lowers both flags when this promise ends.
  home.set({ inFlight: true, creatingRide: true });
  const fault = await saveIntent(intent);
  if (!canCommit(home, binding)) return STALE;
  if (fault) return refuse(home, fault, 'RIDE_CREATE_INTENT_SAVE_FAILED');
  // Each sending has a record of its own: what the server said of the one before doesn't count for it.
  return send(home, { ...intent }, binding);
}

/** Whatever the post answers, only the result read by its key says whether there is a ride. */
async function send(home: Home, intent: Intent, binding: Binding): Promise<RideCreateStepResult> {
  // A saved intent may come from another passenger, country or token generation than the present
  // binding. It is then not posted, and a recovery reason already on the screen is kept.
  const isOwn =
    intent.owner_passenger_id === binding.passengerId &&
    intent.country_code === binding.countryCode &&
    intent.auth_generation === binding.authGeneration;
  if (!isOwn) return unproved(home, home.get().recoveryReason ?? 'CONTEXT_NOT_READY', SCOPE_CHANGED);
  // Remembered so that the lookup can tell a request posted from this screen from one merely found
  // again.
  home.work.sentKey = binding.intentKey;
  home.set({
    persistedIntent: intent,
    inFlight: true,
    creatingRide: true,
    presentationAuthorized: true,
    recoveryReason: null,
    intentState: 'SENDING',
  });
  // Success and failure both become plain values, so a failed post still goes on to the lookup: a
  // timeout, for instance, doesn't show whether the server took the request. The error is kept for
  // the case where the lookup proves nothing.
  const { reply, sendError } = await ridesAPI.createRide(intent.request_payload, binding.intentKey).then(
    (answer) => ({ reply: serverRecord.safeParse(answer).data, sendError: null }),
    (failure: unknown) => ({ reply: undefined, sendError: failure }),
  );
  if (!canCommit(home, binding)) return STALE;
  // Has to be set before the lookup, because handOver passes it on as the first picture of the
  // ride.
  if (reply && isExactInitialSearchRideForIntent(reply, intent)) home.set({ searchWindowRide: reply });

  const outcome = await reconcileRideCreateIntent(home, intent, binding);
  // The post's error counts only while the lookup leaves the outcome open; a ride or an end proved
  // by key outranks it.
  if (outcome.status !== 'UNKNOWN' || !canCommit(home, binding)) return outcome;
  const { status: responseStatus, code } = passengerRideCreateFailureDiagnostic(sendError);
  // The response status alone isn't enough: the reason given by the lookup is weighed with it
  // before the post counts as refused.
  const isRefused = isDefinitiveUnobservedRideCreateRejection({ reconciliationReason: outcome.reason, responseStatus });
  // The saved request is cleared only after a definitive refusal. If clearing fails, the outcome
  // stays unknown and the intent remains on view.
  const isClosed = isRefused && (await clearPassengerRideCreateIntent(intent, binding));
  if (!canCommit(home, binding)) return outcome;
  if (!isClosed) return unproved(home, 'RESULT_UNKNOWN', outcome.reason);
  home.set({ ...noRideCreate, ...passengerRideCreateTerminalRuntimeReset() });
  handleRideCreateFailure(home, sendError, intent.payment_method);
  return { status: 'TERMINAL', errorCode: code ?? '' };
}

/** For the line under the button, while the outcome is open. */
export const keepUnknownReason = (home: Home, intent: Intent, reason: string): void =>
  home.set({ unseenIntent: reason === REQUEST_NOT_OBSERVED ? intent : null });

/**
 * Ends in one of three ways: UNKNOWN with the intent kept, CREATED with the screen handed over, or
 * closed with the state reset. The saved intent is cleared before either of the last two takes
 * effect.
 */
async function reconcileRideCreateIntent(home: Home, intent: Intent, binding: Binding): Promise<RideCreateStepResult> {
  home.set({ intentState: 'RECONCILING', recoveryReason: 'PENDING_RECONCILIATION' });
  const result = await ridesAPI.getRideCreateResult(binding.intentKey).catch(() => null);
  if (!canCommit(home, binding)) return STALE;
  // A failed read proves nothing about the ride, so the intent is kept for another try.
  if (!result) return unproved(home, 'RESULT_READ_FAILED', 'RIDE_CREATE_RESULT_READ_FAILED');
  const compared = reconcilePassengerRideCreateResult({ intent, scope: binding, result });
  // The key alone proves the ride, which the server may have changed since: a search goes on in another class.
  const isChanged = compared.status === 'UNKNOWN' && compared.reason === 'RIDE_CREATE_RESULT_SCOPE_MISMATCH';
  // Example: the intent says ECONOMY and the server now reports the ride in another class. The
  // comparison gives a scope mismatch, but with result CREATED the ride id and status are taken
  // over and the request counts as created.
  const proved =
    isChanged && result.result === 'CREATED'
      ? { status: 'CREATED' as const, rideId: result.ride_id, rideStatus: result.ride_status }
      : compared;
  // An open result may still be judged lost. It then goes on past the next check and is closed
  // like a failure instead of waiting further.
  const isLost = proved.status === 'UNKNOWN' && (await isRideCreateIntentLost(intent, proved.reason));
  if (!canCommit(home, binding)) return STALE;
  if (proved.status === 'UNKNOWN' && !isLost) {
    keepUnknownReason(home, intent, proved.reason);
    return unproved(home, 'RESULT_UNKNOWN', proved.reason);
  }

  const isCreated = proved.status === 'CREATED';
  const isOver = isCreated && isPassengerRideCreateTerminalStatus(proved.rideStatus);
  // Before the intent: a draft that outlived it would offer the ordered trip once more.
  if (isCreated) await clearDraft(home);
  // A ride that is already over has a clearing function of its own. If clearing fails, even a
  // proved ride isn't handed over yet: the state turns to INTENT_CLEAR_FAILED, and a later lookup
  // can finish the work.
  const isClosed = await (isOver ? clearPassengerTerminalRideCreateIntent : clearPassengerRideCreateIntent)(
    intent,
    binding,
  );
  if (!canCommit(home, binding)) return STALE;
  if (!isClosed) return unproved(home, 'INTENT_CLEAR_FAILED', 'RIDE_CREATE_INTENT_CLEAR_FAILED');

  if (isCreated && !isOver) {
    handOver(home, intent, proved.rideId);
    return { status: 'CREATED' };
  }
  raise(home, 'lifecycleGeneration');
  home.set({ ...noRideCreate, ...passengerRideCreateTerminalRuntimeReset() });
  if (isCreated) {
    // Who has just pressed the button waits for a car; a request found again was ended by the passenger themselves.
    const isCompleted = proved.rideStatus === 'completed';
    if (home.work.sentKey === binding.intentKey) {
      notify(home, isCompleted ? 'rides.status.completed' : 'rides.receipt.rideCancelled');
    }
    return { status: 'TERMINAL_RIDE', rideId: proved.rideId, rideStatus: proved.rideStatus };
  }
  // UNKNOWN can only mean lost here, since an open outcome has returned above.
  const errorCode = proved.status === 'UNKNOWN' ? 'ride_create_request_lost' : proved.errorCode;
  handleRideCreateFailure(home, createRideRequestError(errorCode), intent.payment_method);
  return { status: 'TERMINAL', errorCode };
}

/**
 * The timer goes first: a save still due could otherwise write the draft back after it was
 * cleared.
 */
export function clearDraft(home: Home): Promise<void> {
  home.timers.cancel('draftSave');
  return clearPassengerRequestRideDraft(home.get().passengerId);
}

/** From here on the screen orders nothing and keeps nothing. */
export function giveUpScreenTo(home: Home, createdRideId: string): void {
  // Set before the rest, because recovery steps check createdRideId and stop once it is there.
  // Clearing the draft isn't waited for.
  home.set({ createdRideId, ownershipTransferred: true });
  void clearDraft(home);
  releaseMapCamera(home);
}

function handOver(home: Home, intent: Intent, rideId: string): void {
  const { passengerId, searchWindowRide } = home.get();
  giveUpScreenTo(home, rideId);
  home.set({ intentState: 'NONE', persistedIntent: null, recoveryReason: null, presentationAuthorized: true });
  const { replace } = home.navigation;
  // The order matters: a reservation goes to the list of reservations even if its payload also
  // asks for trusted driver dispatch.
  if (intent.dispatch_type === 'reservation') replace('MyReservationsScreen', { passengerId });
  else if (intent.request_payload.trusted_driver_pre_dispatch === true) {
    // The kept reply goes along only if it is about this very ride. If the reply had id "a" and
    // the lookup proved "b", ActiveRide gets the id "b" alone.
    replace('TrustedDriverFlowScreen', { preRideId: rideId, passengerId, vehicleClass: intent.ride_type });
  } else replace('ActiveRide', { rideId, ...(searchWindowRide?.id === rideId && { initialRide: searchWindowRide }) });
}
